import type { ScreenName } from '../src/startup/screens';
import type { UIKey } from '../src/ui/views/viewTypes';
import { Lamps } from './example';
import type { ScreenState } from './openScreen';

export interface NamedState extends ScreenState {
  readonly screen: ScreenName | UIKey;
  /** A battle, which needs running frames to open, and has tests of its own. */
  readonly isBattle?: boolean;
}

export type States = Readonly<Record<string, NamedState>>;

const files = import.meta.glob<{ states: States }>('./states/*.ts', { eager: true });

/**
 * Screens in states worth looking at, a file a room: `gallery.html#reward`, or `node tools/screenshot.mjs reward`.
 * A screen without a state opens under its own name, as a new player finds it.
 */
export const STATES: States = Object.assign(
  { example: { screen: Lamps } },
  ...Object.values(files).map(({ states }) => states),
);
