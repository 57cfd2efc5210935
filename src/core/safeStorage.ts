/**
 * The device's storage of texts, for which no caller needs a guard: a read that cannot be served gives
 * nothing, and a write that cannot be stored (storage full, private mode, none at all) is dropped.
 */
export const safeStorage = {
  getItem(key: string): string | null {
    return attempt(() => globalThis.localStorage?.getItem(key)) ?? null;
  },

  setItem(key: string, text: string): void {
    attempt(() => globalThis.localStorage?.setItem(key, text));
  },

  removeItem(key: string): void {
    attempt(() => globalThis.localStorage?.removeItem(key));
  },
};

// Where storage is switched off, already reading the global's name may throw.
function attempt<T>(action: () => T): T | undefined {
  try {
    return action();
  } catch {
    return undefined;
  }
}
