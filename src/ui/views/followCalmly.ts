import type { Undo } from '../../base/undo';
import type { Observable } from '../../core/observable';
import type { ViewBase } from './viewBase';

/** Most answers of the server are there before that. */
const PATIENCE = 0.3;

/**
 * Draws states as `follow` does, but those of work under way only when it takes longer: buttons would otherwise
 * turn grey and back at every tap.
 */
export function followCalmly<S>(
  view: ViewBase,
  state: Observable<S>,
  isBusy: (state: S) => boolean,
  render: (state: S) => void,
): void {
  let stopWaiting: Undo = () => {};
  view.follow(state, (value) => {
    stopWaiting();
    if (isBusy(value)) stopWaiting = view.scheduleOnce(() => render(state.value), PATIENCE);
    else render(value);
  });
}
