/*
 * Tests the validators of skill tables and skill builds, and the arithmetic of level values,
 * against the shipped COMBAT skills and small made-up records. Most table cases start from a few
 * shipped rows, replace single fields and compare the complete list of issues. An additional
 * fault, a missing one or a changed order therefore fails a case just as a wrong message does. The
 * expected messages are spelled out in full, so rewording one in the checks means changing it here
 * as well.
 */
import { describe, expect, it } from 'vitest';
import { COMBAT } from '../../testSkirmish';
import type { CombatSkillConfig } from './combatConfig';
import {
  resolveSkillLevelParameters,
  resolveSkillParameterValue,
  SkillConfigValidationError,
  validateSkillBuild,
  validateSkillConfigTable,
} from './skillTable';

type Table = Record<string, unknown>;
/**
 * The three parts of an issue that the cases compare, in the order that issuesOf returns them.
 */
type Found = [code: string, path: string, message: string];

/** A tree of three nodes, another root, a passive and an arcane. */
const NODES = [10100, 10110, 10111, 10200, 20100, 101];
/**
 * Changes are keyed by node id and replace whole fields, without merging nested ones. An id
 * outside NODES brings in the shipped row of that id, which is how some cases add 10120. The set
 * keeps an id that is in both lists from appearing twice, and the clone keeps nested lists apart
 * from those in COMBAT.
 */
const table = (changes: Record<string, object> = {}): Table =>
  Object.fromEntries(
    [...new Set([...NODES.map(String), ...Object.keys(changes)])].map((key) => [
      key,
      { ...structuredClone(COMBAT.skills[Number(key)]), ...changes[key] },
    ]),
  );
const issuesOf = (value: unknown, options = {}): Found[] =>
  validateSkillConfigTable(value, options).issues.map(({ code, path, message }) => [code, path, message]);

