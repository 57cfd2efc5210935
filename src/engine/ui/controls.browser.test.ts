/*
 * Drives the controls in a running test game: touches, wheel turns and DOM events go in, and the
 * resulting positions, sizes and emitted events are compared. A game starts before each test and
 * ends after it, so the tests share no nodes. Touch points count y upwards, and a node added to
 * the canvas without a position covers the point (360, 801), which is why so many touches aim
 * there. Tweens, rolling and clips are moved on by asking for frames of a given length.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { game, Node, type NodeProps } from '..';
import { AnimationClip } from '../assets/plainAssets';
import { TestGame } from '../testing/testGame';
import {
  Alignment,
  Button,
  ClipMask,
  ClipPlayer,
  EditBox,
  Layout,
  ProgressBar,
  ScrollView,
  Slider,
  Sprite,
} from '.';

let test: TestGame;

beforeEach(async () => {
  test = await TestGame.start();
});
afterEach(() => test.end());

/**
 * The node joins its parent before it gets components, so that one which needs the parent at once,
 * such as Alignment, finds it.
 */
function add(parent: Node, props: NodeProps, name = 'Node'): Node {
  return parent.addChild(new Node(name, props));
}

describe('button', () => {
  it('clicks inside the touch end, after the node’s other handlers and before the touch is over', () => {
    const node = add(test.canvas, { width: 100, height: 50 });
    const seen: string[] = [];
    const button = node.addComponent(Button);
    // This handler is registered first and runs in the capture phase, yet its callback has to come
    // last: afterDispatch waits for the whole dispatch, while the button's afterNode waits only
    // for the handlers of its node.
    test.canvas.on('touch-end', (touch) => touch.afterDispatch(() => seen.push('over')), { capture: true });
    node.on('touch-end', () => seen.push('end'));
    node.on('click', () => seen.push('click'));
    test.tap(node);
    expect(seen).toEqual(['end', 'click', 'over']);

    button.interactable = false;
    test.tap(node);
    // The first tap left three entries, so the slice holds only what the second one added.
    expect(seen.slice(3)).toEqual(['end', 'over']);
  });

  it('does not click when the finger leaves or a capture handler stops the touch', () => {
    const node = add(test.canvas, { width: 100, height: 50 });
    node.addComponent(Button);
    let clicks = 0;
    node.on('click', () => clicks++);
    // The node reaches 25 above its middle, so a finger that ends 100 higher has left it and the
    // button is no longer touched.
    test.drag([360, 801], [360, 901]);
    // Stopped in the capture phase, the end of the touch does not come down to the node, and the
    // button has nothing to finish. What `on` returns takes the handler off again.
    const open = test.canvas.on('touch-end', (touch) => touch.stop(), { capture: true });
    test.tap(node);
    expect(clicks).toBe(0);
    open();
    test.tap(node);
    expect(clicks).toBe(1);
  });

  it('shrinks while held, and is at rest for whoever answers the click', () => {
    const node = add(test.canvas, { width: 100, height: 50, scale: 2 });
    node.addComponent(Button, { zoom: 0.5, duration: 0.1 });
    let atClick = 0;
    node.on('click', () => {
      atClick = node.scaleX;
    });
    game.input.start(1, 360, 801);
    // Three frames of 0.05 s outlast the transition of 0.1 s, so the scale has arrived at 2 * 0.5
    // = 1.
    test.frame(0.05, 3);
    expect(node.scaleX).toBe(1);
    game.input.end(1, 360, 801);
    // The button goes back to its rest scale before it emits the click, and only afterwards jumps
    // to the small scale to play the way back.
    expect(atClick).toBe(2);
    test.frame(0.05, 3);
    expect(node.scaleX).toBe(2);
  });
});

describe('alignment', () => {
  it('keeps edges, stretches between two, and follows the parent before its listeners hear', () => {
    const parent = add(test.canvas, { width: 200, height: 100 });
    const child = add(parent, { width: 10, height: 10 });
    child.addComponent(Alignment, { left: 5, right: 15, top: 20 });
    // The width is 200 - 5 - 15 = 180. The parent's box begins at -100, so the middle lies at -100
    // + 5 + 90 = -5; vertically it is 50 - 20 - 5 = 25.
    expect([child.x, child.y, child.width]).toEqual([-5, 25, 180]);

    const half = add(parent, { width: 10, height: 10 });
    half.addComponent(Alignment, { bottom: 0.1, relativeBottom: true, centerX: 3 });
    let heard = 0;
    parent.on('size-changed', () => {
      heard = child.width;
    });
    parent.setSize(400, 200);
    // The child is stretched to 400 - 5 - 15 = 380 before the parent's own listeners are called.
    expect(heard).toBe(380);
    // The relative margin is now 0.1 * 200 = 20, which puts the middle at -100 + 20 + 5 = -75.
    expect([half.x, half.y]).toEqual([3, -75]);
  });
});

