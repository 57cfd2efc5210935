/*
 * Pins the unit, rounding and sign of shortened numbers, with values on and just past the
 * thresholds, where the comparison is strict.
 */
import { expect, it } from 'vitest';
import { NumberUnitConverter } from './numberUnits';

/**
 * Taken off the class, which works because these methods name `NumberUnitConverter` rather than
 * use `this`.
 */
const { formatDamage, formatGeneral } = NumberUnitConverter;

it.each([
  [formatGeneral, 999999, '999999'],
  [formatGeneral, 1000000, '1000000'],
  [formatGeneral, 1000001, '100.00万'],
  [formatGeneral, 1234567, '123.46万'],
  [formatGeneral, 100000000, '10000.00万'],
  [formatGeneral, 123456789, '1.23亿'],
  [formatGeneral, 1e12, '10000.00亿'],
  [formatGeneral, 1.5e13, '15.000兆'],
  [formatGeneral, -1234567, '-123.46万'],
  [formatGeneral, -5, '-5'],
  [formatDamage, 99999999, '99999999'],
  [formatDamage, 123456789, '12346万'],
  [formatDamage, 2e16, '20000.000兆'],
  [formatDamage, 5e20, '5.000垓'],
])('%o writes %d as %s', (format, value, expected) => {
  expect(format(value)).toBe(expected);
});
