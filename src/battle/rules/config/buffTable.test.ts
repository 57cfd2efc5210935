/*
 * Pins down three things against the rows of COMBAT: the contract of the buff table, the binding
 * of a row to its registered behaviour, and the check of an applied buff. The table cases spoil a
 * good row and compare the complete issue list, so an additional fault or another order fails them
 * too. Messages are compared literally there, which means that rewording one in the validator has
 * to be repeated here. The cases for applied buffs compare codes and paths and leave the wording
 * free.
 */
import { describe, expect, it } from 'vitest';
import { COMBAT } from '../../testSkirmish';
import { type BuffInstance, validateBuffInstance } from '../buffs/buffInstance';
import { getBuffSkillBinding } from '../buffs/buffRegistry';
import { BuffConfigValidationError, validateBuffConfigTable } from './buffTable';

type Row = Record<string, unknown>;
type Found = [code: string, path: string, message: string];

/**
 * The deep copy keeps the shared COMBAT rows out of reach of a test. Changes are laid over the top
 * level, so a nested field such as behaviorRules is replaced whole, not merged.
 */
const buff = (id: number, changes: Row = {}): Row => ({ ...structuredClone(COMBAT.buffs[id]), ...changes });
const issuesOf = (table: unknown, options = {}): Found[] =>
  validateBuffConfigTable(table, options).issues.map(({ code, path, message }) => [code, path, message]);

describe('the contract of the buff table', () => {
  it('is met by the shipped buffs', () => {
    expect(validateBuffConfigTable(COMBAT.buffs)).toEqual({
      valid: true,
      issues: [],
    });
  });

  // Buff 2301 belongs to a source, so its contract is the base for the cases about persistent
  // buffs. Each of them alters one entry and leaves the others valid.
  const contract = COMBAT.buffs[2301]!.parameterContract;
  const without = (key: string) => contract.filter((spec) => spec.key !== key);

  // Paths are given relative to the row. Every case has to cause exactly one issue, which limits
  // the choice of row and changes: emptying the contract of 1101 breaks one rule, but emptying
  // that of 2301 would give nine issues, one for the runtime name, six for required and two for
  // optional parameters. For the same reason the 2101 case empties attributeModifiers along with
  // magicAttributeIds, as the two would otherwise disagree as well.
  it.each<[id: number, changes: Row, ...Found]>([
    [1101, { description: '' }, 'unknown-field', 'description', '不属于 Buff 配置契约'],
    [1101, { id: 0 }, 'invalid-field', 'id', '必须是正安全整数'],
    [1101, { key: 'Bleeding' }, 'invalid-field', 'key', '必须是稳定的 kebab-case 标识'],
    [1101, { name: ' ' }, 'invalid-field', 'name', '必须是非空名称'],
    [1101, { executorKey: 'a-' }, 'invalid-field', 'executorKey', '必须是稳定的 kebab-case 执行器键'],
    [1101, { benefitType: 3 }, 'invalid-field', 'benefitType', '必须为 1（减益）或 2（增益）'],
    [1101, { buffType: '2' }, 'invalid-field', 'buffType', 'buffType 必须是数字 Buff 类型'],
    [1101, { buffType: 99 }, 'invalid-field', 'buffType', '[CombatConfig] 未知 Buff 类型 99'],
    [
      1101,
      { buffType: 3 },
      'invalid-field',
      'buffType',
      '[CombatConfig] Buff 类型 3 与 ID 注册的 periodic-damage 行为不兼容',
    ],
    [1101, { buffIcon: null }, 'invalid-field', 'buffIcon', '必须是资源引用字符串，未配置时为空字符串'],
    [
      1101,
      { magicAttributeIds: null },
      'invalid-field',
      'magicAttributeIds',
      '[CombatConfig] magicAttributeIds 必须是整数数组',
    ],
    [
      2101,
      { magicAttributeIds: [], attributeModifiers: [] },
      'invalid-field',
      'magicAttributeIds',
      '属性修改类型必须配置属性 ID，其他类型必须为 []',
    ],
    [
      1301,
      { attributeModifiers: [...COMBAT.buffs[1301]!.attributeModifiers].reverse() },
      'invalid-field',
      'attributeModifiers',
      '必须与 magicAttributeIds 的战斗属性展开及计算方式完全一致',
    ],
    [1101, { tags: [] }, 'invalid-field', 'tags', '必须是非空语义标签数组'],
    [1101, { tags: ['a', 'a'] }, 'duplicate-tag', 'tags[1]', '标签 a 重复'],
    [1101, { tags: ['A'] }, 'invalid-field', 'tags[0]', '必须是 kebab-case 标签'],
    [
      2301,
      { parameterContract: [...contract, 1] },
      'invalid-field',
      `parameterContract[${contract.length}]`,
      '必须是参数契约对象',
    ],
    [
      2301,
      { parameterContract: [...contract, contract[0]] },
      'duplicate-parameter',
      `parameterContract[${contract.length}].key`,
      '参数 sourceEntityId 重复',
    ],
    [
      2301,
      { parameterContract: without('weaponType') },
      'invalid-persistent-contract',
      'parameterContract',
      '来源所属 Buff 必须要求参数 weaponType',
    ],
    [
      2301,
      {
        parameterContract: contract.map((spec) =>
          spec.key === 'durationTicks' ? { ...spec, required: true } : spec,
        ),
      },
      'invalid-persistent-contract',
      'parameterContract',
      '可限时增益必须声明可选参数 durationTicks（positive-safe-integer）',
    ],
    [
      1101,
      { parameterContract: [] },
      'missing-runtime-name-contract',
      'parameterContract',
      '按运行时名称判重的模板必须声明 runtimeName',
    ],
    [
      1201,
      { parameterContract: [] },
      'missing-application-conflict-contract',
      'parameterContract',
      '由应用方决定冲突规则的模板必须声明 conflictPolicy',
    ],
    [1101, { conflictPolicy: 'none' }, 'invalid-field', 'conflictPolicy', '不是受支持的冲突策略'],
    [
      1101,
      { behaviorRules: { ticks: 5 } },
      'invalid-field',
      'behaviorRules.ticks',
      '行为规则只能是字符串或布尔值，不能承载数值',
    ],
    [
      1101,
      { behaviorRules: { entry: ' ' } },
      'invalid-field',
      'behaviorRules.entry',
      '字符串行为规则不能为空',
    ],
    [1101, { behaviorRules: [] }, 'invalid-field', 'behaviorRules', '必须是字符串/布尔值构成的对象'],
  ])('finds fault with buff %i when it has %j', (id, changes, code, field, message) => {
    // The row stands under its original id. The case with id 0 still gives no key mismatch,
    // because an invalid id is not compared with the table key.
    expect(issuesOf({ [id]: buff(id, changes) })).toEqual([[code, `combat_buff.${id}.${field}`, message]]);
  });

  it('finds ids and keys that stand twice, and rows under the wrong key', () => {
    // Both entries hold row 1102. The first is under the wrong key but still registers its id and
    // key, so the second, though placed correctly, is the one reported as a duplicate.
    expect(issuesOf({ 1101: buff(1102), 1102: buff(1102) })).toEqual([
      ['table-key-mismatch', 'combat_buff.1101.id', '顶层键应为 1102'],
      ['duplicate-id', 'combat_buff.1102.id', 'ID 1102 重复'],
      ['duplicate-key', 'combat_buff.1102.key', '键 burning 重复'],
    ]);
  });

  it('compares the number of rows', () => {
    expect(issuesOf('x')).toEqual([['invalid-table', 'combat_buff', '顶层必须是以 ID 为键的对象映射']]);
    expect(issuesOf({}, { expectedRowCount: 28 })).toEqual([
      ['invalid-table', 'combat_buff', '期望 28 行，实际 0 行'],
    ]);
    // A bad option becomes an issue like any other instead of being thrown, and its path has no
    // table prefix.
    expect(issuesOf({}, { expectedRowCount: 2.5 })).toEqual([
      ['invalid-field', 'options.expectedRowCount', '必须是非负安全整数'],
    ]);
  });

  it('tells all faults in one error', () => {
    // A row that is no object gets one issue and ends there, and the next row is still examined.
    const { issues } = validateBuffConfigTable({ 1: null, 2: null });
    expect(new BuffConfigValidationError(issues)).toMatchObject({
      name: 'BuffConfigValidationError',
      message: 'combat_buff.1: 行必须是对象\ncombat_buff.2: 行必须是对象',
    });
  });
});

