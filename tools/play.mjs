// npm run play [-- NAME]: plays the finished game by touches alone, all of it or the files whose name fits. The road
// from the first login to the last stage takes an hour or more, so that it is played only when it is named.
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { prepare, requireBrowser, root } from './setup.mjs';

await prepare();
requireBrowser();
const names = process.argv.slice(2);
const without = names.length === 0 ? ['--exclude=**/road.test.ts'] : [];
const run = spawnSync(
  join(root, 'node_modules', '.bin', 'vitest'),
  ['run', '--project=player', ...without, ...names],
  { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' },
);
process.exit(run.status ?? 1);
