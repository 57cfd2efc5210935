/**
 * Runs something that others have put in. Its failure goes to the global error handler and stops neither the
 * frame nor what comes after it.
 */
export function guard(run: () => void): void {
  try {
    run();
  } catch (error) {
    if (typeof reportError === 'function') reportError(error);
    else console.error(error);
  }
}
