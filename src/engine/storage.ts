/**
 * Texts that outlive the page. Storage may be full, forbidden or missing: reading then gives what was written since
 * the page was opened, and nothing ever throws.
 */
class KeyValueStorage {
  readonly #memory = new Map<string, string>();

  read(key: string): string | null {
    const kept = this.#memory.get(key);
    if (kept !== undefined) return kept;
    try {
      return globalThis.localStorage?.getItem(key) ?? null;
    } catch {
      return null;
    }
  }

  /** Whether the text will still be there when the page is opened again. */
  write(key: string, value: string): boolean {
    try {
      globalThis.localStorage.setItem(key, value);
      this.#memory.delete(key);
      return true;
    } catch {
      this.#memory.set(key, value);
      return false;
    }
  }

  remove(key: string): void {
    this.#memory.delete(key);
    try {
      globalThis.localStorage?.removeItem(key);
    } catch {
      // What cannot be reached cannot be read either.
    }
  }
}

export const storage = new KeyValueStorage();
