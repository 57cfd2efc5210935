import { escapeMarkup } from '../../base/escapeMarkup';

export const colored = (color: string, markup: string): string => `<color=${color}>${markup}</color>`;

/** Plain words with every number, and the percent sign behind it, in a colour. */
export const colorNumbers = (words: string, color: string): string =>
  escapeMarkup(words).replace(/\d+(?:\.\d+)?%?/g, (number) => colored(color, number));