describe('the contract of the skill table', () => {
  it('is met by the shipped skills', () => {
    // Comparing the whole result also proves that valid is true exactly where the list of issues
    // is empty.
    expect(validateSkillConfigTable(COMBAT.skills, { expectedNodeCount: 72, expectedHeroId: 1 })).toEqual({
      valid: true,
      issues: [],
    });
  });

  // A sound parameter, which the cases spoil in one field at a time so that a single fault is
  // expected.
  const parameter = { key: 'a', base: 1, perLevel: 0, unit: 'count' };
  const operation = { stage: 'build-cast', type: 'modify-cast', args: {} };
  // A record that contains itself through a list. Used as args, it shows that a circle back to the
  // args record is found and reported, not followed without end.
  const own: Record<string, unknown> = {};
  own.self = [own];
  const NOT_DATA = '必须是确定性的JSON值，数值须为安全整数';

  // Each case gives a field, its new value, then the expected code, path and message. The path is
  // relative to the row and empty when the fault concerns the row as a whole, as with branchId.
  // The last cases hold values that pass the field checks, such as a cooldown of 0 or a parent of
  // 5, and are refused only by the rules for the node's type.
  it.each<[field: string, value: unknown, ...Found]>([
    ['stage', 1, 'unknown-field', 'stage', '不属于 Skill 配置契约'],
    ['name', ' ', 'invalid-field', 'name', '必须是非空名称'],
    ['spineAnimation', null, 'invalid-field', 'spineAnimation', '必须是字符串，未指定时使用空字符串'],
    ['skillSound', 1, 'invalid-field', 'skillSound', '必须是字符串，未指定时使用空字符串'],
    ['description', 1, 'invalid-field', 'description', '必须是字符串'],
    ['exclusiveGroup', 'Group', 'invalid-field', 'exclusiveGroup', '必须是稳定的互斥组标识'],
    ['maxLevel', 0, 'invalid-field', 'maxLevel', '必须是正安全整数'],
    ['parameters', {}, 'invalid-field', 'parameters', '必须是等级参数数组'],
    ['parameters', [1], 'invalid-field', 'parameters[0]', '必须是等级参数对象'],
    [
      'parameters',
      [{ ...parameter, key: 'a-b' }],
      'invalid-field',
      'parameters[0].key',
      '必须是稳定的字母数字参数键',
    ],
    ['parameters', [parameter, parameter], 'duplicate-parameter', 'parameters[1].key', '参数 a 重复'],
    [
      'parameters',
      [{ ...parameter, base: 1.5 }],
      'invalid-field',
      'parameters[0].base',
      '必须是已归一化的安全整数',
    ],
    [
      'parameters',
      [{ ...parameter, unit: 'metres' }],
      'invalid-field',
      'parameters[0].unit',
      '不是受支持的技能参数单位',
    ],
    ['executor', null, 'invalid-field', 'executor', '必须是执行器配置对象'],
    [
      'executor',
      { key: 'Melee', args: {} },
      'invalid-field',
      'executor.key',
      '必须是稳定的 kebab-case 执行器键',
    ],
    ['executor', { key: 'melee', args: [] }, 'invalid-field', 'executor.args', '必须是参数对象'],
    ['executor', { key: 'melee', args: { ' ': 1 } }, 'invalid-field', 'executor.args. ', '参数键不能为空'],
    ['executor', { key: 'melee', args: { x: [{ y: 1.5 }] } }, 'invalid-field', 'executor.args.x', NOT_DATA],
    ['executor', { key: 'melee', args: own }, 'invalid-field', 'executor.args.self', NOT_DATA],
    ['operations', 1, 'invalid-field', 'operations', '必须是操作数组'],
    ['operations', [null], 'invalid-field', 'operations[0]', '必须是操作对象'],
    [
      'operations',
      [{ ...operation, stage: 'later' }],
      'invalid-field',
      'operations[0].stage',
      '不是受支持的执行阶段',
    ],
    [
      'operations',
      [{ ...operation, type: 'a--b' }],
      'invalid-field',
      'operations[0].type',
      '必须是稳定的 kebab-case 操作类型',
    ],
    [
      'operations',
      [{ ...operation, stage: 'passive-lifecycle' }],
      'invalid-field',
      'operations[0].stage',
      '独立被动只能使用passive-lifecycle阶段，主动与分支不能使用该阶段',
    ],
    ['cooldownMs', 0, 'invalid-field', 'cooldownMs', '主动根技能冷却必须大于0'],
    ['branchId', 'a', 'invalid-branch', '', '主动根节点不能声明branchId'],
    ['parentSkillId', 5, 'invalid-root', 'parentSkillId', '主动根的parentSkillId必须为0'],
  ])('finds fault with an active skill whose %s is %j', (field, value, code, path, message) => {
    // Node 10200 is changed because no other node of this small table hangs on it, so the fault
    // does not spread to further rows. An empty path adds no trailing dot.
    expect(issuesOf(table({ 10200: { [field]: value } }))).toEqual([
      [code, `combat_skill.10200${path && `.${path}`}`, message],
    ]);
  });

  // The same object occurs twice without enclosing itself. A check that remembered every object
  // seen, instead of only the enclosing ones, would wrongly take this for a circle.
  it('accepts the same record at two places and lists of records', () => {
    const shared = { x: 1 };
    const executor = { key: 'melee', args: { a: shared, b: [shared, null] } };
    expect(issuesOf(table({ 10200: { executor } }))).toEqual([]);
  });

  // Each case changes one or more rows and lists the faults in the order they are reported. In the
  // case of the missing tree, 10110 and 10111 move to root 999 together: 10111 still agrees with
  // its prerequisite and gets one fault, while 10110 still leans on 10100 and gets three. In the
  // circle, 10110 becomes a branch-upgrade, since a branch-root may lean on nothing but the active
  // root and would add another fault. The circle is told once, not once for each member.
  it.each<[what: string, changes: Record<string, object>, found: Found[]]>([
    [
      'a passive with a cooldown',
      { 20100: { cooldownMs: 1000 } },
      [['invalid-field', 'combat_skill.20100.cooldownMs', '独立被动冷却必须为0']],
    ],
    [
      'an arcane of nine levels',
      { 101: { maxLevel: 9 } },
      [['invalid-root', 'combat_skill.101', '奥术必须是无前置独立根、无互斥组、正冷却且最高10级']],
    ],
    [
      'an upgrade that leans on the root',
      { 10111: { parentSkillId: 10100, prerequisiteIds: [10100] } },
      [['invalid-branch', 'combat_skill.10111.prerequisiteIds', '分支强化节点必须依赖同分支的前置节点']],
    ],
    [
      'an upgrade of another branch',
      { 10111: { branchId: '10100.10120' } },
      [
        ['invalid-branch', 'combat_skill.10111.prerequisiteIds', '分支强化节点必须依赖同分支的前置节点'],
        ['invalid-branch', 'combat_skill.10111.prerequisiteIds', '强化节点不能依赖其他分支 10110'],
      ],
    ],
    [
      'a second root of a branch',
      { 10120: { branchId: '10100.10110' } },
      [['invalid-branch', 'combat_skill.10120.branchId', '同一分支已有根节点 10110']],
    ],
    [
      'branches that exclude each other in different groups',
      { 10120: { exclusiveGroup: 'other' } },
      [
        [
          'invalid-exclusive-group',
          'combat_skill.10100',
          '同一主动技能的所有分支必须共用一个互斥组，实际为 character-1:10100, other',
        ],
      ],
    ],
    [
      'a root in a group of its own',
      { 10100: { exclusiveGroup: 'own' } },
      [['invalid-exclusive-group', 'combat_skill.10100.exclusiveGroup', '主动根节点互斥组 own 与分支不一致']],
    ],
    [
      'a node of a tree that is not there',
      { 10110: { rootSkillId: 999 }, 10111: { rootSkillId: 999 } },
      [
        ['missing-root', 'combat_skill.10110.rootSkillId', '主动根节点 999 不存在'],
        ['invalid-branch', 'combat_skill.10110.prerequisiteIds', '分支根节点必须且只能依赖主动根节点'],
        [
          'cross-root-prerequisite',
          'combat_skill.10110.prerequisiteIds',
          '前置节点 10100 跨越角色或主动技能树',
        ],
        ['missing-root', 'combat_skill.10111.rootSkillId', '主动根节点 999 不存在'],
      ],
    ],
    [
      'prerequisites that go round in a circle',
      { 10110: { parentSkillId: 10111, prerequisiteIds: [10111], nodeType: 'branch-upgrade' } },
      [
        [
          'prerequisite-cycle',
          'combat_skill.10110.prerequisiteIds',
          '前置关系形成环：10110 -> 10111 -> 10110',
        ],
      ],
    ],
  ])('finds %s', (_what, changes, found) => {
    expect(issuesOf(table(changes))).toEqual(found);
  });

  // Key 10101 holds a copy of row 10100, so its id disagrees with the key and is already taken. No
  // tree faults follow, because the second row stays out of the index.
  it('keeps the first of two rows with one id', () => {
    expect(issuesOf({ ...table(), 10101: structuredClone(COMBAT.skills[10100]) })).toEqual([
      ['table-key-mismatch', 'combat_skill.10101.id', '顶层键应为 10100'],
      ['duplicate-id', 'combat_skill.10101.id', 'ID 10100 重复'],
    ]);
  });

  it('compares the table with what is expected of it', () => {
    // An array is refused as a whole, before any row is read.
    expect(issuesOf([])).toEqual([['invalid-table', 'combat_skill', '顶层必须是以ID为键的对象映射']]);
    // A row that is no record gives a single fault and its fields are skipped.
    expect(issuesOf({ 5: null })).toEqual([['invalid-row', 'combat_skill.5', '行必须是对象']]);
    // The table has the six rows of NODES, one of them passive. The three options show a wrong
    // total, an expected count that is itself invalid, and a wrong count of one node type.
    const options = { expectedNodeCount: 7, expectedActiveRootCount: -1, expectedPassiveNodeCount: 2 };
    expect(issuesOf(table(), options)).toEqual([
      ['invalid-node-count', 'combat_skill', '期望 7 个节点，实际 6 个'],
      ['invalid-field', 'options.expectedActiveRootCount', '必须是非负安全整数'],
      ['invalid-node-count', 'combat_skill', '期望 2 个独立被动节点，实际 1 个'],
    ]);
  });

  it('tells all faults in one error, a line each', () => {
    const { issues } = validateSkillConfigTable(table({ 10200: { name: '', maxLevel: 0 } }));
    expect(new SkillConfigValidationError(issues)).toMatchObject({
      name: 'SkillConfigValidationError',
      message: 'combat_skill.10200.name: 必须是非空名称\ncombat_skill.10200.maxLevel: 必须是正安全整数',
    });
  });
});

