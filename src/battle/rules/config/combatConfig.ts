import type { CombatAttributeId } from '../../sim/attributes';
import type { BattleAttributeMode, BattleBuffBehavior } from '../../sim/vocabulary';
import type { BuffBenefitType, BuffType } from './buffTypes';
import type { SkillParameterUnit } from './skillTypes';

/** What a configuration may carry as data: the same on every machine, so whole numbers only. */
type ConfigValue = null | string | boolean | number | readonly ConfigValue[] | ConfigArgs;
export interface ConfigArgs {
  readonly [name: string]: ConfigValue;
}

/** A table of rows by id. */
export interface ById<T> {
  readonly [id: number]: T | undefined;
}

/** The skills and buffs of one battle. Shared by everybody who reads it and never changed. */
export interface CombatConfig {
  readonly skills: ById<CombatSkillConfig>;
  readonly buffs: ById<CombatBuffConfig>;
}

export type SkillNodeType = 'active' | 'branch-root' | 'branch-upgrade' | 'passive' | 'arcane';

export type SkillOperationStage =
  'passive-lifecycle' | 'build-cast' | 'before-damage' | 'deal-damage' | 'after-damage' | 'after-kill';

/** At level L the value is base + perLevel × (L − 1). */
export interface SkillLevelParameter {
  readonly key: string;
  readonly base: number;
  readonly perLevel: number;
  readonly unit: SkillParameterUnit;
}

export interface SkillExecutorConfig {
  readonly key: string;
  readonly args: ConfigArgs;
}

/** An argument whose name ends in "Parameter" names the level parameter that holds the value. */
export interface SkillOperationConfig {
  readonly stage: SkillOperationStage;
  readonly type: string;
  readonly args: ConfigArgs;
}

/** One node of a skill tree, or a passive or arcane that stands alone. */
export interface CombatSkillConfig {
  readonly id: number;
  readonly heroId: number;
  readonly name: string;
  readonly description?: string;
  readonly parentSkillId: number;
  readonly spineAnimation: string;
  readonly skillIcon: string;
  readonly skillSound: string;
  /** The active root of the node's tree; the node itself for roots, passives and arcanes. */
  readonly rootSkillId: number;
  readonly nodeType: SkillNodeType;
  readonly branchId?: string;
  readonly exclusiveGroup?: string;
  readonly prerequisiteIds: readonly number[];
  readonly maxLevel: number;
  readonly cooldownMs: number;
  readonly parameters: readonly SkillLevelParameter[];
  readonly executor: SkillExecutorConfig;
  readonly operations: readonly SkillOperationConfig[];
}

export interface BuffAttributeModifier {
  readonly magicAttributeId: number;
  readonly attributeId: CombatAttributeId;
  readonly modifierMode: BattleAttributeMode;
}

export type BuffConflictPolicy = 'ignore-same-runtime-name' | 'application-supplied' | 'replace-same-source';
export type BuffParameterProvider = 'runtime-context' | 'skill-evaluator' | 'application-context';

export interface BuffParameterSpec {
  readonly key: string;
  readonly type: string;
  readonly providedBy: BuffParameterProvider;
  readonly required: boolean;
}

export type BuffBehaviorRules = Readonly<Record<string, string | boolean>>;

/** One status effect. The last four fields and the executor key describe it; no battle system reads them. */
export interface CombatBuffConfig {
  readonly id: number;
  readonly key: string;
  readonly name: string;
  readonly executorKey: string;
  readonly behavior: BattleBuffBehavior;
  readonly buffType: BuffType;
  readonly magicAttributeIds: readonly number[];
  readonly attributeModifiers: readonly BuffAttributeModifier[];
  readonly benefitType?: BuffBenefitType;
  readonly buffIcon: string;
  readonly buffEffect: string;
  readonly tags: readonly string[];
  readonly conflictPolicy: BuffConflictPolicy;
  readonly parameterContract: readonly BuffParameterSpec[];
  readonly behaviorRules: BuffBehaviorRules;
}
