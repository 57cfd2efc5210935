/** Resolves once all that waited for settled promises has gone on. */
export const settle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