describe('scroll view', () => {
  function list(props: Partial<Pick<ScrollView, 'horizontal' | 'vertical'>> = {}) {
    const node = add(test.canvas, { width: 200, height: 300 });
    node.addComponent(ClipMask);
    // Anchored at its upper left corner, so that the content's position is the place of that
    // corner in the view.
    const content = add(node, { width: 500, height: 1000, anchorX: 0, anchorY: 1 });
    const view = node.addComponent(ScrollView, { content, ...props });
    return { node, content, view };
  }

  it('counts offsets from the upper left corner and keeps them inside the content', () => {
    const { node, content, view } = list({ horizontal: true });
    let moves = 0;
    node.on('scrolling', () => moves++);
    expect([content.x, content.y]).toEqual([-100, 150]);
    // Content less view: 500 - 200 across and 1000 - 300 down.
    expect(view.maxOffset).toEqual({ x: 300, y: 700 });
    view.scrollTo(50, 5000);
    expect(view.offset).toEqual({ x: 50, y: 700 });
    // Scrolling right moves the content left, from -100 to -150; scrolling down moves it up, from
    // 150 to 850.
    expect([content.x, content.y]).toEqual([-150, 850]);
    content.height = 600;
    // Shorter content leaves only 600 - 300 = 300 to scroll, and the offset is brought back to
    // that without another call.
    expect(view.offset).toEqual({ x: 50, y: 300 });
    view.scrollTo(50, 0, 0.2);
    test.frame(0.05, 5);
    expect(view.offset).toEqual({ x: 50, y: 0 });
    expect(moves).toBeGreaterThan(4);
  });

  it('takes a drag away from what lies below, goes on by itself and springs back from its end', () => {
    const { content, view } = list();
    const cell = add(content, { width: 200, height: 1000, anchorX: 0, anchorY: 1 });
    cell.addComponent(Button);
    const seen: string[] = [];
    for (const type of ['touch-cancel', 'click'] as const) cell.on(type, () => seen.push(type));
    test.drag([360, 700], [360, 900], 10);
    // The button below loses its touch as soon as the view takes the drag, so no click follows
    // when the finger lifts.
    expect(seen).toEqual(['touch-cancel']);
    const left = view.offset.y;
    expect(left).toBeGreaterThan(150);
    test.frame(1 / 60, 10);
    expect(view.offset.y).toBeGreaterThan(left + 10);

    view.scrollTo(0, 0);
    test.drag([360, 900], [360, 700], 10);
    // Pulling down at the top draws the content past its end, which shows as a negative offset
    // until it springs back.
    expect(view.offset.y).toBeLessThan(-20);
    test.frame(1 / 60, 180);
    expect(view.offset.y).toBe(0);
    seen.length = 0;
    test.tapAt(360, 801);
    expect(seen).toEqual(['click']);
  });

  it('follows the finger that draws, though another rests on it, and rolls no further in a long frame', () => {
    const { content, view } = list();
    // Long enough that the end of the content is not what stops the rolling.
    content.height = 100_000;
    // The resting finger moves by 2 only, too little to draw the list, and stays down while the
    // other one drags.
    game.input.start(1, 300, 801);
    game.input.move(1, 300, 803);
    test.drag([360, 700], [360, 900], 10);
    const left = view.offset.y;
    expect(left).toBeGreaterThan(150);
    test.frame(5);
    // One frame of five seconds must not turn into five seconds of travel at the speed of the
    // finger.
    expect(view.offset.y).toBeLessThan(left + 2000);
    game.input.end(1, 300, 803);
  });

  it('rolls as far on a display that is faster than the finger’s moves come', () => {
    const { content, view } = list();
    content.height = 100_000;
    const rolls = [1, 2].map((framesPerMove) => {
      view.scrollTo(0, 0);
      game.input.start(1, 360, 700);
      for (let y = 730; y <= 940; y += 30) {
        game.input.move(1, 360, y);
        // Either way 1/60 s passes for each move of 30; in the second round it is split into two
        // frames, one of which sees no move.
        test.frame(1 / 60 / framesPerMove, framesPerMove);
      }
      game.input.end(1, 360, 940);
      const left = view.offset.y;
      test.frame(1 / 60, 300);
      return view.offset.y - left;
    });
    expect(rolls[0]).toBeGreaterThan(500);
    // A precision of -1 allows a difference of less than 5 units.
    expect(rolls[1]).toBeCloseTo(rolls[0]!, -1);
  });

  it('leaves drags across its direction to a strip inside it', () => {
    const outer = list();
    const strip = add(outer.content, { width: 200, height: 1000, anchorX: 0, anchorY: 1 });
    const row = add(strip, { width: 800, height: 1000 });
    const inner = strip.addComponent(ScrollView, { content: row, horizontal: true, vertical: false });
    // 100 across and 20 up: mostly sideways, so the strip takes it and the list around it stays at
    // 0.
    test.drag([400, 801], [300, 821], 10);
    expect(inner.offset.x).toBeGreaterThan(80);
    expect(outer.view.offset.y).toBe(0);
    // Three seconds let the strip come to rest before the next touch.
    test.frame(1 / 60, 180);
    test.drag([360, 700], [370, 800], 10);
    expect(outer.view.offset.y).toBeGreaterThan(80);
  });

  it('follows the wheel as far as it can, then leaves it to the list around it', () => {
    const outer = list();
    const strip = add(outer.content, { width: 200, height: 300, anchorX: 0, anchorY: 1 });
    const inner = strip.addComponent(ScrollView, { content: add(strip, { width: 200, height: 350 }) });
    for (let i = 0; i < 3; i++) game.input.wheel(360, 801, 0, 40);
    // The strip can go 350 - 300 = 50. The first turn takes it to 40, the second to 50, where the
    // other 30 are dropped, and only the third moves the outer list.
    expect([inner.offset.y, outer.view.offset.y]).toEqual([50, 40]);
  });

  it('lets no touch reach what is clipped away', () => {
    const { content } = list();
    // Its middle lies 600 below the top of the content, while the view shows only the first 300.
    const cell = add(content, { width: 200, height: 100, anchorX: 0, y: -600 });
    cell.addComponent(Button);
    let clicks = 0;
    cell.on('click', () => clicks++);
    test.tap(cell);
    expect(clicks).toBe(0);
  });
});

