import { settle } from '../../base/settle';
import { Bundle } from '../assets/bundle';

/** Lets tests finish loads one by one, in an order of their own. */
export interface HeldLoads {
  /** Paths that wait, in the order in which they were asked for. */
  readonly waiting: string[];
  /** Lets one load go on and gives those who wait for it their turn. */
  complete(path: string): Promise<void>;
  fail(path: string, reason: string): Promise<void>;
  /** Lets everything go on, now and from now on. */
  release(): void;
}

/** Holds back all loads that begin from now on. Bundles wait under their name. */
export function heldLoads(): HeldLoads {
  const held = new Map<string, { resolve: () => void; reject: (error: Error) => void }>();
  Bundle.gate = ({ bundle, path }) =>
    new Promise((resolve, reject) => held.set(path || bundle, { resolve, reject }));
  const take = (path: string) => {
    const one = held.get(path);
    if (!one) throw new Error(`Nothing waits for "${path}", only for: ${[...held.keys()].join(', ')}`);
    held.delete(path);
    return one;
  };
  return {
    get waiting() {
      return [...held.keys()];
    },
    complete(path) {
      take(path).resolve();
      return settle();
    },
    fail(path, reason) {
      take(path).reject(new Error(reason));
      return settle();
    },
    release() {
      Bundle.gate = null;
      for (const path of [...held.keys()]) take(path).resolve();
    },
  };
}
