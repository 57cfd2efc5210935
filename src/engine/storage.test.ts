/*
 * Runs the shared `storage` against a `localStorage` backed by a map, first accepting writes, then
 * refusing them, and at last against none.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { storage } from './storage';

afterEach(() => vi.unstubAllGlobals());

it('keeps texts for the page when the device refuses to', () => {
  const kept = new Map<string, string>([['old', 'before']]);
  let full = false;
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => {
      if (full) throw new Error('quota');
      kept.set(key, value);
    },
    removeItem: (key: string) => kept.delete(key),
  });
  expect(storage.write('new', '1')).toBe(true);
  full = true;
  // The map still holds 'before', so reading 'after' below shows that memory is asked first.
  expect(storage.write('old', 'after')).toBe(false);
  expect([storage.read('old'), storage.read('new'), storage.read('none')]).toEqual(['after', '1', null]);
  storage.remove('old');
  expect(storage.read('old')).toBeNull();

  vi.stubGlobal('localStorage', undefined);
  storage.write('new', '2');
  expect(storage.read('new')).toBe('2');
  // Unstubbing globals leaves the memory of `storage` as it is.
  storage.remove('new');
});
