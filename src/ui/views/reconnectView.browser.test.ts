/*
 * Runs the reconnect overlay in a test game, with the prefab of its finished layout registered by
 * each test. One test holds that prefab back and then delivers an unusable one, so the drawn
 * layout has to do all the work. The other delivers a complete one and watches its wheel. Both
 * wait for `ready` before they judge what the load has left in place.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { settle } from '../../base/settle';
import { EventTrigger, GameEvent } from '../../core/events';
import { Canvas, Node } from '../../engine';
import { assets, Bundle, registerPrefab } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { Label } from '../../engine/ui';
import { ReConnectViewUI } from './reconnectView';

let test: TestGame;
let overlay: ReConnectViewUI;
const relogin = vi.fn();
let stop: () => void;

beforeEach(async () => {
  relogin.mockClear();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  test = await TestGame.start(360, 801);
  assets.addBundle('resources');
  stop = EventTrigger.subscribe([GameEvent.ReloginRequested], relogin);
});

afterEach(() => {
  stop();
  overlay.dispose();
  // The gate is static, so it would otherwise hold up the loads of the next test too.
  Bundle.gate = null;
  assets.removeBundle('resources');
  vi.restoreAllMocks();
  test.end();
});

const build = () => {
  overlay = new ReConnectViewUI(test.canvas.getComponent(Canvas)!);
  test.canvas.addChild(overlay.node);
};
/**
 * The layout in use: the drawn one at first, later the loaded one, which replaces it.
 */
const parts = () => overlay.node.children.at(-1)!;
const state = (attempt: number, canRetry: boolean) => ({
  statusText: 'status',
  attempt,
  isRecovering: !canRetry,
  canRetry,
});

it('works before its finished layout has arrived, and when that is of no use', async () => {
  // A node without the expected parts: binding it throws, and the drawn layout stays.
  registerPrefab('resources', 'Loading/ReConnect', () => new Node('Broken'));
  let arrive = () => {};
  Bundle.gate = () => new Promise((resolve) => (arrive = resolve));
  build();
  overlay.updateStatus(state(3, false));
  overlay.show();
  expect(parts().child('statusLabel')!.getComponent(Label)!.text).toBe('status\n第 3 次尝试');
  test.tap(parts().child('retryBtn')!);
  expect(relogin).not.toHaveBeenCalled();
  // Gives the load time to reach the gate. Until then `arrive` is the empty function, and calling
  // that would leave `ready` waiting.
  await settle();
  arrive();
  await overlay.ready;
  overlay.updateStatus(state(0, true));
  test.tap(parts().child('retryBtn')!);
  expect(relogin).toHaveBeenCalledExactlyOnceWith({ reason: 'reconnect max retry' });
  test.resize(360, 640);
  // Twice the new height of 640, as the canvas measures 720 across for a width of 360.
  expect(parts().child('BG')!.height).toBe(1280);
  overlay.hide();
  expect(overlay.node.active).toBe(false);
});

it('turns its wheel only while it is seen and there is hope', async () => {
  registerPrefab('resources', 'Loading/ReConnect', () => {
    const root = new Node('ReConnect');
    for (const name of ['titleLabel', 'statusLabel']) root.addChild(new Node(name)).addComponent(Label);
    root.addChild(new Node('retryBtn')).addChild(new Node('Label')).addComponent(Label);
    root.addChild(new Node('BG'));
    root.addChild(new Node('Recovering')).addChild(new Node('img-jiazai'));
    return root;
  });
  build();
  await overlay.ready;
  test.frame();
  expect(overlay.node.children).toHaveLength(1);
  const recovering = parts().child('Recovering')!;
  const wheel = recovering.child('img-jiazai')!;
  overlay.updateStatus(state(1, false));
  test.frame(0.25);
  expect(wheel.angle).toBe(0);
  overlay.show();
  test.frame(0.25);
  // A full turn of -360 takes one second, so a quarter of a second gives -90. The frame before
  // `show` added nothing.
  expect(wheel.angle).toBe(-90);
  overlay.updateStatus(state(10, true));
  expect(recovering.active).toBe(false);
});
