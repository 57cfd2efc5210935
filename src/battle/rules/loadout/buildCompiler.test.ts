/*
 * Exercises the build compiler and the functions that apply a build's modifiers, largely through
 * the exact messages for refused input. The compile helper runs one equipment source against BASE
 * and COMBAT, so a case states just the effects under test. The suites go from single modifiers to
 * whole builds and their limits, then to trigger rules, and end with the values that skills and
 * clones get from a build. The shared fixtures are valid as they stand, and a refusal case usually
 * spoils one field.
 */
import { describe, expect, it } from 'vitest';
import { CombatAttributeId, createCombatAttributes } from '../../sim/attributes';
import { COMBAT } from '../../testSkirmish';
import type { BattleRule, BuildContribution, BuildModifier, BuildSource, TriggerEffect } from './build';
import { battleSourceKey, compileBattleBuild } from './buildCompiler';
import {
  applyBattleModifiers,
  buildSkillConfig,
  buildSummonAttributes,
  validateBattleBuildSkillValues,
} from './buildModifiers';

const BASE = createCombatAttributes([
  { id: CombatAttributeId.MinimumAttack, value: 90 },
  { id: CombatAttributeId.MaximumAttack, value: 110 },
  { id: CombatAttributeId.Health, value: 5000 },
  { id: CombatAttributeId.AttackSpeed, value: 10000 },
]);

/**
 * Lets cases carry unknown kinds and missing fields, which BuildContribution would reject at
 * compile time. The cast in source hides them from the type checker so that the run-time checks
 * get to see them.
 */
type Loose = { readonly kind: string; readonly [field: string]: unknown };

const source = (effects: readonly Loose[], identity = {}): BuildSource => ({
  source: { kind: 'equipment', instanceId: 'a', definitionId: 1, level: 1, ...identity },
  effects: effects as unknown as BuildContribution[],
});
const compile = (...effects: Loose[]) => compileBattleBuild(BASE, [source(effects)], COMBAT);

const add = (value: number): BuildModifier => ({ operation: 'add', value });
const ratio = (value: number): BuildModifier => ({ operation: 'add-ratio', value });
const multiply = (value: number): BuildModifier => ({ operation: 'multiply', value });
/**
 * A priority left out stays undefined, counts as 0 and so beats an explicit -1.
 */
const override = (value: number, priority?: number): BuildModifier => ({
  operation: 'override',
  value,
  priority,
});

describe('modifiers', () => {
  // 270 is (100 + 20) × 1.5 × 1.5. For 70, the overrides ignore the multiplier, and 90 loses
  // through its priority of -1. Ratios of -7000 and -7000 sum to -14000 and stop at 0; compounded,
  // they would leave 9. For 5, the override also covers an addition that ends at -1. The last case
  // halves the largest safe integer and rounds down.
  it.each<[result: number, base: number, modifiers: BuildModifier[]]>([
    [100, 100, []],
    [270, 100, [add(20), ratio(5000), multiply(15000)]],
    [70, 100, [multiply(15000), override(50), override(70), override(90, -1)]],
    [0, 100, [ratio(-7000), ratio(-7000)]],
    [5, 7, [add(-8), override(5)]],
    // The product leaves the exact numbers, the result does not.
    [4503599627370495, 9007199254740991, [ratio(-5000)]],
  ])('come to %i', (result, base, modifiers) => {
    expect(applyBattleModifiers(base, modifiers)).toBe(result);
  });

  // Ratios stop at zero, but an addition that leads below it is an error: 7 - 8 gives -1.
  it('may not leave the range', () => {
    expect(() => applyBattleModifiers(7, [add(-8)])).toThrow(
      '[BattleBuild] 数值 -1 超出 0..9007199254740991',
    );
    expect(() => applyBattleModifiers(undefined as never, [add(1)])).toThrow('[BattleBuild] 数值 undefined');
  });
});

