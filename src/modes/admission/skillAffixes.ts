/*
 * Describes, as data, what affixes tied to skills of the tree do in battle. An entry joins an
 * effect id, the kinds of its arguments and a builder that receives the argument values by
 * position. Builders return contributions, conditional rules, mechanics attached to a skill node
 * or changes to a named skill parameter; one of them also reads the combat config to find that
 * name. Optional settings at the end of an entry say how several copies combine, or that the
 * server has already counted the effect. The buff ids are shared with the general combat affixes,
 * so a change to them reaches both tables.
 */
import type { CombatConfig } from '../../battle/rules/config/combatConfig';
import { CombatAttributeId } from '../../battle/sim/attributes';
import {
  BattleAttributeMode,
  BattleCondition,
  BattleContribution,
  BattleDamage,
  BattleHitArea,
  BattleModifier,
  BattleSkillMechanic,
  BattleSkillOperation,
  BattleStackEvent,
  BattleVisual,
} from '../../battle/sim/vocabulary';
import {
  affix,
  combatAttributesOf,
  fasterCooldown,
  mechanic,
  milliseconds,
  none,
  parameter,
  requireAttribute,
  rule,
} from './affixDefinition';

/** Skill nodes that affixes change. */
export const AffixSkillId = Object.freeze({
  HeavyStrike: 10100,
  Freeze: 10131,
  Leap: 10200,
  Fissure: 10210,
  Thunderstorm: 10221,
  Charge: 10300,
  ContinuousCharge: 10310,
  Spear: 10400,
  Curse: 10421,
  Hammer: 10500,
  Absorption: 10511,
  Whirlwind: 10600,
  Hurricane: 10610,
  WhirlwindAura: 10611,
  Wave: 10700,
  Disarm: 10710,
  Summon: 10800,
  SwordMastery: 20100,
  AxeMastery: 20200,
  HammerMastery: 20300,
  Endurance: 20800,
  Armor: 20900,
  Haste: 21000,
  Brutality: 21100,
  Cruelty: 21110,
  Shield: 21200,
  LifeSteal: 21300,
});

/**
 * These numbers have to agree with the buff ids in the combat config. Some serve on both sides of
 * an effect: AttackBleeding applies Bleeding, and ChargeBleedDamage asks for the same id on the
 * target. Changing the number for one use without the other would part the two.
 */
export const AffixBuffId = Object.freeze({
  Bleeding: 1101,
  Stun: 1201,
  Silence: 1204,
  AntiHeal: 1501,
  AttackSpeed: 2104,
});

/**
 * The ids play two roles in the rules below. requiredSkillId names the skill an affix depends on,
 * and hitSkillId the skill whose use or hit sets it off. WaveStun needs Disarm but acts on Wave,
 * while HeavyStrikeBlock names HeavyStrike in both places.
 */
const Skill = AffixSkillId;
/**
 * Goes with affixes 50, 51 and 134, whose builder is none, so they add nothing to the battle
 * build. A real builder there would count an effect that the server has already summed. Their
 * argument kinds still matter, because the table selection looks up their attribute rows.
 */
const SERVER = { serverAggregated: true };
/**
 * For effects whose copies must not add up: of two ChargeCount affixes with 2 and 3, the 3 counts.
 * HammerAirHit states the maximum in its mechanic as well, and the two should stay in step;
 * FissureAirHit names a sum there and takes no such setting.
 */
const MAXIMUM = { aggregation: 'maximum' } as const;
/**
 * Used by the three stacking affixes. Their argument sets just the highest number of stacks, while
 * the gain per stack is fixed in the entry. With an argument of 5, ArmorStacks reaches 5 times
 * 100, or 500, and CriticalDamageStacks 5 times 500, or 2500.
 */
const FIRST = { aggregation: 'first' } as const;

/**
 * Kept outside the table because effects 101 and 401 share it. FixedSkillLevel copies the
 * definition and sets its own id after the spread; placed before the spread, the id would be
 * overwritten with 101 again.
 */
const gainLevels = affix(101, 'skill levels', ([skillId, levels]) => [
  { kind: BattleContribution.SkillLevel, skillId: skillId!, levels: levels! },
]);

/**
 * Expects share, width, height and then an optional knockback. CurseArea and FreezeArea pass three
 * values and so get a knockback of 0. ThunderstormArea has its knockback second in the table and
 * must reorder: [8000, 50, 3, 2] is passed on as [8000, 3, 2, 50].
 */