describe('learning skills', () => {
  // Paths follow the form of the build: skill_build[0] for a list and skill_build.10100 for a map.
  // The key 010100 is refused although it converts to 10100, because it is not the plain spelling
  // of that number. In the last case level 0 counts as not learned, so 10110 lacks its
  // prerequisite.
  it.each<[build: unknown, ...Found]>([
    [7, 'invalid-field', 'skill_build', '必须是节点等级映射或分配数组'],
    [[{ nodeId: 0, level: 1 }], 'invalid-field', 'skill_build[0].nodeId', '必须是正安全整数'],
    [
      [
        { nodeId: 10100, level: 1 },
        { nodeId: 10100, level: 1 },
      ],
      'duplicate-allocation',
      'skill_build[1]',
      '节点 10100 重复分配',
    ],
    [[{ nodeId: 10100, level: -1 }], 'invalid-level', 'skill_build[0].level', '必须是非负安全整数'],
    [{ '010100': 1 }, 'invalid-field', 'skill_build.010100', '键必须是正整数节点ID'],
    [{ 10100: 1.5 }, 'invalid-level', 'skill_build.10100', '等级必须是非负安全整数'],
    [{ 999: 1 }, 'unknown-node', 'skill_build.999', '技能节点 999 不存在'],
    [{ 10100: 6 }, 'invalid-level', 'skill_build.10100', '等级 6 超过上限 5'],
    [{ 10100: 0, 10110: 1 }, 'unmet-prerequisite', 'skill_build.10110', '尚未解锁前置节点 10100'],
  ])('refuses %j', (build, code, path, message) => {
    // The cast lets malformed builds past the type, which would refuse some of them at compile
    // time.
    const { issues } = validateSkillBuild(COMBAT.skills, build as never);
    expect(issues).toEqual([{ code, path, message }]);
  });

  it('looks only at what is learned', () => {
    // Node 999 does not exist, yet at level 0 it is passed over without a fault.
    expect(validateSkillBuild(COMBAT.skills, { 10100: 1, 10110: 1, 999: 0 }).valid).toBe(true);
    expect(validateSkillBuild(COMBAT.skills, { 10100: 1 }, { heroId: 2 }).issues[0]!.message).toBe(
      '节点不属于角色 2',
    );
  });
});