describe('compiling a build', () => {
  it('gives the bare attributes without sources', () => {
    const build = compileBattleBuild(BASE, []);
    expect(build).toMatchObject({ attributes: BASE, sources: [], outgoingDamageBonusBasisPoints: 0 });
    expect([build.basicConversion, build.attackProfile, build.skills]).toEqual([undefined, undefined, {}]);
  });

  it('gives the same build for the same sources in any order', () => {
    const rule = { kind: 'execute', chance: 100 };
    const sources = ['a10', 'a2', 'b'].map((instanceId) =>
      source([{ kind: 'conditional', rule }], { instanceId }),
    );
    const build = compileBattleBuild(BASE, sources, COMBAT);
    expect(compileBattleBuild(BASE, [...sources].reverse(), COMBAT)).toEqual(build);
    // Sources are sorted as text, so a10 comes before a2. The number after the colon is counted
    // after sorting; otherwise the reversed list would give other keys.
    expect(build.conditions.map(({ key }) => key)).toEqual([
      '["equipment","a10"]:0',
      '["equipment","a2"]:1',
      '["equipment","b"]:2',
    ]);
  });

  it('adds totals up, keeps the larger conversion and the first of equals, and freezes it all', () => {
    const convert = (damageType: string, basisPoints: number) => ({
      kind: 'basic-conversion',
      conversion: { damageType, basisPoints },
    });
    // Twice 6000 gives 12000 for the healing but stops at 10000 for the immunity. Fire and frost
    // tie at 3000, and fire stays as the first. Attribute 9 goes from 5000 to 6000 by the ratio of
    // 2000. Start levels 3 and 2 leave 3 instead of adding up. The pool comes out by ascending id,
    // with 1 for the missing count, and the doubled immunity appears once.
    const build = compile(
      { kind: 'victory-healing', basisPoints: 6000 },
      { kind: 'victory-healing', basisPoints: 6000 },
      { kind: 'arcane-negative-immunity', basisPoints: 6000 },
      { kind: 'arcane-negative-immunity', basisPoints: 6000 },
      convert('fire', 3000),
      convert('frost', 3000),
      { kind: 'attribute', attributeId: 9, modifier: ratio(2000) },
      { kind: 'arcane-start', skillId: 101, level: 3 },
      { kind: 'arcane-start', skillId: 101, level: 2 },
      { kind: 'arcane-pool', skillId: 102 },
      { kind: 'arcane-pool', skillId: 101, count: 2 },
      { kind: 'immunity', category: 'damage', value: 'fire' },
      { kind: 'immunity', category: 'damage', value: 'fire' },
    );
    expect(build).toMatchObject({
      victoryHealingBasisPoints: 12000,
      arcaneNegativeImmunity: 10000,
      basicConversion: { damageType: 'fire' },
      attributes: { 9: 6000 },
      arcaneStart: { 101: 3 },
      arcanePool: [
        { skillId: 101, count: 2 },
        { skillId: 102, count: 1 },
      ],
      damageImmunities: ['fire'],
    });
    // Object.assign throws a TypeError on a frozen target. Reaching for an effect inside a source
    // shows that the freeze goes deep.
    expect(() => Object.assign(build.sources[0]!.effects[0]!, { basisPoints: 1 })).toThrow(TypeError);
    expect(compile(convert('fire', 3000), convert('frost', 3500)).basicConversion!.damageType).toBe('frost');
  });

  it('leaves the sources of the caller alone', () => {
    const sources = [source([{ kind: 'body-scale', basisPoints: 1 }])];
    compileBattleBuild(BASE, sources);
    // Since the freeze goes deep, the compiler has to copy the effects as well; otherwise the
    // caller's own objects would be locked after one use.
    expect(Object.isFrozen(sources[0]!.effects[0])).toBe(false);
  });

  const many = (count: number, effect: (index: number) => Loose) =>
    Array.from({ length: count }, (_, i) => effect(i));
  // Valid in itself, so a long list of these can fail through its length alone.
  const scale = () => ({ kind: 'body-scale', basisPoints: 0 });

  // In the last case, 200 and 57 effects pass the limit per source and fail together at 257, hence
  // a different message from the one for 257 effects in a single source.
  it.each<[what: string, sources: unknown, message: string]>([
    ['no list', {}, '来源数量无效'],
    ['129 sources', many(129, (i) => source([], { instanceId: `${i}` }) as never), '来源数量无效'],
    ['an unknown kind', [source([], { kind: 'pet' })], '来源标识无效'],
    ['a blank instance', [source([], { instanceId: ' ' })], '来源标识无效'],
    ['no source record', [{ effects: [] }], '来源标识无效'],
    ['definition 0', [source([], { definitionId: 0 })], '数值 0 超出 1..9007199254740991'],
    ['level 1.5', [source([], { level: 1.5 })], '数值 1.5 超出 1..9007199254740991'],
    ['the same source twice', [source([]), source([])], '重复来源 ["equipment","a"]'],
    ['257 effects', [source(many(257, scale))], '来源效果数量无效'],
    [
      '257 effects in two sources',
      [source(many(200, scale)), source(many(57, scale), { instanceId: 'b' })],
      '总贡献数量超过上限',
    ],
  ])('refuses %s', (_what, sources, message) => {
    // An Error as expectation compares the whole message, where a string would match a part of it,
    // so the bounds named in the text are tested too.
    expect(() => compileBattleBuild(BASE, sources as BuildSource[], COMBAT)).toThrow(
      new Error(`[BattleBuild] ${message}`),
    );
  });

  // The numbers have to be positive integers, so 1 is the least that passes. Given twice, the
  // profile is refused even though both copies agree.
  const profile = {
    delivery: 'melee',
    damageType: 'physical',
    multiplierBasisPoints: 1,
    width: 1,
    height: 1,
    projectileSpeed: 1,
    groundOnly: true,
  };
  const mechanic = (skillId: number, fields: object) => ({
    kind: 'skill-mechanic',
    skillId,
    mechanic: fields,
  });
  const area = {
    kind: 'hit-area',
    area: 'curse-burst',
    damageType: 'fire',
    basisPoints: 1,
    width: 1,
    height: 1,
    knockbackDistance: 0,
  };
  // Passes on 10500 because 1201 counts as a control buff; 1101 doesn't.
  const volley = { kind: 'hammer-volley', extraCount: 1, stunDurationMs: 1, buffId: 1201 };
  const reduction = (selector: string, value: number) => ({
    kind: 'received-buff-duration',
    reduction: { selector, value, reductionBasisPoints: 1 },
  });

  // The messages also pin the order of checks. A missing skill id fails as a number out of range,
  // 999 as a skill that doesn't exist, and an existing skill of the wrong sort with the reason.
  // Several limits are tried one step outside, such as 256 against 1..255 for extraCount and 512
  // against 0..511 for extraTargets.
  it.each<[message: string, ...effects: Loose[]]>([
    ['未知来源贡献', { kind: 'luck' }],
    ['未知修改方式', { kind: 'attribute', attributeId: 9 }],
    ['未知修改方式', { kind: 'attribute', attributeId: 9, modifier: { operation: 'divide', value: 1 } }],
    ['数值 -1 超出 0..9007199254740991', { kind: 'attribute', attributeId: 9, modifier: multiply(-1) }],
    [
      '数值 0.5 超出 -9007199254740991..9007199254740991',
      { kind: 'attribute', attributeId: 9, modifier: override(1, 0.5) },
    ],
    ['未知战斗属性', { kind: 'attribute', attributeId: 8, modifier: add(1) }],
    ['数值 undefined 超出 1..9007199254740991', { kind: 'skill-level', levels: 1 }],
    ['技能 999 不存在', { kind: 'skill-level', skillId: 999, levels: 1 }],
    ['普通技能加级不能用于奥术 101', { kind: 'skill-level', skillId: 101, levels: 1 }],
    ['数值 0 超出 1..9007199254740991', { kind: 'skill-level', skillId: 10100, levels: 0 }],
    [
      '技能 10100 不支持参数 hitCount',
      { kind: 'skill-parameter', skillId: 10100, parameter: 'hitCount', modifier: add(1) },
    ],
    [
      '分身属性必须引用召唤技能节点',
      { kind: 'summon-attribute', skillId: 10100, attributeId: 9, modifier: add(1) },
    ],
    ['未知分身属性', { kind: 'summon-attribute', skillId: 10800, attributeId: 8, modifier: add(1) }],

    ['未知技能执行机制', mechanic(10100, { kind: 'fly' })],
    ['追加动作只支持普通主动技能及其分支', mechanic(101, { kind: 'repeat-cast', chanceBasisPoints: 1 })],
    ['数值 10001 超出 0..10000', mechanic(10100, { kind: 'repeat-cast', chanceBasisPoints: 10001 })],
    ['未知命中区域类型', mechanic(10100, { ...area, area: 'rain' })],
    ['命中区域不能绑定被动技能', mechanic(20100, area)],
    ['同时追加落锤需要落锤技能', mechanic(10100, volley)],
    ['落锤附效需要控制 Buff', mechanic(10500, { ...volley, buffId: 1101 })],
    ['数值 256 超出 1..255', mechanic(10500, { ...volley, extraCount: 256 })],
    ['对空距离覆盖需要落锤技能', mechanic(10100, { kind: 'hammer-air-reach', distance: 1 })],
    ['施法无敌需要旋风连击技能', mechanic(10100, { kind: 'casting-invincibility' })],
    [
      '未知对空概率合并方式',
      mechanic(10500, { kind: 'air-hit', chanceBasisPoints: 1, aggregation: 'mean', slot: 'impact' }),
    ],
    [
      '对空命中槽与技能不匹配',
      mechanic(10500, { kind: 'air-hit', chanceBasisPoints: 1, aggregation: 'sum', slot: 'fissure' }),
    ],
    ['穿透机制需要投矛技能', mechanic(10100, { kind: 'pierce', extraTargets: 1 })],
    ['数值 512 超出 0..511', mechanic(10400, { kind: 'pierce', extraTargets: 512 })],
    ['延迟波需要冲击波技能', mechanic(10100, { kind: 'delayed-wave', chanceBasisPoints: 1, delayMs: 1 })],
    [
      '到期爆炸需要分身技能',
      mechanic(10100, { kind: 'expiry-explosion', basisPoints: 1, width: 1, height: 1 }),
    ],

    ['技能 10100 不是奥术', { kind: 'arcane-pool', skillId: 10100 }],
    ['穿透只支持飞行奥术', { kind: 'arcane-pierce', skillId: 107, count: 1 }],
    ['数值 11 超出 1..10', { kind: 'arcane-start', skillId: 101, level: 11 }],
    ['触发来源与奥术类型不匹配', { kind: 'arcane-attack-cast', skillId: 105, level: 1, chance: 1 }],
    ['触发来源与奥术类型不匹配', { kind: 'arcane-health-cast', skillId: 101, level: 1, threshold: 1 }],
    ['数值 0 超出 1..10000', { kind: 'arcane-health-cast', skillId: 105, level: 1, threshold: 0 }],
    [
      '未知奥术削弱类型',
      { kind: 'arcane-starting-drop', skillId: 101, weakening: { kind: 'size', basisPoints: 1 } },
    ],
    [
      '削弱类型与奥术不匹配',
      { kind: 'arcane-starting-drop', skillId: 101, weakening: { kind: 'healing', basisPoints: 1 } },
    ],
    ['数值 4294967296 超出 0..4294967295', { kind: 'arcane-pool', skillId: 101, count: 2 ** 32 }],
    ['数值 0 超出 1..9007199254740991', { kind: 'arcane-heal-dispel', chance: 1, count: 0 }],
    ['奥术贡献只能修改伤害通道强化', { kind: 'arcane-damage-attribute', attributeId: 9, basisPoints: 1 }],

    ['数值 10001 超出 0..10000', { kind: 'victory-healing', basisPoints: 10001 }],
    ['数值 undefined 超出 0..9007199254740991', { kind: 'healing-bonus' }],
    ['数值 10001 超出 0..10000', { kind: 'initial-cooldown', reductionBasisPoints: 10001 }],
    ['未知 Buff 减时分类', reduction('buff-name', 1)],
    ['减时 Buff 不存在', reduction('buff-id', 999)],
    ['未知增减益类型', reduction('benefit-type', 3)],
    ['未知免疫分类', { kind: 'immunity', category: 'taxes', value: 'fire' }],
    ['未知伤害免疫', { kind: 'immunity', category: 'damage', value: 'water' }],
    ['未知状态免疫', { kind: 'immunity', category: 'status', value: 'wet' }],
    [
      '只支持外力位移免疫，不能免疫自身跳跃/冲撞',
      { kind: 'immunity', category: 'displacement', value: 'leap' },
    ],
    [
      '普攻转换必须指定元素通道',
      { kind: 'basic-conversion', conversion: { damageType: 'physical', basisPoints: 1 } },
    ],
    ['不能叠加多个普攻定义来源', { kind: 'attack-profile', profile }, { kind: 'attack-profile', profile }],
  ])('says "%s" to %j', (message, ...effects) => {
    expect(() => compile(...effects)).toThrow(new Error(`[BattleBuild] ${message}`));
  });

  // validateAttackProfile throws plain errors, so these messages lack the [BattleBuild] prefix and
  // need a table of their own.
  it.each<[message: string, changes: object]>([
    ['未知普攻形式', { delivery: 'homing' }],
    ['未知普攻伤害通道', { damageType: 'holy' }],
    ['普攻倍率、尺寸、速度必须为正安全整数', { width: 0 }],
    ['普攻必须声明是否只攻击地面', { groundOnly: 1 }],
    ['普攻表现引用不能为空', { effectKey: ' ' }],
  ])('says "%s" to an attack profile with %j', (message, changes) => {
    expect(() => compile({ kind: 'attack-profile', profile: { ...profile, ...changes } })).toThrow(
      new Error(message),
    );
  });

  // The message carries the prefix of the combat config, which the compiler passes on unchanged,
  // so this case doesn't fit the table of [BattleBuild] messages.
  it('says of an unknown buff type what the buff types say', () => {
    expect(() => compile(reduction('buff-type', 99))).toThrow(new Error('[CombatConfig] 未知 Buff 类型 99'));
  });
});

