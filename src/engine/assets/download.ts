import type { Undo } from '../../base/undo';
import { wallTimers } from '../../base/wallTimers';

export const SILENCE_MS = 10_000;
const ATTEMPTS = 3;
const PAUSE_MS = 1000;

/** A server, or a cache before it, that may have the file in a moment. */
class Busy extends Error {}

/**
 * All that are under way, each with the silence that it bears. As long as one of them still receives something, the
 * others only wait for their turn.
 */
const open = new Map<AbortController, number>();
let stopWaiting: Undo = () => {};

function awaitNews(): void {
  stopWaiting();
  stopWaiting = () => {};
  if (open.size === 0) return;
  stopWaiting = wallTimers.after(Math.max(...open.values()), () => {
    const reason = new Error('the line has fallen silent');
    for (const request of [...open.keys()]) request.abort(reason);
    awaitNews();
  });
}

async function receive(url: string, { signal }: AbortController): Promise<Response> {
  const response = await fetch(url, { signal });
  if (!response.ok) {
    const Reason = response.status >= 500 ? Busy : Error;
    throw new Reason(`${url} answered ${response.status}`);
  }
  const parts: Uint8Array<ArrayBuffer>[] = [];
  const reader = response.body!.getReader();
  for (;;) {
    awaitNews();
    const { done, value } = await reader.read();
    if (done) return new Response(new Blob(parts));
    parts.push(value);
  }
}

/**
 * A whole file. A phone that changes its line can leave a request without any answer for minutes, and all who want
 * the file would wait with it: it is asked for again, each time with more patience, for a line that is only slow.
 */
export async function download(url: string): Promise<Response> {
  for (let attempt = 1; ; attempt++) {
    const request = new AbortController();
    open.set(request, attempt * SILENCE_MS);
    if (open.size === 1 || attempt > 1) awaitNews();
    try {
      return await receive(url, request);
    } catch (error) {
      const isBusy = error instanceof Busy;
      // A line that breaks makes a `TypeError`.
      if (attempt === ATTEMPTS || !(request.signal.aborted || isBusy || error instanceof TypeError))
        throw error;
      if (isBusy) await new Promise<void>((resolve) => wallTimers.after(PAUSE_MS, resolve));
    } finally {
      open.delete(request);
      if (open.size === 0) awaitNews();
    }
  }
}
