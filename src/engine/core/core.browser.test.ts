import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { Component, cloneNode, game, Node, Scene, stopTweensOf, tween } from '..';
import { TestGame } from '../testing/testGame';
import { Canvas } from './scene';

let test: TestGame;
const log: string[] = [];

class Logger extends Component {
  label = '';
  override onLoad() {
    log.push(`load ${this.label}`);
  }
  override onEnable() {
    log.push(`enable ${this.label}`);
  }
  override start() {
    log.push(`start ${this.label}`);
  }
  override update() {
    log.push(`update ${this.label}`);
  }
  override onDisable() {
    log.push(`disable ${this.label}`);
  }
  override onDestroy() {
    log.push(`destroy ${this.label}`);
  }
}

const logged = (label: string, parent?: Node) => {
  const node = new Node(label, { width: 100, height: 100 });
  node.addComponent(Logger, { label });
  parent?.addChild(node);
  return node;
};

beforeEach(async () => {
  test = await TestGame.start();
  log.length = 0;
});
afterEach(() => test.end());

describe('component hooks', () => {
  it('loads a whole subtree before enabling it, inside the call that activates it', () => {
    const outer = logged('outer');
    logged('inner', outer);
    test.canvas.addChild(outer);
    expect(log).toEqual(['load outer', 'load inner', 'enable outer', 'enable inner']);
    log.length = 0;
    test.frame();
    test.frame();
    expect(log).toEqual([
      'start outer',
      'start inner',
      'update outer',
      'update inner',
      'update outer',
      'update inner',
    ]);
  });

  it('notifies at the end of the frame, also what was never active and what a notification destroys', () => {
    const parent = logged('parent', test.canvas);
    const hidden = logged('hidden');
    hidden.active = false;
    parent.addChild(hidden);
    const other = logged('other', test.canvas);
    parent.getComponent(Logger)!.onDestroy = () => {
      log.push('wrapped');
      other.destroy();
      parent.addChild(logged('late'));
    };
    log.length = 0;
    parent.destroy();
    parent.destroy();
    expect(parent.isValid || hidden.isValid || parent.activeInHierarchy).toBe(false);
    expect(log).toEqual(['disable parent']);
    test.frame();
    expect(log.filter((line) => !line.startsWith('update') && !line.startsWith('start'))).toEqual([
      'disable parent',
      'wrapped',
      'disable other',
      'destroy hidden',
      'destroy late',
      'destroy other',
    ]);
    expect(test.canvas.children).toEqual([]);
  });

  it('ends the old scene before any hook of the new one, whose canvas is fitted by then', () => {
    logged('old', test.canvas);
    log.length = 0;
    game.registerScene('next', () => {
      const scene = new Scene('next');
      const canvas = logged('new');
      canvas.addComponent(Canvas);
      scene.addChild(new Node('Camera'));
      scene.addChild(canvas);
      canvas.getComponent(Logger)!.onLoad = () => log.push(`load at ${canvas.width}x${canvas.height}`);
      return scene;
    });
    expect(game.loadScene('missing')).toBe(false);
    expect(game.loadScene('next', () => log.push('done'))).toBe(true);
    test.frame();
    expect(log.slice(0, 5)).toEqual(['disable old', 'destroy old', 'load at 720x1602', 'enable new', 'done']);
  });
});

describe('the tree', () => {
  it('inserts at the index of the remaining list and draws in that order', () => {
    const [a, b, c] = ['a', 'b', 'c'].map((name) => test.canvas.addChild(new Node(name)));
    a!.siblingIndex = 1;
    expect(test.canvas.children.map((node) => node.name)).toEqual(['b', 'a', 'c']);
    b!.moveToFront();
    expect(test.canvas.children.map((node) => node.name)).toEqual(['a', 'c', 'b']);
    expect(test.canvas.view.children).toEqual([a!.view, c!.view, b!.view]);
  });

  it('converts between spaces with y upwards', () => {
    const parent = test.canvas.addChild(new Node('parent', { x: 10, y: 20, scale: 2, angle: 90 }));
    const child = parent.addChild(new Node('child', { x: 5, y: 0, width: 10, height: 4 }));
    const world = child.toWorld(0, 0);
    expect([world.x, world.y].map(Math.round)).toEqual([370, 831]);
    const back = child.toLocal(world.x, world.y + 2);
    expect([back.x, back.y].map((value) => Math.round(value * 1e6) / 1e6)).toEqual([1, 0]);
    expect(child.worldBox.width).toBeCloseTo(8);
  });

  it('clones a subtree with the references inside it', () => {
    class Link extends Component {
      other: Node | null = null;
      outside: Node | null = null;
    }
    const source = test.canvas.addChild(new Node('source', { opacity: 99.5 }));
    const inner = source.addChild(new Node('inner'));
    source.addComponent(Link, { other: inner, outside: test.canvas });
    const copy = test.canvas.addChild(cloneNode(source));
    expect(copy.opacity).toBe(99.5);
    expect(copy.getComponent(Link)).toMatchObject({ other: copy.child('inner'), outside: test.canvas });
  });
});

describe('touches', () => {
  const listen = (node: Node, name: string) => {
    node.on('touch-start', () => log.push(`${name} start`));
    node.on('touch-end', () => log.push(`${name} end`));
    node.on('touch-cancel', () => log.push(`${name} cancel`));
  };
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
    test.tapAt(360 + 60, 801);
    test.tapAt(360 + 10, 801);
    test.drag([370, 801], [700, 801]);
    expect(log).toEqual(['below start', 'below end', 'wide start', 'wide end', 'wide start', 'wide cancel']);
  });

  it('hands a touch over: the old target is cancelled, the rest goes to the new one', () => {
    const list = box('list', test.canvas, 300);
    const row = box('row', list);
    listen(row, 'row');
    listen(list, 'list');
    list.on('touch-move', (touch) => touch.takeOver(list), { capture: true });
    test.drag([360, 801], [380, 801]);
    expect(log).toEqual(['row start', 'list start', 'row cancel', 'list end']);
  });
});

describe('tweens', () => {
  it('takes start values when a segment begins and ends exactly on its goal, once', () => {
    const record = { a: 0, b: 5 };
    let done = 0;
    tween(record)
      .to(0.1, { a: 1 })
      .call(() => {
        record.b = 7;
      })
      .to(0.1, { b: 9 }, { easing: 'sineOut' })
      .call(() => done++)
      .start();
    expect(record.a).toBe(0);
    test.frame(0.05);
    expect(record).toEqual({ a: 0.5, b: 5 });
    test.frame(10);
    test.frame(10);
    expect(record).toEqual({ a: 1, b: 9 });
    expect(done).toBe(1);
  });

  it('repeats, freezes with its time scale and may be stopped from its own callback', () => {
    const record = { a: 0 };
    const turning = tween(record).to(1, { a: 4 }).repeatForever().start();
    test.frame(1.25);
    turning.timeScale = 0;
    test.frame(5);
    expect(record.a).toBe(4);
    stopTweensOf(record);
    tween(record)
      .call(() => stopTweensOf(record))
      .to(0.1, { a: 100 })
      .start();
    test.frame(1);
    expect(record.a).toBe(4);
  });
});
