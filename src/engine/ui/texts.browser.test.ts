/*
 * Runs labels and rich texts in a live game and checks them in two ways: sizes, read right after a
 * change, and ink, read back from a captured picture once a frame is drawn. Each test starts a
 * game of its own and ends it. The glyph atlas is one shared object, so tests compare its epoch
 * with the one they began with, or look only at strikes of a size no other test here uses.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { game, Node } from '..';
import { assets, loadFonts } from '../assets';
import { captureScreen } from '../testing/captureScreen';
import { TestGame } from '../testing/testGame';
import { glyphAtlas } from '../text/glyphAtlas';
import { drawLettersAhead, Label, RichText } from '.';

let test: TestGame;

beforeEach(async () => {
  test = await TestGame.start();
});
afterEach(() => test.end());

/** Whether anything brighter than the ground is drawn in a column of the canvas. */
function inkBetween(from: number, to: number): boolean {
  // Both ends count from column 360: -40 to 40 reads columns 320 to 399, in rows 750 to 849.
  const picture = captureScreen();
  const { data } = picture.getContext('2d')!.getImageData(360 + from, 750, to - from, 100);
  // Of the four bytes of a pixel this looks at the red one, so ink without red would go unseen.
  return data.some((value, i) => i % 4 === 0 && value > 100);
}

describe('label', () => {
  it('has its size right after each change, and tells it once', () => {
    const node = test.canvas.addChild(new Node());
    let changes = 0;
    node.on('size-changed', () => changes++);
    const label = node.addComponent(Label, { text: 'abc', fontSize: 20, lineHeight: 30 });
    expect(changes).toBe(1);
    expect(node.height).toBe(30);
    const { width } = node;
    label.text = 'abcabc';
    expect(node.width).toBeGreaterThan(width * 1.8);
    label.text = 'a\nb';
    expect(node.height).toBe(60);
    label.color = '#ff0000';
    // One change came with the component and one with each new text. The colour lays the text out
    // again, but its size stays the same, so the count ends at three.
    expect(changes).toBe(3);
  });

  it('wraps to a width, or shrinks into a box', () => {
    const node = test.canvas.addChild(new Node('Text', { width: 100, height: 20 }));
    const label = node.addComponent(Label, { fit: 'height', fontSize: 20, lineHeight: 30 });
    label.text = 'one two three four five six';
    expect(label.lineCount).toBeGreaterThan(1);
    expect([node.width, node.height]).toEqual([100, label.lineCount * 30]);
    // Nothing on the label is touched here: the new width of the node alone must make it wrap
    // again, now into one line of 30.
    node.width = 1000;
    expect(node.height).toBe(30);

    const small = test.canvas.addChild(new Node('Text', { width: 80, height: 20 }));
    const shrunk = small.addComponent(Label, { fit: 'shrink', fontSize: 20, text: 'one two three' });
    expect(shrunk.textWidth).toBeLessThanOrEqual(80);
    expect([small.width, shrunk.fontSize]).toEqual([80, 20]);
  });

  it('draws new letters, and all of them again on another screen size', () => {
    const node = test.canvas.addChild(new Node());
    const label = node.addComponent(Label, { text: 'HH', fontSize: 60 });
    test.frame();
    expect(inkBetween(-40, 40)).toBe(true);
    expect(inkBetween(80, 200)).toBe(false);
    label.text = 'HHHHHHHHHH';
    test.frame();
    expect(inkBetween(80, 200)).toBe(true);
    // Half the size halves the pixel scale, which clears the atlas, and going back clears it
    // again. The last check thus sees letters that had to be drawn anew.
    test.resize(360, 801);
    test.frame();
    expect(game.pixelScale).toBe(0.5);
    test.resize(720, 1602);
    test.frame();
    expect(inkBetween(80, 200)).toBe(true);
  });

  it('draws letters of a font whose height the browser does not tell', () => {
    const height = vi.spyOn(TextMetrics.prototype, 'fontBoundingBoxAscent', 'get');
    height.mockReturnValue(undefined as never);
    test.canvas.addChild(new Node()).addComponent(Label, { text: 'HH', fontSize: 60, font: 'Untold' });
    test.frame();
    height.mockRestore();
    expect(inkBetween(-40, 40)).toBe(true);
  });

  it('leaves emojis their own colours', () => {
    const node = test.canvas.addChild(new Node());
    // Black letters would stay below the brightness that `inkBetween` asks for, so ink found here
    // comes from the emoji's own colours.
    node.addComponent(Label, { text: '🏮', fontSize: 60, color: '#000000' });
    test.frame();
    expect(inkBetween(-40, 40)).toBe(true);
  });
});

