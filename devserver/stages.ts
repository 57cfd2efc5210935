import { ResourceId } from '../src/core/config/constants';
import { text } from '../src/core/text/text';
import type { t_reward } from '../src/net/schema/common';
import { TaskKind } from './activities';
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
import { addResource, grant, pay, sumRewards } from './goods';
import { guideAfterBattle } from './guide';
import { MailRow, sendMail } from './mail';
import { type Handlers, type Mirror, mirror, refuseIf, required } from './requests';
import type { Role } from './role';
import { constant, type StageRow, TABLES } from './tables';

interface StageProgress {
  /** Share of the health left in the best victory, in basis points. */
  readonly best: number;
  /** The chests taken, a bit each. */
  readonly claimed: number;
}

export interface StageState {
  /** The furthest stage that may be entered. */
  frontier: number;
  /** Won stages. */
  readonly progress: Map<number, StageProgress>;
  sweeps: number;
  /** Whether the player has been told what helps after a defeat. */
  consoled: boolean;
}

const STAGES = [...TABLES.stages.keys()];
/** The share of health that earns each chest. */
const CHESTS = [
  { earned: 0, column: 'pass_reward' },
  { earned: 4000, column: 'pass_reward_40' },
  { earned: 8000, column: 'pass_reward_80' },
] as const satisfies readonly { earned: number; column: keyof StageRow }[];

export const newStages = (): StageState => ({
  frontier: STAGES[0]!,
  progress: new Map(),
  sweeps: constant('sweep_times'),
  consoled: false,
});

export const isPassed = ({ stages }: Role, stage: number) => stages.progress.has(stage);

const isTaken = ({ claimed }: StageProgress, tier: number) => (claimed & (1 << (tier - 1))) !== 0;

/** Stage and number of every chest that waits. */
export const claimableChests = ({ stages }: Role): (readonly [stage: number, tier: number])[] =>
  [...stages.progress].flatMap(([stage, progress]) =>
    [1, 2, 3]
      .filter((tier) => progress.best >= CHESTS[tier - 1]!.earned && !isTaken(progress, tier))
      .map((tier) => [stage, tier] as const),
  );

/** A stage counts as won with this share of health left; the road goes on from the furthest. */
export function passStage({ stages }: Role, stage: number, best: number): void {
  const before = stages.progress.get(stage);
  stages.progress.set(stage, { best: Math.max(best, before?.best ?? 0), claimed: before?.claimed ?? 0 });
  if (stage === stages.frontier) stages.frontier = STAGES[STAGES.indexOf(stage) + 1] ?? stage;
}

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
  mirror(
    (role) => new Map(progressList(role).map((progress) => [progress.stage_id, progress])),
    ({ added, updated }, push, role) => {
      for (const update of [...added, ...updated]) push('main_stage_update', { ...frontier(role), update });
    },
  ),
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
    refuseIf(stage_id > role.stages.frontier, text('stage_cannot_enter'));
    pay(role, stageCost(row));
    return { stage_id, ...admit(role, stage_id, waveRows(stage_id), row.drop_quality) };
  },

  main_stage_kill_monster: (role, { battle_id, monster_id }) => reportKill(role, battle_id, monster_id),

  main_stage_settle(role, { battle_id, type, max_hp = 0, hp = 0 }) {
    const battle = endBattle(role, battle_id);
    if (!battle) return { list: [] };
    const row = TABLES.stages.get(battle.place)!;
    if (type === Outcome.Quit && isUntouched(battle)) addResource(role, ResourceId.Stamina, row.cost_stamina);
    else role.activities.count(TaskKind.SpendStamina, row.cost_stamina);
    let list: t_reward[] = [];
    if (type === Outcome.Victory) {
      passStage(role, row.id, max_hp > 0 ? Math.floor((10000 * hp) / max_hp) : 0);
      role.activities.count(TaskKind.PassStage);
      role.battles.won = { id: battle.id, reward: row.victory_reward };
      list = sumRewards(grantFromBattle(role, row.victory_reward));
    }
    if (type === Outcome.Defeat && !role.stages.consoled) {
      role.stages.consoled = true;
      sendMail(role, MailRow.FirstDefeat);
    }
    if (type !== Outcome.Quit) guideAfterBattle(role);
    return { list };
  },

  main_stage_reward(role, { stage_id = 0, type = 0 }) {
    const waits = claimableChests(role).some(([stage, tier]) => stage === stage_id && tier === type);
    refuseIf(!waits, text('activity_unavailable'));
    const progress = role.stages.progress.get(stage_id)!;
    role.stages.progress.set(stage_id, { ...progress, claimed: progress.claimed | (1 << (type - 1)) });
    return { list: grant(role, TABLES.stages.get(stage_id)![CHESTS[type - 1]!.column]) };
  },

  /** Fights the furthest won stage again without fighting it. */
  main_stage_sweep(role) {
    const { sweep_stage_id } = frontier(role);
    const row = required(TABLES.stages.get(sweep_stage_id), text('stage_no_sweep'));
    refuseIf(role.stages.sweeps === 0, text('stage_sweep_exhausted'));
    pay(role, stageCost(row));
    role.activities.count(TaskKind.SpendStamina, row.cost_stamina);
    role.stages.sweeps--;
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
