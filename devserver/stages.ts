/*
 * Runs the main stages from entry to reward. Entering takes stamina and opens a battle, kills are
 * reported to it, and settling closes it, records a victory through `passStage` and hands out the
 * spoils. Chests for the health left are claimed afterwards, and a sweep repeats the drops of the
 * furthest won stage without a battle. Changes to the progress map reach the client through the
 * mirror.
 */
import { ResourceId } from '../src/core/config/constants';
import { text } from '../src/core/text/text';
import {
  admit,
  dropsOf,
  endBattle,
  grantFromBattle,
  isUntouched,
  Outcome,
  reportKill,
  waveRows,
} from './battles';
import { announceDungeons } from './dungeons';
import { addResource, grant, pay, sumRewards } from './goods';
import { guideAfterBattle } from './guide';
import { MailRow, sendMail } from './mail';
import { type Handlers, type Mirror, mirroredRows, refuseIf, required } from './requests';
import type { Role } from './role';
import { CHESTS, claimableChests, isPassed, passStage } from './stageProgress';
import { type StageRow, TABLES } from './tables';
import { countTask, TaskKind } from './tasks';

/**
 * With nothing won the 0 is all `Math.max` sees; without it the result would be minus infinity.
 */
const frontier = ({ stages }: Role) => ({
  stage_id: stages.frontier,
  show_stage_id: stages.frontier,
  sweep_stage_id: Math.max(0, ...stages.progress.keys()),
});

const progressList = ({ stages }: Role) =>
  [...stages.progress].map(([stage_id, { best, claimed }]) => ({
    stage_id,
    passed: true,
    best_hp_rate: best,
    claimed_reward_mask: claimed,
  }));

export const stageMirrors: readonly Mirror[] = [
  mirroredRows('stage_id', progressList, ({ added, updated }, push, role) => {
    // One message per changed stage, each with the current frontier, since winning a stage may
    // move that as well.
    for (const update of [...added, ...updated]) push('main_stage_update', { ...frontier(role), update });
  }),
];

const stageCost = ({ cost_stamina }: StageRow) => [{ id: ResourceId.Stamina, num: cost_stamina }];

export const stageHandlers = {
  main_stage_info: (role) => ({
    ...frontier(role),
    sweep_times: role.stages.sweeps,
    list: progressList(role),
  }),

  main_stage_enter(role, { stage_id = 0 }) {
    const row = required(TABLES.stages.get(stage_id), text('stage_cannot_enter'));
    // Stages are compared by id, so the road must run in ascending ids.
    refuseIf(stage_id > role.stages.frontier, text('stage_cannot_enter'));
    pay(role, stageCost(row));
    return { stage_id, ...admit(role, stage_id, waveRows(stage_id), row.drop_quality) };
  },

  main_stage_kill_monster: (role, { battle_id, monster_id }) => reportKill(role, battle_id, monster_id),

  main_stage_settle(role, { battle_id, type, max_hp = 0, hp = 0 }) {
    const ended = endBattle(role, battle_id, TABLES.stages);
    // When no battle was ended there is nothing to pay out, and the answer is an empty list rather
    // than a refusal.
    if (!ended) return { list: [] };
    const { battle, row } = ended;
    // Stamina comes back only to those who quit an untouched battle. Since it may come back, it
    // counts for the task here and not on entry.
    if (type === Outcome.Quit && isUntouched(battle)) addResource(role, ResourceId.Stamina, row.cost_stamina);
    else countTask(role, TaskKind.SpendStamina, row.cost_stamina);
    // Quitting forfeits the spoils; a defeat keeps them.
    let list = type === Outcome.Quit ? [] : sumRewards(battle.spoils);
    if (type === Outcome.Victory) {
      // Must come before `passStage`, after which the stage is always passed and the first victory
      // could not be told from a later one.
      if (!isPassed(role, row.id)) announceDungeons(role, row.id);
      // 333 of 500 health gives 6660 basis points, enough for the chest at 4000 but not the one at
      // 8000. Without a maximum the share is 0, which still wins the stage and earns the first
      // chest.
      passStage(role, row.id, max_hp > 0 ? Math.floor((10000 * hp) / max_hp) : 0);
      countTask(role, TaskKind.PassStage);
      role.battles.won = { id: battle.id, reward: row.victory_reward };
      list = sumRewards([...grantFromBattle(role, row.victory_reward), ...battle.spoils]);
    }
    if (type === Outcome.Defeat && !role.stages.consoled) {
      role.stages.consoled = true;
      sendMail(role, MailRow.FirstDefeat);
    }
    if (type !== Outcome.Quit) guideAfterBattle(role);
    return { list };
  },

  main_stage_reward(role, { stage_id = 0, type = 0 }) {
    // Also turns away stages not won and chest numbers other than 1 to 3, so the lookups below
    // find their rows.
    const waits = claimableChests(role).some(([stage, tier]) => stage === stage_id && tier === type);
    refuseIf(!waits, text('activity_unavailable'));
    const progress = role.stages.progress.get(stage_id)!;
    // Chest 3 sets the bit worth 4: a mask of 1 becomes 5. It is set before the goods are granted,
    // and the chest no longer waits.
    role.stages.progress.set(stage_id, { ...progress, claimed: progress.claimed | (1 << (type - 1)) });
    return { list: grant(role, TABLES.stages.get(stage_id)![CHESTS[type - 1]!.column]) };
  },

  /** Fights the furthest won stage again without fighting it. */
  main_stage_sweep(role) {
    const { sweep_stage_id } = frontier(role);
    const row = required(TABLES.stages.get(sweep_stage_id), text('stage_no_sweep'));
    refuseIf(role.stages.sweeps === 0, text('stage_sweep_exhausted'));
    pay(role, stageCost(row));
    countTask(role, TaskKind.SpendStamina, row.cost_stamina);
    role.stages.sweeps--;
    // Each wave rolls its drops once per monster, so a `count` of 6 makes six separate rolls.
    const drops = waveRows(row.id).flatMap((wave) =>
      Array.from({ length: wave.count }, () => dropsOf(role, wave, row.drop_quality)).flat(),
    );
    return {
      stage_id: row.id,
      times: role.stages.sweeps,
      cost_stamina: row.cost_stamina,
      list: sumRewards([...grantFromBattle(role, row.victory_reward), ...drops]),
    };
  },
} satisfies Handlers;
