import { MaxRectsPacker } from 'maxrects-packer/dist/maxrects-packer.mjs';
import { encodePng } from './png.mjs';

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

/**
 * Packs pictures into as few pages as they need: [{ name, width, height, pixels }] becomes
 * [{ width, height, png, frames: { name: [x, y, width, height] } }].
 */
export function pack(pictures) {
  const largest = Math.max(...pictures.map(({ width, height }) => Math.max(width, height)));
  const alone = pictures.length === 1;
  const side = Math.max(PAGE, largest);
  const packer = new MaxRectsPacker(side, side, alone ? 0 : GAP, { smart: true, pot: false, square: false });
  for (const picture of pictures) packer.add(picture.width, picture.height, picture);
  return packer.bins.map(({ width, height, rects }) => {
    const page = Buffer.alloc(width * height * 4);
    const frames = {};
    for (const { x, y, data } of rects) {
      place(page, width, height, { x, y, picture: data });
      frames[data.name] = [x, y, data.width, data.height];
    }
    return { width, height, png: encodePng(width, height, page), frames };
  });
}