describe('level values', () => {
  // Holds only the fields that the resolver reads, hence the cast through unknown.
  const skill = {
    id: 5,
    maxLevel: 5,
    parameters: [{ key: 'hits', base: 60, perLevel: 5, unit: 'count' }],
  } as unknown as CombatSkillConfig;

  // Level 5 gives 60 + 5 * 4 = 80. Level 6 is beyond the maximum of 5, but one extra level lifts
  // the cap to 6 and gives 60 + 5 * 5 = 85. Extra levels of -5 bring the cap down to 0, which
  // leaves no valid level.
  it('lie on a line, which levels from equipment continue', () => {
    expect([1, 5].map((level) => resolveSkillLevelParameters(skill, level).values.hits)).toEqual([60, 80]);
    expect(resolveSkillLevelParameters(skill, 6, 1).values.hits).toBe(85);
    for (const [level, extra, cap] of [
      [6, 0, 5],
      [0, 0, 5],
      [1, -5, 0],
    ] as const)
      expect(() => resolveSkillLevelParameters(skill, level, extra)).toThrow(
        new RangeError(`skill 5 level must be between 1 and ${cap}`),
      );
  });

  it('are exact or refused', () => {
    // At level 4 the growth is 3 * 2^52, beyond the safe integers, yet adding the base gives 2^52
    // + 1, which is safe. At level 6 the sum is 3 * 2^52 + 1, which is not.
    const huge = { key: 'hits', base: -(2 ** 53 - 1), perLevel: 2 ** 52, unit: 'count' } as const;
    expect(resolveSkillParameterValue(huge, 4)).toBe(2 ** 52 + 1);
    expect(() => resolveSkillParameterValue(huge, 6)).toThrow(
      'resolved parameter hits is not a safe integer',
    );
  });
});
