import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { prepare, requireBrowser, root } from './setup.mjs';

await prepare();
requireBrowser();

const reports = mkdtempSync(join(tmpdir(), 'check-'));
const report = join(reports, 'tests.json');
const steps = [
  [
    'Format and lint',
    'biome',
    ['ci', '--error-on-warnings', ...(process.stdout.isTTY ? [] : ['--colors=off']), '.'],
  ],
  ['Types', 'tsc', ['-p', '.']],
  ['Import directions', 'depcruise', ['src', 'devserver', 'gallery', '--config', '--output-type', 'err']],
  ['Tests', 'vitest', ['run', '--reporter=default', '--reporter=json', `--outputFile.json=${report}`]],
  ['Production build', 'vite', ['build', '--logLevel', 'warn']],
];

const failed = [];
for (const [title, command, args] of steps) {
  console.log(`\n— ${title}`);
  const run = spawnSync(join(root, 'node_modules', '.bin', command), args, {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
    shell: process.platform === 'win32',
  });
  if (run.status !== 0) failed.push(title);
}

/** Tests count one by one; a test file that could not be loaded counts as one failure. */
function countTests() {
  try {
    const { numPassedTests, numFailedTests, testResults } = JSON.parse(readFileSync(report, 'utf8'));
    const broken = testResults.filter(
      (file) => file.status === 'failed' && file.assertionResults.length === 0,
    );
    return { passed: numPassedTests, failed: numFailedTests + broken.length };
  } catch {
    return { passed: 0, failed: 1 };
  }
}

const tests = countTests();
rmSync(reports, { recursive: true, force: true });
if (failed.length > 0) console.log(`\nFailed: ${failed.join(', ')}.`);
console.log(`\n${tests.passed} passed, ${tests.failed} failed`);
process.exit(failed.length > 0 ? 1 : 0);
