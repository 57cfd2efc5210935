import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { numberToLong } from '../../../base/longValue';
import { FeatureId } from '../../../core/featureGates';
import { progression } from '../../../core/progression';
import { text } from '../../../core/text/text';
import advertisements from '../../../data/base_advertisement.json';
import dungeons from '../../../data/base_dungeon.json';
import stages from '../../../data/base_main_stage.json';
import monsters from '../../../data/base_monster.json';
import attacks from '../../../data/base_monster_attack.json';
import resources from '../../../data/base_resource.json';
import { startTestSession, type TestSession } from '../../../net/testing/testSession';
import { MainStageTransport } from '../../stage/state/mainStageTransport';
import type { DungeonAccountSource } from './dungeonAccountSource';
import { DungeonClient } from './dungeonClient';
import { type DungeonRow, DungeonType, dungeonNavigation } from './dungeonContracts';
import { DungeonTransport } from './dungeonTransport';

const TABLES: Record<string, object> = {
  base_advertisement: advertisements,
  base_dungeon: dungeons,
  base_main_stage: stages,
  base_monster: monsters,
  base_monster_attack: attacks,
  base_resource: resources,
  base_item: {},
};

let session: TestSession;
let client: DungeonClient;
let sent: [number, Record<string, unknown>][];
let gateway: DungeonTransport;
/**
 * Counts advertisements watched, to prove that none was played without need.
 */
let watched: number;
let failures: string[];
let tables: Record<string, object>;

/** The server's word: won dungeons, attempts, and main stages. */
let told: { gold: [pass: number, times: number]; passed: number[]; ads: number };

beforeEach(() => {
  session = startTestSession();
  // Both features start open, so that a test sees a block only after closing one itself.
  progression()!.features.replace([FeatureId.GoldDungeon, FeatureId.StrengthDungeon]);
  sent = [];
  watched = 0;
  failures = [];
  // A shallow copy: tests may replace or add whole tables without changing TABLES for the next
  // one.
  tables = { ...TABLES };
  told = { gold: [0, 3], passed: [], ads: 3 };
  gateway = new DungeonTransport(
    (id, body) => {
      sent.push([id, body as Record<string, unknown>]);
      const [pass_id, times] = told.gold;
      // The second entry carries only its type, so the client has to fill in zeros for the rest.
      const info = { list: [{ type: 1, pass_id, times, total_times: 3 }, { type: 2 }] };
      // Answered in a microtask, after the send has returned, as a real answer would not arrive
      // inside the send. The values were taken from `told` when the request went out.
      if (id === 14011) queueMicrotask(() => gateway.onMessage(id, info, 0));
      return true;
    },
    () => true,
  );
  const road = new MainStageTransport(
    (id) => {
      const list = told.passed.map((stage_id) => ({ stage_id, passed: true }));
      queueMicrotask(() => road.onMessage(id, { list }, 0));
      return true;
    },
    () => true,
  );
  const ads: DungeonAccountSource = {
    // The gold dungeon's advertisement has row 9; replenish would refuse if the counter stood
    // under another id.
    readAds: () => ({ 9: told.ads }),
    onAds: () => () => {},
    loadAds: async () => {},
    watch: async (_id, confirm) => {
      watched++;
      // Stands for the moment after watching: the reward is claimed exactly if the client still
      // agrees.
      return confirm();
    },
  };
  client = new DungeonClient(
    gateway,
    { read: async <R extends object>(name: string) => Object.values(tables[name]!) as R[] },
    () => ({ id: '77', nickName: 'Ilse', lv: 5 }),
    (error) => failures.push((error as Error).message),
    road,
    ads,
  );
});

afterEach(() => {
  client.dispose();
  session.end();
});

/**
 * The visible difficulties of the gold dungeon, and the id of the row to begin with.
 */
const difficulties = () => {
  const { rows, preferred } = dungeonNavigation(client.state.value, DungeonType.Gold);
  return [rows.map(({ difficulty }) => difficulty), preferred];
};

