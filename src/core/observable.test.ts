/*
 * Exercises observables and the binder on top of them: the order in which listeners hear a value,
 * what happens when one of them stops another, throws or assigns again, and when a bound widget is
 * written. The slider below stands for a real widget and counts its writes.
 */
import { expect, it, vi } from 'vitest';
import { Binder, type IUIAdapter } from './binder';
import { Observable, observe } from './observable';

it('follows a value from now until stopped, also during a notification', () => {
  const volume = new Observable(1);
  const seen: number[] = [];
  let stopSecond = () => {};
  const stop = observe(volume, (value) => {
    seen.push(value);
    // The second listener is removed while 3 is being told, before its turn, so no -3 appears in
    // `seen`.
    if (value === 3) stopSecond();
  });
  stopSecond = observe(volume, (value) => seen.push(-value));
  volume.value = 2;
  volume.value = 3;
  stop();
  volume.value = 4;
  expect(seen).toEqual([1, -1, 2, -2, 3]);
});

it('lets no failing listener keep the others from hearing', () => {
  const state = new Observable('a');
  const failing = () => {
    throw new Error('broken');
  };
  // The callback fails at its very first call, and `observe` takes it off again before the error
  // goes on.
  expect(() => observe(state, failing)).toThrow('broken');
  const heard = vi.fn();
  state.on(failing);
  state.on(heard);
  expect(() => {
    state.value = 'b';
  }).toThrow('broken');
  expect(heard).toHaveBeenCalledWith('b');
});

it('ends with the newest value for all, whoever of them assigned it', () => {
  const name = new Observable('');
  const shown: string[] = [];
  name.on((value) => {
    shown[0] = value;
  });
  name.on((value) => {
    // Assigns from within a notification. The inner round tells all three 'Ilse'; the outer one
    // then stops, so the third listener is not handed the older ' Ilse ' afterwards.
    if (value !== value.trim()) name.value = value.trim();
  });
  name.on((value) => {
    shown[1] = value;
  });
  name.value = ' Ilse ';
  expect([name.value, ...shown]).toEqual(['Ilse', 'Ilse', 'Ilse']);
});

class Slider implements IUIAdapter<number> {
  writes = 0;
  private changed: (value: number) => void = () => {};
  constructor(private position: number) {}
  getValue(): number {
    return this.position;
  }
  setValue(value: number): void {
    // Counted so that a needless write shows up even when it leaves the position as it was.
    this.writes += 1;
    this.position = value;
  }
  onChange(callback: (value: number) => void): void {
    this.changed = callback;
  }
  /**
   * Moves the slider as a player would: the callback runs, which `setValue` does not cause.
   */
  drag(value: number): void {
    this.position = value;
    this.changed(value);
  }
}

it('binds a widget one way: written at every assignment after the first difference', () => {
  const volume = new Observable(0.5);
  const slider = new Slider(0.5);
  const stop = Binder.bind(volume, slider);
  // Both sides begin at 0.5, so binding writes nothing.
  expect(slider.writes).toBe(0);
  volume.value = 0.5;
  expect(slider.writes).toBe(1);
  stop();
  volume.value = 1;
  expect(slider.getValue()).toBe(0.5);
});

it('binds a widget both ways without an echo', () => {
  const volume = new Observable(0.5);
  const slider = new Slider(1);
  const assigned = vi.fn();
  const stop = Binder.bindTwoWay(volume, slider);
  volume.on(assigned);
  // The observable wins at the start: the slider goes from 1 to 0.5.
  expect(slider.writes).toBe(1);
  slider.drag(0.8);
  // The same position again is not assigned a second time, and neither drag is written back to the
  // slider.
  slider.drag(0.8);
  expect(assigned.mock.calls).toEqual([[0.8]]);
  expect(slider.writes).toBe(1);
  volume.value = 0.2;
  expect(slider.getValue()).toBe(0.2);
  stop();
  slider.drag(0.9);
  expect(volume.value).toBe(0.2);
});
