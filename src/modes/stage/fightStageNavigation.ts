import type { MainStageState } from './state/mainStageState';

/** Stages that make one step of difficulty. */
const LEAP = 10;

export interface FightStageNavigation {
  readonly previousStageIds: readonly number[];
  readonly nextStageIds: readonly number[];
  readonly previous?: number;
  readonly next?: number;
  readonly previousTen?: number;
  readonly nextTen?: number;
}

/** Where the player can go from a stage: to every other that the server shows. */
export function fightStageNavigation(state: MainStageState | null, stageId: number): FightStageNavigation {
  const ids = state?.ready ? state.stages.map(({ id }) => id).filter((id) => id <= state.showStageId) : [];
  const at = ids.indexOf(stageId);
  if (at < 0) return { previousStageIds: [], nextStageIds: [] };
  return {
    previousStageIds: ids.slice(0, at),
    nextStageIds: ids.slice(at + 1),
    previous: ids[at - 1],
    next: ids[at + 1],
    previousTen: ids[at - LEAP],
    nextTen: ids[at + LEAP],
  };
}
