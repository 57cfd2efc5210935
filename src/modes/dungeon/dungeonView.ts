/*
 * Shows the view model's state on the nodes built beforehand and passes clicks back to it. Cards,
 * types and card states are matched by index, so their three orders have to agree. State flows in
 * through two followers, one for cards and reward popup, one for the notice. While the page is
 * hidden the cards are not redrawn, so they are caught up when it is shown again. Sizes and places
 * come from the page layout, which calls back whenever it fits the page.
 */
import { BindViewModel } from '../../core/models';
import { outlined } from '../../core/text/markup';
import { isValid, type Node } from '../../engine';
import { ItemCell } from '../../shell/items/itemCell';
import type { RewardPopupPresenter } from '../../shell/windows/rewardPopup';
import { setAvailable, setText } from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import { ViewBase } from '../../ui/views/viewBase';
import type { MenuViewport } from '../../ui/widgets/menuLayout';
import { PageLayout } from '../../ui/widgets/pageLayout';
import type { DungeonPageParams } from './dungeonModel';
import { type DungeonCardState, type DungeonUIViewState, DungeonViewModel } from './dungeonViewModel';
import { DUNGEON_TYPES, type DungeonType } from './state/dungeonContracts';

/**
 * Leaving out initiallyVisible means visible; only an explicit false starts the page hidden.
 */
export interface DungeonUIParams extends DungeonPageParams {
  readonly rewards: RewardPopupPresenter;
  readonly initiallyVisible?: boolean;
}

/** The parts of a card that change. */
export interface DungeonCard {
  readonly node: Node;
  readonly reward: Node;
  readonly title: Node;
  readonly description: Node;
  readonly difficulty: Node;
  readonly attempts: Node;
  readonly previous: Node;
  readonly next: Node;
  readonly challenge: Node;
  /** In the place of `challenge` when only an advertisement helps. */
  readonly advertisement: Node;
  readonly sweep: Node;
  readonly sweepTitle: Node;
  readonly costRow: Node;
  readonly costIcon: Node;
  readonly cost: Node;
  readonly costCount: Node;
  readonly status: Node;
  /** Seen on a card without any open difficulty. */
  readonly locks: readonly Node[];
}

/** Where the list begins and ends, counted from the page's edges, and what is in it. */
const LIST = { top: 150, bottom: 164 } as const;
/**
 * Distance of the title from the top of the list, before scaling.
 */
const TITLE_Y = 38;
/**
 * The place is an index in the joined list of cards and placeholders: with two cards, 2 is the
 * first placeholder.
 */
const NOTICE = { height: 92, withRetry: 200, place: 2 } as const;
/** Above the price. */
const SWEEP_TITLE_Y = 16;
/**
 * A pitch of 276 leaves 12 between cards 264 high. The smallest scale keeps cards readable when
 * the page shrinks further.
 */
const CARD = { pitch: 276, first: 204, smallest: 0.72 } as const;

/** A card for each dungeon: its difficulties, what they give, and the ways in. */
@BindViewModel(DungeonViewModel)
export class DungeonView extends ViewBase<DungeonViewModel, DungeonUIParams> {
  title!: Node;
  /** In the order of `DUNGEON_TYPES`. */
  cards!: readonly DungeonCard[];
  placeholders!: readonly Node[];
  scroll!: Node;
  content!: Node;
  hint!: Node;
  retry!: Node;
  /** Holds hint and retry, over the first card that is still to come. */
  notice!: Node;

  /**
   * Kept beside node.active so that setPageVisible can tell a real change from a repeated call.
   */
  private visible = true;
  /**
   * Sequence of the reward last passed to the popup; 0 stands for none.
   */
  private shownReward = 0;

  protected override onCreate(): void {
    const { node, param, viewModel } = this;
    this.visible = param.initiallyVisible !== false;
    node.active = this.visible;
    // The popup presenter comes from outside, but this view owns it from here on and disposes of
    // it at its own end.
    this.own(() => param.rewards.dispose());
    for (const [i, type] of DUNGEON_TYPES.entries()) this.wire(this.cards[i]!, type);
    this.own(this.retry.on('click', () => viewModel.retry()));
    viewModel.initialize(param);
    this.follow(viewModel.state, (state) => {
      // Runs on hidden pages too, so the sequence is kept up to date there.
      this.showReward(state.reward);
      if (this.visible) this.render(state);
    });
    // A hint counts as loading as long as no retry button comes with it.
    const isLoading = ({ hint, retry }: DungeonUIViewState) => hint !== '' && !retry;
    followCalmly(this, viewModel.state, isLoading, (state) => this.renderNotice(state));
    const page = node.getComponent(PageLayout)!;
    page.onFit = (viewport) => this.fit(viewport);
    page.fit();
  }

  /**
   * Safe to call repeatedly or after the node is gone: both cases return at once. On showing, the
   * view model is told first and the cards are then drawn from its current state, because changes
   * during the hidden time skipped them.
   */
  setPageVisible(visible: boolean): void {
    if (!isValid(this.node) || visible === this.visible) return;
    this.visible = visible;
    this.node.active = visible;
    if (visible) {
      this.viewModel.show();
      this.render(this.viewModel.state.value);
    } else this.viewModel.hide();
  }

