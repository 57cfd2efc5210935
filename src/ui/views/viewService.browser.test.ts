/*
 * Drives the view service in a running test game, with small screens registered as prefabs.
 * `Bundle.gate` records each requested path and holds the load back until `arrive` lets it
 * through, so a test decides which prefab comes first. `settle` lets pending promises proceed,
 * while `test.frame` moves the animations on. The hooks of the screens write to a shared log, from
 * which the tests read what was created, shown and hidden, and in which order.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { settle } from '../../base/settle';
import { LoggerService } from '../../core/logger';
import { BindModel, BindViewModel, NoModel, ViewModelBase } from '../../core/models';
import { Canvas, game, Node } from '../../engine';
import { assets, Bundle, registerPrefab } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { Button } from '../../engine/ui';
import { ScreenTransition } from '../widgets/screenTransition';
import { AlphaAnimation } from './viewAnimations';
import { ViewBase } from './viewBase';
import { CustomViewLoadingUI } from './viewLoading';
import { ViewService } from './viewService';
import { UIKey, ViewMotionStyle, ViewState, ViewType } from './viewTypes';

@BindModel(NoModel)
class ViewModel extends ViewModelBase<NoModel> {}

/**
 * Emptied in place before each test, since the hooks hold on to this one array.
 */
const log: string[] = [];

@BindViewModel(ViewModel)
class Screen extends ViewBase<ViewModel, { text?: string; inside?: () => void; shown?: () => void }> {
  /**
   * The props given to `screen` overwrite these fields, so one class serves for failing hooks as
   * well as for other mask opacities.
   */
  failing: 'onHide' | 'onShow' | null = null;
  darkness: number | undefined = 0.7;

  protected override onCreate() {
    log.push(`${this.node.name} create ${this.param.text ?? ''}`.trim());
    // `inside` runs during creation and `shown` during the show, which lets a test call the
    // service from within a hook.
    this.param.inside?.();
  }
  protected override onShow() {
    log.push(`${this.node.name} show ${this.param.text ?? ''}`.trim());
    this.param.shown?.();
    // Thrown after the log entry, so the log shows that the hook was reached.
    if (this.failing === 'onShow') throw new Error('no show');
  }
  protected override onHide() {
    log.push(`${this.node.name} hide`);
    if (this.failing === 'onHide') throw new Error('no hide');
  }
  override get MaskOpacity() {
    return this.darkness;
  }
}

const screen = (name: string, props: Partial<Screen> = {}) => {
  registerPrefab('screens', name, () => {
    const node = new Node(name, { width: 400, height: 400 });
    node.addComponent(Screen, props);
    node.on('click', () => {});
    return node;
  });
  return new UIKey(name, 'screens');
};

const Page = screen('Page');
const Shop = screen('Shop');
const Popup = screen('Popup', { type: ViewType.POPUP, _isMaskClickable: true });
const Dialog = screen('Dialog', { type: ViewType.DIALOG, darkness: 0.5 });

let test: TestGame;
let views: ViewService;
/** Lets the prefab of that path arrive. */
let arrive: (path: string) => void;
let loads: string[];

/** Everything that promises can do by themselves. */
const layerOf = (type: ViewType) =>
  views.getLayerNode(type).children.flatMap((child) => (child.active ? [child.name] : []));
/**
 * For a window this is the `ViewMotion` wrapper, which carries scale, position and opacity; a page
 * has its layer or host there.
 */
const rootOf = (key: UIKey) => views.getUI(key)!.node.parent!;

beforeEach(async () => {
  test = await TestGame.start(360, 801);
  assets.addBundle('screens');
  log.length = 0;
  loads = [];
  const waiting = new Map<string, () => void>();
  Bundle.gate = ({ path }) => {
    loads.push(path);
    // The load goes on once this promise resolves. Resolvers are kept by path, so a second load of
    // the same path replaces the first one's.
    return new Promise((resolve) => waiting.set(path, resolve));
  };
  // Throws when the load has not reached the gate yet; that is why tests call `settle` before
  // their first `arrive`.
  arrive = (path) => waiting.get(path)!();
  views = new ViewService({ ViewLoadingUIClass: CustomViewLoadingUI, logger: new LoggerService() });
});

