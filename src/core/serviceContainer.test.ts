/*
 * Checks how services are found, replaced and disposed, first in a single container and then
 * across the scopes of Context. The helper classes write their clean-up calls into a log that the
 * test passes in, so that order is compared as well as number. The last two tests cover the
 * clean-up store and the base class of commands.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { SimpleCommand } from './commands';
import { beginApplicationScope, Context, DisposableStore, ServiceContainer } from './serviceContainer';

afterEach(() => {
  // Context is static, so services registered by one test would otherwise be found by the next.
  Context.beginSceneScope();
  vi.restoreAllMocks();
});

class Clock {
  constructor(
    readonly name: string,
    private readonly log: string[],
  ) {}
  dispose(): void {
    this.log.push(`${this.name} disposed`);
  }
  /**
   * Stays uncalled: the container looks for dispose first and calls only the first clean-up
   * operation it finds.
   */
  onDestroy(): void {
    this.log.push(`${this.name} destroyed`);
  }
}
/**
 * Has a constructor of its own, so it can stand beside a Clock without replacing it, yet a lookup
 * of Clock finds it.
 */
class AlarmClock extends Clock {}

describe('service container', () => {
  it('finds the first service of a class or its subclasses and keeps one of each class', () => {
    const log: string[] = [];
    const container = new ServiceContainer();
    const alarm = new AlarmClock('alarm', log);
    const first = new Clock('first', log);
    for (const service of [alarm, first, alarm]) container.register(service);
    expect(container.resolve(Clock)).toBe(alarm);
    expect(container.resolve(Map)).toBeNull();

    const second = new AlarmClock('second', log);
    // Of the same class as alarm, so alarm is disposed and this one goes to the end, behind first.
    container.register(second);
    expect(log).toEqual(['alarm disposed']);
    expect(container.resolve(Clock)).toBe(first);
    // Unregistering only forgets the service; its clean-up is left to others, so the log does not
    // grow.
    container.unregister(first);
    expect(container.resolve(Clock)).toBe(second);
    expect(log).toEqual(['alarm disposed']);
  });

  it('ends a scope in order of registration, past failures, with the next one already in place', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const log: string[] = [];
    const failure = new Error('stuck');
    class Stuck {
      destroy(): void {
        throw failure;
      }
    }
    // Asks Context during its own clean-up. The new scope answers by then and has no Clock yet,
    // hence null.
    class Curious {
      onDestroy(): void {
        log.push(`finds ${Context.getService(Clock)}`);
      }
    }
    const old = beginApplicationScope();
    for (const service of [new Clock('clock', log), new Stuck(), new Curious(), {}]) old.register(service);
    const next = beginApplicationScope();
    expect(log).toEqual(['clock disposed', 'finds null']);
    expect(warn).toHaveBeenCalledWith('[ServiceContainer] 服务销毁失败:', 'Stuck', failure);

    const clock = next.register(new Clock('new', log));
    expect(Context.getService(Clock)).toBe(clock);
    // The old registry still holds its emptied container and does not see the clock of the new
    // scope.
    expect(() => old.require(Clock)).toThrow('[ServiceRegistry] Missing service: Clock');
  });

  it('runs collected clean-up once, last first, and late ones at once', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const log: string[] = [];
    const store = new DisposableStore();
    store.add(() => log.push('a'));
    store.add(() => {
      throw new Error('b');
    });
    // Runs first, being the last added. The store already counts as disposed, so the inner action
    // runs at once instead of joining the list.
    store.add(() => store.add(() => log.push('added meanwhile')));
    store.dispose();
    store.dispose();
    store.add(() => log.push('late'));
    expect(log).toEqual(['added meanwhile', 'a', 'late']);
    expect(warn).toHaveBeenCalledWith('[DisposableStore] dispose failed', expect.any(Error));
  });

  it('runs a command only when it may', () => {
    class Half extends SimpleCommand<number, number> {
      override canExecute(value: number): boolean {
        return value % 2 === 0;
      }
      protected _execute(value: number): number {
        return value / 2;
      }
    }
    expect([4, 3].map((value) => new Half().execute(value))).toEqual([2, undefined]);
  });
});
