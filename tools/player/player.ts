import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright';
import type { Sight, Touchable } from './sight';

/** More than the game's own patience with its servers. */
const PATIENCE_MS = 60_000;
const GLANCE_MS = 100;
const REST_MS = 1000;
const SCREENSHOTS = join(import.meta.dirname, '../../.cache/screenshots');

/** Words that stand on the screen, or a pattern for them. */
export type Words = string | RegExp;

const matches = (text: string, words: Words) =>
  typeof words === 'string' ? text.includes(words) : words.test(text);

/** Runs in the page before its own scripts. */
export const WATCH = `
  const runningIntervals = new Set();
  window.runningIntervals = runningIntervals;
  const { setInterval: begin, clearInterval: end } = window;
  window.setInterval = (...timer) => {
    const id = begin(...timer);
    runningIntervals.add(id);
    return id;
  };
  window.clearInterval = (id) => {
    runningIntervals.delete(id);
    end(id);
  };
  window.logged = [];
  const written = (detail) => {
    try {
      return typeof detail === 'string' ? detail : JSON.stringify(detail);
    } catch {
      return String(detail);
    }
  };
  for (const level of ['debug', 'info', 'log', 'warn', 'error']) {
    const write = console[level];
    console[level] = (...details) => {
      logged.push(details.map(written).join(' '));
      write(...details);
    };
  }
`;

/**
 * Plays the real game like a person: looks at the screen, reads what is written, touches what can be reached. It
 * waits for what it looks for, and tells what it saw instead when that does not come.
 */
export class Player {
  /** The last warnings of the page, for whoever wonders why something did not come. */
  private readonly warnings: string[] = [];

  private openSockets = 0;

  constructor(readonly page: Page) {
    page.on('websocket', (socket) => {
      this.openSockets++;
      socket.on('close', () => this.openSockets--);
    });
    page.on('console', (line) => {
      if (line.type() === 'warning' || line.type() === 'error') this.warnings.push(line.text().slice(0, 300));
    });
  }

  look(): Promise<Sight> {
    return this.ask('look');
  }

  /** Everything that the game has written into its log since it was loaded. */
  readLog(): Promise<string> {
    return this.page.evaluate<string>(`logged.join('\\n')`);
  }

  /** What is alive in the page once it has come to rest, by kinds: nodes, subscriptions, sockets and so on. */
  async countLeftovers(): Promise<Record<string, number>> {
    for (let last = ''; ; ) {
      const intervals = await this.page.evaluate<number>('runningIntervals.size');
      const inside = await this.ask<Record<string, number>>('countLeftovers');
      const counts = { ...inside, intervals, sockets: this.openSockets };
      if (JSON.stringify(counts) === last) return counts;
      last = JSON.stringify(counts);
      await new Promise((resolve) => setTimeout(resolve, REST_MS));
    }
  }

  /** Waits until the words stand on the screen, however short. */
  async read(words: Words): Promise<string> {
    return this.until(`read ${words}`, ({ texts, passed }) =>
      [...texts, ...passed].find((text) => matches(text, words)),
    );
  }

  /** Waits until the words are gone. */
  async miss(words: Words): Promise<void> {
    await this.until(`miss ${words}`, ({ texts }) => !texts.some((text) => matches(text, words)));
  }

  /** Touches what is called so or has these words on it; the upper one of several. */
  async tap(target: Words): Promise<void> {
    const { x, y } = await this.find(target);
    await this.page.touchscreen.tap(x, y);
  }

  /** Writes into a box in place of what stood there. */
  async write(box: string, text: string): Promise<void> {
    await this.tap(box);
    await this.page.keyboard.press('ControlOrMeta+A');
    await this.page.keyboard.type(text);
    await this.page.keyboard.press('Enter');
  }

  async find(target: Words): Promise<Touchable> {
    return this.until(`touch ${target}`, ({ touchables }) =>
      touchables.findLast(({ name, text }) => name === target || matches(text, target)),
    );
  }

  /** A picture for whoever wants to see it too. */
  async photograph(name: string): Promise<void> {
    mkdirSync(SCREENSHOTS, { recursive: true });
    await this.page.screenshot({ path: join(SCREENSHOTS, `${name}.png`) });
  }

  /** The page loads the module beside the game's own, whose state it reads. */
  private ask<T>(question: keyof typeof import('./sight')): Promise<T> {
    return this.page.evaluate(`import('./code/sight.js').then((sight) => sight.${question}())`);
  }

  private async until<T>(aim: string, find: (sight: Sight) => T | undefined | false): Promise<T> {
    const end = Date.now() + PATIENCE_MS;
    for (;;) {
      const sight = await this.look();
      const found = find(sight);
      if (found) return found;
      if (Date.now() > end) {
        const touchables = sight.touchables.map(({ name, text }) => `${name} "${text}"`);
        throw new Error(
          [
            `Could not ${aim}.`,
            `Texts: ${sight.texts.join(' | ')}`,
            `Touchable: ${touchables.join(', ')}`,
            ...this.warnings.slice(-5),
          ].join('\n'),
        );
      }
      await new Promise((resolve) => setTimeout(resolve, GLANCE_MS));
    }
  }
}