afterEach(() => {
  views.dispose();
  // The gate sits on the class and would hold back loads of the next test.
  Bundle.gate = null;
  vi.restoreAllMocks();
  test.end();
});

/** Opens screens whose prefabs need no waiting. */
async function open(...keys: UIKey[]) {
  // Stays off for the rest of the test, so later loads go straight through as well.
  Bundle.gate = null;
  for (const key of keys) await views.openUI(key);
  // Longer than the longest enter preset of 0.26 s, so windows are at rest afterwards.
  test.frame(0.3, 2);
}

describe('opening', () => {
  it('draws screens in the order of their requests, whichever arrives first', async () => {
    const overlay = views.getViewLoadingUI().node;
    const page = views.openUI(Page);
    const shop = views.openUI(Shop);
    expect(overlay.active).toBe(true);
    await settle();
    arrive('Shop');
    await shop;
    // One of two loads is still under way, so the cover has to stay.
    expect(overlay.active).toBe(true);
    arrive('Page');
    await page;
    expect(overlay.active).toBe(false);
    // Shop was created first, yet Page lies below it because its request has the smaller number.
    expect(layerOf(ViewType.FULL)).toEqual(['Page', 'Shop']);
    // A repeated request gets a new number and moves the open page to the front; it is shown again
    // but not created again.
    await views.openUI(Page, { text: 'again' });
    expect(layerOf(ViewType.FULL)).toEqual(['Shop', 'Page']);
    expect(log).toEqual(['Shop create', 'Shop show', 'Page create', 'Page show', 'Page show again']);
    expect(views.getOpenViews().map(({ key }) => key)).toEqual([Shop, Page]);
  });

  it('builds a screen in the next frame when the present one is late', async () => {
    Bundle.gate = null;
    test.clock.late = true;
    const opened = views.openUI(Page);
    await settle();
    // The prefab has arrived by now, but with the clock late the building waits for the next
    // frame.
    expect(log).toEqual([]);
    test.frame();
    await opened;
    expect(log).toEqual(['Page create', 'Page show']);
  });

  it('covers the whole screen meanwhile, also when that grows', async () => {
    const { node } = views.getViewLoadingUI();
    void views.openUI(Page);
    test.resize(360, 900);
    test.frame();
    // A point at the edge of the grown canvas, which a cover of the old size would not reach.
    expect(game.input.nodeAt(360, test.canvas.height - 1)).toBe(node);
  });

  it('shows the same place whatever loads, with a bar where there is progress', async () => {
    Bundle.gate = null;
    // Without this bundle the overlay leaves the picture out and shows only its bar.
    await assets.loadBundle('resources');
    const overlay = new CustomViewLoadingUI(test.canvas.getComponent(Canvas)!);
    const cover = ScreenTransition.create(test.canvas);
    for (const { node } of [overlay, cover]) expect(node.find('Place/Picture/LampLight')).toBeTruthy();
    expect([overlay, cover].map(({ node }) => !!node.child('ProgressTrack'))).toEqual([true, false]);
    overlay.dispose();
    cover.dispose();
  });

  it('says what helps when nothing comes for a long time', () => {
    // Only these two are faked, so everything else keeps its real timing.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const overlay = new CustomViewLoadingUI(test.canvas.getComponent(Canvas)!);
    const said = (seconds: number) => {
      vi.advanceTimersByTime(1000 * seconds);
      return overlay.tipLabel.text.includes('请检查网络');
    };
    overlay.show();
    expect(said(15)).toBe(false);
    overlay.updateProgress(0.5);
    // The report came after 15 s and restarted the wait of 20 s: another 15 s are too few, and 10
    // more make 25.
    expect([said(15), said(10)]).toEqual([false, true]);
    overlay.updateProgress(0.6);
    // A new report removes the hint at once, before any time passes.
    expect(said(0)).toBe(false);
    overlay.hide();
    expect(said(30)).toBe(false);
    overlay.dispose();
    vi.useRealTimers();
  });

  it('lets the first of two fingers win', async () => {
    await open(Page);
    const { node } = views.getUI(Page)!;
    node.addComponent(Button);
    const clicked = vi.fn();
    node.on('click', clicked);
    const release = () => game.input.end(1, 360, 801);
    // This press begins before the request and ends after it, so its release must not click the
    // page.
    game.input.start(1, 360, 801);
    const opened = views.openUI(Popup);
    release();
    // A request under way already holds the input, so nobody else can take it.
    expect(views.take()).toBe(null);
    await opened;
    void views.closeUI(Popup);
    // Lets the popup leave; until then its mask would keep touches from the page.
    test.frame(0.13, 2);

    game.input.start(1, 360, 801);
    // Taken while the finger is down, which costs this press its click too. A second `take` gives
    // null until the first is given back.
    const giveBack = views.take()!;
    release();
    expect([views.taken.value, views.isFree, views.take()]).toEqual([true, false, null]);
    giveBack();
    game.input.start(1, 360, 801);
    // Covers both earlier presses. Only the one that began after `giveBack` may click.
    expect(clicked).not.toHaveBeenCalled();
    release();
    expect(clicked).toHaveBeenCalledOnce();
  });

  it('merges requests of one key and takes the newest parameters and parent', async () => {
    const host = views.getLayerNode(ViewType.FULL).addChild(new Node('Host'));
    // Both requests come before the prefab does, so they end in one view. The second names no
    // parent, which puts the page on its layer and not into the host.
    const first = views.openUIInParent(Page, host, { text: 'old' });
    const second = views.openUI(Page, { text: 'new' });
    await settle();
    arrive('Page');
    expect(await first).toBe(await second);
    expect(log).toEqual(['Page create new', 'Page show new']);
    expect((await first)!.node.parent).toBe(views.getLayerNode(ViewType.FULL));
    // On a view that is already open, a request with a parent moves it there.
    await views.openUIInParent(Page, host);
    expect(views.getUI(Page)!.node.parent).toBe(host);
  });

  it('shows what the newest request says, however soon it follows the one before', async () => {
    Bundle.gate = null;
    // The second request follows after 0 to 19 turns of the promise queue and so meets the first
    // one at different stages of its work. The fresh key makes the first round create the screen;
    // the second round finds it open.
    for (let steps = 0; steps < 20; steps++) {
      const key = new UIKey('Page', 'screens');
      for (const text of ['new', 'open already']) {
        const first = views.openUI(key);
        for (let step = 0; step < steps; step++) await null;
        await Promise.all([first, views.openUI(key, { text })]);
        // The number of steps is compared along, so that a failure tells at which delay it
        // happened.
        expect([steps, log.at(-1)]).toEqual([steps, `Page show ${text}`]);
      }
    }
  });

  it('shows a screen again that was opened from within its own creation', async () => {
    Bundle.gate = null;
    await views.openUI(Page, { inside: () => void views.openUI(Page, { text: 'later' }) });
    // The request made during creation is not lost and not nested: its show follows the regular
    // one.
    expect(log).toEqual(['Page create', 'Page show', 'Page show later']);
  });

  it('gives nothing when it was called off, and leaves nothing', async () => {
    const opened = views.openUI(Page);
    // Equal contents but another object, hence a request of its own. Both share one load, and
    // closing the first must not call off the second.
    const twin = views.openUI(new UIKey('Page', 'screens'));
    await settle();
    expect(loads).toEqual(['Page']);
    expect(await views.closeUI(Page)).toBe(true);
    // Answered before the prefab has arrived.
    expect(await opened).toBeNull();
    arrive('Page');
    await twin;
    expect(layerOf(ViewType.FULL)).toEqual(['Page']);
    // Nothing is open or pending under this key any more. The page on the layer belongs to the
    // twin.
    expect(await views.closeUI(Page)).toBe(false);
  });

  // One failure for each stage: loading the prefab, finding the view on its root, and showing it.
  it.each([
    ['a missing prefab', new UIKey('Nowhere', 'screens'), /failed to load prefab: screens\/Nowhere; /],
    ['a root without a view', new UIKey('Plain', 'screens'), /预制体 Plain 上未找到 ViewBase 组件/],
    ['a failing show', screen('Failing', { failing: 'onShow' }), /no show/],
  ])('rejects %s and can go on', async (_name, key, message) => {
    registerPrefab('screens', 'Plain', () => new Node('Plain'));
    Bundle.gate = null;
    await expect(views.openUI(key)).rejects.toThrow(message);
    test.frame();
    expect(layerOf(ViewType.FULL)).toEqual([]);
    expect(views.getViewLoadingUI().node.active).toBe(false);
    // Shows that a failed request does not keep the service busy.
    expect(await views.openUI(Page)).not.toBeNull();
  });

  it('preloads each prefab once, a few at a time, whatever fails', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const missing = new UIKey('Nowhere', 'screens');
    // The two keys for Page count as one. With two places, Page and Nowhere load first, and Shop
    // follows when Nowhere fails and frees its place.
    const done = views.preloadUI([Page, new UIKey('Page', 'screens'), missing, Shop], 2);
    await settle();
    expect(loads).toEqual(['Page', 'Nowhere']);
    arrive('Nowhere');
    await settle();
    expect(loads).toEqual(['Page', 'Nowhere', 'Shop']);
    arrive('Page');
    arrive('Shop');
    await done;
    // The missing prefab leads to one warning; `done` resolves all the same.
    expect(warn).toHaveBeenCalledOnce();
    void views.openUI(Page);
    // The prefab is cached by now, so no cover appears.
    expect(views.getViewLoadingUI().node.active).toBe(false);
    await settle();
    expect(views.getUI(Page)).not.toBeNull();
  });
});

