/*
 * Defines what a node can modify on the root of its skill tree and which additional attacks it can
 * add, with the effect that each choice stands for. Two constant tables are keyed by numeric
 * enums, and two lookup functions turn raw numbers into rows or throw a configuration error. The
 * lookups do not check the root's skill type; each row only states which roots it fits, and the
 * caller must compare. Rows are shared constants, so an effect's arguments have to be copied
 * before they are extended.
 */
import { CombatAttributeId } from '../../sim/attributes';
import type { SkillLevelParameter, SkillOperationConfig } from './combatConfig';
import { configError } from './configIssues';
import { type SkillParameterSpec, SkillType, skillParameter } from './skillTypes';

/**
 * The raw operation number is compared with these values, so renumbering a member changes which
 * configured pairs of target and operation are accepted.
 */
export enum SkillModifierOperation {
  Add = 1,
  AddRatio = 2,
  Replace = 3,
  Enable = 4,
}

/** What a skill modification can change of its tree's root. */
export enum SkillModifierTarget {
  /**
   * Targets count from 1, so a target of 0 finds no definition and is rejected.
   */
  CastRange = 1,
  FissureWidth = 2,
  ExtraChargeSpeed = 3,
  TargetCount = 4,
  HitCount = 5,
  SkillDamageMultiplier = 6,
  SummonCount = 7,
  ChargeDistance = 8,
  IgnoreDefense = 9,
  IgnoreBlock = 10,
}

/**
 * A row binds a target to one operation, the roots it fits and the effect it produces. The
 * parameter names the amount to apply, while the effect says where the amount goes.
 */
export interface SkillModifierDefinition {
  readonly name: string;
  /** The one operation that the target accepts. */
  readonly operation: SkillModifierOperation;
  /**
   * Compared with the type of the tree's root, not with the type of the node that carries the
   * modification.
   */
  readonly rootSkillTypes: readonly SkillType[];
  /** Absent for the targets that are only switched on. */
  readonly parameter?: SkillParameterSpec;
  /**
   * Holds the fixed part only. The operation's name and the parameter's key are added when a skill
   * is built, and only for rows that have a parameter.
   */
  readonly effect: SkillOperationConfig;
}

/**
 * These are the roots that deal damage themselves. Clone summoning is left out, so a summon tree
 * cannot take the multiplier, ignore-defense or ignore-block modifications that use this list.
 */
export const DAMAGE_ROOT_SKILL_TYPES: readonly SkillType[] = [
  SkillType.MeleeSingle,
  SkillType.LeapToTarget,
  SkillType.ChargeToTarget,
  SkillType.ParabolicProjectile,
  SkillType.FallingHammer,
  SkillType.StationaryMultiHit,
  SkillType.MovingRectangleProjectile,
];

/**
 * The Record type makes the compiler demand a row for each target, so a new enum member cannot be
 * added without its definition. The rows with operation Enable have no parameter, because there is
 * no amount to scale; the other rows each name one.
 */
