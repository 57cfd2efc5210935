/*
 * Ties the numeric buff types of the design tables to the behaviors they may carry, and throws a
 * configuration error for a number or a pairing outside that map. The assertion goes through the
 * lookup, so an unknown type is reported before its behavior is compared.
 */
import { BattleBuffBehavior } from '../../sim/vocabulary';
import { configError } from './configIssues';

/** Buff type of the design tables. */
export enum BuffType {
  MagicAttributeModifier = 1,
  PeriodicDamage = 2,
  ActionRestriction = 3,
  IncomingDamageBonus = 4,
  WeaponDamageBonus = 5,
  NegativeEffectImmunity = 6,
  HealingProhibition = 7,
  DamageImmunity = 8,
}

export enum BuffBenefitType {
  Negative = 1,
  Positive = 2,
}

export interface BuffTypeDefinition {
  readonly name: string;
  readonly behaviors: readonly BattleBuffBehavior[];
}

export const BUFF_TYPE_DEFINITIONS: Readonly<Record<BuffType, BuffTypeDefinition>> = {
  [BuffType.MagicAttributeModifier]: {
    name: '修改魔法属性',
    behaviors: [BattleBuffBehavior.Slow, BattleBuffBehavior.Attribute],
  },
  [BuffType.PeriodicDamage]: { name: '持续伤害', behaviors: [BattleBuffBehavior.Dot] },
  [BuffType.ActionRestriction]: { name: '动作限制', behaviors: [BattleBuffBehavior.Control] },
  [BuffType.IncomingDamageBonus]: { name: '受到伤害增加', behaviors: [BattleBuffBehavior.Vulnerability] },
  [BuffType.WeaponDamageBonus]: { name: '武器条件增伤', behaviors: [BattleBuffBehavior.Weapon] },
  [BuffType.NegativeEffectImmunity]: {
    name: '负面效果免疫',
    behaviors: [BattleBuffBehavior.NegativeImmunity],
  },
  [BuffType.HealingProhibition]: { name: '禁止治疗', behaviors: [BattleBuffBehavior.HealingProhibition] },
  [BuffType.DamageImmunity]: { name: '伤害免疫', behaviors: [BattleBuffBehavior.Invincible] },
};

export function getBuffTypeDefinition(buffType: number): BuffTypeDefinition {
  // The integer test comes first, so 2.5 or a string gives false without touching the map. An
  // unlisted integer such as 99 gives undefined, and both end in the same error.
  const definition = Number.isSafeInteger(buffType) && BUFF_TYPE_DEFINITIONS[buffType as BuffType];
  if (!definition) throw configError(`未知 Buff 类型 ${String(buffType)}`);
  return definition;
}

/**
 * Type 1 lists two behaviors and so accepts Slow as well as Attribute, while the other types
 * accept just one.
 */
export function assertBuffTypeMatchesBehavior(buffType: number, behavior: BattleBuffBehavior): void {
  if (!getBuffTypeDefinition(buffType).behaviors.includes(behavior))
    throw configError(`Buff 类型 ${buffType} 与 ID 注册的 ${behavior} 行为不兼容`);
}

/**
 * Compares strictly, so 0, undefined and the string '1' are refused.
 */
export const isBuffBenefitType = (value: unknown): value is BuffBenefitType =>
  value === BuffBenefitType.Negative || value === BuffBenefitType.Positive;
