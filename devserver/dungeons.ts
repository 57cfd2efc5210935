/*
 * Lets a player fight or sweep dungeons for gold and goods, with a limited number of attempts for
 * each type. Entering and sweeping both go through openRow, which refuses before anything changes,
 * and both take one attempt. A fight then runs as a battle until dungeon_settle ends it, pays the
 * reward on victory and raises passedId, while a sweep pays the same kind of reward at once. The
 * passed difficulty decides both what may be entered next and what may be swept. Changes to the
 * state reach the client through the mirror as dungeon_update messages.
 */
import { ResourceId } from '../src/core/config/constants';
import { text } from '../src/core/text/text';
import { admit, endBattle, grantFromBattle, isUntouched, Outcome, reportKill, waveRows } from './battles';
import { pay, sumRewards } from './goods';
import { MailRow, sendMail } from './mail';
import { type Handlers, type Mirror, mirroredRows, refuseIf, required } from './requests';
import type { Role } from './role';
import { isPassed } from './stageProgress';
import { constant, type DungeonRow, type Goods, TABLES } from './tables';
import { countTask, TaskKind } from './tasks';

export const DungeonType = { Gold: 1, Mine: 2 } as const;
export type DungeonType = (typeof DungeonType)[keyof typeof DungeonType];

/** By type. */
export type DungeonState = Map<number, { passedId: number; attempts: number }>;

export const newDungeons = (): DungeonState =>
  new Map(
    Object.values(DungeonType).map((type) => [type, { passedId: 0, attempts: constant('dungeon_attempts') }]),
  );

/**
 * Sets the count back to the full number instead of adding to it, so unused attempts do not pile
 * up.
 */
export function refillAttempts({ dungeons }: Role, type: DungeonType): void {
  dungeons.get(type)!.attempts = constant('dungeon_attempts');
}

const LETTERS: Readonly<Record<number, number>> = {
  [DungeonType.Gold]: MailRow.GoldOpen,
  [DungeonType.Mine]: MailRow.MineOpen,
};

/** A letter tells of the dungeon that opens with this stage: nothing else shows that free visits wait. */
export function announceDungeons(role: Role, stage: number): void {
  // The stage must equal the limit exactly, so passing a later stage does not send the letter
  // again. Higher difficulties send none, as they belong to a dungeon that is already open.
  for (const { type, difficulty, limit } of TABLES.dungeons.values())
    if (difficulty === 1 && limit === stage) sendMail(role, LETTERS[type]!);
}

/** The gold of a visit varies around the row's amount, mostly within three times its spread. */
function rewardOf(role: Role, { coin, pass_reward }: DungeonRow): readonly Goods[] {
  const [base, spread = 0, floor = 0] = coin;
  if (base === undefined) return pass_reward;
  // Three draws are added so that results gather around the base and extremes are rare. With base
  // 1000 and spread 100, draws of 0.5, 0.5 and 1 give a swing of 1 and so 1100 gold; the floor
  // applies after rounding.
  const swing = [1, 2, 3].reduce((sum) => sum + role.game.random() * 2 - 1, 0);
  return [{ id: ResourceId.Gold, num: Math.max(floor, Math.round(base + spread * swing)) }, ...pass_reward];
}

/** The row, once the player has come so far on the road and in the dungeon. */
function openRow(role: Role, id: number): DungeonRow {
  const row = required(TABLES.dungeons.get(id));
  const stage = TABLES.stages.get(row.limit)?.name ?? row.limit;
  refuseIf(row.limit > 0 && !isPassed(role, row.limit), text('dungeon_unlock', { stage }));
  refuseIf(role.dungeons.get(row.type)!.attempts === 0, text('dungeon_no_attempts'));
  return row;
}

/**
 * With passedId 0 no row is found and the result is 0, which lets a newcomer enter difficulty 1
 * and sweep nothing.
 */
const passedDifficulty = ({ dungeons }: Role, type: number) =>
  TABLES.dungeons.get(dungeons.get(type)!.passedId)?.difficulty ?? 0;

const records = ({ dungeons }: Role) =>
  [...dungeons].map(([type, { passedId, attempts }]) => ({
    type,
    pass_id: passedId,
    times: attempts,
    total_times: constant('dungeon_attempts'),
  }));

export const dungeonMirrors: readonly Mirror[] = [
  mirroredRows('type', records, ({ updated }, push) => {
    // The client gets one message for each changed dungeon, not a list.
    for (const update of updated) push('dungeon_update', { update });
  }),
];

export const dungeonHandlers = {
  dungeon_info: (role) => ({ list: records(role) }),

  dungeon_enter(role, { dungeon_id = 0 }) {
    const row = openRow(role, dungeon_id);
    // The difficulty below must have been passed: a row of difficulty 3 needs 2, and a row of
    // difficulty 1 needs 0, which holds for everyone.
    const difficulty = row.difficulty - 1;
    refuseIf(
      passedDifficulty(role, row.type) < difficulty,
      text('dungeon_previous_required', { difficulty }),
    );
    // The attempt is taken on entry, after every refusal, so a battle that is never settled still
    // costs it.
    role.dungeons.get(row.type)!.attempts--;
    // Its monsters are those of the stage that opened it; they drop nothing, the reward waits at the end.
    const monsters = waveRows(row.limit).map((wave) => ({ ...wave, gold: 0, equip_chance: 0 }));
    return { dungeon_id, ...admit(role, dungeon_id, monsters, []) };
  },

  dungeon_kill_monster: (role, { battle_id, monster_id }) => reportKill(role, battle_id, monster_id),

  dungeon_settle(role, { battle_id, type }) {
    const ended = endBattle(role, battle_id, TABLES.dungeons);
    if (!ended) return { list: [] };
    const { battle, row } = ended;
    const state = role.dungeons.get(row.type)!;
    // Leaving before the battle was touched gives the attempt back and does not count for tasks.
    // The cap matters when attempts were refilled during the battle, as adding one would then
    // exceed the full number. Any other ending, defeat included, counts as a visit.
    if (type === Outcome.Quit && isUntouched(battle))
      state.attempts = Math.min(constant('dungeon_attempts'), state.attempts + 1);
    else countTask(role, TaskKind.Dungeon);
    if (type !== Outcome.Victory) return { list: [] };
    // Winning an easier difficulty again leaves passedId alone, so progress never goes down here.
    if (row.difficulty > passedDifficulty(role, row.type)) state.passedId = row.id;
    return { list: sumRewards(grantFromBattle(role, rewardOf(role, row))) };
  },

  dungeon_sweep(role, { dungeon_id = 0 }) {
    const row = openRow(role, dungeon_id);
    refuseIf(row.difficulty > passedDifficulty(role, row.type), text('dungeon_sweep_locked'));
    // Payment comes before the attempt is taken, because pay refuses when the player has too
    // little and the attempt must then remain.
    pay(role, row.sweep_cost);
    role.dungeons.get(row.type)!.attempts--;
    countTask(role, TaskKind.Dungeon);
    return { dungeon_id, list: sumRewards(grantFromBattle(role, rewardOf(role, row))) };
  },
} satisfies Handlers;
