/*
 * Exercises the static event hub: order of delivery, failing handlers, subscriptions that end with
 * their target, and changes made during a dispatch. The subscriptions live in one map shared by
 * the whole program, so they are emptied after each test. Dispatching is synchronous, which lets a
 * test check its log or spies right after the call.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { EventTrigger, GameEvent } from './events';

const { ItemInfoUpdate, LoginStarted, PlayerLvUpdate, SocketClosed } = GameEvent;

afterEach(() => {
  EventTrigger.offAll();
  vi.restoreAllMocks();
});

const owner = () => ({ destroy() {} });

it('calls handlers by target in the order of subscription, each once, with target and payload', () => {
  const log: unknown[] = [];
  const [first, second] = [owner(), owner()];
  const handler = function (this: unknown, level: number) {
    log.push([this === first ? 'first' : 'second', level]);
  };
  EventTrigger.on(PlayerLvUpdate, handler, first);
  EventTrigger.on(PlayerLvUpdate, handler, second);
  // Handlers are grouped by target, so this one runs before the second target's although it was
  // subscribed later.
  EventTrigger.on(PlayerLvUpdate, (level) => log.push(['first again', level]), first);
  // The set of this target already holds the handler, so the repeat neither adds a call nor moves
  // it.
  EventTrigger.on(PlayerLvUpdate, handler, first);
  EventTrigger.dispatch(PlayerLvUpdate, 7);
  expect(log).toEqual([
    ['first', 7],
    ['first again', 7],
    ['second', 7],
  ]);
});

it('logs a failing handler with its event and goes on', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const failure = new Error('broken');
  const reached = vi.fn();
  EventTrigger.subscribe([LoginStarted], () => {
    throw failure;
  });
  EventTrigger.subscribe([LoginStarted], reached);
  EventTrigger.dispatch(LoginStarted);
  expect(reached).toHaveBeenCalledOnce();
  expect(error).toHaveBeenCalledWith('[EventTrigger] handler error on "1":', failure);

  EventTrigger.on(LoginStarted, undefined as never, owner());
  expect(error).toHaveBeenCalledWith('[EventTrigger] handler must be function when register 1');
});

it('ends a subscription with its target, whose own clean-up still runs', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const heard = vi.fn();
  // onDestroy is looked for first, so it alone gets wrapped; calling destroy leaves both
  // subscriptions in place.
  const component = { onDestroy: (reason: string) => `ended by ${reason}`, destroy: () => 'untouched' };
  const unmanaged = {};
  for (const target of [component, unmanaged]) {
    EventTrigger.on(LoginStarted, heard, target);
    EventTrigger.on(SocketClosed, heard, target);
  }
  expect(component.destroy()).toBe('untouched');
  expect(component.onDestroy('test')).toBe('ended by test');
  EventTrigger.dispatch(LoginStarted);
  EventTrigger.dispatch(SocketClosed);
  // Both calls come from the unmanaged target, one for each event.
  expect(heard).toHaveBeenCalledTimes(2);
  expect(warn).toHaveBeenCalledOnce();
  EventTrigger.offAllByTarget(unmanaged);
  EventTrigger.dispatch(SocketClosed);
  expect(heard).toHaveBeenCalledTimes(2);
});

it('leaves nothing subscribed when it refuses a target', () => {
  const heard = vi.fn();
  // Wrapping destroy on a frozen object throws, and that happens before the handler is added.
  const target = Object.freeze(owner());
  expect(() => EventTrigger.on(LoginStarted, heard, target)).toThrow(TypeError);
  EventTrigger.dispatch(LoginStarted);
  expect(heard).not.toHaveBeenCalled();
});

it('settles who is called while a dispatch is under way', () => {
  const log: string[] = [];
  const [first, later, newcomer] = [owner(), owner(), owner()];
  const removed = () => log.push('removed');
  EventTrigger.on(
    ItemInfoUpdate,
    () => {
      stop();
      EventTrigger.off(ItemInfoUpdate, removed, later);
      // A target's handlers are copied when its turn comes, so this one still runs in the same
      // dispatch. The list of targets was copied at the start, so the newcomer below is passed
      // over.
      EventTrigger.on(ItemInfoUpdate, () => log.push('added to a later target'), later);
      EventTrigger.on(ItemInfoUpdate, () => log.push('new target'), newcomer);
    },
    first,
  );
  EventTrigger.on(ItemInfoUpdate, removed, later);
  // Keeps the handler set from running empty after the removal. An emptied set would be dropped,
  // and the handler added next would land in a new one that the running dispatch does not visit.
  EventTrigger.on(ItemInfoUpdate, () => log.push('stays'), later);
  const stop = EventTrigger.subscribe([ItemInfoUpdate, LoginStarted], () => log.push('stopped'));
  EventTrigger.dispatch(ItemInfoUpdate);
  EventTrigger.dispatch(LoginStarted);
  stop();
  expect(log).toEqual(['stays', 'added to a later target']);
});
