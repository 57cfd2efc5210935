/*
 * Drives a `BattleApplication` through whole battles, with a fake presentation and a mocked
 * reporter around the real session. `setUp` builds these and gathers presentation calls and log
 * texts in one list, so that tests can check their order, and notices in another. Most tests open
 * a battle, step it with `update` and then compare the published state with what the reporter was
 * told. They dwell on settling once, on reporters that throw or call back, and on leaving in
 * awkward moments. Promises that nobody awaits are given time by `settle()`.
 */
import { describe, expect, test, vi } from 'vitest';
import { settle } from '../../base/settle';
import { testActor, testAttributes, testDefinition } from '../testStage';
import { BattleApplication } from './application';
import type { BattleNotice } from './applicationState';
import type { BattleDefinition, StageActorConfig } from './definition';
import type { RewardItem } from './ports';
import type { BattleReporter, BattleSettlementReport } from './settlement';

const COIN: RewardItem = { baseId: 1, name: 'Coin', count: '5', quality: 1, level: 0 };
/**
 * One frame of this length advances the battle by one tick, so frames and ticks can be counted
 * alike.
 */
const FRAME = 1 / 30;

/**
 * The rank brings the `strong-enemy` notice, and the external id makes its death something to
 * report.
 */
const boss = (more: Partial<StageActorConfig> = {}) =>
  testActor({ spawnX: 1050, targetRank: 'boss', externalId: '42', ...more });

/**
 * `definition` overrides parts of a sound battle, which is how tests break it on purpose.
 */
function setUp(definition: Partial<BattleDefinition> = {}) {
  const log: string[] = [];
  const notices: BattleNotice[] = [];
  // `celebrated` is read through this object at each call, so a test can change it in the middle
  // of a battle.
  const presentation = { celebrated: true, attach() {}, render() {}, detach: () => log.push('detach') };
  const application = new BattleApplication(
    {
      create: () => ({
        assets: { preload: async () => {}, release() {} },
        presentation: {
          ...presentation,
          // Hands the time on unchanged; the simulation gets as much as the frame brings.
          advanceFrame: (seconds) => seconds,
          setPlaybackState: (speed, paused) => log.push(`playback ${speed} ${paused}`),
          setShakeEnabled() {},
          showRewardDrops: ({ position, rewards }) => log.push(`drop ${rewards[0]?.name} at ${position.y}`),
          finishRewardDrops: () => log.push('finish drops'),
          isVictoryPresentationComplete: () => presentation.celebrated,
        },
      }),
    },
    { info() {}, warn: (text) => log.push(text), error: (text) => log.push(text) },
  );
  // Registered before `open`, or the notices sent while the battle starts would be missed.
  application.onNotice((notice) => notices.push(notice));
  // `satisfies` checks the shape but keeps the mock types, so tests can still swap
  // implementations.
  const reporter = {
    killed: vi.fn(async () => [COIN]),
    settle: vi.fn(async (_: BattleSettlementReport): Promise<RewardItem[]> => [COIN]),
    dispose: vi.fn(),
  } satisfies BattleReporter;
  // With 1000 attack and the boss 50 away, the fight is over within the 30 frames that tests allow
  // it.
  const player = testActor({
    displayName: 'Hero',
    spawnX: 1000,
    attributes: testAttributes({ MinimumAttack: 1000, MaximumAttack: 1000 }),
  });
  const entry = {
    config: {
      load: async () => ({ ...testDefinition({ player, waves: [{ enemies: [boss()] }] }), ...definition }),
    },
    request: { battleId: '1', stageId: 7, seed: 1, localPlayerId: 1 },
    reporter,
  };
  const update = (frames: number) => {
    for (let frame = 0; frame < frames; frame++) application.update(FRAME);
  };
  return { application, entry, reporter, log, notices, presentation, update };
}

