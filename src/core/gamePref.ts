/*
 * Reads one JSON entry from storage into a settings record and writes the record back whole. An
 * absent or unreadable entry yields a copy of the defaults, which is stored at once. A readable
 * one is rebuilt field by field, so unknown keys vanish with the next save.
 */
import { isRecord } from '../base/checks';
import { clamp } from '../base/clamp';
import { safeStorage } from './safeStorage';

export interface IGamePrefModel {
  /** 0 to 1. */
  bgmVolume: number;
  isBgmOn: boolean;
  /** 0 to 1. */
  sfxVolume: number;
  isSfxOn: boolean;
  isVibrateOn: boolean;
}

export const DefaultGamePrefModel: Readonly<IGamePrefModel> = Object.freeze({
  bgmVolume: 1,
  isBgmOn: true,
  sfxVolume: 1,
  isSfxOn: true,
  isVibrateOn: false,
});

const STORAGE_KEY = 'qb_framework_gamePref';

/** The game settings of this device. The record is changed in place and stored with `save`. */
export class GamePrefService {
  readonly gamePrefModel: IGamePrefModel;

  constructor() {
    const stored = safeStorage.getItem(STORAGE_KEY);
    const settings = stored ? readSettings(stored) : null;
    this.gamePrefModel = settings ?? { ...DefaultGamePrefModel };
    if (!settings) this.save();
  }

  save(): void {
    safeStorage.setItem(STORAGE_KEY, JSON.stringify(this.gamePrefModel));
  }
}

function readSettings(stored: string): IGamePrefModel | null {
  try {
    const entry = JSON.parse(stored);
    // Valid JSON such as 7 or [] is thrown into the catch below, where it is treated like text
    // that does not parse.
    if (!isRecord(entry)) {
      throw new Error('game preference payload is not an object');
    }
    return {
      bgmVolume: readVolume(entry.bgmVolume),
      isBgmOn: entry.isBgmOn !== false,
      sfxVolume: readVolume(entry.sfxVolume),
      isSfxOn: entry.isSfxOn !== false,
      isVibrateOn: entry.isVibrateOn === true,
    };
  } catch (error) {
    console.warn('[GamePrefService] 本地配置损坏，已恢复默认配置', error);
    safeStorage.removeItem(STORAGE_KEY);
    return null;
  }
}

/** A stored volume may be anything, and sound players reject what is no number from 0 to 1. */
function readVolume(stored: unknown): number {
  // Number(null) is 0 and would mute the sound, so null counts as missing and gives 1, while "0.5"
  // gives 0.5.
  const volume = stored === null || stored === undefined ? Number.NaN : Number(stored);
  return Number.isFinite(volume) ? clamp(volume, 0, 1) : 1;
}
