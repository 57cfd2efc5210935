/*
 * Opens the real battle screen with prepared definitions and steps it by frames through victory,
 * defeat, pausing, leaving and failed loading. `PlayedBattle` wraps one opened screen, records its
 * settlements and exits, and offers taps, label reading and waiting. The current battle is held in
 * a module variable, because teardown has to destroy its screen. Teardown also fails any test that
 * leaves a console warning or error behind.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { safeStorage } from '../../core/safeStorage';
import { beginApplicationScope, Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import { game, type Node } from '../../engine';
import { assets, loadFonts, Prefab } from '../../engine/assets';
import { Clip } from '../../engine/spine/clip';
import { TestGame } from '../../engine/testing/testGame';
import { ItemCell } from '../../shell/items/itemCell';
import { registerApplicationServices } from '../../startup/compose';
import { textOf } from '../../ui/kit';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { ViewType } from '../../ui/views/viewTypes';
import type { BattleSettlementReport } from '../sim/settlement';
import '../../ui/views/sharedPrefabs';
import type { BattleDefinition } from '../sim/definition';
import type { RewardItem } from '../sim/ports';
import type { BattleSnapshot } from '../sim/snapshot';
import { testAttributes } from '../testStage';
import { BattleScreen } from './battleScreen';
import './battleScreenPrefab';
import type { BattleUIViewModel } from './battleUiViewModel';
import './settlementPrefab';
import { fightDefinition, testMonster } from './testFight';

// Plays whole battles as a player does: by what is on the screen and with taps.

const SKILLS = [10100, 10300, 10500, 10600, 10700];
const GOLD: RewardItem = { baseId: 101, name: '金币', count: '5', quality: 1, level: 0 };
/** Long enough that a battle takes few of them, short enough for every press to be seen. */
const FRAME = 1 / 20;

let play: TestGame;
let battle: PlayedBattle;

beforeEach(async () => {
  // The spies record calls and still print them; teardown reads the records.
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level);
  // Small, because the machine draws it without help.
  play = await TestGame.start(270, 600);
  await loadFonts(await assets.loadBundle('resources'));
  await assets.loadBundle('common');
  registerApplicationServices(beginApplicationScope());
});

afterEach(() => {
  // The screen goes first, with a frame run after it, while the game and its services still exist.
  battle.screen.node.destroy();
  play.frame();
  Context.beginSceneScope();
  play.end();
  // Checked before the mocks are restored, because the records belong to the spies.
  expect(vi.mocked(console.warn).mock.calls).toEqual([]);
  expect(vi.mocked(console.error).mock.calls).toEqual([]);
  vi.restoreAllMocks();
});

class PlayedBattle {
  readonly settlements: BattleSettlementReport[] = [];
  exits = 0;

  private constructor(
    readonly screen: BattleScreen,
    private readonly views: ViewService,
  ) {}

  static async open(
    definition: BattleDefinition,
    preferences: { autoEnabled: boolean; speed: number },
    succeeds = true,
  ) {
    // Stored before the screen opens, so the battle can begin with these preferences.
    safeStorage.setItem('tavik_battle_preferences', JSON.stringify(preferences));
    const views = Context.getService(ViewService)!;
    const prefab = await (await assets.loadBundle('battle')).load('prefab/BattleScreen', Prefab);
    const node = views.getLayerNode(ViewType.FULL).addChild(prefab.instantiate());
    const played = new PlayedBattle(node.getComponent(BattleScreen)!, views);
    // Assigned before `open` is awaited, so teardown finds the screen even if opening throws or
    // the expectation below fails.
    battle = played;
    const reporter = {
      killed: async () => [GOLD],
      settle: async (report: BattleSettlementReport) => {
        played.settlements.push(report);
        // Two rewards, the number of cells that `settlement` waits for.
        return [GOLD, { ...GOLD, baseId: 102, count: '20' }];
      },
      dispose() {},
    };
    const opened = await played.screen.open(
      { load: async () => definition },
      { battleId: '7', stageId: definition.stageId, seed: 5, localPlayerId: '1' },
      { combatPower: '2000', reporter, onExit: () => played.exits++ },
      views,
    );
    expect(opened).toBe(succeeds);
    return played;
  }

  get snapshot(): BattleSnapshot {
    // Read by field name, past the type of the screen. It serves to count ticks; the tests judge
    // the rest by what is shown.
    const viewModel: BattleUIViewModel = Reflect.get(this.screen, 'viewModel');
    return viewModel.model.state.value.battle.snapshot!;
  }

