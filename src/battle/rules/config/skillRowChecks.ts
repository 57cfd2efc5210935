/*
 * Checks the fields of one raw skill row and passes each fault to a callback, so one run can tell
 * several faults. checkSkillRow is the way in: it tests the plain fields itself and hands nested
 * lists and records to helpers, which build paths such as operations[0].stage. No check here
 * compares one row with another. The exported lists of node types, units and stages are the values
 * these checks accept, while the issue codes also cover faults of whole tables and of skill
 * builds.
 */
import { isFilledText, isNonNegativeInteger, isPositiveInteger, isRecord } from '../../../base/checks';
import type {
  CombatSkillConfig,
  SkillLevelParameter,
  SkillNodeType,
  SkillOperationConfig,
  SkillOperationStage,
} from './combatConfig';
import { isDeterministicValue } from './configData';
import { isKebabCase } from './configIssues';
import type { SkillParameterUnit } from './skillTypes';

export type SkillConfigIssueCode =
  | 'invalid-table'
  | 'invalid-node-count'
  | 'invalid-row'
  | 'invalid-field'
  | 'unknown-field'
  | 'table-key-mismatch'
  | 'duplicate-id'
  | 'duplicate-prerequisite'
  | 'duplicate-parameter'
  | 'missing-root'
  | 'invalid-root'
  | 'invalid-branch'
  | 'invalid-exclusive-group'
  | 'missing-prerequisite'
  | 'cross-root-prerequisite'
  | 'prerequisite-cycle'
  | 'duplicate-allocation'
  | 'invalid-level'
  | 'unknown-node'
  | 'unmet-prerequisite';

export const SKILL_NODE_TYPES: readonly SkillNodeType[] = [
  'active',
  'branch-root',
  'branch-upgrade',
  'passive',
  'arcane',
];

export const SKILL_PARAMETER_UNITS: readonly SkillParameterUnit[] = [
  'basis-points',
  'milliseconds',
  'world-units',
  'world-units-per-second',
  'world-units-per-second-squared',
  'count',
];

export const SKILL_OPERATION_STAGES: readonly SkillOperationStage[] = [
  'passive-lifecycle',
  'build-cast',
  'before-damage',
  'deal-damage',
  'after-damage',
  'after-kill',
];

/**
 * The type argument refuses a name that CombatSkillConfig lacks, but does not notice one that is
 * left out. A new field of that type must be added here too, or a row that carries it gets an
 * unknown-field fault.
 */
const ROW_FIELDS: ReadonlySet<string> = new Set<keyof CombatSkillConfig>([
  'id',
  'parentSkillId',
  'name',
  'description',
  'spineAnimation',
  'skillIcon',
  'skillSound',
  'heroId',
  'rootSkillId',
  'nodeType',
  'branchId',
  'exclusiveGroup',
  'prerequisiteIds',
  'maxLevel',
  'cooldownMs',
  'parameters',
  'executor',
  'operations',
]);
const PARAMETER_FIELDS: ReadonlySet<string> = new Set<keyof SkillLevelParameter>([
  'key',
  'base',
  'perLevel',
  'unit',
]);
const EXECUTOR_FIELDS: ReadonlySet<string> = new Set(['key', 'args']);
const OPERATION_FIELDS: ReadonlySet<string> = new Set<keyof SkillOperationConfig>(['stage', 'type', 'args']);

/**
 * Starts with a letter and allows no separators: hits passes, a-b does not.
 */
const PARAMETER_KEY = /^[A-Za-z][A-Za-z0-9]*$/;
/**
 * Runs of lower-case letters and digits joined by single separators: 10100.10110 and
 * character-1:10100 pass, Group and a--b do not.
 */
const STABLE_IDENTIFIER = /^[a-z0-9]+(?:[.:-][a-z0-9]+)*$/;

/**
 * The patterns lack the g flag, so test keeps no position between calls and the shared expressions
 * can be reused freely.
 */
const matches = (pattern: RegExp, value: unknown): value is string =>
  typeof value === 'string' && pattern.test(value);

/** Reports a fault of one field of the row. */
type Report = (field: string, message: string, code?: SkillConfigIssueCode) => void;
type Row = Record<string, unknown>;

/** The fields of one row, each on its own. */
export function checkSkillRow(tableKey: string, row: Row, report: Report): void {
  // The empty prefix leaves the bare field name as the path; nested records pass a prefix that
  // ends in a dot.
  checkFields(row, ROW_FIELDS, '', report);
  // The key is compared only with a valid id, so a bad id gives one fault here instead of two. Id
  // 10100 under the key 10101 is a mismatch.
  if (!isPositiveInteger(row.id)) report('id', '必须是正安全整数');
  else if (tableKey !== String(row.id)) report('id', `顶层键应为 ${row.id}`, 'table-key-mismatch');
  if (!isFilledText(row.name)) report('name', '必须是非空名称');
  if (!isNonNegativeInteger(row.parentSkillId))
    report('parentSkillId', '必须是非负安全整数；主动根和独立被动填0');
  // An empty string passes, but null or an absent field does not.
  for (const field of ['spineAnimation', 'skillIcon', 'skillSound'])
    if (typeof row[field] !== 'string') report(field, '必须是字符串，未指定时使用空字符串');
  if (row.description !== undefined && typeof row.description !== 'string')
    report('description', '必须是字符串');
  for (const field of ['heroId', 'rootSkillId'])
    if (!isPositiveInteger(row[field])) report(field, '必须是正安全整数');
  // The cast only satisfies the signature of includes; a value of another type is simply not
  // found.
  if (!SKILL_NODE_TYPES.includes(row.nodeType as SkillNodeType))
    report('nodeType', '不是受支持的技能节点类型');
  // Only undefined counts as left out. Null goes on to the pattern test and fails it.
  if (row.branchId !== undefined && !matches(STABLE_IDENTIFIER, row.branchId))
    report('branchId', '必须是稳定的分支标识');
  if (row.exclusiveGroup !== undefined && !matches(STABLE_IDENTIFIER, row.exclusiveGroup))
    report('exclusiveGroup', '必须是稳定的互斥组标识');
  checkPrerequisites(row.prerequisiteIds, report);
  if (!isPositiveInteger(row.maxLevel)) report('maxLevel', '必须是正安全整数');
  if (!isNonNegativeInteger(row.cooldownMs)) report('cooldownMs', '必须是非负安全整数毫秒');
  checkParameters(row.parameters, report);
  checkExecutor(row.executor, report);
  checkOperations(row.operations, report);
}