export const SKILL_MODIFIER_DEFINITIONS: Readonly<Record<SkillModifierTarget, SkillModifierDefinition>> = {
  [SkillModifierTarget.CastRange]: {
    name: '施法距离',
    operation: SkillModifierOperation.AddRatio,
    rootSkillTypes: [SkillType.LeapToTarget],
    parameter: skillParameter('jumpRangeBonusBasisPoints'),
    effect: { stage: 'build-cast', type: 'modify-cast', args: { field: 'castRange' } },
  },
  [SkillModifierTarget.FissureWidth]: {
    name: '裂隙宽度',
    operation: SkillModifierOperation.AddRatio,
    rootSkillTypes: [SkillType.LeapToTarget],
    parameter: skillParameter('fissureWidthBonusBasisPoints'),
    effect: {
      stage: 'build-cast',
      type: 'modify-hit-pattern',
      // The widths and the height give way to those of the landing area that the node's tree has.
      args: {
        slot: 'fissure',
        field: 'width',
        expectedWidthsByLevel: [900, 1200, 1500],
        heightUnchanged: 200,
      },
    },
  },
  [SkillModifierTarget.ExtraChargeSpeed]: {
    name: '追加冲撞速度',
    operation: SkillModifierOperation.AddRatio,
    rootSkillTypes: [SkillType.ChargeToTarget],
    parameter: skillParameter('movementSpeedBonusBasisPoints'),
    effect: {
      stage: 'build-cast',
      type: 'modify-cast',
      args: { slot: 'extra-charge-hits', field: 'movementSpeed' },
    },
  },
  [SkillModifierTarget.TargetCount]: {
    name: '目标数量',
    operation: SkillModifierOperation.Add,
    rootSkillTypes: [SkillType.ParabolicProjectile],
    parameter: skillParameter('extraTargetCount'),
    effect: { stage: 'build-cast', type: 'modify-targeting', args: { field: 'targetCount' } },
  },
  [SkillModifierTarget.HitCount]: {
    name: '命中段数',
    operation: SkillModifierOperation.Replace,
    rootSkillTypes: [SkillType.StationaryMultiHit],
    parameter: skillParameter('replacementHitCount'),
    effect: { stage: 'build-cast', type: 'modify-hit-pattern', args: { field: 'hitCount' } },
  },
  [SkillModifierTarget.SkillDamageMultiplier]: {
    name: '技能倍率',
    operation: SkillModifierOperation.Add,
    rootSkillTypes: DAMAGE_ROOT_SKILL_TYPES,
    parameter: skillParameter('skillMultiplierBonusBasisPoints'),
    effect: {
      stage: 'before-damage',
      type: 'modify-damage',
      args: { field: 'skillMultiplierBasisPoints', notFinalDamageMultiplier: true },
    },
  },
  [SkillModifierTarget.SummonCount]: {
    name: '召唤数量',
    operation: SkillModifierOperation.Add,
    rootSkillTypes: [SkillType.SummonClone],
    parameter: skillParameter('extraSummonCount'),
    effect: { stage: 'build-cast', type: 'modify-summon', args: { field: 'count' } },
  },
  [SkillModifierTarget.ChargeDistance]: {
    name: '冲撞距离',
    operation: SkillModifierOperation.AddRatio,
    rootSkillTypes: [SkillType.ChargeToTarget],
    parameter: skillParameter('movementDistanceBonusBasisPoints'),
    effect: { stage: 'build-cast', type: 'modify-cast', args: { field: 'movementDistance' } },
  },
  [SkillModifierTarget.IgnoreDefense]: {
    name: '忽略防御',
    operation: SkillModifierOperation.Enable,
    rootSkillTypes: DAMAGE_ROOT_SKILL_TYPES,
    effect: {
      stage: 'before-damage',
      type: 'ignore-defense',
      args: {
        attributeId: CombatAttributeId.Defense,
        keepsPhysicalResistanceAttributeId: CombatAttributeId.PhysicalResistance,
      },
    },
  },
  [SkillModifierTarget.IgnoreBlock]: {
    name: '忽略格挡',
    operation: SkillModifierOperation.Enable,
    rootSkillTypes: DAMAGE_ROOT_SKILL_TYPES,
    effect: {
      stage: 'before-damage',
      type: 'ignore-block',
      args: { ignoresBlock: true, bypassesShieldValue: false },
    },
  },
};

/**
 * Accepts a target only together with the operation that its row names. Target 5 with operation 3
 * returns the hit count row; target 5 with operation 1 throws, since hit counts are replaced and
 * not added to; target 11 throws because it has no row.
 */
export function getSkillModifierDefinition(target: number, operation: number): SkillModifierDefinition {
  // The integer test comes before the lookup because indexing turns its key into a string. A text
  // "5" would find a row that way, but Number.isSafeInteger does not convert and refuses it, along
  // with NaN and fractions.
  const definition =
    Number.isSafeInteger(target) && SKILL_MODIFIER_DEFINITIONS[target as SkillModifierTarget];
  if (!definition) throw configError(`未知技能修改目标 ${String(target)}`);
  // The message names the operation that would be accepted, so a wrong pair can be corrected from
  // the error alone.
  if (operation !== definition.operation)
    throw configError(
      `修改目标 ${target}（${definition.name}）仅支持方式 ${definition.operation}，不能使用 ${String(operation)}`,
    );
  return definition;
}

