/*
 * Runs the shipped JSON tables through decoding and assembly, and compares the resulting
 * configuration or the exact error message. Most cases override a few columns of one shipped row
 * and leave the rest as it is, so a failure can be traced to that change. The malformed-table
 * cases skip the decoder and hand rows straight to the assembler, while the last test exercises
 * the decoder alone.
 */
import { describe, expect, it } from 'vitest';
import buffTable from '../../../data/base_buff.json';
import skillTable from '../../../data/base_skill.json';
import { BUFF_ID_DEFINITIONS } from '../buffs/buffRegistry';
import type { CombatConfig } from './combatConfig';
import { assembleCombatConfigTables } from './combatConfigAssembler';
import { decodeCombatDesignTables } from './combatTableFields';

type Row = Record<string, unknown>;
/**
 * Keyed by row id. The columns inside carry their snake_case table names, because they are merged
 * in before decoding.
 */
type Changes = Record<number, Row>;

/**
 * Spreads each row into a new object, so the imported JSON stays unchanged for the next test. An
 * override replaces a whole column, arrays included, and an id that the table does not hold has no
 * effect. That is why the same changes can be passed to both the skill and the buff table.
 */
const rowsOf = (table: Record<string, Row>, changes: Changes): Row[] =>
  Object.values(table).map((row) => ({ ...row, ...changes[row.id as number] }));

/** The shipped tables with some columns changed. Skills and buffs share no ids. */
const assembleShipped = (changes: Changes = {}): CombatConfig =>
  assembleCombatConfigTables(
    decodeCombatDesignTables({
      skillRows: rowsOf(skillTable, changes),
      buffRows: rowsOf(buffTable, changes),
    }),
  );

/**
 * Given an Error, toThrow compares the whole message, whereas a plain string would only have to
 * occur somewhere in it. The prefix is added here so that the expectations below can leave it out.
 */
const error = (message: string) => new Error(`[CombatConfig] ${message}`);

