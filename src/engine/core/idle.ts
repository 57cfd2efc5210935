import type { Undo } from '../../base/undo';
import { guard } from './guard';

/** For so many milliseconds at a time, so that a touch never waits for it. */
const MOMENT = 4;

/** A device that is never idle gets on with it all the same, slowly. */
const PATIENCE = 1000;

/** Calls back once, when the page has drawn its frame and has time left, unless taken back. */
export function whenIdle(work: () => void): Undo {
  if (typeof requestIdleCallback === 'function') {
    const request = requestIdleCallback(work, { timeout: PATIENCE });
    return () => cancelIdleCallback(request);
  }
  const request = setTimeout(work, 50);
  return () => clearTimeout(request);
}

/** Takes the steps of some work in idle moments until it is done or taken back; `after` hears of each moment. */
export function workAside(steps: Iterator<unknown>, after: (done: boolean) => void): Undo {
  let cancel: Undo = () => {};
  const work = () => {
    const end = performance.now() + MOMENT;
    let done = false;
    // Steps that fail have ended, as the next moment finds out.
    guard(() => {
      while (!done && performance.now() < end) done = steps.next().done === true;
    });
    if (!done) cancel = whenIdle(work);
    after(done);
  };
  cancel = whenIdle(work);
  return () => cancel();
}
