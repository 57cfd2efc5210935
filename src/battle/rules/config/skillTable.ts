/*
 * Validates whole skill tables and the builds that players choose from them, and computes a node's
 * parameter values at a level. The validate functions gather all faults into a result, the assert
 * functions throw those faults as one error, and parseSkillConfigTable returns the table it was
 * given if there are none. A table goes through the row checks first, which fill an index by id,
 * and then through the tree checks, which need that index. The resolve functions validate no
 * table; they guard their own arguments and throw at the first fault.
 */
import { isNonNegativeInteger, isPositiveInteger, isRecord } from '../../../base/checks';
import type { ById, CombatSkillConfig, SkillLevelParameter } from './combatConfig';
import {
  type ConfigIssue,
  type ConfigValidation,
  ConfigValidationError,
  collectIssues,
  entriesById,
  type ReportIssue,
} from './configIssues';
import { checkSkillRow, type SkillConfigIssueCode } from './skillRowChecks';
import { checkSkillTrees, type IndexedSkillRow } from './skillTreeChecks';

export const CHARACTER_ONE_SKILL_NODE_COUNT = 71;
export const CHARACTER_ONE_ACTIVE_ROOT_COUNT = 8;
export const CHARACTER_ONE_PASSIVE_NODE_COUNT = 15;

export type SkillConfigIssue = ConfigIssue<SkillConfigIssueCode>;
export type SkillConfigValidationResult = ConfigValidation<SkillConfigIssueCode>;

/**
 * Set as a class field, the name is in place on each instance once the base constructor has
 * returned.
 */
export class SkillConfigValidationError extends ConfigValidationError<SkillConfigIssueCode> {
  override readonly name = 'SkillConfigValidationError';
}

/**
 * An option that is left out is not checked at all.
 */
export interface SkillTableValidationOptions {
  readonly expectedNodeCount?: number;
  readonly expectedActiveRootCount?: number;
  readonly expectedPassiveNodeCount?: number;
  readonly expectedHeroId?: number;
}

/** Every fault of an assembled skill table. */
export function validateSkillConfigTable(
  table: unknown,
  options: SkillTableValidationOptions = {},
): SkillConfigValidationResult {
  return collectIssues((report) => {
    if (!isRecord(table)) {
      report('invalid-table', 'combat_skill', '顶层必须是以ID为键的对象映射');
      return;
    }
    // The count comes as a function, so it is worked out only when the option is given and valid.
    const expectCount = (option: keyof SkillTableValidationOptions, nodes: string, actual: () => number) => {
      const expected = options[option];
      if (expected === undefined) return;
      if (!isNonNegativeInteger(expected)) report('invalid-field', `options.${option}`, '必须是非负安全整数');
      else if (expected !== actual())
        report('invalid-node-count', 'combat_skill', `期望 ${expected} 个${nodes}，实际 ${actual()} 个`);
    };
    const entries = entriesById(table);
    // Counts every entry, even one that is no record. The counts by node type further down see
    // only indexed rows, so { 5: null } counts as one node here and as none there.
    expectCount('expectedNodeCount', '节点', () => entries.length);

    // Holds the first row of each valid id. A Map keyed by unknown allows lookups with values from
    // rows that have not been proved to be numbers.
    const index = new Map<unknown, IndexedSkillRow>();
    for (const [key, row] of entries) {
      const path = `combat_skill.${key}`;
      if (!isRecord(row)) {
        report('invalid-row', path, '行必须是对象');
        continue;
      }
      // Row checks know only field names; this adds the row's path, and invalid-field where they
      // give no code.
      checkSkillRow(key, row, (field, message, code = 'invalid-field') =>
        report(code, `${path}.${field}`, message),
      );
      // A row with other faults still enters the index, so the cast promises no more than a valid
      // id. Leaving such rows out would make nodes that refer to them look orphaned.
      if (isPositiveInteger(row.id)) {
        if (index.has(row.id)) report('duplicate-id', `${path}.id`, `ID ${row.id} 重复`);
        else index.set(row.id, row as unknown as IndexedSkillRow);
      }
      if (options.expectedHeroId !== undefined && row.heroId !== options.expectedHeroId)
        report('invalid-field', `${path}.heroId`, `期望角色 ${options.expectedHeroId}`);
    }

    const countOf = (nodeType: string) => () =>
      [...index.values()].filter((row) => row.nodeType === nodeType).length;
    expectCount('expectedActiveRootCount', '主动根节点', countOf('active'));
    expectCount('expectedPassiveNodeCount', '独立被动节点', countOf('passive'));
    // Runs after the loop because a node may refer to a row that comes later in the table.
    checkSkillTrees(index, report);
  });
}