  /** How far the battle comes in some frames. */
  ticksIn(frames: number): number {
    // A difference of 0 means that the battle stood still during those frames.
    const { tick } = this.snapshot;
    play.frame(FRAME, frames);
    return this.snapshot.tick - tick;
  }

  at(path: string): Node {
    return this.screen.node.find(path)!;
  }

  says(path: string): string {
    return textOf(this.at(path))!.text;
  }

  tap(path: string): void {
    play.tap(this.at(path));
    // One frame lets the screen show the effect of the tap before the caller looks.
    play.frame(FRAME);
  }

  /** Frames until the condition holds; the battle may load or answer in between. */
  async until(condition: () => boolean, frames = 3000): Promise<void> {
    // At most 3000 frames of 1/20 second, so 150 seconds of game time, before it gives up.
    for (let i = 0; i < frames; i++) {
      if (condition()) return;
      play.frame(FRAME);
      // Frames alone do not let promises settle; the timeout hands control to the event loop so
      // that loading and reporting can go on.
      await new Promise((resolve) => setTimeout(resolve));
    }
    throw new Error(`The battle did not come so far: ${condition}`);
  }

  /** The settlement window, once it is there with its rewards. */
  async settlement(): Promise<Node> {
    const layer = this.views.getLayerNode(ViewType.POPUP);
    const cells = () => layer.getComponentsInChildren(ItemCell);
    // Cells exist before they can be seen, so it also waits until the second one is fully opaque.
    await this.until(() => cells().length === 2 && cells()[1]!.node.opacity === 255);
    return layer;
  }
}

/**
 * Places enemies alternately right and left of 2400, each farther out: the first three stand at
 * 2620, 2120 and 2740.
 */
const wave = (...ids: Parameters<typeof testMonster>[0][]) => ({
  enemies: ids.map((id, i) => testMonster(id, { spawnX: 2400 + (i % 2 ? -1 : 1) * (220 + 60 * i) })),
});
const road = () =>
  fightDefinition({
    skillIds: SKILLS,
    arcanes: [101, 107],
    waves: [
      wave('2001', '2002', '2001'),
      wave('2002', '2005'),
      { enemies: [testMonster('2009', { spawnX: 2700, targetRank: 'boss', externalId: '9' })] },
    ],
  });

/**
 * Looks at direct children first, then descends into each branch; the first branch with a match
 * wins, and null means there is none.
 */
const find = (root: Node, name: string): Node | null =>
  root.child(name) ?? root.children.map((child) => find(child, name)).find(Boolean) ?? null;

test('a battle is watched to its victory at every speed, and its rewards are taken', async () => {
  const { says, tap, settlements } = await start({ autoEnabled: true, speed: 1 });
  expect(says('Bottom/Auto/Name')).toBe(text('battle_auto'));
  // Ticks passed in four frames, 0.2 seconds, at speed 1. Each faster speed must pass more in the
  // same time than the one before.
  let ticks = battle.ticksIn(4);
  for (const speed of [1.5, 2, 3]) {
    await battle.until(() => battle.at('Bottom/Footer/Speed').activeInHierarchy);
    tap('Bottom/Footer/Speed');
    expect(says('Bottom/Footer/Speed/Name')).toBe(text('battle_speed', { speed }));
    const before = ticks;
    ticks = battle.ticksIn(4);
    expect(ticks).toBeGreaterThan(before);
  }
  let warned = false;
  const window = await watch(() => {
    // Looked at in every frame, because the banner shows briefly and is hidden again once there is
    // a settlement.
    warned ||= battle.at('StrongEnemy').active;
  });
  expect(warned).toBe(true);
  expect(settlements).toMatchObject([{ outcome: 'victory' }]);
  expect(textOf(find(window, 'Title')!)!.text).toBe(text('battle_victory'));

  play.tap(find(window, 'Exit')!);
  await battle.until(() => battle.exits === 1);
});

test('a battle is won by tapping skills', async () => {
  const { says, tap, settlements } = await start({ autoEnabled: false, speed: 3 });
  const cast = new Set<string>();
  await battle.until(() => {
    for (const i of SKILLS.keys()) {
      const slot = battle.at(`Bottom/Skill${i}`);
      // `renderSlot` shows the Level node when the slot has a level text; such a slot is not
      // tapped here, nor is one with a visible cooldown.
      const ready = slot.activeInHierarchy && !slot.child('Cooldown')!.active && !slot.child('Level')!.active;
      // Each tap runs a frame, so the battle may end in the middle of this loop.
      if (ready && settlements.length === 0) tap(`Bottom/Skill${i}`);
    }
    // The hints are collected in a set, so the count below asks for more than two different ones
    // rather than repeats of one.
    if (battle.at('Bottom/Hint').active) cast.add(says('Bottom/Hint'));
    return settlements.length > 0;
  });
  expect([...cast].filter((hint) => hint.startsWith('施放')).length).toBeGreaterThan(2);
  expect(settlements).toMatchObject([{ outcome: 'victory' }]);
});

