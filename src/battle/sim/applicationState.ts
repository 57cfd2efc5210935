/*
 * Holds read-only shapes without any behaviour: what a mode hands over to start a battle, the
 * state and one-off notices that come out of it, and the playback settings.
 */
import type { BattleConfigLoader, BattleRequest, CharacterAppearance } from './ports';
import type { BattleSessionState } from './session';
import type { BattleReporter, BattleSettlementState } from './settlement';
import type { BattleSnapshot } from './snapshot';

/** One battle as a game mode asks for it. */
export interface StageBattleEntry {
  readonly config: BattleConfigLoader;
  readonly request: BattleRequest;
  readonly reporter?: BattleReporter;
  readonly playerAppearance?: CharacterAppearance;
}

export interface BattleApplicationState {
  /**
   * The session's own states, widened by 'error', which is a phase here and not a field with
   * details.
   */
  readonly phase: BattleSessionState | 'error';
  /**
   * Null is allowed in any phase as far as the type goes, so check it apart from the phase.
   */
  readonly snapshot: BattleSnapshot | null;
  readonly stepSeconds: number;
  readonly victoryPresentationComplete: boolean;
  /** Absent before the battle is settled. */
  readonly settlement?: BattleSettlementState;
}

export type BattleNotice =
  | { readonly type: 'ready' | 'rejected' | 'wave' | 'strong-enemy' }
  | { readonly type: 'cast'; readonly name: string }
  | { readonly type: 'arcane'; readonly name: string; readonly level: number };

export interface BattlePlaybackSettings {
  readonly speed: number;
  readonly paused: boolean;
  readonly shake: boolean;
}
