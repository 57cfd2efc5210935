/*
 * Renders a straight stretch running into a quarter bend and samples colours across both, so a
 * line that thins or swells in the bend fails.
 */
import { expect, it } from 'vitest';
import { Node } from '../core/node';
import { TestGame } from '../testing/testGame';
import { Curves } from './curves';

it('draws a bend as wide as the straight line before it, with one stroke on the other', async () => {
  const test = await TestGame.start();
  const strokes = [
    { width: 40, color: '#ff0000' },
    { width: 10, color: '#0000ff' },
  ];
  // To the right, and around a quarter circle of radius 200 upwards.
  const points = [
    { x: -200, y: 0 },
    { x: -200, y: 0 },
    { x: 0, y: 0 },
    { x: 0, y: 0 },
    { x: 110.5, y: 0 },
    { x: 200, y: 89.5 },
    { x: 200, y: 200 },
  ];
  test.canvas.addChild(new Node('Curves')).addComponent(Curves, { curves: [{ points, strokes }] });
  test.frame();
  const red = [255, 0, 0];
  const blue = [0, 0, 255];
  // Halfway round the bend, whose centre is (0, 200): 0 gives about (141.4, 58.6), and positive
  // distances lie on its outer side.
  const around = (distance: number): [number, number] => [
    (200 + distance) * Math.SQRT1_2,
    200 - (200 + distance) * Math.SQRT1_2,
  ];
  // Half widths are 20 for red and 5 for blue, so 17 is still red and 23 below is past both.
  const inside = test.colorsAt([-100, 0], [-100, 17], [-100, -17], around(0), around(17), around(-17));
  expect(inside).toEqual([blue, red, red, blue, red, red]);
  for (const color of test.colorsAt([-100, 23], [-100, -23], around(23), around(-23)))
    expect([red, blue]).not.toContainEqual(color);
  test.end();
});
