/*
 * Opens real battles through one shared runtime on a running game and spies on
 * `RenderTexture.draw` to tell whether a rehearsal took place. The order of the three openings
 * matters, because the flag that ends rehearsing lasts as long as the page: first one that is
 * cancelled, then one rehearsed in full, then one that must skip it.
 */
import { afterAll, expect, it, vi } from 'vitest';
import { Node, RenderTexture } from '../../engine';
import { TestGame } from '../../engine/testing/testGame';
import { BattleApplication } from '../sim/application';
import { createEngineBattleRuntime } from './battleRuntime';
import { fightDefinition, loadPopupFont, testMonster } from './testFight';

const game = await TestGame.start();
afterAll(() => game.end());

it('plays the first battle of a page out of sight before it begins, the next ones not', async () => {
  const world = game.canvas.addChild(new Node('World'));
  const runtime = createEngineBattleRuntime(world, await loadPopupFont());
  let app = new BattleApplication(runtime);
  const enemies = [testMonster('2001'), testMonster('2003')];
  const open = () =>
    app.open({
      config: { load: async () => fightDefinition({ waves: [{ enemies }], skillIds: [10100] }) },
      request: { battleId: '1', stageId: 7, seed: 1, localPlayerId: 1 },
    });
  let fighters = 0;
  let colors: number[][] = [];
  const draw = vi.spyOn(RenderTexture.prototype, 'draw').mockImplementation(() => {
    // The look is taken from inside a draw, since the rehearsal's nodes are gone once `open`
    // resolves.
    if (draw.mock.calls.length !== 50) return;
    fighters = world.find('Rehearsal/Monsters')!.children.length;
    const steps = [-300, -200, -100, 0, 100, 200, 300];
    // A grid of 49 points, x from -300 to 300 and y from -600 to 600: one single colour among them
    // means that no fighter shows.
    colors = game.colorsAt(...steps.flatMap((x) => steps.map((y): [number, number] => [x, 2 * y])));
  });

  // One that is given up on the way does not count.
  draw.mockImplementationOnce(() => app.dispose());
  expect(await open()).toBe(false);
  game.frame();
  expect(world.find('Rehearsal')).toBeNull();

  app = new BattleApplication(runtime);
  expect(await open()).toBe(true);
  expect(fighters).toBe(2);
  expect(new Set(colors.map(String)).size).toBe(1);
  // No frame has run since the rehearsal ended, so the node can still be found, though no longer
  // valid.
  expect(world.find('Rehearsal')!.isValid).toBe(false);
  expect(app.state.value.snapshot!.tick).toBe(0);

  draw.mockClear();
  expect(await open()).toBe(true);
  expect(draw).not.toHaveBeenCalled();
  app.dispose();
  world.destroy();
  game.frame();
});
