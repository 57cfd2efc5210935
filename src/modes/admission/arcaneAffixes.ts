/*
 * Defines the affixes that concern arcanes, each with its effect id, the kinds of its arguments
 * and a function that turns them into contributions. The builds rely on the number and kinds of
 * arguments having been checked, hence the many `!`. What a kind cannot express, such as an arcane
 * that must be a flying one, they check themselves and refuse by throwing.
 */
import {
  BattleContribution,
  BattleDamage,
  BattleHitArea,
  BattleSkillMechanic,
} from '../../battle/sim/vocabulary';
import {
  affix,
  combatAttributesOf,
  fasterCooldown,
  mechanic,
  milliseconds,
  parameter,
  requireAttribute,
  weakeningOf,
} from './affixDefinition';

/**
 * These are skill ids: arguments of affixes are compared with them, and the lightning affixes use
 * theirs directly.
 */
export const AffixArcaneId = Object.freeze({
  Arrow: 101,
  Burning: 102,
  Freeze: 103,
  Immunity: 104,
  Heal: 105,
  Ice: 106,
  Lightning: 107,
  Poison: 108,
});

const Arcane = AffixArcaneId;
/**
 * The one attribute id that `ArcaneDamage` and `ArcanePickupDamage` accept; `combatAttributesOf`
 * resolves it into the attributes a battle works with.
 */
const ALL_PENETRATIONS = 41;
const FLYING = [Arcane.Arrow, Arcane.Ice];
const LASTING = [Arcane.Burning, Arcane.Poison];
const DEFENSIVE = [Arcane.Immunity, Arcane.Heal];

/**
 * An empty list refuses every id, which `ArcaneHealthCast` makes use of.
 */
function requireArcane(allowed: readonly number[], id: number, message: string): void {
  if (!allowed.includes(id)) throw new Error(message);
}

/** Affixes that bring arcanes into a battle or change them. */
export const ARCANE_AFFIXES = {
  ArcanePool: affix(301, 'arcane count', ([skillId, count]) => [
    { kind: BattleContribution.ArcanePool, skillId: skillId!, count },
  ]),
  ArcaneStartingDrop: affix(321, 'arcane weakening reduction', ([skillId, kind, basisPoints]) => [
    {
      kind: BattleContribution.ArcaneStartingDrop,
      skillId: skillId!,
      weakening: { kind: weakeningOf(kind!), basisPoints: basisPoints! },
    },
  ]),
  ArcanePierce: affix(351, 'arcane count', ([skillId, count]) => {
    // The kind 'arcane' has admitted any arcane; this narrows it to 101 and 106.
    requireArcane(FLYING, skillId!, '穿透词条只作用于弓箭/冰锥奥术');
    return [{ kind: BattleContribution.ArcanePierce, skillId: skillId!, count: count! }];
  }),
  ArcaneDuration: affix(352, 'arcane seconds', ([skillId, seconds]) => {
    // Only 102 and 108 pass. The seconds are added to the skill's `durationMs`, so 3 lengthens it
    // by 3000.
    requireArcane(LASTING, skillId!, '持续时间词条只作用于燃烧/上毒奥术');
    return parameter(skillId!, 'durationMs', milliseconds(seconds!));
  }),
  ArcaneFreezeVulnerability: affix(353, 'ratio', ([basisPoints]) => [
    { kind: BattleContribution.ArcaneFreezeVulnerability, basisPoints: basisPoints! },
  ]),
  ArcaneImmunityReflection: affix(354, 'ratio', ([basisPoints]) => [
    { kind: BattleContribution.ArcaneImmunityReflection, basisPoints: basisPoints! },
  ]),
  ArcaneHealDispel: affix(355, 'reduction count', ([chance, count]) => [
    { kind: BattleContribution.ArcaneHealDispel, chance: chance!, count: count! },
  ]),
  ArcaneLightningCooldown: affix(357, 'reduction', ([share]) => fasterCooldown(Arcane.Lightning, share!)),
  ArcaneDamage: affix(380, 'attribute ratio', ([attribute, basisPoints]) => {
    requireAttribute(attribute!, ALL_PENETRATIONS);
    // Each resolved attribute gets the full share; it is not divided among them. With 500 basis
    // points and two attributes, both contributions carry 500.
    return combatAttributesOf(attribute!).map((attributeId) => ({
      kind: BattleContribution.ArcaneDamageAttribute,
      attributeId,
      basisPoints: basisPoints!,
    }));
  }),
  ArcanePickupHealing: affix(381, 'ratio', ([basisPoints]) => [
    { kind: BattleContribution.ArcanePickupHealing, basisPoints: basisPoints! },
  ]),
  ArcanePickupDamage: affix(382, 'attribute ratio', ([attribute, basisPoints]) => {
    // Any other attribute is an error, not an affix without effect.
    requireAttribute(attribute!, ALL_PENETRATIONS);
    return combatAttributesOf(attribute!).map((attributeId) => ({
      kind: BattleContribution.ArcanePickupAttribute,
      attributeId,
      basisPoints: basisPoints!,
    }));
  }),
  ArcaneExtraDrop: affix(383, 'reduction', ([basisPoints]) => [
    { kind: BattleContribution.ArcaneExtraDrop, basisPoints: basisPoints! },
  ]),
  ArcaneAttackCast: affix(384, 'arcane levels reduction', ([skillId, level, chance]) => {
    // All arcanes but the defensive 104 and 105, so one added to `AffixArcaneId` counts as
    // offensive unless it is also listed in `DEFENSIVE`.
    const offensive = Object.values(Arcane).filter((id) => !(DEFENSIVE as number[]).includes(id));
    requireArcane(offensive, skillId!, '普攻触发只允许攻击型奥术');
    return [{ kind: BattleContribution.ArcaneAttackCast, skillId: skillId!, level: level!, chance: chance! }];
  }),
  ArcaneHealthCast: affix(385, 'arcane levels reduction', ([skillId, level, threshold]) => {
    // A threshold of 0 is valid for the kind 'reduction', whose least is 0, so it is refused here:
    // nothing is allowed then, and the same message covers both faults.
    requireArcane(threshold === 0 ? [] : DEFENSIVE, skillId!, '缺血触发只允许防御型奥术，阈值必须大于零');
    return [
      {
        kind: BattleContribution.ArcaneHealthCast,
        skillId: skillId!,
        level: level!,
        threshold: threshold!,
      },
    ];
  }),
  LightningArea: affix(903, 'ratio count count', ([share, width, height]) =>
    mechanic(Arcane.Lightning, {
      kind: BattleSkillMechanic.HitArea,
      area: BattleHitArea.Lightning,
      damageType: BattleDamage.Lightning,
      basisPoints: share!,
      width: width!,
      height: height!,
      knockbackDistance: 0,
    }),
  ),
  ArcaneNegativeImmunity: affix(909, 'reduction', ([basisPoints]) => [
    { kind: BattleContribution.ArcaneNegativeImmunity, basisPoints: basisPoints! },
  ]),
};
