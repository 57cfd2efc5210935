/*
 * Checks which role reports reach the publisher's SDK, and in what order, when game events and
 * player updates arrive. The service gets a fake SDK that notes each report as one short line,
 * while the player service and the event dispatcher are the real ones. After each test the service
 * is disposed and must have left no subscription behind.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { intToLong } from '../base/longValue';
import { EventTrigger, GameEvent } from '../core/events';
import { PlayerPrefService } from '../player/playerPref';
import { CorvaneRoleReportService } from './corvaneRoleReport';
import type { SdkService } from './sdkService';
import type { SdkRoleReport } from './sdkTypes';

let reports: string[];
let player: PlayerPrefService;
let service: CorvaneRoleReportService;
let server: { serverId: number; serverName: string };
const setRoleInfo = vi.fn();
const reportRole = vi.fn();
const connection = { lastPlayerId: intToLong(7) };
const taken = () => reports.splice(0);

beforeEach(() => {
  reports = [];
  server = { serverId: 1, serverName: '一区' };
  setRoleInfo.mockReset();
  // The body runs to its end before the caller gets the promise, so tests can read reports right
  // after a dispatch.
  reportRole.mockReset().mockImplementation(async ({ action, role }: SdkRoleReport) => {
    reports.push(`${action} ${role.roleId}@${role.serverId} ${role.level}`);
    return { success: true, submitted: true };
  });
  player = new PlayerPrefService();
  const sdk = { setRoleInfo, reportRole } as unknown as SdkService;
  // The getter reads the variable anew, so assigning server later moves the role to another
  // server.
  service = new CorvaneRoleReportService(sdk, player, connection, () => server);
});
afterEach(() => {
  service.dispose();
  expect(Reflect.get(EventTrigger, '_subscriptions')).toEqual(new Map());
  vi.restoreAllMocks();
});

it('follows a role from its making to its leaving', () => {
  const created = { id: intToLong(7), name: '守灯人' } as never;
  // Id 8 is not the connection's chosen role 7 and is ignored, as is the repeated event for 7.
  EventTrigger.dispatch(GameEvent.CreatRoleSuccess, { id: intToLong(8) } as never);
  EventTrigger.dispatch(GameEvent.CreatRoleSuccess, created);
  EventTrigger.dispatch(GameEvent.CreatRoleSuccess, created);
  player.initPlayerModel({ id: intToLong(7), name: '守灯人', lv: 5 } as never);
  expect(taken()).toEqual(['CREATE_ROLE 7@1 0']);

  EventTrigger.dispatch(GameEvent.PlayerSessionReady);
  expect(taken()).toEqual(['ENTER_SERVER 7@1 5', 'LOGIN 7@1 5']);
  for (const level of [6, 6, 4]) player.updateLv(level);
  EventTrigger.dispatch(GameEvent.PlayerSessionReady);
  // Of 6, 6 and 4 only the first is a rise. The five setRoleInfo calls are two from
  // PlayerSessionReady and three from updateLv().
  expect([taken(), setRoleInfo.mock.calls.length]).toEqual([['LEVEL_UP 7@1 6'], 5]);

  server = { serverId: 2, serverName: '二区' };
  player.updateLv(4);
  expect(taken()).toEqual(['ROLE_LOGOUT 7@1 4', 'ENTER_SERVER 7@2 4', 'LOGIN 7@2 4']);
  // The first event sends the logout; LoginStarted, the new level and dispose() then find no role
  // to report.
  EventTrigger.dispatch(GameEvent.SessionReset);
  EventTrigger.dispatch(GameEvent.LoginStarted);
  player.updateLv(9);
  service.dispose();
  expect(taken()).toEqual(['ROLE_LOGOUT 7@2 4']);
});

it('only notes what the publisher refuses', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  reportRole.mockResolvedValueOnce({ success: false }).mockRejectedValueOnce(new Error('offline'));
  player.initPlayerModel({ id: intToLong(7), lv: 1 } as never);
  EventTrigger.dispatch(GameEvent.PlayerSessionReady);
  await vi.waitFor(() => expect(warn).toHaveBeenCalledTimes(2));
  expect(warn.mock.calls.flat()).toEqual([
    '[CorvaneRoleReport] ENTER_SERVER was not submitted',
    '[CorvaneRoleReport] LOGIN failed',
  ]);
});
