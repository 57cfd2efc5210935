/*
 * Shows one page of an activity window, with two lists of which the page's tab picks one. The page
 * follows the window's shared state and fills its list at each change that followCalmly passes on.
 * On the rewards page the first showing with a known target also scrolls to the card that can be
 * claimed. A hidden page puts that scroll off until it is made visible.
 */
import { BindViewModel } from '../../core/models';
import type { Observable } from '../../core/observable';
import type { ActivityAction } from '../../player/activityInventory';
import { type ListNode, listOf, showList } from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import type { PageParams } from '../../ui/widgets/tabPage';
import {
  type ActivityCardRow,
  type ActivityTab,
  type ActivityTaskRow,
  type ActivityWindowState,
  isWaiting,
} from './activityWindowState';

export interface ActivityListParams extends PageParams {
  readonly state: Observable<ActivityWindowState | null>;
  readonly tab: ActivityTab;
  readonly execute: (action: ActivityAction, id: number) => void;
}

/** One tab of an activity window: its rewards, or tasks of one kind. */
@BindViewModel(PresentedViewModel)
export class ActivityListView extends ViewBase<PresentedViewModel, ActivityListParams> {
  cards!: ListNode<ActivityCardRow>;
  tasks!: ListNode<ActivityTaskRow>;
  /** The list has gone to what can be claimed, which it does only once. */
  private focused = false;

  protected override onCreate(): void {
    const { state, tab, initiallyVisible } = this.param;
    this.node.active = initiallyVisible !== false;
    // Chosen once, because the tab of a page is fixed by its parameters.
    this.cards.active = tab === 'rewards';
    this.tasks.active = tab !== 'rewards';
    followCalmly(this, state, isWaiting, (value) => value && this.render(value));
  }

  setPageVisible(visible: boolean): void {
    this.node.active = visible;
    const { value } = this.param.state;
    // Rendering again on showing gives the postponed scroll its chance, as render skips it while
    // the node is inactive.
    if (visible && value) this.render(value);
  }

  private render(state: ActivityWindowState): void {
    const { tab } = this.param;
    if (tab !== 'rewards') {
      showList(this.tasks, state[tab]);
      return;
    }
    // The rows must be in the list before it can scroll to one of them.
    showList(this.cards, state.cards);
    const place = state.cards.findIndex(({ id }) => id === state.focusRewardId);
    // place is -1 while focusRewardId is null. Returning before focused is set lets a later render
    // try again.
    if (this.focused || place < 0 || !this.node.activeInHierarchy) return;
    this.focused = true;
    listOf(this.cards).scrollToIndex(place, 'top');
  }
}
