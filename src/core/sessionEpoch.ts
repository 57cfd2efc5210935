/**
 * Counts the player sessions of this process. Work that can outlive a session remembers the number and
 * gives up silently when it has moved on; only a session reset moves it.
 */
export class RuntimeSession {
  private static epoch = 1;

  static get currentEpoch(): number {
    return RuntimeSession.epoch;
  }

  /** The reason is for the caller's log line. */
  static beginReset(_reason: string): number {
    RuntimeSession.epoch = RuntimeSession.epoch < Number.MAX_SAFE_INTEGER ? RuntimeSession.epoch + 1 : 1;
    return RuntimeSession.epoch;
  }

  static isCurrent(epoch: unknown): boolean {
    return epoch === RuntimeSession.epoch;
  }
}
