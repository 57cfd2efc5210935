/*
 * Reads a numeric code from whatever the host reports about a failed advertisement and builds a
 * text from it, with a fallback for errors that say nothing.
 */
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { stringifyPlatformError } from '../hostCalls';

/** The host has no advertisement to show at present. */
export const NO_FILL = 1004;

interface AdError {
  errCode?: unknown;
  err_code?: unknown;
  code?: unknown;
}

export function getAdErrorCode(error: unknown): number | undefined {
  const { errCode, err_code, code } = (error ?? {}) as AdError;
  const given = errCode ?? err_code ?? code ?? '';
  // `Number('')` is 0, so an absent code would pass for code 0 without this case. The text
  // `'1004'` becomes 1004, and `'abc'` gives undefined.
  const number = given === '' ? Number.NaN : Number(given);
  return Number.isFinite(number) ? number : undefined;
}

/** With its code, by which the host's documentation explains it. */
export function formatAdError(error: unknown, fallback: string): string {
  const code = getAdErrorCode(error);
  if (code === NO_FILL) return text('sdk_ad_unavailable');
  const message = stringifyPlatformError(error) || fallback;
  // A message that already contains the code does not get it a second time.
  if (code === undefined || message.includes(String(code))) return message;
  return text('sdk_error_code', { message, code });
}

export const adErrorText = (error: unknown, fallback: TextKey): string =>
  formatAdError(error, text(fallback));