describe('closing', () => {
  it('resolves when the view is gone, and lets a new one open meanwhile', async () => {
    await open(Popup);
    const states: string[] = [];
    views.onLifecycle(({ type, state }) => {
      states.push(state === undefined ? type : `${type} ${ViewState[state]}`);
    });
    let gone = false;
    const closing = views.closeUI(Popup).then((result) => {
      gone = result;
    });
    // A second call during the exit waits for the same end and also resolves true.
    const twice = views.closeUI(Popup);
    await settle();
    expect(gone).toBe(false);
    // A view that is closing no longer counts as open, though its node is still there. This is
    // what allows a successor under the same key.
    expect(views.getUI(Popup)).toBeNull();
    // Just over the 0.12 s that the `Window` exit takes.
    test.frame(0.13, 2);
    await closing;
    expect([gone, await twice]).toEqual([true, true]);
    // The order is part of the check: `closing` comes while the view is still `READY`, and
    // `closed` only after `DISMISS_END`. The stack is reported twice, once when the exit has begun
    // and once when the view is gone.
    expect(states).toEqual([
      'closing READY',
      'state EXIT_ANIMATION_ING',
      'stack',
      'state INVISIBLE',
      'state DISMISS_BEGIN',
      'state DISMISS_END',
      'closed DISMISS_END',
      'stack',
    ]);

    await open(Popup);
    const old = views.getUI(Popup)!;
    const end = views.closeUI(Popup);
    await views.openUI(Popup);
    expect(views.getUI(Popup)).not.toBe(old);
    // What the old one still had under way must not close its successor.
    void old.close();
    test.frame(0.13, 2);
    expect(await end).toBe(true);
    expect(views.getUI(Popup)!.node.isValid).toBe(true);
  });

  it.each([
    ['with an exit animation', ViewType.POPUP],
    ['without one', ViewType.FULL],
  ])('leaves no blocker behind when a hook fails %s', async (_name, type) => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    const Stubborn = screen('Stubborn', { type, failing: 'onHide' });
    await open(Page, Stubborn);
    const closing = views.closeUI(Stubborn).catch((reason: Error) => reason.message);
    test.frame(0.13, 2);
    await settle();
    // With an exit animation the hook fails after `hide` has returned, so the error is logged and
    // closing still resolves true. Without one it fails within the call and the promise rejects.
    expect(await closing).toBe(type === ViewType.POPUP ? true : 'no hide');
    expect(error).toHaveBeenCalledTimes(type === ViewType.POPUP ? 1 : 0);
    expect(layerOf(type)).toEqual(type === ViewType.POPUP ? [] : ['Page']);
    // The page can be touched again, so neither a mask nor a blocker was left over.
    expect(views.isNodeInteractable(views.getUI(Page)!.node)).toBe(true);
  });

  it.each([
    ['onCreate', ViewType.POPUP],
    ['onCreate', ViewType.FULL],
    ['onShow', ViewType.POPUP],
    ['onShow', ViewType.FULL],
  ] as const)('lets a screen close itself in its own %s, on layer %d', async (hook, type) => {
    const Hasty = screen('Hasty', { type });
    await open(Page);
    let closed: Promise<boolean> | null = null;
    const close = () => {
      closed = views.closeUI(Hasty);
    };
    // The name of the hook picks the callback that runs in it. A screen that closed itself there
    // is not handed out, hence null.
    expect(await views.openUI(Hasty, { [hook === 'onCreate' ? 'inside' : 'shown']: close })).toBeNull();
    test.frame(0.13, 3);
    expect(await closed).toBe(true);
    expect(layerOf(type)).toEqual(type === ViewType.FULL ? ['Page'] : []);
    expect(views.isNodeInteractable(views.getUI(Page)!.node)).toBe(true);
  });

  it('forgets a view whose node was destroyed by someone else', async () => {
    await open(Popup, Page);
    views.getUI(Popup)!.node.destroy();
    views.getUI(Page)!.node.destroy();
    test.frame();
    expect(views.getOpenViews()).toEqual([]);
    // The popup's wrapper and the mask have to go as well, though only the view's own node was
    // destroyed.
    expect(layerOf(ViewType.POPUP)).toEqual([]);
  });
});