describe('layout', () => {
  it('places children in columns and rows, and follows their changes', () => {
    const node = add(test.canvas, { width: 100, height: 10, anchorY: 1 });
    const layout = node.addComponent(Layout, { spacing: 5, paddingStart: 10, fitNode: true });
    const cells = [0, 1, 2].map((i) => add(node, { width: 40, height: 20 }, `c${i}`));
    test.frame();
    // The first middle is 10 of padding and half of 20 below the top; each further one follows
    // after 20 + 5.
    expect(cells.map((cell) => cell.y)).toEqual([-20, -45, -70]);
    // Padding, three cells and two gaps: 10 + 60 + 10.
    expect(node.height).toBe(80);
    cells[1]!.active = false;
    test.frame();
    expect(cells[2]!.y).toBe(-45);

    cells[1]!.active = true;
    layout.assign({
      kind: 'horizontal',
      paddingStart: 0,
      cross: 'center',
      fitNode: false,
      justify: 'center',
    });
    layout.layoutNow();
    // The row is 3 * 40 + 2 * 5 = 130 wide and centred, so it overhangs the node by 15 on both
    // sides. The height is still the 55 that was fitted to two cells, since fitting was switched
    // off before the next layout; its middle is -27.5.
    expect(cells.map((cell) => [cell.x, cell.y])).toEqual([
      [-45, -27.5],
      [0, -27.5],
      [45, -27.5],
    ]);
  });
});

it('shows progress by the length of its bar or the filled part of it, and sliders by their handle', () => {
  const node = add(test.canvas, { width: 200, height: 20 });
  const bar = add(node, { width: 200, height: 20 }).addComponent(Sprite);
  const progress = node.addComponent(ProgressBar, { bar });
  progress.progress = 0.25;
  expect(bar.node.width).toBe(50);
  bar.kind = 'filled';
  progress.progress = 2;
  // A filled bar shows progress by its fill, and a progress of 2 is held at 1.
  expect(bar.fillRange).toBe(1);

  const handle = add(test.canvas, { width: 10, height: 10 });
  const rail = add(test.canvas, { width: 200, height: 40, y: 100 });
  rail.addChild(handle);
  const slider = rail.addComponent(Slider, { handle });
  const heard: number[] = [];
  rail.on('slide', (value) => heard.push(value));
  test.tapAt(410, 901);
  test.drag([360, 901], [900, 901], 1);
  // The rail runs from 260 to 460, so 410 gives 150 / 200 = 0.75 and 360 gives 0.5; 900 lies
  // beyond its end and gives 1.
  expect(heard).toEqual([0.75, 0.5, 1]);
  expect([slider.progress, handle.x]).toEqual([1, 100]);
});

