/*
 * Browser tests that build small scenes of sprites, shapes, labels and cameras, draw them for real
 * and compare single pixels with exact colours. A fresh game starts before each test and ends
 * after it. The usual path is to change a component, call `test.frame()` to draw, then read
 * colours at points in design units, measured from the middle of the canvas with y upwards. Other
 * tests read a `RenderTexture` instead, whose bytes start at the lowest row.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Camera, game, Node, RenderTexture } from '..';
import { ShaderEffect, SpriteFrame } from '../assets';
import { captureScreen } from '../testing/captureScreen';
import { TestGame } from '../testing/testGame';
import { Graphics, Label, Material, Sprite } from '.';

let test: TestGame;

beforeEach(async () => {
  test = await TestGame.start();
});
afterEach(() => test.end());

it('draws pictures in every kind, tinted, greyed, faded and hidden', () => {
  // Red, green above blue, white.
  const frame = SpriteFrame.fromPixels(
    2,
    2,
    [
      [255, 0, 0, 255],
      [0, 255, 0, 255],
      [0, 0, 255, 255],
      [255, 255, 255, 255],
    ].flat(),
  );
  const node = test.canvas.addChild(new Node('Picture', { width: 200, height: 200 }));
  const sprite = node.addComponent(Sprite, { frame });
  // Draws first, so that changes made since the last call show. The points lie 10 units inside the
  // corners and follow the order of the pixels: upper left, upper right, lower left, lower right.
  const corners = () => {
    test.frame();
    return test.colorsAt([-90, 90], [90, 90], [-90, -90], [90, -90]);
  };
  // The picture reaches from -100 to 100, so x = -300 shows the bare background.
  const [ground] = test.colorsAt([-300, 0]);
  const [red, green, blue, white] = [
    [255, 0, 0],
    [0, 255, 0],
    [0, 0, 255],
    [255, 255, 255],
  ];
  expect(corners()).toEqual([red, green, blue, white]);
  // Half of the width from the left keeps red and blue, the left column.
  sprite.assign({ kind: 'filled', fillRange: 0.5 });
  expect(corners()).toEqual([red, ground, blue, ground]);
  // `fillRange` is still 0.5, now counted from below, which leaves the lower row.
  sprite.assign({ fillDirection: 'vertical' });
  expect(corners()).toEqual([ground, ground, blue, white]);
  // From the top a quarter turn clockwise.
  sprite.assign({ fillDirection: 'radial', fillStart: 0.25, fillRange: -0.25 });
  expect(corners()).toEqual([ground, green, ground, ground]);
  // The tint multiplies per channel: white times red gives red, while green and blue times red
  // give black.
  sprite.assign({ kind: 'simple', color: '#ff0000' });
  expect(corners()).toEqual([red, [0, 0, 0], [0, 0, 0], red]);
  // The three greys add up to 255, which is why white stays white. The later checks of the white
  // corner therefore hold although `grey` remains on.
  sprite.assign({ color: '#ffffff', grey: true });
  expect(corners()).toEqual([[76, 76, 76], [150, 150, 150], [29, 29, 29], white]);
  sprite.enabled = false;
  expect(corners()[3]).toEqual(ground);
  // A picture that ends while it is shown leaves an empty place.
  sprite.enabled = true;
  expect(corners()[3]).toEqual(white);
  frame.destroy();
  expect(corners()[3]).toEqual(ground);
});

it('keeps showing the right pictures when others end, are very many, or lie on a group of the renderer', () => {
  const [red, blue] = [
    [255, 0, 0],
    [0, 0, 255],
  ] as const;
  const frames = [red, blue].map((color) =>
    SpriteFrame.fromPixels(
      6,
      6,
      Array(36)
        .fill([...color, 255])
        .flat(),
    ),
  );
  const add = (x: number, frame = frames[0]!) =>
    test.canvas.addChild(new Node('Picture', { x, width: 50, height: 50 })).addComponent(Sprite, { frame });
  const changed = add(0);
  const grouped = add(100);
  // This sprite gets a render group of its own in PixiJS, so its changes take another way through
  // the renderer than those of its neighbours.
  grouped.node.view.enableRenderGroup();
  add(200, frames[1]);
  const seen = () => {
    test.frame();
    return test.colorsAt([0, 0], [100, 0], [200, 0]);
  };
  expect(seen()).toEqual([red, red, blue]);
  grouped.node.active = false;
  grouped.frame = frames[1]!;
  // A frame passes while the node is inactive; the new picture must still show once the node is
  // active again.
  test.frame();
  grouped.node.active = true;
  expect(seen()).toEqual([red, blue, blue]);
  changed.frame = frames[1]!;
  expect(seen()).toEqual([blue, blue, blue]);
  // Drawn in the same call as its successor, it is still listed there.
  frames[0]!.destroy();
  expect(seen()).toEqual([blue, blue, blue]);
  changed.kind = 'tiled';
  // A picture of 6 by 6 fits 120 times across and 267 times down, 32,040 copies. The points at y =
  // 790 and -790 lie close to the ends at 801 and -801, so copies missing from either end would
  // show.
  changed.node.setSize(720, 1602);
  test.frame();
  expect(test.colorsAt([0, 790], [0, 400], [0, -790])).toEqual([blue, blue, blue]);
  frames[1]!.destroy();
});

it('draws shapes upwards from the origin and applies fill and stroke to one path', () => {
  const pen = test.canvas
    .addChild(new Node())
    .addComponent(Graphics, { fillColor: '#ff0000', lineWidth: 10 });
  pen.strokeColor = '#0000ff';
  // The stroke is centred on the outline: with a width of 10 it covers y from 45 to 55 at the
  // upper edge, so (50, 50) is blue and (50, 25) keeps the fill.
  pen.rect(0, 0, 100, 50).fill().stroke();
  pen.circle(-100, 25, 25).fill();
  test.frame();
  const [filled, edge, upper, lower, ground] = test.colorsAt(
    [50, 25],
    [50, 50],
    [-100, 25],
    [-100, -25],
    [-300, 0],
  );
  expect([filled, edge, upper]).toEqual([
    [255, 0, 0],
    [0, 0, 255],
    [255, 0, 0],
  ]);
  // The circle spans y from 0 to 50. Were y to grow downwards, this point would be red.
  expect(lower).toEqual(ground);
});

it('shows a part of a picture with edges that keep their size, plain and through a shader of its own', () => {
  // Blocks of three pixels; the part has green edges around a blue middle, and red lies beside it.
  const [r, g, b] = [
    [255, 0, 0, 255],
    [0, 255, 0, 255],
    [0, 0, 255, 255],
  ] as const;
  const rows = [
    [r, r, r, r, r],
    [r, g, g, g, r],
    [r, g, b, g, r],
    [r, g, g, g, r],
  ];
  // Repeats each colour three times across and each row three times down: 15 by 12 pixels, 720
  // numbers in all.
  const pixels = rows.flatMap((row) =>
    Array(3)
      .fill(row.flatMap((color) => Array(3).fill(color)))
      .flat(2),
  );
  const whole = SpriteFrame.fromPixels(15, 12, pixels);
  // Takes columns and rows 3 to 11, which leaves the red blocks out; red in a result would mean
  // that sampling strayed beyond the part.
  const part = whole.cut(3, 3, 9, 9, { left: 3, top: 3, right: 3, bottom: 3 });
  const node = test.canvas.addChild(new Node('Part', { width: 90, height: 90 }));
  const sprite = node.addComponent(Sprite, { frame: part });
  // The point (20, -20) tells the two ways of drawing apart. With edges kept at 3 units it lies in
  // the blue middle; with the part stretched as a whole, blue ends at 15 and the point is green.
  const seen = () => {
    test.frame();
    return test.colorsAt([-44, 44], [0, 0], [20, -20]);
  };
  const [green, blue] = [
    [0, 255, 0],
    [0, 0, 255],
  ];
  expect(seen()).toEqual([green, blue, blue]);

  const effect = new ShaderEffect(`
    in vec2 vUV;
    in vec2 vPicture;
    in vec4 vColor;
    out vec4 finalColor;
    uniform sampler2D uTexture;
    uniform float share;
    void main(void) {
      finalColor = vUV.x < share ? texture(uTexture, vPicture) * vColor : vec4(1.0);
    }`);
  const material = new Material(effect, { share: 1 });
  // Hosts that forbid code made from text must be able to draw it as well.
  const forbidden = vi.fn();
  // Covers both `new Function` and a plain call. It is in place before the material is first
  // drawn, when a renderer would build such code.
  vi.stubGlobal('Function', new Proxy(Function, { construct: forbidden, apply: forbidden }));
  sprite.material = material;
  expect(seen().slice(1)).toEqual([blue, green]);
  // The point at x = 20 has a `vUV.x` of (20 + 45) / 90, about 0.72. That is no longer below the
  // share, so the shader gives white.
  material.set('share', 0.6);
  expect(seen()[2]).toEqual([255, 255, 255]);
  vi.unstubAllGlobals();
  expect(forbidden).not.toHaveBeenCalled();
  expect(() => material.set('other', 1)).toThrow('other');
  // Without a material the sprite drops its effect view and draws itself again, edges kept, hence
  // blue.
  sprite.material = null;
  expect(seen()[2]).toEqual(blue);
  for (const one of [material, part, whole]) one.destroy();
});

it('lets cameras draw into a picture for a frame, lowest row first, on any screen', async () => {
  test.resize(390, 844);
  const { width, height } = game.screen;
  // Makes sure that this screen really gives a fractional height, 720 * 844 / 390 or about
  // 1558.15, which the texture has to round.
  expect(Number.isInteger(height)).toBe(false);
  const clearing = game.scene!.addChild(new Node('Clearing'));
  clearing.addComponent(Camera, { draws: false, clearColor: '#00ff00' });
  // Put first among the scene's children, so that the green is laid down before the canvas is
  // drawn over it.
  clearing.siblingIndex = 0;
  const camera = test.canvas.addComponent(Camera);
  const pen = test.canvas.addChild(new Node()).addComponent(Graphics, { fillColor: '#ff0000' });
  // Red fills the lower half only, so red in the first pixel and green in the last prove the order
  // of the rows.
  pen.rect(-360, -height / 2, 720, height / 2).fill();
  const target = new RenderTexture(width, height);
  camera.targetTexture = target;
  test.frame();
  const pixels = target.readPixels()!;
  expect(pixels.length).toBe(720 * Math.round(height) * 4);
  expect([...pixels.subarray(0, 4)]).toEqual([255, 0, 0, 255]);
  expect([...pixels.subarray(-4)]).toEqual([0, 255, 0, 255]);
  target.destroy();
  expect(target.readPixels()).toBeNull();

  camera.targetTexture = null;
  const page = captureScreen();
  expect([page.width, page.height]).toEqual([390, 844]);
});

it('draws a single node into a picture', () => {
  const line = test.canvas.addChild(new Node('Line', { x: 100, y: 100 }));
  line.addComponent(Graphics, { fillColor: '#ff0000' }).rect(0, 0, 4, 1).fill();
  const target = new RenderTexture(4, 2);
  // The node's own position does not count here: its origin falls on the lower left corner of the
  // picture, and the upper row stays transparent.
  target.draw(line);
  const rows = target.readPixels()!;
  expect([...rows.subarray(0, 4)]).toEqual([255, 0, 0, 255]);
  expect([...rows.subarray(-4)]).toEqual([0, 0, 0, 0]);
  target.destroy();
  test.frame();
  // Drawing the node by itself must leave it in its place in the scene, where it covers 100 to 104
  // by 100 to 101.
  expect(test.colorsAt([102, 100.5])).toEqual([[255, 0, 0]]);
});

it('draws everything again after the device has taken the graphics memory away', async () => {
  const frame = SpriteFrame.fromPixels(1, 1, [255, 0, 0, 255]);
  test.canvas.addChild(new Node('Picture', { width: 50, height: 50 })).addComponent(Sprite, { frame });
  const text = test.canvas.addChild(new Node('Text', { x: 150 }));
  // The full block character is solid, so the sampled middle of the text hits ink and not a gap
  // between strokes.
  text.addComponent(Label, { text: '\u2588', fontSize: 100 });
  const pen = test.canvas.addChild(new Node('Shape', { x: -150 })).addComponent(Graphics);
  pen.rect(-20, -20, 40, 40).fill();
  const seen = () => {
    test.frame();
    return test.colorsAt([0, 0], [150, 0], [-150, 0]);
  };
  const before = seen();
  expect(before).toEqual([
    [255, 0, 0],
    [255, 255, 255],
    [255, 255, 255],
  ]);
  const canvas = document.querySelector('canvas')!;
  // Asking for the same kind of context again returns the one the renderer already uses, so losing
  // it here hits the running game.
  const memory = canvas.getContext('webgl2')!.getExtension('WEBGL_lose_context')!;
  const heard = (type: string) =>
    new Promise((resolve) => canvas.addEventListener(type, resolve, { once: true }));
  // Listens before the loss is caused, so that the event cannot be missed.
  const lost = heard('webglcontextlost');
  memory.loseContext();
  await lost;
  // A frame drawn without a context must not throw.
  test.frame();
  // Browsers restore a context only if a listener of the loss called `preventDefault`. This test
  // does not, so the wait ends only when the engine or its renderer did.
  const back = heard('webglcontextrestored');
  await new Promise((resolve) => setTimeout(resolve, 50));
  memory.restoreContext();
  await back;
  expect(seen()).toEqual(before);
  frame.destroy();
});
