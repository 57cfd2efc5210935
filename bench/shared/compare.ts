import { drawn } from './drawing';
import { median, type Result } from './figures';

const TURNS = 40;
const FRAMES = 40;
/** The first turns still translate the script. */
const FIRST_TURNS = 5;
/** What follows on the other's turn still pays for the change. */
const FIRST_FRAMES = 4;

/** Milliseconds of a frame. */
async function turn(frame: () => void): Promise<number> {
  const times: number[] = [];
  for (let i = 0; i < FRAMES; i++) {
    const before = performance.now();
    frame();
    if (i >= FIRST_FRAMES) times.push(performance.now() - before);
    await drawn();
  }
  return median(times);
}

/**
 * How much longer our frames take than those of a yardstick. They take turns, and each turn counts against the one
 * right after it: the machine is never equally fast for long.
 */
export async function compare(
  name: string,
  limit: number,
  ours: () => void,
  theirs: () => void,
  beforeTheirs = () => {},
): Promise<Result> {
  const pairs: { own: number; other: number }[] = [];
  for (let i = 0; i < TURNS; i++) {
    const own = await turn(ours);
    beforeTheirs();
    const other = await turn(theirs);
    if (i >= FIRST_TURNS) pairs.push({ own, other });
  }
  const microseconds = (values: readonly number[]) => `${(median(values) * 1000).toFixed(0)} µs`;
  return {
    name,
    value: median(pairs.map(({ own, other }) => own / other)),
    limit,
    unit: 'times',
    note: `${microseconds(pairs.map(({ own }) => own))} against ${microseconds(pairs.map(({ other }) => other))}`,
  };
}
