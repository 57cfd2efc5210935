/** A copy that shares nothing; fields without a value are dropped. */
export const copyData = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T;

/**
 * Whether a value is the same data on every machine: null, texts, booleans, whole numbers, and lists
 * and records of these that do not contain themselves.
 */
export function isDeterministicValue(value: unknown, within: readonly unknown[] = []): boolean {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return true;
  if (typeof value === 'number') return Number.isSafeInteger(value);
  if (typeof value !== 'object' || within.includes(value)) return false;
  const path = [...within, value];
  // Array.from shows the holes of a list as absent values.
  if (Array.isArray(value)) return Array.from(value).every((item) => isDeterministicValue(item, path));
  const prototype = Object.getPrototypeOf(value);
  if (prototype !== Object.prototype && prototype !== null) return false;
  return Object.values(value).every((item) => isDeterministicValue(item, path));
}
