/*
 * Tests the battle screen's logic without drawing anything, in three layers. Stored preferences
 * are read through a stubbed `localStorage`; the projection from state to display values is fed
 * with hand-made snapshots; the view model drives a real `BattleApplication` through a small
 * battle whose presentation is a stub. In the last group time passes only through `run`, which
 * steps frames of 1/30 second, while promises settle between the awaits. Texts are compared
 * literally where a format matters and through `text` where only the choice of message does.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { text } from '../../core/text/text';
import { BattleApplication } from '../sim/application';
import type { BattlePresentationPort, RewardItem } from '../sim/ports';
import type { BattleReporter } from '../sim/settlement';
import type { BattleEntitySnapshot, BattleSnapshot } from '../sim/snapshot';
import { testActor, testAttributes, testDefinition } from '../testStage';
import { projectBattleActorName } from './actorTexts';
import { type BattlePreferences, LocalBattlePreferences } from './battlePreferences';
import type { BattleUIState } from './battleUiModel';
import { BattleUIViewModel } from './battleUiViewModel';
import { battleHudState, projectBattleHud } from './hudState';

/**
 * Room for two skills, two arcanes and three wave markers, fewer than the hero has skills, so that
 * the projection must leave one out.
 */
const SLOTS = { skillIds: [0, 0], arcaneIds: [0, 0], markerCount: 3 };

describe('stored choices', () => {
  // Not emptied between the cases; each one writes its own entry before it reads.
  const stored = new Map<string, string>();
  beforeEach(() =>
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, value: string) => stored.set(key, value),
      removeItem: (key: string) => stored.delete(key),
    }),
  );
  afterEach(() => vi.unstubAllGlobals());

  // Each row holds the raw entry and what must be read from it. Unreadable entries give false and
  // 1, while a single bad field falls back alone: a text for `autoEnabled` leaves speed 2 intact.
  // 2.5 is a number but not an accepted speed, whereas 3.0 parses to 3 and passes, with the
  // unknown field ignored.
  test.each([
    ['{', false, 1],
    ['[1]', false, 1],
    ['{"autoEnabled":"yes","speed":2}', false, 2],
    ['{"autoEnabled":true,"speed":"2"}', true, 1],
    ['{"autoEnabled":true,"speed":2.5}', true, 1],
    ['{"speed":3.0,"more":1}', false, 3],
  ])('%s', (entry, autoEnabled, speed) => {
    stored.set('tavik_battle_preferences', entry);
    const preferences = new LocalBattlePreferences();
    expect(preferences.read()).toEqual({ autoEnabled, speed });
    // Reading must leave even a broken entry as it was; only `save` writes. The comparison below
    // is with the exact text, so the order of the fields counts too.
    expect(stored.get('tavik_battle_preferences')).toBe(entry);
    preferences.save({ autoEnabled: true, speed: 1.5 });
    expect(stored.get('tavik_battle_preferences')).toBe('{"autoEnabled":true,"speed":1.5}');
  });
});

