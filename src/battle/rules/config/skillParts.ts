import type { BattleDamage } from '../../sim/vocabulary';
import type { BuffSkillBinding } from '../buffs/buffRegistry';
import type {
  CombatBuffConfig,
  ConfigArgs,
  SkillExecutorConfig,
  SkillLevelParameter,
  SkillNodeType,
  SkillOperationConfig,
} from './combatConfig';
import type { SkillModifierContext } from './skillSchemas';
import type { SkillParameterSpec, SkillType } from './skillTypes';

/** A node's place in its tree. */
export interface SkillNode {
  readonly id: number;
  readonly parentSkillId: number;
  readonly heroId: number;
  readonly rootSkillId: number;
  readonly nodeType: SkillNodeType;
  readonly branchId?: string;
  readonly exclusiveGroup?: string;
  readonly prerequisiteIds: readonly number[];
}

export interface SkillBehaviorInput extends SkillModifierContext {
  readonly node: SkillNode;
  readonly skillType: number;
  readonly damageType: number;
  /** Its own type for roots, passives and arcanes. */
  readonly rootSkillType: number;
  readonly buffs: readonly CombatBuffConfig[];
  /** These two for projectile arcanes only. */
  readonly deliveryType?: number;
  readonly selectionType?: number;
}

/** How a root is performed, and what a node contributes to its tree at each stage of a cast. */
export interface SkillBehavior extends SkillNode {
  readonly parameterSchema: readonly SkillParameterSpec[];
  readonly constantParameters?: readonly SkillLevelParameter[];
  readonly executor: SkillExecutorConfig;
  readonly operations: readonly SkillOperationConfig[];
}

/** What a type makes of a node once everything about the node has been checked. */
export interface SkillParts {
  readonly executor?: SkillExecutorConfig;
  readonly operations: readonly SkillOperationConfig[];
  readonly constantParameters?: readonly SkillLevelParameter[];
}

export interface CheckedSkill {
  readonly id: number;
  readonly skillType: SkillType;
  readonly rootSkillType: SkillType;
  /** Present exactly for the types that need one. */
  readonly channel: BattleDamage | undefined;
  readonly bindings: readonly BuffSkillBinding[];
  readonly context: SkillModifierContext;
}

export const operation = (
  stage: SkillOperationConfig['stage'],
  type: string,
  args: ConfigArgs,
): SkillOperationConfig => ({ stage, type, args });