describe('the dim mask', () => {
  // Searches the whole tree, because the mask moves to the layer of whichever window is on top.
  const findMask = (node: Node): Node | undefined =>
    node.child('Mask') ?? node.children.map(findMask).find((found) => found);

  it('lies under the window drawn on top and fades to the next one', async () => {
    // Popup is opened last, but the dialog layer lies in front of the popup layer, so the mask
    // belongs to Dialog.
    await open(Dialog, Popup);
    const node = findMask(test.canvas)!;
    expect(layerOf(ViewType.DIALOG)).toEqual(['Mask', 'WindowMotion']);
    // Dialog asks for 0.5, and 255 * 0.5 = 127.5.
    expect(node.opacity).toBeCloseTo(127.5);
    void views.closeUI(Dialog);
    test.frame(0.06);
    // Halfway through the exit of 0.12 s the mask is halfway from 127.5 to the popup's 255 * 0.7 =
    // 178.5.
    expect(node.opacity).toBeCloseTo(153);
    test.frame(0.07, 2);
    expect(layerOf(ViewType.DIALOG)).toEqual([]);
    expect(layerOf(ViewType.POPUP)).toEqual(['Mask', 'WindowMotion']);
    expect(node.opacity).toBeCloseTo(178.5);
    void views.closeUI(Popup);
    test.frame(0.13, 2);
    expect(node.active).toBe(false);
  });

  it('closes a window that allows it, and takes all touches', async () => {
    await open(Page, Popup);
    expect(views.isNodeInteractable(views.getUI(Page)!.node)).toBe(false);
    // Near a corner and outside the window, so the tap meets the mask. Popup allows closing that
    // way; Dialog keeps the default and stays.
    test.tapAt(20, 20);
    expect(views.getUI(Popup)).toBeNull();
    test.frame(0.13, 2);
    await open(Dialog);
    test.tapAt(20, 20);
    expect(views.getUI(Dialog)).not.toBeNull();
  });
});

