/*
 * Checks that the time of a scrolled frame does not grow with the length of a list. Two lists with
 * the same kind of row, one of 50 letters and one of 5000, share a canvas; in each round they are
 * shown and scrolled in turn, so that a slow moment of the machine is likely to touch both. The
 * ratio of their mean times is the result, and along the way the inactive cells are counted too.
 */
import { settle } from '../src/base/settle';
import { game, isValid, Node } from '../src/engine';
import { assets, FontAsset, Prefab } from '../src/engine/assets';
import { ClipMask, type Label } from '../src/engine/ui';
import { iconPicture, label, listRow, put, textOf } from '../src/ui/kit';
import { Item, QBScrollView } from '../src/ui/widgets/qbScrollView';
import type { Result } from './shared/figures';
import { newCanvas, startGame } from './shared/startGame';

const SHORT = 50;
const LONG = 5000;
const FRAMES = 240;
/** Design units in a frame: a brisk swipe. */
const SPEED = 45;

interface Letter {
  readonly title: string;
  readonly date: string;
}

/** A row as rich as those of the mail list. */
class LetterRow extends Item<Letter> {
  title: Label | null = null;
  date: Label | null = null;

  override init(letter: Letter): void {
    this.title!.text = letter.title;
    this.date!.text = letter.date;
  }
}

/**
 * A row is 142 high but its background only 132, which leaves a gap of 10 to the next. The
 * component receives its two labels here, and init relies on them being set.
 */
const row = new Prefab(() => {
  const node = new Node('Row', { width: 648, height: 142 });
  put(node, listRow({ width: 648, height: 132 }), 0, 0);
  put(node, iconPicture('mail', 82), 23, 21);
  const title = put(node, label('strong', '', { width: 380, height: 40, align: 'left' }), 128, 18);
  const date = put(node, label('caption', '', { width: 380, height: 30, align: 'left' }), 128, 68);
  put(node, iconPicture('chest', 82), 532, 21);
  node.addComponent(LetterRow, { title: textOf(title) as Label, date: textOf(date) as Label });
  return node;
});

/**
 * The window clips what lies outside of its 996 units, which is room for about seven rows. The
 * content is anchored at its top and gets no height here.
 */
function makeList(count: number, canvas: Node): QBScrollView<Letter> {
  const window = canvas.addChild(new Node(`List${count}`, { width: 648, height: 996 }));
  window.addComponent(ClipMask);
  const content = window.addChild(new Node('Content', { width: 648, anchorY: 1 }));
  const list = window.addComponent(QBScrollView<Letter>, { content, maskTran: window, itemPrefab: row });
  const letters = Array.from({ length: count }, (_, i) => ({
    title: `第${i + 1}封邮件`,
    date: `2025-12-25 ${i}`,
  }));
  list.init(letters);
  return list;
}

/** A long list against a short one with the same rows in sight, taking turns. */
export async function run(): Promise<Result[]> {
  const clock = await startGame();
  const bundle = await assets.loadBundle('resources');
  // The fonts are loaded before any list is built, so that fetching them does not fall into a
  // timed frame.
  await Promise.all(bundle.list('font', FontAsset).map((path) => bundle.load(path, FontAsset)));
  const canvas = newCanvas();

  const lists = [SHORT, LONG].map((count) => ({
    list: makeList(count, canvas),
    times: [] as number[],
    at: 0,
    way: 1,
  }));
  let spare = 0;
  for (let frame = 0; frame < FRAMES * 2; frame++) {
    for (const one of lists) {
      const { list } = one;
      // Only the list whose turn it is stays active, or a step of the clock would also work for
      // the other one. The switch lies outside of the measured time.
      for (const other of lists) other.list.node.active = other === one;
      const { y: most } = list.maxOffset;
      // Turns round before a step that would leave the range. With a greatest offset of 100 the
      // positions run 0, 45, 90, 45, 0, 45.
      if (one.at + one.way * SPEED > most || one.at + one.way * SPEED < 0) one.way = -one.way;
      one.at += one.way * SPEED;
      const start = performance.now();
      list.scrollTo(0, one.at);
      clock.step(1 / 60);
      // The first half warms up.
      if (frame >= FRAMES) one.times.push(performance.now() - start);
      const cells = list.content!.children.filter(isValid);
      // The largest number seen in any round counts, those of the warm-up included.
      spare = Math.max(spare, cells.filter((cell) => !cell.active).length);
    }
    if (frame % 20 === 0) await settle();
  }
  game.stop();
  const [short, long] = lists.map(({ times }) => mean(times)) as [number, number];
  return [
    {
      name: `a scrolled frame of ${LONG} rows`,
      value: long / short,
      limit: 1.5,
      unit: `of the time for ${SHORT} rows`,
      note: `${long.toFixed(2)} ms against ${short.toFixed(2)} ms`,
    },
    { name: 'spare cells of a list with one column', value: spare, limit: 1, unit: 'cells' },
  ];
}

/** Without the slowest twentieth, which belongs to whatever else the machine does. */
function mean(times: number[]): number {
  // Sorts the given array in place. Of 240 times the fastest 228 are kept.
  const kept = times.sort((a, b) => a - b).slice(0, Math.floor(times.length * 0.95));
  return kept.reduce((sum, time) => sum + time, 0) / kept.length;
}
