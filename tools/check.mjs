/*
 * Runs the project's checks one after another, from formatting to the production build, and exits
 * with 1 if any failed. Each step is a package's own command, whose output goes straight to the
 * terminal. The two test steps also write JSON reports to a temporary folder, which are read at
 * the end for the count of tests.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { prepare, requireBrowser, runPackage } from './setup.mjs';

await prepare();
// Asked for before the first step, as the test steps come only after several others.
requireBrowser();

const reports = mkdtempSync(join(tmpdir(), 'check-'));
/** The whole road is long: `npm run play`. Here one journey passes every screen. */
const JOURNEY = 'tools/player/journey.test.ts';
const runs = {
  Tests: ['--project=node', '--project=browser'],
  'The game, played': ['--project=player', JOURNEY],
};
/**
 * Named by position, since titles hold spaces and commas: "Tests" writes 0.json, "The game,
 * played" 1.json.
 */
const reportOf = (title) => join(reports, `${Object.keys(runs).indexOf(title)}.json`);
const steps = [
  [
    'Format and lint',
    '@biomejs/biome/bin/biome',
    ['ci', '--error-on-warnings', ...(process.stdout.isTTY ? [] : ['--colors=off']), '.'],
  ],
  ['Types', 'typescript/bin/tsc', ['-p', '.']],
  [
    'Import directions',
    'dependency-cruiser/bin/dependency-cruise.mjs',
    ['src', 'devserver', 'gallery', '--config', '--output-type', 'err-long'],
  ],
  ...Object.entries(runs).map(([title, choice]) => [
    title,
    'vitest/vitest.mjs',
    [
      'run',
      ...choice,
      '--silent=passed-only',
      '--reporter=default',
      '--reporter=json',
      `--outputFile.json=${reportOf(title)}`,
    ],
  ]),
  ['Production build', 'vite/bin/vite.js', ['build', '--logLevel', 'warn']],
];

const failed = [];
// A failed step does not stop the rest, so one run shows everything that is wrong.
for (const [title, command, args] of steps) {
  console.log(`\n— ${title}`);
  if (runPackage(command, args, ['ignore', 'inherit', 'inherit']) !== 0) failed.push(title);
}

/** Tests count one by one; a test file that could not be loaded counts as one failure. */
function countTests(title) {
  try {
    const { numPassedTests, numFailedTests, testResults } = JSON.parse(readFileSync(reportOf(title), 'utf8'));
    // Such a file has no assertions to count, so numFailedTests alone would leave it out.
    const broken = testResults.filter(
      (file) => file.status === 'failed' && file.assertionResults.length === 0,
    );
    return { passed: numPassedTests, failed: numFailedTests + broken.length };
  } catch {
    // No readable report, as when the test runner broke off early, counts as one failure.
    return { passed: 0, failed: 1 };
  }
}

const counts = Object.keys(runs).map(countTests);
const sum = (kind) => counts.reduce((total, count) => total + count[kind], 0);
rmSync(reports, { recursive: true, force: true });
if (failed.length > 0) console.log(`\nFailed: ${failed.join(', ')}.`);
// If no test failed, the failed steps are counted instead: with wrong types and a broken build it
// says "2 failed".
console.log(`\n${sum('passed')} passed, ${sum('failed') || failed.length} failed`);
process.exit(failed.length > 0 ? 1 : 0);
