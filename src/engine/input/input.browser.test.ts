/*
 * Checks how touches, keys and wheel turns reach the nodes of a running game, by comparing what
 * was heard, in order, with an expected list. Input comes from the tap and drag calls of
 * `TestGame`, straight through `game.input`, or as DOM events on the page; `hitTest` then picks
 * the target and the handlers write to the shared `log`. Boxes sit around the middle of the canvas
 * at (360, 801), so offsets count from there. A test that acts in several rounds empties or slices
 * `log` itself.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { game, Node } from '..';
import { TestGame } from '../testing/testGame';
import { Button, ClipMask, ScrollView } from '../ui';

let test: TestGame;
const log: string[] = [];

beforeEach(async () => {
  test = await TestGame.start();
  log.length = 0;
});
afterEach(() => test.end());

/**
 * Moves are not logged, so a drag shows up by its start and its end or cancel. These handlers run
 * on the way up, so a child logs before its parent.
 */
const listen = (node: Node, name: string) => {
  node.on('touch-start', () => log.push(`${name} start`));
  node.on('touch-end', () => log.push(`${name} end`));
  node.on('touch-cancel', () => log.push(`${name} cancel`));
};
/**
 * The hit test goes from the last child to the first, so the order in which boxes are added
 * decides which lies in front.
 */
const box = (name: string, parent: Node, size = 100) =>
  parent.addChild(new Node(name, { width: size, height: size }));

it('goes down through capture handlers, then up from the target, until stopped', () => {
  const outer = box('outer', test.canvas, 300);
  const inner = box('inner', outer);
  listen(outer, 'outer');
  listen(inner, 'inner');
  inner.on('touch-start', () => log.push('inner capture'), { capture: true });
  outer.on('touch-start', () => log.push('outer capture'), { capture: true });
  test.tap(inner);
  expect(log).toEqual([
    'outer capture',
    'inner capture',
    'inner start',
    'outer start',
    'inner end',
    'outer end',
  ]);
  log.length = 0;
  // A stop in the capture pass also ends the way up: neither box logs an end, and the last entry
  // is still from the start.
  inner.on('touch-end', (touch) => touch.stop(), { capture: true });
  test.tap(inner);
  expect(log.at(-1)).toBe('outer start');
});

it('lets decoration through, stops at blockers and clips, and cancels outside the target', () => {
  const below = box('below', test.canvas, 200);
  listen(below, 'below');
  const cover = box('cover', test.canvas, 200);
  test.tap(below);
  expect(log).toEqual(['below start', 'below end']);
  cover.blocksTouches = true;
  cover.opacity = 0;
  expect(game.input.nodeAt(360, 801)).toBe(cover);
  cover.active = false;
  const clip = box('clip', test.canvas, 50);
  clip.clipsTouches = true;
  listen(box('wide', clip, 200), 'wide');
  log.length = 0;
  // The clip reaches 25 units from the middle. At 60 it cuts off `wide`, which spans 100, and
  // `below` is hit; at 10 `wide` is. The drag ends 340 away, outside its target, hence the cancel.
  test.tapAt(360 + 60, 801);
  test.tapAt(360 + 10, 801);
  test.drag([370, 801], [700, 801]);
  expect(log).toEqual(['below start', 'below end', 'wide start', 'wide end', 'wide start', 'wide cancel']);
});

it('finds small controls with a finger beside them, as far as nothing else lies there', () => {
  const control = (name: string, parent: Node, size: number, x: number, y = 0) => {
    const node = box(name, parent, size);
    node.setPosition(x, y);
    node.addComponent(Button);
    return node;
  };
  const dark = control('dark', test.canvas, 720, 0);
  const panel = box('panel', test.canvas, 640);
  panel.blocksTouches = true;
  control('left', panel, 40, -100);
  control('right', panel, 40, -40);
  control('large', panel, 100, 60);
  control('corner', panel, 40, -300, 300);
  control('above list', panel, 40, 200, 130);
  const list = box('list', panel, 200);
  list.setPosition(200, 0);
  list.addComponent(ClipMask);
  list.addComponent(ScrollView, { content: box('content', list, 400) });
  control('row', list, 40, 0, -60);
  // Spans y 110 to 150 in a list that ends at 100. A finger at 95 is near enough, but the nearest
  // place, 111, is clipped away.
  control('gone', list, 40, 0, 130);
  control('covered', panel, 40, -200, -100);
  // Hides `covered` completely. A finger at y -125 is near that control, but its nearest place,
  // -119, hits the cover, so the panel keeps the touch.
  box('cover', panel, 80).set({ x: -200, y: -80 }).blocksTouches = true;

  // A control of 40 reaches (88 - 40) / 2 + 1 = 25 units from its inset edge. For `left` that edge
  // is -119: -143 is 24 away and finds it, -145 is 26 away and does not.
  const cases: [number, number, string][] = [
    [-143, 0, 'left'],
    [-145, 0, 'panel'],
    // The middle between two.
    [-72, 0, 'left'],
    [-68, 0, 'right'],
    [2, 0, 'right'],
    [12, 0, 'large'],
    // Beyond the panel, above the dark ground of the window.
    [-346, 300, 'dark'],
    [-342, 300, 'corner'],
    // A list keeps what is in it, and shows nothing of what was scrolled away.
    [200, 105, 'above list'],
    [200, 95, 'list'],
    [200, -95, 'row'],
    [200, -105, 'panel'],
    [-200, -125, 'panel'],
  ];
  const found = cases.map(([x, y]) => [x, y, game.input.nodeAt(360 + x, 801 + y)?.name]);
  expect(found).toEqual(cases);

  dark.on('click', () => log.push('dark'));
  const left = panel.child('left')!;
  left.on('click', () => log.push('left'));
  left.on('pressed', (down) => log.push(`pressed ${down}`));
  // Ends 21 units above the inset edge of `left`, still within 25, so it clicks; the next drag
  // ends 41 above and only releases the press.
  test.drag([360 - 140, 801], [360 - 100, 801 + 40]);
  test.drag([360 - 140, 801], [360 - 100, 801 + 60]);
  expect(log).toEqual(['pressed true', 'pressed false', 'left', 'pressed true', 'pressed false']);
});