describe('the projection', () => {
  const skill = (id: number, more = {}) => ({
    id,
    name: `S${id}`,
    icon: `i${id}`,
    level: 1,
    cooldownTicks: 0,
    totalCooldownTicks: 60,
    ...more,
  });
  // The lists are out of order on purpose of the test: skill 3 comes first and arcane 8 before 7.
  // The values lie just beside a rounding edge, such as 0.4 health and 31 ticks.
  const hero = {
    id: 2,
    team: 'player',
    displayName: 'Hero',
    hp: 0.4,
    maxHp: 10,
    level: 3,
    skills: [skill(3), skill(1, { cooldownTicks: 31, pendingOrder: 2 }), skill(2)],
    arcanes: [
      { ...skill(8), name: '奥术<寒冰>' },
      { ...skill(7), level: 0 },
    ],
  } as object as BattleEntitySnapshot;
  // The clone, marked by `ownerId`, stands before the hero, so taking the first entity of the
  // player's team would fail.
  const snapshot = {
    tick: 5400,
    entities: [{ ...hero, id: 1, ownerId: 2 }, hero],
    progress: { stageTitle: 'Crypt', currentWave: 4, totalWaves: 5, completionRatio: 0.29, state: 'active' },
  } as object as BattleSnapshot;
  // `battle` is merged into the default battle, `more` replaces whole fields of the state. Without
  // `combatPower` in the context the power reads `--`.
  const project = (battle: Partial<BattleUIState['battle']>, more: Partial<BattleUIState> = {}) =>
    projectBattleHud(
      {
        battle: {
          phase: 'running',
          snapshot,
          stepSeconds: 1 / 30,
          victoryPresentationComplete: false,
          ...battle,
        },
        speed: 1.5,
        shake: true,
        settingsOpen: false,
        hidden: false,
        resultShown: false,
        notice: null,
        context: { canExit: true },
        rewards: [],
        warningSequence: 0,
        lastWithHero: undefined,
        ...more,
      },
      SLOTS,
    );

  test('shows the hero, never a clone, and fills the slots by id', () => {
    expect(battleHudState(snapshot, 1 / 30).player).toBe(hero);
    const hud = project({});
    // Health is rounded up, so 0.4 still reads 1 and a living hero does not appear to have none.
    expect(hud).toMatchObject({ health: 'HP: 1/10', level: '3', power: '战力值: --', speed: '加速×1.5' });
    expect(hud.markers).toEqual([true, true, false]);
    // 31 ticks of 1/30 second are 1.03 seconds, shown as 2. A skill that is cooling down stays
    // enabled and can carry a place in the queue. Skill 3 finds no slot.
    expect(hud.skills).toMatchObject([
      { title: 'S1', cooldown: '2', level: '待2', enabled: true },
      { title: 'S2', cooldown: '', fill: 0 },
    ]);
    // The title is the part between the angle brackets. Arcane 7 has level 0, and the second slot
    // stays hidden.
    expect(hud.arcanes).toMatchObject([
      { title: '寒冰', level: '×1' },
      { visible: false, fill: 1, level: '×0' },
    ]);
  });

  test('says why nothing can be cast', () => {
    const dead = { ...snapshot, entities: [{ ...hero, hp: 0 }] };
    const reason = (battle: Parameters<typeof project>[0]) => project(battle).skills[0]!.unavailable;
    expect(reason({})).toBe('');
    expect(reason({ snapshot: dead })).toBe(text('battle_input_defeated'));
    // The hero is dead here as well, so this pins the order: a pause is named before a defeat.
    expect(reason({ phase: 'paused', snapshot: dead })).toBe(text('battle_input_paused'));
    expect(reason({ phase: 'settling' })).toBe(text('battle_input_finished'));
    // Even without a snapshot there is a slot to ask, since their number comes from `SLOTS`.
    expect(reason({ phase: 'loading', snapshot: null })).toBe(text('battle_loading'));
  });

  test('keeps what a fallen hero had, without life', () => {
    const gone = { snapshot: { ...snapshot, entities: [] } };
    // Only this older snapshot knows `autoEnabled`, so the `true` expected below proves that the
    // switch is read from it and not from the current one.
    const lastWithHero = { ...snapshot, progress: { ...snapshot.progress, autoEnabled: true } };
    const hud = project(gone, { lastWithHero });
    expect(hud).toMatchObject({ fallen: true, hpRatio: 0, health: 'HP: 0/10', player: 'Hero', level: '3' });
    expect(hud.automatic).toBe(true);
    expect(hud.skills).toMatchObject([
      { title: 'S1', enabled: false, level: '' },
      { title: 'S2', enabled: false },
    ]);
    expect(hud.arcanes[0]).toMatchObject({ title: '寒冰', enabled: false });
    expect(project({}).fallen).toBe(false);
  });

  // Covers precedence: a loading error wins over open settings, and a shown result takes the place
  // of the dialog. While the settlement is pending, neither the settings nor the result lets the
  // player leave.
  test('shows one panel at a time', () => {
    const settled = (phase: 'pending' | 'done' | 'error') => ({ phase, rewards: [], error: '' });
    expect(project({ phase: 'error' }, { settingsOpen: true }).modal).toMatchObject({
      title: text('battle_load_failed'),
      message: text('battle_retry_hint'),
      close: false,
      exit: true,
    });
    expect(
      project({ phase: 'settling', settlement: settled('pending') }, { settingsOpen: true }).modal,
    ).toEqual({
      visible: true,
      title: text('battle_settings'),
      message: text('stage_settling'),
      close: false,
      shake: true,
      exit: false,
    });
    const ended = { snapshot: { ...snapshot, result: { outcome: 'victory', tick: 2250 } } as BattleSnapshot };
    // A result alone shows nothing; `resultShown` must be set too.
    expect(project(ended).settlement).toBeNull();
    const shown = (phase: 'pending' | 'done' | 'error') =>
      project({ ...ended, settlement: settled(phase) }, { resultShown: true });
    expect(shown('done').modal.visible).toBe(false);
    // 2250 ticks at 1/30 second are 75 seconds; the tick comes from the result, not from the
    // snapshot's 5400. In floating point 0.29 * 100 is 28.999999999999996, which is cut down to
    // 28.
    expect(shown('done').settlement).toMatchObject({
      victory: true,
      duration: '战斗耗时：01:15',
      progress: '关卡进度：28%',
      message: text('stage_reward_empty'),
    });
    expect(shown('error').settlement!.message).toBe(text('stage_settlement_incomplete'));
    expect(shown('pending').settlement).toMatchObject({ canExit: false, message: text('stage_settling') });
  });

  test('the hint speaks of the last notice, unless the hero moves on', () => {
    const hint = (notice: BattleUIState['notice'], state = 'active') =>
      project(
        { snapshot: { ...snapshot, progress: { ...snapshot.progress, state } } as BattleSnapshot },
        { notice },
      ).hint;
    expect(hint({ type: 'inspect-arcane', id: 8 })).toBe('奥术<寒冰> ×1 · 奥术自动触发');
    // An id that the hero does not have gets a placeholder and level 0 instead of an error.
    expect(hint({ type: 'inspect-arcane', id: 9 })).toBe('待获取 ×0 · 奥术自动触发');
    expect(hint({ type: 'cast', name: 'S1' })).toBe('施放 S1');
    expect(hint({ type: 'ready' }, 'waiting-next-wave')).toBe(text('battle_advancing'));
  });

  test('names monsters with their rank', () => {
    const monster = { team: 'enemy', level: 9, displayName: 'Bat' } as const;
    expect(projectBattleActorName({ ...monster, targetRank: 'boss' }, '')).toBe('Lv.9 [头目]Bat');
    // Without a level it counts as 1, and without a display name the second argument steps in.
    // Players get neither level nor rank.
    expect(projectBattleActorName({ team: 'enemy' }, '#5')).toBe('Lv.1 #5');
    expect(projectBattleActorName({ ...monster, team: 'player' }, '')).toBe('Bat');
  });
});

