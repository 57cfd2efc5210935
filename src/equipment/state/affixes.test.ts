/*
 * Tests how affix schemas are read, written out, graded and compared, using the shipped effect
 * rows as data. The refusal cases and sample affixes are variations of a single shipped row, so a
 * change to that row's data can alter results here. Expected sentences also depend on the built-in
 * texts.
 */
import { describe, expect, it } from 'vitest';
import effects from '../../data/base_equip_affix_effect.json';
import {
  readEquipmentAffixArguments,
  readEquipmentAffixMaximum,
  readEquipmentAffixSchema,
} from './affixSchema';
import { equipmentAffixGrade, equipmentAffixText, formatEquipmentPercent } from './affixText';
import { compareEquipmentAffixes, compareEquipmentValue } from './comparison';
import type { EquipmentAffixDisplay } from './equipmentContracts';

const row = effects['50'];
const [attr, value] = row.param_schema;
/**
 * An added third parameter that takes the rest; the cases below reuse it with a wrong place, type
 * or missing names.
 */
const ranks = { name: 'ranks', index: 2, type: 'enum_list', rest: true, values: { 5: '首领', 6: '头目' } };

describe('a schema', () => {
  it('is read from every row that is shipped', () => {
    // Guards the data as well as the code: a shipped row that breaks a rule fails here, with its
    // id in the message.
    for (const effect of Object.values(effects))
      expect(readEquipmentAffixSchema(effect), `${effect.id}`).toBeTruthy();
  });

  // Each entry replaces only the named fields of a sound row, so the refusal can come from nothing
  // else.
  it.each<[string, object]>([
    ['without a text', { desc: ' ' }],
    ['with an unknown placeholder', { desc: '{attr}{foo}' }],
    ['with a gap', { param_schema: [attr, { ...value, index: 2 }] }],
    ['with a unit of nothing', { param_schema: [attr, { ...value, attribute: 'value' }] }],
    [
      'with a list that is not last',
      {
        param_schema: [
          { ...ranks, index: 0 },
          { ...attr, index: 1 },
        ],
      },
    ],
    ['with an enum without names', { param_schema: [attr, value, { ...ranks, values: undefined }] }],
    ['with an enum that takes the rest', { param_schema: [attr, value, { ...ranks, type: 'enum' }] }],
    ['that compares a name as a number', { compare_keys: [], compare_values: ['attr'] }],
    ['that compares twice', { compare_keys: ['attr', 'value'] }],
    ['that grades without a maximum', { grade_max_path: [] }],
  ])('is refused %s', (_, change) => {
    expect(readEquipmentAffixSchema({ ...row, ...change })).toBeUndefined();
  });

  it('gives its arguments names, the last one all that are left', () => {
    const schema = readEquipmentAffixSchema({ ...row, param_schema: [attr, value, ranks] });
    // A short way to pass arguments, with ranks as the open last parameter.
    const read = (...args: string[]) => readEquipmentAffixArguments(schema, args);
    expect(Object.fromEntries(read('17', '-3', '5', '6')!)).toEqual({
      attr: ['17'],
      value: ['-3'],
      ranks: ['5', '6'],
    });
    // The first lacks an argument for ranks; the others hold a plus sign and a decimal point,
    // which are not accepted as signed digits.
    expect([read('17', '3'), read('17', '+3', '5'), read('17', '3.5', '5')]).toEqual([
      undefined,
      undefined,
      undefined,
    ]);
  });

  // Covers a number, text with a leading zero, zero, a nested array where the roll should be, and
  // a row too short for the path.
  it.each([
    [[17, 2600, 2900], '2900'],
    [[17, 2600, '0290'], '0290'],
    [[17, 2600, 0], undefined],
    [[17, 2600, [1]], undefined],
    [[17], undefined],
  ])('finds the best roll in %j', (args, maximum) => {
    expect(readEquipmentAffixMaximum(args, readEquipmentAffixSchema(row))).toBe(maximum);
  });
});

/**
 * The first argument names the attribute and the second is the roll. Overrides come last, so they
 * can replace the arguments too.
 */
const affix = (rolled: number, change: Partial<EquipmentAffixDisplay> = {}): EquipmentAffixDisplay => ({
  baseId: 5001,
  effectId: 50,
  template: row.desc,
  args: ['17', String(rolled)],
  isSet: false,
  schema: readEquipmentAffixSchema(row),
  references: { attr: { names: ['暴击伤害'], percent: true } },
  gradeMaximum: '2900',
  ...change,
});

it('reads as a sentence', () => {
  expect(equipmentAffixText(affix(2600))).toBe('暴击伤害+26%');
  // Without references both the name and the unit are unknown, so the sign is left out as well.
  expect(equipmentAffixText(affix(-5, { references: {} }))).toBe('未知属性--');
  expect(equipmentAffixText(affix(5, { args: ['17'] }))).toBe('词条信息待同步');
  const percents = ['330', '10000', '5', '0', '-150'].map(formatEquipmentPercent);
  expect(percents).toEqual(['3.3%', '100%', '0.05%', '0%', '-1.5%']);
});

// The best roll is 2900, so 1740 is exactly 60% and 1450 exactly half. 1449 falls just short and
// drops to the lowest grade.
it.each([
  [2900, 5],
  [2600, 4],
  [1740, 3],
  [1450, 2],
  [1449, 1],
])('grades a roll of %i', (rolled, grade) => {
  expect(equipmentAffixGrade(affix(rolled))).toBe(grade);
});

it('compares affixes of one kind, the closest ones first', () => {
  const other = { args: ['9', '5'] };
  const own = [affix(2600), affix(2700), affix(1, other), affix(2700, { isSet: true })];
  const worn = [affix(2700), affix(2800)];
  // The second affix takes the equal 2700 first, and equality gives no mark. That leaves 2800 for
  // the first one, which is lower with 2600. The third differs in its attribute and the fourth in
  // being a set affix, so neither finds a partner.
  expect(compareEquipmentAffixes(own, worn)).toEqual(['down', undefined, undefined, undefined]);
  // Covers a negative zero, negative numbers, leading zeros and text that is not a whole number.
  const signs = [
    ['-0', '0'],
    ['-5', '3'],
    ['-5', '-12'],
    ['0099', '100'],
    ['1.5', '1'],
  ];
  expect(signs.map(([a, b]) => compareEquipmentValue(a, b))).toEqual([0, -1, 1, -1, undefined]);
});
