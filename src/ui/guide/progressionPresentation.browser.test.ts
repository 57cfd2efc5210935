/*
 * Checks how closed features change buttons and how guide steps find, show and complete their
 * targets, on a started TestGame with two prefab windows and hand-written tables. Each test gets a
 * new application scope with a toast recorder, the view service, the progression service and the
 * presentation, and starts with Hall open. It then changes features or triggers a step and
 * advances frames, because targets are looked for only in the presentation's frame update. Results
 * are read from the nodes, the recorded toasts and the mocks clicks and report, which outlive a
 * test and are therefore cleared before the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { settle } from '../../base/settle';
import { BindModel, BindViewModel, NoModel, ViewModelBase } from '../../core/models';
import { ProgressionService } from '../../core/progression';
import { beginApplicationScope, Context } from '../../core/serviceContainer';
import { HeardToasts } from '../../core/testing/heardToasts';
import { game, isValid, Node } from '../../engine';
import { assets, registerPrefab } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { Button, ClipMask, Label, Sprite } from '../../engine/ui';
import { ViewBase } from '../views/viewBase';
import { CustomViewLoadingUI } from '../views/viewLoading';
import { ViewService } from '../views/viewService';
import { UIKey, ViewType } from '../views/viewTypes';
import { QBButton } from '../widgets/qbButton';
import { ProgressionPresentation } from './progressionPresentation';

@BindModel(NoModel)
class ViewModel extends ViewModelBase<NoModel> {}

@BindViewModel(ViewModel)
class Hall extends ViewBase<ViewModel> {
  protected override onCreate() {}
}

/** Its entrance never ends. */
@BindViewModel(ViewModel)
class Arriving extends Hall {
  /**
   * Playing calls the callback kept by onStart, while onEnd drops its own, so the view stays in
   * its entrance state and never becomes ready.
   */
  protected override onCreate() {
    let begin = () => {};
    this.EnterAnimation = {
      onStart: (callback) => {
        begin = callback;
      },
      onEnd: () => {},
      play: () => begin(),
    };
  }
}

/**
 * Path and bundle must equal the view_path and bundle of the feature rows and the ui_path and
 * ui_bundle of the steps; the presentation matches windows by these two strings.
 */
const Main = new UIKey('Hall', 'screens');
const Result = new UIKey('Result', 'screens');
const clicks = vi.fn();

// List is 300 high, so its clip reaches 150 above its middle. Cell is 100 high and at y 100 its
// top lies exactly on that edge, still in sight.
registerPrefab('screens', 'Hall', () => {
  const root = new Node('Hall', { width: 720, height: 1602 });
  root.addComponent(Hall);
  const window = root.addChild(new Node('List', { width: 300, height: 300, y: 400 }));
  window.addComponent(ClipMask);
  const places = { Shop: -200, Camp: 0, Gem: 200 };
  for (const [name, x] of Object.entries(places)) addButton(root, name, x, 0);
  addButton(window, 'Cell', 0, 100);
  return root;
});

registerPrefab('screens', 'Result', () => {
  const root = new Node('Result', { width: 720, height: 1602 });
  root.addComponent(Arriving);
  addButton(root, 'Exit', 0, 0);
  return root;
});

function addButton(parent: Node, name: string, x: number, y: number): void {
  const node = parent.addChild(new Node(name, { width: 120, height: 100, x, y }));
  node.addComponent(Sprite);
  node.addComponent(QBButton, { transition: 'none' });
  node.on('click', () => clicks(name));
}

const feature = (id: number, status: number, ...buttons: string[]) => ({
  id,
  status,
  tip: id === 4 ? '功能未开启' : '',
  ui_bindings: buttons.map((btn_path) => ({ bundle: 'screens', view_path: 'Hall', btn_path })),
});
/**
 * Camp belongs to two features, to test which one decides. Feature 6 names a button that Hall
 * lacks, to provoke the warning.
 */
const FEATURES = [
  feature(1, 2, 'Camp'),
  feature(4, 1, 'Shop', 'Camp'),
  feature(5, 0, 'Gem'),
  feature(6, 1, 'Nowhere'),
];

