// node tools/letters.mjs: opens every state of the gallery and notes which letters it draws, for the game to draw ahead.
import { writeFileSync } from 'node:fs';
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

/** Characters by style. */
const letters = new Map();

await withGalleryPage('kit', { width: 720, height: 1602 }, async (page) => {
  for (const name of await page.evaluate(namesOfStates)) {
    await page.evaluate((hash) => {
      location.hash = hash;
    }, name);
    await page.waitForFunction((shown) => document.body.dataset.shown === shown, name, { timeout: 60000 });
    // Texts that come with motions.
    await page.waitForTimeout(700);
    // Read each time: new fonts make the game begin again.
    for (const { characters, ...style } of await page.evaluate(drawnLetters)) {
      const key = JSON.stringify(style);
      letters.set(key, new Set([...(letters.get(key) ?? []), ...characters]));
    }
  }
});

const rows = [...letters]
  .filter(([, characters]) => characters.size > 0)
  .map(([style, characters]) =>
    JSON.stringify({ ...JSON.parse(style), characters: [...characters].join('') }),
  );
writeFileSync(join(root, 'src', 'home', 'letters.json'), `[\n${rows.join(',\n')}\n]\n`);
