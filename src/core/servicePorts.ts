import { Context } from './serviceContainer';

/**
 * What the framework's state asks of services that live above it. `ToastService` and `SdkService` extend
 * these classes, and a lookup by the base finds them, so that nothing down here imports a screen.
 */
export abstract class ToastPort {
  abstract showToast(toast: { message: string }): void;
}

/** Tells the player something in passing, when there is a screen to show it on. */
export function showToast(message: string): void {
  Context.getService(ToastPort)?.showToast({ message });
}

export abstract class ErrorReportPort {
  abstract reportCaughtError(tag: string, message: string, stack?: string): void;
}

/** A screen's key in `ViewKeys`. */
interface ScreenKey {
  readonly path: string;
  readonly bundle: string;
}

/** How view models open and close screens. */
export abstract class ScreensPort {
  /** Null when something else overtook the opening. */
  abstract openUI(key: ScreenKey, param?: object): Promise<object | null>;
  /** False when there was nothing to close. */
  abstract closeUI(key: ScreenKey): Promise<boolean>;
  /** Never fails. */
  abstract preloadUI(keys: readonly ScreenKey[], concurrency?: number): Promise<void>;
}

/** The notice of the day, for whoever shows it after the start. */
export abstract class NoticePort {
  abstract getStartupAnnouncement(): { title: string; content: string };
}
