/*
 * Measures the engine in two ways: the time of a frame against bare PixiJS with the same scene,
 * and the heap that stays after screens were opened and closed many times. For the first, one
 * scene is built twice, from nodes and from plain containers, and a shared sine moves one part of
 * each group on both sides. The second repeats one screen between two readings of the heap. Both
 * step the same manual clock, which has to be set before either starts, and they run one after the
 * other.
 */
import { Container, Sprite as PixiSprite, Text, type Texture } from 'pixi.js';
import { game, type ManualClock, Node } from '../src/engine';
import { SpriteFrame } from '../src/engine/assets/spriteFrame';
import { Alignment, Button, Label, Sprite } from '../src/engine/ui';
import { compare } from './shared/compare';
import { drawn, fillNothing } from './shared/drawing';
import type { Result } from './shared/figures';
import { newCanvas, startGame } from './shared/startGame';

const GROUPS = 200;

let clock: ManualClock;

/** 2,000 nodes: 200 groups of ten, with three pictures and one text in each. */
function engineScene(frame: SpriteFrame): Node[] {
  const canvas = newCanvas();
  const movers: Node[] = [];
  for (let group = 0; group < GROUPS; group++) {
    // The quotient is not rounded down, so y grows by 3 from group to group: group 21 gets x = 35
    // - 340 = -305 and y = 63 - 300 = -237.
    const home = canvas.addChild(
      new Node('Group', { x: (group % 20) * 35 - 340, y: (group / 20) * 60 - 300 }),
    );
    for (let i = 0; i < 9; i++) {
      const node = home.addChild(new Node('Part', { x: i * 3, y: i * 2, width: 20, height: 20 }));
      if (i < 3) node.addComponent(Sprite, { frame });
      if (i === 3) node.addComponent(Label, { text: `${100 + group}`, fontSize: 20 });
      // One part of each group moves, and its kind varies: group 12 moves part 3, its text, and
      // group 13 moves part 4, an empty node.
      if (i === group % 9) movers.push(node);
    }
  }
  return movers;
}

/**
 * Repeats engineScene with the same loops and numbers. PixiJS counts y downwards, so the signs of
 * y are turned, and the canvas sits at the centre of a 720 by 1602 screen. A change to one scene
 * belongs in the other too, or the ratio compares different work.
 */
function bareScene(texture: Texture): { stage: Container; movers: Container[] } {
  const stage = new Container();
  const canvas = stage.addChild(new Container());
  canvas.position.set(360, 801);
  const movers: Container[] = [];
  for (let group = 0; group < GROUPS; group++) {
    const home = canvas.addChild(new Container());
    home.position.set((group % 20) * 35 - 340, 300 - (group / 20) * 60);
    for (let i = 0; i < 9; i++) {
      let part = new Container();
      if (i < 3) {
        part = new PixiSprite({ texture, anchor: 0.5, width: 20, height: 20 });
      } else if (i === 3) {
        part = new Text({ text: `${100 + group}`, style: { fontSize: 20, fill: '#ffffff' }, anchor: 0.5 });
      }
      part.position.set(i * 3, -i * 2);
      home.addChild(part);
      if (i === group % 9) movers.push(part);
    }
  }
  return { stage, movers };
}

async function frames(): Promise<Result> {
  const frame = SpriteFrame.fromPixels(2, 2, new Uint8Array(16).fill(255));
  const movers = engineScene(frame);
  const bare = bareScene(frame.texture);
  let count = 0;
  // Both sides draw on one counter, so a call from either moves the sine on; x stays between -5
  // and 5.
  const shift = () => Math.sin(count++ / 10) * 5;
  const result = await compare(
    '2,000 nodes, 200 moving, against bare PixiJS',
    1.3,
    () => {
      const x = shift();
      for (const node of movers) node.setPosition(x, x * 2);
      clock.step();
    },
    () => {
      const x = shift();
      for (const part of bare.movers) part.position.set(x, x * 2);
      game.renderer.render(bare.stage);
    },
  );
  bare.stage.destroy({ children: true });
  frame.destroy();
  return result;
}

/**
 * Sixty rows of five nodes make the 300, and the root is one more. The rows lie 26 apart, from y =
 * -780 to y = 754.
 */
function screenOf300(frame: SpriteFrame): Node {
  const root = new Node('Screen', { width: 720, height: 1602 });
  for (let row = 0; row < 60; row++) {
    const button = root.addChild(new Node('Row', { width: 600, height: 24, y: row * 26 - 780 }));
    button.addComponent(Button);
    button.addComponent(Sprite, { frame });
    const icon = button.addChild(new Node('Icon', { width: 20, height: 20 }));
    icon.addComponent(Sprite, { frame });
    icon.addComponent(Alignment, { left: 4 });
    button.addChild(new Node('Name')).addComponent(Label, { text: `第${row}行`, outlineWidth: 2 });
    button.addChild(new Node('Value')).addComponent(Label, { text: `${row * 37}`, fontSize: 20 });
    button.addChild(new Node('Spare'));
  }
  return root;
}

async function memory(): Promise<Result> {
  const page = globalThis as unknown as {
    gc?: () => void;
    performance: { memory?: { usedJSHeapSize: number } };
  };
  // Collects three times with a pause after each, so that pending tasks can let go of what they
  // hold. The heap reads as 0 where the browser does not tell it.
  const used = async () => {
    for (let i = 0; i < 3; i++) {
      page.gc?.();
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
    return page.performance.memory?.usedJSHeapSize ?? 0;
  };
  const frame = SpriteFrame.fromPixels(2, 2, new Uint8Array(16).fill(255));
  const canvas = newCanvas();
  const openAndClose = async (times: number) => {
    for (let i = 0; i < times; i++) {
      const screen = canvas.addChild(screenOf300(frame));
      // One step runs with the screen open and one after it is destroyed, so both states pass
      // through a frame.
      clock.step();
      screen.destroy();
      clock.step();
      if (i % 20 === 0) await drawn();
    }
  };
  // The first rounds fill pools and caches that stay.
  await openAndClose(50);
  const before = await used();
  await openAndClose(200);
  // A heap that shrank counts as 0; the rest is turned from bytes into KB.
  const grown = Math.max(0, (await used()) - before) / 1024;
  return {
    name: 'Memory after 200 screens of 300 nodes',
    value: grown,
    limit: 256,
    unit: 'KB more',
    note: `${(before / 1024 / 1024).toFixed(1)} MB in use`,
  };
}

export async function run(): Promise<Result[]> {
  clock = await startGame();
  fillNothing();
  return [await frames(), await memory()];
}
