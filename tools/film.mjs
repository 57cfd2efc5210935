// node tools/film.mjs NAME [from] [to] [step] [options]: a screen or state of the gallery as it moves, many pictures on
// one sheet. Times are seconds since it opened, and stand still while a picture is taken. Of a battle, for instance:
//   node tools/film.mjs battle-boss 20 22 0.1 --speed=3 --view=0,700,720,420
import { parseArgs } from 'node:util';
import { pictureFile, withGalleryPage } from './galleryPage.mjs';
import { fail } from './setup.mjs';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    // Of battles: how fast they go, and whether the player casts.
    speed: { type: 'string', default: '1' },
    manual: { type: 'boolean', default: false },
    // Left, top, width and height of what is shown, on a screen of 720 × 1602.
    view: { type: 'string', default: '0,0,720,1602' },
    columns: { type: 'string', default: '6' },
    // Of each picture.
    width: { type: 'string', default: '300' },
    out: { type: 'string' },
  },
});
const [name, ...times] = positionals;
const [from = 0, to = from + 2, step = 0.1] = times.map(Number);
if (!name || !(step > 0)) fail('Name a state of the gallery and seconds, such as "battle 0 2 0.1".');

const view = values.view.split(',').map(Number);
// Drawn no larger than needed: without a graphics card that takes most of the time.
const scale = Number(values.width) / view[2];
const [x, y, width, height] = view.map((size) => Math.round(size * scale));
// Milliseconds. Of longer frames a battle would leave out a part.
const LONGEST_FRAME = 200;
const frame = Math.min(LONGEST_FRAME, Math.max(1000 / 30, step * 100));

async function advance(page, seconds, length) {
  for (let left = seconds * 1000; left > 0.5; left -= length)
    await page.clock.fastForward(Math.min(left, length));
}

const pictures = [];
await withGalleryPage(
  name,
  { width: Math.round(720 * scale), height: Math.round(1602 * scale) },
  async (page) => {
    await advance(page, from, LONGEST_FRAME);
    // The page's own way to take a picture waits for a frame that does not come.
    const camera = await page.context().newCDPSession(page);
    for (let time = from; time < to + step / 2; time += step) {
      const clip = { x, y, width, height, scale: 1 };
      const { data } = await camera.send('Page.captureScreenshot', { clip });
      pictures.push(Buffer.from(data, 'base64'));
      await advance(page, step, frame);
    }
  },
  {
    async prepared(page) {
      // Time goes on only when told to.
      await page.clock.install({ time: 0 });
      await page.clock.pauseAt(1000);
      const preferences = JSON.stringify({ autoEnabled: !values.manual, speed: Number(values.speed) });
      await page.addInitScript((text) => localStorage.setItem('tavik_battle_preferences', text), preferences);
    },
    async wait(page) {
      await page.clock.fastForward(100);
      await page.waitForTimeout(100);
    },
  },
);

const { default: sharp } = await import('sharp');
const columns = Math.min(Number(values.columns), pictures.length);
const GAP = 4;
const sheet = {
  width: columns * (width + GAP) - GAP,
  height: Math.ceil(pictures.length / columns) * (height + GAP) - GAP,
  channels: 3,
  background: '#c58a35',
};
const placed = pictures.map((input, i) => ({
  input,
  left: (i % columns) * (width + GAP),
  top: Math.floor(i / columns) * (height + GAP),
}));
const path = values.out ?? pictureFile(`${name}-film`);
await sharp({ create: sheet }).composite(placed).png().toFile(path);
console.log(path);
