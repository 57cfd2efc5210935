/** floor(value × numerator ÷ denominator) for whole numbers, exact also where the product leaves 2^53. */
export function scaleDown(value: number, numerator: number, denominator: number): number {
  const product = value * numerator;
  return Math.abs(product) <= Number.MAX_SAFE_INTEGER
    ? Math.floor(product / denominator)
    : scaleDownLarge(value, numerator, denominator);
}

function scaleDownLarge(value: number, numerator: number, denominator: number): number {
  const product = BigInt(value) * BigInt(numerator);
  const divisor = BigInt(denominator);
  const quotient = product / divisor;
  return Number(product < 0n && quotient * divisor !== product ? quotient - 1n : quotient);
}
