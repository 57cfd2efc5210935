import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { areaOf, readJson } from './svg.mjs';

/**
 * Pixels for one unit of a drawing. What is shown at its own size has two; places fill the screen and are too
 * large for that; light is soft; monsters are drawn four times as large as battles show them.
 */
const SCALES = [
  [/^\w+\/(places|map)\//, 1.5],
  [/^battle\/effects\/|\/(rays|lamp-glow)\.svg$/, 1],
  [/^battle\/spine\/enemy\//, 1],
  [/^battle\/spine\/effect\//, 1.5],
];

const scaleOf = (path) => SCALES.find(([pattern]) => pattern.test(path))?.[1] ?? 2;

/** Drawings above this area get a page of their own, so that small ones need not wait for them. */
const LARGE = 260 * 260;

const bare = (name) => name.replace(/(\.sheet)?\.\w+$/, '');

/**
 * Turns the files of a folder below `assets/` into jobs, then those of the folders in it:
 *
 * - `skeleton.json` with `parts/` is a skeleton,
 * - `prefabs.json` names effects: skeletons with the sheets they are drawn from, some in other colours,
 * - `<name>.sheet.svg` holds the frames of a film,
 * - other drawings are pictures, with the borders of `kit.json` where there is one,
 * - sounds and other JSON files are taken as they are.
 *
 * A job is { bundle, kind, path, sources, options }; nothing but sources and options decides what it yields.
 */
export function plan(assets, folder = '') {
  const inside = readdirSync(join(assets, folder), { withFileTypes: true }).sort((a, b) =>
    a.name < b.name ? -1 : 1,
  );
  const names = inside.filter((entry) => entry.isFile()).map((entry) => entry.name);
  const folders = inside.filter((entry) => entry.isDirectory()).map((entry) => entry.name);
  const deeper = folders.flatMap((name) => plan(assets, folder ? `${folder}/${name}` : name));
  if (!folder) return deeper;

  refuseUnusable(folder, names);
  const [bundle, ...way] = folder.split('/');
  const scale = scaleOf(`${folder}/`);
  const job = (kind, name, sources, options = {}) => ({
    bundle,
    kind,
    path: [...way, name].join('/'),
    sources: sources.map((source) => `${folder}/${source}`),
    options,
  });

  if (names.includes('skeleton.json')) {
    const parts = readdirSync(join(assets, folder, 'parts')).filter((name) => name.endsWith('.svg'));
    const sources = ['skeleton.json', ...parts.sort().map((name) => `parts/${name}`)];
    return [job('skeleton', 'skeleton', sources, { scale })];
  }
  if (names.includes('prefabs.json')) return [...effects(assets, folder, job, scale), ...deeper];

  const drawings = names.filter((name) => name.endsWith('.svg'));
  const sheets = drawings.filter((name) => name.endsWith('.sheet.svg'));
  const pictures = drawings.filter((name) => !sheets.includes(name));
  const large = pictures.filter((name) => areaOf(readFileSync(join(assets, folder, name), 'utf8')) > LARGE);
  const small = pictures.filter((name) => !large.includes(name));
  const isKit = names.includes('kit.json');
  const borders = isKit ? kitBorders(assets, `${folder}/kit.json`) : {};
  const sounds = names.filter((name) => /\.(ogg|mp3)$/.test(name));
  return [
    ...(small.length > 0 ? [job('pictures', '', small, { scale, borders, thorough: isKit })] : []),
    ...large.map((name) => job('pictures', '', [name], { scale: scaleOf(`${folder}/${name}`), borders })),
    ...sheets.map((name) => job('sheet', bare(name), [name], { scale })),
    ...names
      .filter((name) => name.endsWith('.json') && name !== 'kit.json')
      .map((name) => job('json', bare(name), [name])),
    ...[...new Set(sounds.map(bare))].map((name) =>
      job(
        'sound',
        name,
        // Ogg first: it loops without a gap everywhere.
        sounds
          .filter((file) => bare(file) === name)
          .sort()
          .reverse(),
      ),
    ),
    ...deeper,
  ];
}

/** What would be missing without a word: such pictures everywhere, such sounds on iPhones. */
function refuseUnusable(folder, names) {
  const painted = names.find((name) => /\.(png|jpe?g|gif|webp)$/i.test(name));
  if (painted)
    throw new Error(`assets/${folder}/${painted}: pictures are SVG files. Put it into one, as an <image>.`);
  const sound = names.find((name) => name.endsWith('.ogg') && !names.includes(`${bare(name)}.mp3`));
  if (sound) throw new Error(`assets/${folder}/${sound}: iPhones need the sound as .mp3, too.`);
}

/** Top, right, bottom and left of each piece that is made to be stretched. */
function kitBorders(assets, file) {
  const { pieces } = readJson(join(assets, file), file);
  return Object.fromEntries(
    Object.entries(pieces)
      .filter(([, piece]) => piece.slice)
      .map(([name, { slice }]) => [name, [slice.top, slice.right, slice.bottom, slice.left]]),
  );
}

/** One skeleton for each drawing and element that the effects use. */
function effects(assets, folder, job, scale) {
  const { prefabs, ramps } = readJson(join(assets, folder, 'prefabs.json'), `${folder}/prefabs.json`);
  const wanted = new Map();
  for (const { skeleton, art = skeleton, colours } of Object.values(prefabs)) {
    wanted.set(skeleton, { art, colours: colours?.map((element) => ramps[element]) });
  }
  return [...wanted].map(([skeleton, { art, colours }]) =>
    job('effect', `${skeleton}/skeleton`, [`${art}.json`, `${art}.svg`], { scale, colours }),
  );
}
