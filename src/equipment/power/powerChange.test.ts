/*
 * Pins down how a change of power is summed up and how its number rolls.
 */
import { expect, it } from 'vitest';
import { describePowerChange, interpolatePower } from './powerChange';

it.each([
  ['1000', '1500', { rising: true, delta: '+500' }],
  ['3000000', '1000000', { rising: false, delta: '-200.00万' }],
  ['2000000', '1000000', { rising: false, delta: '-1000000' }],
  ['0012', '12', null],
  ['-5', '12', null],
])('from %s to %s', (previous, current, summary) => {
  expect(describePowerChange({ previous, current })).toEqual(summary);
});

it('rolls exactly, however large the power is', () => {
  // Both lie beyond the integers a number holds exactly. Half of the 1000 between them adds 500,
  // and a progress of 2 stops at the end.
  const [from, to] = ['9007199254740993', '9007199254741993'];
  expect([0, 0.5, 1, 2].map((progress) => interpolatePower(from!, to!, progress))).toEqual([
    from,
    '9007199254741493',
    to,
    to,
  ]);
});