const hitArea = (skillId: number, area: BattleHitArea, damageType: BattleDamage, args: readonly number[]) =>
  mechanic(skillId, {
    kind: BattleSkillMechanic.HitArea,
    area,
    damageType,
    basisPoints: args[0]!,
    width: args[1]!,
    height: args[2]!,
    knockbackDistance: args[3] ?? 0,
  });

/** The level parameter that holds how long a skill's buff lasts. */
function durationParameterOf({ skills }: CombatConfig, skillId: number, buffId: number): string {
  // Takes the first operation of the skill that applies exactly this buff. The comparison is
  // strict, so a buff id stored as text would not match. A skill absent from the config gives
  // undefined instead of failing here, and ends in the error below.
  const binding = skills[skillId]?.operations.find(
    ({ type, args }) => type === BattleSkillOperation.ApplyBuff && args.buffId === buffId,
  );
  // This is the name of a parameter, not a duration. BuffDuration passes the name on to parameter
  // together with the extra milliseconds, so the change lands on the same value from which the
  // skill's buff takes its length.
  const name = binding?.args.durationParameter;
  // Covers three cases at once: an unknown skill, no operation that applies the buff, and an
  // operation whose duration parameter is not named by a string. Raised while EquipmentFitting
  // tries an affix, it costs the player that affix and not the whole battle.
  if (typeof name !== 'string') throw new Error(`技能 ${skillId} 没有 Buff ${buffId} 的持续时间参数`);
  return name;
}

