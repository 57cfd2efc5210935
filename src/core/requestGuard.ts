import { DateUtil } from './dateUtil';

/** Keeps a request from being sent twice in quick succession. */
export class RequestGuard {
  private readonly startedAt = new Map<string, number>();

  /** False while the key's cooldown runs; otherwise starts a new one. */
  tryCooldown(key: string, milliseconds: number): boolean {
    const now = DateUtil.now();
    const elapsed = now - (this.startedAt.get(key) ?? Number.NEGATIVE_INFINITY);
    // Set back by the server or the player, the clock would otherwise prolong the pause by just as much.
    if (elapsed >= 0 && elapsed < milliseconds) return false;
    this.startedAt.set(key, now);
    return true;
  }
}
