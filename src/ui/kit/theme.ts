import { clamp } from '../../base/clamp';
/**
 * The look of the whole interface in numbers: a crypt lit by lanterns, cold stone behind, warm brass and
 * lamplight in front. Screens take colors, text styles and distances from here and never write their own.
 *
 * Lamplight (`accent`) is for the next thing to touch: one filled amber button in sight. Brass edges mark what
 * is selected, green is for free claims and advertisements, red for badges and for giving something away.
 */
export const colors = {
  outline: '#14121c',
  night: '#0d0f1a',
  page: '#191f31',
  well: '#121624',
  panel: '#1d2233',
  plate: '#2a3147',
  raised: '#3c4663',
  edgeShade: '#8a5a22',
  edge: '#c58a35',
  edgeLight: '#f0c060',
  accentShade: '#b9701f',
  accent: '#fac148',
  accentLight: '#ffe08a',
  free: '#548c36',
  freeLight: '#8ac653',
  danger: '#b3362f',
  dangerLight: '#e2574b',
  text: '#efe2c4',
  textTitle: '#ffe9b0',
  textBright: '#ffffff',
  textSoft: '#a9b1c4',
  textFaint: '#7d869e',
  textOnAccent: '#3a2208',
  textHit: '#ffd76a',
  good: '#9bd15a',
  bad: '#ff7a6b',
  frost: '#a9e2ff',
  arcane: '#b990ff',
  dim: 'rgba(9,10,18,0.8)',
  dimResult: 'rgba(9,10,18,0.9)',
} as const;

export interface Tones {
  /** Of the name. */
  readonly text: string;
  readonly light: string;
  readonly base: string;
  readonly shade: string;
}

export type Quality = 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8;
export type TalentQuality = 0 | Quality;

const tones = (text: string, light: string, base: string, shade: string): Tones => ({
  text,
  light,
  base,
  shade,
});

/** Frame, glow, detail card and name of a thing share the color of its quality. */
export const qualities: Readonly<Record<Quality, Tones>> = {
  1: tones('#ffffff', '#ffffff', '#c3c9d6', '#7d869e'),
  2: tones('#89b3ff', '#b3ccff', '#4f86ee', '#2b4f9f'),
  3: tones('#f5e984', '#fffcd2', '#efdc4c', '#98861f'),
  4: tones('#ce89ff', '#e3c2ff', '#a660ee', '#643799'),
  5: tones('#ffaa57', '#ffc48f', '#f07a22', '#97450f'),
  6: tones('#ff5757', '#ff9a9c', '#e2343f', '#8a1c2c'),
  7: tones('#a8f2ff', '#f2fdff', '#93e6f7', '#3b8ea5'),
  8: tones('#a8f2ff', '#ffffff', '#a8f2ff', '#3f97b4'),
};

/** Talents rank in an order of their own. */
export const talentQualities: Readonly<Record<TalentQuality, Tones>> = {
  0: tones('#b7b7b7', '#8f94a2', '#5c6172', '#3b3f4e'),
  1: tones('#ffffff', '#ffffff', '#c3c9d6', '#7d869e'),
  2: tones('#7ef771', '#b8f0a6', '#5fbf57', '#36793a'),
  3: tones('#86dbff', '#c4e6ff', '#4ea2ee', '#2a5f9c'),
  4: tones('#fff381', '#fffcd2', '#efdc4c', '#98861f'),
  5: tones('#d991ff', '#e3c2ff', '#a660ee', '#643799'),
  6: tones('#ffc076', '#ffc48f', '#f07a22', '#97450f'),
  7: tones('#ff6060', '#ff9a9c', '#e2343f', '#8a1c2c'),
  8: tones('#b9fffd', '#ffffff', '#a8f2ff', '#3f97b4'),
};

/** The quality of anything that came from a table or the server, kept within what can be drawn. */
export function qualityOf(value: number | null | undefined): Quality {
  return clamp(Math.trunc(value || 1), 1, 8) as Quality;
}

export const fonts = { body: 'Noto Sans SC', title: 'ZCOOL QingKe HuangYou' } as const;

export interface TextStyle {
  readonly font: string;
  readonly size: number;
  readonly weight: number;
  readonly line: number;
  readonly color: string;
  /** Width of a stroke under the letters, of which half shows. */
  readonly outline: number;
}

const style = (
  font: string,
  size: number,
  weight: number,
  line: number,
  color: string,
  outline = 0,
): TextStyle => ({ font, size, weight, line, color, outline });

/**
 * Headings, numbers and everything on pictures or buttons carry the outline; running text on slate and text on
 * amber do not. No text below 20. The title face only from 44 up, at one title a screen or window.
 */
export const textStyles = {
  display: style(fonts.title, 76, 400, 84, colors.textTitle, 10),
  title: style(fonts.title, 44, 400, 52, colors.textTitle, 7),
  heading: style(fonts.body, 30, 900, 40, colors.textTitle, 6),
  buttonLarge: style(fonts.body, 38, 900, 48, colors.textOnAccent),
  button: style(fonts.body, 28, 900, 36, colors.text, 5),
  buttonAccent: style(fonts.body, 28, 900, 36, colors.textOnAccent),
  number: style(fonts.body, 26, 900, 32, colors.text, 5),
  count: style(fonts.body, 24, 900, 28, colors.text, 5),
  item: style(fonts.body, 27, 900, 36, colors.text, 5),
  figure: style(fonts.body, 38, 900, 48, colors.text),
  cooldown: style(fonts.body, 46, 900, 56, colors.textBright, 8),
  hit: style(fonts.body, 54, 900, 64, colors.textHit, 9),
  strong: style(fonts.body, 26, 700, 36, colors.text),
  body: style(fonts.body, 24, 500, 36, colors.text),
  label: style(fonts.body, 22, 700, 28, colors.text, 5),
  caption: style(fonts.body, 22, 500, 28, colors.textSoft),
} as const satisfies Record<string, TextStyle>;

export type TextStyleName = keyof typeof textStyles;

/** Free room: 20 at the sides of the screen, 14 between neighbours, 32 between sections. */
export const space = { hair: 4, small: 8, medium: 14, large: 20, section: 32, pageSide: 20 } as const;

/** What a finger can hit. */
export const minimumTouch = 72;

export const states = {
  /** Greyscale and a little darker; the caption stays readable. */
  disabledBrightness: 0.82,
  lockedTint: '#6e6e6e',
  emptySlotTint: '#919191',
  emptySlotOpacity: 204,
} as const;

/** Seconds and sizes of the small motions that the kit plays itself. */
export const motion = {
  press: { scale: 0.94, seconds: 0.1 },
  pulse: { scale: 1.045, seconds: 0.24, times: 2 },
} as const;
