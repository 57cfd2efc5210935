/*
 * Compares each pair in both directions, since `sameContent` walks the keys of its first argument
 * and the answer must not depend on which side that is.
 */
import { expect, test } from 'vitest';
import { sameContent } from './sameContent';

class Piece {
  readonly id = 1;
}

test.each<[unknown, unknown, boolean]>([
  [{ a: [1, { b: undefined }], c: null }, { c: null, a: [1, { b: undefined }] }, true],
  [{ a: [1, { b: 2 }] }, { a: [1, { b: 3 }] }, false],
  [new Piece(), new Piece(), true],
  [{ a: undefined }, { b: 1 }, false],
  [new Set([1]), new Set([2]), false],
  [[], {}, false],
])('%o and %o say the same: %s', (a, b, same) => {
  expect([sameContent(a, b), sameContent(b, a)]).toEqual([same, same]);
});
