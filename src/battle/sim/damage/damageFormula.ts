/*
 * Settles one hit between two combatant states and gathers its figures in a DamageResolution. The
 * attacker's conversion goes into the request first; then resolve validates, sorts out what needs
 * no formula, such as a dead, invincible or immune target, and hands the rest to calculate. There
 * each step reads what the one before left in the result, from the attack through defence,
 * channel, critical and block to the damage. An invincible defender may cause a second pass that
 * serves only the reflection.
 */
import { isNonNegativeInteger } from '../../../base/checks';
import { rollBaseAttack } from '../attack/baseAttack';
import {
  CombatAttributeId,
  resolveAttributeModifiers,
  applyBasisPointMultiplier as share,
} from '../attributes';
import {
  BattleDamage,
  BattleDamageOutcome,
  BattleDamageSource,
  COMBAT_PERCENT_SCALE as WHOLE,
} from '../vocabulary';
import {
  damageDealt,
  ELEMENTAL_ATTACK,
  elementalDamage,
  emptyResolution,
  end,
  execute,
  maximumHealthDamage,
  stealLife,
  stealsLife,
  takeDamage,
} from './damageSteps';
import type {
  CombatantState,
  CombatFormulaPorts,
  DamageRequest,
  DamageResolution,
  FormulaDamageRequest,
  RawDamageRequest,
  ReflectedDamageRequest,
} from './damageTypes';
import { validateDamageInput } from './damageValidation';

interface DamageInput {
  readonly attacker: CombatantState;
  readonly defender: CombatantState;
  readonly request: DamageRequest;
}

const Id = CombatAttributeId;

/**
 * What one hit does. Whole numbers only, every ratio rounded down by itself; the order of the draws
 * (miss, base attack, critical, block, extra damage, life steal, execution) is part of the outcome.
 */
export const resolveDamage = (input: DamageInput, ports: CombatFormulaPorts): DamageResolution =>
  resolve(input.attacker, input.defender, withBasicConversion(input), ports, false);

/** The attacker's own element takes over its normal attacks. */
function withBasicConversion({ attacker, request }: DamageInput): DamageRequest {
  const conversion = attacker.basicConversion;
  if (!conversion || request.sourceTag !== BattleDamageSource.Attack) return request;
  const { damageType, basisPoints } = conversion;
  // validateDamageInput runs later, in resolve, so a bad conversion has to be caught before it
  // goes into the request.
  if (!isNonNegativeInteger(basisPoints))
    throw new Error('basicConversion.basisPoints must be a non-negative safe integer');
  if (!ELEMENTAL_ATTACK[damageType]) throw new Error('basicConversion requires an elemental channel');
  return { ...request, damageType, elementConversionBasisPoints: basisPoints };
}

/** A trial finds out what a hit would have dealt and takes nothing. */
function resolve(
  attacker: CombatantState,
  defender: CombatantState,
  request: DamageRequest,
  ports: CombatFormulaPorts,
  trial: boolean,
): DamageResolution {
  validateDamageInput(attacker, defender, request);
  const result = emptyResolution(attacker, defender, request.damageType);
  // Ends before any draw, so a hit on a dead target leaves the random sequence where it was.
  if (defender.currentHealth === 0) return end(result, BattleDamageOutcome.TargetDead);

  if (defender.invincible) {
    const reflection = defender.arcaneImmunityReflectionBasisPoints ?? 0;
    // Reflected damage is left out, or two invincible combatants could throw the same hit back and
    // forth.
    if (reflection > 0 && request.sourceTag !== BattleDamageSource.Reflected && !trial) {
      // With invincible still set, the nested call would end in this branch too and find no
      // damage. Its draws come from the same generator and so move the sequence on. A trial that
      // finds 88 gives 26 at 3000 basis points.
      const vulnerable = { ...defender, invincible: false, arcaneImmunityReflectionBasisPoints: 0 };
      const { finalDamage } = resolve(attacker, vulnerable, request, ports, true);
      result.arcaneReflectedDamage = share(finalDamage, reflection);
    }
    return end(result, BattleDamageOutcome.Invincible);
  }

  const reflected = request.sourceTag === BattleDamageSource.Reflected;
  // Comes before the immunity check, which would stop it, but after the invincible one, which
  // does.
  if (reflected && request.arcaneImmunityReflection) return takeArcaneReflection(result, defender, request);
  if (defender.immuneDamageTypes?.includes(request.damageType))
    return end(result, BattleDamageOutcome.Immune);
  if (reflected) return takeReflection(result, defender, request);
  if (request.rawDamage === 0) return end(result, BattleDamageOutcome.None);
  return calculate(result, attacker, defender, request, ports, trial);
}

/** Takes health past immunity, shield and every reduction. */
function takeArcaneReflection(
  result: DamageResolution,
  defender: CombatantState,
  { directDamage }: ReflectedDamageRequest,
): DamageResolution {
  // With 500 health left, 700 takes 500 and counts 200 as overkill, while finalDamage keeps the
  // 700.
  const taken = Math.min(defender.currentHealth, directDamage);
  result.directDamage = directDamage;
  result.finalDamage = directDamage;
  result.healthDamage = taken;
  result.appliedDamage = taken;
  result.overkillDamage = directDamage - taken;
  result.defenderHealthAfter = defender.currentHealth - taken;
  return end(result, directDamage > 0 ? BattleDamageOutcome.Applied : BattleDamageOutcome.None);
}

