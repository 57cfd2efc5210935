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

/** All other characters, in parts of some 50 kB: signs, the ideographs in equal steps, and wide Latin letters. */
const BLOCKS = [
  [0x2000, 0x4dff],
  ...Array.from({ length: 21 }, (_, i) => [0x4e00 + i * 0x400, 0x51ff + i * 0x400]),
  [0xf900, 0xffef],
];

/**
 * The fonts of the bundle "resources": cut to the characters in use, and the others for names that players choose
 * and whatever else a server says.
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
  const rare = (weight, first, last) =>
    job(`font/rare-${weight}-${first.toString(16)}`, [`${NOTO}-chinese-simplified-${weight}-normal.woff2`], {
      family: 'Noto Sans SC Whole',
      weight,
      characters: String.fromCharCode(...Array.from({ length: last - first + 1 }, (_, i) => first + i)),
      ranges: [`U+${first.toString(16)}-${last.toString(16)}`],
      onDemand: true,
    });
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
    // In one weight alone, a tenth of the characters in a letter or an announcement would stand out.
    ...[500, 700].flatMap((weight) => BLOCKS.map(([first, last]) => rare(weight, first, last))),
  ];
}
