/*
 * Plays the shop in a started game and looks at the nodes themselves: when cards appear, where the
 * list scrolls and how prices fit on a button. Every test gets its own game and its own MainUI
 * session. The game starts before the session and ends after it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openScreen } from '../../../gallery/openScreen';
import { game } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import { ScrollView } from '../../engine/ui';
import type { MainUIView } from '../../home/mainUIView';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { drawButton } from './drawButton';
import { ShopView } from './shopView';

let test: TestGame;
let session: Awaited<ReturnType<typeof openScreen<MainUIView>>>;

beforeEach(async () => {
  test = await TestGame.start(180, 400);
  session = await openScreen<MainUIView>('MainUI');
});
afterEach(() => {
  session.end();
  test.end();
});

it('has its cards at hand, and shows them at once, however late the answer is', async () => {
  // The server leaves this request unanswered, so the page is still busy when it is checked below.
  session.server.switches.misbehaviours.set('shop_info', { silent: true });
  const views = session.services.require(ViewService);
  await views.makeReady(ViewKeys.ShopUI);
  const page = (await views.openUI<ShopView>(ViewKeys.ShopUI, { views, initiallyVisible: false }))!;
  const { children } = page.shelves.node.getComponent(ScrollView)!.content!;
  // A copy, so that the last check can tell whether showing the page changed the number of cards.
  const ready = [...children];
  expect(ready.length).toBeGreaterThan(10);
  expect(ready.some(({ active }) => active)).toBe(false);
  // No wait between this and the checks: the cards have to be active as soon as the call returns.
  page.setPageVisible(true);
  expect(page.viewModel.state.value.busy).toBe(true);
  expect(ready.every(({ active }) => active)).toBe(true);
  expect(children.length).toBe(ready.length);
});

it('leads who wants more gold to the gold, and pulses what is there', async () => {
  const plus = session.view.header.child('AddCurrency')!;
  // The tap has to wait until the hit test at the button finds the button, or it would land on
  // whatever lies there instead.
  await test.until(() => {
    const { x, y } = plus.toWorld(0, 0);
    return plus.contains(game.input.nodeAt(x, y));
  });
  test.tap(plus);
  // Looked up anew on each call, because the shop may not be there yet when the wait begins.
  const shelves = () => session.view.node.getComponentInChildren(ShopView)?.shelves.node;
  const list = () => shelves()?.getComponent(ScrollView);
  await test.until(() => (list()?.offset.y ?? 0) > 0);
  await test.until(() => list()!.content!.children.some(({ scaleX }) => scaleX > 1.01));
  // Below the chests with their heading, or as far as the list goes.
  expect(list()!.offset.y).toBeCloseTo(Math.min(52 + 470 + 24, list()!.maxOffset.y), 0);
  // The pulse has to end at exactly the scale it started from.
  await test.until(() => list()!.content!.children.every(({ scaleX }) => scaleX === 1));
});

it('shows two prices of a chest beside each other, both on the button', () => {
  const button = drawButton('primary', 'Draw');
  test.canvas.addChild(button.node);
  const cost = { id: 102, name: '', icon: 'diamond', caption: '×120000', affordable: true };
  const costs = [cost, { ...cost, id: 101 }];
  button.render({ id: '', label: '', price: '', costs, affordable: true, enabled: true });
  // Positions are read after a frame, once the row has been laid out.
  test.frame();
  const [first, second] = button.price.children.map(({ worldBox: { x, width } }) => [x, x + width] as const);
  const { x, width } = button.node.worldBox;
  const edges = [x, ...first!, ...second!, x + width];
  // Edges already in rising order mean that the prices do not overlap and that neither sticks out
  // of the button.
  expect(edges).toEqual([...edges].sort((a, b) => a - b));
  button.node.destroy();
});
