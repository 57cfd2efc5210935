/*
 * Runs the asset build on a small tree in a temporary folder and checks the files and index
 * entries it writes. The helpers share `root`, which is set before the test starts: sources go
 * below it, and the result into `out` inside it. The test builds several times, and each step
 * relies on what the one before left on disk, so their order matters.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { buildAssets } from './build.mjs';

const svg = (body: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20">\n${body}\n</svg>`;

let root: string;
const out = () => join(root, 'out');
const write = (path: string, content: string) => {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), content);
};
const index = (bundle: string) => JSON.parse(readFileSync(join(out(), bundle, 'index.json'), 'utf8'));
const build = async () => {
  const lines: string[] = [];
  await buildAssets({ root, out: out(), log: (line: string) => lines.push(line) });
  return lines;
};

beforeAll(() => {
  root = mkdtempSync(join(tmpdir(), 'assets-'));
  write('src/data/base_item.json', '{"1":{"id":1,"name":"灯"}}');
  write('assets/common/icon/a.svg', svg('<rect width="20" height="20" fill="red"/>'));
  write('assets/common/icon/b.svg', svg('<circle cx="10" cy="10" r="9"/>'));
  write('assets/common/icon/kit.json', '{"pieces":{"a":{"slice":{"top":1,"right":2,"bottom":3,"left":4}}}}');
});
afterAll(() => rmSync(root, { recursive: true, force: true }));

it('builds what changed, and names the place of a fault', async () => {
  expect(await build()).toHaveLength(2);
  const { entries, pages } = index('common');
  const { page, frame, border } = entries['icon/a'].picture;
  // A frame is x, y, width, height: 20 units at 2 pixels each make 40.
  expect(frame.slice(2)).toEqual([40, 40]);
  expect(border).toEqual([1, 2, 3, 4]);
  expect(pages[page].scale).toBe(2);
  expect(entries['icon/b'].picture.page).toBe(page);
  const { small } = pages[page];
  // Not by its name: on Windows the file would stay open, and the next build could not remove it.
  const picture = readFileSync(join(out(), 'common', small));
  expect(await sharp(picture).metadata()).toMatchObject({ width: pages[page].width / 2 });
  expect(index('config').entries.base_item.json.file).toMatch(/^base_item\./);
  expect(index('resources').entries['font/text-500'].font.family).toBe('Noto Sans SC');

  // An unchanged time of writing shows that a build without changes leaves the index alone.
  const written = statSync(join(out(), 'common/index.json')).mtimeMs;
  expect(await build()).toEqual([]);
  expect(statSync(join(out(), 'common/index.json')).mtimeMs).toBe(written);

  write('assets/common/icon/b.svg', svg('<rect width="9" height="9"/>'));
  expect((await build())[0]).toContain('Building 1 of');
  expect(readdirSync(join(out(), 'common')).filter((file) => file.endsWith('.webp'))).toHaveLength(2);

  write('assets/common/icon/b.svg', svg('<g>\n<rect width="9"/>'));
  await expect(build()).rejects.toThrow(/^common\/icon\/b\.svg:4: /);
  // The picture still lies there in the second round; `audio` is planned before `common`, so the
  // sound is refused first.
  for (const unusable of ['assets/common/icon/c.png', 'assets/audio/gong.ogg']) {
    write(unusable, '');
    await expect(build()).rejects.toThrow(unusable);
  }
});
