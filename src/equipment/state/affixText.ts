/*
 * Writes an affix as a sentence and grades its roll. Both start from the arguments as the schema
 * names them, so an affix that does not fit its schema gets a fallback text and no grade. The type
 * of a parameter selects how its value is written, with names and units taken from the affix's
 * references.
 */
import { isSignedDigits } from '../../base/decimals';
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { readEquipmentAffixArguments } from './affixSchema';
import type { AffixParameter, AffixParameterType, EquipmentAffixDisplay } from './equipmentContracts';

const NOTHING = '--';

/** Hundredths of a percent as a percentage, such as "3.3%". */
export function formatEquipmentPercent(basisPoints: string): string {
  // Both groups may be empty, so the pattern matches whatever it is given and exec cannot return
  // null here.
  const [, sign, digits] = /^(-?)([0-9]*)/.exec(basisPoints)!;
  // Three digits at least leave one before the point: '5' becomes '005' and then '0.05%', while
  // '330' becomes '3.3%'.
  const padded = digits!.replace(/^0+/, '').padStart(3, '0');
  const fraction = padded.slice(-2).replace(/0+$/, '');
  return `${sign}${padded.slice(0, -2)}${fraction && `.${fraction}`}%`;
}

export const withSign = (value: string): string => (/^[-+]/.test(value) ? value : `+${value}`);

export function equipmentAffixText(affix: EquipmentAffixDisplay): string {
  const args = readEquipmentAffixArguments(affix.schema, affix.args);
  if (!args || !affix.template) return text('equipment_detail_affix_unavailable');
  return affix.template.replace(/\{([^{}]*)\}/g, (_, name: string) => {
    const parameter = affix.schema!.parameters.find((one) => one.name === name);
    if (!parameter) return NOTHING;
    const shown = DISPLAYS[parameter.type](affix, parameter, args.get(name)![0]!);
    // The placeholder for an unknown value gets no plus sign.
    return parameter.signed && shown !== NOTHING ? withSign(shown) : shown;
  });
}

type Display = (affix: EquipmentAffixDisplay, parameter: AffixParameter, value: string) => string;

/**
 * An empty name counts as unknown too, hence || rather than ??.
 */
const named =
  (unknown: TextKey): Display =>
  ({ references }, { name }) =>
    references[name]?.names[0] || text(unknown);
/**
 * Without a reference the list holds one blank name, so a single '--' is shown instead of nothing.
 */
const listed: Display = ({ references }, { name, separator }) =>
  (references[name]?.names ?? ['']).map((one) => one || NOTHING).join(separator);
const plain: Display = (_affix, _parameter, value) => value;

const DISPLAYS: Readonly<Record<AffixParameterType, Display>> = {
  skill: named('equipment_detail_unknown_skill'),
  buff: named('equipment_detail_unknown_buff'),
  attribute: named('equipment_detail_unknown_attribute'),
  enum: listed,
  enum_list: listed,
  percent: (_affix, _parameter, value) => formatEquipmentPercent(value),
  attribute_value({ references }, { attribute }, value) {
    const percent = references[attribute!]?.percent;
    // Without knowing whether the attribute is a percentage, the number could be off by a factor
    // of 100, so it is not shown.
    if (percent === undefined) return NOTHING;
    return percent ? formatEquipmentPercent(value) : value;
  },
  number: plain,
  seconds: plain,
};

/** Shares of the best roll from which on the better grades begin. */
const GRADES = [
  [5, 10000n],
  [4, 8000n],
  [3, 6000n],
  [2, 5000n],
] as const;

/** 1 to 5 by how near the roll came to the best one; nothing for what is not rolled. */
export function equipmentAffixGrade({
  schema,
  args,
  gradeMaximum,
}: EquipmentAffixDisplay): number | undefined {
  const value = readEquipmentAffixArguments(schema, args)?.get(schema?.gradeParam ?? '')?.[0];
  if (!isSignedDigits(value) || !isSignedDigits(gradeMaximum) || BigInt(gradeMaximum) <= 0n) return;
  // Multiplying both sides avoids a division and its rounding. For 2600 of 2900, 26000000 lies
  // between 23200000 and 29000000, so the grade is 4.
  const reached = BigInt(value) * 10000n;
  // The shares fall, so the first one reached is the best. Below half, or with a negative roll,
  // the grade is 1.
  return GRADES.find(([, share]) => reached >= BigInt(gradeMaximum) * share)?.[0] ?? 1;
}
