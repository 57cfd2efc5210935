import { DateUtil } from './dateUtil';

/** Keeps a request from being sent twice in quick succession. */
export class RequestGuard {
  private readonly endsAt = new Map<string, number>();

  /** False while the key's cooldown runs; otherwise starts a new one. */
  tryCooldown(key: string, milliseconds: number): boolean {
    const now = DateUtil.now();
    if (now < (this.endsAt.get(key) ?? 0)) return false;
    this.endsAt.set(key, now + milliseconds);
    return true;
  }
}
