import { DateUtil } from './dateUtil';

/** Keeps a request from being sent twice in quick succession. */
export class RequestGuard {
  private readonly startedAt = new Map<string, number>();

  isCooling(key: string, milliseconds: number): boolean {
    const elapsed = DateUtil.now() - (this.startedAt.get(key) ?? Number.NEGATIVE_INFINITY);
    // Set back by the server or the player, the clock would otherwise prolong the pause by just as much.
    return elapsed >= 0 && elapsed < milliseconds;
  }

  /** False while the key's cooldown runs; otherwise starts a new one. */
  tryCooldown(key: string, milliseconds: number): boolean {
    if (this.isCooling(key, milliseconds)) return false;
    this.startedAt.set(key, DateUtil.now());
    return true;
  }
}
