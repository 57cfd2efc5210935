import type { SkillPageId } from '../../player/skillInventory';
import type { Confirmation } from '../../shell/windows/confirmation';
import type { SkillTreeNode } from './state/skillContracts';

/** One skill in the tree. */
export interface SkillCellState {
  readonly id: number;
  readonly parentId: number;
  readonly name: string;
  readonly icon: string;
  readonly kind: SkillTreeNode['kind'];
  /** Learned and highest level: "2/5". */
  readonly level: string;
  readonly learned: boolean;
}

export interface SkillSectionState {
  /** -1 for the passives. */
  readonly stage: number;
  readonly title: string;
  readonly hintRichText: string;
  readonly locked: boolean;
  readonly canReset: boolean;
  readonly cells: readonly SkillCellState[];
}

export interface SkillLevelLine {
  readonly level: number;
  readonly learned: boolean;
  /** Only equipment leads there. */
  readonly aboveCap: boolean;
  /** The level, two spaces, and what the skill does at it. */
  readonly richText: string;
}

export interface SkillDetailState {
  readonly id: number;
  readonly icon: string;
  /** The name, two spaces, and the levels in parentheses. */
  readonly title: string;
  readonly titleRichText: string;
  readonly kind: string;
  readonly descriptionRichText: string;
  readonly cooldownRichText: string;
  readonly level: number;
  /** With the levels that equipment grants. */
  readonly effectiveLevel: number;
  readonly levels: readonly SkillLevelLine[];
  readonly action: string;
  readonly canUpgrade: boolean;
}

export interface SkillPageState {
  readonly activePage: SkillPageId;
  readonly points: string;
  readonly spent: string;
  readonly hint: string;
  readonly busy: boolean;
  readonly canSwitch: boolean;
  readonly pages: readonly { readonly id: SkillPageId; readonly label: string; readonly active: boolean }[];
  /** The same list as before while nothing in it has changed. */
  readonly sections: readonly SkillSectionState[];
  readonly detail: SkillDetailState | null;
  readonly canResetPassives: boolean;
  readonly showResetPassives: boolean;
  /** The skill that the tree opens at; 0 for none. */
  readonly focusSkillId: number;
  readonly confirmation: Confirmation | null;
}

/** Before anything was read. */
export const EMPTY_SKILL_PAGE: SkillPageState = Object.freeze({
  activePage: 1,
  points: '--',
  spent: '',
  hint: '',
  busy: false,
  canSwitch: false,
  pages: [],
  sections: [],
  detail: null,
  canResetPassives: false,
  showResetPassives: false,
  focusSkillId: 0,
  confirmation: null,
});
