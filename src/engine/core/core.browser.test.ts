/*
 * Drives a started game through its public calls and checks in which order hooks, timers, tweens,
 * events and drawing happen. Nearly all tests write to one shared log, mostly through a small
 * component that adds a line per hook, and compare it with the expected sequence. Each test gets a
 * game of its own and an emptied log. The tests run synchronously once the game is up, so a log
 * read before `test.frame()` shows what happened inside the calls themselves, and one read after
 * it shows what the frame added.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { Component, game, Node, Scene, tween } from '..';
import { SpriteFrame } from '../assets/spriteFrame';
import { TestGame } from '../testing/testGame';
import { Button, ClipMask, EditBox, Graphics, Label, ScrollView, Slider, Sprite } from '../ui';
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

/**
 * The node joins its parent last: under an active parent `addChild` runs `onLoad` and `onEnable`
 * at once, and the label has to be set by then.
 */
const logged = (label: string, parent?: Node) => {
  const node = new Node(label, { width: 100, height: 100 });
  node.addComponent(Logger, { label });
  parent?.addChild(node);
  return node;
};

beforeEach(async () => {
  test = await TestGame.start();
  // Lines from the test before, including those written while its game ended, must not count here.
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
    // Starts and updates of the first frame come first. The second frame adds updates alone,
    // because a component remembers that it has started.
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
    // An own property of the instance hides the class method, and the engine looks `onDestroy` up
    // when it calls it. So the log shows 'wrapped' and no 'destroy parent'.
    parent.getComponent(Logger)!.onDestroy = () => {
      log.push('wrapped');
      other.destroy();
      parent.addChild(logged('late'));
    };
    log.length = 0;
    parent.destroy();
    parent.destroy();
    expect(parent.isValid || hidden.isValid || parent.activeInHierarchy).toBe(false);
    // The second `destroy()` adds nothing, and the hidden node logs no 'disable' because it was
    // never running.
    expect(log).toEqual(['disable parent']);
    test.frame();
    // `other` lives until the sweep, so its start and update are filtered out. It is queued while
    // the sweep is already walking the list and still ends in the same one, after everything below
    // `parent`. The late child never became active and is notified all the same.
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
      // Replaced before the scene is entered, so it reports the size the hook meets: the fitted
      // screen instead of the 100x100 the node was made with.
      canvas.getComponent(Logger)!.onLoad = () => log.push(`load at ${canvas.width}x${canvas.height}`);
      return scene;
    });
    expect(game.loadScene('missing')).toBe(false);
    expect(game.loadScene('next', () => log.push('done'))).toBe(true);
    test.frame();
    // 'done' follows the enable hooks because it is called once the scene has been entered. The
    // start and update of that same frame come after it and are cut off.
    expect(log.slice(0, 5)).toEqual(['disable old', 'destroy old', 'load at 720x1602', 'enable new', 'done']);
  });

  it('loads the present scene again, one request at a time, and keeps it when the new one cannot be built', () => {
    let built = 0;
    game.registerScene('same', () => {
      // The second build throws before the running scene is touched, since a scene is built first
      // and the old one ended afterwards.
      if (++built === 2) throw new Error('broken');
      const scene = new Scene('same');
      scene.addChild(logged(`scene ${built}`));
      return scene;
    });
    const load = () => game.loadScene('same', (error) => log.push(error ? 'failed' : 'done'));
    // The second request is refused because the first stays pending until the next frame begins.
    expect([load(), load()]).toEqual([true, false]);
    test.frame();
    const first = game.scene;
    log.length = 0;
    load();
    test.frame();
    expect(log).toEqual(['failed', 'update scene 1']);
    expect(game.scene).toBe(first);
    log.length = 0;
    load();
    test.frame();
    expect(log.slice(0, 5)).toEqual([
      'disable scene 1',
      'destroy scene 1',
      'load scene 3',
      'enable scene 3',
      'done',
    ]);
  });
});

it('begins the whole program again, or goes on where the host does not allow it', () => {
  logged('node', test.canvas);
  const { scene } = game;
  log.length = 0;
  test.reload = () => {
    throw new Error('refused');
  };
  expect(() => game.restart()).toThrow('refused');
  test.frame();
  // `restart` calls the reload first, so its error leaves before anything is stopped, and the next
  // frame runs as usual.
  expect([game.scene, log]).toEqual([scene, ['start node', 'update node']]);
  test.reload = () => log.push('reload');
  game.restart();
  test.frame();
  // The slice skips the two lines of the earlier frame. The frame after the restart adds none, as
  // the game has stopped.
  expect([game.scene, log.slice(2)]).toEqual([null, ['reload', 'disable node', 'destroy node']]);
});

