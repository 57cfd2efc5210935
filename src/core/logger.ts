import { Context } from './serviceContainer';

type Level = 'debug' | 'info' | 'warn' | 'error';

/** Tagged lines at four levels on the console. Logging never fails its caller. */
export class LoggerService {
  debug(tag: string, ...details: unknown[]): void {
    this.write('debug', tag, details);
  }

  info(tag: string, ...details: unknown[]): void {
    this.write('info', tag, details);
  }

  warn(tag: string, ...details: unknown[]): void {
    this.write('warn', tag, details);
  }

  error(tag: string, ...details: unknown[]): void {
    this.write('error', tag, details);
  }

  private write(level: Level, tag: string, details: unknown[]): void {
    try {
      // Some callers write "[Component] message" in the place of the tag.
      console[level](tag.startsWith('[') ? tag : `[${tag}]`, ...details);
    } catch {
      // A detail that cannot be printed is not worth an interrupted game.
    }
  }
}

export interface ApplicationLogger {
  info(message: string, detail?: unknown): void;
  warn(message: string, detail?: unknown): void;
  error(message: string, detail?: unknown): void;
}

/** For code that logs without holding services; it finds the current logger at every call. */
export function createApplicationLogger(tag: string): ApplicationLogger {
  const at =
    (level: Exclude<Level, 'debug'>) =>
    (message: string, ...detail: [unknown?]) => {
      try {
        const logger = Context.getService(LoggerService);
        if (logger) return logger[level](tag, message, ...detail);
      } catch {
        // The console below serves as well.
      }
      console[level](`[${tag}] ${message}`, ...detail);
    };
  return { info: at('info'), warn: at('warn'), error: at('error') };
}
