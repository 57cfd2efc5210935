import { MaxRectsPacker } from 'maxrects-packer/dist/maxrects-packer.mjs';
import { encodeWebp } from './webp.mjs';

const PAGE = 2048;
/** Room between neighbours, so that small copies of the page do not mix them. */
const GAP = 8;

/** Copies a picture onto a page and repeats its outermost pixels once around it, against seams. */
function place(page, width, height, { x, y, picture }) {
  const source = Buffer.from(picture.pixels.buffer, picture.pixels.byteOffset, picture.pixels.length);
  const copy = (fromX, fromY, toX, toY, count) => {
    if (toX < 0 || toY < 0 || toX + count > width || toY >= height) return;
    const start = (fromY * picture.width + fromX) * 4;
    source.copy(page, (toY * width + toX) * 4, start, start + count * 4);
  };
  for (let row = -1; row <= picture.height; row++) {
    const from = Math.min(picture.height - 1, Math.max(0, row));
    copy(0, from, x, y + row, picture.width);
    copy(0, from, x - 1, y + row, 1);
    copy(picture.width - 1, from, x + picture.width, y + row, 1);
  }
}

/** Lays the pictures out in pages of at most that width. */
function layOut(pictures, width, height) {
  const gap = pictures.length === 1 ? 0 : GAP;
  const packer = new MaxRectsPacker(width, height, gap, { smart: true, pot: false, square: false });
  packer.addArray(pictures.map((picture) => ({ width: picture.width, height: picture.height, picture })));
  return packer.bins;
}

const areaOf = (bins) => bins.reduce((sum, { width, height }) => sum + width * height, 0);

/**
 * Packs pictures into as few pages as they need: [{ name, width, height, pixels }] becomes
 * [{ width, height, webp, small, frames: { name: [x, y, width, height] } }]. `scale` is how many pixels a unit has;
 * `thorough` is for pages that every player waits for.
 */
export async function pack(pictures, { scale, thorough }) {
  const widest = Math.max(...pictures.map(({ width }) => width));
  const height = Math.max(PAGE, ...pictures.map((picture) => picture.height));
  let best = layOut(pictures, Math.max(PAGE, widest), height);
  // A narrower page often leaves fewer holes.
  for (let width = widest; width < PAGE; width += 64) {
    const bins = layOut(pictures, width, height);
    if (bins.length <= best.length && areaOf(bins) < areaOf(best)) best = bins;
  }
  const pages = best.map(async ({ width, height, rects }) => {
    const page = Buffer.alloc(width * height * 4);
    const frames = {};
    for (const { x, y, picture } of rects) {
      place(page, width, height, { x, y, picture });
      frames[picture.name] = [x, y, picture.width, picture.height];
    }
    return { width, height, ...(await encodeWebp(width, height, page, { scale, thorough })), frames };
  });
  return Promise.all(pages);
}
