import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from './findBrowser.mjs';

export const root = join(dirname(fileURLToPath(import.meta.url)), '..');

/** Ends the command with one line that says what to do. */
export function fail(line) {
  console.error(line);
  process.exit(1);
}

function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    fail(`Node ${process.versions.node} is too old: install Node 20.19 or newer.`);
  }
}

function readJson(path) {
  try {
    return JSON.parse(readFileSync(join(root, path), 'utf8'));
  } catch {
    return null;
  }
}

/** Runs a package's command without a shell: on Windows one would cut paths at their spaces. */
export function runPackage(file, args, stdio = 'inherit') {
  const command = join(root, 'node_modules', file);
  return spawnSync(process.execPath, [command, ...args], { cwd: root, stdio }).status ?? 1;
}

/** Whether npm's own record of what it installed agrees with the lock file, and with what is there. */
function packagesAreCurrent() {
  const installed = readJson('node_modules/.package-lock.json')?.packages;
  if (!installed) return false;
  return Object.entries(readJson('package-lock.json').packages).every(([path, { version, optional }]) => {
    if (path === '') return true;
    // Packages for other systems are optional and stay away.
    if (!installed[path]) return optional === true;
    return installed[path].version === version && existsSync(join(root, path));
  });
}

/** Installs the packages when they are missing or outdated. */
export function installPackages() {
  checkNode();
  if (packagesAreCurrent()) return;
  console.log('Installing packages…');
  const run = spawnSync('npm ci --loglevel=error --include=dev --ignore-scripts --no-audit --no-fund', {
    cwd: root,
    encoding: 'utf8',
    shell: true,
  });
  if (run.status !== 0) {
    const reason = (run.stderr || run.error?.message || '').split('\n').find((line) => line.trim() !== '');
    fail(`The packages could not be installed: ${reason ?? 'npm gave no reason'}`);
  }
}

/** Everything that a command needs on a machine that has nothing but Node. */
export async function prepare() {
  installPackages();
  const { buildAssets } = await import('./assets/build.mjs');
  const out = join(root, '.cache', 'assets');
  mkdirSync(out, { recursive: true });
  try {
    await buildAssets({ root, out, log: console.log });
  } catch (error) {
    fail(error instanceof Error ? error.message : String(error));
  }
}

/** The browser for tests and benchmarks. Where there is none, root gets that of Debian, everybody else Playwright's. */
export function requireBrowser() {
  const found = findBrowser();
  if (found) return found;
  if (!process.env.CHROME_PATH) {
    console.log('Installing Chromium…');
    if (existsSync('/etc/debian_version') && process.getuid?.() === 0) {
      const options = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
      spawnSync('apt-get', ['update'], options);
      spawnSync('apt-get', ['install', '-y', '--no-install-recommends', 'chromium'], options);
    }
    if (!findBrowser()) runPackage('playwright/cli.js', ['install', '--no-shell', 'chromium'], 'ignore');
  }
  return findBrowser() ?? fail('No browser found: install Chrome or Chromium, or name one in CHROME_PATH.');
}