/**
 * None is a real value of the enum but has no definition, so code that looks up an attack must not
 * be reached with 0.
 */
export enum AdditionalAttackType {
  None = 0,
  LandingArea = 1,
  ExtraChargeHits = 2,
  ReverseWave = 3,
}

/**
 * An attack that a node adds to its tree. Unlike a modification, it fits exactly one root type and
 * can need several parameters at once.
 */
export interface AdditionalAttackDefinition {
  readonly name: string;
  readonly rootSkillType: SkillType;
  /**
   * Together with the constant parameters, this supplies the names that the effect's arguments
   * refer to. The landing area takes its multiplier from here and its width and height from the
   * constants.
   */
  readonly parameterSchema: readonly SkillParameterSpec[];
  /**
   * Values fixed by the attack's form. With perLevel at 0, the landing area stays 600 by 200 at
   * each skill level.
   */
  readonly constantParameters?: readonly SkillLevelParameter[];
  /**
   * Carries no damage type, because that depends on the node's channel and is added when the skill
   * is built.
   */
  readonly effect: SkillOperationConfig;
}

/**
 * Excluding None frees the table from a row for it, while each remaining form must still have one
 * to compile.
 */
export const ADDITIONAL_ATTACK_DEFINITIONS: Readonly<
  Record<Exclude<AdditionalAttackType, AdditionalAttackType.None>, AdditionalAttackDefinition>
> = {
  [AdditionalAttackType.LandingArea]: {
    name: '落地范围',
    rootSkillType: SkillType.LeapToTarget,
    parameterSchema: [skillParameter('damageMultiplierBasisPoints')],
    constantParameters: [
      { key: 'width', base: 600, perLevel: 0, unit: 'world-units' },
      { key: 'height', base: 200, perLevel: 0, unit: 'world-units' },
    ],
    effect: {
      stage: 'deal-damage',
      type: 'add-area-damage',
      args: {
        slot: 'fissure',
        origin: 'leap-landing-position',
        shape: 'fixed-rectangle',
        widthParameter: 'width',
        heightParameter: 'height',
        groundOnly: true,
        multiplierParameter: 'damageMultiplierBasisPoints',
        canCritical: true,
        canBlock: true,
        lifeStealProcChanceBasisPoints: 0,
      },
    },
  },
  [AdditionalAttackType.ExtraChargeHits]: {
    name: '追加冲撞',
    rootSkillType: SkillType.ChargeToTarget,
    parameterSchema: [skillParameter('extraHitCount'), skillParameter('extraHitMultiplierBasisPoints')],
    effect: {
      stage: 'deal-damage',
      type: 'add-charge-hits',
      args: {
        hitCountParameter: 'extraHitCount',
        multiplierParameter: 'extraHitMultiplierBasisPoints',
        canCritical: true,
        canBlock: true,
        lifeStealProcChanceBasisPoints: 0,
      },
    },
  },
  [AdditionalAttackType.ReverseWave]: {
    name: '反向波',
    rootSkillType: SkillType.MovingRectangleProjectile,
    parameterSchema: [skillParameter('reverseWaveMultiplierBasisPoints')],
    effect: {
      stage: 'build-cast',
      type: 'add-projectile',
      args: {
        direction: 'backward',
        copyGeometryFrom: 'forward-wave',
        multiplierParameter: 'reverseWaveMultiplierBasisPoints',
        keepsForwardWave: true,
        hitEachTargetOnce: true,
        lifeStealProcChanceBasisPoints: 0,
      },
    },
  },
};

/**
 * Turns the raw form number into its row. Form 2 returns the extra charge hits, whereas 0 and 4
 * throw because neither has a row.
 */
export function getAdditionalAttackDefinition(type: number): AdditionalAttackDefinition {
  // The cast only satisfies the compiler; at run time an integer without a row gives undefined and
  // a non-integer gives false, and the next line catches both.
  const definition =
    Number.isSafeInteger(type) &&
    ADDITIONAL_ATTACK_DEFINITIONS[type as keyof typeof ADDITIONAL_ATTACK_DEFINITIONS];
  if (!definition) throw configError(`未知追加攻击形式 ${String(type)}，必须为 1 至 3`);
  return definition;
}
