/*
 * Checks the clock, the event bus and above all the life of a session: start, ticks, commands,
 * pause, errors, stop and disposal. setUp builds a session around fakes that write to one shared
 * log, so that tests can compare the order of calls across world, presentation and assets. A
 * successful start logs attach and initialize, which is why several expectations begin at
 * log.slice(2). A tick lasts 0.125 s, which a binary fraction holds exactly, so update(0.5) on a
 * running session is due exactly four ticks.
 */
import { describe, expect, test, vi } from 'vitest';
import { testDefinition } from '../testStage';
import type { BattleFrame } from './battleClock';
import { FixedStepClock } from './battleClock';
import { BattleEventBus } from './eventBus';
import type { BattleCommand, BattleRequest, BattleWorldPort } from './ports';
import { BattleCompositionRoot } from './session';
import type { BattleSnapshot } from './snapshot';

const request: BattleRequest = { battleId: '1', stageId: 7, seed: 1, localPlayerId: 1 };

const command = (more: Partial<BattleCommand>): BattleCommand => ({
  sequence: 1,
  tick: 1,
  actorId: 1,
  source: 'local',
  payload: { type: 'interact' },
  ...more,
});

describe('FixedStepClock', () => {
  const battle = { stepSeconds: 1 / 30, maxSubSteps: 24, maxFrameDeltaSeconds: 0.75 };
  // A frame of 5 s is first cut to 0.75 s, which holds 22 whole steps of 1/30 s; that cut is not
  // reported as dropped. The last row relies on the clock's default limits: 0.25 s would be 15
  // steps, 5 are run, and the other 10, or 1/6 s, are reported as dropped.
  test.each([
    [battle, 0.1, 3, 0],
    [battle, 5, 22, 0],
    [battle, Number.NaN, 0, 0],
    [battle, -1, 0, 0],
    [{ stepSeconds: 1 / 60 }, 0.25, 5, 1 / 6],
  ])('%o and a frame of %d s: %d steps', (options, frameSeconds, steps, dropped) => {
    const clock = new FixedStepClock(options);
    const frames: BattleFrame[] = [];
    const advance = clock.advance(frameSeconds, (frame) => frames.push(frame));
    expect(advance.steps).toBe(steps);
    expect(advance.droppedSeconds).toBeCloseTo(dropped);
    expect(frames.map(({ tick }) => tick)).toEqual(Array.from({ length: steps }, (_, index) => index + 1));
    expect(advance.interpolationAlpha).toBeLessThan(1);
  });

  test('refuses lengths that lead nowhere, and resets to whole ticks', () => {
    expect(() => new FixedStepClock({ stepSeconds: 0 })).toThrow('stepSeconds must be greater than 0');
    expect(() => new FixedStepClock({ maxSubSteps: 0 })).toThrow('maxSubSteps must be at least 1');
    expect(() => new FixedStepClock({ maxFrameDeltaSeconds: 0 })).toThrow('maxFrameDeltaSeconds must be');
    const clock = new FixedStepClock();
    clock.reset(3.7);
    expect(clock.tick).toBe(3);
    clock.reset(-2);
    expect(clock.tick).toBe(0);
  });
});

test('the bus numbers only what somebody hears, and tells all who listened when it began', () => {
  const bus = new BattleEventBus(() => 4);
  const heard: unknown[] = [];
  // Without a listener this event takes no number, so the next one is still number 1.
  bus.emit('step', 'nobody');
  // Reads undo only when called, by which time it has been declared. Subscribed first, it removes
  // the other listener while event one is being delivered: that listener still hears one, but not
  // two.
  const undoSecond = () => undo();
  bus.subscribe('step', undoSecond);
  const undo = bus.subscribe('step', (event) => heard.push(event));
  bus.emit('step', 'one');
  bus.emit('step', 'two');
  expect(heard).toEqual([{ sequence: 1, tick: 4, type: 'step', payload: 'one' }]);
});

