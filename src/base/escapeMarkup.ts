const ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** Words from players, tables or the server as marked-up text shows them: as they stand. */
export const escapeMarkup = (words: string): string => words.replace(/[&<>]/g, (sign) => ENTITIES[sign]!);
