/*
 * Drives the widgets in a test game with a screen of 360 by 801, where world units are half a
 * pixel: 720 by 1602 with the middle at (360, 801). Tests build their nodes with `add`, move time
 * on by hand with `test.frame`, and wait only for what loads or resolves. The game is started
 * before each test and ended after it, and state that would outlive a test, such as the bundle
 * gate and the spies, is put back there too.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { settle } from '../../base/settle';
import { EventTrigger, GameEvent } from '../../core/events';
import type { ItemCellData } from '../../core/items';
import { RedDotService, RedDotType } from '../../core/redDots';
import { beginApplicationScope, Context } from '../../core/serviceContainer';
import { isValid, Node } from '../../engine';
import { assets, Bundle, Prefab, registerPrefab } from '../../engine/assets';
import { heldLoads } from '../../engine/testing/heldLoads';
import { TestGame } from '../../engine/testing/testGame';
import { Alignment, ClipMask, Label, RichText, Sprite } from '../../engine/ui';
import { GlobalClickEffect } from './globalClickEffect';
import { ItemCellPort } from './itemCellPort';
import { LocalizedLabel } from './localizedLabel';
import { fitMenuViewport } from './menuLayout';
import { MenuWidgetLayout } from './menuWidgetLayout';
import { MultiStageProgressBar } from './multiStageProgressBar';
import { PopupLayout } from './popupLayout';
import { QBButton } from './qbButton';
import { Item, QBScrollView } from './qbScrollView';
import { QBWidget } from './qbWidget';
import { RedDot } from './redDot';
import { RichToast } from './richToast';
import { ScaleFeedback } from './scaleFeedback';
import { ScreenTransition } from './screenTransition';
import { TabPage } from './tabPage';
import { ToastService } from './toastService';
import { TransientBanner } from './transientBanner';
import { UICommonService } from './uiCommonService';
import '../views/sharedPrefabs';

let test: TestGame;

beforeEach(async () => {
  test = await TestGame.start(360, 801);
  // Pictures take as long as the machine likes, and nothing here is about that.
  await (await assets.loadBundle('resources')).load('Toast/RichToast', Prefab);
  await (await assets.loadBundle('common')).load('prefab/redDot', Prefab);
});

// `Bundle.gate` is static and spies sit on global objects, so either would carry over into the
// next test if it were left.
afterEach(() => {
  Context.beginSceneScope();
  Bundle.gate = null;
  vi.restoreAllMocks();
  test.end();
});

/**
 * The default parent is looked up at each call, so it is the canvas of the game that the current
 * test started.
 */
const add = (name: string, width = 100, height = 100, parent = test.canvas) =>
  parent.addChild(new Node(name, { width, height }));

