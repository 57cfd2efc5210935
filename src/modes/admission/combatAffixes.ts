/*
 * Describes, as plain data, what general combat affixes do in the battle simulation. An entry
 * couples an effect id with a string that names the kinds of its arguments and a callback that
 * turns the argument values into contributions or into a conditional rule. The callback knows its
 * arguments by position alone, so the words of the string and the destructured names must keep the
 * same order. Nothing is calculated against a battle here. Entries of the same shape share the
 * helpers above the table and differ by a selector, a flag or a buff id.
 */
import { CombatAttributeId } from '../../battle/sim/attributes';
import {
  BattleBuffSelector,
  BattleCondition,
  BattleContribution,
  BattleDamage,
  BattleStatus,
} from '../../battle/sim/vocabulary';
import {
  affix,
  attributeRatio,
  combatAttributesOf,
  elementOf,
  milliseconds,
  rankOf,
  requireAttribute,
  rule,
} from './affixDefinition';
import { AffixBuffId } from './skillAffixes';

/**
 * The const assertion keeps the literal type 'maximum', which would otherwise widen to string.
 * BasicConversion spreads this object and adds aggregationArgument 1, because its argument 0 is
 * the element and the basis points stand at position 1, counted from zero.
 */
const MAXIMUM = { aggregation: 'maximum' } as const;

/**
 * What value means depends on the selector: a buff id, a buff type or a benefit type, so the two
 * must be chosen together. SilenceReduction with an argument of 1500 yields selector Id, value
 * 1204 and 1500 basis points, which is 15 percent.
 */
const shorterBuffs = (selector: BattleBuffSelector, value: number, reductionBasisPoints: number) => [
  {
    kind: BattleContribution.BuffDurationReduction,
    reduction: { selector, value, reductionBasisPoints },
  },
];

/**
 * Affixes 256 and 257 differ in criticalOnly alone. The arguments are taken by position, health
 * share first and cap second: [300, 20000] becomes healthBasisPoints 300 and
 * baseDamageCapBasisPoints 20000. The exclamation marks satisfy the compiler and check nothing at
 * run time.
 */
const maximumHealthDamage = (criticalOnly: boolean, [health, cap]: readonly number[]) =>
  rule({
    kind: BattleCondition.MaximumHealthDamage,
    healthBasisPoints: health!,
    baseDamageCapBasisPoints: cap!,
    criticalOnly,
  });

/**
 * Expects the chance first and the seconds second. AttackBleeding cannot use this helper, because
 * its arguments carry the damage share between those two and would put that share into the
 * duration.
 */
const attackBuff = (buffId: number, [chance, seconds]: readonly number[]) =>
  rule({
    kind: BattleCondition.HitBuff,
    normalAttackOnly: true,
    buffId,
    chance: chance!,
    durationMs: milliseconds(seconds!),
  });

/**
 * BasicAttributes gives the same ratio to all eight, so one argument of 500 becomes eight entries
 * of 500. Both ends of the attack range have to be listed: at 10 percent, 100 to 200 becomes 110
 * to 220, whereas without the minimum it would widen to 100 to 220.
 */
const BASIC_ATTRIBUTES = [
  CombatAttributeId.MinimumAttack,
  CombatAttributeId.MaximumAttack,
  CombatAttributeId.FireAttack,
  CombatAttributeId.FrostAttack,
  CombatAttributeId.LightningAttack,
  CombatAttributeId.PoisonAttack,
  CombatAttributeId.Defense,
  CombatAttributeId.Health,
];