test('a lost battle says so', async () => {
  const weak = { attributes: testAttributes({ Health: 60, MinimumAttack: 1, MaximumAttack: 1 }) };
  const definition = fightDefinition({ waves: [wave('2002', '2002')], hero: weak });
  battle = await PlayedBattle.open(definition, { autoEnabled: true, speed: 2 });
  const window = await battle.settlement();
  expect(battle.settlements).toMatchObject([{ outcome: 'defeat', hp: 0 }]);
  expect(textOf(find(window, 'Title')!)!.text).toBe(text('battle_defeat'));
  expect(find(window, 'Victory')!.active).toBe(false);
});

test('a battle stands still behind windows and in the background, and can be left', async () => {
  const { tap, settlements } = await start({ autoEnabled: true, speed: 1 });
  // Asking also runs five frames, so each question moves the battle on if it can move.
  const moves = () => battle.ticksIn(5) > 0;
  expect(moves()).toBe(true);
  game.events.emit('hide');
  expect(moves()).toBe(false);
  game.events.emit('show');
  expect(moves()).toBe(true);
  const views = Context.getService(ViewService)!;
  await views.openUI(ViewKeys.CommonTipView, { tip: '背包已满' });
  expect(moves()).toBe(false);
  // Not awaited: the battle has to move again within the next five frames.
  void views.closeUI(ViewKeys.CommonTipView);
  expect(moves()).toBe(true);

  tap('Bottom/Footer/Settings');
  expect(battle.at('Modal').active).toBe(true);
  expect(moves()).toBe(false);
  tap('Modal/Panel/Shake');
  expect(battle.says('Modal/Panel/Shake/Name')).toBe(text('battle_shake_off'));
  tap('Modal/Panel/Close');
  expect(moves()).toBe(true);
  tap('Bottom/Footer/Settings');
  tap('Modal/Panel/Exit');
  await battle.until(() => battle.exits === 1);
  // Leaving through the settings still reports a settlement, with its own outcome.
  expect(settlements).toMatchObject([{ outcome: 'quit' }]);
});

test.each([
  ['without its figures', () => testMonster('2001', { prefabKey: 'spine/enemy/nobody/skeleton' })],
  [
    'with clips that cannot be read',
    () => {
      vi.spyOn(Clip.prototype, 'timelines', 'get').mockImplementation(() => {
        throw new Error('broken');
      });
      return testMonster('2001');
    },
  ],
])('a battle %s leads back', async (_, spoiled) => {
  // Keeps the expected errors out of the output while still recording them.
  vi.mocked(console.error).mockImplementation(() => {});
  // The monster is made here and not in the table, so the spy on the clips is set inside the
  // running test and undone by its teardown.
  const definition = fightDefinition({ waves: [{ enemies: [spoiled()] }] });
  battle = await PlayedBattle.open(definition, { autoEnabled: true, speed: 1 }, false);
  play.frame(FRAME);
  expect(battle.says('Modal/Panel/Title')).toBe(text('battle_load_failed'));
  battle.tap('Modal/Panel/Exit');
  await battle.until(() => battle.exits === 1);
  expect(console.error).toHaveBeenCalled();
  // The errors were expected, and teardown would fail the test if their records remained.
  vi.mocked(console.error).mockClear();
});

/**
 * The returned functions look up `battle` when called, while `settlements` is the list of the
 * battle opened here.
 */
async function start(preferences: { autoEnabled: boolean; speed: number }) {
  battle = await PlayedBattle.open(road(), preferences);
  return {
    says: (path: string) => battle.says(path),
    tap: (path: string) => battle.tap(path),
    settlements: battle.settlements,
  };
}

/** The settlement window at the end of a battle that is only looked at. */
async function watch(look: () => void): Promise<Node> {
  // `look` runs before each check, so the frame in which the settlement arrives is seen too.
  await battle.until(() => {
    look();
    return battle.settlements.length > 0;
  });
  return battle.settlement();
}
