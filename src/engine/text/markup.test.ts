/*
 * Checks the texts and styles that `parseMarkup` yields for a source, after joining neighbouring
 * pieces of one style.
 */
import { expect, it } from 'vitest';
import { parseMarkup } from './markup';

// Where tags cross, as in the last row, the outer pair counts and both halves of the inner one
// stay text.
it.each([
  ['plain', [['plain', {}]]],
  [
    'a<b>b<color=#FF0000>c</color></b>',
    [
      ['a', {}],
      ['b', { bold: true }],
      ['c', { bold: true, color: '#FF0000' }],
    ],
  ],
  ['<outline color=#000000 width=2>x</outline>', [['x', { outlineColor: '#000000', outlineWidth: 2 }]]],
  ['<size=30>x</size>', [['x', { size: 30 }]]],
  ['a<br/>b', [['a\nb', {}]]],
  ['1 &lt; 2 &amp;lt; &nbsp;', [['1 < 2 &lt; &nbsp;', {}]]],
  // Whatever is no tag, or has no partner, is text.
  ['<skill> < 3 > 2', [['<skill> < 3 > 2', {}]]],
  ['<b>open', [['<b>open', {}]]],
  ['shut</b>', [['shut</b>', {}]]],
  ['<color=red>x</color>', [['<color=red>x</color>', {}]]],
  [
    '<img src=x onerror=alert(1)><a href="javascript:1">',
    [['<img src=x onerror=alert(1)><a href="javascript:1">', {}]],
  ],
  [
    '<b>x<size=30>y</b>z</size>',
    [
      ['x<size=30>y', { bold: true }],
      ['z</size>', {}],
    ],
  ],
])('reads %s', (source, expected) => {
  const runs: [string, object][] = [];
  for (const { text, style } of parseMarkup(source)) {
    const last = runs.at(-1);
    // Styles are compared by identity: pieces with equal but separate style objects stay apart,
    // and a row expecting one run then fails.
    if (last?.[1] === style) last[0] += text;
    else runs.push([text, style]);
  }
  expect(runs).toEqual(expected);
});
