/*
 * Writes PNG files from premultiplied RGBA pixels. The colours are first made straight in place,
 * then counted: up to 256 different ones become a palette with one byte a pixel, more of them are
 * stored as RGBA with a filter chosen for each row. Either way the rows are deflated and wrapped
 * in chunks with checksums.
 */
import { crc32, deflateSync } from 'node:zlib';

/** Straight colours from premultiplied ones, as PNG stores them. */
function straighten(pixels) {
  for (let i = 0; i < pixels.length; i += 4) {
    const alpha = pixels[i + 3];
    // Opaque pixels are the same in both forms, and an alpha of 0 would divide by zero. For the
    // others, 64 at alpha 128 becomes 127.5, rounded to 128.
    if (alpha === 0 || alpha === 255) continue;
    const factor = 255 / alpha;
    pixels[i] = Math.min(255, Math.round(pixels[i] * factor));
    pixels[i + 1] = Math.min(255, Math.round(pixels[i + 1] * factor));
    pixels[i + 2] = Math.min(255, Math.round(pixels[i + 2] * factor));
  }
}

/** Rows as indexes into a list of colours, when there are few enough of them. */
function findPalette(pixels) {
  // One word for each pixel, on the same memory; the view needs an offset that is a multiple of 4.
  const words = new Uint32Array(pixels.buffer, pixels.byteOffset, pixels.length / 4);
  const places = new Map();
  const indexes = Buffer.allocUnsafe(words.length);
  for (let i = 0; i < words.length; i++) {
    let place = places.get(words[i]);
    if (place === undefined) {
      place = places.size;
      // An index has one byte, so the 257th colour rules a palette out.
      if (place === 256) return null;
      places.set(words[i], place);
    }
    indexes[i] = place;
  }
  // A Map keeps the order of insertion, so each colour stands at the place its index names.
  return { colours: new Uint32Array(places.keys()), indexes };
}

/** The row filter whose output is the smoothest compresses best. */
function filterRows(pixels, stride, height, step) {
  const out = Buffer.allocUnsafe((stride + 1) * height);
  const tries = [0, 1, 2, 3, 4].map(() => Buffer.allocUnsafe(stride));
  const none = Buffer.alloc(stride);
  for (let y = 0; y < height; y++) {
    const row = pixels.subarray(y * stride, (y + 1) * stride);
    const above = y === 0 ? none : pixels.subarray((y - 1) * stride, y * stride);
    const sums = [0, 0, 0, 0, 0];
    for (let x = 0; x < stride; x++) {
      const value = row[x];
      const left = x < step ? 0 : row[x - step];
      const up = above[x];
      const corner = x < step ? 0 : above[x - step];
      const toLeft = Math.abs(up - corner);
      const toUp = Math.abs(left - corner);
      const toCorner = Math.abs(left + up - 2 * corner);
      const paeth = toLeft <= toUp && toLeft <= toCorner ? left : toUp <= toCorner ? up : corner;
      const guesses = [0, left, up, (left + up) >> 1, paeth];
      for (let f = 0; f < 5; f++) {
        const rest = (value - guesses[f]) & 255;
        tries[f][x] = rest;
        // Differences count by their distance from 0 in either direction: 255 stands for -1 and
        // adds 1.
        sums[f] += rest < 128 ? rest : 256 - rest;
      }
    }
    const best = sums.indexOf(Math.min(...sums));
    out[y * (stride + 1)] = best;
    tries[best].copy(out, y * (stride + 1) + 1);
  }
  return out;
}

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const out = Buffer.alloc(body.length + 8);
  out.writeUInt32BE(data.length, 0);
  body.copy(out, 4);
  // The checksum covers type and data, but not the length before them.
  out.writeUInt32BE(crc32(body) >>> 0, body.length + 4);
  return out;
}

/** Encodes premultiplied RGBA pixels, which it changes. Nothing is lost that a screen could show. */
export function encodePng(width, height, pixels) {
  // Must come before the search for a palette, which would otherwise collect premultiplied
  // colours.
  straighten(pixels);
  const palette = findPalette(pixels);
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header[8] = 8;
  header[9] = palette ? 3 : 6;
  const chunks = [chunk('IHDR', header)];
  let rows;
  if (palette) {
    const colours = new Uint8Array(palette.colours.buffer);
    const count = palette.colours.length;
    chunks.push(chunk('PLTE', Buffer.from(colours.filter((_, i) => i % 4 !== 3))));
    chunks.push(chunk('tRNS', Buffer.from(colours.filter((_, i) => i % 4 === 3)).subarray(0, count)));
    // Zeroed memory matters: the first byte of each row stays 0, which means no filter.
    rows = Buffer.alloc((width + 1) * height);
    for (let y = 0; y < height; y++) {
      palette.indexes.copy(rows, y * (width + 1) + 1, y * width, (y + 1) * width);
    }
  } else {
    rows = filterRows(pixels, width * 4, height, 4);
  }
  chunks.push(chunk('IDAT', deflateSync(rows, { level: 8, memLevel: 9 })), chunk('IEND', Buffer.alloc(0)));
  return Buffer.concat([Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]), ...chunks]);
}
