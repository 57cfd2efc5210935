import type { Page } from 'playwright';

/** Something that a thread of the page did. Microseconds, on the clock and of the thread's own work. */
export interface TraceEvent {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  readonly ts: number;
  readonly tts: number;
  readonly dur?: number;
  readonly tdur?: number;
}

/** Writes down what the page does and marks; the function that it gives ends that and tells it. */
export async function trace(
  page: Page,
  categories = ['toplevel', 'blink.user_timing'],
): Promise<() => Promise<readonly TraceEvent[]>> {
  const browser = page.context().browser()!;
  await browser.startTracing(page, { categories });
  return async () => {
    const { traceEvents } = JSON.parse((await browser.stopTracing()).toString());
    return traceEvents as TraceEvent[];
  };
}
