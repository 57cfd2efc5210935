import type { Undo } from '../../base/undo';
import { game } from '../core/game';
import { workAside } from '../core/idle';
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

/** What figures are written with. Any two of them may meet. */
const FIGURES = '0123456789.+-%/';

function* drawEach(sets: readonly LetterSet[]): Generator<void> {
  for (const { font, weight, size, outline, characters } of sets) {
    for (const character of characters) {
      // Looked up each time: a change of size or fonts may have thrown everything away.
      const face = faceOf(font, weight, false);
      const pixels = drawnSize(size);
      face.advance(character);
      glyphAtlas.strike(face, pixels, drawnOutline(outline, pixels / size)).glyph(character);
      yield;
      if (!FIGURES.includes(character)) continue;
      for (const next of FIGURES) face.kerning(character, next);
      yield;
    }
  }
}

/** Draws letters while the game has nothing else to do: a screen full of new ones would stand still as it opens. */
export const drawLettersAhead = (sets: readonly LetterSet[]): Undo =>
  workAside(drawEach(sets), (done) => {
    if (done) glyphAtlas.keepRoom();
    glyphAtlas.send(game.renderer);
  });
