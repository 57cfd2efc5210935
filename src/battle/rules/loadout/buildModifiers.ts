import {
  COMBAT_ATTRIBUTE_DEFINITIONS,
  type CombatAttributeRecord,
  deriveCombatAttributes,
} from '../../sim/attributes';
import { floorDivide } from '../../sim/exactMath';
import { BATTLE_LIMITS, BattleModifier, BattleSkillField, COMBAT_PERCENT_SCALE } from '../../sim/vocabulary';
import type { CombatConfig, CombatSkillConfig } from '../config/combatConfig';
import { resolveSkillLevelParameters } from '../config/skillTable';
import type { BattleBuild, BuildModifier } from './build';
import { buildError, requireRange } from './buildChecks';

const SCALE = BigInt(COMBAT_PERCENT_SCALE);

const scaled = (value: bigint, basisPoints: bigint) => floorDivide(value * basisPoints, SCALE);

/** All additions, then the sum of all ratios at once, then each multiplier, then the strongest override. */
function modified(base: number, modifiers: readonly BuildModifier[]): bigint {
  let value = BigInt(base);
  let ratio = SCALE;
  for (const modifier of modifiers) {
    if (modifier.operation === BattleModifier.Add) value += BigInt(modifier.value);
    if (modifier.operation === BattleModifier.AddRatio) ratio += BigInt(modifier.value);
  }
  value = scaled(value, ratio > 0n ? ratio : 0n);
  for (const modifier of modifiers)
    if (modifier.operation === BattleModifier.Multiply) value = scaled(value, BigInt(modifier.value));
  let best = Number.NEGATIVE_INFINITY;
  for (const { operation, value: replacement, priority = 0 } of modifiers) {
    if (operation !== BattleModifier.Override || priority < best) continue;
    best = priority;
    value = BigInt(replacement);
  }
  return value;
}

/** Only the result has to be in range; an override may replace an impossible value. */
export function applyBattleModifiers(base: number, modifiers: readonly BuildModifier[]): number {
  if (modifiers.length === 0 || !Number.isSafeInteger(base)) return requireRange(base);
  return requireRange(Number(modified(base, modifiers)));
}

/** The skill with the build's cooldown. A cooldown never shrinks to nothing. */
export function buildSkillConfig(row: CombatSkillConfig, build?: BattleBuild): CombatSkillConfig {
  const modifiers = build?.skills[row.id];
  if (!modifiers) return row;
  const cooldownMs = applyBattleModifiers(row.cooldownMs, modifiers[BattleSkillField.Cooldown] ?? []);
  return { ...row, cooldownMs: Math.max(row.cooldownMs > 0 ? 1 : 0, cooldownMs) };
}

/** The skill's level values with the build's modifiers. */
export function buildSkillValues(
  row: CombatSkillConfig,
  values: Readonly<Record<string, number>>,
  build?: BattleBuild,
): Readonly<Record<string, number>> {
  const modifiers = build?.skills[row.id];
  if (!modifiers) return values;
  const changed: Record<string, number> = { ...values };
  for (const { key, base, perLevel, unit } of row.parameters) {
    const own = modifiers[key];
    if (!own) continue;
    const value = applyBattleModifiers(values[key]!, own);
    if (base > 0 && perLevel >= 0 && value <= 0) throw buildError(`${key} 必须大于零`);
    if (unit === 'count' && value > BATTLE_LIMITS.MaxProjectiles) throw buildError('技能数量超过上限');
    if (key === BattleSkillField.Slow && value > COMBAT_PERCENT_SCALE) throw buildError('减速不能超过100%');
    changed[key] = value;
  }
  return Object.freeze(changed);
}

/** Throws when a skill that the build changes would get an impossible value at any level. */
export function validateBattleBuildSkillValues(build: BattleBuild, config: CombatConfig): void {
  for (const id of Object.keys(build.skills)) {
    const row = buildSkillConfig(config.skills[Number(id)]!, build);
    for (let level = 1; level <= row.maxLevel; level++)
      buildSkillValues(row, resolveSkillLevelParameters(row, level).values, build);
  }
}

/** A clone's attributes. Modifiers that overshoot are held at the bounds instead of ending the battle. */
export function buildSummonAttributes(
  attributes: CombatAttributeRecord,
  nodeIds: readonly number[],
  build?: BattleBuild,
): CombatAttributeRecord {
  const changes = nodeIds.flatMap((id) => build?.summonAttributes[id] ?? []);
  if (changes.length === 0) return attributes;
  const modifiersOf = new Map(COMBAT_ATTRIBUTE_DEFINITIONS.map(({ id }) => [id, [] as BuildModifier[]]));
  for (const { attributeId, modifier } of changes) modifiersOf.get(attributeId)!.push(modifier);
  return deriveCombatAttributes((id) =>
    Math.min(Number.MAX_SAFE_INTEGER, Number(modified(attributes[id], modifiersOf.get(id)!))),
  );
}