describe('QBScrollView', () => {
  interface Row {
    id: number;
  }
  // Ids in the order in which cells were given their rows; a cell that is reused for another row
  // adds an entry again.
  const shown: number[] = [];

  class Cell extends Item<Row> {
    override init(row: Row) {
      shown.push(row.id);
    }
  }

  const rows = (count: number): Row[] => Array.from({ length: count }, (_, id) => ({ id }));
  let list: QBScrollView<Row>;
  let prefab: Prefab;

  beforeEach(() => {
    shown.length = 0;
    prefab = new Prefab(() => {
      const node = new Node('Cell', { width: 100, height: 120 });
      node.addComponent(Cell);
      return node;
    });
    // Three columns in a width of 600 leave 200 for each cell, so a cell of 100 by 120 is drawn at
    // scale 2, as 200 by 240. Four rows of 240 fill the height of 960.
    const window = add('Window', 600, 960);
    window.addComponent(ClipMask);
    const content = add('Content', 600, 0, window);
    content.setAnchor(0.5, 1);
    list = window.addComponent(QBScrollView<Row>, {
      content,
      maskTran: window,
      itemPrefab: prefab,
      columns: 3,
    });
  });
  afterEach(() => prefab.addRef().decRef());

  const liveCells = () => list.content!.children.filter(isValid).length;

  it('has nodes for what is in sight and one spare row, wherever it stands', () => {
    list.init(rows(5000));
    expect(list.getVisibleItemNodeByIndex(0)!.scaleX).toBe(2);
    // The window is 600 wide around the middle at 360, so its left edge and the first cell are at
    // 60.
    expect(list.getVisibleItemNodeByIndex(0)!.worldBox).toMatchObject({ x: 60, width: 200, height: 240 });
    expect(shown).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11]);
    // Far down, back up, to the very end and near the start, so that cells are reused in both
    // directions.
    for (const index of [2500, 30, 4999, 1]) {
      expect(list.scrollToIndex(index)).toBe(true);
      test.frame();
      expect(list.getVisibleItemNodeByIndex(index)).not.toBeNull();
      // A window that stands between two rows touches five of them, which makes 15 cells, and the
      // spare row adds 3.
      expect(liveCells()).toBeLessThanOrEqual(15 + 3);
    }
    // Element 2500 is out of sight by now, yet asking for its node by index still yields one; 5000
    // is past the last index, 4999.
    expect(list.getVisibleItemNodeByIndex(2500)).toBeNull();
    expect(list.getItemNodeByIndex(2500)).not.toBeNull();
    expect(list.getItemNodeByIndex(5000)).toBeNull();
  });

  it('shows a cell anew only for another element, and keeps its place', () => {
    const data = rows(300);
    list.init(data);
    // Ten rows of 240 are scrolled away, so the first element in sight is 30, and the replaced 31
    // is in sight too.
    list.scrollTo(0, 2400);
    shown.length = 0;
    // The copy shares its row objects with `data`; only 31 is another object, and 300 is added far
    // below the window.
    const changed = [...data, { id: 300 }];
    changed[31] = { id: -31 };
    list.updateData(changed);
    expect(shown).toEqual([-31]);
    expect(list.offset.y).toBe(2400);
    // Six elements make two rows, 480 high, which is less than the window, so there is nothing
    // left to scroll.
    list.updateData(rows(6));
    expect(list.offset.y).toBe(0);
    list.updateData([]);
    expect([list.getItemCount(), list.scrollToIndex(0)]).toEqual([0, false]);
  });

  it('fills its window when that gets a size, and when it grows', () => {
    // With no height at first, the list has to notice the later sizes by itself: 960 holds four
    // rows, up to index 11, and 1200 holds five, up to index 14.
    list.maskTran!.height = 0;
    list.init(rows(300));
    for (const [height, last] of [
      [960, 11],
      [1200, 14],
    ] as const) {
      test.frame();
      list.maskTran!.height = height;
      test.frame(0.1, 2);
      expect(list.getVisibleItemNodeByIndex(last)).not.toBeNull();
      expect(list.getVisibleItemNodeByIndex(last + 1)).toBeNull();
    }
  });

  it('centres a short list and tells which element was tapped, but not after a drag', () => {
    const tapped = vi.fn();
    list.setItemClickHandler((row) => tapped(row.id));
    list.init(rows(2), true);
    // Two cells of 200 take 400 around the middle at 360, so their centres are at 260 and 460.
    const [first, second] = [0, 1].map((index) => list.getVisibleItemNodeByIndex(index)!.worldPosition);
    expect([first, second]).toEqual([
      { x: 260, y: 801 },
      { x: 460, y: 801 },
    ]);
    list.init(rows(300));
    test.tap(list.getVisibleItemNodeByIndex(4)!);
    // The drag starts and ends over the list, but must not add a second call to the handler.
    test.drag([360, 800], [360, 1000]);
    expect(tapped.mock.calls).toEqual([[4]]);
  });
});

