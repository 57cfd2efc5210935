/*
 * Checks SourceModel with a lamp as its feature: a source that the tests change by hand and a
 * model that writes down the outcomes of its work. Work goes through fill, which sets a busy flag
 * that either the outcome or overtaken clears again. The helper at the end leaves work open, so
 * that the session or the source can change before it finishes.
 */
import { expect, it } from 'vitest';
import { messageOf } from '../base/messageOf';
import { settle } from '../base/settle';
import { Observable } from './observable';
import { SourceModel, type StateSource } from './sourceModel';

interface Lamp {
  readonly epoch: number;
  readonly oil: number;
}

class LampSource implements StateSource<Lamp> {
  epoch = 1;
  oil = 0;
  readonly listeners = new Set<() => void>();
  /**
   * Gives a new object each time, so a state that was published earlier does not change along with
   * the source.
   */
  read = () => ({ epoch: this.epoch, oil: this.oil });
  subscribe(listener: () => void) {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }
  changed(epoch = this.epoch): void {
    this.epoch = epoch;
    for (const listener of this.listeners) listener();
  }
}

class LampModel extends SourceModel<Lamp, LampSource> {
  readonly told: string[] = [];
  readonly busy = new Observable(false);
  constructor() {
    super({ epoch: 0, oil: 0 });
  }
  initialize = (source: LampSource) => this.connect(source);
  async fill(work: (isCurrent: () => boolean) => Promise<number>): Promise<void> {
    this.busy.value = true;
    const outcome = await this.run((_, isCurrent) => work(isCurrent));
    // Work that no longer counts says nothing and leaves the flag alone, which may belong to newer
    // work by now.
    if (!outcome) return;
    this.busy.value = false;
    this.told.push('error' in outcome ? messageOf(outcome.error) : `+${outcome.result}`);
    // Notes the state at the moment the outcome is told, which shows that the reading came first.
    this.told.push(`oil ${this.state.value.oil}`);
  }
  protected override overtaken(): void {
    this.busy.value = false;
  }
}

function lamp() {
  const source = new LampSource();
  const model = new LampModel();
  model.initialize(source);
  return { source, model };
}

it('publishes every change, and the newest state before the outcome of work', async () => {
  const { source, model } = lamp();
  source.oil = 2;
  source.changed();
  expect(model.state.value).toEqual({ epoch: 1, oil: 2 });

  await model.fill(async () => {
    // No listener is told, so the model can learn of this only from the reading that follows the
    // work.
    source.oil = 5;
    return 3;
  });
  await model.fill(async () => {
    source.oil = 6;
    throw new Error('spilled');
  });
  expect(model.told).toEqual(['+3', 'oil 5', 'spilled', 'oil 6']);
});

// The number is how many listeners the first source keeps: a new session leaves the subscription
// in place, another source ends it.
it.each<[string, (lamp: ReturnType<typeof busyLamp>) => void, number]>([
  ['a new session that is announced', ({ source }) => source.changed(source.epoch + 1), 1],
  ['a new session without a word', ({ source }) => void source.epoch++, 1],
  ['another source', ({ model }) => model.initialize(new LampSource()), 0],
])('forgets the work under way after %s', async (_, happen, listeners) => {
  const lamp = busyLamp();
  happen(lamp);
  expect(lamp.isCurrent()).toBe(false);
  lamp.finish(3);
  await settle();
  expect(lamp.model.told).toEqual([]);
  expect(lamp.model.busy.value).toBe(false);
  expect(lamp.source.listeners.size).toBe(listeners);
});

it('hears nothing more after its end', async () => {
  const { model, source, finish } = busyLamp();
  model.dispose();
  finish(3);
  await settle();
  expect(model.told).toEqual([]);
  expect(source.listeners.size).toBe(0);
});

/**
 * The work starts before fill first waits, so finish and isCurrent are already set when this
 * returns.
 */
function busyLamp() {
  const { source, model } = lamp();
  let finish!: (oil: number) => void;
  let isCurrent!: () => boolean;
  void model.fill((current) => {
    isCurrent = current;
    return new Promise((resolve) => {
      finish = resolve;
    });
  });
  return { source, model, finish, isCurrent };
}
