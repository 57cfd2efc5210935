// npm run play [-- NAME]: plays the finished game by touches alone, all of it or the files whose name fits. The road
// from the first login to the last stage takes an hour or more, so that it is played only when it is named.
import { prepare, requireBrowser, runPackage } from './setup.mjs';

await prepare();
requireBrowser();
const names = process.argv.slice(2);
const without = names.length === 0 ? ['--exclude=**/road.test.ts'] : [];
process.exit(runPackage('vitest/vitest.mjs', ['run', '--project=player', ...without, ...names]));
