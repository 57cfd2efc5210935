import { readFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import subsetFont from 'subset-font';
import { pack } from './pack.mjs';
import { groupsOf, readJson, readSvg, recolour, render } from './svg.mjs';

/**
 * Each kind of job: ({ assets, path, sources, options }) → { files, pages, entries }. `files` are the contents to
 * write, by a name that is made unique later; `pages` and `entries` go into the bundle's index and refer to them.
 */
export const jobs = { pictures, sheet, skeleton, effect, json, sound, font };

const bare = (source) => source.slice(source.lastIndexOf('/') + 1).replace(/(\.sheet)?\.\w+$/, '');

/** Packs pictures and lists where each one lies; `entry` makes the path of each from its name. */
async function toPages(pictures, name, scale, pathOf, borders = {}, thorough = false) {
  const files = {};
  const pages = {};
  const entries = {};
  for (const [i, page] of (await pack(pictures, { scale, thorough })).entries()) {
    const file = `${name}${i === 0 ? '' : `-${i}`}.webp`;
    files[file] = page.webp;
    pages[file] = { width: page.width, height: page.height, scale };
    if (page.small) {
      pages[file].small = file.replace('.webp', '.small.webp');
      files[pages[file].small] = page.small;
    }
    for (const [picture, frame] of Object.entries(page.frames)) {
      entries[pathOf(picture)] = { picture: { page: file, frame, border: borders[picture] } };
    }
  }
  return { files, pages, entries };
}

async function pictures({ assets, path, sources, options: { scale, borders, thorough } }) {
  const drawn = sources.map((source) => ({
    name: bare(source),
    ...render(readSvg(join(assets, source), source), scale),
  }));
  const name = sources.length === 1 ? drawn[0].name : path.replaceAll('/', '-').replace(/-$/, '');
  const built = await toPages(drawn, name, scale, (picture) => `${path}${picture}`, borders, thorough);
  // Places fill the screen and are never shown much smaller.
  if (scale === 2) for (const page of Object.values(built.pages)) page.mipmaps = true;
  return built;
}

/** The frames of a film stand side by side, each as wide as the sheet is high. */
async function sheet({ assets, path, sources: [source], options: { scale } }) {
  const text = readSvg(join(assets, source), source);
  const side = Number(/height="([\d.]+)"/.exec(text)[1]);
  const groups = groupsOf(text, source);
  const frames = groups.names.map((name) => ({
    name,
    ...groups.draw(name, { x: 0, y: 0, width: side, height: side }, scale),
  }));
  const built = await toPages(frames, bare(source), scale, (name) => `${path}/${name}`);
  const order = groups.names.sort((a, b) => a.localeCompare(b, 'en', { numeric: true }));
  built.entries[path] = { atlas: { pictures: order.map((name) => `${path}/${name}`) } };
  return built;
}

/** The text that leads a skeleton from the names of its attachments to places on its page. */
function atlasText(pages, entries) {
  return Object.entries(pages)
    .map(([file, { width, height }]) => {
      const regions = Object.entries(entries)
        .filter(([, { picture }]) => picture.page === file)
        .map(
          ([
            name,
            {
              picture: {
                frame: [x, y, w, h],
              },
            },
          ]) =>
            [
              name,
              '  rotate: false',
              `  xy: ${x}, ${y}`,
              `  size: ${w}, ${h}`,
              `  orig: ${w}, ${h}`,
              '  offset: 0, 0',
              '  index: -1',
            ].join('\n'),
        );
      const head = [
        file,
        `size: ${width},${height}`,
        'format: RGBA8888',
        'filter: Linear,Linear',
        'repeat: none',
      ];
      return [...head, ...regions].join('\n');
    })
    .join('\n\n')
    .concat('\n');
}

/** A skeleton file with its pictures on pages of its own. */
async function withPages(path, json, parts, scale) {
  const name = path.split('/').at(-2);
  const folder = path.slice(0, path.lastIndexOf('/'));
  const built = await toPages(parts, name, scale, (part) => part);
  const names = Object.keys(built.pages);
  const entries = {
    [path]: {
      skeleton: {
        file: `${name}.json`,
        atlas: `${name}.atlas`,
        pages: Object.fromEntries(names.map((file) => [file, `${folder}/${bare(file)}`])),
      },
    },
  };
  for (const file of names) {
    const { width, height } = built.pages[file];
    built.pages[file].mipmaps = true;
    entries[`${folder}/${bare(file)}`] = { picture: { page: file, frame: [0, 0, width, height] } };
  }
  return {
    files: {
      ...built.files,
      [`${name}.json`]: Buffer.from(JSON.stringify(json)),
      [`${name}.atlas`]: Buffer.from(atlasText(built.pages, built.entries)),
    },
    pages: built.pages,
    entries,
  };
}

async function skeleton({ assets, path, sources: [file, ...parts], options: { scale } }) {
  const drawn = parts.map((source) => ({
    name: bare(source),
    ...render(readSvg(join(assets, source), source), scale),
  }));
  return withPages(path, readJson(join(assets, file), file), drawn, scale);
}

/** An effect's pictures are windows of its sheet, as large as its attachments and centred on their groups. */
async function effect({ assets, path, sources: [file, sheetFile], options: { scale, colours } }) {
  const json = readJson(join(assets, file), file);
  const text = readSvg(join(assets, sheetFile), sheetFile);
  const groups = groupsOf(colours ? recolour(text, ...colours) : text, sheetFile);
  const windows = new Map();
  for (const slot of Object.values(json.skins[0].attachments)) {
    for (const [name, { path: region = name, width, height }] of Object.entries(slot)) {
      windows.set(region, { x: -width / 2, y: -height / 2, width, height });
    }
  }
  const parts = [...windows].map(([name, window]) => ({ name, ...groups.draw(name, window, scale) }));
  return withPages(path, json, parts, scale);
}

function json({ assets, path, sources: [source] }) {
  const file = `${bare(source)}.json`;
  const content = Buffer.from(JSON.stringify(readJson(join(assets, source), source)));
  return { files: { [file]: content }, pages: {}, entries: { [path]: { json: { file } } } };
}

function sound({ assets, path, sources }) {
  const files = Object.fromEntries(
    sources.map((source) => [`${bare(source)}${extname(source)}`, readFileSync(join(assets, source))]),
  );
  return { files, pages: {}, entries: { [path]: { sound: { files: Object.keys(files) } } } };
}

/** One weight of a family; `characters` are those it keeps, all of them when absent. */
async function font({ assets, path, sources, options: { family, weight, characters, ranges, onDemand } }) {
  const name = path.slice(path.lastIndexOf('/') + 1);
  const files = {};
  const faces = [];
  for (const [i, source] of sources.entries()) {
    const whole = readFileSync(join(assets, source));
    const file = `${name}${i === 0 ? '' : `-${i}`}.woff2`;
    files[file] = characters ? await subsetFont(whole, characters, { targetFormat: 'woff2' }) : whole;
    faces.push({ file, range: ranges?.[i] });
  }
  return { files, pages: {}, entries: { [path]: { font: { family, weight, faces, onDemand } } } };
}