/** Affixes that belong to a skill of the tree. */
export const SKILL_AFFIXES = {
  Attribute: affix(50, 'attribute value', none, SERVER),
  EquipmentAttributeRatio: affix(51, 'attribute ratio', none, SERVER),
  SkillLevel: gainLevels,
  FixedSkillLevel: Object.freeze({ ...gainLevels, id: 401 }),
  Cooldown: affix(102, 'skill reduction', ([skill, share]) => fasterCooldown(skill!, share!)),
  ConditionalSkillDamage: affix(103, 'skill buff ratio', ([hitSkillId, targetBuffId, basisPoints]) =>
    rule({ kind: BattleCondition.DamageBonus, hitSkillId, targetBuffId, basisPoints: basisPoints! }),
  ),
  HeavyStrikeCritical: affix(111, 'reduction', ([threshold]) =>
    rule({ kind: BattleCondition.LowHealthCritical, hitSkillId: Skill.HeavyStrike, threshold: threshold! }),
  ),
  BuffDuration: affix(112, 'skill buff seconds', ([skill, buff, seconds], config) =>
    parameter(skill!, durationParameterOf(config, skill!, buff!), milliseconds(seconds!)),
  ),
  LeapCriticalSpeed: affix(121, 'attribute ratio seconds', ([attribute, strength, seconds]) => {
    // The attribute is checked and then dropped, since the rule always applies the AttackSpeed
    // buff. Without the check, a row naming another attribute would raise attack speed all the
    // same.
    requireAttribute(attribute!, CombatAttributeId.AttackSpeed);
    // With self set to true the buff goes to the hero who lands the critical hit, and its strength
    // comes from the affix. CriticalAntiHeal uses the same condition the other way round: self is
    // false and the strength is a fixed 0.
    return rule({
      kind: BattleCondition.CriticalBuff,
      hitSkillId: Skill.Leap,
      self: true,
      buffId: AffixBuffId.AttackSpeed,
      strength: strength!,
      durationMs: milliseconds(seconds!),
    });
  }),
  ChargeBleedDamage: affix(122, 'ratio', ([basisPoints]) =>
    rule({
      kind: BattleCondition.DamageBonus,
      hitSkillId: Skill.Charge,
      targetBuffId: AffixBuffId.Bleeding,
      basisPoints: basisPoints!,
    }),
  ),
  FissureAirHit: affix(123, 'reduction', ([chance]) =>
    mechanic(Skill.Fissure, {
      kind: BattleSkillMechanic.AirHit,
      slot: BattleVisual.Fissure,
      chanceBasisPoints: chance!,
      aggregation: 'sum',
    }),
  ),
  SwordCombo: affix(124, 'reduction', ([chance]) =>
    rule({ kind: BattleCondition.SwordCombo, requiredSkillId: Skill.SwordMastery, chance: chance! }),
  ),
  AxeAttack: affix(125, 'ratio value', ([basisPoints, extraRange]) =>
    rule({
      kind: BattleCondition.AxeAttack,
      requiredSkillId: Skill.AxeMastery,
      basisPoints: basisPoints!,
      extraRange: extraRange!,
    }),
  ),
  HammerSplash: affix(126, 'ratio count count', ([basisPoints, width, height]) =>
    rule({
      kind: BattleCondition.HammerSplash,
      requiredSkillId: Skill.HammerMastery,
      basisPoints: basisPoints!,
      width: width!,
      height: height!,
    }),
  ),
  ChargeCount: affix(
    127,
    'count',
    ([count]) => parameter(Skill.ContinuousCharge, 'extraHitCount', count!),
    MAXIMUM,
  ),
  SpearPierce: affix(
    131,
    'count',
    ([count]) => mechanic(Skill.Spear, { kind: BattleSkillMechanic.Pierce, extraTargets: count! }),
    MAXIMUM,
  ),
  HammerAirHit: affix(
    132,
    'reduction',
    ([chance]) =>
      mechanic(Skill.Hammer, {
        kind: BattleSkillMechanic.AirHit,
        slot: BattleVisual.Impact,
        chanceBasisPoints: chance!,
        aggregation: 'maximum',
      }),
    MAXIMUM,
  ),
  CurseArea: affix(133, 'ratio count count', (args) =>
    hitArea(Skill.Curse, BattleHitArea.Curse, BattleDamage.Poison, args),
  ),
  LearnedSkillAttribute: affix(134, 'skill attribute ratio', none, SERVER),
  HammerHealing: affix(
    138,
    'reduction',
    ([basisPoints]) =>
      rule({
        kind: BattleCondition.ReleaseHealing,
        requiredSkillId: Skill.Absorption,
        hitSkillId: Skill.Hammer,
        basisPoints: basisPoints!,
      }),
    MAXIMUM,
  ),
  WhirlwindKillHealing: affix(
    141,
    'reduction',
    ([share]) =>
      rule({ kind: BattleCondition.KillHealing, hitSkillId: Skill.Whirlwind, basisPoints: share! }),
    MAXIMUM,
  ),
  ExtraWave: affix(142, 'reduction', ([chance]) =>
    mechanic(Skill.Wave, {
      kind: BattleSkillMechanic.DelayedWave,
      chanceBasisPoints: chance!,
      delayMs: 300,
    }),
  ),
  WhirlwindCount: affix(143, 'count', ([count]) => parameter(Skill.Hurricane, 'replacementHitCount', count!)),
  WaveStun: affix(144, 'seconds', ([seconds]) =>
    rule({
      kind: BattleCondition.HitBuff,
      requiredSkillId: Skill.Disarm,
      hitSkillId: Skill.Wave,
      buffId: AffixBuffId.Stun,
      durationMs: milliseconds(seconds!),
      chance: 10000,
    }),
  ),
  EnduranceDamage: affix(145, 'attribute ratio', ([attribute, basisPoints]) =>
    rule({
      kind: BattleCondition.LowHealthAttribute,
      requiredSkillId: Skill.Endurance,
      attributes: combatAttributesOf(attribute!),
      basisPoints: basisPoints!,
      threshold: 2000,
    }),
  ),
  ArmorStacks: affix(
    146,
    'count',
    ([maximum]) =>
      rule({
        kind: BattleCondition.StackAttribute,
        requiredSkillId: Skill.Armor,
        event: BattleStackEvent.PhysicalHurt,
        attributeId: CombatAttributeId.Defense,
        mode: BattleAttributeMode.Percent,
        perStack: 100,
        maximum: maximum!,
      }),
    FIRST,
  ),
  RangedEvasion: affix(147, 'attribute reduction', ([attribute, chance]) => {
    // Only the chance reaches the rule, so the attribute argument has no other effect than to pass
    // or fail here. Keep the check ahead of the return, or a row for a different attribute would
    // be read as evasion.
    requireAttribute(attribute!, 43);
    // The chance is passed on unchanged, so an argument of 1500 stays 1500. The rule depends on
    // Haste but names no hitSkillId, as it is not bound to a hit by one of the hero's skills.
    return rule({ kind: BattleCondition.RangedEvasion, requiredSkillId: Skill.Haste, chance: chance! });
  }),
  SummonExpiryExplosion: affix(151, 'ratio count count', ([basisPoints, width, height]) =>
    mechanic(Skill.Summon, {
      kind: BattleSkillMechanic.ExpiryExplosion,
      basisPoints: basisPoints!,
      width: width!,
      height: height!,
    }),
  ),
  SummonHealth: affix(152, 'skill attribute ratio', ([skillId, attribute, value]) => {
    // The contribution below always names Health, so any other attribute, or a missing one, has to
    // stop here; otherwise its value would be added to health.
    if (attribute !== CombatAttributeId.Health) throw new Error('分身生命词条必须引用生命属性');
    // The skill comes from the affix's first argument and not from Skill.Summon, unlike in
    // SummonExpiryExplosion. The value goes in as a ratio: [10800, Health, 2500] adds a ratio of
    // 2500 to the health of what skill 10800 summons.
    return [
      {
        kind: BattleContribution.SummonAttribute,
        skillId: skillId!,
        attributeId: CombatAttributeId.Health,
        modifier: { operation: BattleModifier.AddRatio, value: value! },
      },
    ];
  }),
  BlockStacks: affix(
    154,
    'count',
    ([maximum]) =>
      rule({
        kind: BattleCondition.StackAttribute,
        requiredSkillId: Skill.Shield,
        event: BattleStackEvent.Block,
        attributeId: CombatAttributeId.BlockChance,
        mode: BattleAttributeMode.Flat,
        perStack: 100,
        maximum: maximum!,
      }),
    FIRST,
  ),
  CriticalAntiHeal: affix(155, 'seconds', ([seconds]) =>
    rule({
      kind: BattleCondition.CriticalBuff,
      requiredSkillId: Skill.Brutality,
      self: false,
      buffId: AffixBuffId.AntiHeal,
      strength: 0,
      durationMs: milliseconds(seconds!),
    }),
  ),
  CriticalDamageStacks: affix(
    156,
    'count',
    ([maximum]) =>
      rule({
        kind: BattleCondition.StackAttribute,
        requiredSkillId: Skill.Cruelty,
        event: BattleStackEvent.Critical,
        attributeId: CombatAttributeId.CriticalDamage,
        mode: BattleAttributeMode.Flat,
        perStack: 500,
        maximum: maximum!,
      }),
    FIRST,
  ),
  SkillLifeSteal: affix(
    157,
    'reduction',
    ([chance]) =>
      rule({ kind: BattleCondition.SkillLifeSteal, requiredSkillId: Skill.LifeSteal, chance: chance! }),
    MAXIMUM,
  ),
  RepeatSkill: affix(158, 'skill reduction', ([skill, chance]) =>
    mechanic(skill!, { kind: BattleSkillMechanic.RepeatCast, chanceBasisPoints: chance! }),
  ),
  WhirlwindCooldown: affix(491, 'reduction', ([share]) => fasterCooldown(Skill.Whirlwind, share!)),
  HeavyStrikeBlock: affix(901, 'seconds', ([seconds]) =>
    rule({
      kind: BattleCondition.AfterSkillBlock,
      requiredSkillId: Skill.HeavyStrike,
      hitSkillId: Skill.HeavyStrike,
      durationMs: milliseconds(seconds!),
    }),
  ),
  FreezeArea: affix(902, 'ratio count count', (args) =>
    hitArea(Skill.Freeze, BattleHitArea.Freeze, BattleDamage.Frost, args),
  ),
  ThunderstormArea: affix(904, 'ratio value count count', ([share, knockback, width, height]) =>
    hitArea(Skill.Thunderstorm, BattleHitArea.Thunderstorm, BattleDamage.Lightning, [
      share!,
      width!,
      height!,
      knockback!,
    ]),
  ),
  HammerAirReach: affix(905, '', () =>
    mechanic(Skill.Hammer, { kind: BattleSkillMechanic.HammerAirReach, distance: 1000 }),
  ),
  JudgmentHammer: affix(907, 'count seconds', ([count, seconds]) =>
    mechanic(Skill.Hammer, {
      kind: BattleSkillMechanic.HammerVolley,
      extraCount: count!,
      buffId: AffixBuffId.Stun,
      stunDurationMs: milliseconds(seconds!),
    }),
  ),
  WhirlwindInvincibility: affix(908, '', () =>
    mechanic(Skill.Whirlwind, { kind: BattleSkillMechanic.CastingInvincibility }),
  ),
  WhirlwindBleeding: affix(910, 'ratio seconds', ([share, seconds]) =>
    rule({
      kind: BattleCondition.UniqueHitDot,
      requiredSkillId: Skill.WhirlwindAura,
      hitSkillId: Skill.Whirlwind,
      buffId: AffixBuffId.Bleeding,
      dotBasisPoints: share!,
      durationMs: milliseconds(seconds!),
    }),
  ),
};
