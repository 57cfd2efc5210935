/**
 * What the framework's state asks of services that live above it. `ToastService` and `SdkService` extend
 * these classes, and a lookup by the base finds them, so that nothing down here imports a screen.
 */
export abstract class ToastPort {
  abstract showToast(toast: { message: string }): void;
}

export abstract class ErrorReportPort {
  abstract reportCaughtError(tag: string, message: string, stack?: string): void;
}
