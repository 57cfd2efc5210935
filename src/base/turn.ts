/** Resolves once everything that waits for a settled promise has gone on. */
export const turn = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