describe('toasts', () => {
  const root = () => test.canvas.child('UIToastRoot')!;

  it('come one a frame, push the older ones up and go in time', async () => {
    const service = new ToastService(RichToast);
    service.showToast({ message: 'early' });
    // The constructor only begins to load the prefab, so the first toast comes when that is done.
    await test.until(() => test.canvas.child('UIToastRoot') !== null);
    const [early] = root().children;
    expect(early!.getComponentInChildren(RichText)!.text).toContain('early');
    // However long a frame takes, the player can still read it.
    test.frame(1.81);
    expect(root().children).toHaveLength(1);
    // The service counts at most 0.1 s a frame, so the 1.81 s above aged the toast by 0.1 s only.
    // These 18 frames add the other 1.8 s.
    test.frame(0.1, 18);
    test.frame(0);
    expect(root().children).toHaveLength(0);

    for (const message of ['a', 'b', 'c']) service.showToast({ message });
    // The idle loop shows "a" within the call of `showToast`; "b" and "c" take one of the next two
    // frames each.
    expect(root().children).toHaveLength(1);
    test.frame(0.1);
    test.frame(0.1);
    expect(root().children).toHaveLength(3);
    for (let i = 0; i < 60; i++) test.frame(1 / 60);
    // After a second the moves are over: the newest rests at 32 and each older one 96 above the
    // next, so "a" is at 224, "b" at 128 and "c" at 32.
    expect(root().children.map((node) => Math.round(node.y))).toEqual([32 + 2 * 96, 32 + 96, 32]);
    service.dispose();
    service.showToast({ message: 'late' });
    test.frame();
    expect(test.canvas.child('UIToastRoot')).toBeNull();
  });

  it('come again after their prefab could not be loaded', async () => {
    class LateToast extends RichToast {
      static override prefabPath = 'Toast/Late';
    }
    registerPrefab('resources', LateToast.prefabPath, () => {
      const node = new Node('Late');
      node.addComponent(LateToast);
      return node;
    });
    // Loads must be held before the service exists, because its constructor starts one at once.
    const held = heldLoads();
    const service = new ToastService(LateToast);
    await settle();
    await held.fail(LateToast.prefabPath, 'no network');
    held.release();
    // The failed load left no prefab, so this message is what starts the second attempt.
    service.showToast({ message: 'heard' });
    await test.until(() => test.canvas.child('UIToastRoot')?.children.length === 1);
    service.dispose();
    test.frame();
  });

  it('leave banners to fade by themselves', () => {
    const node = add('Banner');
    node.active = false;
    const banner = node.addComponent(TransientBanner, { opacity: node });
    banner.play();
    test.frame(0.5);
    // The step of 0.5 s counts as 0.1 s, and 255 * 0.1 / 0.12 is 212.5.
    expect(node.opacity).toBeCloseTo(212.5);
    // Now 1.5 s have passed of 0.12 + 1.4 + 0.25 = 1.77 s. The 0.27 s left are more than the
    // fade-out takes, so the banner is still full; three more steps go past the end.
    test.frame(0.1, 14);
    expect(node.opacity).toBe(255);
    test.frame(0.1, 3);
    expect(node.active).toBe(false);
  });
});

describe('buttons and bars', () => {
  it('marks an unavailable button, which still clicks', () => {
    const node = add('Button');
    const sprite = node.addComponent(Sprite);
    const button = node.addComponent(QBButton);
    const clicked = vi.fn();
    node.on('click', clicked);
    // Even with `interactable` off as well, the tap has to reach the listener: being unavailable
    // changes the look and the answer of `isAvailable`, not the click.
    button.interactable = false;
    button.setAvailable(false);
    test.tap(node);
    expect([clicked.mock.calls.length, sprite.grey, QBButton.isAvailable(button)]).toEqual([1, true, false]);
    button.setAvailable(true);
    expect([sprite.grey, QBButton.isAvailable(button)]).toEqual([false, true]);
  });

  // The first stage covers values up to 0.5 but only 100 of the 400 units, a quarter of the bar.
  // So 0.25 fills half of that quarter, 0.125, and 0.75 fills it and half of the rest: 0.25 +
  // 0.375 = 0.625.
  it.each([
    [0.25, 0.125],
    [0.5, 0.25],
    [0.75, 0.625],
    [1, 1],
    [1.5, 0],
  ])('fills an uneven bar at %d to %d', (value, fill) => {
    const bar = add('Bar', 400, 20).addComponent(MultiStageProgressBar, {
      stageProgress: [0.5],
      stageLength: [100],
    });
    bar.progress = value;
    expect([bar.fill, bar.progress]).toEqual([fill, value]);
  });
});

