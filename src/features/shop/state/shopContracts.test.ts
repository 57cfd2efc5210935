/*
 * Checks that a balance in decimal text is compared exactly, beyond the safe integers too, and
 * that unusable input pays nothing.
 */
import { expect, test } from 'vitest';
import { shopCanAfford } from './shopContracts';

test.each([
  ['0015', 15, true],
  ['99', 100, false],
  ['100', 99, true],
  ['90071992547409930', 9007199254740991, true],
  [null, 0, false],
  ['1.5', 1, false],
  ['5', -1, false],
])('a balance of %s pays %i: %s', (balance, amount, affordable) => {
  expect(shopCanAfford(balance, amount)).toBe(affordable);
});
