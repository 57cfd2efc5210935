/*
 * Puts the parameters of a skill into words for a given level. Each parameter becomes a name with
 * a value in its unit, and the parts are joined by a slash; a skill without parameters shows its
 * description instead. The test of the skill promises compares this text at level 1 with the
 * written descriptions.
 */
import type { TextKey } from '../../../core/text/builtInTexts';
import { text } from '../../../core/text/text';
import type { SkillParameter, SkillTreeNode } from './skillContracts';

/**
 * Several keys may share one text, as `hitCount` and `replacementHitCount` do. A key that is not
 * listed falls back to a general name, so a new parameter still shows its value.
 */
const NAMES: Readonly<Record<string, TextKey | undefined>> = {
  damageMultiplierBasisPoints: 'skill_param_damage',
  perHitMultiplierBasisPoints: 'skill_param_hit_damage',
  bonusBasisPoints: 'skill_param_bonus',
  conversionBasisPoints: 'skill_param_conversion',
  durationMs: 'skill_param_duration',
  castRange: 'skill_param_range',
  movementDistance: 'skill_param_distance',
  airborneTargetBonusBasisPoints: 'skill_param_airborne',
  dotRatioBasisPoints: 'skill_param_dot',
  damageTakenBonusBasisPoints: 'skill_param_vulnerability',
  slowBasisPoints: 'skill_param_slow',
  extraHitCount: 'skill_param_extra_hits',
  extraHitMultiplierBasisPoints: 'skill_param_extra_damage',
  extraSummonCount: 'skill_param_clones',
  extraTargetCount: 'skill_param_targets',
  fissureWidthBonusBasisPoints: 'skill_param_width',
  healthRestoreBasisPointsPerKill: 'skill_param_heal',
  hitCount: 'skill_param_hits',
  inheritedAttributeBasisPoints: 'skill_param_inherit',
  jumpRangeBonusBasisPoints: 'skill_param_range_bonus',
  movementDistanceBonusBasisPoints: 'skill_param_distance_bonus',
  movementSpeedBonusBasisPoints: 'skill_param_speed',
  pullDistanceMultiplierBasisPoints: 'skill_param_pull',
  replacementHitCount: 'skill_param_hits',
  reverseWaveMultiplierBasisPoints: 'skill_param_reverse',
  skillMultiplierBonusBasisPoints: 'skill_param_bonus',
  conditionalBonusBasisPoints: 'skill_param_conditional',
  basePullDistance: 'skill_param_distance',
};

/** What the skill does at a level, in words. */
export function skillEffectText({ parameters, description }: SkillTreeNode, level: number): string {
  if (parameters.length === 0) return description;
  return parameters
    .map((parameter) =>
      text('skill_parameter', {
        name: text(NAMES[parameter.key] ?? 'skill_param_effect'),
        value: valueText(parameter, level),
      }),
    )
    .join('  /  ');
}

function valueText({ base, growth, unit }: SkillParameter, level: number): string {
  // Level 1 is the base itself. With base 18000 and growth 1500, level 3 gives 18000 + 2 × 1500 =
  // 21000, shown as 210%.
  const value = base + growth * (level - 1);
  // Rounds to three decimals after the division, which also hides floating-point remainders: 12345
  // basis points become 123.45, and 400 stays 400 without trailing zeros.
  const shown = (divisor: number) => String(Math.round((value / divisor) * 1000) / 1000);
  switch (unit) {
    case 'basis-points':
      return `${shown(100)}%`;
    case 'milliseconds':
      return text('skill_seconds', { value: shown(1000) });
    default:
      return shown(1);
  }
}
