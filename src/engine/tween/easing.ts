/**
 * Turns the elapsed share of a tween segment into the share of its change to apply; backOut runs
 * past 1 before it settles there.
 */
export type Easing = (t: number) => number;

/** Ways from 0 to 1 over the time from 0 to 1. */
export const easings = {
  linear: (t: number) => t,
  quadIn: (t: number) => t * t,
  quadOut: (t: number) => t * (2 - t),
  cubicOut: (t: number) => 1 - (1 - t) ** 3,
  sineOut: (t: number) => Math.sin((t * Math.PI) / 2),
  sineInOut: (t: number) => 0.5 * (1 - Math.cos(Math.PI * t)),
  backOut: (t: number) => 1 + 2.70158 * (t - 1) ** 3 + 1.70158 * (t - 1) ** 2,
} satisfies Record<string, Easing>;

export type EasingName = keyof typeof easings;
