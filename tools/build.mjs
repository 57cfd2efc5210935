/*
 * Builds the site into dist/ and, with --release, also packs it into release/ for the native app,
 * checking the arguments and the signing salt before the slow work starts.
 */
import { join } from 'node:path';
import { fail, prepare, root } from './setup.mjs';

const [option, ...others] = process.argv.slice(2);
const forApp = option === '--release';
if ((option && !forApp) || others.length > 0) fail('Usage: npm run build [-- --release]');

await prepare();
/**
 * Imported only after prepare(): a static import would be resolved before any line here runs.
 */
const { build, loadEnv } = await import('vite');
if (forApp && !loadEnv('production', root).VITE_GATEWAY_SALT) {
  fail('Set VITE_GATEWAY_SALT: an app without it does not start, and so never gets another update.');
}
try {
  await build({ root, logLevel: 'warn' });
} catch (error) {
  fail(`The site could not be built: ${error?.message ?? error}`);
}
console.log('The site is in dist/.');
if (forApp) {
  const { packRelease } = await import('./release.mjs');
  packRelease(join(root, 'dist'), join(root, 'release'));
  console.log('The update of the native app is in release/.');
}