describe('BattleApplication', () => {
  test('fights a battle, drops what was won and settles once', async () => {
    const { application, entry, reporter, log, notices, presentation, update } = setUp();
    // Holds back the end of the victory show, to separate it from the end of the settlement.
    presentation.celebrated = false;
    expect(await application.open(entry)).toBe(true);
    // The boss spawns before its wave is announced, and `ready` follows once the session has
    // started.
    expect(notices.map(({ type }) => type)).toEqual(['strong-enemy', 'wave', 'ready']);
    expect(application.state.value).toMatchObject({ phase: 'running', snapshot: { tick: 0 } });

    update(30);
    // The reporter answers through a promise, so right after the last frame the settlement is
    // still pending.
    expect(application.state.value).toMatchObject({ phase: 'settling', settlement: { phase: 'pending' } });
    expect(reporter.settle).toHaveBeenCalledExactlyOnceWith({ outcome: 'victory', hp: 1000, maxHp: 1000 });
    await settle();
    expect(reporter.killed).toHaveBeenCalledExactlyOnceWith('42');
    expect(application.state.value.settlement).toEqual({ phase: 'done', rewards: [COIN], error: '' });
    // The settlement is done, yet the drops are not finished while the celebration goes on.
    expect(log).toEqual(['playback 1 false', 'drop Coin at 560']);

    presentation.celebrated = true;
    update(1);
    expect(log.at(-1)).toBe('finish drops');
    const { value } = application.state;
    update(1);
    // Nothing has changed, so the state remains the very same object and no new one is published.
    expect(application.state.value).toBe(value);
    // Leaving after the settlement gets the answer that is already there, without a second report.
    expect(await application.leave()).toBe(true);
    expect(reporter.settle).toHaveBeenCalledOnce();
  });

  test('leaving early counts as quit and holds the battle still', async () => {
    const { application, entry, reporter, update } = setUp();
    await application.open(entry);
    update(3);
    // Not awaited: the leave is under way from here, which makes the next one answer false and the
    // following updates do nothing. The tick stays at 3.
    const leaving = application.leave();
    expect(await application.leave()).toBe(false);
    update(3);
    expect(application.state.value.snapshot?.tick).toBe(3);
    expect(await leaving).toBe(true);
    expect(reporter.settle).toHaveBeenCalledExactlyOnceWith({ outcome: 'quit', hp: 1000, maxHp: 1000 });
  });

  test('can be left although whoever showed the exit failed at it', async () => {
    const { application, entry, reporter } = setUp();
    await application.open(entry);
    // Unsubscribes before it throws, so just the first state published during `leave` fails.
    const undo = application.state.on(() => {
      undo();
      throw new Error('no such picture');
    });
    await expect(application.leave()).rejects.toThrow('no such picture');
    // The settlement was already sent when the listener threw, so the second attempt waits for
    // that one instead of sending another.
    expect(await application.leave()).toBe(true);
    expect(reporter.settle).toHaveBeenCalledOnce();
  });

  test('a settlement that failed lets the player go, without another try', async () => {
    const { application, entry, reporter, log } = setUp();
    // Throws at once instead of rejecting, which has to end in the same error state.
    reporter.settle.mockImplementation(() => {
      throw new Error('offline');
    });
    await application.open(entry);
    expect(await application.leave()).toBe(false);
    expect(application.state.value.settlement).toEqual({ phase: 'error', rewards: [], error: 'offline' });
    expect(log.at(-1)).toBe('Battle settlement failed.');
    // After a failed settlement leaving is allowed straight away, so a dead connection cannot trap
    // the player.
    expect(await application.leave()).toBe(true);
    expect(reporter.settle).toHaveBeenCalledOnce();
  });

  test('a reporter may act on the application from inside its calls', async () => {
    const { application, entry, reporter, update } = setUp();
    reporter.settle.mockImplementation(async () => {
      // This publishes a state from within the report. The settlement has to be registered by
      // then, or the finished battle would be reported again.
      application.setPlayback({ speed: 2 });
      expect(application.state.value.settlement?.phase).toBe('pending');
      // Disposing usually settles a running battle as quit; here a settlement exists, so none is
      // added.
      application.dispose();
      return [];
    });
    await application.open(entry);
    update(30);
    expect(reporter.settle).toHaveBeenCalledOnce();
    expect(application.state.value).toMatchObject({ phase: 'disposed', snapshot: null });
    await settle();
    // The answer arrives after the disposal and must not overwrite the final state.
    expect(application.state.value.phase).toBe('disposed');
  });

  test.each(['check', 'killed'] as const)('stays disposed when "%s" has disposed of it', async (call) => {
    const { application, entry, reporter, update } = setUp();
    // The error comes from a battle that is already gone, so it must not turn `disposed` into
    // `error`.
    const dispose = () => {
      application.dispose();
      throw new Error('gone');
    };
    await application.open({ ...entry, reporter: { ...reporter, [call]: dispose } });
    update(30);
    expect(application.state.value.phase).toBe('disposed');
    // Even inside `killed` the outcome is quit: the boss has died, but the battle has no result
    // yet.
    expect(reporter.settle).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ outcome: 'quit' }));
  });

  test('a kill that cannot be reported costs its drops, not the battle', async () => {
    const { application, entry, reporter, log, update } = setUp();
    reporter.killed.mockImplementation(() => {
      throw new Error('offline');
    });
    await application.open(entry);
    update(30);
    // Lets both the failed kill report and the settlement come to their end.
    await settle();
    expect(application.state.value).toMatchObject({ phase: 'settling', settlement: { phase: 'done' } });
    expect(log).toContain('Battle reward drop unavailable.');
  });

  test('another battle, or none, settles the one that runs', async () => {
    const first = setUp();
    const { application } = first;
    await application.open(first.entry);
    const next = setUp();
    // The entries differ in nothing but the reporter, and that alone makes the running battle
    // settle and its reporter be disposed of.
    await application.open({ ...first.entry, reporter: next.reporter });
    expect(first.reporter.settle).toHaveBeenCalledOnce();
    expect(first.reporter.dispose).toHaveBeenCalledOnce();
    application.dispose();
    // A second disposal must neither settle nor dispose of the reporter again.
    application.dispose();
    expect(next.reporter.settle).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ outcome: 'quit' }),
    );
    expect(next.reporter.dispose).toHaveBeenCalledOnce();
    expect(application.state.value).toMatchObject({ phase: 'disposed', snapshot: null });
    expect(await application.open(first.entry)).toBe(false);
  });

  test('commands act for the hero from the next tick, while the battle runs', async () => {
    const { application, entry, notices, update } = setUp();
    // There is no battle yet, so this is dropped, not kept for later.
    application.command({ type: 'set-auto', enabled: false });
    await application.open(entry);
    application.command({ type: 'set-auto', enabled: false });
    // Accepted into the queue, but refused when its tick comes; that is the `rejected` notice at
    // the end.
    application.command({ type: 'interact' });
    application.setPlayback({ paused: true });
    // Dropped because the battle is paused. If it were queued, automatic play would be on again at
    // the end.
    application.command({ type: 'set-auto', enabled: true });
    update(2);
    expect(application.state.value).toMatchObject({ phase: 'paused', snapshot: { tick: 0 } });
    // An empty object means the defaults, so it lifts the pause.
    application.setPlayback({});
    update(1);
    expect(application.state.value.snapshot?.progress.autoEnabled).toBe(false);
    expect(notices.at(-1)).toEqual({ type: 'rejected' });
  });

  // Each row names the fault, the part of the definition that causes it and the one text that must
  // be logged.
  test.each<[string, Partial<BattleDefinition>, string]>([
    ['a step that leads nowhere', { fixedStepSeconds: 0 }, 'Battle application failed.'],
    ['a stage that cannot be fought', { payload: undefined as never }, 'Battle session failed to start.'],
    ['an error in the middle of it', { fixedStepSeconds: 0.3 }, 'Battle session update failed.'],
  ])(
    '%s ends in an error that the player can leave; the next battle starts clean',
    async (_, broken, text) => {
      const { application, entry, reporter, log, update } = setUp(broken);
      await application.open(entry);
      update(10);
      expect(application.state.value.phase).toBe('error');
      // Log texts end in a full stop, playback and drop lines do not. A single text shows that the
      // session and the application do not both write down the same error.
      expect(log.filter((line) => line.endsWith('.'))).toEqual([text]);
      expect(await application.leave()).toBe(true);
      // A battle that broke has no outcome to report.
      expect(reporter.settle).not.toHaveBeenCalled();
      expect(await application.open(setUp().entry)).toBe(true);
      update(5);
      // Ticks count from zero again, and the failure of the last battle no longer stops updates.
      expect(application.state.value).toMatchObject({ phase: 'running', snapshot: { tick: 5 } });
    },
  );

  test('a reporter that lost its connection ends the battle', async () => {
    const { application, entry, update } = setUp();
    const check = () => {
      throw new Error('gone');
    };
    // `check` is optional and runs at the start of a frame, so one frame is enough. The battle is
    // released as well, hence no snapshot.
    await application.open({ ...entry, reporter: { ...entry.reporter, check } });
    update(1);
    expect(application.state.value).toMatchObject({ phase: 'error', snapshot: null });
  });
});
