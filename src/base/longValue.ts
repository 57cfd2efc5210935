import { isDigits } from './decimals';

/**
 * A 64-bit integer as two signed 32-bit words, the form in which ids and amounts travel in messages.
 * Everywhere else they are decimal texts: a JavaScript number would lose digits above 2^53.
 */
export interface Long {
  low: number;
  high: number;
  unsigned: boolean;
}

const WORD = 4294967296;
const LIMB = 10000000;

export function intToLong(value: number): Long {
  return { low: value | 0, high: value < 0 ? -1 : 0, unsigned: false };
}

/** Text that is not made of decimal digits alone gives zero; values of 2^64 and more wrap. */
export function decimalStringToLong(value: unknown): Long {
  const digits = value === null || value === undefined ? '' : String(value).trim();
  if (!isDigits(digits)) return intToLong(0);
  let low = 0;
  let high = 0;
  for (let index = 0; index < digits.length; index++) {
    const next = 10 * low + digits.charCodeAt(index) - 48;
    low = next % WORD;
    high = (10 * high + Math.floor(next / WORD)) % WORD;
  }
  return { low: low | 0, high: high | 0, unsigned: false };
}

/** Any value to its decimal text; texts pass unchecked, and what has no integer value gives the fallback. */
export function longToDecimalString(value: unknown, fallback = '0'): string {
  if (value === null || value === undefined) return fallback;
  if (typeof value === 'string') return value;
  if (typeof value === 'number') return Number.isFinite(value) ? integerText(value) : fallback;
  if (!isLong(value)) return fallback;
  let low = value.low >>> 0;
  let high = value.high >>> 0;
  const negative = !value.unsigned && value.high < 0;
  if (negative) {
    low = (~value.low + 1) >>> 0;
    high = (~value.high + (low === 0 ? 1 : 0)) >>> 0;
  }
  return (negative ? '-' : '') + wordsToText(high, low);
}

/** Equal words, whatever the `unsigned` flags say. */
export function longEquals(left: Long | null | undefined, right: Long | null | undefined): boolean {
  if (left === right) return true;
  return !!left && !!right && left.low === right.low && left.high === right.high;
}

export function numberToLong(value: number): Long {
  if (value === (value | 0)) return intToLong(value);
  if (!Number.isFinite(value)) return intToLong(0);
  const magnitude = Math.trunc(Math.abs(value));
  let high = Math.trunc(magnitude / WORD) | 0;
  let low = (magnitude % WORD) | 0;
  if (value < 0) {
    low = (~low + 1) | 0;
    high = (~high + (low === 0 ? 1 : 0)) | 0;
  }
  return { low, high, unsigned: false };
}

/** Exact up to 2^53. */
export function longToNumber(value: unknown, fallback = 0): number {
  if (value === null || value === undefined) return fallback;
  if (isLong(value)) return (value.unsigned ? value.high >>> 0 : value.high) * WORD + (value.low >>> 0);
  const number = typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : fallback;
}

export function longToInt32(value: unknown): number {
  if (isLong(value)) return value.low | 0;
  return typeof value === 'symbol' ? 0 : Number(value) | 0;
}

function isLong(value: unknown): value is Long {
  return typeof value === 'object' && value !== null && 'low' in value && 'high' in value;
}

function integerText(value: number): string {
  const integer = Math.trunc(value);
  return Math.abs(integer) < 1e21 ? String(integer + 0) : BigInt(integer).toString();
}

/** Divides by ten million in 16-bit steps, so that every intermediate value stays exact. */
function wordsToText(high: number, low: number): string {
  let text = '';
  let upper = high;
  let lower = low;
  while (upper >= 2097152) {
    const middle = (upper % LIMB) * 65536 + (lower >>> 16);
    const last = (middle % LIMB) * 65536 + (lower & 65535);
    upper = Math.floor(upper / LIMB);
    lower = Math.floor(middle / LIMB) * 65536 + Math.floor(last / LIMB);
    text = String(last % LIMB).padStart(7, '0') + text;
  }
  return String(upper * WORD + lower) + text;
}