it('lays rich text out at once, within its greatest width', () => {
  const node = test.canvas.addChild(new Node());
  const text = node.addComponent(RichText, { text: 'one <b>two</b>', fontSize: 20, lineHeight: 30 });
  expect(node.height).toBe(30);
  text.assign({ maxWidth: 60, text: 'one <color=#ff0000>two three</color><br/>four' });
  expect([node.width, node.height]).toEqual([60, text.lineCount * 30]);
  // The `<br/>` makes two lines by itself; a third shows that the width of 60 wraps as well.
  expect(text.lineCount).toBeGreaterThan(2);
});

it('draws a long text in few pieces, however its letters lie in the store, and gives room back', () => {
  const node = test.canvas.addChild(new Node());
  const label = node.addComponent(Label, { fontSize: 40, outlineWidth: 2, drop: 2 });
  test.frame(0, 2);
  const letters = (count: number, step: number) =>
    String.fromCodePoint(...Array.from({ length: count }, (_, i) => 0x4e00 + i * step));
  const patches = (text: string) => {
    label.text = text;
    test.frame();
    return node.view.pictures[0]!.settle();
  };
  patches(letters(500, 2));
  // Every other letter is known from the call before and those between are added only now, so
  // neighbours in the text lie apart in the store.
  const long = patches(letters(1000, 1));
  expect(long.length).toBeLessThan(20);
  // With an outline and a drop each letter takes three quads: 1000 letters make 3000.
  expect(long.reduce((sum, { quads }) => sum + quads, 0)).toBe(3000);
  expect(long.reduce((sum, { attributeSize }) => sum + attributeSize / 4, 0)).toBeLessThan(9000);
  patches('');
  expect(patches('HH').reduce((sum, { attributeSize }) => sum + attributeSize / 4, 0)).toBeLessThan(100);
  expect(inkBetween(-40, 40)).toBe(true);
});

it('starts its store of letters again when it is full, without losing what is in sight', () => {
  const label = test.canvas.addChild(new Node()).addComponent(Label, { text: 'HH', fontSize: 60 });
  const other = test.canvas.addChild(new Node('Other', { y: 500 })).addComponent(Label);
  const { epoch } = glyphAtlas;
  // Each size needs new letters, so the atlas fills until its epoch moves on; the bound of 300
  // ends the loop if that never happens.
  for (let size = 100; glyphAtlas.epoch === epoch && size < 300; size++) {
    other.assign({ text: 'ABCDEFGHIJKLM', fontSize: size });
    test.frame();
  }
  expect(glyphAtlas.epoch).toBe(epoch + 1);
  test.frame(0, 2);
  // If what is in sight did not fit into the renewed atlas, it would be full again and start anew
  // after further draws.
  expect(glyphAtlas.epoch).toBe(epoch + 1);
  // The loop never touched this label: its letters are back because a renewal lays out all texts
  // of the scene.
  expect(label.isValid && inkBetween(-40, 40)).toBe(true);
});

it('draws letters ahead that labels use later', async () => {
  const style = { weight: 700, outlineWidth: 2 };
  const drawn = () =>
    glyphAtlas.strikes
      .filter(({ face, size }) => face.weight === 700 && size === 41 * game.pixelScale)
      .map(({ outline, characters }) => [outline, characters]);
  drawLettersAhead(
    [0, 2].map((outline) => ({ font: 'Noto Sans SC', weight: 700, size: 41, outline, characters: 'HJ' })),
  );
  const ahead = [0, 2].map((outline) => [outline * game.pixelScale, 'HJ']);
  await vi.waitFor(() => expect(drawn()).toEqual(ahead), 10000);
  test.canvas.addChild(new Node()).addComponent(Label, { text: 'JH', fontSize: 41, ...style });
  test.frame();
  // The label has the same letters in another order. Unchanged strikes show that it found them and
  // added none.
  expect(drawn()).toEqual(ahead);
  expect(inkBetween(-40, 40)).toBe(true);
});

it('fetches the font of rare characters with the first of them, and draws it then', async () => {
  await loadFonts(await assets.loadBundle('resources'));
  const fetched = () =>
    [...document.fonts].filter(({ family, status }) => family.includes('Whole') && status !== 'unloaded');
  const node = test.canvas.addChild(new Node());
  const label = node.addComponent(Label, { text: '守灯人', fontSize: 60 });
  test.frame();
  expect(fetched()).toHaveLength(0);
  label.text = '龘';
  test.frame();
  const [rare, ...others] = fetched();
  expect(others).toHaveLength(0);
  await rare!.loaded;
  await document.fonts.ready;
  // The first frame ends with noticing that fonts have changed and lays the texts out anew; the
  // second draws them that way.
  test.frame();
  test.frame();
  // The system's font draws a box that is narrower.
  expect(node.width).toBeCloseTo(60, 0);
});