export function assertSkillConfigTable(table: unknown, options: SkillTableValidationOptions = {}): void {
  const { issues } = validateSkillConfigTable(table, options);
  if (issues.length > 0) throw new SkillConfigValidationError(issues);
}

/** The table itself, once it has proved sound. */
export function parseSkillConfigTable<T>(table: T, options: SkillTableValidationOptions = {}): T {
  // Returns the same object, not a copy, so changes made to it afterwards are not covered by this
  // check.
  assertSkillConfigTable(table, options);
  return table;
}

export const validateCharacterOneSkillConfigTable = (
  table: unknown,
  heroId: number,
): SkillConfigValidationResult =>
  validateSkillConfigTable(table, {
    expectedNodeCount: CHARACTER_ONE_SKILL_NODE_COUNT,
    expectedActiveRootCount: CHARACTER_ONE_ACTIVE_ROOT_COUNT,
    expectedPassiveNodeCount: CHARACTER_ONE_PASSIVE_NODE_COUNT,
    expectedHeroId: heroId,
  });

export interface SkillBuildAllocation {
  readonly nodeId: number;
  readonly level: number;
}
type SkillBuild = Readonly<Record<string, number>> | readonly SkillBuildAllocation[];

/** Which nodes may be learned together at which levels. Nodes at level 0 count as not learned. */
export function validateSkillBuild(
  configs: ById<CombatSkillConfig>,
  build: SkillBuild,
  options: { readonly heroId?: number } = {},
): SkillConfigValidationResult {
  return collectIssues((report) => {
    // Malformed allocations are reported while reading and left out of the map, so they count as
    // not learned. With { 10100: 1.5, 10110: 1 } the first gives invalid-level and the second then
    // gives unmet-prerequisite.
    const levels = readAllocations(build, report);
    for (const [nodeId, level] of levels) {
      // Comes before the lookup, so an unknown node at level 0 is no fault.
      if (level === 0) continue;
      const path = `skill_build.${nodeId}`;
      const node = configs[nodeId];
      if (!node) {
        report('unknown-node', path, `技能节点 ${nodeId} 不存在`);
        continue;
      }
      if (options.heroId !== undefined && node.heroId !== options.heroId)
        report('invalid-field', path, `节点不属于角色 ${options.heroId}`);
      if (level > node.maxLevel) report('invalid-level', path, `等级 ${level} 超过上限 ${node.maxLevel}`);
      // Both a missing prerequisite and one at level 0 are falsy here; any level from 1 upwards is
      // enough, whatever the level of the node itself.
      for (const prerequisite of node.prerequisiteIds)
        if (!levels.get(prerequisite)) report('unmet-prerequisite', path, `尚未解锁前置节点 ${prerequisite}`);
    }
  });
}

export function assertSkillBuild(
  configs: ById<CombatSkillConfig>,
  build: SkillBuild,
  options: { readonly heroId?: number } = {},
): void {
  const { issues } = validateSkillBuild(configs, build, options);
  if (issues.length > 0) throw new SkillConfigValidationError(issues);
}

