import { readdirSync, readFileSync, statSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join, sep } from 'node:path';
import { packUnit } from '../../tools/release.mjs';

/** What goes wrong with one address. */
export interface ContentFault {
  /** Sent in place of the file. */
  readonly body?: Uint8Array;
  /** The connection breaks after so many bytes. */
  readonly cutAfter?: number;
  readonly status?: number;
  /** The request is taken and never answered. */
  readonly silent?: boolean;
}

const LOOPBACK = '127.0.0.1';

/** Offers the update units of the native app, and misbehaves on demand. */
export class ContentServer {
  /** By address below the package, such as "ui/ui.zip". */
  readonly faults = new Map<string, ContentFault>();
  /** Each address that was asked for, with the byte that it was asked from. */
  readonly requests: { readonly path: string; readonly from: number }[] = [];
  /** Told of each request before it is answered. */
  onRequest: (path: string) => void = () => {};
  readonly #units = new Map<string, Map<string, Uint8Array>>();
  readonly #web = createServer((request, response) => this.#answer(request, response));

  async start(): Promise<void> {
    await new Promise<void>((resolve, reject) => {
      this.#web.once('error', reject);
      this.#web.listen(0, LOOPBACK, resolve);
    });
  }

  get packageUrl(): string {
    return `http://${LOOPBACK}:${(this.#web.address() as AddressInfo).port}/package`;
  }

  publish(unit: string, version: string, files: Readonly<Record<string, Uint8Array>>): void {
    this.#units.set(unit, packUnit(unit, files, version));
  }

  /** Offers a release as it was packed: a folder with one for each unit. */
  publishFolder(release: string): void {
    for (const unit of readdirSync(release)) {
      const names = readdirSync(join(release, unit), { recursive: true, encoding: 'utf8' });
      const files = names.filter((name) => statSync(join(release, unit, name)).isFile());
      const read = (name: string) => readFileSync(join(release, unit, name));
      this.#units.set(unit, new Map(files.map((name) => [name.replaceAll(sep, '/'), read(name)])));
    }
  }

  async stop(): Promise<void> {
    this.#web.closeAllConnections();
    await new Promise((resolve) => this.#web.close(resolve));
  }

  #answer(request: IncomingMessage, response: ServerResponse): void {
    const [, , unit = '', ...rest] = (request.url ?? '').split('/');
    const path = `${unit}/${rest.join('/')}`;
    const from = Number(/^bytes=(\d+)-$/.exec(request.headers.range ?? '')?.[1] ?? 0);
    this.requests.push({ path, from });
    this.onRequest(path);
    const fault = this.faults.get(path) ?? {};
    if (fault.silent) return;
    const body = fault.body ?? this.#units.get(unit)?.get(rest.join('/'));
    if (fault.status || !body) {
      response.writeHead(fault.status ?? 404).end();
    } else if (from > 0 && from >= body.length) {
      response.writeHead(416, { 'Content-Range': `bytes */${body.length}` }).end();
    } else {
      const part = body.subarray(from);
      response.writeHead(from > 0 ? 206 : 200, {
        'Content-Length': part.length,
        'Cache-Control': 'no-cache',
        ...(from > 0 && { 'Content-Range': `bytes ${from}-${body.length - 1}/${body.length}` }),
      });
      if (fault.cutAfter === undefined) response.end(part);
      else response.write(part.subarray(0, fault.cutAfter), () => response.destroy());
    }
  }
}
