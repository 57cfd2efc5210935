import { isIdText } from '../../base/decimals';
import { type Long, longToDecimalString } from '../../base/longValue';

/** A 64-bit number as it may come: from a message, from a table or as text. */
export type ProtocolNumber = Long | string | number;

/** Settlements carry health as a 32-bit number. */
export const HIGHEST_HEALTH = 2147483647;

/** The canonical text of a positive 64-bit id; nothing for anything else. */
export function positiveIdText(value: ProtocolNumber | null | undefined): string | undefined {
  if (typeof value === 'number' && !Number.isSafeInteger(value)) return undefined;
  const id = longToDecimalString(value, '');
  return isIdText(id) ? id : undefined;
}

export function protocolPositiveId(value: ProtocolNumber | null | undefined, label: string): string {
  const id = positiveIdText(value);
  if (id === undefined) throw new Error(`${label}: invalid 64-bit ID`);
  return id;
}

/** Not a safe integer when the value is none or was cut on its way. */
export function exactNumber(value: ProtocolNumber | null | undefined): number {
  const digits = longToDecimalString(value, '');
  return /^-?[0-9]+$/.test(digits) ? Number(digits) : Number.NaN;
}
