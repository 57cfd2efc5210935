/*
 * Runs a presenter against a fake view service whose `open` list holds the paths of the open
 * windows from back to front. The local `sync` hands over a state, lets pending promises settle
 * and returns that list as text, so an expectation reads as a stacking order. The presenter opens
 * twins of the keys given here, which is why the fake compares paths and not key objects.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { settle } from '../../base/settle';
import { UIKey } from './viewTypes';
import { WindowPresenter } from './windowPresenter';

interface Page {
  readonly detail?: string;
  readonly question?: number;
}

/** A view service whose screens open when the test lets them. */
function screens() {
  const open: string[] = [];
  const log: string[] = [];
  const held: (() => void)[] = [];
  const service = {
    hold: false,
    fail: false,
    open,
    log,
    release: () => {
      for (const go of held.splice(0)) go();
    },
    getUI: ({ path }: UIKey) => (open.includes(path) ? {} : null) as never,
    // `hold` is read before the wait and `fail` after it, so a held call can still be made to
    // fail. Opening a path that is open already moves it to the end, which makes it the topmost.
    async openUI({ path }: UIKey, param: object): Promise<never> {
      if (service.hold) await new Promise<void>((go) => held.push(go));
      if (service.fail) throw new Error('no prefab');
      log.push(`${path} ${JSON.stringify(param)}`);
      if (open.includes(path)) open.splice(open.indexOf(path), 1);
      open.push(path);
      return {} as never;
    },
    async closeUI({ path }: UIKey): Promise<boolean> {
      if (!open.includes(path)) return false;
      open.splice(open.indexOf(path), 1);
      return true;
    },
  };
  return service;
}

const Detail = new UIKey('Detail', 'ui');
const Question = new UIKey('Question', 'ui');
const failed = vi.fn();
let views: ReturnType<typeof screens>;
let presenter: WindowPresenter<Page>;

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  views = screens();
  presenter = new WindowPresenter<Page>(
    views,
    'LampPage',
    [
      { view: Detail, subject: ({ detail }) => detail !== undefined, param: () => ({}) },
      { view: Question, subject: ({ question }) => question, param: ({ question }) => ({ question }) },
    ],
    failed,
  );
});
afterEach(() => vi.restoreAllMocks());

const sync = async (page: Page) => {
  presenter.sync(page);
  await settle();
  return views.open.join(' ');
};

it('opens what is wanted, later windows above earlier ones, and closes the rest', async () => {
  expect(await sync({ question: 1 })).toBe('Question');
  // Detail is new and opens first; that raises it, so Question is opened again with an unchanged
  // subject, only to lie above it.
  expect(await sync({ question: 1, detail: 'lamp' })).toBe('Detail Question');
  // From "lamp" to "oil" the subject of Detail stays `true`, so the presenter finds no change and
  // opens nothing.
  views.log.length = 0;
  expect(await sync({ question: 1, detail: 'oil' })).toBe('Detail Question');
  expect(views.log).toEqual([]);
  await sync({ question: 2, detail: 'oil' });
  expect(views.log).toEqual(['Question {"question":2}']);
  expect(await sync({ detail: 'oil' })).toBe('Detail');
  expect(presenter.state.value).toEqual({ detail: 'oil' });
});

it('leaves no window behind that was given up while it loaded', async () => {
  views.hold = true;
  await sync({ detail: 'lamp' });
  // The first run still waits inside `openUI`, so closing finds nothing yet. Once released, Detail
  // does open, and that same run closes it because its subject is gone.
  await sync({});
  views.hold = false;
  views.release();
  await settle();
  expect(views.open).toEqual([]);
});

it('tries again with the next state after a failure', async () => {
  views.fail = true;
  expect(await sync({ detail: 'lamp' })).toBe('');
  expect(failed).toHaveBeenCalledTimes(1);
  views.fail = false;
  // The same state works a second time because the failure emptied the remembered subjects;
  // otherwise it would count as unchanged.
  expect(await sync({ detail: 'lamp' })).toBe('Detail');
});

it('closes everything at its end, after which taps in closing windows do nothing', async () => {
  const page = { buy: vi.fn(), sell: vi.fn() };
  const { buy } = presenter.actions(page, 'buy');
  buy(3);
  await sync({ detail: 'lamp', question: 1 });
  presenter.dispose();
  // `buy` was taken before the end, but it looks at the presenter's end on each call, so 4 never
  // reaches the page.
  buy(4);
  expect(await sync({ detail: 'lamp' })).toBe('');
  expect(presenter.state.value).toBeNull();
  expect(page.buy.mock.calls).toEqual([[3]]);
});