function readAllocations(build: unknown, report: ReportIssue<SkillConfigIssueCode>): Map<number, number> {
  const levels = new Map<number, number>();
  if (Array.isArray(build)) {
    for (const [index, allocation] of build.entries()) {
      const path = `skill_build[${index}]`;
      // An entry that is no record becomes an empty one, so its fault appears at nodeId.
      const { nodeId, level } = isRecord(allocation) ? allocation : {};
      if (!isPositiveInteger(nodeId)) report('invalid-field', `${path}.nodeId`, '必须是正安全整数');
      else if (levels.has(nodeId)) report('duplicate-allocation', path, `节点 ${nodeId} 重复分配`);
      else if (!isNonNegativeInteger(level)) report('invalid-level', `${path}.level`, '必须是非负安全整数');
      else levels.set(nodeId, level);
    }
  } else if (isRecord(build)) {
    for (const [key, level] of entriesById(build)) {
      const nodeId = Number(key);
      const path = `skill_build.${key}`;
      // Number accepts several spellings of one id. Converting back and comparing leaves only the
      // plain one: 010100 and 1e3 are refused.
      if (!isPositiveInteger(nodeId) || String(nodeId) !== key)
        report('invalid-field', path, '键必须是正整数节点ID');
      else if (!isNonNegativeInteger(level)) report('invalid-level', path, '等级必须是非负安全整数');
      else levels.set(nodeId, level);
    }
  } else report('invalid-field', 'skill_build', '必须是节点等级映射或分配数组');
  return levels;
}

/** A node's level values. */
export interface SkillLevelValues {
  readonly nodeId: number;
  /**
   * May exceed the node's maxLevel when extra levels were allowed.
   */
  readonly level: number;
  readonly values: Readonly<Record<string, number>>;
}

export function resolveSkillParameterValue(parameter: SkillLevelParameter, level: number): number {
  if (!isPositiveInteger(level)) throw new RangeError('skill level must be a positive safe integer');
  // Level 1 gives the bare base, hence level - 1. A base of 60 and 5 per level make 80 at level 5.
  const growth = parameter.perLevel * (level - 1);
  // A growth beyond exact numbers may still come back into their range.
  const value = Number.isSafeInteger(growth)
    ? parameter.base + growth
    : Number(BigInt(parameter.base) + BigInt(parameter.perLevel) * BigInt(level - 1));
  // Needed after both ways of adding, since a safe base and a safe growth can still have an unsafe
  // sum. A large BigInt rounded by Number also ends up outside the range and is refused.
  if (!Number.isSafeInteger(value))
    throw new RangeError(`resolved parameter ${parameter.key} is not a safe integer`);
  return value;
}

/** Levels that equipment adds continue the same line beyond the node's maximum. */
export function resolveSkillLevelParameters(
  config: CombatSkillConfig,
  level: number,
  extraLevels = 0,
): SkillLevelValues {
  // Worked out before the tests so that the error can name it. With a maxLevel of 5 and one extra
  // level, 6 is allowed and 7 is refused.
  const cap = config.maxLevel + extraLevels;
  if (
    !isNonNegativeInteger(extraLevels) ||
    !isPositiveInteger(cap) ||
    !isPositiveInteger(level) ||
    level > cap
  )
    throw new RangeError(`skill ${config.id} level must be between 1 and ${cap}`);
  const values: Record<string, number> = {};
  for (const parameter of config.parameters) {
    // Own keys only: an in test would also find inherited names such as constructor and call their
    // first use a duplicate.
    if (Object.hasOwn(values, parameter.key))
      throw new Error(`skill ${config.id} contains duplicate parameter ${parameter.key}`);
    values[parameter.key] = resolveSkillParameterValue(parameter, level);
  }
  // Freezing is shallow, so the values need a freeze of their own.
  return Object.freeze({ nodeId: config.id, level, values: Object.freeze(values) });
}