it('plays clips on the nodes below it, and tells of their end', () => {
  const node = add(test.canvas, {});
  const part = add(node, {}, 'Part');
  const keys = [
    { time: 0, value: 10 },
    { time: 0.5, value: 20 },
    { time: 1, value: 0 },
  ];
  const clip = new AnimationClip(1, [
    { path: 'Part', property: 'x', keys },
    { path: '', property: 'opacity', keys },
  ]);
  const player = node.addComponent(ClipPlayer, { defaultClip: clip });
  let ended = 0;
  node.on('clip-finished', () => ended++);
  player.play();
  expect(part.x).toBe(10);
  test.frame(0.25);
  // Halfway between the keys at 0 and 0.5, both tracks give the middle of 10 and 20.
  expect([part.x, node.opacity]).toEqual([15, 15]);
  // The first long frame shows the last key and ends the clip; the second finds nothing playing,
  // so the end is told once.
  test.frame(5, 2);
  expect([part.x, ended, player.playing]).toEqual([0, 1, false]);
});

describe('edit box', () => {
  const field = () => document.querySelector('input')!;
  // Setting the value from a script fires no event, so the one a browser would send is dispatched
  // by hand.
  const write = (value: string, type = 'input') => {
    field().value = value;
    field().dispatchEvent(new Event(type));
  };

  it('takes what the player writes, cut by code points, and leaves an input method alone', () => {
    const node = add(test.canvas, { width: 200, height: 50 });
    const box = node.addComponent(EditBox, { maxLength: 3, text: 'a' });
    const heard: string[] = [];
    node.on('text-changed', (text) => heard.push(text));
    test.tap(node);
    expect(box.hasFocus).toBe(true);
    expect(document.activeElement).toBe(field());
    write('灯😀人们');
    // The emoji takes two UTF-16 units but counts as one character, so three code points remain.
    expect(box.text).toBe('灯😀人');

    field().dispatchEvent(new CompositionEvent('compositionstart'));
    write('灯😀人shou');
    expect(box.text).toBe('灯😀人');
    write('灯守', 'compositionend');
    // Nothing was heard during the composition; its end brings the second change.
    expect(heard).toEqual(['灯😀人', '灯守']);
    // In a full box, what comes last finds no room, wherever it is written.
    write('灯守人');
    field().value = '灯火守人';
    field().setSelectionRange(2, 2);
    field().dispatchEvent(new Event('input'));
    // The new character is taken out again, and the caret goes back from 2 to 1, where it stood
    // before.
    expect([box.text, field().selectionStart]).toEqual(['灯守人', 1]);

    field().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
    expect([box.hasFocus, document.querySelector('input')]).toEqual([false, null]);

    // While a request is under way the text stays as it is, in sight.
    box.enabled = false;
    test.tap(node);
    expect([box.hasFocus, node.view.pictures[0]!.visible]).toEqual([false, true]);
  });

  it('keeps the focus through a press of the mouse after a touch on its frame, and until a touch elsewhere ends', () => {
    const node = add(test.canvas, { width: 200, height: 50 });
    const box = node.addComponent(EditBox);
    test.tap(node);
    const canvas = game.renderer.canvas as HTMLCanvasElement;
    const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
    // dispatchEvent gives false when a handler prevented the default, which here would be the
    // browser moving the focus away from the field.
    expect([canvas.dispatchEvent(press), box.hasFocus]).toEqual([false, true]);
    const touch = (type: string) => {
      // Without coordinates the event lies at 0, 0 of the page, away from the box.
      canvas.dispatchEvent(new PointerEvent(type, { bubbles: true }));
      return box.hasFocus;
    };
    expect([touch('pointerdown'), touch('pointerup')]).toEqual([true, false]);
  });

  it('ends with its node', () => {
    const node = add(test.canvas, { width: 200, height: 50 });
    node.addComponent(EditBox);
    test.tap(node);
    node.destroy();
    expect(document.querySelector('input')).toBeNull();
  });
});
