/*
 * Checks that a table of affix effects gets through the build compiler and the skill compiler when
 * its entries act together. Small builders wrap bare values into contributions, and AFFIXES groups
 * these by affix id. The test turns the table into equipment sources, compiles them over base
 * attributes, validates the skill values and hands the build with the learned skills to
 * compileBattleSkills. A misspelt parameter, an absent skill or a mechanic on an unsuitable skill
 * makes a step throw; the final counts show where the mechanics landed.
 */
import { describe, expect, it } from 'vitest';
import { createCombatAttributes } from '../../sim/attributes';
import { COMBAT } from '../../testSkirmish';
import type { BattleConditionRule } from '../reactions/conditionRule';
import { compileBattleSkills } from '../skills/skillPlans';
import type { BuildContribution, BuildModifier, SkillMechanic } from './build';
import { compileBattleBuild } from './buildCompiler';
import { validateBattleBuildSkillValues } from './buildModifiers';

const rule = (given: BattleConditionRule): BuildContribution => ({ kind: 'conditional', rule: given });
/**
 * A mechanic is bound to one skill id, and the compiler refuses kinds that the skill can't carry:
 * pierce passes on 10400 but throws on 10100.
 */
const mechanic = (skillId: number, given: SkillMechanic): BuildContribution => ({
  kind: 'skill-mechanic',
  skillId,
  mechanic: given,
});
/**
 * The name is a plain string, so a misspelling passes the type checker and is caught by the
 * compiler, which refuses a parameter that the skill lacks. With add-ratio the value is in basis
 * points: -1000 turns a cooldown of 6000 ms into 5400 ms. With add it is in the parameter's own
 * unit.
 */
const parameter = (
  skillId: number,
  name: string,
  operation: BuildModifier['operation'],
  value: number,
): BuildContribution => ({
  kind: 'skill-parameter',
  skillId,
  parameter: name,
  modifier: { operation, value },
});
/**
 * Ratios on one attribute are summed before they apply. Affixes 272 and 273 give attribute 9 the
 * ratios 500 and 1500, so a base of 5000 rises by 2000 basis points to 6000, where compounding
 * would give about 6037. The list in 272 skips 8 because the compiler knows no such attribute.
 */
const attribute = (attributeId: number, value: number): BuildContribution => ({
  kind: 'attribute',
  attributeId,
  modifier: { operation: 'add-ratio', value },
});
/**
 * The cut is fixed at 2000 basis points, a fifth of the duration. What value refers to depends on
 * the selector: a buff's id, a buff type or a benefit type, and the compiler checks it
 * accordingly.
 */
const reduction = (selector: 'buff-id' | 'buff-type' | 'benefit-type', value: number): BuildContribution => ({
  kind: 'received-buff-duration',
  reduction: { selector, value, reductionBasisPoints: 2000 },
});