/** Affixes that serve any way of fighting. */
export const COMBAT_AFFIXES = {
  InitialCooldown: affix(159, 'reduction', ([share]) => [
    { kind: BattleContribution.InitialCooldown, reductionBasisPoints: share! },
  ]),
  CastingReduction: affix(160, 'reduction', ([basisPoints]) =>
    rule({ kind: BattleCondition.CastingReduction, basisPoints: basisPoints! }),
  ),
  BuffReduction: affix(201, 'buff reduction', ([buff, share]) =>
    shorterBuffs(BattleBuffSelector.Id, buff!, share!),
  ),
  BuffTypeReduction: affix(202, 'buffType reduction', ([type, share]) =>
    shorterBuffs(BattleBuffSelector.Type, type!, share!),
  ),
  BenefitReduction: affix(203, 'benefitType reduction', ([type, share]) =>
    shorterBuffs(BattleBuffSelector.Benefit, type!, share!),
  ),
  BasicConversion: affix(
    210,
    'element ratio',
    ([element, basisPoints]) => [
      {
        kind: BattleContribution.BasicConversion,
        conversion: { damageType: elementOf(element!), basisPoints: basisPoints! },
      },
    ],
    { ...MAXIMUM, aggregationArgument: 1 },
  ),
  VictoryHealing: affix(253, 'reduction', ([basisPoints]) => [
    { kind: BattleContribution.VictoryHealing, basisPoints: basisPoints! },
  ]),
  DeathSuppression: affix(254, 'reduction', ([chance]) =>
    rule({ kind: BattleCondition.SuppressDeathSummons, chance: chance! }),
  ),
  KnockbackReduction: affix(255, 'reduction', ([basisPoints]) => [
    { kind: BattleContribution.KnockbackReduction, basisPoints: basisPoints! },
  ]),
  CriticalMaximumHealthDamage: affix(256, 'ratio ratio', (args) => maximumHealthDamage(true, args)),
  MaximumHealthDamage: affix(257, 'ratio ratio', (args) => maximumHealthDamage(false, args)),
  AttackBleeding: affix(258, 'reduction ratio seconds', ([chance, damage, seconds]) =>
    rule({
      kind: BattleCondition.HitBuff,
      normalAttackOnly: true,
      buffId: AffixBuffId.Bleeding,
      chance: chance!,
      dotBasisPoints: damage!,
      durationMs: milliseconds(seconds!),
    }),
  ),
  AttackStun: affix(259, 'reduction seconds', (args) => attackBuff(AffixBuffId.Stun, args)),
  AttackAntiHeal: affix(260, 'reduction seconds', (args) => attackBuff(AffixBuffId.AntiHeal, args)),
  CriticalStreak: affix(261, 'count seconds', ([count, seconds]) =>
    rule({ kind: BattleCondition.CriticalStreak, count: count!, durationMs: milliseconds(seconds!) }),
  ),
  RankAttribute: affix(
    263,
    'attribute value',
    ([attribute, value, ...ranks]) =>
      rule({
        kind: BattleCondition.RankAttribute,
        attributes: combatAttributesOf(attribute!),
        value: value!,
        ranks: ranks.map((rank) => rankOf(rank)!),
      }),
    { variadic: 'rank' },
  ),
  LowHealthDamage: affix(266, 'ratio reduction', ([basisPoints, below]) =>
    rule({ kind: BattleCondition.DamageBonus, basisPoints: basisPoints!, below }),
  ),
  HighHealthDamage: affix(267, 'ratio reduction', ([basisPoints, above]) =>
    rule({ kind: BattleCondition.DamageBonus, basisPoints: basisPoints!, above }),
  ),
  BlockReflection: affix(268, 'ratio', ([basisPoints]) =>
    rule({ kind: BattleCondition.BlockReflection, basisPoints: basisPoints! }),
  ),
  HealingBonus: affix(269, 'ratio', ([basisPoints]) => [
    { kind: BattleContribution.HealingBonus, basisPoints: basisPoints! },
  ]),
  ExtraDirectDamage: affix(270, 'reduction ratio', ([chance, basisPoints]) =>
    rule({ kind: BattleCondition.ExtraDirectDamage, chance: chance!, basisPoints: basisPoints! }),
  ),
  KillDamage: affix(271, 'count ratio', ([maximum, perStack]) =>
    rule({ kind: BattleCondition.KillDamage, maximum: maximum!, perStack: perStack! }),
  ),
  BasicAttributes: affix(272, 'ratio', ([ratio]) =>
    BASIC_ATTRIBUTES.map((attributeId) => attributeRatio(attributeId, ratio!)),
  ),
  Growth: affix(273, 'ratio reduction ratio', ([size, slower, stronger]) => [
    { kind: BattleContribution.BodyScale, basisPoints: size! },
    attributeRatio(CombatAttributeId.MovementSpeed, -slower!),
    attributeRatio(CombatAttributeId.AttackSpeed, -slower!),
    { kind: BattleContribution.OutgoingDamage, basisPoints: stronger! },
    attributeRatio(CombatAttributeId.Health, stronger!),
  ]),
  CriticalTradeoff: affix(274, 'attribute ratio reduction', ([attribute, bonus, loss]) => {
    // The rule below has no field for the attribute, so this check is the one place where that
    // argument matters. Without it a row naming another attribute would still be treated as
    // critical damage.
    requireAttribute(attribute!, CombatAttributeId.CriticalDamage);
    // The loss is handed over with the sign it came with, since its field is already a reduction.
    // Growth differs: it negates its slower argument, so 1000 becomes a speed ratio of -1000.
    return rule({
      kind: BattleCondition.CriticalTradeoff,
      criticalBonus: bonus!,
      nonCriticalReduction: loss!,
    });
  }),
  Execute: affix(275, 'reduction', ([chance]) => rule({ kind: BattleCondition.Execute, chance: chance! })),
  LightningConversion: affix(
    471,
    'ratio',
    ([basisPoints]) => [
      {
        kind: BattleContribution.BasicConversion,
        conversion: { damageType: BattleDamage.Lightning, basisPoints: basisPoints! },
      },
    ],
    MAXIMUM,
  ),
  SilenceReduction: affix(481, 'reduction', ([share]) =>
    shorterBuffs(BattleBuffSelector.Id, AffixBuffId.Silence, share!),
  ),
  SilenceLifeSteal: affix(906, 'ratio', ([basisPoints]) =>
    rule({
      kind: BattleCondition.StatusLifeSteal,
      targetStatus: BattleStatus.Silenced,
      basisPoints: basisPoints!,
    }),
  ),
};
