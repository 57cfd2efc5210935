/*
 * Checks how settings are read from and written to storage, with a map in the place of
 * localStorage. Building a second service on the same map plays the part of a restart. Damaged
 * entries and storage that throws both have to end in the default settings.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DefaultGamePrefModel, GamePrefService } from './gamePref';
import { safeStorage } from './safeStorage';

const KEY = 'qb_framework_gamePref';
const DEFAULTS = '{"bgmVolume":1,"isBgmOn":true,"sfxVolume":1,"isSfxOn":true,"isVibrateOn":false}';
let stored: Map<string, string>;

beforeEach(() => {
  stored = new Map();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
    removeItem: (key: string) => stored.delete(key),
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('begins with the defaults, stores them and what is changed in place', () => {
  const preferences = new GamePrefService();
  expect(stored.get(KEY)).toBe(DEFAULTS);
  preferences.gamePrefModel.bgmVolume = 0.25;
  preferences.save();
  expect(new GamePrefService().gamePrefModel.bgmVolume).toBe(0.25);
  // The service works on a copy, so the frozen defaults keep their values.
  expect(DefaultGamePrefModel.bgmVolume).toBe(1);
});

// Each field is judged alone. Only a literal false turns music or sound off, and only a literal
// true turns vibration on, so "false" leaves the music on and 1 leaves vibration off.
it.each([
  [
    '{"isBgmOn":"false","isSfxOn":false,"isVibrateOn":1}',
    { isBgmOn: true, isSfxOn: false, isVibrateOn: false },
  ],
  ['{"bgmVolume":"0.5","sfxVolume":null}', { bgmVolume: 0.5, sfxVolume: 1 }],
  ['{"bgmVolume":"loud","sfxVolume":{}}', { bgmVolume: 1, sfxVolume: 1 }],
  ['{"bgmVolume":-3,"sfxVolume":1e9,"colour":"red"}', { bgmVolume: 0, sfxVolume: 1 }],
])('reads %s', (text, expected) => {
  stored.set(KEY, text);
  expect(new GamePrefService().gamePrefModel).toEqual({ ...DefaultGamePrefModel, ...expected });
  // A readable entry is not written back, even where values were corrected.
  expect(stored.get(KEY)).toBe(text);
});

// The first three parse but are no records, the last fails in the parser; all end in the same
// catch.
it.each(['[]', 'null', '7', '{"bgmVolume":'])('replaces the damaged entry %s', (text) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  stored.set(KEY, text);
  expect(new GamePrefService().gamePrefModel).toEqual(DefaultGamePrefModel);
  expect(stored.get(KEY)).toBe(DEFAULTS);
  expect(warn).toHaveBeenCalledWith('[GamePrefService] 本地配置损坏，已恢复默认配置', expect.any(Error));
});

it('plays on where nothing can be stored', () => {
  vi.stubGlobal('localStorage', {
    getItem() {
      throw new Error('denied');
    },
    setItem() {
      throw new Error('full');
    },
  });
  expect(new GamePrefService().gamePrefModel).toEqual(DefaultGamePrefModel);
  vi.stubGlobal('localStorage', undefined);
  safeStorage.removeItem(KEY);
  expect(safeStorage.getItem(KEY)).toBeNull();
});
