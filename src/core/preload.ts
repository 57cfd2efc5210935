import type { LoggerService } from './logger';

interface PreloadOptions {
  /** How many are under way at a time. */
  readonly concurrency: number;
  /** The tag of the lines in the log, and what they call the name of a thing. */
  readonly tag: string;
  readonly label: string;
  readonly logger?: Pick<LoggerService, 'info' | 'warn'> | null;
  /** Asked before each load; no more begin once it says so. */
  readonly stopped?: () => boolean;
}

/** Loads named things ahead of their use. One that fails is logged and left for later. */
export async function preload<T>(
  things: ReadonlyMap<string, T>,
  load: (thing: T) => Promise<unknown>,
  { concurrency, tag, label, logger, stopped = () => false }: PreloadOptions,
): Promise<void> {
  if (things.size === 0 || stopped()) return;
  const startedAt = Date.now();
  const waiting = things.entries();
  let loaded = 0;
  const work = async () => {
    for (const [name, thing] of waiting) {
      if (stopped()) return;
      try {
        await load(thing);
        loaded++;
      } catch (error) {
        logger?.warn(tag, 'preload failed', { [label]: name }, error);
      }
    }
  };
  const workers = Math.min(things.size, Math.max(1, Math.trunc(concurrency) || 1));
  await Promise.all(Array.from({ length: workers }, work));
  logger?.info(tag, 'preload complete', { loaded, total: things.size, elapsedMs: Date.now() - startedAt });
}
