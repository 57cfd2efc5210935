import type { CombatConfig } from '../../battle/rules/config/combatConfig';
import { getMagicAttributeDefinition } from '../../battle/rules/config/magicAttributes';
import { resolveDamageTypeCode } from '../../battle/rules/config/skillTypes';
import type { BuildContribution, BuildModifier, SkillMechanic } from '../../battle/rules/loadout/build';
import type { BattleConditionRule } from '../../battle/rules/reactions/conditionRule';
import type { CombatAttributeId } from '../../battle/sim/attributes';
import {
  BattleArcaneWeakening,
  BattleContribution,
  type BattleDamage,
  BattleModifier,
  BattleRank,
} from '../../battle/sim/vocabulary';
import type { AffixParameter } from './affixParameters';

type Build = (args: readonly number[], config: CombatConfig) => readonly BuildContribution[];

/** One effect that equipment affixes can have in a battle. */
export interface EquipmentAffixDefinition {
  readonly id: number;
  readonly parameters: readonly AffixParameter[];
  /** Already in the attributes that the server sends; nothing is built. */
  readonly serverAggregated: boolean;
  /** Which of several affixes with this effect counts; all of them when absent. */
  readonly aggregation?: 'first' | 'maximum';
  /** The argument that `maximum` compares; the first when absent. */
  readonly aggregationArgument?: number;
  /** The kind of any number of further arguments, at least one. */
  readonly variadic?: AffixParameter;
  /** Takes arguments that have been checked by kind; may still refuse them. */
  readonly build: Build;
}

type Options = Partial<
  Pick<EquipmentAffixDefinition, 'serverAggregated' | 'aggregation' | 'aggregationArgument' | 'variadic'>
>;

/** `parameters` names the kinds in order, separated by blanks. */
export const affix = (
  id: number,
  parameters: string,
  build: Build,
  options: Options = {},
): EquipmentAffixDefinition =>
  Object.freeze({
    id,
    parameters: Object.freeze(parameters.split(' ').filter(Boolean) as AffixParameter[]),
    serverAggregated: false,
    build,
    ...options,
  });

export const none: Build = () => [];
export const rule = (given: BattleConditionRule): BuildContribution[] => [
  { kind: BattleContribution.Conditional, rule: given },
];
export const mechanic = (skillId: number, given: SkillMechanic): BuildContribution[] => [
  { kind: BattleContribution.SkillMechanic, skillId, mechanic: given },
];
export const parameter = (
  skillId: number,
  name: string,
  value: number,
  operation: BuildModifier['operation'] = BattleModifier.Add,
): BuildContribution[] => [
  { kind: BattleContribution.SkillParameter, skillId, parameter: name, modifier: { operation, value } },
];
/** Cooldowns fall by a share of themselves. */
export const fasterCooldown = (skillId: number, reduction: number) =>
  parameter(skillId, 'cooldownMs', -reduction, BattleModifier.AddRatio);
export const attributeRatio = (attributeId: CombatAttributeId, value: number): BuildContribution => ({
  kind: BattleContribution.Attribute,
  attributeId,
  modifier: { operation: BattleModifier.AddRatio, value },
});

export const milliseconds = (seconds: number) => seconds * 1000;

const RANKS = [
  BattleRank.Normal,
  BattleRank.Elite,
  BattleRank.SuperElite,
  BattleRank.Summon,
  BattleRank.Boss,
  BattleRank.Leader,
] as const;
/** The server's codes count from 1. */
export const rankOf = (code: number): BattleRank | undefined => RANKS[code - 1];

const WEAKENINGS = [
  BattleArcaneWeakening.Damage,
  BattleArcaneWeakening.Duration,
  BattleArcaneWeakening.Healing,
] as const;
export const weakeningOf = (code: number): BattleArcaneWeakening => WEAKENINGS[code - 1]!;

export const elementOf = (code: number): BattleDamage => resolveDamageTypeCode(code)!;

export function requireAttribute(given: number, required: number): void {
  if (given !== required) throw new Error(`该效果要求属性 ${required}，收到 ${given}`);
}

export function combatAttributesOf(id: number): readonly CombatAttributeId[] {
  const { combatAttributeIds } = getMagicAttributeDefinition(id);
  if (combatAttributeIds.length === 0) throw new Error(`属性 ${id} 不参与战斗`);
  return combatAttributeIds;
}
