const ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** Words from tables and the server as they stand, for a place where tags would be read. */
export const escapeMarkup = (words: string): string => words.replace(/[&<>]/g, (sign) => ENTITIES[sign]!);

export const colored = (color: string, markup: string): string => `<color=${color}>${markup}</color>`;

export const outlined = (color: string, width: number, markup: string): string =>
  `<outline color=${color} width=${width}>${markup}</outline>`;

/** Escaped words with every number, and the percent sign behind it, in a colour. */
export const colorNumbers = (words: string, color: string): string =>
  escapeMarkup(words).replace(/\d+(?:\.\d+)?%?/g, (number) => colored(color, number));
