import { isIntegerWithin, isPositiveInteger } from '../../../base/checks';
import type { ById } from '../config/combatConfig';

export const buildError = (message: string): Error => new Error(`[BattleBuild] ${message}`);

/** The value itself, once it has proved a whole number within the bounds. */
export function requireRange(value: unknown, minimum = 0, maximum = Number.MAX_SAFE_INTEGER): number {
  if (!isIntegerWithin(value, minimum, maximum))
    throw buildError(`数值 ${String(value)} 超出 ${minimum}..${maximum}`);
  return value;
}

/** The row of an id that comes from outside. */
export const findRow = <T>(table: ById<T> | undefined, id: unknown): T | undefined =>
  isPositiveInteger(id) ? table?.[id] : undefined;
