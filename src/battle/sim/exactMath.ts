import { COMBAT_PERCENT_SCALE } from './vocabulary';

/** floor(value × numerator ÷ denominator) for whole numbers, exact also where the product leaves 2^53. */
export function scaleDown(value: number, numerator: number, denominator: number): number {
  const product = value * numerator;
  return Math.abs(product) <= Number.MAX_SAFE_INTEGER
    ? Math.floor(product / denominator)
    : Number(floorDivide(BigInt(value) * BigInt(numerator), BigInt(denominator)));
}

export function floorDivide(dividend: bigint, divisor: bigint): bigint {
  const quotient = dividend / divisor;
  return dividend < 0n && quotient * divisor !== dividend ? quotient - 1n : quotient;
}

/** So many basis points of a whole number, rounded down: every ratio of a battle is taken like this. */
export const shareOf = (value: number, basisPoints: number): number =>
  scaleDown(value, basisPoints, COMBAT_PERCENT_SCALE);
