import { safeStorage } from '../../core/safeStorage';

/** What outlives a battle screen. */
export interface BattlePreferences {
  /** Whether the hero casts by itself. */
  readonly autoEnabled: boolean;
  readonly speed: number;
}

/** In the order in which the button goes through them. */
export const BATTLE_SPEEDS: readonly number[] = [1, 1.5, 2, 3];

export const DEFAULT_BATTLE_PREFERENCES: BattlePreferences = Object.freeze({ autoEnabled: false, speed: 1 });

const STORAGE_KEY = 'tavik_battle_preferences';

export class LocalBattlePreferences {
  /** What cannot be understood reads as its default and stays stored until the next save. */
  read(): BattlePreferences {
    const { autoEnabled, speed } = readStoredObject();
    return {
      autoEnabled: typeof autoEnabled === 'boolean' ? autoEnabled : DEFAULT_BATTLE_PREFERENCES.autoEnabled,
      speed: BATTLE_SPEEDS.find((allowed) => allowed === speed) ?? DEFAULT_BATTLE_PREFERENCES.speed,
    };
  }

  save({ autoEnabled, speed }: BattlePreferences): void {
    safeStorage.setItem(STORAGE_KEY, JSON.stringify({ autoEnabled, speed }));
  }
}

function readStoredObject(): Partial<Record<string, unknown>> {
  try {
    const stored: unknown = JSON.parse(safeStorage.getItem(STORAGE_KEY) ?? 'null');
    return typeof stored === 'object' && stored !== null && !Array.isArray(stored) ? { ...stored } : {};
  } catch {
    return {};
  }
}