describe('pages', () => {
  it('fits pages, margins and popups to the screen', () => {
    // The scale is 1080 / 720 = 1.5, and 1440 / 1.5 gives the height of 960.
    expect(fitMenuViewport(1080, 1440)).toMatchObject({ scale: 1.5, virtualHeight: 960 });
    expect(fitMenuViewport(0, 100)).toBeNull();

    const node = add('Top');
    // `left` is a share of the parent, not a length, so scaling must leave it alone while `top`
    // doubles.
    const widget = node.addComponent(Alignment, { top: 40, left: 0.1, relativeLeft: true });
    const layout = new MenuWidgetLayout();
    layout.align(node, 2);
    expect([widget.top, widget.left]).toEqual([80, 0.1]);
    // Back to 40 and not to something reckoned from 80: the layout scales from the first margin,
    // so repeated calls don't add up.
    layout.align(node);
    expect(widget.top).toBe(40);

    const popup = add('Popup');
    const panel = add('Panel', 600, 1400, popup);
    popup.addComponent(PopupLayout, { panel, extentHeight: 1400 });
    expect(panel.scaleX).toBe(1);
    // The canvas is now 1280 high; the popup keeps 100 of that free, which leaves 1180 for a panel
    // of 1400.
    test.resize(360, 640);
    expect(panel.scaleX).toBeCloseTo(1180 / 1400);
    // This parent has half the canvas's width and height, hence the scale of 0.5.
    add('Narrow', 360, 640).addChild(popup);
    expect(popup.scaleX).toBe(0.5);
  });

  it('opens a tab once, drops a page that comes too late, and closes what it leaves', async () => {
    // Keeps the resolvers of the opened pages, so that the test decides when and in which order
    // they arrive.
    const arrivals: ((node: Node) => void)[] = [];
    const visible = vi.fn();
    const close = vi.fn(async () => {});
    const open = vi.fn(
      () =>
        new Promise<{ node: Node; setPageVisible: (on: boolean) => void }>((resolve) => {
          arrivals.push((node) => resolve({ node, setPageVisible: visible }));
        }),
    );
    const tab = new TabPage(test.canvas, open, close, () => {});
    // The second selection opens nothing, and leaving closes the tab although its page has not
    // arrived. Selecting it again opens a second page, which makes two opens and one close.
    tab.setSelected(true);
    tab.setSelected(true);
    tab.setSelected(false);
    tab.setSelected(true, false);
    expect([open.mock.calls.length, close.mock.calls.length]).toEqual([2, 1]);
    const page = add('Page');
    arrivals[0]!(add('Late'));
    arrivals[1]!(page);
    await settle();
    // The page of the first opening belongs to a selection that is over, so it is dropped; only
    // the second is told its visibility, which is the `false` it was selected with.
    expect([tab.page?.node, visible.mock.calls]).toEqual([page, [[false]]]);
    tab.setSelected(true);
    expect(page.opacity).toBe(0);
    test.frame(0.2);
    expect(page.opacity).toBe(255);
    tab.dispose();
    // The second close comes from `dispose`; the late page caused none.
    expect([close.mock.calls.length, visible.mock.lastCall]).toEqual([2, [true]]);
  });

  it('covers the screen between two of them', async () => {
    const cover = ScreenTransition.create(test.canvas);
    const first = cover.cover();
    test.frame(0.075);
    expect(cover.node.opacity).toBeCloseTo(127.5);
    // Revealing breaks off the cover at half its opacity, so the first promise resolves to false
    // instead of staying open.
    const second = cover.reveal();
    expect(await first).toBe(false);
    test.frame(0.2);
    expect([await second, cover.node.isValid]).toEqual([true, false]);
  });
});

describe('touch feedback', () => {
  it('restarts the oldest of eight ripples', async () => {
    const node = add('Effect', 0, 0);
    const effect = node.addComponent(GlobalClickEffect);
    effect.initialize(test.canvas);
    effect.playAt({ x: 1, y: 1 });
    const layer = test.canvas.child('__GlobalClickEffectLayer')!;
    await test.until(() => layer.children.length === 8);
    // Nine taps for eight ripples: the ninth, at 90, takes the node of the first, which had been
    // at 10. The short frames keep the earlier ripples running meanwhile.
    for (let x = 1; x <= 9; x++) {
      effect.playAt({ x: x * 10, y: 801 });
      test.frame(0.01);
    }
    // Ripples are placed from the middle of the canvas, so 360 turns their x back into that of the
    // tap.
    expect(layer.children.map((ripple) => ripple.x + 360)).toEqual([90, 20, 30, 40, 50, 60, 70, 80]);
    const seed = layer.children[1]!.getComponent(Sprite)!.material;
    expect(typeof seed === 'object' && seed?.get('seed')).toBeCloseTo(0.2360679775);
    test.frame(0.34);
    expect(layer.children.some((ripple) => ripple.active)).toBe(false);
  });

  it('pulses from the scale a node had at first', () => {
    const node = add('Hint');
    const feedback = new ScaleFeedback();
    feedback.pulse(node, 2, 0.1);
    test.frame(0.1);
    expect(node.scaleX).toBe(2);
    // The node stands at 2 here, yet the new pulse starts from 1; taking the current scale as the
    // base would make the node grow with each pulse.
    feedback.pulse(node, 1.5, 0.1, 2);
    expect(node.scaleX).toBe(1);
    test.frame(0.1, 4);
    feedback.reset();
    expect(node.scaleX).toBe(1);
  });
});