describe('assembling the combat configuration', () => {
  it('accepts every shipped row', () => {
    const { skills, buffs } = assembleShipped();
    const nodeTypes = Object.values(skills).map((skill) => skill!.nodeType);
    const count = (type: string) => nodeTypes.filter((nodeType) => nodeType === type).length;
    // The three counts add up to 32, which leaves 40 of the 72 nodes as branch roots and branch
    // upgrades. Adding or removing a shipped skill means changing these numbers.
    expect([count('arcane'), count('active'), count('passive'), nodeTypes.length]).toEqual([8, 8, 16, 72]);
    // Integer keys are enumerated in ascending order, so this compares the sets of ids and not the
    // order of the rows. It fails when a registered buff has no row, or a row has no registration.
    expect(Object.keys(buffs)).toEqual(Object.keys(BUFF_ID_DEFINITIONS));
  });

  it('turns design units into battle units and types each node by its place', () => {
    // In floating point 1.005 × 1000 falls just short of 1005, so a conversion that truncated, or
    // that demanded an exact integer product, would fail here.
    const { skills } = assembleShipped({ 10100: { cooldown_seconds: 1.005 } });
    // The row's 160 % becomes 16000 basis points and grows by 1500 per level, which makes 16000 +
    // 1500 × 4 = 22000 at level 5. The cast range of 0 is kept as a parameter, since this melee
    // type may fall back on its caster's attack range. There is no branchId, because the node is
    // itself the root of its tree.
    expect(skills[10100]).toEqual({
      id: 10100,
      heroId: 1,
      name: '重击',
      description: '全力挥砍面前的一名敌人\n一级：伤害倍率 160%',
      parentSkillId: 0,
      spineAnimation: '',
      skillIcon: 'skill_10100',
      skillSound: '',
      rootSkillId: 10100,
      nodeType: 'active',
      exclusiveGroup: 'character-1:10100',
      prerequisiteIds: [],
      maxLevel: 5,
      cooldownMs: 1005,
      parameters: [
        { key: 'damageMultiplierBasisPoints', base: 16000, perLevel: 1500, unit: 'basis-points' },
        { key: 'castRange', base: 0, perLevel: 0, unit: 'world-units' },
      ],
      executor: {
        key: 'melee-single',
        args: {
          targeting: 'selected-hostile',
          castRangeParameter: 'castRange',
          zeroRangeSource: 'attribute:14',
        },
      },
      operations: [
        {
          stage: 'deal-damage',
          type: 'damage',
          args: {
            slot: 'primary',
            damageType: 'physical',
            multiplierParameter: 'damageMultiplierBasisPoints',
            canCritical: true,
            canBlock: true,
            lifeStealProcChanceBasisPoints: 0,
            hitCount: 1,
          },
        },
      ],
    });
    // The chain runs 10100, 10110, 10111, so the root is two steps up while the prerequisite is
    // the direct parent. toMatchObject ignores further fields in an entry but still demands equal
    // array lengths, so a third parameter would fail the test.
    expect(skills[10111]).toMatchObject({
      nodeType: 'branch-upgrade',
      rootSkillId: 10100,
      branchId: '10100.10110',
      exclusiveGroup: 'character-1:10100',
      prerequisiteIds: [10110],
      parameters: [{ key: 'dotRatioBasisPoints' }, { key: 'durationMs', base: 3000 }],
    });
  });

  it('derives what one skill takes from another', () => {
    const { skills } = assembleShipped();
    // One width for each of three levels, rising by 300. These are results computed during
    // assembly from another skill's numbers, so a change to that skill's row can break this
    // expectation too.
    expect(skills[10211]!.operations[0]!.args).toMatchObject({
      expectedWidthsByLevel: [900, 1200, 1500],
      heightUnchanged: 200,
    });
    expect(skills[10611]!.operations[0]!.args).toMatchObject({
      actualMoveFormula: 'min(originalDistance-100,pullLimit)',
    });
  });

  // The row names target 2 before target 1, so the two orders differ and a mix-up of them would
  // show.
  it('reads the values of several modifications by ascending target, but applies them as the row lists them', () => {
    const { skills } = assembleShipped({
      10211: {
        modifier_targets: [2, 1],
        modifier_operations: [2, 2],
        base_values: [10, 50],
        growth_values: [0, 0],
      },
    });
    // Sorted by target, the first value belongs to target 1 and the second to target 2: 10 %
    // becomes 1000 for the jump range and 50 % becomes 5000 for the fissure width. Had the values
    // followed the row's order, the two numbers would be swapped.
    expect(skills[10211]!.parameters.map(({ key, base }) => [key, base])).toEqual([
      ['jumpRangeBonusBasisPoints', 1000],
      ['fissureWidthBonusBasisPoints', 5000],
    ]);
    // The operations keep the order [2, 1] of the row, so the one for target 2 comes first.
    expect(skills[10211]!.operations.map(({ type }) => type)).toEqual(['modify-hit-pattern', 'modify-cast']);
  });

  it('sends projectile arcanes as their channel does unless their row says otherwise', () => {
    // Row 106 gets explicit codes for both columns, and these yield instant and
    // current-then-nearest. Rows 101 and 107 are left as shipped and show two different pairs of
    // defaults.
    const { skills } = assembleShipped({ 106: { delivery_type: 2, selection_type: 1 } });
    const flight = (id: number) => [skills[id]!.executor.args.delivery, skills[id]!.executor.args.selection];
    expect(flight(101)).toEqual(['homing', 'current-then-nearest']);
    expect(flight(107)).toEqual(['instant', 'random']);
    expect(flight(106)).toEqual(['instant', 'current-then-nearest']);
  });

  // Each entry holds a row id, the columns to replace and the expected message without its prefix.
  // The checks stop at the first failure, so an entry also pins down their order: a value that
  // breaks two rules must report the one named here. When adding an entry, change as few columns
  // as possible, or an earlier check may answer instead of the intended one.
  it.each<[id: number, columns: Row, message: string]>([
    [10100, { name: ' ' }, '技能 10100.name 不能为空'],
    [10100, { name: 5 }, '技能 10100.name 必须是字符串'],
    [10100, { description: 5 }, '技能 10100.description 必须是字符串'],
    [10100, { skill_icon: 5 }, '技能 10100.skillIcon 必须是字符串'],
    [10100, { note: 5 }, '技能 10100.note 必须是字符串'],

    [10100, { skill_type: '1' }, '技能 10100.skillType 必须是有限数字'],
    [10100, { skill_type: 107 }, '未知技能类型 107'],
    [10100, { parent_skill_id: -1 }, '技能 10100.parentSkillId 必须是非负安全整数'],
    [10100, { parent_skill_id: 10100 }, '技能 10100 不能以自身为父技能'],
    [10100, { parent_skill_id: 10200 }, '技能 10100 的主动根或独立被动 parentSkillId 必须为0'],
    [10110, { parent_skill_id: 0 }, '分支技能 10110 必须填写大于0的 parentSkillId'],
    [10110, { parent_skill_id: 999 }, '父技能 999 不存在'],
    [10110, { parent_skill_id: 101 }, '分支技能 10110 不能以奥术为父节点'],
    [10110, { parent_skill_id: 20100 }, '分支技能 10110 不能以独立被动 20100 为父技能'],
    [10110, { parent_skill_id: 10111 }, '技能父关系存在循环：10110 -> 10111 -> 10110'],

    [10111, { buff_ids: null }, '技能 10111.buffIds 必须是正整数 ID 数组，无关联时填写 []'],
    [10111, { buff_ids: [undefined] }, '技能 10111.buffIds[0] 不能缺项'],
    [10111, { buff_ids: [0] }, '技能 10111.buffIds[0] 必须是正安全整数'],
    [10111, { buff_ids: [1102, 1102] }, '技能 10111.buffIds 不得重复引用 ID 1102'],
    [10111, { buff_ids: [1999] }, '技能 10111 引用的 Buff 1999 不在 Buff 表中'],
    [10111, { buff_ids: [] }, '技能 10111 的技能类型 201 必须关联至少一个 Buff ID'],
    [10111, { buff_ids: [2101] }, '技能类型 201 的 Buff 2101 不是可命中附加的临时 Buff'],
    [10110, { buff_ids: [1102] }, '技能 10110 的技能类型 101 不能关联 Buff ID'],
    [10831, { buff_ids: [2101] }, '技能 10831 的 Buff 2101 必须是负面效果免疫'],
    [
      20100,
      { skill_type: 301, buff_ids: [1101] },
      '被动技能 20100 的 Buff 1101 必须是常驻属性或武器伤害加成',
    ],

    [10100, { damage_type: 2.5 }, 'damageType 必须是整数编号'],
    [10100, { damage_type: 6 }, '未知伤害类型 6，有效编号为0～5'],
    [10800, { damage_type: 0 }, '技能 10800 的技能类型 8 必须指定伤害类型 1 至 5'],
    [10150, { damage_type: 2 }, '技能 10150 的技能类型 102 不定义伤害通道，damageType 必须为 0'],
    [10110, { damage_type: 1 }, '技能 10110 通道转换必须使用火焰、冰霜、闪电或毒素类型'],
    [10811, { damage_type: 3 }, '技能 10811 条件增伤当前仅支持火焰或毒素通道'],

    [10150, { modifier_operations: 1 }, '技能 10150.modifierOperations 必须是正整数数组，不适用时填写 []'],
    [10150, { modifier_targets: [] }, '技能类型 102 的修改目标与方式必须为非空等长数组'],
    [10150, { modifier_targets: [11] }, '未知技能修改目标 11'],
    [10150, { modifier_operations: [2] }, '修改目标 6（技能倍率）仅支持方式 1，不能使用 2'],
    [
      10150,
      { modifier_targets: [7] },
      '技能 10150 的修改目标 7（召唤数量）需要根技能类型 8 提供相应能力，当前为 1',
    ],
    [
      10830,
      { modifier_targets: [6] },
      '技能 10830 的修改目标 6（技能倍率）需要根技能类型 1/2/3/4/5/6/7 提供相应能力，当前为 8',
    ],
    [10110, { modifier_targets: [1] }, '技能类型 101 不允许填写修改目标或方式，必须为 []/[]'],
    [10210, { additional_attack_type: -1 }, '技能类型 103 的 additionalAttackType 必须是非负安全整数'],
    [10210, { additional_attack_type: 0 }, '未知追加攻击形式 0，必须为 1 至 3'],
    [
      10210,
      { additional_attack_type: 3 },
      '技能 10210 的追加攻击形式 3（反向波）需要根技能类型 7 提供相应能力，当前为 2',
    ],
    [
      10110,
      { additional_attack_type: 1 },
      '技能类型 101 不允许填写追加攻击形式，additionalAttackType 必须为 0',
    ],
    [10511, { parent_skill_id: 10200 }, '技能 10511 的技能类型 105 需要根技能类型 5 提供相应能力，当前为 2'],
    [
      10111,
      { parent_skill_id: 10800 },
      '技能 10111 的技能类型 201 不能作用于分身根技能（无宿主直伤，分身不能施加 Buff）',
    ],

    [10100, { base_values: 160 }, '技能 10100.baseValues 必须是数字数组，无参数时填写 []'],
    [10100, { base_values: [160, 1] }, '技能 10100.baseValues 长度必须为 1，并与数字技能类型的参数顺序一致'],
    [10100, { growth_values: [null] }, '技能 10100.growthValues[0] 必须是有限数字，不能缺项'],
    [
      10100,
      { base_values: [0.005] },
      '技能 10100:damageMultiplierBasisPoints 1级数值 精度无效或超出安全整数范围（% 最多2位小数、秒最多3位，其他单位为整数）',
    ],
    [
      10100,
      { base_values: [-1] },
      '技能 10100:damageMultiplierBasisPoints 任一等级的数值不得为负或超出安全整数范围',
    ],
    [10100, { growth_values: [-40] }, '技能 10100:damageMultiplierBasisPoints 在所有等级必须大于0'],
    [10621, { base_values: [95, 2] }, '技能 10621:slowBasisPoints 在所有等级的减速不得超过100%'],
    [10111, { growth_values: [5, 0.5] }, '技能 10111 在 2 级的持续时间必须包含整数次跳伤'],

    [10100, { max_level: 0 }, '技能 10100.maxLevel 必须是正安全整数'],
    [10100, { max_level: 100 }, '技能 10100 最高等级不得超过 99'],
    [
      10100,
      { cooldown_seconds: 0.0005 },
      '技能 10100 冷却 精度无效或超出安全整数范围（% 最多2位小数、秒最多3位，其他单位为整数）',
    ],
    [10100, { cooldown_seconds: 0 }, '技能 10100 主动技能和奥术冷却必须大于0，强化与独立被动冷却必须为0'],
    [10110, { cooldown_seconds: 1 }, '技能 10110 主动技能和奥术冷却必须大于0，强化与独立被动冷却必须为0'],
    [10100, { cast_range: -1 }, '技能 10100.castRange 必须是非负整数且可安全转换为 ECS 距离'],
    [10200, { cast_range: 0 }, '技能 10200.castRange 必须大于0'],
    [10110, { cast_range: 300 }, '技能 10110 不独立判定释放距离，castRange 必须为0；距离强化填写原参数数组'],
    [10211, { parent_skill_id: 10200 }, '技能 10211 的范围强化需要前置链中唯一的裂隙范围类型'],
    [10311, { parent_skill_id: 10300 }, '技能 10311 的追加冲撞强化需要前置链提供追加冲撞'],

    [10100, { delivery_type: 1 }, '发射/选敌配置当前仅用于奥术'],
    [101, { delivery_type: 3 }, '奥术 101: 发射类型无效或不属于投射物奥术'],
    [105, { selection_type: 1 }, '奥术 105: 选敌类型无效或不属于投射物奥术'],
    [103, { buff_ids: [1102] }, '奥术 103: 关联 Buff 与奥术机制不匹配'],
    [103, { damage_type: 3 }, '奥术 103: 伤害通道与机制不匹配'],
    [102, { damage_type: 3 }, '奥术 102: 持续伤害通道与 Buff 不匹配'],
    [101, { max_level: 9 }, '技能 101 奥术最高等级必须为10'],
    [101, { spine_animation: 'skill1' }, '技能 101 奥术不使用角色动作，spineAnimation 必须为空'],

    [1101, { name: '' }, 'Buff 1101.name 不能为空'],
    [1101, { buff_type: 99 }, '未知 Buff 类型 99'],
    [1101, { buff_type: 3 }, 'Buff 类型 3 与 ID 注册的 periodic-damage 行为不兼容'],
    [1101, { benefit_type: 0 }, 'Buff 1101 的 benefitType (benefit_type) 必须为 1（减益）或 2（增益）'],
    [
      1101,
      { magic_attribute_ids: [11] },
      'Buff 1101 仅属性修改类型必须填写 magicAttributeIds，其余类型必须为 []',
    ],
    [1301, { magic_attribute_ids: [11, 12] }, 'Buff 1301 的减速只支持魔法属性 11（攻速）和 13（移动速度）'],
    [2101, { magic_attribute_ids: [8] }, '魔法属性 8 不在 M.魔法属性.xlsx 注册中'],
    [2101, { magic_attribute_ids: [35] }, '魔法属性 35（额外经验倍率）不是战斗属性'],
    [2101, { magic_attribute_ids: [40, 3] }, 'magicAttributeIds 展开后重复修改战斗属性 3'],
    [2101, { buff_effect: 5 }, 'Buff 2101.buffEffect 必须是字符串'],
  ])('refuses row %i with %j', (id, columns, message) => {
    // Some entries fail above level 1 only. For 10100 a growth of -40 gives 16000 - 4000 × 4 = 0
    // at level 5, which is not negative but still refused as a multiplier. For 10111 a growth of
    // 0.5 s makes level 2 last 3000 + 500 = 3500 ms, which does not hold a whole number of damage
    // ticks.
    expect(() => assembleShipped({ [id]: columns })).toThrow(error(message));
  });

  it('asks for a skill that causes the status another one profits from, when all skills are there', () => {
    // With row 102 gone and 10111 bound to buff 1101, no remaining skill satisfies the dependency
    // of 10811. The filter runs on the merged rows, so both changes end up in one design.
    const skillRows = rowsOf(skillTable, { 10111: { buff_ids: [1101] } }).filter(({ id }) => id !== 102);
    const design = decodeCombatDesignTables({ skillRows, buffRows: Object.values(buffTable) });
    expect(() => assembleCombatConfigTables(design)).toThrow(
      error('技能 10811 依赖 burning，但没有同伤害类型 Buff 提供此标签'),
    );
    // The same design passes as a selection, because a battle may use 10811 without bringing a
    // skill that causes the status.
    expect(() => assembleCombatConfigTables(design, 'selected')).not.toThrow();
  });

  it('refuses tables that are none, rows named twice and fields it does not know', () => {
    // Feeds the assembler directly, so field names are the projected ones and not table columns.
    // The cast to never lets wrongly shaped input past the type check, and the extra argument can
    // add tables or replace buffRows.
    const assemble = (skillRows: unknown, more: Row = {}) =>
      assembleCombatConfigTables({ skillRows, buffRows: [], ...more } as never);
    // The cases go one check deeper at a time: the table's type, emptiness, the row's type, its
    // id, repeated ids and finally unknown fields. Each input satisfies the checks before the one
    // it is meant to hit.
    expect(() => assemble({})).toThrow(error('技能表 必须是数组'));
    expect(() => assemble([])).toThrow(error('技能表不能为空，必须至少提供一个技能节点'));
    expect(() => assemble([null])).toThrow(error('技能表[0] 必须是对象'));
    expect(() => assemble([{ id: 0 }])).toThrow(error('技能表.id 必须是正安全整数'));
    expect(() => assemble([{ id: 1 }, { id: 1 }])).toThrow(error('技能表 存在重复 ID 1'));
    expect(() => assemble([{ id: 1, stage: 1 }])).toThrow(
      error('技能表[0].stage 不是战斗组装字段，请先通过读表边界投影'),
    );
    // The skill table is empty here as well, yet the foreign table is reported, because table
    // names are checked before rows are indexed.
    expect(() => assemble([], { waves: [] })).toThrow(
      error('战斗策划配置只接受 skillRows/buffRows 两张表，不接受 waves'),
    );
  });

  it('takes columns by their table names only', () => {
    const decode = (row: unknown) => decodeCombatDesignTables({ skillRows: [row], buffRows: [] }).skillRows;
    // A column that the battle does not use, such as unlock_points, is dropped silently. This lets
    // the design tables carry data for other purposes.
    expect(decode({ id: 1, parent_skill_id: 0, unlock_points: 10 })).toEqual([{ id: 1, parentSkillId: 0 }]);
    // A known field under its projected name is refused instead of dropped, since dropping it
    // would hide an outdated export. The decoder's errors carry no configuration prefix, hence the
    // plain Error.
    expect(() => decode({ id: 1, parentSkillId: 0 })).toThrow(
      new Error('战斗表字段 parentSkillId 必须使用 parent_skill_id，请重新导出技能表和Buff表'),
    );
    expect(() => decode(null)).toThrow(new Error('战斗表数据行必须是对象'));
  });
});