function setUp({
  preload = Promise.resolve(),
  ...world
}: Partial<BattleWorldPort> & { preload?: Promise<void> } = {}) {
  const log: string[] = [];
  const applied: [tick: number, sequence: number][] = [];
  let tick = 0;
  const session = new BattleCompositionRoot({
    config: { load: async () => testDefinition() },
    assets: { preload: () => preload, release: () => log.push('release') },
    presentation: {
      attach: () => log.push('attach'),
      render: (snapshot) => log.push(`render ${snapshot.tick}`),
      detach: () => log.push('detach'),
    },
    createWorld: () => ({
      initialize: () => log.push('initialize'),
      // Commands are applied before the fixedUpdate of their tick, when the variable still holds
      // the previous tick, hence the + 1.
      applyCommand: ({ sequence }) => applied.push([tick + 1, sequence]),
      fixedUpdate: (frame) => {
        tick = frame.tick;
      },
      snapshot: () => ({ tick }) as BattleSnapshot,
      shutdown: (reason) => log.push(`shutdown ${reason}`),
      ...world,
    }),
    clock: { stepSeconds: 0.125, maxSubSteps: 24, maxFrameDeltaSeconds: 0.75 },
  }).createSession();
  const errors: unknown[] = [];
  session.events.subscribe('runtime/error', ({ payload }) => errors.push(payload));
  return { session, log, applied, errors };
}