it('moves a window in and out by its style', async () => {
  const Reward = screen('Reward', { type: ViewType.POPUP, motionStyle: ViewMotionStyle.Reward });
  const Sheet = screen('Sheet', { type: ViewType.POPUP, motionStyle: ViewMotionStyle.Sheet });
  Bundle.gate = null;
  await views.openUI(Popup);
  const window = rootOf(Popup);
  // The start of the enter is in place before any frame has passed.
  expect([window.scaleX, window.opacity]).toEqual([0.94, 0]);
  test.frame(0.09);
  // Half of 0.18 s, where `cubicOut` has covered 1 - 0.5³ = 0.875 of the way: 0.94 + 0.06 * 0.875
  // = 0.9925, and 255 * 0.875 = 223.125.
  expect(window.scaleX).toBeCloseTo(0.9925);
  expect(window.opacity).toBeCloseTo(223.125);
  await views.openUI(Reward);
  // The first leg of the overshoot, 0.26 * 0.7; the remaining 0.078 s bring the scale back to 1.
  test.frame(0.182);
  expect(rootOf(Reward).scaleX).toBeCloseTo(1.02);
  test.frame(0.078);
  expect(rootOf(Reward).scaleX).toBe(1);
  await open(Sheet);
  const sheet = rootOf(Sheet);
  void views.closeUI(Sheet);
  // The blocker comes after the view and so lies above it.
  expect(sheet.children.map((child) => child.name)).toEqual(['Sheet', 'ClosingInputBlocker']);
  // Just short of the 0.15 s exit, while the wrapper still exists. `quadIn` gives about 0.987 of
  // -32, which is close to -31.6.
  test.frame(0.149);
  expect(sheet.y).toBeCloseTo(-31.6, 0);
  expect(sheet.scaleX).toBe(1);
});

