import { DateUtil } from './dateUtil';

/** Keeps a request from being sent twice in quick succession. */
export class RequestGuard {
  private readonly cooldowns = new Map<string, { readonly from: number; readonly until: number }>();

  isCooling(key: string): boolean {
    const { from, until } = this.cooldowns.get(key) ?? { from: 0, until: 0 };
    const now = DateUtil.now();
    // Set back by the server or the player, the clock would otherwise prolong the pause by just as much.
    return now >= from && now < until;
  }

  /** False while the key's cooldown runs; otherwise starts a new one. */
  tryCooldown(key: string, milliseconds: number): boolean {
    if (this.isCooling(key)) return false;
    const from = DateUtil.now();
    this.cooldowns.set(key, { from, until: from + milliseconds });
    return true;
  }
}