/** Is neither reflected again nor does it steal life. */
function takeReflection(
  result: DamageResolution,
  defender: CombatantState,
  { directDamage }: ReflectedDamageRequest,
): DamageResolution {
  if (directDamage === 0) return end(result, BattleDamageOutcome.None);
  result.directDamage = directDamage;
  const reduction = defender.incomingDamageReductionBasisPoints ?? 0;
  // A reduction above 10000 counts as 10000, so the damage cannot turn negative; 50 against 2000
  // gives 40.
  return takeDamage(result, defender, share(directDamage, Math.max(0, WHOLE - reduction)));
}

function calculate(
  result: DamageResolution,
  attacker: CombatantState,
  defender: CombatantState,
  given: FormulaDamageRequest | RawDamageRequest,
  ports: CombatFormulaPorts,
  trial: boolean,
): DamageResolution {
  const { random } = ports;
  const { damageType } = given;
  const physical = damageType === BattleDamage.Physical;
  // A raw amount gets a plain request without chances for a miss, critical, block or extra damage,
  // and so takes no draw for them. It still goes through defence, channel and the later
  // reductions.
  const request: FormulaDamageRequest =
    given.rawDamage === undefined
      ? given
      : { sourceTag: BattleDamageSource.Effect, damageType, skillMultiplierBasisPoints: WHOLE };

  if (random.rollBasisPoints(request.missChanceBasisPoints ?? 0))
    return end(result, BattleDamageOutcome.Missed);

  const modifiers = resolveAttributeModifiers(attacker.attributes, defender.attributes);
  if (given.rawDamage === undefined) {
    result.baseAttack = request.fixedBaseAttack ?? rollBaseAttack(random, attacker.attributes);
    result.damageAfterSkill = share(result.baseAttack, request.skillMultiplierBasisPoints);
    result.damageBeforeChannelModifiers = physical
      ? result.damageAfterSkill
      : elementalDamage(result.damageAfterSkill, attacker, request);
  } else {
    result.damageBeforeChannelModifiers = given.rawDamage;
  }

  result.damageAfterDefense =
    physical && !request.ignoresDefense
      ? ports.defenseMitigation.apply({
          physicalDamageBeforeDefense: result.damageBeforeChannelModifiers,
          defense: defender.attributes[Id.Defense],
        })
      : result.damageBeforeChannelModifiers;
  result.levelCorrectionBasisPoints = ports.levelCorrection.resolveBasisPoints({
    attackerLevel: attacker.level,
    defenderLevel: defender.level,
  });
  const adjustment = modifiers.channelAdjustmentBasisPoints[damageType];
  // A positive correction lowers the damage, hence the minus. An adjustment of -1000 without a
  // correction gives 9000.
  result.channelMultiplierBasisPoints = Math.max(0, WHOLE + adjustment - result.levelCorrectionBasisPoints);
  // Keeps at least 1 even at a multiplier of 0; reductions further on can still bring the damage
  // to 0.
  result.damageAfterChannelModifiers = Math.max(
    1,
    share(result.damageAfterDefense, result.channelMultiplierBasisPoints),
  );

  // A forced critical skips the roll and its draw.
  const critical =
    request.forceCritical ||
    (!!request.canCritical && random.rollBasisPoints(modifiers.criticalChanceBasisPoints));
  result.criticalMultiplierBasisPoints = critical
    ? Math.max(0, WHOLE + modifiers.criticalDamageAdjustmentBasisPoints)
    : WHOLE;
  result.damageAfterCritical = critical
    ? Math.max(1, share(result.damageAfterChannelModifiers, result.criticalMultiplierBasisPoints))
    : result.damageAfterChannelModifiers;
  result.maximumHealthExtraDamage = maximumHealthDamage(result.baseAttack, defender, request, critical);

  const blockable = physical && request.canBlock && !request.ignoresBlock;
  // Rolled after the critical, which is written to the result only once the hit has got through,
  // so a blocked hit reports none. What goes back is a share of the base attack, 50 of 100 at
  // 5000, and not of the damage.
  if (blockable && random.rollBasisPoints(modifiers.blockChanceBasisPoints)) {
    result.reflectionBasisPoints = defender.blockReflectionBasisPoints ?? 0;
    result.reflectedDamage = share(result.baseAttack, result.reflectionBasisPoints);
    return end(result, BattleDamageOutcome.Blocked);
  }
  result.critical = critical;

  const damage = damageDealt(result, attacker, defender, request, random);
  // A trial stops before life steal and execution and takes no draws for them.
  if (trial) {
    result.finalDamage = damage;
    return end(result, BattleDamageOutcome.Applied);
  }
  takeDamage(result, defender, damage);
  if (stealsLife(request, damage, random)) stealLife(result, attacker, modifiers.lifeStealBasisPoints);
  result.reflectionBasisPoints = defender.attributes[Id.ReflectRatio];
  // Shares what shield and health lost together: 88 at 2000 gives 17. Worked out before the
  // execution, it does not grow with it.
  result.reflectedDamage = share(result.appliedDamage, result.reflectionBasisPoints);
  // Has to follow takeDamage, as it takes the health that the hit left, 412 after 88 of 500.
  if (request.executionChances) execute(result, request.executionChances, random);
  return result;
}
