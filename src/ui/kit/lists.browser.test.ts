/*
 * Fills a list twice through `showList` and records the titles its rows are told to show.
 */
import { expect, it } from 'vitest';
import { Node } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import { list, showList } from './lists';

it('draws the rows of a list anew that say something else, whoever made the records again', async () => {
  const test = await TestGame.start(180, 400);
  const drawn: string[] = [];
  const row = () => ({
    node: new Node('Row', { width: 600, height: 100 }),
    show: ({ title }: { title: string }) => drawn.push(title),
  });
  const days = test.canvas.addChild(list({ width: 600, height: 800, row }));
  // Records and their nested rewards are new objects on every call, so only comparing content can
  // find a row unchanged.
  const show = (...titles: string[]) =>
    showList(
      days,
      titles.map((title) => ({ title, rewards: [{ baseId: 101 }] })),
    );
  show('first', 'second');
  test.frame();
  show('first', 'changed', 'third');
  // 'first' is there once, as its old record is kept; 'third' had no predecessor at its place.
  expect(drawn).toEqual(['first', 'second', 'changed', 'third']);
  test.end();
});