/** What equipment gives in a battle, by the id of the affix effect. */
const AFFIXES: Readonly<Record<number, readonly BuildContribution[]>> = {
  101: [{ kind: 'skill-level', skillId: 10100, levels: 1 }],
  102: [parameter(10100, 'cooldownMs', 'add-ratio', -1000)],
  103: [rule({ kind: 'conditional-damage', hitSkillId: 10100, targetBuffId: 1101, basisPoints: 1500 })],
  111: [rule({ kind: 'low-health-critical', hitSkillId: 10100, threshold: 3000 })],
  112: [parameter(10131, 'durationMs', 'add', 1000)],
  121: [
    rule({
      kind: 'critical-buff',
      hitSkillId: 10200,
      self: true,
      buffId: 2104,
      strength: 2000,
      durationMs: 3000,
    }),
  ],
  123: [mechanic(10210, { kind: 'air-hit', slot: 'fissure', chanceBasisPoints: 5000, aggregation: 'sum' })],
  124: [rule({ kind: 'sword-combo', requiredSkillId: 20100, chance: 2000 })],
  125: [rule({ kind: 'axe-attack', requiredSkillId: 20200, basisPoints: 10000, extraRange: 100 })],
  126: [rule({ kind: 'hammer-splash', requiredSkillId: 20300, basisPoints: 5000, width: 300, height: 160 })],
  127: [parameter(10310, 'extraHitCount', 'add', 1)],
  131: [mechanic(10400, { kind: 'pierce', extraTargets: 2 })],
  132: [
    mechanic(10500, { kind: 'air-hit', slot: 'impact', chanceBasisPoints: 5000, aggregation: 'maximum' }),
  ],
  133: [
    mechanic(10421, {
      kind: 'hit-area',
      area: 'curse-burst',
      damageType: 'poison',
      basisPoints: 3000,
      width: 300,
      height: 200,
      knockbackDistance: 0,
    }),
  ],
  138: [rule({ kind: 'release-healing', requiredSkillId: 10511, hitSkillId: 10500, basisPoints: 200 })],
  141: [rule({ kind: 'kill-healing', hitSkillId: 10600, basisPoints: 300 })],
  142: [mechanic(10700, { kind: 'delayed-wave', chanceBasisPoints: 3000, delayMs: 300 })],
  143: [parameter(10610, 'replacementHitCount', 'add', 1)],
  144: [
    rule({
      kind: 'hit-buff',
      requiredSkillId: 10710,
      hitSkillId: 10700,
      buffId: 1201,
      durationMs: 1000,
      chance: 10000,
    }),
  ],
  145: [
    rule({
      kind: 'low-health-attribute',
      requiredSkillId: 20800,
      attributes: [7],
      basisPoints: 2000,
      threshold: 2000,
    }),
  ],
  146: [
    rule({
      kind: 'stack-attribute',
      requiredSkillId: 20900,
      event: 'physical-hurt',
      attributeId: 7,
      mode: 'percent',
      perStack: 100,
      maximum: 10,
    }),
  ],
  147: [rule({ kind: 'ranged-evasion', requiredSkillId: 21000, chance: 1500 })],
  151: [mechanic(10800, { kind: 'expiry-explosion', basisPoints: 10000, width: 400, height: 200 })],
  152: [
    {
      kind: 'summon-attribute',
      skillId: 10800,
      attributeId: 9,
      modifier: { operation: 'add-ratio', value: 3000 },
    },
  ],
  155: [
    rule({
      kind: 'critical-buff',
      requiredSkillId: 21100,
      self: false,
      buffId: 1501,
      strength: 0,
      durationMs: 3000,
    }),
  ],
  157: [rule({ kind: 'skill-life-steal', requiredSkillId: 21300, chance: 3000 })],
  158: [mechanic(10200, { kind: 'repeat-cast', chanceBasisPoints: 1500 })],
  159: [{ kind: 'initial-cooldown', reductionBasisPoints: 3000 }],
  160: [rule({ kind: 'casting-reduction', basisPoints: 1000 })],
  201: [reduction('buff-id', 1201)],
  202: [reduction('buff-type', 3)],
  203: [reduction('benefit-type', 1)],
  210: [{ kind: 'basic-conversion', conversion: { damageType: 'fire', basisPoints: 5000 } }],
  253: [{ kind: 'victory-healing', basisPoints: 1000 }],
  254: [rule({ kind: 'suppress-death-summons', chance: 3000 })],
  255: [{ kind: 'knockback-reduction', basisPoints: 3000 }],
  256: [
    rule({
      kind: 'maximum-health-damage',
      healthBasisPoints: 300,
      baseDamageCapBasisPoints: 20000,
      criticalOnly: true,
    }),
  ],
  258: [
    rule({
      kind: 'hit-buff',
      normalAttackOnly: true,
      buffId: 1101,
      chance: 2000,
      dotBasisPoints: 1500,
      durationMs: 3000,
    }),
  ],
  261: [rule({ kind: 'critical-streak', count: 5, durationMs: 2000 })],
  263: [
    rule({
      kind: 'rank-attribute',
      attributes: [25, 27, 29, 31, 33],
      value: 500,
      ranks: ['boss', 'leader'],
    }),
  ],
  266: [rule({ kind: 'conditional-damage', basisPoints: 1500, below: 3000 })],
  268: [rule({ kind: 'block-reflection', basisPoints: 3000 })],
  269: [{ kind: 'healing-bonus', basisPoints: 1000 }],
  270: [rule({ kind: 'extra-direct-damage', chance: 1000, basisPoints: 5000 })],
  271: [rule({ kind: 'kill-damage', maximum: 10, perStack: 100 })],
  272: [1, 2, 3, 4, 5, 6, 7, 9].map((id) => attribute(id, 500)),
  273: [
    { kind: 'body-scale', basisPoints: 2000 },
    attribute(13, -1000),
    attribute(11, -1000),
    { kind: 'outgoing-damage', basisPoints: 1500 },
    attribute(9, 1500),
  ],
  274: [rule({ kind: 'critical-tradeoff', criticalBonus: 3000, nonCriticalReduction: 1000 })],
  275: [rule({ kind: 'execute', chance: 100 })],
  301: [{ kind: 'arcane-pool', skillId: 101, count: 1 }],
  321: [{ kind: 'arcane-starting-drop', skillId: 102, weakening: { kind: 'damage', basisPoints: 5000 } }],
  351: [{ kind: 'arcane-pierce', skillId: 101, count: 1 }],
  352: [parameter(102, 'durationMs', 'add', 1000)],
  353: [{ kind: 'arcane-freeze-vulnerability', basisPoints: 1500 }],
  354: [{ kind: 'arcane-immunity-reflection', basisPoints: 2000 }],
  355: [{ kind: 'arcane-heal-dispel', chance: 5000, count: 1 }],
  357: [parameter(107, 'cooldownMs', 'add-ratio', -1000)],
  380: [25, 27, 29, 31, 33].map((attributeId) => ({
    kind: 'arcane-damage-attribute',
    attributeId,
    basisPoints: 1000,
  })),
  381: [{ kind: 'arcane-pickup-healing', basisPoints: 200 }],
  382: [25, 27, 29, 31, 33].map((attributeId) => ({
    kind: 'arcane-pickup-attribute',
    attributeId,
    basisPoints: 300,
  })),
  383: [{ kind: 'arcane-extra-drop', basisPoints: 1000 }],
  384: [{ kind: 'arcane-attack-cast', skillId: 101, level: 1, chance: 500 }],
  385: [{ kind: 'arcane-health-cast', skillId: 105, level: 1, threshold: 3000 }],
  901: [rule({ kind: 'after-skill-block', requiredSkillId: 10100, hitSkillId: 10100, durationMs: 2000 })],
  903: [
    mechanic(107, {
      kind: 'hit-area',
      area: 'lightning-burst',
      damageType: 'lightning',
      basisPoints: 5000,
      width: 300,
      height: 200,
      knockbackDistance: 0,
    }),
  ],
  905: [mechanic(10500, { kind: 'hammer-air-reach', distance: 1000 })],
  906: [rule({ kind: 'status-life-steal', targetStatus: 'silenced', basisPoints: 1000 })],
  907: [mechanic(10500, { kind: 'hammer-volley', extraCount: 2, buffId: 1201, stunDurationMs: 1000 })],
  908: [mechanic(10600, { kind: 'casting-invincibility' })],
  909: [{ kind: 'arcane-negative-immunity', basisPoints: 2000 }],
  910: [
    rule({
      kind: 'unique-hit-dot',
      requiredSkillId: 10611,
      hitSkillId: 10600,
      buffId: 1101,
      dotBasisPoints: 1500,
      durationMs: 3000,
    }),
  ],
};