describe('trigger rules', () => {
  const heal: TriggerEffect = { kind: 'heal', maxHealthBasisPoints: 100 };
  const rule = (changes: object = {}): BattleRule => ({
    id: 'a',
    event: 'hit',
    chanceBasisPoints: 10000,
    cooldownMs: 0,
    effects: [heal],
    ...changes,
  });
  const trigger = (changes: object = {}): Loose => ({ kind: 'trigger', rule: rule(changes) });
  // 1201 accepts this as it stands. The cases swap in buffs that ask for more: 1301 caps strength
  // at 10000, and 1101 needs a dotDamage of at least 1.
  const buff = { kind: 'buff', buffId: 1201, durationMs: 1, strength: 0 };

  // A plain object inherits 'constructor', so a bare lookup by that id would find something; the
  // id has to prove a positive integer first. On death, heal is refused for the target self,
  // shield even without a target.
  it.each<[message: string, changes: object]>([
    ['机制缺少 ID 或事件无效', { id: ' ' }],
    ['机制缺少 ID 或事件无效', { event: 'dawn' }],
    ['数值 10001 超出 0..10000', { chanceBasisPoints: 10001 }],
    ['数值 -1 超出 0..9007199254740991', { cooldownMs: -1 }],
    ['allowArcane 必须是布尔值', { allowArcane: 1 }],
    ['未知条件状态', { targetStatus: 'wet' }],
    ['机制只允许直接攻击来源', { sources: [] }],
    ['机制只允许直接攻击来源', { sources: ['effect'] }],
    ['机制效果数量无效', { effects: [] }],
    ['未知机制效果', { effects: [{ kind: 'dance' }] }],
    ['伤害修改只能用于伤害前阶段；其他效果使用命中/受击/死亡阶段', { effects: [{ kind: 'ignore-defense' }] }],
    ['伤害修改只能用于伤害前阶段；其他效果使用命中/受击/死亡阶段', { event: 'before-damage' }],
    ['效果目标无效', { effects: [{ ...heal, target: 'friend' }] }],
    [
      '死亡规则不能给已死亡的自身治疗/加盾/加状态',
      { event: 'death', effects: [{ ...heal, target: 'self' }] },
    ],
    [
      '死亡规则不能给已死亡的自身治疗/加盾/加状态',
      { event: 'death', effects: [{ kind: 'shield', amount: 1, durationMs: 1 }] },
    ],
    ['死亡不能传送', { event: 'death', effects: [{ kind: 'teleport', distance: 1, visualHeight: 0 }] }],
    ['Buff 999 不存在', { effects: [{ ...buff, buffId: 999 }] }],
    ['Buff constructor 不存在', { effects: [{ ...buff, buffId: 'constructor' }] }],
    ['数值 10001 超出 0..10000', { effects: [{ ...buff, buffId: 1301, strength: 10001 }] }],
    ['数值 undefined 超出 1..9007199254740991', { effects: [{ ...buff, buffId: 1101 }] }],
    ['数值 17 超出 1..16', { effects: [{ kind: 'summon', monsterId: 1, count: 17 }] }],
    ['追加伤害通道无效', { effects: [{ kind: 'damage', damageType: 'holy', multiplierBasisPoints: 1 }] }],
  ])('says "%s" to %j', (message, changes) => {
    expect(() => compile(trigger(changes))).toThrow(new Error(`[BattleBuild] ${message}`));
  });

  it('are named once within their source, and no more than 64', () => {
    expect(() => compile(trigger(), trigger())).toThrow('[BattleBuild] 重复机制 ["equipment","a"]:a');
    // Both rules have the id 'a', but their keys begin with the source key and so stay apart.
    const twice = [source([trigger()]), source([trigger()], { instanceId: 'b' })];
    expect(compileBattleBuild(BASE, twice, COMBAT).triggers).toHaveLength(2);
    // Distinct ids keep the duplicate check from answering before the limit does.
    const rules = Array.from({ length: 65 }, (_, id) => trigger({ id: `${id}` }));
    expect(() => compile(...rules)).toThrow('[BattleBuild] 机制数量超过上限');
  });

  // This heal names no target, so it goes to the opponent and not to the actor that died, which
  // the cases above refuse.
  it('may heal whoever killed the dying actor', () => {
    expect(compile(trigger({ event: 'death' })).triggers).toHaveLength(1);
  });
});

