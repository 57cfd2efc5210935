/*
 * Shared checks for configuration values: the require functions throw through fail on a bad value
 * and return nothing otherwise, while isNonEmptyText only answers.
 */
import { isWordOf } from './vocabulary';

/** For whole numbers without a lower bound. */
export const UNBOUNDED = Number.MIN_SAFE_INTEGER;

export function fail(text: string): never {
  throw new Error(text);
}

/**
 * The minimum itself passes. Fractions, NaN and numeric strings fail whatever the minimum is.
 */
export function requireInteger(value: unknown, path: string, minimum = 0): void {
  if (!Number.isSafeInteger(value) || (value as number) < minimum)
    fail(`${path} must be a safe integer >= ${minimum}`);
}

/** Absent is fine. */
export function requireBoolean(value: unknown, text: string): void {
  if (value !== undefined && typeof value !== 'boolean') fail(text);
}

/** Absent is fine. */
export function requireOneOf(table: Readonly<Record<string, string>>, value: unknown, text: string): void {
  if (value !== undefined && !isWordOf(table, value)) fail(text);
}

export const isNonEmptyText = (value: unknown): value is string => typeof value === 'string' && value !== '';