/**
 * Has no icon, so the model must look one up.
 */
const COIN: RewardItem = { baseId: 101, name: 'Coin', count: '5', quality: 1, level: 0 };

/** A battle of one blow, its drawing left out. */
async function startBattle({
  preferences = { autoEnabled: false, speed: 2 },
  heroWins = true,
  reporter = {},
} = {}) {
  const playback: string[] = [];
  // An object, so that a test can flip the flag after the presentation has been built.
  const celebration = { complete: false };
  const presentation: BattlePresentationPort = {
    attach() {},
    render() {},
    detach() {},
    // Passes time through unchanged, which keeps the frame counts in the tests predictable.
    advanceFrame: (seconds) => seconds,
    setPlaybackState: (speed, paused) => playback.push(`${speed} ${paused}`),
    setShakeEnabled() {},
    showRewardDrops() {},
    finishRewardDrops() {},
    isVictoryPresentationComplete: () => celebration.complete,
  };
  const assets = { preload: async () => {}, release() {} };
  const application = new BattleApplication({ create: () => ({ assets, presentation }) });
  // The spy records and still calls through. It is set before `attach`, so the command that
  // restores the automatic casting is seen as well.
  const command = vi.spyOn(application, 'command');
  const saved: BattlePreferences[] = [];
  const viewModel = new BattleUIViewModel(async (baseId) => `icon${baseId}`);
  viewModel.attach(application, SLOTS, { read: () => preferences, save: (choice) => saved.push(choice) });

  // `heroWins` decides which side gets this attack; for the other one the spread of `false` adds
  // nothing.
  const strong = { attributes: testAttributes({ MinimumAttack: 5000, MaximumAttack: 5000 }) };
  const player = testActor({ displayName: 'Hero', spawnX: 1000, ...(heroWins && strong) });
  const enemy = testActor({ spawnX: 1050, targetRank: 'boss', ...(!heroWins && strong) });
  const entry = {
    config: { load: async () => testDefinition({ player, waves: [{ enemies: [enemy] }] }) },
    request: { battleId: '1', stageId: 7, seed: 1, localPlayerId: 1 },
    reporter: {
      killed: async () => [],
      settle: async () => [COIN],
      // Comes last, so a test can replace a single answer, such as `settle`.
      dispose() {},
      ...reporter,
    } satisfies BattleReporter,
  };
  // Tests start with a running battle, no frame having been stepped yet.
  expect(await viewModel.open(entry, { canExit: true })).toBe(true);
  const run = (frames: number) => {
    for (let frame = 0; frame < frames; frame++) viewModel.update(1 / 30);
  };
  const toast = () => viewModel.toastRequests.value?.message;
  return { viewModel, command, saved, playback, celebration, run, toast, entry };
}

