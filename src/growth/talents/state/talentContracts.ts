/*
 * Describes what the talent code passes around: the tables, a read-only snapshot that joins them
 * with the player's state, and the commands a player can give. The data source fills the snapshot,
 * the rules judge a command by it, and the model starts from the empty one.
 */
import type { TalentDraw } from '../../../player/talentInventory';

export interface TalentDefinition {
  readonly id: number;
  readonly name: string;
  readonly icon: string;
  readonly maxLevel: number;
  readonly value: number;
  readonly percent: boolean;
  /** The levels up to which a card has quality 1, 2, … */
  readonly quality: readonly number[];
}

export interface AdvancedTalent {
  readonly id: number;
  readonly description: string;
  readonly times: number;
  readonly level: number;
}

export interface TalentSnapshot {
  readonly epoch: number;
  readonly ready: boolean;
  readonly configured: boolean;
  readonly times: number;
  readonly drawLevel: number;
  readonly advancedId: number;
  readonly levels: ReadonlyMap<number, number>;
  readonly order: readonly number[];
  /**
   * Null, here and for the gems, means that the amount is not known, which the rules treat as not
   * ready and not as zero.
   */
  readonly gold: number | null;
  readonly gems: number | null;
  readonly definitions: readonly TalentDefinition[];
  readonly advanced: readonly AdvancedTalent[];
  /** Gold of the first draw, the second, and so on. */
  readonly costs: readonly number[];
  readonly drawnIds: readonly number[];
  readonly draw: TalentDraw | null;
  readonly drawSequence: number;
}

/**
 * Since `ready` and `configured` are false, the rules refuse a command before they look at the
 * empty lists.
 */
export const EMPTY_TALENTS: TalentSnapshot = Object.freeze({
  epoch: -1,
  ready: false,
  configured: false,
  times: 0,
  drawLevel: 0,
  advancedId: 0,
  levels: new Map(),
  order: [],
  gold: null,
  gems: null,
  definitions: [],
  advanced: [],
  costs: [],
  drawnIds: [],
  draw: null,
  drawSequence: 0,
});

export type TalentCommand =
  | { readonly kind: 'draw'; readonly count: 1 | 5 }
  /** Counted from 1. */
  | { readonly kind: 'reroll'; readonly index: number }
  | { readonly kind: 'confirm' }
  | { readonly kind: 'activate' };