it('shows red dots that the server wants, and none that come too late', async () => {
  const service = beginApplicationScope().register(new RedDotService());
  service.replace([{ base_id: RedDotType.Mail, args: [], status: 2 }]);
  const node = add('Mail');
  const dot = node.addComponent(RedDot, { types: [RedDotType.Mail] });
  // Switched off while the dot's prefab is still on its way, so its arrival must not add a child.
  dot.enabled = false;
  await settle();
  expect(node.children).toHaveLength(0);
  dot.enabled = true;
  await test.until(() => node.children.length === 1);
  expect(node.children[0]!.active).toBe(true);
  service.update([{ base_id: RedDotType.Mail, args: [], status: 1 }]);
  expect(node.children[0]!.active).toBe(false);
});

// Parameters may be JSON or a list of `key=value`: spaces are trimmed, only the first `=` splits,
// so 2=3 stays whole, and a pair without a key is dropped. JSON that is broken or holds a boolean
// fills in nothing, not even the valid `status`.
it.each([
  ['{"status":"busy","attempt":2}', 'busy\n第 2 次尝试'],
  ['status = busy,attempt=2=3,=x', 'busy\n第 2=3 次尝试'],
  ['{"status":"busy","attempt":true}', '{status}\n第 {attempt} 次尝试'],
  ['{broken', '{status}\n第 {attempt} 次尝试'],
])('writes a text with the parameters %s, again when the language changes', (params, text) => {
  const node = add('Label');
  const label = node.addComponent(Label);
  node.addComponent(LocalizedLabel, { key: 'reconnect_attempt', params });
  expect(label.text).toBe(text);
  // Emptied first, so that the text can only come from the event.
  label.text = '';
  EventTrigger.dispatch(GameEvent.LanguageChanged, 'zh');
  expect(label.text).toBe(text);
});

it('keeps clear of the menu button of a mini-game host, once', () => {
  const host = {
    // The insets are 44 at the top and 801 - 781 = 20 at the bottom; in canvas units they double
    // to 88 and 40.
    getSystemInfoSync: () => ({ windowHeight: 801, safeArea: { top: 44, bottom: 781 } }),
    getMenuButtonBoundingClientRect: () => {
      throw new Error('no button');
    },
  };
  // It has to be configurable, or the property could not be deleted again below.
  Object.defineProperty(globalThis, 'wx', { configurable: true, value: host });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const widget = (props: Partial<QBWidget>) =>
    add('Bar').addComponent(QBWidget, { top: 10, bottom: 5, ...props });
  const safe = widget({ _isTopSafeAreaAdapter: true, _isBottomSafeAreaAdapter: true });
  const menu = widget({ _isTopMenuButtonAdapter: true });
  // The adapter runs a second time here, and the inset must still be added just once to the margin
  // of 10.
  safe.applySafeAreaAlignment();
  test.frame();
  // Goes before the checks, so that a failing one does not leave the host to later tests.
  Reflect.deleteProperty(globalThis, 'wx');
  expect([safe.top, safe.bottom, menu.top]).toEqual([10 + 88, 5 + 40, 10]);
  expect(console.warn).toHaveBeenCalledOnce();
});

it('shows only the newest item in a node, in one cell', async () => {
  const rendered = vi.fn();
  class Cell extends ItemCellPort {
    override async render(data: ItemCellData | null) {
      rendered(data?.name);
    }
  }
  registerPrefab('common', 'prefab/ItemCell', () => {
    const node = new Node('ItemCell');
    node.addComponent(Cell);
    return node;
  });
  const names: Record<number, string> = { 101: '金币' };
  // Covers both ways in which an item can be missing: 998 rejects and 999 resolves to null.
  const service = new UICommonService(async (id) => {
    if (id === 998) throw new Error('no table');
    return names[id] ? { baseId: id, name: names[id], icon: '', kind: 'resource', quality: 1 } : null;
  });
  const node = add('Host');
  // Both calls wait for the same new cell. The second raises the version of the node, so the first
  // gives up before it renders.
  await Promise.all([service.setIcon(node, 102), service.setIcon(node, 101)]);
  expect(rendered.mock.calls).toEqual([['金币']]);
  for (const unknown of [998, 999]) {
    rendered.mockClear();
    await service.setIcon(node, unknown);
    // The cell exists by now, so it is first emptied, which records undefined, and then shows the
    // id in place of the unknown name.
    expect(rendered.mock.calls).toEqual([[undefined], [String(unknown)]]);
  }
  expect(node.children.map((child) => child.name)).toEqual(['commonItem']);
});
