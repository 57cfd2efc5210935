/*
 * Checks raw affix effect rows and turns them into schemas, then uses a schema to name an affix's
 * arguments and to find its best roll. A row is accepted whole or refused whole, so later code can
 * index parameters and look up names without testing them again. Failures give undefined instead
 * of throwing, and callers have to handle that.
 */
import { isNonNegativeInteger, isPositiveInteger, isRecord } from '../../base/checks';
import { isSignedDigits } from '../../base/decimals';
import type { AffixParameter, AffixParameterType, EquipmentAffixSchema } from './equipmentContracts';

/** Kinds whose argument is an amount; the others name something. */
const NUMERIC: Readonly<Record<AffixParameterType, boolean>> = {
  attribute: false,
  skill: false,
  buff: false,
  enum: false,
  enum_list: false,
  percent: true,
  number: true,
  seconds: true,
  attribute_value: true,
};

const isText = (value: unknown): value is string => typeof value === 'string';
const isTextList = (value: unknown): value is string[] => Array.isArray(value) && value.every(isText);
/**
 * A missing flag is allowed and later becomes false.
 */
const isFlag = (value: unknown): value is boolean | undefined =>
  value === undefined || typeof value === 'boolean';

/** How an affix effect reads and compares; nothing when the row does not say, or says it wrongly. */
export function readEquipmentAffixSchema(row: unknown): EquipmentAffixSchema | undefined {
  if (!isRecord(row)) return;
  // A missing grade_param means that the effect is not graded. The path has no such default: it
  // must be an array, though it may be empty then.
  const { desc, param_schema, compare_keys, compare_values, grade_param = '', grade_max_path } = row;
  if (!isText(desc) || !desc.trim() || !Array.isArray(param_schema)) return;
  if (!isTextList(compare_keys) || !isTextList(compare_values) || !isText(grade_param)) return;
  if (!Array.isArray(grade_max_path) || !grade_max_path.every(isNonNegativeInteger)) return;

  const parameters: AffixParameter[] = [];
  for (const entry of param_schema) {
    const parameter = readParameter(entry);
    if (!parameter) return;
    parameters.push(parameter);
  }
  // Rows may list parameters in any order. Sorting lets the check below demand that each index
  // equals its place, so indexes 0 and 2 are refused for their gap.
  parameters.sort((a, b) => a.index - b.index);
  const byName = new Map(parameters.map((parameter) => [parameter.name, parameter]));
  // An unknown name counts as 'enum' and so as not numeric, which refuses it wherever an amount is
  // required.
  const isNumeric = (name: string) => NUMERIC[byName.get(name)?.type ?? 'enum'];
  const compared = [...compare_keys, ...compare_values];
  const placeholders = [...desc.matchAll(/\{([^{}]*)\}/g)].map(([, name]) => name!);
  // Names must be unique, only the last parameter may take the rest, and an attribute_value must
  // point to an attribute parameter, which decides its unit. Keys and placeholders must exist, and
  // no name may be compared twice, not even once as key and once as value.
  const sound =
    byName.size === parameters.length &&
    parameters.every(({ index, rest }, at) => index === at && (!rest || at === parameters.length - 1)) &&
    parameters.every(
      ({ type, attribute }) =>
        type !== 'attribute_value' || byName.get(attribute ?? '')?.type === 'attribute',
    ) &&
    compare_keys.every((name) => byName.has(name)) &&
    compare_values.every(isNumeric) &&
    new Set(compared).size === compared.length &&
    (!grade_param || (isNumeric(grade_param) && grade_max_path.length > 0)) &&
    placeholders.every((name) => byName.has(name));
  if (!sound) return;
  return {
    template: desc,
    parameters,
    compareKeys: [...compare_keys],
    compareValues: [...compare_values],
    gradeParam: grade_param,
    gradeMaxPath: [...grade_max_path],
  };
}

function readParameter(entry: unknown): AffixParameter | undefined {
  if (!isRecord(entry)) return;
  const { name, index, type, attribute, signed, rest, separator = '、', identity_mode, values } = entry;
  if (!isText(name) || !/^[A-Za-z][A-Za-z0-9_]*$/.test(name) || !isNonNegativeInteger(index)) return;
  // hasOwn matters because a plain lookup would also accept inherited names such as 'toString'.
  if (!isText(type) || !Object.hasOwn(NUMERIC, type) || !isFlag(signed) || !isFlag(rest)) return;
  if (!isText(separator) || (identity_mode !== undefined && identity_mode !== 'set')) return;
  const named = type === 'enum' || type === 'enum_list';
  if (named && !(isRecord(values) && Object.values(values).every(isText))) return;
  // Exactly the enum_list type takes the rest; either one without the other is refused.
  if ((rest === true) !== (type === 'enum_list')) return;
  return {
    name,
    index,
    type: type as AffixParameterType,
    attribute: isText(attribute) ? attribute : undefined,
    signed: signed === true,
    rest: rest === true,
    separator,
    identityMode: identity_mode,
    values: named ? (values as Record<string, string>) : undefined,
  };
}

/** The arguments of an affix by the name of their parameter; nothing when they do not fit the schema. */
export function readEquipmentAffixArguments(
  schema: EquipmentAffixSchema | undefined,
  args: readonly string[],
): ReadonlyMap<string, readonly string[]> | undefined {
  if (!schema) return;
  const { parameters } = schema;
  // With an open end the last parameter needs at least one argument, so three parameters take
  // three or more. Otherwise the counts must be equal.
  const open = parameters.at(-1)?.rest === true;
  if (open ? args.length < parameters.length : args.length !== parameters.length) return;
  if (!args.every(isSignedDigits)) return;
  // For two parameters and a rest, '17', '-3', '5', '6' become ['17'], ['-3'] and ['5', '6'].
  return new Map(
    parameters.map(({ name, index, rest }) => [name, args.slice(index, rest ? undefined : index + 1)]),
  );
}

/** The best roll that the affix's own row allows, as decimal text. */
export function readEquipmentAffixMaximum(
  affixRowArgs: unknown,
  schema: EquipmentAffixSchema | undefined,
): string | undefined {
  if (!schema?.gradeParam || schema.gradeMaxPath.length === 0) return;
  let value = affixRowArgs;
  // Each step goes one array deeper: the path [2] in [17, 2600, 2900] ends at 2900. A step outside
  // an array ends the search without a result.
  for (const index of schema.gradeMaxPath) {
    if (!Array.isArray(value) || index >= value.length) return;
    value = value[index];
  }
  // Zero is no maximum. Digits given as text keep their leading zeros.
  if (isPositiveInteger(value)) return String(value);
  return isText(value) && /^[0-9]*[1-9][0-9]*$/.test(value) ? value : undefined;
}
