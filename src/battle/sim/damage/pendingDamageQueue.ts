import type { PendingDamage } from '../tickContext';

/** Taken from the front, where reflections cut in, without moving what waits. */
export class PendingDamageQueue {
  private readonly entries: PendingDamage[] = [];
  private first = 0;

  push(entry: PendingDamage): void {
    this.entries.push(entry);
  }

  pushFront(entry: PendingDamage): void {
    if (this.first > 0) this.entries[--this.first] = entry;
    else this.entries.unshift(entry);
  }

  takeFirst(): PendingDamage | undefined {
    if (this.first < this.entries.length) return this.entries[this.first++];
    this.entries.length = 0;
    this.first = 0;
    return undefined;
  }
}