function checkFields(record: Row, known: ReadonlySet<string>, prefix: string, report: Report): void {
  for (const field of Object.keys(record))
    if (!known.has(field)) report(`${prefix}${field}`, '不属于 Skill 配置契约', 'unknown-field');
}

function checkPrerequisites(ids: unknown, report: Report): void {
  if (!Array.isArray(ids)) {
    report('prerequisiteIds', '必须是前置节点ID数组');
    return;
  }
  // Iterating with entries also visits holes, as undefined, so a sparse list is reported at the
  // missing position.
  for (const [index, id] of ids.entries()) {
    const path = `prerequisiteIds[${index}]`;
    // The first place of an id is never reported, only its repeats: in [10100, 10110, 10100] the
    // fault is at index 2, where indexOf gives 0.
    if (!isPositiveInteger(id)) report(path, '必须是正安全整数');
    else if (ids.indexOf(id) < index) report(path, `前置节点 ${id} 重复`, 'duplicate-prerequisite');
  }
}

function checkParameters(parameters: unknown, report: Report): void {
  if (!Array.isArray(parameters)) {
    report('parameters', '必须是等级参数数组');
    return;
  }
  // Holds only well-formed keys, so two equal malformed keys give two format faults and no
  // duplicate fault.
  const keys = new Set<string>();
  for (const [index, parameter] of parameters.entries()) {
    const path = `parameters[${index}]`;
    if (!isRecord(parameter)) {
      report(path, '必须是等级参数对象');
      continue;
    }
    checkFields(parameter, PARAMETER_FIELDS, `${path}.`, report);
    const { key } = parameter;
    if (!matches(PARAMETER_KEY, key)) report(`${path}.key`, '必须是稳定的字母数字参数键');
    else if (keys.has(key)) report(`${path}.key`, `参数 ${key} 重复`, 'duplicate-parameter');
    else keys.add(key);
    // Zero and negative numbers pass; fractions such as 1.5 and numbers written as strings do not.
    for (const field of ['base', 'perLevel'])
      if (!Number.isSafeInteger(parameter[field])) report(`${path}.${field}`, '必须是已归一化的安全整数');
    if (!SKILL_PARAMETER_UNITS.includes(parameter.unit as SkillParameterUnit))
      report(`${path}.unit`, '不是受支持的技能参数单位');
  }
}

function checkExecutor(executor: unknown, report: Report): void {
  if (!isRecord(executor)) {
    report('executor', '必须是执行器配置对象');
    return;
  }
  checkFields(executor, EXECUTOR_FIELDS, 'executor.', report);
  if (!isKebabCase(executor.key)) report('executor.key', '必须是稳定的 kebab-case 执行器键');
  checkArgs(executor.args, 'executor.args', report);
}

function checkOperations(operations: unknown, report: Report): void {
  if (!Array.isArray(operations)) {
    report('operations', '必须是操作数组');
    return;
  }
  for (const [index, operation] of operations.entries()) {
    const path = `operations[${index}]`;
    if (!isRecord(operation)) {
      report(path, '必须是操作对象');
      continue;
    }
    checkFields(operation, OPERATION_FIELDS, `${path}.`, report);
    if (!SKILL_OPERATION_STAGES.includes(operation.stage as SkillOperationStage))
      report(`${path}.stage`, '不是受支持的执行阶段');
    if (!isKebabCase(operation.type)) report(`${path}.type`, '必须是稳定的 kebab-case 操作类型');
    checkArgs(operation.args, `${path}.args`, report);
  }
}

/**
 * Serves executors and operations alike, with path telling them apart. An empty record passes, a
 * list does not.
 */
function checkArgs(args: unknown, path: string, report: Report): void {
  if (!isRecord(args)) {
    report(path, '必须是参数对象');
    return;
  }
  for (const [key, value] of Object.entries(args)) {
    if (!isFilledText(key)) report(`${path}.${key}`, '参数键不能为空');
    // The enclosing args goes along so that a value leading back to it is refused as a circle. The
    // path stops at the top key: the fraction in { x: [{ y: 1.5 }] } is reported at x, not at y.
    if (!isDeterministicValue(value, [args]))
      report(`${path}.${key}`, '必须是确定性的JSON值，数值须为安全整数');
  }
}
