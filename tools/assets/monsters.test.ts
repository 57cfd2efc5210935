/*
 * Holds the enemies' files on disk against what their modules in `source/cast` generate, so that
 * neither side changes alone.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';

const ENEMIES = join(import.meta.dirname, '../../assets/battle/spine/enemy');
const CAST = join(ENEMIES, 'source/cast');

it.each(readdirSync(CAST))('has built the files of %s as they are written there', async (source) => {
  const { default: figure } = await import(/* @vite-ignore */ join(CAST, source));
  const written: Record<string, string> = figure.files();
  const folder = join(ENEMIES, figure.name);
  const built = ['skeleton.json', ...readdirSync(join(folder, 'parts')).map((part) => `parts/${part}`)];
  expect(built.sort()).toEqual(Object.keys(written).sort());
  // Keeps the names of files that differ, so that a failure lists them and not their whole text.
  expect(built.filter((file) => readFileSync(join(folder, file), 'utf8') !== written[file])).toEqual([]);
});
