import { mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright';
import { text } from '../../src/core/text/text';
import type { Sight, Supplies, Touchable } from './sight';

/** More than the game's own patience with its servers. */
const PATIENCE_MS = 60_000;
const GLANCE_MS = 100;
const REST_MS = 1000;
/** Letters that are still to be drawn never take longer to come. */
const SUPPLIES_MS = 2000;
const HOLD_MS = 1500;
const SCREENSHOTS = join(import.meta.dirname, '../../.cache/screenshots');

export const OPEN_SERVER = '长明灯';

/** Words that stand on the screen, or a pattern for them. */
export type Words = string | RegExp;

const matches = (text: string, words: Words) =>
  typeof words === 'string' ? text.includes(words) : words.test(text);

type Place = Pick<Touchable, 'x' | 'y'>;
type Found<T> = T | undefined | false;

/** Those above others come last. */
const touchableIn = ({ touchables }: Sight, target: Words, which: number) =>
  touchables.filter(({ name, text }) => name === target || matches(text, target)).at(which);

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
  /** Every warning and error of the page. */
  readonly complaints: string[] = [];

  private openSockets = 0;

  constructor(readonly page: Page) {
    page.on('websocket', (socket) => {
      this.openSockets++;
      socket.on('close', () => this.openSockets--);
    });
    page.on('console', (line) => {
      if (line.type() === 'warning' || line.type() === 'error') this.complaints.push(line.text());
    });
    page.on('pageerror', (error) => this.complaints.push(String(error)));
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
    await this.awaitSupplies();
    for (let last = ''; ; ) {
      const intervals = await this.page.evaluate<number>('runningIntervals.size');
      const inside = await this.ask<Record<string, number>>('countLeftovers');
      const counts = { ...inside, intervals, sockets: this.openSockets };
      if (JSON.stringify(counts) === last) return counts;
      last = JSON.stringify(counts);
      await setTimeout(REST_MS);
    }
  }

  /** All objects of the page's scripts that something still holds. */
  async countObjects(): Promise<number> {
    // Logs hold what was written, and tools what was timed.
    await this.page.evaluate('logged.length = 0; console.clear(); performance.clearResourceTimings()');
    const tools = await this.page.context().newCDPSession(this.page);
    await tools.send('HeapProfiler.collectGarbage');
    const root = await tools.send('Runtime.evaluate', { expression: 'Object.prototype' });
    const all = await tools.send('Runtime.queryObjects', { prototypeObjectId: root.result.objectId! });
    const count = await tools.send('Runtime.callFunctionOn', {
      objectId: all.objects.objectId,
      functionDeclaration: 'function () { return this.length; }',
    });
    await tools.detach();
    return count.result.value;
  }

  /** Waits until the game has made all its screens ready, which it does whenever it has nothing else to do. */
  async awaitSupplies(): Promise<void> {
    for (let before = -1; ; ) {
      const { letters, missing } = await this.ask<Supplies>('lookAtSupplies');
      if (missing === 0 && letters === before) return;
      before = letters;
      await setTimeout(SUPPLIES_MS);
    }
  }

  /** Bytes of graphics memory that each picture takes. */
  weighPictures(): Promise<Record<string, number>> {
    return this.ask('weighPictures');
  }

  /** From now on nobody notices what comes and goes between two looks, and the page is as fast as for a player. */
  blink(): Promise<void> {
    return this.ask('blink');
  }

  /** From now on every frame tells the page's timeline whether it shows a battle, or the cover before one. */
  markFrames(): Promise<void> {
    return this.ask('markFrames');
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

  /** Waits until the words have come and gone by themselves. */
  async isTold(words: Words): Promise<void> {
    await this.read(words);
    await this.miss(words);
  }

  /** Touches what is called so or has these words on it; the upper one of several. */
  async tap(target: Words): Promise<void> {
    await this.touch(await this.find(target));
  }

  touch({ x, y }: Place): Promise<void> {
    return this.page.touchscreen.tap(x, y);
  }

  /**
   * Touches it again and again until this holds: while a page moves or waits for its server, a touch is lost. Of
   * several, it may be told which.
   */
  async press(target: Words, holds: (sight: Sight) => boolean, which = -1): Promise<void> {
    let rested = 0;
    await this.until(`press ${target}`, async (sight) => {
      const place = touchableIn(sight, target, which);
      if (holds(sight) || !place || Date.now() < rested) return holds(sight);
      await this.touch(place);
      rested = Date.now() + REST_MS;
      return false;
    });
  }

  /** Touches the lower edge, which no window reaches. */
  touchBeside(): Promise<void> {
    const { width, height } = this.page.viewportSize()!;
    return this.touch({ x: width / 2, y: height * 0.995 });
  }

  /** Puts away the window that has these words on it. */
  async leave(words: Words): Promise<void> {
    await this.read(words);
    await this.touchBeside();
    await this.miss(words);
  }

  /** One popup, which shows this, and no other after it. */
  async takeReward(...shown: Words[]): Promise<void> {
    for (const words of shown) await this.read(words);
    await this.leave(text('reward_dismiss_hint'));
  }

  /** To the choice of a server. */
  async logIn(account: string): Promise<void> {
    await this.write('Account', account);
    await this.tap(text('login_enter_game'));
  }

  async enterGame(account: string): Promise<void> {
    await this.logIn(account);
    await this.tap(OPEN_SERVER);
  }

  /** Draws a finger up or down the middle, without haste: nothing goes on rolling. Heights are shares of the screen. */
  async swipe(start: number, end: number): Promise<void> {
    const { width, height } = this.page.viewportSize()!;
    const hand = await this.page.context().newCDPSession(this.page);
    const place = (share: number) => ({ x: width / 2, y: height * share });
    const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Place[]) =>
      hand.send('Input.dispatchTouchEvent', { type, touchPoints });
    await send('touchStart', place(start));
    for (let step = 1; step <= 10; step++)
      await send('touchMove', place(start + ((end - start) * step) / 10));
    await setTimeout(GLANCE_MS);
    await send('touchEnd');
    await hand.detach();
  }

  /** Touches it for longer than a tap. */
  async hold(target: Words): Promise<void> {
    const { x, y } = await this.find(target);
    const { mouse } = this.page;
    await mouse.move(x, y);
    await mouse.down();
    await setTimeout(HOLD_MS);
    await mouse.up();
  }

  /** Writes into a box in place of what stood there. */
  async write(box: string, text: string): Promise<void> {
    await this.tap(box);
    await this.page.keyboard.press('ControlOrMeta+A');
    await this.page.keyboard.type(text);
    await this.page.keyboard.press('Enter');
  }

  async find(target: Words): Promise<Touchable> {
    return this.until(`touch ${target}`, (sight) => touchableIn(sight, target, -1));
  }

  /** A picture for whoever wants to see it too, as large as on a phone if that is wished. */
  async photograph(name: string, size?: { readonly width: number; readonly height: number }): Promise<void> {
    const { page } = this;
    const small = page.viewportSize()!;
    const path = join(SCREENSHOTS, `${name}.png`);
    mkdirSync(dirname(path), { recursive: true });
    if (size) await this.resize(size);
    await page.screenshot({ path });
    if (size) await this.resize(small);
  }

  private async resize(size: { readonly width: number; readonly height: number }): Promise<void> {
    await this.page.setViewportSize(size);
    // After a picture the browser keeps this to itself.
    await this.page.evaluate(`dispatchEvent(new Event('resize'))`);
    // Everything takes its new place.
    await setTimeout(REST_MS);
  }

  /** The page loads the module beside the game's own, whose state it reads. */
  private ask<T>(question: keyof typeof import('./sight')): Promise<T> {
    return this.page.evaluate(`import('./code/sight.js').then((sight) => sight.${question}())`);
  }

  /** Looks until something is found, and returns that. */
  async until<T>(
    aim: string,
    find: (sight: Sight) => Found<T> | Promise<Found<T>>,
    patienceMs = PATIENCE_MS,
  ): Promise<T> {
    const end = Date.now() + patienceMs;
    for (;;) {
      const sight = await this.look();
      const found = await find(sight);
      if (found) return found;
      if (Date.now() > end) {
        const touchables = sight.touchables.map(({ name, text }) => `${name} "${text}"`);
        throw new Error(
          [
            `Could not ${aim}.`,
            `Texts: ${sight.texts.join(' | ')}`,
            `Touchable: ${touchables.join(', ')}`,
            ...this.complaints.slice(-5).map((line) => line.slice(0, 300)),
          ].join('\n'),
        );
      }
      await setTimeout(GLANCE_MS);
    }
  }
}
