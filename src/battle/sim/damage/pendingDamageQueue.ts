import type { PendingDamage } from '../tickContext';

/** Taken from the front, where reflections cut in, without moving what waits. */
export class PendingDamageQueue {
  private entries: PendingDamage[] = [];
  private first = 0;

  get length(): number {
    return this.entries.length - this.first;
  }

  push(entry: PendingDamage): void {
    this.entries.push(entry);
  }

  pushFront(entry: PendingDamage): void {
    if (this.first > 0) this.entries[--this.first] = entry;
    else this.entries.unshift(entry);
  }

  takeFirst(): PendingDamage | undefined {
    if (this.length === 0) {
      this.clear();
      return undefined;
    }
    return this.entries[this.first++];
  }

  clear(): void {
    this.entries.length = 0;
    this.first = 0;
  }

  [Symbol.iterator](): Iterator<PendingDamage> {
    return this.entries.slice(this.first).values();
  }
}
