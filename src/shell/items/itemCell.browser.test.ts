/*
 * Puts item cells into a running test game and checks drawing, part order, the fit of long
 * amounts, gestures and the explanation on a tap. Cells are built by itemCell, mostly through the
 * cell helper, and get their data by render. The game and the bundles must be there first, so
 * beforeEach awaits both.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ItemCellData } from '../../core/items';
import { Context } from '../../core/serviceContainer';
import { game } from '../../engine';
import { assets } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { ItemFrame } from '../../ui/kit';
import { QBButton } from '../../ui/widgets/qbButton';
import { ItemCell, itemCell } from './itemCell';
import { ItemDetailService } from './itemDetail';

let test: TestGame;
/**
 * Replaced on the prototype, so the instance registered below records its calls here and opens no
 * popup.
 */
const explain = vi.spyOn(ItemDetailService.prototype, 'show').mockImplementation(() => {});
const gold: ItemCellData = {
  baseId: 101,
  kind: 'resource',
  quality: 2,
  count: '5',
  icon: 'icon/res/icon_jinbi',
};

beforeEach(async () => {
  test = await TestGame.start(360, 801);
  await assets.loadBundle('resources');
  await assets.loadBundle('common');
  const views = { openUI: async () => null, closeUI: async () => false };
  Context.getContainer().register(new ItemDetailService(views));
});
afterEach(() => {
  Context.beginSceneScope();
  explain.mockClear();
  test.end();
});

function cell(props = {}) {
  const node = test.canvas.addChild(itemCell(100, props));
  const item = node.getComponent(ItemCell)!;
  const look = () => node.getComponent(ItemFrame)!.look;
  return { node, item, look };
}

it('draws an item, and nothing of an earlier one', async () => {
  const { item, look } = cell({ glow: true });
  const piece = { baseId: 9, quality: 11, level: 3, equipped: true, icon: 'icon/item/icon_baoxiang1' };
  // Not awaited, so the next render overtakes it; its promise must still settle, or the await
  // below would hang.
  const first = item.render(piece);
  expect(look()).toMatchObject({ quality: 8, level: 'Lv.3', tag: '装备中', glow: true });
  await item.render(gold, { hideWhileLoading: true });
  await first;
  expect(look()).toMatchObject({ quality: 2, level: '', count: '5', glow: false });
  expect(look().icon?.name).toContain('icon_jinbi');
  await item.render({ baseId: 7, icon: 'icon/item/missing' });
  expect(look().icon?.name).toContain('help');
  await item.render(null, { frame: 'empty' });
  expect(look()).toMatchObject({ quality: 'empty', icon: null, tag: undefined });
});

it('lays the parts over each other in one order, however late the picture comes', async () => {
  const { node, item } = cell();
  await item.render(gold, { hideWhileLoading: true });
  expect(node.children.map(({ name }) => name)).toEqual(['Frame', 'Icon', 'Count']);
});

it('keeps long amounts within a small frame', () => {
  const node = test.canvas.addChild(itemCell(72));
  void node.getComponent(ItemCell)!.render(gold, { countText: '×10000' });
  test.frame();
  const { x, width, scaleX, anchorX } = node.child('Count')!;
  // A cell of 72 reaches from -36 to 36 around its centre, and both edges of the scaled label must
  // lie within.
  expect(x - anchorX * width * scaleX).toBeGreaterThan(-36);
  expect(x + (1 - anchorX) * width * scaleX).toBeLessThan(36);
});

it('tells taps, long presses and slips apart', async () => {
  const { node, item } = cell();
  const heard: string[] = [];
  const options = { onClick: () => heard.push('tap'), onLongPress: () => heard.push('hold') };
  void item.render(gold, options);
  test.frame();
  test.tap(node);
  const { x, y } = node.toWorld(0, 0);
  game.input.start(1, x, y);
  // Held for half a second, this is a long press, and the release after it must not add a tap.
  test.frame(0.5);
  game.input.end(1, x, y);
  test.drag([x, y], [x + 11, y]);
  game.input.start(2, x, y);
  // The binding turns from resource:101 to resource:102 during the press, which cancels it, so the
  // release is not heard.
  void item.render({ ...gold, baseId: 102 }, options);
  game.input.end(2, x, y);
  expect(heard).toEqual(['tap', 'hold']);
});

it('leaves a button that it was given as the screen around it set it', () => {
  const { node, item } = cell();
  const button = node.addComponent(QBButton);
  const onClick = () => {};
  // The first pass wants touches and creates the TapOrHold, so the second, which wants none, gets
  // past the early return of updateTouch. The button keeps its value in both because the cell did
  // not make it.
  for (const interactable of [false, true]) {
    button.interactable = interactable;
    void item.render(gold, interactable ? {} : { onClick });
    void item.render(gold, interactable ? {} : { onClick });
    expect(button.interactable).toBe(interactable);
  }
});

it('explains resources and items, but no equipment', async () => {
  const { node, item } = cell({ detailOnClick: true });
  // Only the first is explained: the others fail on their kind, on an id that is not above 0, and
  // on having no data.
  for (const data of [gold, { ...gold, kind: 'equipment' as const }, { ...gold, baseId: 0 }, null]) {
    void item.render(data);
    test.frame();
    test.tap(node);
  }
  expect(explain).toHaveBeenCalledTimes(1);
  const [source, data, isCurrent] = explain.mock.calls[0]!;
  // The cell shows null by now, so the check handed over with gold has turned false.
  expect([source, data, isCurrent()]).toEqual([node, gold, false]);
});
