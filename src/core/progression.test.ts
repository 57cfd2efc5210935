/*
 * Drives the progression service through logins, with table rows, step reports and failures all in
 * the hands of the test. A case loads the tables, moves the session on with `login`, sends group
 * triggers and then answers the reports one by one, looking at the current step in between. The
 * features are checked through the reason that players are given. Tables, reports and the service
 * are made anew before each case.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { settle } from '../base/settle';
import featureTable from '../data/base_func_open.json';
import guideTable from '../data/base_guide.json';
import { FeatureId } from './featureGates';
import { featureBlockReason, ProgressionService } from './progression';
import { Context } from './serviceContainer';

const CLOSED = '功能未开启';
const SYNCING = '功能状态同步中，请稍后重试';

let tables: Record<string, object[]>;
let warn: ReturnType<typeof vi.spyOn>;
/**
 * Reports the service has made, in order; each stays unanswered until a case calls its `done`.
 */
let reports: { step: string; done: (error?: Error) => void }[];
let failures: unknown[];
let service: ProgressionService;

beforeEach(() => {
  tables = { base_func_open: Object.values(featureTable), base_guide: Object.values(guideTable) };
  warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // A trigger that comes before the session is ready writes a log line.
  vi.spyOn(console, 'log').mockImplementation(() => {});
  reports = [];
  failures = [];
  service = new ProgressionService(
    {
      // Looks in `tables` at the time of the call, so a case can swap or delete a table before it
      // initialises.
      read: async <R extends object>(name: string) => {
        if (!tables[name]) throw new Error(`no ${name}`);
        return tables[name] as R[];
      },
    },
    (group, step) =>
      new Promise<void>((resolve, reject) => {
        reports.push({ step: `${group}/${step}`, done: (error) => (error ? reject(error) : resolve()) });
      }),
    (error) => failures.push(error),
  );
});
afterEach(() => {
  Context.beginSceneScope();
  vi.restoreAllMocks();
});

const current = () => {
  const step = service.guides.current.value;
  return step && `${step.group}/${step.step}`;
};
/** Finishes the current step and lets the server answer. */
async function finish(error?: Error): Promise<void> {
  // Between finishing a step and the answer to its report no step is current, not even the next
  // one of the group.
  service.guides.finish(service.guides.current.value!);
  expect(current()).toBeNull();
  reports.at(-1)!.done(error);
  // The answer takes effect in promise callbacks, so these have to run before the next step can be
  // looked at.
  await settle();
}
const login = () => {
  service.beginLogin();
  service.sessionReady();
};

it('opens features as the server says, and says why one is closed', async () => {
  // Without a registered service the reason is the same as before the first full list.
  expect(featureBlockReason(FeatureId.Shop)).toBe(SYNCING);
  Context.getContainer().register(service);
  await service.initialize();
  // A change that arrives before any full list opens nothing: only `replace` ends the syncing
  // state.
  service.features.update([FeatureId.Shop], []);
  expect([service.features.isOpen(FeatureId.Shop), featureBlockReason(FeatureId.Shop)]).toEqual([
    false,
    SYNCING,
  ]);

  const changes = vi.fn();
  service.features.changed.on(changes);
  service.features.replace([FeatureId.Talent, FeatureId.Skill]);
  // Once the list is there, what it lacks is closed, and so is an id that no feature has.
  expect([FeatureId.Skill, FeatureId.Shop, 99].map(featureBlockReason)).toEqual(['', CLOSED, CLOSED]);
  // Shop is named as opened and as closed in one update, and closed wins.
  service.features.update([FeatureId.Shop, FeatureId.Camp], [FeatureId.Shop]);
  expect([FeatureId.Shop, FeatureId.Camp].map(featureBlockReason)).toEqual([CLOSED, '']);
  // One call for `replace` and one for `update`, however many features each of them changes.
  expect(changes).toHaveBeenCalledTimes(2);
});

it('leaves out what is wrong in the feature table', () => {
  const binding = { bundle: 'ui', view_path: 'a', btn_path: 'b' };
  // Rows 1 and 2 stay, the first with its one complete binding, the second with an empty list in
  // place of the missing one. A status of 4, an id of 0 and a status given as text each cost the
  // whole row.
  service.features.configure([
    { id: 1, status: 0, tip: '', ui_bindings: [binding, { bundle: 'ui' }, null] },
    { id: 2, status: 3 },
    { id: 3, status: 4 },
    { id: 0, status: 1 },
    { id: 4, status: 'Grey' },
  ]);
  expect(service.features.rows.map((row) => [row.id, row.ui_bindings])).toEqual([
    [1, [binding]],
    [2, []],
  ]);
});

