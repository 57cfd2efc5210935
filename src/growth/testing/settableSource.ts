/*
 * Keeps one snapshot and one listener: `set` merges a change into a new snapshot before it
 * notifies, so a listener that reads at once already sees the new state.
 */
import type { SessionState } from '../../core/sourceModel';

/** A source whose state the test sets; `execute` receives what is sent. */
export function settableSource<S extends SessionState>(
  first: S,
  execute: (command: unknown) => Promise<void> = async () => {},
) {
  let snapshot = first;
  let notify = () => {};
  return {
    set(change: Partial<S>): void {
      snapshot = { ...snapshot, ...change };
      notify();
    },
    source: {
      get epoch() {
        return snapshot.epoch;
      },
      read: () => ({ ...snapshot }),
      prepare: async () => {},
      execute,
      subscribe(listener: () => void) {
        // Only the listener that came last is told.
        notify = listener;
        return () => {};
      },
    },
  };
}