it('leaves pages to the animations they bring along', async () => {
  registerPrefab('screens', 'Fading', () => {
    const node = new Node('Fading');
    node.addComponent(Screen);
    node.addComponent(AlphaAnimation, { from: 0, to: 1, duration: 0.3 });
    return node;
  });
  Bundle.gate = null;
  const view = (await views.openUI(new UIKey('Fading', 'screens')))!;
  // Pages get no wrapper here: the component fades the view's own node, starting at 0 as soon as
  // the view is shown.
  expect([view.node.opacity, ViewState[view.state]]).toEqual([0, 'ENTER_ANIMATION_ING']);
  test.frame(0.15);
  // Half the duration is half the way with `sineInOut`, and 255 * 0.5 = 127.5.
  expect(view.node.opacity).toBeCloseTo(127.5);
  test.frame(0.15);
  expect(ViewState[view.state]).toBe('READY');
});

it('answers at once and emits nothing after its end', async () => {
  await open(Popup);
  const events = vi.fn();
  views.onLifecycle(events);
  // Still under way when the service is disposed; it has to resolve with null instead of hanging.
  const pending = views.openUI(Shop);
  views.dispose();
  expect(await pending).toBeNull();
  expect(await views.openUI(Page)).toBeNull();
  // False even though the popup was open until `dispose`.
  expect(await views.closeUI(Popup)).toBe(false);
  expect(events).not.toHaveBeenCalled();
});
