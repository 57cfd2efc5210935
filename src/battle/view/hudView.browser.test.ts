/*
 * Mounts the battle screen prefab in a small test game and checks what the HUD view draws for
 * given projections. The tests overwrite the view model's state through `show`, then read nodes,
 * sprites and labels. Assertions mostly follow at once, so they rely on the observer drawing as
 * soon as the value is set; frames are run only where the banner's time must pass.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Observable } from '../../core/observable';
import type { Node } from '../../engine';
import { assets, loadFonts, Prefab } from '../../engine/assets';
import { TestGame } from '../../engine/testing/testGame';
import { Sprite } from '../../engine/ui';
import { textOf } from '../../ui/kit';
import './battleScreenPrefab';
import { BattleUIViewModel } from './battleUiViewModel';
import type { BattleHudProjection, BattleHudSlotState } from './hudState';
import { BattleHudView } from './hudView';

let game: TestGame;
let screen: Node;
let viewModel: BattleUIViewModel;

beforeEach(async () => {
  game = await TestGame.start(270, 600);
  await loadFonts(await assets.loadBundle('resources'));
  const prefab = await (await assets.loadBundle('battle')).load('prefab/BattleScreen', Prefab);
  screen = game.canvas.addChild(prefab.instantiate());
  viewModel = new BattleUIViewModel();
  screen.getComponent(BattleHudView)!.bind(viewModel);
});
afterEach(() => {
  viewModel.dispose();
  screen.destroy();
  game.frame();
  game.end();
});

/**
 * Merges into the current state, so fields set by an earlier call in the same test persist.
 */
const show = (change: Partial<BattleHudProjection>) => {
  const state: Observable<BattleHudProjection> = viewModel.state;
  state.value = { ...state.value, ...change };
};

const slot = (skillId: number, enabled: boolean): BattleHudSlotState => ({
  skillId,
  icon: '',
  visible: true,
  title: String(skillId),
  cooldown: '',
  fill: 0,
  enabled,
  level: '',
});

test('what cannot be cast is grey, whatever came into its slot', () => {
  const isGrey = () => screen.find('Bottom/Skill0/Icon')!.getComponent(Sprite)!.grey;
  // The order matters: from 1 to 2 the occupant changes while `enabled` stays false, then 2
  // changes only `enabled`, then 3 arrives already enabled. Each kind of change must set the grey
  // by itself.
  for (const [id, enabled] of [
    [1, false],
    [2, false],
    [2, true],
    [3, true],
    [3, false],
  ] as const) {
    show({ skills: [slot(id, enabled)] });
    expect(isGrey()).toBe(!enabled);
  }
});

test('skills and arcanes are called by their names', () => {
  show({ skills: [slot(1, true)], arcanes: [slot(2, true)] });
  const names = ['Skill0', 'Arcane0'].map((name) => textOf(screen.find(`Bottom/${name}/Name`)!)!.text);
  expect(names).toEqual(['1', '2']);
});

test('the warning waits for an open panel and is not begun anew', () => {
  const { modal } = viewModel.state.value;
  const banner = screen.child('StrongEnemy')!;
  show({ warningSequence: 1, modal: { ...modal, visible: true } });
  expect(banner.active).toBe(false);
  show({ modal: { ...modal, visible: false } });
  expect(banner.active).toBe(true);
  // Ten frames of 0.1 make 1 second of the banner's 1.5. The second warning arrives then, and
  // after another second the banner must be gone; had it started anew, it would stay until 2.5.
  game.frame(0.1, 10);
  show({ warningSequence: 2 });
  game.frame(0.1, 10);
  expect(banner.active).toBe(false);
});
