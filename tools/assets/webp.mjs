import sharp from 'sharp';

// Each worker has a core of its own.
sharp.concurrency(1);

/**
 * Flat drawings are smallest, and sharp, when nothing of them is lost. Soft light over large areas is not: there a
 * loss that no eye sees saves most of the bytes, and is taken if it saves at least a third.
 */
const EXACT = { lossless: true, effort: 4 };
/** Tries everything, which takes ten times as long and halves pages with many shades and repetitions. */
const THOROUGH = { lossless: true, effort: 6, quality: 100 };
const SOFT = { quality: 92, smartSubsample: true, effort: 4 };
const WORTH_A_LOSS = 2 / 3;

/** Straight colours from premultiplied ones, as picture files store them. */
function straighten(pixels) {
  for (let i = 0; i < pixels.length; i += 4) {
    const alpha = pixels[i + 3];
    if (alpha === 0 || alpha === 255) continue;
    const factor = 255 / alpha;
    pixels[i] = Math.min(255, Math.round(pixels[i] * factor));
    pixels[i + 1] = Math.min(255, Math.round(pixels[i + 1] * factor));
    pixels[i + 2] = Math.min(255, Math.round(pixels[i + 2] * factor));
  }
}

/** Encodes premultiplied RGBA pixels, which it changes; `small` has one pixel for a unit where these have more. */
export async function encodeWebp(width, height, pixels, { scale, thorough }) {
  straighten(pixels);
  const whole = await encode(sharp(pixels, { raw: { width, height, channels: 4 } }), thorough);
  if (scale <= 1) return { webp: whole.best };
  const size = { width: Math.round(width / scale), height: Math.round(height / scale), fit: 'fill' };
  // While it reads a file, sharp takes the mean of pixels. Its other way leaves waves beside edges: twice the bytes.
  const small = await encode(sharp(whole.exact).resize(size), thorough);
  return { webp: whole.best, small: small.best };
}

async function encode(picture, thorough) {
  const exact = await picture
    .clone()
    .webp(thorough ? THOROUGH : EXACT)
    .toBuffer();
  const soft = await picture.clone().webp(SOFT).toBuffer();
  return { exact, best: soft.length < exact.length * WORTH_A_LOSS ? soft : exact };
}
