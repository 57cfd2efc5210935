/*
 * Turns a configured arcane, its level and the build's changes into a frozen skill plan, and such
 * a plan into the request for one hit. The row is looked up and changed by the build first, then
 * its values are resolved for the level, and a weakening cuts one of them last.
 */
import type { FormulaDamageRequest } from '../../sim/damage/damageTypes';
import { shareOf } from '../../sim/exactMath';
import {
  BattleArcaneWeakening,
  type BattleDamage,
  BattleDamageSource,
  COMBAT_PERCENT_SCALE,
} from '../../sim/vocabulary';
import type { CombatConfig, CombatSkillConfig } from '../config/combatConfig';
import { resolveSkillLevelParameters } from '../config/skillTable';
import type { ArcaneWeakening, BattleBuild } from '../loadout/build';
import { buildSkillConfig, buildSkillValues } from '../loadout/buildModifiers';
import { skillValue } from '../skills/skillExecution';
import type { SkillPlan } from '../skills/skillPlans';

/**
 * Names the one value that each kind of weakening cuts; the others keep their full strength.
 */
const WEAKENED_VALUE: Readonly<Record<BattleArcaneWeakening, string>> = {
  [BattleArcaneWeakening.Damage]: 'damageMultiplierBasisPoints',
  [BattleArcaneWeakening.Duration]: 'durationMs',
  [BattleArcaneWeakening.Healing]: 'healthRestoreBasisPoints',
};

export function arcaneConfig(config: CombatConfig, id: number, build?: BattleBuild): CombatSkillConfig {
  const row = config.skills[id];
  if (!row) throw new Error(`Arcane ${id} is not configured`);
  return buildSkillConfig(row, build);
}

/** An arcane at a level, never above its highest. */
export function compileBattleArcane(
  config: CombatConfig,
  id: number,
  level: number,
  build?: BattleBuild,
  weakening?: ArcaneWeakening,
): SkillPlan {
  const row = arcaneConfig(config, id, build);
  // Callers may pass a level with bonuses on top, since the cut to the highest level happens here.
  const reached = Math.min(row.maxLevel, level);
  // The spread makes a copy, so weakening and freezing affect this plan alone.
  const values = { ...buildSkillValues(row, resolveSkillLevelParameters(row, reached).values, build) };
  if (weakening) {
    const key = WEAKENED_VALUE[weakening.kind];
    // The share is taken of the value that the build has already changed: a weakening of 5000
    // turns 8000 into 4000. A value that is missing counts as 0.
    values[key] = shareOf(values[key] ?? 0, COMBAT_PERCENT_SCALE - weakening.basisPoints);
  }
  Object.freeze(values);
  return Object.freeze({
    config: row,
    level: reached,
    displayIcon: '',
    nodeIds: Object.freeze([]),
    mechanics: Object.freeze([...(build?.skillMechanics[id] ?? [])]),
    operations: Object.freeze(
      row.operations.map((operation) => Object.freeze({ nodeId: id, operation, values })),
    ),
  });
}

/** The request of one arcane hit. */
export function arcaneDamageRequest(plan: SkillPlan): FormulaDamageRequest {
  // One multiplier serves the skill part and the elemental attack part alike. A result of 0 or
  // less makes the caller drop the hit.
  const multiplier = skillValue(plan, 'damageMultiplierBasisPoints');
  return {
    sourceTag: BattleDamageSource.Skill,
    damageType: plan.config.executor.args.damageType as BattleDamage,
    skillMultiplierBasisPoints: multiplier,
    elementConversionBasisPoints: skillValue(plan, 'arcaneConversionBasisPoints'),
    elementalAttackMultiplierBasisPoints: multiplier,
    canCritical: true,
    canBlock: true,
    triggersLifeSteal: false,
  };
}
