import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { fail, prepare, root } from './setup.mjs';

const port = Number(process.env.PORT ?? 5173);
/** What players earned, from one start to the next. */
const accounts = join(root, '.accounts', `${port}.jsonl`);
if (process.argv.includes('--fresh')) rmSync(accounts, { force: true });

await prepare();
const { createServer } = await import('vite');
const page = await createServer({
  root,
  clearScreen: false,
  logLevel: 'warn',
  server: { host: '127.0.0.1', port, strictPort: true },
});
try {
  const { startServers } = await page.ssrLoadModule('/devserver/index.ts');
  await startServers({ accounts });
  await page.listen();
} catch (error) {
  const taken = /Port (\d+) is (already )?in use|EADDRINUSE.*?(\d+)$/.exec(String(error?.message));
  fail(
    taken
      ? `Port ${taken[1] ?? taken[3]} is taken: end the program that uses it, or choose another.`
      : `The game could not be started: ${error?.message ?? error}`,
  );
}
console.log(`The game runs at http://127.0.0.1:${port}/ (Ctrl+C ends it).`);
