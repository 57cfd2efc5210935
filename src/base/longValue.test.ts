/*
 * Checks the conversions between two-word 64-bit values, decimal text and JavaScript numbers.
 * Generated words are compared with BigInt as an independent reference, while fixed cases pin down
 * what malformed, missing and out-of-range input turns into.
 */
import { describe, expect, test } from 'vitest';
import {
  decimalStringToLong,
  intToLong,
  longEquals,
  longToDecimalString,
  longToInt32,
  longToNumber,
  numberToLong,
} from './longValue';

const long = (low: number, high: number, unsigned = false) => ({ low, high, unsigned });

describe('64-bit values', () => {
  test('any 64 bits survive the way to text, matching big integers', () => {
    let state = 7;
    // The fixed start state makes the run repeatable; `Math.imul` and `| 0` keep each step a
    // signed 32-bit word.
    const word = () => (state = (Math.imul(state, 1103515245) + 12345) | 0);
    for (let round = 0; round < 2000; round++) {
      // The arithmetic shift shrinks the high word, down to 0 or -1 at 31 bits, so that short and
      // long texts both occur.
      const value = long(word(), word() >> (round % 32), round % 3 === 0);
      // Without `>>> 0` a negative low word would be sign-extended as a BigInt and overwrite the
      // high half.
      const exact = (BigInt(value.high) << 32n) | BigInt(value.low >>> 0);
      const expected = value.unsigned ? BigInt.asUintN(64, exact) : exact;
      expect(longToDecimalString(value)).toBe(String(expected));
      // The parser takes digits alone, so a negative value goes back in as its unsigned text, -1
      // as 18446744073709551615.
      const back = decimalStringToLong(String(BigInt.asUintN(64, exact)));
      expect(back).toEqual(long(value.low, value.high));
    }
  });

  test.each([
    ['4294967296', long(0, 1)],
    [' 42 ', long(42, 0)],
    ['18446744073709551616', long(0, 0)],
    ['-5', long(0, 0)],
    ['+7', long(0, 0)],
    ['1e3', long(0, 0)],
    ['', long(0, 0)],
    [undefined, long(0, 0)],
  ])('the text %j becomes a value, zero when it is no plain number', (text, expected) => {
    expect(decimalStringToLong(text)).toEqual(expected);
  });

  test('numbers cross over both ways', () => {
    for (const value of [
      0, 5, -1, -2147483648, 2147483648, -4294967296, 9007199254740991, -9007199254740991,
    ]) {
      expect(longToNumber(numberToLong(value))).toBe(value);
      expect(longToDecimalString(numberToLong(value))).toBe(String(value));
    }
    expect(numberToLong(-1.9)).toEqual(intToLong(-1));
    expect(numberToLong(Number.NaN)).toEqual(intToLong(0));
    // Empty text converts to the number 0, so the fallback stays unused, while 'x' becomes NaN and
    // needs it.
    expect(longToNumber('', 9)).toBe(0);
    expect(longToNumber('x', 9)).toBe(9);
    expect(longToNumber(null, 9)).toBe(9);
    expect(longToInt32(long(-3, 7))).toBe(-3);
    expect(longToInt32('x')).toBe(0);
  });

  test('texts of odd values and equality', () => {
    expect(longToDecimalString(null, '-')).toBe('-');
    expect(longToDecimalString(12.9)).toBe('12');
    expect(longToDecimalString(-0.5)).toBe('0');
    expect(longToDecimalString('007')).toBe('007');
    expect(longToDecimalString({}, '-')).toBe('-');
    expect(longEquals(long(1, 2), long(1, 2, true))).toBe(true);
    expect(longEquals(long(1, 2), null)).toBe(false);
    expect(longEquals(null, null)).toBe(true);
  });
});