it('hands a touch over: the old target is cancelled, the rest goes to the new one', () => {
  const list = box('list', test.canvas, 300);
  const row = box('row', list);
  listen(row, 'row');
  listen(list, 'list');
  // The cancel goes to the path below the taker, here just the row. Later moves call this again
  // without effect, since the list is the target by then.
  list.on('touch-move', (touch) => touch.takeOver(list), { capture: true });
  test.drag([360, 801], [380, 801]);
  expect(log).toEqual(['row start', 'list start', 'row cancel', 'list end']);
});

it('tells those above of the end when the target has gone or is hidden meanwhile', () => {
  const list = box('list', test.canvas, 300);
  const row = box('row', list);
  const content = box('content', list, 900);
  const scroll = list.addComponent(ScrollView, { content });
  listen(row, 'row');
  list.moveToFront();
  row.moveToFront();
  test.canvas.on('touch-cancel', () => log.push('canvas cancel'), { capture: true });
  game.input.start(1, 360, 801);
  // The path is fixed at the start, so a hidden row still hears its cancel; a destroyed one is
  // skipped, while the canvas above hears it both times.
  row.active = false;
  game.input.end(1, 360, 801);
  expect(log).toEqual(['row start', 'canvas cancel', 'row cancel']);
  row.active = true;
  game.input.start(1, 360, 801);
  row.destroy();
  test.frame();
  game.input.end(1, 360, 801);
  expect(log.slice(3)).toEqual(['row start', 'canvas cancel']);
  // A list whose row went under the finger can be dragged afterwards.
  test.drag([360, 801], [360, 901]);
  expect(scroll.offset.y).toBeGreaterThan(50);
});

it('lets a handler that fails neither keep the event from the others nor go unnoticed', () => {
  const report = vi.fn();
  vi.stubGlobal('reportError', report);
  const node = box('node', test.canvas);
  // Added before the logging handlers, so that a failure which broke off the event would keep
  // `node start` out of the log.
  node.on('touch-start', () => {
    throw new Error('broken');
  });
  listen(node, 'node');
  test.tap(node);
  vi.unstubAllGlobals();
  expect(log).toEqual(['node start', 'node end']);
  expect(report).toHaveBeenCalledOnce();
});

it('carries what the page tells: fingers, keys with their repeats, hiding and coming back', () => {
  const node = box('node', test.canvas);
  listen(node, 'node');
  const ends = [
    game.events.on('key-down', ({ code, repeat }) => log.push(`${code} ${repeat}`)),
    game.events.on('key-up', ({ code }) => log.push(`${code} up`)),
    game.events.on('show', () => log.push('show')),
    game.events.on('hide', () => log.push('hide')),
  ];
  const canvas = document.querySelector('canvas')!;
  for (const type of ['pointerdown', 'pointerup']) {
    // Scripted events are not trusted, so the page code skips pointer capture for them.
    canvas.dispatchEvent(new PointerEvent(type, { pointerId: 7, clientX: 360, clientY: 801 }));
  }
  window.dispatchEvent(new KeyboardEvent('keydown', { code: 'KeyG', repeat: true }));
  window.dispatchEvent(new KeyboardEvent('keyup', { code: 'KeyG' }));
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  hidden.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  for (const end of ends) end();
  expect(log).toEqual(['node start', 'node end', 'KeyG true', 'KeyG up', 'hide', 'show']);
});

it('takes the wheel from the page, but for a zoom', () => {
  // `dispatchEvent` returns false once a cancelable event was prevented, so the negation means
  // that the game took it.
  const takes = (ctrlKey: boolean) =>
    !document.querySelector('canvas')!.dispatchEvent(new WheelEvent('wheel', { ctrlKey, cancelable: true }));
  expect([takes(false), takes(true)]).toEqual([true, false]);
});

it('fits its part of the page also when that changes without the window', async () => {
  game.holder!.style.height = '1400px';
  // The resize observer reports in its own time and puts the fitting off to the next frame, so
  // frames are stepped until the height has changed.
  await vi.waitUntil(() => {
    test.frame();
    return game.screen.height === 1400;
  });
});
