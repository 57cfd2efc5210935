/*
 * Maps each request path to a file below one folder and streams it from disk, or answers 404 or
 * 304 without a body. Nothing is remembered between requests, so a file changed meanwhile is
 * served in its new form.
 */
import { createReadStream, existsSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, sep } from 'node:path';

const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.atlas': 'text/plain',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
};
/** Names with a hash of their content: what they hold never changes. */
const HASHED = /(\.[0-9a-f]{8}|-[\w-]{8})\.\w+$/;

/** Serves a finished site as web servers do: packed where there is a packed form, and hashed files for good. */
export async function serveSite(folder: string) {
  const server = createServer((request, response) => {
    const { pathname } = new URL(request.url!, 'http://site');
    const file = join(folder, pathname === '/' ? 'index.html' : decodeURIComponent(pathname));
    // `join` has already resolved any `..`, so the prefix tells whether the path left the folder.
    // The separator counts: with `/tmp/site`, a path that ends in `/tmp/site2/a.js` gets 404.
    if (!file.startsWith(folder + sep) || !existsSync(file) || !statSync(file).isFile()) {
      response.writeHead(404).end();
      return;
    }
    const { mtimeMs, size } = statSync(file);
    const tag = `"${mtimeMs}-${size}"`;
    const packed = existsSync(`${file}.br`);
    // Set ahead of the tag check, so that a 304 carries both headers too.
    response.setHeader('Cache-Control', HASHED.test(pathname) ? 'max-age=31536000, immutable' : 'no-cache');
    response.setHeader('ETag', tag);
    if (request.headers['if-none-match'] === tag) {
      response.writeHead(304).end();
      return;
    }
    response.setHeader('Content-Type', TYPES[extname(file)] ?? 'application/octet-stream');
    if (packed) response.setHeader('Content-Encoding', 'br');
    createReadStream(packed ? `${file}.br` : file).pipe(response);
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    async stop(): Promise<void> {
      // `close` calls back only when all connections have ended, so open ones are cut first.
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}
