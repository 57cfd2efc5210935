type Level = 'debug' | 'warn' | 'error';

/** What the hot update tells about its work, as long as it is asked to. */
class ZRLogger {
  enabled = true;

  debug(tag: string, ...details: unknown[]): void {
    this.#write('debug', tag, details);
  }

  warn(tag: string, ...details: unknown[]): void {
    this.#write('warn', tag, details);
  }

  error(tag: string, ...details: unknown[]): void {
    this.#write('error', tag, details);
  }

  #write(level: Level, tag: string, details: unknown[]): void {
    if (this.enabled) console[level](`[${tag}]`, ...details);
  }
}

export const zrLogger = new ZRLogger();
