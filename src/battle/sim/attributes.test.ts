/*
 * Pins down the arithmetic and the refusals of the combat attributes: complete records, bounded
 * chances, rounding and healing. Attributes are given by their numeric ids, and error texts are
 * compared as well, so rewording a message or renaming an attribute can fail these tests.
 */
import { describe, expect, test } from 'vitest';
import {
  applyBasisPointMultiplier,
  attacksPerSecondToScaled,
  battleHealingAmount,
  COMBAT_ATTRIBUTE_DEFINITIONS,
  createCombatAttributes,
  percentageToBasisPoints,
  resolveCombatModifiers,
  validateCombatAttributes,
} from './attributes';

/**
 * Object keys arrive as strings and must become numbers again, since the id lookup does not
 * convert.
 */
const record = (values: Record<number, number>) =>
  createCombatAttributes(Object.entries(values).map(([id, value]) => ({ id: Number(id), value })));

describe('combat attributes', () => {
  test('a record holds every attribute, 0 unless given', () => {
    expect(COMBAT_ATTRIBUTE_DEFINITIONS).toHaveLength(33);
    expect(Object.keys(record({ 17: 25000 }))).toHaveLength(33);
    expect(record({ 17: 25000 })[17]).toBe(25000);
  });

  // toThrow looks for a part of the message, which is why the last row can leave out the prefix.
  // That row also fixes the order: negative values are reported before exceeded caps.
  test.each([
    [{ 8: 1 }, 'Unknown combat attribute id: 8'],
    [{ 1: 0.5 }, 'Combat attribute 1 value must be a safe integer'],
    [{ 1: 50, 2: 40 }, 'Invalid combat attributes: 最小攻击力(1) must not exceed 最大攻击力(2)'],
    [{ 15: 10001 }, 'Invalid combat attributes: 暴击率(15) must not exceed 100%'],
    [{ 7: -1, 20: 10001 }, '防御力(7) must be non-negative; 忽视格挡率(20) must not exceed 100%'],
  ])('refuses %o', (values, text) => {
    expect(() => record(values as Record<number, number>)).toThrow(text);
  });

  test('refuses an attribute given twice, and names all that an absent record lacks', () => {
    const twice = [
      { id: 1, value: 1 },
      { id: 1, value: 1 },
    ];
    expect(() => createCombatAttributes(twice)).toThrow('Duplicate combat attribute id: 1');
    // Exactly one problem per attribute: the comparisons skip values that are not integers.
    expect(validateCombatAttributes(undefined)).toHaveLength(33);
  });

  test('chances stay between never and always, adjustments may be negative', () => {
    // Critical chance is 3000 - 5000, raised to 0; critical damage 2000 - 5000 and fire 500 - 2000
    // keep their sign.
    const modifiers = resolveCombatModifiers(
      record({ 15: 3000, 17: 2000, 20: 0, 23: 100, 27: 500 }),
      record({ 16: 5000, 18: 5000, 19: 10000, 24: 300, 28: 2000 }),
    );
    expect(modifiers).toMatchObject({
      criticalChanceBasisPoints: 0,
      criticalDamageAdjustmentBasisPoints: -3000,
      blockChanceBasisPoints: 10000,
      lifeStealBasisPoints: 0,
      channelAdjustmentBasisPoints: { physical: 0, fire: -1500 },
    });
  });

  test('ratios are rounded down and exact beyond 2^53', () => {
    expect(applyBasisPointMultiplier(7, 15000)).toBe(10);
    expect(applyBasisPointMultiplier(100, -500)).toBe(0);
    // The product is far above 2^53, so plain number arithmetic could miss the last digits.
    expect(applyBasisPointMultiplier(9007199254740991, 9999)).toBe(9006298534815516);
    expect(() => applyBasisPointMultiplier(-1, 10000)).toThrow('value must be a non-negative safe integer');
    expect(percentageToBasisPoints(0.125)).toBe(13);
    expect(attacksPerSecondToScaled(1.23456)).toBe(12346);
  });

  test('a heal is boosted, but ends at full health', () => {
    // 250.9 is floored to 250 and boosted by 20 % to 300, but only 100 health is lacking.
    expect(battleHealingAmount(250.9, 1000, 900, 2000)).toBe(100);
    expect(battleHealingAmount(250.9, 1000, 100, 2000)).toBe(300);
    expect(battleHealingAmount(-5, 1000, 0)).toBe(0);
    expect(battleHealingAmount(5, 1000, 1000)).toBe(0);
  });
});
