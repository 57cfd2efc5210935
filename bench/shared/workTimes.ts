import { drawn } from './drawing';

// Of the command that runs the benchmarks.
declare const startStopwatch: () => Promise<void>;
declare const readStopwatch: (mark: string) => Promise<number[]>;

const MARK = 'frame';

/** Milliseconds for which the script of each frame worked. */
export async function workTimes(frames: number, frame: () => void): Promise<number[]> {
  await startStopwatch();
  for (let i = 0; i < frames; i++) {
    performance.mark(MARK);
    frame();
    performance.mark(MARK);
    await drawn();
  }
  performance.clearMarks(MARK);
  const marks = await readStopwatch(MARK);
  if (marks.length !== frames * 2) throw new Error('The stopwatch missed some frames.');
  return Array.from({ length: frames }, (_, i) => marks[i * 2 + 1]! - marks[i * 2]!);
}