describe('BattleSession', () => {
  test('hands out one snapshot between two ticks', async () => {
    const { session, log } = setUp();
    expect(session.snapshot()).toBeNull();
    await session.start(request);
    const first = session.snapshot();
    // Half a tick runs no step, so the very same snapshot object must come back.
    session.update(0.0625);
    expect(session.snapshot()).toBe(first);
    session.update(0.0625);
    expect(session.snapshot()).not.toBe(first);
    expect(log).toEqual(['attach', 'initialize', 'render 0', 'render 1']);
    await expect(session.start(request)).rejects.toThrow('Cannot start battle session from state: running');
  });

  test('applies commands at their tick, in the order of their sequence', async () => {
    const { session, applied } = setUp();
    // Queued before the start, this command never reaches the battle: sequence 1 is missing from
    // the list below.
    session.enqueue(command({}));
    await session.start(request);
    session.enqueue(command({ tick: 3, sequence: 5 }));
    session.enqueue(command({ tick: 3, sequence: 2 }));
    session.pause();
    session.enqueue(command({ tick: 1, sequence: 9 }));
    // Paused time is not caught up: this half second gives no ticks, and the one after resume runs
    // ticks 1 to 4.
    session.update(0.5);
    session.resume();
    session.update(0.5);
    // Tick 4 has already run, so a command for tick 1 is applied late, at the beginning of tick 5.
    session.enqueue(command({ tick: 1, sequence: 10 }));
    session.update(0.125);
    expect(applied).toEqual([
      [1, 9],
      [3, 2],
      [3, 5],
      [5, 10],
    ]);
    const endless = { type: 'move', axis: Number.POSITIVE_INFINITY } as const;
    expect(() => session.enqueue(command({ payload: endless }))).toThrow('Invalid battle command');
    expect(() => session.enqueue(command({ tick: -1 }))).toThrow('Invalid battle command');
  });

  test('an error inside a tick ends the battle, and the next one starts clean', async () => {
    const error = new Error('broken');
    const fixedUpdate = vi.fn(({ tick }: BattleFrame) => {
      if (tick === 3) throw error;
    });
    const { session, log, errors } = setUp({ fixedUpdate });
    await session.start(request);
    // The third of these four ticks throws, so the fourth does not run and nothing is drawn; the
    // second update finds the session stopped.
    session.update(0.5);
    session.update(0.5);
    expect(errors).toEqual([{ phase: 'update', error }]);
    expect(fixedUpdate).toHaveBeenCalledTimes(3);
    expect(session.state).toBe('stopped');
    expect(log).toEqual(['attach', 'initialize', 'detach', 'shutdown runtime-error', 'release']);
    await session.start(request);
    expect([session.state, session.tick]).toEqual(['running', 0]);
  });

  test('no tick is lost when a listener pauses in the middle of a frame', async () => {
    const ticks: number[] = [];
    const { session, log } = setUp({
      fixedUpdate: ({ tick }) => {
        ticks.push(tick);
        // The pause falls inside a frame of three ticks. That frame's 0.375 s and the 0.125 s
        // after resume must give four ticks in total, and the frame spent paused adds none.
        if (tick === 2) session.pause();
      },
    });
    await session.start(request);
    session.update(0.375);
    session.update(0.375);
    expect(log.slice(2)).toHaveLength(1);
    session.resume();
    session.update(0.125);
    expect(ticks).toEqual([1, 2, 3, 4]);
  });

  test('a battle that one of its own commands stops goes no further', async () => {
    const fixedUpdate = vi.fn();
    const { session, log, errors } = setUp({ fixedUpdate, applyCommand: () => session.stop() });
    await session.start(request);
    session.enqueue(command({ tick: 2 }));
    // Tick 1 runs. The command then stops the session ahead of the fixedUpdate of tick 2, and the
    // broken-off frame is not drawn.
    session.update(0.5);
    expect(fixedUpdate).toHaveBeenCalledOnce();
    expect(log.slice(2)).toEqual(['detach', 'shutdown player-exit', 'release']);
    expect(errors).toEqual([]);
  });

  test('a battle that is stopped in the middle of a tick tells of nothing after that', async () => {
    const fixedUpdate = vi.fn(({ tick }: BattleFrame) => {
      if (tick < 2) return;
      // The detach and the change of state come at once, shutdown and release only after this
      // function has been left. The event and the error that follow reach no listener.
      session.stop();
      // What is left of the tick finds its world as it was.
      log.push('rest of the tick');
      session.events.emit('battle/completed', {});
      throw new Error('too late');
    });
    const { session, log, errors } = setUp({ fixedUpdate });
    await session.start(request);
    const told = (type: string) => session.events.subscribe(type, () => log.push(type));
    told('session/state-changed');
    told('battle/completed');
    session.update(0.5);
    expect(log.slice(2)).toEqual([
      'detach',
      'session/state-changed',
      'rest of the tick',
      'shutdown player-exit',
      'release',
    ]);
    expect([session.state, fixedUpdate.mock.calls.length, errors]).toEqual(['stopped', 2, []]);
    await session.start(request);
    // The listeners added before the stop are still subscribed, and the new battle lets events
    // through again.
    session.events.emit('battle/completed', {});
    expect(log.at(-1)).toBe('battle/completed');
  });

  test('a battle that ends in the middle of a frame is drawn once more', async () => {
    const { session, log } = setUp();
    await session.start(request);
    session.enqueue(command({ tick: 2 }));
    session.events.subscribe<{ current: string }>('session/state-changed', ({ payload }) =>
      log.push(payload.current),
    );
    session.update(0.125);
    // Sent between two updates: the next one still runs ticks 2 to 5 and draws them, and only then
    // changes to settling, after which nothing more is drawn.
    session.events.emit('battle/completed', {});
    session.update(0.5);
    session.update(0.5);
    expect(log.slice(2)).toEqual(['render 1', 'render 5', 'settling']);
  });

  test('a start that was cancelled releases what was still loading', async () => {
    // A Promise runs its executor at once, so this holds the real resolver before setUp is called.
    let finishPreload = () => {};
    const preload = new Promise<void>((resolve) => {
      finishPreload = resolve;
    });
    const { session, log, errors } = setUp({ preload });
    const started = session.start(request);
    await expect(session.start(request)).rejects.toThrow('Previous battle loading is still finishing');
    // The preload is still open here, so only detach and shutdown are logged. The release has to
    // wait until loading ends, and must then come exactly once.
    session.dispose();
    expect([session.state, ...log]).toEqual(['disposed', 'detach', 'shutdown replaced']);
    finishPreload();
    await expect(started).rejects.toThrow('Battle loading cancelled');
    expect(log.at(-1)).toBe('release');
    expect(log.filter((entry) => entry === 'release')).toHaveLength(1);
    expect(errors).toEqual([]);
  });

  test('a world that cannot begin fails the start', async () => {
    const error = new Error('no such monster');
    const { session, errors } = setUp({
      initialize: () => {
        throw error;
      },
    });
    // The caller gets the error as a rejection, listeners hear of it with the phase start, and the
    // session ends up stopped.
    await expect(session.start(request)).rejects.toThrow(error);
    expect(errors).toEqual([{ phase: 'start', error }]);
    expect(session.state).toBe('stopped');
  });
});
