/*
 * Builds the refused result, looking its message up by text key.
 */
import type { TextKey } from '../core/text/builtInTexts';
import { type TextParams, text } from '../core/text/text';

export const failure = (key: TextKey, params?: TextParams): { success: false; errMsg: string } => ({
  success: false,
  errMsg: text(key, params),
});
