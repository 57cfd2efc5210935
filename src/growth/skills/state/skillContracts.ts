import type { SkillPage, SkillPageId } from '../../../player/skillInventory';

/** The resource whose amount is all skill points ever earned. */
export const SKILL_POINT_RESOURCE_ID = 999;

/** Where every passive stands; as the stage of a reset it means all passives. */
export const PASSIVE_SKILL_RESET_STAGE = -1;

export interface SkillParameter {
  readonly key: string;
  readonly base: number;
  readonly growth: number;
  readonly unit: string;
}

/** A skill that can be learned. */
export interface SkillTreeNode {
  readonly id: number;
  readonly name: string;
  readonly description: string;
  readonly icon: string;
  readonly kind: 'passive' | 'upgrade' | 'active';
  readonly stage: number;
  /** Of the skills of one group only one can be learned; 0 is no group. */
  readonly exclusiveGroup: number;
  readonly parentId: number;
  /** The player level from which it may be learned. */
  readonly unlockLevel: number;
  readonly maxLevel: number;
  /** Seconds. */
  readonly cooldown: number;
  readonly parameters: readonly SkillParameter[];
}

export interface SkillSnapshot {
  readonly epoch: number;
  readonly ready: boolean;
  readonly configured: boolean;
  readonly pending: boolean;
  readonly activePage: SkillPageId;
  readonly totalPoints: number | null;
  readonly playerLevel: number | null;
  readonly pages: readonly SkillPage[];
  readonly definitions: readonly SkillTreeNode[];
  /** Extra levels that worn equipment grants, by skill id. */
  readonly equipmentLevels: Readonly<Record<number, number>>;
}

export const EMPTY_SKILLS: SkillSnapshot = Object.freeze({
  epoch: -1,
  ready: false,
  configured: false,
  pending: false,
  activePage: 1,
  totalPoints: null,
  playerLevel: null,
  pages: [],
  definitions: [],
  equipmentLevels: {},
});

export type SkillCommand =
  | { readonly kind: 'upgrade'; readonly page: number; readonly skill: number }
  /** Stage 0 is the whole page, k the stages k and above. */
  | { readonly kind: 'reset'; readonly page: number; readonly stage: number }
  | { readonly kind: 'switch'; readonly page: number };
