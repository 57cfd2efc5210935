import { isSignedDigits } from '../../base/decimals';
import { readEquipmentAffixArguments } from './affixSchema';
import type { EquipmentAffixDisplay, EquipmentDisplayItem } from './equipmentContracts';
import { equipmentMainAttributes } from './strengthRules';

/** The arrow beside a value; none when nothing can be said. */
export type ComparisonMark = 'up' | 'down' | undefined;

/** 1 when the first is more. */
export function compareEquipmentValue(a: unknown, b: unknown): -1 | 0 | 1 | undefined {
  if (!isSignedDigits(a) || !isSignedDigits(b)) return;
  const difference = BigInt(a) - BigInt(b);
  return difference === 0n ? 0 : difference > 0n ? 1 : -1;
}

/** Some better and some worse is neither. */
function markOf(comparisons: readonly (number | undefined)[]): ComparisonMark {
  if (comparisons.includes(undefined)) return;
  const better = comparisons.includes(1);
  const worse = comparisons.includes(-1);
  return better === worse ? undefined : better ? 'up' : 'down';
}

export function compareEquipmentAttributes(
  item: EquipmentDisplayItem,
  other: EquipmentDisplayItem | undefined,
  attributeIds: readonly number[],
): ComparisonMark {
  if (!other) return;
  const worthOf = (piece: EquipmentDisplayItem, id: number) =>
    equipmentMainAttributes(piece).find((attribute) => attribute.id === id)?.value;
  return markOf(attributeIds.map((id) => compareEquipmentValue(worthOf(item, id), worthOf(other, id))));
}

interface Signature {
  readonly affix: EquipmentAffixDisplay;
  /** Equal for affixes that do the same to the same things. */
  readonly kind: string;
  readonly values: readonly string[];
}

/** How well two affixes of a kind must fit, pass after pass, so that the closest ones find each other. */
const FITS: readonly ((one: Signature, other: Signature) => boolean)[] = [
  ({ values }, other) =>
    values.length === other.values.length &&
    values.every((value, at) => compareEquipmentValue(value, other.values[at]) === 0),
  ({ affix }, other) => affix.baseId === other.affix.baseId,
  () => true,
];

/** One mark for each affix of the first list; no affix of the second stands for two of them. */
export function compareEquipmentAffixes(
  affixes: readonly EquipmentAffixDisplay[],
  baselineAffixes: readonly EquipmentAffixDisplay[],
): ComparisonMark[] {
  const own = affixes.map(signatureOf);
  const others = new Set(baselineAffixes.map(signatureOf).filter((one) => one !== undefined));
  const marks: ComparisonMark[] = affixes.map(() => undefined);
  for (const fits of FITS) {
    for (const [at, one] of own.entries()) {
      if (!one) continue;
      const match = [...others].find(
        (other) => other.kind === one.kind && other.affix.isSet === one.affix.isSet && fits(one, other),
      );
      if (!match) continue;
      own[at] = undefined;
      others.delete(match);
      marks[at] = markOf(one.values.map((value, i) => compareEquipmentValue(value, match.values[i])));
    }
  }
  return marks;
}

function signatureOf(affix: EquipmentAffixDisplay): Signature | undefined {
  const { schema } = affix;
  const args = readEquipmentAffixArguments(schema, affix.args);
  if (!schema || !args) return;
  const keys = schema.compareKeys.map((name) => {
    const values = args.get(name)!;
    const isSet = schema.parameters.find((parameter) => parameter.name === name)?.identityMode === 'set';
    return [name, isSet ? [...new Set(values)].sort() : values];
  });
  return {
    affix,
    kind: JSON.stringify([affix.effectId, keys, schema.compareValues]),
    values: schema.compareValues.map((name) => args.get(name)![0]!),
  };
}