/**
 * Waits for a timer, by which time promise chains that are already able to settle, such as those
 * of rewards and icons, have run.
 */
const turns = () => new Promise((resolve) => setTimeout(resolve));

describe("the screen's state", () => {
  test('restores what the player chose, once for each battle', async () => {
    const { command, playback, viewModel, entry, saved } = await startBattle();
    // A battle starts with automatic casting on, so only the wish for `false` needs a command; the
    // last case, with `true`, sends none.
    expect(command.mock.calls).toEqual([[{ type: 'set-auto', enabled: false }]]);
    expect(playback.at(-1)).toBe('2 false');
    viewModel.cycleSpeed();
    viewModel.cycleSpeed();
    // From 2 the speed goes to 3 and then wraps round to 1, and each step is saved.
    expect(saved).toEqual([3, 1].map((speed) => ({ autoEnabled: false, speed })));
    await viewModel.open(entry, { canExit: true });
    expect(command).toHaveBeenCalledTimes(2);
    const auto = await startBattle({ preferences: { autoEnabled: true, speed: 1 } });
    expect(auto.command).not.toHaveBeenCalled();
  });

  test('shows a victory once it was celebrated, with its rewards and their icons', async () => {
    const { viewModel, run, celebration } = await startBattle();
    run(40);
    await turns();
    // The battle is won and its rewards are there, but the celebration still holds the result
    // back.
    expect(viewModel.state.value.settlement).toBeNull();
    celebration.complete = true;
    run(2);
    expect(viewModel.state.value.settlement).toMatchObject({ victory: true, settled: true });
    expect(viewModel.state.value.settlement!.rewards).toEqual([{ ...COIN, icon: 'icon101' }]);
    // The only enemy is a boss, which makes one warning.
    expect(viewModel.state.value.warningSequence).toBe(1);
    await viewModel.exit();
    expect(viewModel.exitRequests.value).toBe(1);
  });

  test('lets a defeat sink in for two seconds that the player can watch', async () => {
    const { viewModel, run } = await startBattle({ heroWins: false });
    while (!viewModel.model.state.value.battle.snapshot?.result) run(1);
    viewModel.setHidden(true);
    // These 3.3 seconds do not count, as the screen is hidden. The 55 frames after it make 1.83
    // seconds, too few; 10 more pass the two seconds. Frames count in real time, not at the
    // doubled speed.
    run(100);
    viewModel.setHidden(false);
    run(55);
    expect(viewModel.state.value.settlement).toBeNull();
    run(10);
    expect(viewModel.state.value.settlement).toMatchObject({ victory: false });
    // The hero has left the battle, so name and empty health come from the last snapshot that had
    // him.
    expect(viewModel.state.value).toMatchObject({ player: 'Hero', hpRatio: 0 });
  });

  test('pauses behind the settings and says why taps are refused', async () => {
    const { viewModel, playback, toast, run } = await startBattle();
    viewModel.openSettings();
    expect(playback.at(-1)).toBe('2 true');
    expect(viewModel.state.value.modal).toMatchObject({
      visible: true,
      close: true,
      shake: true,
      exit: true,
    });
    // Casting is refused without a toast here, while the automatic switch explains itself.
    viewModel.castSlot(0);
    expect(toast()).toBeUndefined();
    viewModel.toggleAuto();
    expect(toast()).toBe(text('battle_input_unavailable'));
    viewModel.closeSettings();
    run(1);
    expect(viewModel.state.value.modal.visible).toBe(false);
  });

  test('tells of a failed settlement once and lets the player go', async () => {
    const settle = () => Promise.reject(new Error('No answer'));
    const { viewModel, toast } = await startBattle({ reporter: { settle } });
    await viewModel.exit();
    expect(toast()).toBe('No answer');
    // The first attempt to leave only reports the failure. The second goes through, and the
    // sequence staying at 1 shows that the message was not repeated.
    expect(viewModel.exitRequests.value).toBe(0);
    await viewModel.exit();
    expect(viewModel.toastRequests.value!.sequence).toBe(1);
    expect(viewModel.exitRequests.value).toBe(1);
    viewModel.dispose();
    expect(viewModel.model.state.value.battle.phase).toBe('disposed');
  });
});
