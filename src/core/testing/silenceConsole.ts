import { vi } from 'vitest';

/** For tests that bring failures about on purpose. Lasts until all mocks are restored. */
export function silenceConsole(): void {
  for (const level of ['debug', 'info', 'log', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockReturnValue();
}