describe('skills and clones of a build', () => {
  const change = (skillId: number, parameter: string, ...modifiers: BuildModifier[]) =>
    compile(...modifiers.map((modifier) => ({ kind: 'skill-parameter', skillId, parameter, modifier })));

  it('never shrink a cooldown to nothing', () => {
    // A ratio of -10000 brings the cooldown to 0, and the skill config lifts it to 1. Skill 10200
    // has no modifiers in this build, so its config comes back as the very same object.
    const build = change(10100, 'cooldownMs', ratio(-10000));
    expect(buildSkillConfig(COMBAT.skills[10100]!, build).cooldownMs).toBe(1);
    expect(buildSkillConfig(COMBAT.skills[10200]!, build)).toBe(COMBAT.skills[10200]);
  });

  // These modifiers pass the compiler and fail once applied to the skill's values: the override
  // leaves a multiplier of 0, 300 more hits exceed the cap, and 7500 more slow goes past 10000
  // together with what 10621 already has.
  it.each<[message: string, ...Parameters<typeof change>]>([
    ['damageMultiplierBasisPoints 必须大于零', 10100, 'damageMultiplierBasisPoints', override(0)],
    ['技能数量超过上限', 10600, 'hitCount', add(300)],
    ['减速不能超过100%', 10621, 'slowBasisPoints', add(7500)],
  ])('refuse values that no level could have: %s', (message, ...changes) => {
    expect(() => validateBattleBuildSkillValues(change(...changes), COMBAT)).toThrow(
      new Error(`[BattleBuild] ${message}`),
    );
  });

  it('hold the attributes of a strong clone within their bounds', () => {
    const effect = (attributeId: number, modifier: BuildModifier) => ({
      kind: 'summon-attribute',
      skillId: 10800,
      attributeId,
      modifier,
    });
    // Clones are held within bounds where applyBattleModifiers would throw. Minimum attack 90 × 9
    // is 810 and is cut to the maximum attack of 110; attribute 15 stops at 10000 despite the
    // added 12000; attribute 9 would be 5000 - 9000 and becomes 0.
    const build = compile(effect(1, multiply(90000)), effect(15, add(12000)), effect(9, add(-9000)));
    const clone = buildSummonAttributes(BASE, [10800, 10810], build);
    expect([clone[1], clone[2], clone[15], clone[9]]).toEqual([110, 110, 10000, 0]);
    // The modifiers belong to 10800, so a list with just 10810 finds none and gets the base record
    // itself, not a copy.
    expect(buildSummonAttributes(BASE, [10810], build)).toBe(BASE);
  });

  it('name a source by its kind and instance', () => {
    // The key is JSON text: quotes inside an instance id are escaped, so an id that looks like a
    // key can't be confused with its surroundings.
    expect(battleSourceKey({ kind: 'equipment', instanceId: '["7",0]' })).toBe('["equipment","[\\"7\\",0]"]');
  });
});
