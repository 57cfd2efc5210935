// Writes rig.json and parts of every monster into its folder above: node build.mjs. Then run the two animate files.
import { readdirSync } from 'node:fs';
import path from 'node:path';

for (const file of readdirSync(path.join(import.meta.dirname, 'cast')).sort()) {
  const figure = (await import(`./cast/${file}`)).default;
  figure.write(path.resolve(import.meta.dirname, '..'));
}
