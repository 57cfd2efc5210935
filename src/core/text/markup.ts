import { escapeMarkup } from '../../base/escapeMarkup';

export const colored = (color: string, markup: string): string => `<color=${color}>${markup}</color>`;

/** With a dark edge around the letters; nothing stays nothing. */
export const outlined = (markup: string, width = 2): string =>
  markup && `<outline color=#000000 width=${width}>${markup}</outline>`;

/** Plain words with every number, and the percent sign behind it, in a colour. */
export const colorNumbers = (words: string, color: string): string =>
  escapeMarkup(words).replace(/\d+(?:\.\d+)?%?/g, (number) => colored(color, number));
