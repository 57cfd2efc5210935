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
export const CHESTS = [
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

/** Wins all stages before this one; without one, the whole road. */
export function travelTo(role: Role, stage = Number.POSITIVE_INFINITY, best = 10000): void {
  for (const id of STAGES) if (id < stage) passStage(role, id, best);
}
