import { settle } from '../../src/base/settle';
import { drawn } from './drawing';

// Of the command that runs the benchmarks.
declare const startStopwatch: () => Promise<void>;
declare const readStopwatch: (mark: string) => Promise<number[]>;

const MARK = 'frame';

/**
 * Milliseconds for which the page worked from each frame to the next, whatever it did between them: until `action` is
 * done, and for so many frames after it.
 */
export async function pageTimes(
  frame: () => void,
  action: Promise<unknown>,
  framesAfter: number,
): Promise<number[]> {
  await startStopwatch();
  let left = Number.POSITIVE_INFINITY;
  const end = () => {
    left = framesAfter;
  };
  void action.then(end, end);
  for (; left > 0; left--) {
    performance.mark(MARK);
    frame();
    await settle();
  }
  performance.mark(MARK);
  performance.clearMarks(MARK);
  const marks = await readStopwatch(MARK);
  return marks.slice(1).map((mark, i) => mark - marks[i]!);
}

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
