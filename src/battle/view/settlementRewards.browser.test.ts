/*
 * Renders reward lists of different lengths in a running test game and checks the cells' places,
 * the height of the grid and the fading in. The calls build on one another: one grid is used
 * throughout, so its cells and its last list carry over from step to step.
 */
import { expect, test } from 'vitest';
import { Node } from '../../engine';
import { assets, Prefab } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { ClipMask, ScrollView } from '../../engine/ui';
import { itemCell } from '../../shell/items/itemCell';
import { SettlementRewards } from './settlementRewards';

const rewards = (count: number, icon?: string) =>
  Array.from({ length: count }, (_, i) => ({
    baseId: i + 1,
    name: '',
    count: '1',
    quality: 1,
    level: 0,
    icon,
  }));

test('rewards stand in rows of five and light up once', async () => {
  const play = await TestGame.start();
  await Promise.all(['resources', 'common'].map((name) => assets.loadBundle(name)));
  const node = play.canvas.addChild(new Node('Rewards', { width: 656 }));
  node.addComponent(ClipMask);
  const content = node.addChild(new Node('Content', { width: 656, anchorY: 1 }));
  const grid = new SettlementRewards(
    node.addComponent(ScrollView, { content }),
    new Prefab(() => itemCell()),
  );
  const places = () => content.children.filter(({ isValid }) => isValid).map(({ x, y }) => [x, y]);
  const shown = () => content.children.every(({ opacity }) => opacity === 255);

  grid.render(rewards(7));
  // Seven rewards make two rows: 2 × 116 = 232 high, with the centre at 65 − 232 / 2 = −51.
  expect(node).toMatchObject({ height: 232, y: 65 - 116 });
  expect(places()).toEqual([
    ...[-232, -116, 0, 116, 232].map((x) => [x, -58]),
    ...[-232, -116].map((x) => [x, -174]),
  ]);
  expect(shown()).toBe(false);
  await play.until(shown);
  play.frame(0.1, 60);

  // Icons do not count as a change of rewards, so the cells stay lit instead of fading in again.
  grid.render(rewards(7, 'icon/res/icon_jinbi'));
  play.frame(0.1, 3);
  expect(shown()).toBe(true);
  grid.render(rewards(12));
  // Twelve rewards need three rows, 3 × 116 = 348, while the visible part stops at two.
  expect([node.height, content.height]).toEqual([232, 348]);
  grid.render(rewards(1));
  // A single reward makes a single column, which puts it in the middle at x 0.
  expect(places()).toEqual([[0, -58]]);
  grid.render([]);
  expect(node.active).toBe(false);

  grid.dispose();
  node.destroy();
  play.frame();
  play.end();
});