  private wire(card: DungeonCard, type: DungeonType): void {
    const { viewModel } = this;
    this.own(card.previous.on('click', () => viewModel.select(type, -1)));
    this.own(card.next.on('click', () => viewModel.select(type, 1)));
    // Both buttons make the same call, so what a start means for this type is decided behind the
    // view model.
    for (const way of [card.challenge, card.advertisement])
      this.own(way.on('click', () => void viewModel.start(type)));
    this.own(card.sweep.on('click', () => void viewModel.sweep(type)));
  }

  /**
   * Acts once per sequence, although the state may change many times while a reward stays in it.
   * Example: sequence 3 arrives and is shown, further states with 3 are skipped, and a null reward
   * counts as 0 and passes null to the presenter. A reward that arrives while the page is hidden
   * is marked as handled without being shown.
   */
  private showReward(reward: DungeonUIViewState['reward']): void {
    const sequence = reward?.sequence ?? 0;
    if (sequence === this.shownReward) return;
    this.shownReward = sequence;
    const onClose = () => {
      // The popup may close after this view's node is gone.
      if (isValid(this.node)) this.viewModel.closeReward();
    };
    this.param.rewards.show(reward && this.visible ? { ...reward.request, onClose } : null);
  }

  private renderNotice({ hint, retry }: DungeonUIViewState): void {
    setText(this.hint, hint);
    this.retry.active = retry;
    this.notice.set({ active: hint !== '', height: retry ? NOTICE.withRetry : NOTICE.height });
  }

  private render({ cards }: DungeonUIViewState): void {
    // The view model makes one state per dungeon type, so there must be at least as many cards as
    // types.
    for (const [i, state] of cards.entries()) this.renderCard(this.cards[i]!, state);
  }

  private renderCard(card: DungeonCard, state: DungeonCardState): void {
    const { fullyLocked, advertisement, costItem } = state;
    card.node.active = state.visible;
    const { type } = state;
    void card.reward.getComponent(ItemCell)!.render(state.rewardItem, {
      showLevel: false,
      countText: fullyLocked ? '' : state.reward,
      onClick: () => this.viewModel.preview(type),
    });
    setText(card.title, state.title);
    setText(card.difficulty, state.difficulty);
    setText(card.description, state.description);
    card.description.active = !fullyLocked;
    setText(card.attempts, outlined(state.attempts));
    setText(card.status, outlined(state.status, 3));
    // The locks and the status go together; the description gives way to them.
    for (const lock of [...card.locks, card.status]) lock.active = fullyLocked;
    card.costRow.active = !fullyLocked;
    // Without the price below it, the title moves to the middle of the button.
    card.sweepTitle.y = fullyLocked ? 0 : SWEEP_TITLE_Y;
    card.costIcon.active = costItem !== null;
    card.costCount.active = costItem !== null;
    if (costItem) {
      const look = { showLevel: false, showBackground: false, countText: '' };
      void card.costIcon.getComponent(ItemCell)!.render(costItem, look);
      setText(card.costCount, `×${costItem.count}`);
    }
    // A single item is split over icon, name and count. Otherwise this label carries the whole
    // joined price, which may be empty.
    setText(card.cost, costItem ? `${costItem.name}：` : state.cost);
    card.challenge.active = !advertisement;
    card.advertisement.active = advertisement;
    // Only the button in sight gets the title and the availability; the other keeps its old ones
    // until it is chosen again.
    const way = advertisement ? card.advertisement : card.challenge;
    setText(way, state.actionTitle);
    setAvailable(way, state.challenge);
    setAvailable(card.sweep, state.sweep);
    setAvailable(card.previous, state.previous);
    setAvailable(card.next, state.next);
  }

  private fit({ virtualHeight, contentScale }: MenuViewport): void {
    const { scroll, content } = this;
    // Measured from the page's middle, upwards. With a height of 1602 and scale 1 the top is 801 -
    // 150 = 651, the list is 1288 high, and its centre lies at 651 - 644 = 7.
    const top = virtualHeight / 2 - LIST.top * contentScale;
    const height = virtualHeight - (LIST.top + LIST.bottom) * contentScale;
    scroll.set({ height, y: top - height / 2 });
    // The margins of the list follow the page's scale freely, but its cards stop shrinking at
    // 0.72.
    const scale = Math.max(CARD.smallest, contentScale);
    const nodes = [...this.cards.map(({ node }) => node), ...this.placeholders];
    // Half a pitch is left below the centre of the last card. Five cards at scale 1 need 204 + 276
    // × 4.5 = 1446, more than 1288, so the list scrolls; a short list still fills the view.
    content.height = Math.max(height, scale * (CARD.first + CARD.pitch * (nodes.length - 0.5)));
    this.title.set({ scale, y: -scale * TITLE_Y });
    for (const [i, node] of nodes.entries()) node.set({ scale, y: -scale * (CARD.first + CARD.pitch * i) });
    // The same formula as for the cards, counted from the top of the list in page coordinates, so
    // the notice covers its card while the list is unscrolled.
    this.notice.y = top - scale * (CARD.first + CARD.pitch * NOTICE.place);
  }
}
