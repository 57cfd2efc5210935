import { clamp } from '../../../base/clamp';

/** What is played: a whole batch, or one die that was thrown again. */
export interface DrawPlayback {
  readonly cards: number;
  readonly dice: number;
  /** The cards turn over as well. */
  readonly reveal: boolean;
  /** Counted from 0; -1 for a whole batch. */
  readonly rethrown: number;
}

/** Seconds from here on. */
const DIE_DELAYS = [0, 0.5, 0.2, 0.7, 1] as const;
const CARD_STAGGER = 0.5;
const CARD_TURN = 1.467;
const CARD_SHOWN = 0.78;
const GLOW_RAMP = 0.65;
const FACE_SHOWN = 2.1;
const FIRST_FLIGHT = 0.1;
const FLIGHT_STAGGER = 0.2;
const PULSE = 0.3;
const TURNED_LONG_AGO = 100;

/** From the die to the badge. */
export const FLIGHT = 1.2;
/** The trail fades after its head has arrived. */
export const TRAIL = (48 / 26) * FLIGHT;
/** The points stay at the badge for a moment, and fade at the end of it. */
export const POINTS_SHOWN = 1.3;
export const POINTS_FADE = 0.1;
const LAST_EFFECT = Math.max(TRAIL, 2.2);

/** A whole batch of several dice does not start all at once. */
export const dieStart = ({ dice, rethrown }: DrawPlayback, die: number): number =>
  rethrown < 0 && dice > 1 ? DIE_DELAYS[die]! : 0;

/** When all dice lie and the results are shown. */
export function settled(playback: DrawPlayback): number {
  const starts = DIE_DELAYS.slice(0, playback.dice).map((_, die) => dieStart(playback, die));
  return playback.dice > 0 ? FACE_SHOWN + Math.max(...starts) : 0;
}

export const flightStart = (playback: DrawPlayback, die: number): number =>
  settled(playback) + FIRST_FLIGHT + FLIGHT_STAGGER * die;

/** How long ago the card began to turn; the last one begins. */
export const cardTime = ({ reveal, cards }: DrawPlayback, card: number, time: number): number =>
  reveal ? time - CARD_STAGGER * (cards - 1 - card) : TURNED_LONG_AGO;

export const isCardShown = (cardSeconds: number): boolean => cardSeconds >= CARD_SHOWN;
export const isFaceShown = (dieSeconds: number): boolean => dieSeconds >= FACE_SHOWN;

/** From 0 to 1 after the front of the card has appeared. */
export const glowShare = (cardSeconds: number): number => clamp((cardSeconds - CARD_SHOWN) / GLOW_RAMP, 0, 1);

/** How far the badge swells when points have arrived so long ago. */
export const pulseAt = (sinceArrival: number): number =>
  sinceArrival >= 0 && sinceArrival < PULSE ? Math.sin((sinceArrival / PULSE) * Math.PI) : 0;

export function playbackEnd(playback: DrawPlayback): number {
  const { cards, dice, reveal } = playback;
  const cardsEnd = reveal && cards > 0 ? CARD_TURN + CARD_STAGGER * (cards - 1) : 0;
  const diceEnd = dice > 0 ? flightStart(playback, dice - 1) + LAST_EFFECT : 0;
  return Math.max(cardsEnd, diceEnd);
}
