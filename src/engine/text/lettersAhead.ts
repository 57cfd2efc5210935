import type { Undo } from '../../base/undo';
import { game } from '../core/game';
import { faceOf } from './face';
import { glyphAtlas } from './glyphAtlas';
import { drawnOutline, drawnSize } from './textView';

/** Letters in one style, as labels name it. */
export interface LetterSet {
  readonly font: string;
  readonly weight: number;
  readonly size: number;
  readonly outline: number;
  readonly characters: string;
}

/** So much of an idle moment is left over, in milliseconds. */
const SPARE = 1;
/** For browsers that do not say how long a moment lasts. */
const MOMENT = 4;

function* drawEach(sets: readonly LetterSet[]): Generator<void> {
  for (const { font, weight, size, outline, characters } of sets) {
    for (const character of characters) {
      // Looked up each time: a change of size or fonts may have thrown everything away.
      const face = faceOf(font, weight, false);
      const pixels = drawnSize(size);
      face.advance(character);
      glyphAtlas.strike(face, pixels, drawnOutline(outline, pixels / size)).glyph(character);
      yield;
    }
  }
}

/** Draws letters while the game has nothing else to do: a screen full of new ones would stand still as it opens. */
export function drawLettersAhead(sets: readonly LetterSet[]): Undo {
  const letters = drawEach(sets);
  let cancel: Undo = () => {};
  const work = (left: () => number) => {
    let done = false;
    while (!done && left() > SPARE) done = letters.next().done === true;
    glyphAtlas.send(game.renderer);
    if (!done) cancel = whenIdle(work);
  };
  cancel = whenIdle(work);
  return () => cancel();
}

function whenIdle(work: (left: () => number) => void): Undo {
  if (typeof requestIdleCallback === 'function') {
    const request = requestIdleCallback((moment) => work(() => moment.timeRemaining()));
    return () => cancelIdleCallback(request);
  }
  const request = setTimeout(() => {
    const end = performance.now() + MOMENT;
    work(() => end - performance.now());
  }, 50);
  return () => clearTimeout(request);
}