/**
 * The id doubles as the group, so one number both triggers a step and shows up in its report. The
 * extra fields are spread last and can replace a default such as ui_path.
 */
const step = (id: number, type: number, node_path: string, more: object = {}) => ({
  id,
  group: id,
  step: 1,
  type,
  view_path: '',
  btn_path: '',
  ui_bundle: 'screens',
  ui_path: 'Hall',
  node_path,
  ...more,
});
/**
 * One step for each way to complete: a click where no complete_type is given, an action the view
 * announces, a request that gets its receipt, and an action in a window that is still arriving.
 */
const STEPS = [
  step(1, 1, 'Camp'),
  step(2, 2, 'Camp', { complete_type: 'action', complete_event: 'camp', content_offset: 2 }),
  step(3, 1, 'List/Cell', { complete_type: 'request', complete_event: 'skill_upgrade' }),
  step(4, 1, 'Exit', { ui_path: 'Result', complete_type: 'action', complete_event: 'exit' }),
];

let test: TestGame;
let views: ViewService;
let service: ProgressionService;
let toasts: HeardToasts;
const report = vi.fn(async () => {});

beforeEach(async () => {
  test = await TestGame.start(360, 801);
  assets.addBundle('screens');
  await assets.loadBundle('resources');
  vi.clearAllMocks();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const scope = beginApplicationScope();
  toasts = scope.register(new HeardToasts());
  views = scope.register(new ViewService({ ViewLoadingUIClass: CustomViewLoadingUI }));
  // Any table name other than base_guide yields the feature rows.
  const tables = { read: async (name: string) => (name === 'base_guide' ? STEPS : FEATURES) };
  service = scope.register(new ProgressionService(tables as never, report, () => {}));
  scope.register(new ProgressionPresentation(views, service));
  await service.initialize();
  service.sessionReady();
  await views.openUI(Main);
});

afterEach(() => {
  Context.beginSceneScope();
  vi.restoreAllMocks();
  test.end();
});

const button = (path: string) => views.getUI(Main)!.node.find(path)!;
/** From its middle to nowhere: the finger stays. */
function press(node: Node): void {
  const { x, y } = node.toWorld(0, 0);
  game.input.start(1, x, y);
}

const overlay = () => views.getLayerNode(ViewType.GUIDE).child('ProgressionGuide')!;

it('makes the buttons of closed features look closed and say why', () => {
  service.features.replace([5]);
  // With only feature 5 open, Camp has features 1 (status 2) and 4 (status 1) closed. The lower
  // status wins, so it gets no lock, and both Shop and Camp answer with the tip of feature 4.
  const [shop, camp, gem] = ['Shop', 'Camp', 'Gem'].map(button) as [Node, Node, Node];
  expect(shop.getComponent(Sprite)!.grey).toBe(true);
  // Of two closed features the one that hides more decides.
  expect(camp.child('FeatureLock')).toBeNull();
  for (const node of [shop, camp, gem]) test.tap(node);
  expect(toasts.shown).toEqual(['功能未开启', '功能未开启']);
  expect(clicks.mock.calls).toEqual([['Gem']]);

  // Now feature 1 alone closes Camp, which brings the lock, and Gem is hidden: a tap on it adds no
  // third toast.
  service.features.update([4], [5]);
  expect(shop.getComponent(Sprite)!.grey).toBe(false);
  expect([camp.child('FeatureLock')!.active, gem.opacity]).toEqual([true, 0]);
  test.tap(gem);
  expect(toasts.shown).toHaveLength(2);
  service.features.update([1, 5], []);
  expect([camp.child('FeatureLock')!.active, gem.opacity]).toEqual([false, 255]);
  // The finger is still down when the feature closes, and the button must let go without waiting
  // for the touch to end.
  press(shop);
  expect(shop.getComponent(Button)!.pressed).toBe(true);
  service.features.update([], [4]);
  expect(shop.getComponent(Button)!.pressed).toBe(false);
  game.input.end(1, 0, 0);
  expect(
    vi.mocked(console.warn).mock.calls.filter(([text]) => text === '[FeatureGate] Target missing'),
  ).toHaveLength(1);
});

