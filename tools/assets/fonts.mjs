import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const LATIN = 'U+0000-00FF,U+2010-2027';
/** Where the packages with the fonts lie. */
const PACKAGES = join(import.meta.dirname, '../../node_modules/@fontsource');
const NOTO = 'noto-sans-sc/files/noto-sans-sc';
const TITLE = 'zcool-qingke-huangyou/files/zcool-qingke-huangyou';

/** Every character that the game's texts, tables and screens can show. */
function charactersInUse(root) {
  const found = new Set();
  const read = (folder) => {
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      const path = join(folder, entry.name);
      if (entry.isDirectory()) read(path);
      else if (/(?<!\.test)\.(ts|json)$/.test(entry.name)) {
        for (const character of readFileSync(path, 'utf8')) found.add(character);
      }
    }
  };
  if (existsSync(join(root, 'src'))) read(join(root, 'src'));
  for (let code = 0x20; code <= 0xff; code++) found.add(String.fromCharCode(code));
  return [...found]
    .filter((character) => character >= ' ')
    .sort()
    .join('');
}

/**
 * The fonts of the bundle "resources": cut to the characters in use, and one whole file for the names that
 * players choose.
 */
export function fontJobs(root) {
  const characters = charactersInUse(root);
  const job = (name, sources, options) => ({
    assets: PACKAGES,
    bundle: 'resources',
    kind: 'font',
    path: name,
    sources,
    options,
  });
  const text = (weight) =>
    job(
      `font/text-${weight}`,
      [`${NOTO}-chinese-simplified-${weight}-normal.woff2`, `${NOTO}-latin-${weight}-normal.woff2`],
      { family: 'Noto Sans SC', weight, characters, ranges: [undefined, LATIN] },
    );
  return [
    text(500),
    text(700),
    text(900),
    job('font/title', [`${TITLE}-chinese-simplified-400-normal.woff2`, `${TITLE}-latin-400-normal.woff2`], {
      family: 'ZCOOL QingKe HuangYou',
      weight: 400,
      characters,
      ranges: [undefined, LATIN],
    }),
    job('late/font/names', [`${NOTO}-chinese-simplified-700-normal.woff2`], {
      family: 'Noto Sans SC Whole',
      weight: 700,
    }),
  ];
}
