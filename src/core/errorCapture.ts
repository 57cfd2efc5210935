import { listenTo } from '../base/listenTo';
import type { Undo } from '../base/undo';
import { Context } from './serviceContainer';
import { ErrorReportPort, showToast } from './servicePorts';

const MAX_PER_WINDOW = 5;
const WINDOW_MS = 1000;
const REPEAT_MS = 3000;

/**
 * The last net for script errors: each goes to the console and to the platform's error report, but an
 * error that comes every frame is held back. It also shows what the server refused and nobody handled.
 */
export class ErrorService {
  private stopCapture: Undo | null = null;
  private _captureCount = 0;
  private _captureWindowStart = 0;
  private _lastCapturedMessage = '';
  private _lastCapturedTime = 0;

  initGlobalCapture(): void {
    if (typeof window === 'undefined' || this.stopCapture) return;
    window.onerror = (...details) => this.onUncaught(...details);
    const stopListening = listenTo(window, 'unhandledrejection', (event) => this.onRejection(event));
    this.stopCapture = () => {
      window.onerror = null;
      stopListening();
    };
  }

  disposeGlobalCapture(): void {
    this.stopCapture?.();
    this.stopCapture = null;
  }

  handleServerError(protoId: number, errorCode: number, errMsg = ''): void {
    if (!(errorCode > 0)) return;
    const message = errMsg.trim() || `[errorCode]${errorCode}`;
    console.warn(`[ErrorService] 服务端错误 protoId=${protoId} errorCode=${errorCode} errMsg=${message}`);
    showToast(message);
  }

  handleException(source: string, error: unknown): void {
    const message = this.stringifyError(error);
    const line = `[${source}] ${message}`;
    if (error instanceof Error) console.error(line, error);
    else console.error(line);
    const stack = error instanceof Error ? error.stack : undefined;
    Context.getService(ErrorReportPort)?.reportCaughtError(source, message, stack);
  }

  handleExceptionWithToast(source: string, error: unknown, message?: string): void {
    this.handleException(source, error);
    const shown = message || this.stringifyError(error);
    if (shown) showToast(shown);
  }

  stringifyError(value: unknown): string {
    if (!value) return '';
    if (typeof value === 'string') return value;
    if (value instanceof Error) return value.message;
    try {
      return JSON.stringify(value) ?? String(value);
    } catch {
      return String(value);
    }
  }

  private onUncaught(message: unknown, source?: string, line?: number, column?: number, error?: Error): void {
    // All that a page hears of errors in scripts of other origins.
    if (message === 'Script error.' && !error) return;
    const label = source ? `Uncaught ${source}:${line ?? '?'}:${column ?? '?'}` : 'Uncaught';
    this.capture(label, error || new Error(typeof message === 'string' ? message : 'unknown'));
  }

  private onRejection(event: PromiseRejectionEvent): void {
    const reason: unknown = event.reason;
    const error = reason instanceof Error ? reason : new Error(this.stringifyError(reason));
    this.capture('UnhandledRejection', error);
    event.preventDefault?.();
  }

  /** What is dropped leaves no trace, so a repeat is always one of the last error that was reported. */
  private capture(label: string, error: Error): void {
    const message = error.message || String(error);
    const now = Date.now();
    if (message === this._lastCapturedMessage && now - this._lastCapturedTime < REPEAT_MS) return;
    if (now - this._captureWindowStart > WINDOW_MS) {
      this._captureWindowStart = now;
      this._captureCount = 0;
    }
    if (this._captureCount >= MAX_PER_WINDOW) return;
    this._captureCount += 1;
    this._lastCapturedMessage = message;
    this._lastCapturedTime = now;
    this.handleException(label, error);
  }
}
