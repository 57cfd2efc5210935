import { fail, prepare, root } from './setup.mjs';

await prepare();
const { build } = await import('vite');
try {
  await build({ root, logLevel: 'warn' });
} catch (error) {
  fail(`The site could not be built: ${error?.message ?? error}`);
}
console.log('The site is in dist/.');
