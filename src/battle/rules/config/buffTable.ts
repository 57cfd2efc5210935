/*
 * Checks a buff table that arrives as unknown data and collects its faults as issues with code,
 * path and message, instead of stopping at the first. Each row passes through checks of identity,
 * types, attributes, tags, parameter contract and behaviour rules, and the parameter keys found in
 * the contract feed the checks that depend on them. The sets of ids and keys span the whole table,
 * so a duplicate is reported at the later row. Callers can take the issue list, have an error
 * thrown, or get the table back once it has passed.
 */
import { isFilledText, isNonNegativeInteger, isPositiveInteger, isRecord } from '../../../base/checks';
import { BattleBuffBehavior } from '../../sim/vocabulary';
import { isSlowableModifier } from '../buffs/buffRegistry';
import { assertBuffTypeMatchesBehavior, BuffType, isBuffBenefitType } from './buffTypes';
import type {
  BuffAttributeModifier,
  BuffConflictPolicy,
  BuffParameterProvider,
  CombatBuffConfig,
} from './combatConfig';
import {
  type ConfigIssue,
  type ConfigValidation,
  ConfigValidationError,
  collectIssues,
  entriesById,
  isKebabCase,
} from './configIssues';
import { resolveMagicAttributeModifiers } from './magicAttributes';

/**
 * Taken from the vocabulary itself, so a behaviour added there is accepted here without an edit.
 */
export const BUFF_BEHAVIORS: readonly BattleBuffBehavior[] = Object.values(BattleBuffBehavior);

/**
 * Each policy obliges the row to declare a certain parameter, which checkConflictContract
 * enforces. A new policy needs a decision there too.
 */
export const BUFF_CONFLICT_POLICIES: readonly BuffConflictPolicy[] = [
  'ignore-same-runtime-name',
  'application-supplied',
  'replace-same-source',
];

export const BUFF_PARAMETER_PROVIDERS: readonly BuffParameterProvider[] = [
  'runtime-context',
  'skill-evaluator',
  'application-context',
];

/** Buffs that belong to a source and live as long as it does. */
const SOURCE_OWNED_BUFF_BEHAVIORS: readonly unknown[] = [
  BattleBuffBehavior.Attribute,
  BattleBuffBehavior.Weapon,
  BattleBuffBehavior.NegativeImmunity,
];

/**
 * The last three codes concern the parameters of an applied buff; none of the table checks below
 * reports them.
 */
type BuffConfigIssueCode =
  | 'invalid-table'
  | 'invalid-row'
  | 'invalid-field'
  | 'unknown-field'
  | 'table-key-mismatch'
  | 'duplicate-id'
  | 'duplicate-key'
  | 'duplicate-tag'
  | 'duplicate-parameter'
  | 'missing-runtime-name-contract'
  | 'missing-application-conflict-contract'
  | 'invalid-persistent-contract'
  | 'missing-runtime-parameter'
  | 'unexpected-runtime-parameter'
  | 'invalid-runtime-parameter';
export type BuffConfigIssue = ConfigIssue<BuffConfigIssueCode>;
export type BuffConfigValidation = ConfigValidation<BuffConfigIssueCode>;

export class BuffConfigValidationError extends ConfigValidationError<BuffConfigIssueCode> {
  override readonly name = 'BuffConfigValidationError';
}

export interface BuffTableValidationOptions {
  /**
   * Left out, the number of rows is not compared. Zero is a valid expectation and demands an empty
   * table.
   */
  readonly expectedRowCount?: number;
}

/**
 * The type argument makes the compiler reject a name that is no field of the config, but it does
 * not notice a missing one. A field added to CombatBuffConfig must be added here as well, or rows
 * that carry it are reported as unknown-field.
 */
const ROW_FIELDS: ReadonlySet<string> = new Set<keyof CombatBuffConfig>([
  'id',
  'key',
  'name',
  'buffType',
  'benefitType',
  'magicAttributeIds',
  'attributeModifiers',
  'buffIcon',
  'buffEffect',
  'executorKey',
  'behavior',
  'tags',
  'conflictPolicy',
  'parameterContract',
  'behaviorRules',
]);
const PARAMETER_FIELDS: ReadonlySet<string> = new Set(['key', 'type', 'providedBy', 'required']);

/**
 * The checks of a single row pass a field relative to that row, and the caller puts the row's path
 * in front.
 */
type Report = (code: BuffConfigIssueCode, field: string, message: string) => void;
type Row = Record<string, unknown>;