describe('what equipment gives in a battle', () => {
  // One build for the whole table also tests the affixes against each other, since limits on
  // sources and effects hold for the build, and several affixes meet on skill 10500 and attribute
  // 9.
  it('compiles against the shipped skills, all at once and worn by a hero who has learned everything', () => {
    // Object.entries gives the ids as strings. The string serves as instance id and keeps the
    // sources distinct, since the compiler refuses two with the same kind and instance; Number
    // turns it back for definitionId, which has to be a positive integer. The const assertion
    // keeps kind a literal instead of a plain string.
    const sources = Object.entries(AFFIXES).map(([id, effects]) => ({
      source: { kind: 'equipment', instanceId: id, definitionId: Number(id), level: 1 } as const,
      effects,
    }));
    const attributes = createCombatAttributes([
      { id: 1, value: 90 },
      { id: 2, value: 110 },
      { id: 9, value: 5000 },
    ]);
    const build = compileBattleBuild(attributes, sources, COMBAT);
    // Compiling checks that the skill and parameter of a modifier exist. Whether the modified
    // value still makes sense, such as a damage multiplier above zero, is settled by this second
    // check.
    validateBattleBuildSkillValues(build, COMBAT);
    // Arcane skills are left out, so the hit-area that affix 903 puts on skill 107 doesn't show in
    // the counts below.
    const learned = Object.values(COMBAT.skills)
      .filter((skill) => skill!.nodeType !== 'arcane')
      .map((skill) => ({ id: skill!.id, level: skill!.maxLevel }));
    const { active } = compileBattleSkills(COMBAT.skills, learned, build);
    // The counts add up to 10, one for each mechanic that the table gives to a non-arcane skill.
    // The 3 belongs to 10500, with its air-hit, hammer-air-reach and hammer-volley. The table
    // names eight such skill ids but fills six entries, because mechanics of different ids can
    // land on one active skill. A new mechanic, or another order of the active skills, changes
    // this list.
    expect(active.map(({ mechanics }) => mechanics.length)).toEqual([1, 1, 1, 3, 2, 0, 2, 0]);
  });
});
