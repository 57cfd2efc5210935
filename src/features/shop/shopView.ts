/*
 * Connects the view model of the shop with the shelves, the notice and the windows. Clicks go to
 * the view model, and each new state comes back through render and the window presenter. When the
 * page appears or the player returns to it, the view asks for a reload. The view itself remembers
 * only which cards it has drawn and which focus request it has served.
 */
import { createApplicationLogger } from '../../core/logger';
import { BindViewModel } from '../../core/models';
import { text } from '../../core/text/text';
import type { Node } from '../../engine';
import { openEquipmentManagement } from '../../shell/appRouter';
import { type Confirmation, confirmationWindow } from '../../shell/windows/confirmation';
import { setText } from '../../ui/kit';
import { PageView } from '../../ui/views/pageView';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { WindowPresenter } from '../../ui/views/windowPresenter';
import type { PageParams } from '../../ui/widgets/tabPage';
import type { ShopChestParameters } from './shopChestView';
import type { ShopCard, ShopPageState, ShopPanel } from './shopPageState';
import type { ShopShelves } from './shopShelves';
import { ShopViewModel } from './shopViewModel';
import { createShopDataSource } from './state/shopDataSource';

export interface ShopPageParams extends PageParams {
  readonly views: ViewService;
}

const logger = createApplicationLogger('ShopView');

/** Chests, gold and resources, for diamonds, for an advertisement or for nothing. */
@BindViewModel(ShopViewModel)
export class ShopView extends PageView<ShopViewModel, ShopPageParams, ShopPageState> {
  shelves!: ShopShelves;
  notice!: Node;
  hint!: Node;
  retry!: Node;
  private drawn: readonly ShopCard[] | null = null;
  /**
   * The view model counts its requests from 1, so 0 stands for none served yet.
   */
  private servedFocus = 0;

  protected override onCreate(): void {
    super.onCreate();
    const { viewModel } = this;
    this.shelves.actions = {
      detail: (id) => viewModel.detail(id),
      purchase: (id) => viewModel.requestPurchase(id),
    };
    this.retry.on('click', () => viewModel.reload());
    viewModel.initialize({ source: createShopDataSource() });
    this.createWindows().attend(this, viewModel.state);
    this.followState();
  }

  override setPageVisible(visible: boolean): void {
    // Read before the super call, so that only a change from hidden to visible reloads and not a
    // repeated call.
    const appears = visible && !this.node.active;
    super.setPageVisible(visible);
    if (appears) this.viewModel.reload();
  }

  /** The player has come back to the game. */
  refreshIfVisible(): void {
    if (this.node.active) this.viewModel.reload();
  }

  private createWindows(): WindowPresenter<ShopPageState> {
    const { viewModel } = this;
    const leave = (target: 'equipment' | undefined) => {
      if (target !== 'equipment') return;
      openEquipmentManagement(this.param.views).catch((error) =>
        logger.error('Open equipment failed', error),
      );
    };
    const windows = new WindowPresenter<ShopPageState>(this.param.views, 'ShopView', [
      {
        view: ViewKeys.ShopChestUI,
        subject: ({ chest }) => chest !== null,
        // Has to stay a function: `windows` has no value yet while its own constructor arguments
        // are evaluated.
        param: (): ShopChestParameters => ({
          state: windows.state,
          ...windows.actions(viewModel, 'action', 'closeChest'),
        }),
      },
      confirmationWindow(
        ({ panel }) => panel && confirmationOf(panel),
        (sequence, sure) => leave(viewModel.answer(sequence, sure)),
      ),
    ]);
    return windows;
  }

  protected override render({ cards, hint, retry, focus }: ShopPageState): void {
    this.notice.active = hint !== '' || retry;
    // A retry without a hint still needs words, hence the fallback.
    setText(this.hint, hint || text('shop_refresh_failed'));
    this.retry.active = retry;
    // Compared by identity: the same list leaves the shelves untouched, so changed cards must come
    // in a new array.
    if (cards !== this.drawn) {
      this.drawn = cards;
      this.shelves.render(cards);
    }
    // Comes after the shelves have rendered, because they find a product only by its latest place.
    // A request they cannot serve stays open and is tried again with the next state.
    if (focus && focus.sequence !== this.servedFocus && this.shelves.focus(focus.productId))
      this.servedFocus = focus.sequence;
  }
}

/** The first thing that can be done stands left, the last one right. */
function confirmationOf({ sequence, title, description, actions }: ShopPanel): Confirmation | null {
  // The view model picks its answer from the same filtered list, so both must filter alike. An
  // idle capacity question gives "equipment" left and "expand" right; without an expansion one
  // action remains, and the cancel button is hidden.
  const possible = actions.filter(({ enabled }) => enabled);
  if (possible.length === 0) return null;
  return {
    sequence,
    title,
    message: description,
    showCancel: possible.length > 1,
    cancelLabel: possible[0]!.label,
    sureLabel: possible.at(-1)!.label,
  };
}
