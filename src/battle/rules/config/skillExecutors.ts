/*
 * Turns a checked active skill into the executor that performs it and the single operation that
 * its cast carries out. The skill type selects a constant row; a row with a damage entry gives a
 * deal-damage operation, and a row without one gives a summon operation. Argument keys ending in
 * "Parameter" hold the name of a parameter instead of an amount, so the result does not depend on
 * a skill's level.
 */
import { CombatAttributeId } from '../../sim/attributes';
import { BattleSkillExecutor } from '../../sim/vocabulary';
import type { ConfigArgs } from './combatConfig';
import { type CheckedSkill, operation, type SkillParts } from './skillParts';
import { SkillType } from './skillTypes';

/**
 * A constant row shared by each skill of its type, which is why createActiveParts spreads the
 * arguments into new objects instead of handing out the row's own.
 */
interface ExecutorTemplate {
  readonly key: BattleSkillExecutor;
  readonly args: ConfigArgs;
  /** What the skill's damage has beyond or instead of the common arguments; clones deal their own. */
  readonly damage?: ConfigArgs;
}

/** How each active type is performed. Lengths and speeds are world units. */
const EXECUTORS: Readonly<Partial<Record<SkillType, ExecutorTemplate>>> = {
  [SkillType.MeleeSingle]: {
    key: BattleSkillExecutor.Melee,
    args: {
      targeting: 'selected-hostile',
      castRangeParameter: 'castRange',
      zeroRangeSource: `attribute:${CombatAttributeId.AttackRange}`,
    },
    damage: { hitCount: 1 },
  },
  [SkillType.LeapToTarget]: {
    key: BattleSkillExecutor.Leap,
    args: { castRangeParameter: 'castRange', snapshotTargetPosition: true },
    damage: {},
  },
  [SkillType.ChargeToTarget]: {
    key: BattleSkillExecutor.Charge,
    args: {
      castRangeParameter: 'castRange',
      movementDistanceParameter: 'movementDistance',
      targeting: 'all-hostiles-on-charge-path',
      hitEachTargetOncePerPass: true,
    },
    damage: {},
  },
  [SkillType.ParabolicProjectile]: {
    key: BattleSkillExecutor.Parabolic,
    args: { targeting: 'selected-hostile', baseTargetCount: 1 },
    damage: {
      airborneTargetMultiplierBonusParameter: 'airborneTargetBonusBasisPoints',
      bonusOperation: 'add-skill-multiplier',
    },
  },
  [SkillType.FallingHammer]: {
    key: BattleSkillExecutor.Hammer,
    args: {
      castRangeParameter: 'castRange',
      snapshotTargetPosition: true,
      tracksTarget: false,
      spawnOffsetY: 700,
      initialDownwardSpeed: 2000,
      downwardAcceleration: 5000,
      prefabWidth: 500,
      prefabHeight: 200,
      prefabScaleBasisPoints: 15000,
      hitboxWidth: 750,
      hitboxHeight: 300,
      impactTrigger: 'ground-contact',
      groundOnly: true,
    },
    damage: { slot: 'impact', doNotWaitForImpactAnimation: true },
  },
  [SkillType.StationaryMultiHit]: {
    key: BattleSkillExecutor.MultiHit,
    args: { targeting: 'nearby-valid-hostiles', hitCountParameter: 'hitCount' },
    damage: {
      slot: 'each-hit',
      multiplierParameter: 'perHitMultiplierBasisPoints',
      hitCountParameter: 'hitCount',
      criticalRollPerHit: true,
    },
  },
  [SkillType.MovingRectangleProjectile]: {
    key: BattleSkillExecutor.Wave,
    args: {
      castRangeParameter: 'castRange',
      direction: 'forward',
      width: 298,
      height: 615,
      speed: 600,
      maximumTravelDistance: 3000,
      hitSetScope: 'cast',
      hitEachTargetOnce: true,
      notFanOrCircle: true,
    },
    damage: { slot: 'forward-wave' },
  },
  [SkillType.SummonClone]: {
    key: BattleSkillExecutor.Summon,
    args: {
      baseCount: 1,
      durationParameter: 'durationMs',
      inheritedAttributeParameter: 'inheritedAttributeBasisPoints',
    },
  },
};

/**
 * The skill type must have a row in EXECUTORS, or the destructuring throws a TypeError. The
 * channel must be present too, because both outcomes write it into their arguments as a damage
 * type.
 */
export function createActiveParts({ skillType, channel }: CheckedSkill): SkillParts {
  const { key, args, damage } = EXECUTORS[skillType]!;
  // Only an absent entry selects the summon path. The empty object of the leap and charge rows is
  // truthy, so those skills still get the common damage arguments.
  if (!damage) {
    // The clone deals the damage, so the channel goes to the executor as its default damage type
    // and the summon operation carries none.
    return {
      executor: {
        key,
        args: { ...args, defaultDamageType: channel!, canCastSkills: false, canApplyBuffs: false },
      },
      operations: [
        operation('build-cast', 'summon', {
          summonType: 'character-clone',
          count: 1,
          lifetimeParameter: 'durationMs',
          inheritanceParameter: 'inheritedAttributeBasisPoints',
        }),
      ],
    };
  }
  // The row's damage is spread last so that it can replace the common arguments. For the falling
  // hammer, slot 'primary' becomes 'impact'; for the stationary multi-hit, the multiplier
  // parameter also becomes 'perHitMultiplierBasisPoints'. No row sets damageType, so the channel
  // stands.
  return {
    executor: { key, args: { ...args } },
    operations: [
      operation('deal-damage', 'damage', {
        slot: 'primary',
        damageType: channel!,
        multiplierParameter: 'damageMultiplierBasisPoints',
        canCritical: true,
        canBlock: true,
        lifeStealProcChanceBasisPoints: 0,
        ...damage,
      }),
    ],
  };
}