/** Every fault of an assembled buff table. */
export function validateBuffConfigTable(
  table: unknown,
  options: BuffTableValidationOptions = {},
): BuffConfigValidation {
  return collectIssues((report) => {
    if (!isRecord(table)) {
      report('invalid-table', 'combat_buff', '顶层必须是以 ID 为键的对象映射');
      return;
    }
    const entries = entriesById(table);
    const { expectedRowCount } = options;
    if (expectedRowCount !== undefined) {
      // A malformed expectation is reported in place of the comparison, and the rows are checked
      // all the same.
      if (!isNonNegativeInteger(expectedRowCount))
        report('invalid-field', 'options.expectedRowCount', '必须是非负安全整数');
      else if (expectedRowCount !== entries.length)
        report('invalid-table', 'combat_buff', `期望 ${expectedRowCount} 行，实际 ${entries.length} 行`);
    }
    const ids = new Set<number>();
    const keys = new Set<string>();
    for (const [tableKey, row] of entries) {
      const path = `combat_buff.${tableKey}`;
      if (!isRecord(row)) {
        report('invalid-row', path, '行必须是对象');
        continue;
      }
      // Turns tags[1] in row 1101 into combat_buff.1101.tags[1].
      const inRow: Report = (code, field, message) => report(code, `${path}.${field}`, message);
      checkIdentity(row, tableKey, ids, keys, inRow);
      checkTypes(row, inRow);
      checkAttributes(row, inRow);
      if (!BUFF_CONFLICT_POLICIES.includes(row.conflictPolicy as BuffConflictPolicy))
        inRow('invalid-field', 'conflictPolicy', '不是受支持的冲突策略');
      checkTags(row.tags, inRow);
      // Must run before the next two checks, which rely on the declared keys.
      const declared = checkParameterContract(row.parameterContract, inRow);
      checkConflictContract(row, declared, inRow);
      // The guard is needed as well as useful: checkOwnedContract looks up further parameters by
      // behaviour and would fail on one without an entry. A new source-owned behaviour therefore
      // belongs both in this list and in MORE_OWNED_PARAMETERS.
      if (SOURCE_OWNED_BUFF_BEHAVIORS.includes(row.behavior)) checkOwnedContract(row, declared, inRow);
      checkBehaviorRules(row.behaviorRules, inRow);
    }
  });
}

export function assertBuffConfigTable(table: unknown, options: BuffTableValidationOptions = {}): void {
  const { issues } = validateBuffConfigTable(table, options);
  // All issues travel in one error, so a broken table can be mended in one go.
  if (issues.length > 0) throw new BuffConfigValidationError(issues);
}

/** The table itself, once it has proved sound. */
export function parseBuffConfigTable<T>(table: T, options: BuffTableValidationOptions = {}): T {
  assertBuffConfigTable(table, options);
  // This is the same object, not a copy, and its static type is the caller's own; validation does
  // not narrow it.
  return table;
}

function checkIdentity(
  row: Row,
  tableKey: string,
  ids: Set<number>,
  keys: Set<string>,
  report: Report,
): void {
  // This finds surplus fields. A missing required field shows up in the check of its value, where
  // undefined fails.
  for (const field of Object.keys(row))
    if (!ROW_FIELDS.has(field)) report('unknown-field', field, '不属于 Buff 配置契约');

  if (!isPositiveInteger(row.id)) report('invalid-field', 'id', '必须是正安全整数');
  else {
    // Table keys are strings, so the id is converted before comparing. It is registered even after
    // a mismatch, so that a later row with the same id is still recognised as a duplicate.
    if (tableKey !== String(row.id)) report('table-key-mismatch', 'id', `顶层键应为 ${row.id}`);
    if (ids.has(row.id)) report('duplicate-id', 'id', `ID ${row.id} 重复`);
    ids.add(row.id);
  }

  // Only a well-formed key that is new enters the set; a malformed one is reported for its form
  // and never as a duplicate.
  if (!isKebabCase(row.key)) report('invalid-field', 'key', '必须是稳定的 kebab-case 标识');
  else if (keys.has(row.key)) report('duplicate-key', 'key', `键 ${row.key} 重复`);
  else keys.add(row.key);

  if (!isFilledText(row.name)) report('invalid-field', 'name', '必须是非空名称');
  if (!isKebabCase(row.executorKey))
    report('invalid-field', 'executorKey', '必须是稳定的 kebab-case 执行器键');
}

function checkTypes(row: Row, report: Report): void {
  if (!BUFF_BEHAVIORS.includes(row.behavior as BattleBuffBehavior))
    report('invalid-field', 'behavior', '不是受支持的 Buff 行为');
  // The benefit type may be absent, but a value that is present has to be valid.
  if (row.benefitType !== undefined && !isBuffBenefitType(row.benefitType))
    report('invalid-field', 'benefitType', '必须为 1（减益）或 2（增益）');
  if (typeof row.buffType !== 'number') report('invalid-field', 'buffType', 'buffType 必须是数字 Buff 类型');
  else {
    // Held in a constant because the narrowing to number would not carry over into the arrow
    // function below.
    const buffType = row.buffType;
    const problem = problemOf(
      () => assertBuffTypeMatchesBehavior(buffType, row.behavior as BattleBuffBehavior),
      'Buff 类型无效',
    );
    if (problem) report('invalid-field', 'buffType', problem);
  }
  // Both fields must be present even when nothing is configured: an empty string passes, null and
  // undefined do not.
  for (const field of ['buffIcon', 'buffEffect'])
    if (typeof row[field] !== 'string')
      report('invalid-field', field, '必须是资源引用字符串，未配置时为空字符串');
}

