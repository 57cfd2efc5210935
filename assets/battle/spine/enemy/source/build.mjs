// node build.mjs: writes the parts and the skeleton of every monster into its folder above.
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';

const here = import.meta.dirname;
for (const file of readdirSync(path.join(here, 'cast'))) {
  const figure = (await import(`./cast/${file}`)).default, folder = path.join(here, '..', figure.name);
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(path.join(folder, 'parts'), { recursive: true });
  for (const [name, text] of Object.entries(figure.files())) writeFileSync(path.join(folder, name), text);
}
