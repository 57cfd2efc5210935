/** Red, green, blue and opacity, 0 to 1. */
export type Color = readonly [r: number, g: number, b: number, a: number];

/** Compared by identity: most things are drawn in their own colours. */
export const WHITE: Color = [1, 1, 1, 1];

const TEXT = /^[0-9a-f]{6}([0-9a-f]{2})?$/i;

/** As files write it: 'ff8f7dff', or without the opacity. */
export function readColor(text: string | undefined): Color {
  if (text === undefined || /^f{6}(ff)?$/i.test(text)) return WHITE;
  if (!TEXT.test(text)) throw new Error(`"${text}" is no colour`);
  const share = (at: number) => Number.parseInt(text.slice(at, at + 2), 16) / 255;
  return [share(0), share(2), share(4), text.length > 6 ? share(6) : 1];
}