/** What an assertion has to say, or `unnamed` when it fails without a word. */
function problemOf(assertion: () => void, unnamed: string): string | undefined {
  try {
    assertion();
    return undefined;
  } catch (error) {
    // Callers test the result for truth, so an empty message must not get through; it would look
    // like success. Hence the fallback text.
    return (error instanceof Error && error.message) || unnamed;
  }
}

function checkAttributes(row: Row, report: Report): void {
  let modifiers: BuffAttributeModifier[] = [];
  const problem = problemOf(() => {
    // The cast proves nothing. The value is still unchecked here, and a failure inside the
    // resolver is turned into the issue text.
    modifiers = resolveMagicAttributeModifiers(row.magicAttributeIds as number[]);
  }, '魔法属性 ID 无效');
  // Without resolved modifiers the comparisons below would measure the row against an empty list
  // and add misleading issues.
  if (problem) {
    report('invalid-field', 'magicAttributeIds', problem);
    return;
  }
  // Works in both directions: an attribute buff without attributes is a fault, and so is any other
  // type that resolves to some.
  if (modifiers.length > 0 !== (row.buffType === BuffType.MagicAttributeModifier))
    report('invalid-field', 'magicAttributeIds', '属性修改类型必须配置属性 ID，其他类型必须为 []');
  // The row stores the expansion of its attribute ids alongside the ids, so the two have to be
  // kept in step when either is edited.
  if (!sameModifiers(row.attributeModifiers, modifiers))
    report(
      'invalid-field',
      'attributeModifiers',
      '必须与 magicAttributeIds 的战斗属性展开及计算方式完全一致',
    );
  // An empty list passes this test, since every holds for no elements; emptiness is judged by the
  // buff type comparison above.
  if (row.behavior === BattleBuffBehavior.Slow && !modifiers.every(isSlowableModifier))
    report('invalid-field', 'magicAttributeIds', '减速只支持魔法属性 11（攻速）和 13（移动速度）');
}

/**
 * Order counts, because entries are compared by index: the right two modifiers in reverse are not
 * the same. Exactly three keys are allowed in each entry, so an additional property also makes the
 * lists differ.
 */
export function sameModifiers(value: unknown, expected: readonly BuffAttributeModifier[]): boolean {
  return (
    Array.isArray(value) &&
    value.length === expected.length &&
    expected.every((modifier, index) => {
      const given: unknown = value[index];
      return (
        isRecord(given) &&
        Object.keys(given).length === 3 &&
        given.magicAttributeId === modifier.magicAttributeId &&
        given.attributeId === modifier.attributeId &&
        given.modifierMode === modifier.modifierMode
      );
    })
  );
}

function checkTags(tags: unknown, report: Report): void {
  if (!Array.isArray(tags) || tags.length === 0) {
    report('invalid-field', 'tags', '必须是非空语义标签数组');
    return;
  }
  // Starts anew for each row, as tags may recur across buffs. For ['a', 'a'] the first tag is
  // recorded and the second reported at tags[1].
  const seen = new Set<string>();
  for (const [index, tag] of tags.entries()) {
    if (!isKebabCase(tag)) report('invalid-field', `tags[${index}]`, '必须是 kebab-case 标签');
    else if (seen.has(tag)) report('duplicate-tag', `tags[${index}]`, `标签 ${tag} 重复`);
    else seen.add(tag);
  }
}

/** Returns the keys that the contract declares. */
function checkParameterContract(contract: unknown, report: Report): ReadonlySet<string> {
  const declared = new Set<string>();
  if (!Array.isArray(contract)) {
    report('invalid-field', 'parameterContract', '必须是参数契约数组');
    // The empty set lets the dependent checks go on, so a row whose contract is no array may also
    // be told which parameters it lacks.
    return declared;
  }
  for (const [index, spec] of contract.entries()) {
    const path = `parameterContract[${index}]`;
    if (!isRecord(spec)) {
      report('invalid-field', path, '必须是参数契约对象');
      continue;
    }
    for (const field of Object.keys(spec))
      if (!PARAMETER_FIELDS.has(field)) report('unknown-field', `${path}.${field}`, '不属于 Buff 配置契约');
    // A key counts as declared even if the type, provider or required flag of its entry is faulty.
    // This keeps one bad entry from also being reported as a missing runtimeName or
    // conflictPolicy.
    if (!isFilledText(spec.key)) report('invalid-field', `${path}.key`, '必须是非空字符串');
    else if (declared.has(spec.key)) report('duplicate-parameter', `${path}.key`, `参数 ${spec.key} 重复`);
    else declared.add(spec.key);
    if (!isFilledText(spec.type)) report('invalid-field', `${path}.type`, '必须是非空执行器参数类型');
    if (!BUFF_PARAMETER_PROVIDERS.includes(spec.providedBy as BuffParameterProvider))
      report('invalid-field', `${path}.providedBy`, '不是受支持的参数提供方');
    if (typeof spec.required !== 'boolean') report('invalid-field', `${path}.required`, '必须是布尔值');
  }
  return declared;
}

