// node tools/letters.mjs: opens every state of the gallery and notes which letters it draws, for the game to draw ahead.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { withGalleryPage } from './galleryPage.mjs';
import { root } from './setup.mjs';

/** Inside the page, which has the game's modules. */
const namesOfStates = async () => {
  const { STATES } = await import('/gallery/states.ts');
  const { screenNames } = await import('/src/startup/screens.ts');
  const states = Object.entries(STATES).filter(([, { isBattle, screen }]) => !isBattle && screen !== 'GmUI');
  const shown = new Set(Object.values(STATES).flatMap(({ screen, shows }) => [screen, shows]));
  const others = screenNames.filter((name) => !shown.has(name) && name !== 'LoadingView' && name !== 'GmUI');
  return [...states.map(([name]) => name), ...others];
};

const drawnLetters = async () => {
  const { glyphAtlas } = await import('/src/engine/text/glyphAtlas.ts');
  return glyphAtlas.strikes.map(({ face: { family, weight }, size, outline, characters }) => ({
    font: family,
    weight,
    size,
    outline,
    characters,
  }));
};

/** Texts of tables of which the gallery shows only some, and the styles of the windows that show any of them. */
const FROM_TABLES = [
  { tables: /equip_affix_effect/, column: 'desc', look: [500, 22, 0] },
  { tables: /quality/, column: 'name', look: [700, 22, 2.5] },
  { tables: /quality/, column: 'name', look: [700, 25, 2] },
  { tables: /buff|monster/, column: 'name', look: [500, 22, 0] },
  { tables: /skill/, column: 'description', look: [500, 24, 0] },
  { tables: /skill/, column: 'name', look: [700, 20, 2.5] },
  { tables: /equip_\d|item|resource/, column: 'name', look: [700, 26, 0] },
  { tables: /skill/, column: 'name', look: [900, 38, 3] },
  { tables: /equip_\d/, column: 'name', look: [900, 27, 2.5] },
];

/** Characters by style. */
const letters = new Map();

function add(style, characters) {
  const key = JSON.stringify(style);
  letters.set(key, new Set([...(letters.get(key) ?? []), ...characters]));
}

await withGalleryPage('kit', { width: 720, height: 1602 }, async (page) => {
  for (const name of await page.evaluate(namesOfStates)) {
    await page.evaluate((hash) => {
      location.hash = hash;
    }, name);
    await page.waitForFunction((shown) => document.body.dataset.shown === shown, name, { timeout: 60000 });
    // Texts that come with motions.
    await page.waitForTimeout(700);
    // Read each time: new fonts make the game begin again.
    for (const { characters, ...style } of await page.evaluate(drawnLetters)) add(style, characters);
  }
});

const data = join(root, 'src', 'data');
for (const { tables, column, look } of FROM_TABLES) {
  for (const file of readdirSync(data).filter((name) => tables.test(name))) {
    const rows = Object.values(JSON.parse(readFileSync(join(data, file), 'utf8')));
    const characters = rows.map((row) => row[column] ?? '').join('');
    const [weight, size, outline] = look;
    // An outlined text is drawn twice.
    for (const width of new Set([outline, 0]))
      add({ font: 'Noto Sans SC', weight, size, outline: width }, characters.replace(/\s/g, ''));
  }
}

const rows = [...letters]
  .filter(([, characters]) => characters.size > 0)
  .map(([style, characters]) => ({ ...JSON.parse(style), characters: [...characters].join('') }));
writeFileSync(join(root, 'src', 'home', 'letters.json'), `${JSON.stringify(rows, null, 2)}\n`);