it('accepts every group of the shipped guide and runs one after another', async () => {
  await service.initialize();
  expect(warn).not.toHaveBeenCalled();
  // Dropped, since no login has begun; group 5 does not turn up later either.
  service.receiveGuideTrigger(5);
  service.beginLogin();
  // The second 4 is already queued and 0 is no valid group, which leaves 4 and then 1.
  for (const group of [4, 1, 4, 0]) service.receiveGuideTrigger(group);
  expect(current()).toBeNull();
  service.sessionReady();
  for (const expected of ['4/1', '4/2', '4/3', '1/1']) {
    expect(current()).toBe(expected);
    await finish();
  }
  expect(current()).toBeNull();
  expect(reports.map((report) => report.step)).toEqual(['4/1', '4/2', '4/3', '1/1']);
  // Group 1 has been finished and is not run again; group 2 is kept from running by the history.
  service.receiveGuideTrigger(1);
  service.guides.replaceHistory([2]);
  service.receiveGuideTrigger(2);
  expect(current()).toBeNull();
});

it('drops a group whose step could not be reported or was cancelled, and goes on with the next', async () => {
  await service.initialize();
  login();
  for (const group of [2, 3, 4]) service.receiveGuideTrigger(group);
  const step = service.guides.current.value!;
  const lost = new Error('lost');
  await finish(lost);
  expect([current(), failures]).toEqual(['3/1', [lost]]);
  // This step belongs to the group just dropped, so finishing it once more sends no second report.
  service.guides.finish(step);
  expect(reports).toHaveLength(1);
  // Cancelling drops group 3 as a whole and moves on to 4 without any report.
  service.guides.cancel();
  expect(current()).toBe('4/1');
});

it('ignores the answer to a step that a reset has overtaken', async () => {
  await service.initialize();
  login();
  service.receiveGuideTrigger(4);
  service.guides.finish(service.guides.current.value!);
  service.reset();
  login();
  service.receiveGuideTrigger(5);
  expect(current()).toBe('5/1');
  // The report from before the reset fails only now. It must neither end step 5/1 of the new login
  // nor reach the failure callback.
  reports[0]!.done(new Error('late'));
  await settle();
  expect([current(), failures]).toEqual(['5/1', []]);
});

it('removes invalid groups and tells which trigger found nothing', async () => {
  const row = { type: 1, view_path: 'v', btn_path: 'b' };
  const placed = { type: 2, ui_bundle: 'ui', ui_path: 'p' };
  // Group 1 is valid although its steps come out of order, and so is 8. Group 2 skips step 3,
  // group 3 has a type that is not accepted and the button path of group 4 is blank. Groups 5 to 7
  // combine their `complete_type` with fields that do not go with it.
  tables.base_guide = [
    { ...row, group: 1, step: 2 },
    { ...row, group: 1, step: 1 },
    ...[1, 2, 4].map((step) => ({ ...row, group: 2, step })),
    { ...row, group: 3, step: 1, type: 3 },
    { ...row, group: 4, step: 1, btn_path: ' ' },
    { ...placed, group: 5, step: 1, complete_type: 'click', node_path: 'n', complete_event: 'e' },
    { ...placed, group: 6, step: 1, complete_type: 'request', node_path: 'n' },
    { ...placed, group: 7, step: 1, complete_type: 'target', node_path: 'n' },
    { ...placed, group: 8, step: 1, complete_type: '', node_path: 'n' },
  ];
  login();
  // The session is ready but the tables are not loaded, so the triggers wait in the guide runner
  // and are judged when it is configured.
  for (const group of [2, 9, 8, 1]) service.receiveGuideTrigger(group);
  await service.initialize();
  expect(warn.mock.calls).toEqual([
    ...[2, 3, 4, 5, 6, 7].map((group) => ['[Guide] Invalid group', group]),
    ['[Guide] Unknown group', 2],
    ['[Guide] Unknown group', 9],
  ]);
  // Groups 2 and 9 are passed over, and 8 came before 1.
  expect(current()).toBe('8/1');
});

it('can be initialised again after a table was missing', async () => {
  const rows = tables.base_guide!;
  delete tables.base_guide;
  // Two calls at once, both made before the load has failed; the later call has to start a new
  // one.
  await expect(Promise.all([service.initialize(), service.initialize()])).rejects.toThrow('no base_guide');
  tables.base_guide = rows;
  await service.initialize();
  expect(service.features.rows).toHaveLength(7);
});

it('passes receipts on, past failing listeners', () => {
  const heard = vi.fn();
  service.onReceipt(() => {
    throw new Error('broken');
  });
  const stop = service.onReceipt(heard);
  // The first listener throws, yet the second still hears.
  service.receipt('skill_upgrade', '7');
  stop();
  service.receipt('skill_upgrade', '8');
  expect(heard.mock.calls).toEqual([['skill_upgrade', '7']]);
  expect(warn).toHaveBeenCalledWith('[Progression] Receipt listener failed', expect.any(Error));
});
