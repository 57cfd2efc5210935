/*
 * Writes large numbers as short text. A rule table is searched for the first threshold below the
 * magnitude; that rule gives divisor, decimals and text key, and without one the number is written
 * out.
 */
import type { TextKey } from './text/builtInTexts';
import { text } from './text/text';

interface NumberUnitRule {
  /** The rule holds for magnitudes above this one. */
  threshold: number;
  divisor: number;
  unit: TextKey;
  decimals: number;
}

/** Shortens large numbers with the units of ten thousand and its powers. */
export class NumberUnitConverter {
  /**
   * Sorted from the largest threshold down, since the first match wins. 1234567 passes only 1e6,
   * is divided by 1e4 and becomes '123.46万'.
   */
  static readonly GENERAL_RULES: readonly NumberUnitRule[] = [
    { threshold: 1e20, divisor: 1e20, unit: 'number_unit_1e20', decimals: 3 },
    { threshold: 1e16, divisor: 1e16, unit: 'number_unit_1e16', decimals: 3 },
    { threshold: 1e12, divisor: 1e12, unit: 'number_unit_1e12', decimals: 3 },
    { threshold: 1e8, divisor: 1e8, unit: 'number_unit_1e8', decimals: 2 },
    { threshold: 1e6, divisor: 1e4, unit: 'number_unit_1e4', decimals: 2 },
  ];

  /**
   * Threshold and divisor differ in the lower two rules: 2e16 is divided by 1e12 and reads
   * '20000.000兆'.
   */
  static readonly DAMAGE_RULES: readonly NumberUnitRule[] = [
    { threshold: 1e20, divisor: 1e20, unit: 'number_unit_1e20', decimals: 3 },
    { threshold: 1e16, divisor: 1e12, unit: 'number_unit_1e12', decimals: 3 },
    { threshold: 1e8, divisor: 1e4, unit: 'number_unit_1e4', decimals: 0 },
  ];

  static format(value: number, rules: readonly NumberUnitRule[]): string {
    const magnitude = Math.abs(value);
    const sign = value < 0 ? '-' : '';
    // Strictly above, so exactly 1000000 stays unshortened in the general format.
    const rule = rules.find(({ threshold }) => magnitude > threshold);
    if (!rule) return sign + magnitude;
    return text(rule.unit, { value: sign + (magnitude / rule.divisor).toFixed(rule.decimals) });
  }

  static formatGeneral(value: number): string {
    return NumberUnitConverter.format(value, NumberUnitConverter.GENERAL_RULES);
  }

  static formatDamage(value: number): string {
    return NumberUnitConverter.format(value, NumberUnitConverter.DAMAGE_RULES);
  }
}
