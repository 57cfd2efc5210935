/*
 * Checks when `download` gives up on a request and asks again, using a scripted `fetch` and a
 * clock that `pass` moves on. Each test fills `line` with states for each file, and a request
 * takes the next one off its list.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { pass, stopTime } from '../../net/testing/fakeTime';
import { download, SILENCE_MS } from './download';

/** What the line does with each request for a file, one after the other. */
let line: Record<
  string,
  ('answers' | 'is silent' | 'is gone' | 'is busy' | 'is late' | 'breaks off' | 'trickles')[]
>;

const bytes = (text: string) => new TextEncoder().encode(text);

beforeEach(() => {
  stopTime();
  vi.stubGlobal('fetch', async (url: string, { signal }: { signal: AbortSignal }) => {
    // An empty list gives `undefined`, which matches no case below and so answers normally.
    const state = line[url]!.shift();
    const broken = new Promise<never>((_, reject) =>
      signal.addEventListener('abort', () => reject(signal.reason)),
    );
    if (state === 'is silent') return broken;
    if (state === 'is gone') throw new TypeError('Failed to fetch');
    if (state === 'is busy') return new Response(null, { status: 503 });
    if (state === 'is late')
      await Promise.race([broken, new Promise((resolve) => setTimeout(resolve, SILENCE_MS + 2000))]);
    const body = new ReadableStream({
      async start(stream) {
        // An abort must also break the body being read: `breaks off` never closes its stream, so
        // its reader would wait forever.
        broken.catch((error) => stream.error(error));
        stream.enqueue(bytes(url));
        if (state === 'breaks off') return;
        // The gaps stay 1 second below `SILENCE_MS`, though the five together may last far longer.
        for (let part = 0; state === 'trickles' && part < 5; part++) {
          await new Promise((resolve) => setTimeout(resolve, SILENCE_MS - 1000));
          stream.enqueue(bytes('.'));
        }
        stream.close();
      },
    });
    return new Response(body);
  });
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const textOf = async (url: string) => (await download(url)).text();

it('asks again for what never comes, but not while a slow line still brings something', async () => {
  line = { a: ['is silent', 'breaks off', 'answers'], b: ['breaks off', 'is silent', 'answers'] };
  const lost = Promise.all([textOf('a'), textOf('b')]);
  await pass(3 * SILENCE_MS);
  expect(await lost).toEqual(['a', 'b']);

  line = { c: ['is gone', 'answers'], d: ['is busy', 'is busy', 'answers'] };
  const refused = Promise.all([textOf('c'), textOf('d')]);
  await pass(SILENCE_MS);
  expect(await refused).toEqual(['c', 'd']);

  line = { slow: ['trickles'], next: ['is silent', 'answers'] };
  const slow = textOf('slow');
  const next = textOf('next');
  await pass(4 * SILENCE_MS);
  // One state left means `next` was asked for only once: the parts of `slow` keep it from being
  // given up.
  expect(line.next).toHaveLength(1);
  await pass(2 * SILENCE_MS);
  expect(await Promise.all([slow, next])).toEqual(['slow.....', 'next']);

  line = { gone: ['is silent', 'is silent', 'is silent'] };
  // The expectation is attached before time moves, so the rejection finds a handler. A fourth
  // request would succeed on the empty list, so there are at most three.
  const gone = expect(textOf('gone')).rejects.toThrow('silent');
  await pass(7 * SILENCE_MS);
  await gone;
});

it.each([[['a']], [['a', 'b']]])(
  'waits longer when it asks again: a line that is always late brings %j',
  async (files) => {
    // Each answer takes `SILENCE_MS + 2000`, so some later try must be granted more than
    // `SILENCE_MS`.
    line = Object.fromEntries(files.map((file) => [file, ['is late', 'is late', 'is late']]));
    const late = Promise.all(files.map(textOf)).catch(String);
    await pass(3 * SILENCE_MS);
    expect(await late).toEqual(files);
  },
);
