/** One talent card. */
export interface TalentCellView {
  readonly id: number;
  readonly name: string;
  /** Name of its picture. */
  readonly icon: string;
  readonly level: string;
  readonly value: string;
  /** 0 to 8. */
  readonly quality: number;
  readonly learned: boolean;
}

export interface AdvancedTalentCell {
  readonly id: number;
  readonly description: string;
  /** The draw level that it needs. */
  readonly level: string;
  readonly learned: boolean;
}

export interface TalentDetailView {
  readonly cell: TalentCellView;
  readonly title: string;
  readonly description: string;
  readonly status: string;
}

/** Draws that wait for the player's confirmation. */
export interface TalentDrawView {
  /** Tells one batch from the next. */
  readonly key: string;
  /** Goes up whenever a die has changed. */
  readonly revision: number;
  readonly cells: readonly TalentCellView[];
  readonly dice: readonly number[];
  readonly previewLevel: string;
  /** The draw level after the points of the first die have arrived, the second, and so on. */
  readonly arrivalLevels: readonly string[];
  readonly remaining: string;
  readonly canReroll: boolean;
  readonly gain: string;
  readonly combination: string;
  /** The draw level before the confirmation. */
  readonly level: string;
  readonly action: string;
}

export interface TalentPageState {
  readonly busy: boolean;
  readonly cells: readonly TalentCellView[];
  readonly level: string;
  readonly hint: string;
  readonly singleCost: string;
  readonly fiveCost: string;
  readonly singleAvailable: boolean;
  readonly fiveAvailable: boolean;
  readonly advanced: readonly AdvancedTalentCell[];
  /** Which advanced talent stands at the left edge of the strip; the strip goes there when the focus changes. */
  readonly advancedOffset: number;
  readonly advancedFocus: number;
  readonly gemCost: string;
  readonly gemLabel: string;
  readonly gemVisible: boolean;
  readonly gemAvailable: boolean;
  readonly detail: TalentDetailView | null;
  readonly draw: TalentDrawView | null;
}

/** Before anything was read. */
export const EMPTY_TALENT_PAGE: TalentPageState = Object.freeze({
  busy: false,
  cells: [],
  level: '--',
  hint: '',
  singleCost: '--',
  fiveCost: '--',
  singleAvailable: false,
  fiveAvailable: false,
  advanced: [],
  advancedOffset: 0,
  advancedFocus: 0,
  gemCost: '--',
  gemLabel: '',
  gemVisible: false,
  gemAvailable: false,
  detail: null,
  draw: null,
});
