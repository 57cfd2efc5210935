import { clamp } from '../../base/clamp';

/**
 * The look of the whole interface in numbers: a crypt lit by lanterns, cold stone behind, warm brass and
 * lamplight in front. Screens take colors and text styles from here and never write their own.
 *
 * Lamplight (`accent`) is for the next thing to touch: one filled amber button in sight. Brass edges mark what
 * is selected, green is for free claims and advertisements, red for badges and for giving something away.
 */
export const colors = {
  outline: '#14121c',
  night: '#0d0f1a',
  page: '#191f31',
  well: '#121624',
  plate: '#2a3147',
  raised: '#3c4663',
  edgeLight: '#f0c060',
  accent: '#fac148',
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
  dim: 'rgba(9,10,18,0.8)',
  dimResult: 'rgba(9,10,18,0.9)',
} as const;

export type Quality = 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8;
export type TalentQuality = 0 | Quality;

/** The color of a thing's name. */
export const qualities: Readonly<Record<Quality, string>> = {
  1: '#ffffff',
  2: '#89b3ff',
  3: '#f5e984',
  4: '#ce89ff',
  5: '#ffaa57',
  6: '#ff5757',
  7: '#a8f2ff',
  8: '#a8f2ff',
};

/** Talents rank in an order of their own: the colors of their words and of the light behind them. */
export const talentQualities: Readonly<Record<TalentQuality, { text: string; glow: string }>> = {
  0: { text: '#b7b7b7', glow: '#5c6172' },
  1: { text: '#ffffff', glow: '#c3c9d6' },
  2: { text: '#7ef771', glow: '#5fbf57' },
  3: { text: '#86dbff', glow: '#4ea2ee' },
  4: { text: '#fff381', glow: '#efdc4c' },
  5: { text: '#d991ff', glow: '#a660ee' },
  6: { text: '#ffc076', glow: '#f07a22' },
  7: { text: '#ff6060', glow: '#e2343f' },
  8: { text: '#b9fffd', glow: '#a8f2ff' },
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

export const states = {
  emptySlotTint: '#919191',
  emptySlotOpacity: 204,
} as const;

/** Seconds and sizes of the small motions that the kit plays itself. */
export const motion = {
  press: { scale: 0.94, seconds: 0.1 },
  pulse: { scale: 1.045, seconds: 0.24, times: 2 },
} as const;