test('shows what is unlocked and the next one, and begins at the hardest that can be challenged', async () => {
  await client.load();
  expect(difficulties()).toEqual([[1], 10001]);
  // No main stage is passed yet, so even the first row is refused, with the name of the stage it
  // needs.
  await expect(client.enter(10001)).rejects.toThrow('通关骸骨长阶解锁');
  told = { gold: [10001, 3], passed: [1005, 1010, 1015], ads: 3 };
  await client.load();
  // Difficulty 1 is won, which makes 10002 the hardest that can be challenged. 3 has its stage but
  // still lacks a win at 2, and 4 is shown as the next one.
  expect(difficulties()).toEqual([[1, 2, 3, 4], 10002]);
  expect(client.state.value.rewards[10001]).toMatchObject([{ baseId: 101, countRange: ['1200', '1320'] }]);
  await expect(client.enter(10003)).rejects.toThrow(text('dungeon_previous_required', { difficulty: 2 }));
  await expect(client.sweep(10002)).rejects.toThrow(text('dungeon_sweep_locked'));
  // Closing the feature reaches the client through its subscription, without another load.
  progression()!.features.update([], [FeatureId.GoldDungeon]);
  await expect(client.sweep(10001)).rejects.toThrow('功能未开启');
});

test('sweeps, and brings new attempts for an advertisement once there are none', async () => {
  told = { gold: [10001, 1], passed: [1005], ads: 1 };
  await client.load();
  const sweep = client.sweep(10001);
  // The first sweep is still waiting for its answer, so the client is not free.
  await expect(client.sweep(10001)).rejects.toThrow(text('stage_request_waiting'));
  const list = [{ base_id: 101, num: numberToLong(1250) }];
  gateway.onMessage(14015, { dungeon_id: 10001, list }, 0);
  expect(await sweep).toMatchObject([{ name: '金币', count: '1250', icon: 'icon/res/icon_jinbi' }]);

  // One attempt is left, so this returns quietly instead of playing an advertisement.
  await client.replenish(DungeonType.Gold);
  expect(watched).toBe(0);
  told.gold = [10001, 0];
  await client.load();
  await expect(client.enter(10001)).rejects.toThrow(text('dungeon_no_attempts'));
  sent = [];
  // Changed before the call, so the request after the claim brings 3, while the client itself
  // still sees 0 when it confirms.
  told.gold = [10001, 3];
  await client.replenish(DungeonType.Gold);
  expect([watched, sent.map(([id]) => id)]).toEqual([1, [14011]]);
  expect(client.state.value.progress[1]!.times).toBe(3);
});

test('an admission that makes no battle is given back at once', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  told = { gold: [0, 3], passed: [1005], ads: 3 };
  await client.load();
  // The table reader fails on a name it does not have, so the equipment tables are added empty.
  for (let slot = 1; slot <= 7; slot++) tables[`base_equip_${slot}`] = {};
  Object.assign(tables, { base_equip_appearance: {}, base_equip_appearance_attachment: {} });
  const entry = client.enter(10001);
  // The expectation is attached before the answers are sent, so the rejection never goes
  // unhandled.
  const failed = expect(entry).rejects.toThrow('Invalid main stage admission');
  await vi.waitFor(() => expect(sent.at(-1)![0]).toBe(14012));
  gateway.onMessage(14012, { battle_id: numberToLong(9), dungeon_id: 10001 }, 0);
  // The settlement names the same battle, which shows that the admission was given back.
  await vi.waitFor(() => expect(sent.at(-1)).toEqual([14014, { battle_id: numberToLong(9), type: 3 }]));
  gateway.onMessage(14014, {}, 0);
  await failed;
  expect(client.state.value.busy).toBe(false);
  vi.restoreAllMocks();
});

test('a table with an unknown stage fails as a whole', async () => {
  const row = (dungeons as Record<string, object>)['10001'] as DungeonRow;
  // The row is copied with a stage that does not exist, and the imported table stays untouched.
  tables.base_dungeon = { ...dungeons, 10001: { ...row, limit: 7 } };
  await client.load();
  expect(client.state.value.failed).toBe(true);
  expect(failures).toEqual(['副本 10001 的解锁关卡 7 不存在，请检查配置']);
});