describe('binding a buff', () => {
  it('joins its row to what the code knows of it', () => {
    // Only the listed properties are compared here, whereas the tags below must match completely
    // and in order.
    expect(getBuffSkillBinding(COMBAT.buffs[1205]!)).toMatchObject({
      behavior: 'action-restriction',
      runtimeName: 'attack-silence',
      blockedActions: ['normal-attack', 'skill'],
    });
    expect(COMBAT.buffs[1205]!.tags).toEqual(['negative', 'control', 'silenced', 'normal-attack-locked']);
  });

  it('refuses a behaviour that is not the one of its id', () => {
    // The substitute is a valid behaviour name, so the type checker accepts the row and the
    // refusal has to come at run time.
    const row = { ...COMBAT.buffs[1301]!, behavior: 'passive-attribute-modifier' as const };
    expect(() => getBuffSkillBinding(row)).toThrow('[CombatConfig] Buff 1301 的行为与 ID 注册不一致');
  });
});

describe('an applied buff', () => {
  const sword = COMBAT.buffs[2301]!;
  // Changes reach the parameters alone. The outer runtimeName stays fixed, which lets a case make
  // the two disagree.
  const instance = (changes: Row = {}): BuffInstance => ({
    configId: 2301,
    runtimeName: 'buff:2301:5:20100',
    appliedTick: 0,
    parameters: {
      sourceEntityId: 5,
      targetEntityId: 5,
      sourceNodeId: 20100,
      runtimeName: 'buff:2301:5:20100',
      lifetime: 'source-skill-active',
      weaponType: 'sword',
      bonusBasisPoints: 500,
      ...changes,
    },
  });

  it('supplies what its contract asks for', () => {
    const codes = (changes: Row) =>
      validateBuffInstance(sword, instance(changes)).issues.map(({ code, path }) => [code, path]);
    const at = (key: string) => `buff_instance.2301.parameters.${key}`;
    expect(codes({})).toEqual([]);
    expect(codes({ weaponType: 'spear' })).toEqual([['invalid-runtime-parameter', at('weaponType')]]);
    expect(codes({ colour: 1 })).toEqual([['unexpected-runtime-parameter', at('colour')]]);
    // A duration next to a lifetime bound to the source skill is a contradiction, and it is
    // reported at lifetime, not at durationTicks.
    expect(codes({ durationTicks: 30 })).toEqual([['invalid-runtime-parameter', at('lifetime')]]);
    // The runtime name carries node 20100, so node 7 no longer fits it and the fault lands on the
    // name.
    expect(codes({ sourceNodeId: 7 })).toEqual([['invalid-field', 'buff_instance.2301.runtimeName']]);
  });
});
