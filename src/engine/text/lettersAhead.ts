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

/** For so many milliseconds at a time, so that a touch never waits for it. */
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
  const work = () => {
    const end = performance.now() + MOMENT;
    let done = false;
    while (!done && performance.now() < end) done = letters.next().done === true;
    glyphAtlas.send(game.renderer);
    if (!done) cancel = whenIdle(work);
  };
  cancel = whenIdle(work);
  return () => cancel();
}

function whenIdle(work: () => void): Undo {
  if (typeof requestIdleCallback === 'function') {
    const request = requestIdleCallback(work);
    return () => cancelIdleCallback(request);
  }
  const request = setTimeout(work, 50);
  return () => clearTimeout(request);
}