it('points at the target and takes only a tap on it for an answer, even before it is dark', async () => {
  service.features.replace([1, 4, 5]);
  vi.spyOn(views.getUI(Main)!, 'guideDelay', 'get').mockReturnValue(1.5);
  service.receiveGuideTrigger(1);
  test.frame();
  // 1.4 seconds are less than the delay of 1.5, so the overlay is active but still fully
  // transparent.
  test.frame(1.4);
  expect([overlay().active, overlay().opacity]).toEqual([true, 0]);
  expect(overlay().find('Instruction')!.getComponent(Label)!.text).toBe('↓ 点击此处');
  const [left] = ['Outside0'].map((name) => overlay().child(name)!);
  // Camp is 120 wide around 0, so its left edge is at -60. The strip runs from -360 to -65 and
  // leaves 5 units of room beside the target.
  expect([left!.x, left!.width]).toEqual([-360, 295]);

  test.tap(button('Shop'));
  // A click emitted without a touch must not complete the step.
  button('Camp').emit('click', button('Camp'));
  expect(clicks).not.toHaveBeenCalledWith('Shop');
  expect(report).not.toHaveBeenCalled();
  test.tap(button('Camp'));
  expect(report).toHaveBeenCalledWith(1, 1);
  expect(overlay().active).toBe(false);
});

it('waits for targets that cannot be touched yet, and lets go in time', async () => {
  service.features.replace([1, 4, 5]);
  service.receiveGuideTrigger(3);
  // The top of the cell is now at 130 + 50 = 180, beyond the clip edge at 150. At y 90 it is at
  // 140 and the hand may point.
  button('List/Cell').y = 130;
  test.frame();
  expect(overlay().active).toBe(false);
  button('List/Cell').y = 90;
  test.frame();
  expect(overlay().active).toBe(true);
  const list = button('List');
  // A step that waits for a request survives the loss of its node: the hand only hides until a
  // cell with the same path is back.
  list.child('Cell')!.destroy();
  test.frame();
  expect(overlay().active).toBe(false);
  addButton(list, 'Cell', 0, 90);
  test.frame();
  expect(overlay().active).toBe(true);
  // The receipt completes the step even while no cell exists, because the request name is
  // remembered with the target.
  list.child('Cell')!.destroy();
  test.frame();
  service.receipt('skill_upgrade', '7');
  expect(report).toHaveBeenLastCalledWith(3, 1);
  await settle();

  service.receiveGuideTrigger(2);
  test.frame();
  test.frame(0.3);
  // This step leaves the strip around the target off, so Shop can still be clicked.
  expect([overlay().opacity, overlay().child('Outside0')!.active]).toEqual([255, false]);
  test.tap(button('Shop'));
  expect(clicks).toHaveBeenCalledWith('Shop');
  views.getUI(Main)!.guideAction('camp');
  expect(report).toHaveBeenLastCalledWith(2, 1);
  await settle();

  service.receiveGuideTrigger(1);
  const now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now + 90001);
  // Coming back restarts the wait. Without this event the next frame would find the step 90001 ms
  // old, over the limit of 90000, and cancel it.
  game.events.emit('show');
  test.frame();
  expect(service.guides.current.value).not.toBeNull();
  clock.mockReturnValue(now + 2 * 90001);
  test.frame();
  expect(service.guides.current.value).toBeNull();
});

it('counts a touch on a window that still arrives, before the hand points at it', async () => {
  service.receiveGuideTrigger(4);
  const open = async () => {
    await views.openUI(Result);
    test.frame();
    expect(overlay().active).toBe(false);
    return views.getUI(Result)!;
  };
  const early = await open();
  // The window goes before the hand has pointed at it, so the step is kept and looks for its
  // target again in the next window.
  await views.closeUI(Result);
  test.frame();
  expect(isValid(early.node)).toBe(false);
  expect(service.guides.current.value?.id).toBe(4);

  (await open()).guideAction('exit');
  expect(report).toHaveBeenCalledWith(4, 1);
});
