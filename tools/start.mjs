import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { fail, prepare, root } from './setup.mjs';

const port = Number(process.env.PORT || 5173);
if (!Number.isInteger(port) || port < 1 || port > 65534) fail(`PORT is no port: ${process.env.PORT}`);
/** What players earned, from one start to the next. */
const accounts = join(root, '.accounts', `${port}.jsonl`);
if (process.argv.includes('--fresh')) rmSync(accounts, { force: true });
// A port of one's own moves the servers as well, so that several games can run side by side.
const servers = process.env.PORT ? { accounts, port: port + 1 } : { accounts };
if (servers.port) process.env.VITE_DEV_GATEWAY_URL = `http://127.0.0.1:${servers.port}/cli_api`;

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
  await startServers(servers);
  await page.listen();
} catch (error) {
  const taken = /Port (\d+) is (already )?in use|EADDRINUSE.*?(\d+)$/.exec(String(error?.message));
  fail(
    taken
      ? `Port ${taken[1] ?? taken[3]} is taken: end the program that uses it, or set PORT to another. The page takes that one, its servers the next.`
      : `The game could not be started: ${error?.message ?? error}`,
  );
}
console.log(`The game runs at http://127.0.0.1:${port}/ (Ctrl+C ends it).`);
