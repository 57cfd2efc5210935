// npm run play [-- NAME]: plays the finished game by touches alone, all of it or the files whose name fits.
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { prepare, requireBrowser, root } from './setup.mjs';

await prepare();
requireBrowser();
const run = spawnSync(
  join(root, 'node_modules', '.bin', 'vitest'),
  ['run', '--project=player', ...process.argv.slice(2)],
  { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' },
);
process.exit(run.status ?? 1);