describe('a frame', () => {
  it('runs in a fixed order, and ends what was destroyed in it after everything else', () => {
    const node = logged('node', test.canvas);
    const record = { a: 0 };
    const ends = [
      game.onNextFrame(() => log.push('next')),
      game.onNextFrame(() => log.push('taken back')),
      game.onNextFrame(() => ends[3]!()),
      game.onNextFrame(() => log.push('taken back in the same frame')),
      game.events.on('after-update', (dt) => log.push(`after ${record.a} ${dt} ${game.deltaSeconds}`)),
      game.events.on('after-draw', () => log.push('drawn')),
    ];
    // This one is taken back before the frame begins, the fourth only during it, by the third. The
    // frame walks a copy of the set, so it must check each callback again before running it.
    ends[1]!();
    const motion = tween(record).to(1, { a: 1 }).start();
    node.getComponent(Logger)!.scheduleOnce(() => {
      log.push('timer');
      node.destroy();
    }, 0.5);
    log.length = 0;
    test.frame(0.5);
    motion.stop();
    for (const end of ends) end();
    // The tween has covered half of its second, so `a` reads 0.5 in 'after-update'. Destroying the
    // node in the timer disables it at once, while its destroy notification waits until after that
    // event but still precedes the drawing.
    expect(log).toEqual([
      'next',
      'start node',
      'update node',
      'timer',
      'disable node',
      'after 0.5 0.5 0.5',
      'destroy node',
      'drawn',
    ]);
  });

  it('rings timers of components while they are enabled, once after a long pause', () => {
    const component = logged('node', test.canvas).getComponent(Logger)!;
    let rings = 0;
    const end = component.schedule(() => rings++, 1);
    const frames = [0.6, 0.6, 0.9, 30, 0.1];
    const heard = frames.map((dt) => {
      test.frame(dt);
      return rings;
    });
    // With an interval of 1, the second frame reaches 1.2 and rings. The 0.2 left over counts, as
    // 0.2 + 0.9 rings again. The 30 seconds ring once in their frame, and enough time remains for
    // the following 0.1 to ring too.
    expect(heard).toEqual([0, 1, 2, 3, 4]);
    component.enabled = false;
    test.frame(5);
    component.enabled = true;
    expect(rings).toBe(4);
    end();
    test.frame(5);
    expect(rings).toBe(4);
  });
});

describe('the tree', () => {
  it('inserts at the index of the remaining list and draws in that order', () => {
    const [a, b, c] = ['a', 'b', 'c'].map((name) => test.canvas.addChild(new Node(name)));
    // Without `a` the list is b, c; index 1 of that lies between them.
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
    // The canvas centre is 360, 801 and the parent lies at 370, 821. The child's offset of 5 is
    // doubled to 10 and turned by 90 degrees to point upwards, which gives 370, 831.
    expect([world.x, world.y].map(Math.round)).toEqual([370, 831]);
    // Two units up in the world are one unit along the child's own x axis, after turning back and
    // halving.
    const back = child.toLocal(world.x, world.y + 2);
    expect([back.x, back.y].map((value) => Math.round(value * 1e6) / 1e6)).toEqual([1, 0]);
    // Turned by 90 degrees, the box is as wide as the child is high: 4 times the scale of 2.
    expect(child.worldBox.width).toBeCloseTo(8);
  });

  it('answers harmlessly when it is gone, whatever arrives late', () => {
    const node = test.canvas.addChild(new Node('gone', { width: 10, height: 10 }));
    const content = node.addChild(new Node('content'));
    const sprite = node.addComponent(Sprite);
    const label = node.addComponent(Label);
    const pen = node.addComponent(Graphics);
    const box = content.addComponent(EditBox);
    const scroll = node.addComponent(ScrollView, { content });
    const others = [node.addComponent(Button), node.addComponent(ClipMask), node.addComponent(Slider)];
    node.destroy();
    test.frame();
    const frame = SpriteFrame.fromPixels(1, 1, [255, 255, 255, 255]);
    sprite.assign({ frame, color: '#ff0000', kind: 'filled' });
    label.text = 'late';
    box.text = 'late';
    box.focus();
    pen.clear().rect(0, 0, 5, 5).fill().stroke();
    pen.color = '#ff0000';
    scroll.scrollTo(0, 50);
    // Flips each switch on components that have already ended, which must not bring any of them
    // back to running.
    for (const one of [sprite, label, pen, box, scroll, ...others]) one.enabled = !one.enabled;
    node.set({ x: 1, y: 2, angle: 3, scale: 4, width: 5, height: 6, anchorX: 0, opacity: 7, active: false });
    node.active = true;
    node.siblingIndex = 1;
    node.on('click', () => {})();
    node.on('click', () => {});
    node.emit('click', node);
    node.addComponent(Sprite, { frame });
    node.addChild(new Node('late')).addComponent(Sprite, { frame });
    test.canvas.addChild(node);
    node.removeFromParent();
    node.destroy();
    expect([node.isValid, node.activeInHierarchy, node.find('content')]).toEqual([false, false, null]);
    expect(test.canvas.children).toEqual([]);
    test.frame();
    // Three sprites were given this frame after the node had ended. None may still listen to its
    // texture, which is counted before the frame itself is destroyed.
    expect(frame.texture.listenerCount('destroy')).toBe(0);
    frame.destroy();
  });
});
