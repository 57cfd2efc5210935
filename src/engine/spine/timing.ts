import type { JsonKey } from './spineJson';

/** A curve is followed in so many straight pieces, as the editor itself shows it. */
const PIECES = 10;

/** Pieces are looked up by the stretch of time in which they lie; so many make a second. */
const STRETCHES = 60;

/** What a clip does before its first key: nothing. */
export const NOT_YET = -1;

/** Numbers of a piece: when it begins, the key that it leaves, the share of the way to the next key, its growth. */
const PIECE = 4;

/**
 * When keys are reached, and how far things have come on the way from each to the next. Curves are laid out
 * as straight pieces beforehand, so that all ways are followed alike.
 */
export class Timing {
  readonly end: number;
  readonly #pieces: Float64Array;
  /** By stretch: the piece that runs at its beginning. */
  readonly #starts: Int16Array;

  constructor(keys: readonly JsonKey[]) {
    const pieces = keys.flatMap((key, i) => piecesFrom(key, i, keys[i + 1]));
    this.end = keys.at(-1)?.time ?? 0;
    // The one behind the last never begins.
    this.#pieces = Float64Array.of(...pieces.flat(), Number.POSITIVE_INFINITY);
    let begun = 0;
    this.#starts = Int16Array.from({ length: Math.ceil(this.end * STRETCHES) + 1 }, (_, i) => {
      while (begun < pieces.length && pieces[begun]![0] <= i / STRETCHES) begun++;
      return begun === 0 ? NOT_YET : (begun - 1) * PIECE;
    });
  }

  /** The piece that runs at a time, or `NOT_YET`. */
  pieceAt(time: number): number {
    const pieces = this.#pieces;
    const starts = this.#starts;
    const stretch = Math.min(Math.max(0, Math.floor(time * STRETCHES)), starts.length - 1);
    let piece = starts[stretch]!;
    for (let next = piece === NOT_YET ? 0 : piece + PIECE; pieces[next]! <= time; next += PIECE) piece = next;
    return piece;
  }

  /** The key that was reached last. */
  keyOf(piece: number): number {
    return this.#pieces[piece + 1]!;
  }

  /** How much of the way to the next key is done; curves may lead beyond either. 0 after the last key. */
  shareOf(piece: number, time: number): number {
    const pieces = this.#pieces;
    return pieces[piece + 2]! + (time - pieces[piece]!) * pieces[piece + 3]!;
  }
}

type Piece = readonly [time: number, key: number, share: number, slope: number];

function piecesFrom(from: JsonKey, key: number, to: JsonKey | undefined): Piece[] {
  const { time = 0, curve, c2 = 0, c3 = 1, c4 = 1 } = from;
  const length = (to?.time ?? 0) - time;
  if (to && length < 0) throw new Error(`the key at "${to.time}" comes after one at "${time}"`);
  if (!to || length === 0 || curve === 'stepped') return [[time, key, 0, 0]];
  if (curve === undefined) return [[time, key, 0, 1 / length]];
  if (typeof curve !== 'number') throw new Error(`the curve "${curve}" is not supported`);
  const points = Array.from({ length: PIECES + 1 }, (_, i) => ({
    time: time + length * bezier(curve, c3, i / PIECES),
    share: bezier(c2, c4, i / PIECES),
  }));
  return points.slice(0, -1).map((point, i) => {
    const next = points[i + 1]!;
    const lasts = next.time - point.time;
    return [point.time, key, point.share, lasts > 0 ? (next.share - point.share) / lasts : 0];
  });
}

/** One coordinate of the curve from 0 to 1 with two control points between them. */
function bezier(first: number, second: number, t: number): number {
  const rest = 1 - t;
  return 3 * rest * rest * t * first + 3 * rest * t * t * second + t * t * t;
}
