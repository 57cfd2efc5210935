import { isFilledText, isRecord } from '../base/checks';
import { GameError } from '../base/gameError';
import { createApplicationLogger } from './logger';
import type { TextKey } from './text/builtInTexts';
import { text } from './text/text';

const logger = createApplicationLogger('Failure');

/**
 * What a player reads about anything that failed: the game's own words, or those of the platform that he plays on.
 * Browsers, files and faults of the program speak of addresses and types. The log keeps that.
 */
export function sentenceOf(error: unknown, otherwise: TextKey = 'common_network_retry'): string {
  if (error instanceof GameError && error.message) return error.message;
  const words = isRecord(error) && !(error instanceof Error) ? [error.message, error.errMsg] : [error];
  const told = words.find(isFilledText);
  if (told) return told;
  logger.error('No words for the player:', error);
  return text(otherwise);
}
