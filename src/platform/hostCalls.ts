import { isRecord } from '../base/checks';
import type { TextKey } from '../core/text/builtInTexts';
import { text } from '../core/text/text';

/** The two answers that a mini-game host gives to most of its functions. */
export interface HostCallbacks<R = unknown> {
  success(record: R): void;
  fail(failure: unknown): void;
}

/** A host function that takes one record with its parameters and its two callbacks. */
export type HostFunction<R = unknown> = (params: HostCallbacks<R>) => unknown;

/**
 * Calls such a function and waits for its answer; a failure rejects with the host's own record. The call
 * itself happens at once: some functions only work within the touch that asked for them.
 */
export function callAsync<R>(fn: HostFunction<R>, thisArg: unknown, params: object = {}): Promise<R> {
  return new Promise((success, fail) => {
    fn.call(thisArg, { ...params, success, fail });
  });
}

type HostAnswer<R> =
  { success: true; raw: R; errMsg?: undefined } | { success: false; raw: unknown; errMsg: string };

/** The same for those who never fail. */
export async function askHost<R>(
  fn: HostFunction<R>,
  thisArg: unknown,
  params: object | undefined,
  failed: TextKey,
): Promise<HostAnswer<R>> {
  try {
    return { success: true, raw: await callAsync(fn, thisArg, params) };
  } catch (error) {
    return hostFailure(error, failed);
  }
}

export function debugLog(tag: string, enabled: boolean | undefined, label: string, data?: unknown): void {
  if (!enabled) return;
  const line = `[${tag}] ${label}`;
  if (data === undefined) console.log(line);
  else console.log(line, data);
}

/** What a platform's failure says, whatever was thrown; empty when it says nothing. */
export function stringifyPlatformError(error: unknown): string {
  if (error === undefined || error === null) return '';
  if (typeof error === 'string') return error;
  const { errMsg, message } = error as { errMsg?: unknown; message?: unknown };
  try {
    return String(errMsg ?? message ?? JSON.stringify(error));
  } catch {
    return String(error);
  }
}

/** A failed operation: the failure's own text goes before the one for the case. */
export const hostFailure = (raw: unknown, otherwise: TextKey) =>
  ({ success: false, raw, errMsg: stringifyPlatformError(raw) || text(otherwise) }) as const;

/** The text of the failure record itself, where hosts also fail with things that no player should read. */
export function errMsgOf(error: unknown): string {
  return isRecord(error) && typeof error.errMsg === 'string' ? error.errMsg : '';
}

/** A value of a host as text without spaces around it; nothing gives the empty text. */
export const trimmedText = (value: unknown): string => String(value ?? '').trim();