function checkConflictContract(row: Row, declared: ReadonlySet<string>, report: Report): void {
  const comparesNames =
    row.conflictPolicy === 'ignore-same-runtime-name' || row.conflictPolicy === 'replace-same-source';
  if (comparesNames && !declared.has('runtimeName'))
    report(
      'missing-runtime-name-contract',
      'parameterContract',
      '按运行时名称判重的模板必须声明 runtimeName',
    );
  // Two things share a name here: the row's own policy, and the parameter through which the
  // applier supplies the actual one.
  if (row.conflictPolicy === 'application-supplied' && !declared.has('conflictPolicy'))
    report(
      'missing-application-conflict-contract',
      'parameterContract',
      '由应用方决定冲突规则的模板必须声明 conflictPolicy',
    );
}

const OWNED_PARAMETERS = ['sourceEntityId', 'targetEntityId', 'sourceNodeId', 'runtimeName'];
/**
 * Added to the four common parameters according to behaviour. A weapon buff thus has six required
 * ones, and an immunity buff five.
 */
const MORE_OWNED_PARAMETERS: Readonly<Record<string, readonly string[]>> = {
  [BattleBuffBehavior.NegativeImmunity]: ['lifetime'],
  [BattleBuffBehavior.Attribute]: ['bonusBasisPoints', 'attributeModifiers'],
  [BattleBuffBehavior.Weapon]: ['bonusBasisPoints', 'weaponType'],
};
/**
 * Pairs of key and expected type for the buffs that may be limited in time. Negative immunity is
 * exempt: it requires lifetime and forbids durationTicks.
 */
const OPTIONAL_OWNED_PARAMETERS = [
  ['durationTicks', 'positive-safe-integer'],
  ['lifetime', 'source-skill-active-lifetime'],
] as const;

function checkOwnedContract(row: Row, declared: ReadonlySet<string>, report: Report): void {
  // The raw entries are read again because the declared set holds keys alone, while these rules
  // also look at type and required.
  const contract: unknown[] = Array.isArray(row.parameterContract) ? row.parameterContract : [];
  const holds = (test: (spec: Row) => boolean) => contract.some((spec) => isRecord(spec) && test(spec));
  const broken = (message: string) => report('invalid-persistent-contract', 'parameterContract', message);

  // Mere presence is not enough: a parameter declared with required set to false is reported just
  // like an absent one.
  for (const key of [...OWNED_PARAMETERS, ...MORE_OWNED_PARAMETERS[row.behavior as string]!])
    if (!holds((spec) => spec.key === key && spec.required === true))
      broken(`来源所属 Buff 必须要求参数 ${key}`);

  if (row.behavior === BattleBuffBehavior.NegativeImmunity) {
    if (declared.has('durationTicks')) broken('常驻 Buff 不使用 durationTicks，必须绑定来源生命周期');
  } else {
    for (const [key, type] of OPTIONAL_OWNED_PARAMETERS)
      if (!holds((spec) => spec.key === key && spec.type === type && spec.required === false))
        broken(`可限时增益必须声明可选参数 ${key}（${type}）`);
  }

  if (row.conflictPolicy !== 'replace-same-source')
    report('invalid-persistent-contract', 'conflictPolicy', '常驻 Buff 同来源必须替换更新，不同来源独立共存');
}

function checkBehaviorRules(rules: unknown, report: Report): void {
  if (!isRecord(rules)) {
    report('invalid-field', 'behaviorRules', '必须是字符串/布尔值构成的对象');
    return;
  }
  for (const [name, value] of Object.entries(rules)) {
    // Numbers are kept out of the rules, so { ticks: 5 } is refused while text and booleans pass.
    if (!isFilledText(name) || (typeof value !== 'string' && typeof value !== 'boolean'))
      report('invalid-field', `behaviorRules.${name}`, '行为规则只能是字符串或布尔值，不能承载数值');
    // Blank text such as ' ' gets past the type test above and is caught here.
    if (typeof value === 'string' && !isFilledText(value))
      report('invalid-field', `behaviorRules.${name}`, '字符串行为规则不能为空');
  }
}
