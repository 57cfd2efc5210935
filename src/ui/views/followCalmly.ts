import type { Undo } from '../../base/undo';
import type { Observable } from '../../core/observable';
import type { ViewBase } from './viewBase';
import { PresentedViewModel } from './windowPresenter';

/** Most answers of the server are there before that. */
const PATIENCE = 0.3;

/**
 * Draws states as `follow` does, but those of work under way only when it takes longer: buttons would otherwise
 * turn grey and back at every tap. A window that a page presents opens with what the page knows, whatever is under way.
 */
export function followCalmly<S>(
  view: ViewBase,
  state: Observable<S>,
  isBusy: (state: S) => boolean,
  render: (state: S) => void,
): void {
  let stopWaiting: Undo | null = null;
  /** What is in sight says already that work is under way. */
  let shownBusy = view.viewModel instanceof PresentedViewModel;
  view.follow(state, (value) => {
    if (isBusy(value) && !shownBusy) {
      stopWaiting ??= view.scheduleOnce(() => {
        stopWaiting = null;
        shownBusy = true;
        render(state.value);
      }, PATIENCE);
      return;
    }
    stopWaiting?.();
    stopWaiting = null;
    shownBusy = isBusy(value);
    render(value);
  });
}
