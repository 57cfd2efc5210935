/*
 * Shows rewards as a grid in a window that grows with it, and closes on a tap on the mask or, for
 * a preview, after some seconds. The params go to the view model, and a state that comes back is
 * rendered whole: words, timer, then cells. Timer and taps end in the same dismiss, which lets one
 * closing run at a time. Sizes within the window follow the items, while the scale of the window
 * follows the height of the screen.
 */
import { createApplicationLogger } from '../../core/logger';
import { BindViewModel } from '../../core/models';
import { isValid, type Node, type Undo } from '../../engine';
import { ClipMask, type Label, type ScrollView } from '../../engine/ui';
import { showEach } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import type { MenuViewport } from '../../ui/widgets/menuLayout';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { ItemCell, itemCell } from '../items/itemCell';
import { type RewardPopupItem, type RewardPopupParams, rewardCountText } from './rewardPopup';
import { type RewardPopupState, RewardPopupViewModel } from './rewardPopupViewModel';

const COLUMNS = 5;
const PITCH = 108;
/**
 * Four rows of PITCH; a longer list scrolls.
 */
const MOST_HEIGHT = 432;
/** Of the window's upper edge, on which the title lies, and of the grid in it. */
export const TITLE_Y = 205;
const TOP = 110;
/** Between the grid and the window's end, without and with words there. */
const END = 46;
const HINT = { height: 70, end: 86 } as const;
const PANEL = { height: 850, margin: 240, smallest: 0.4 } as const;
const CLOSE_HINT_Y = 170;

const logger = createApplicationLogger('RewardPopupView');

/** A list of rewards over everything else; a tap beside it closes it. */
@BindViewModel(RewardPopupViewModel)
export class RewardPopupView extends ViewBase<RewardPopupViewModel, RewardPopupParams> {
  panel!: Node;
  /** Grows with the list. */
  ground!: Node;
  light!: Node;
  closeHint!: Node;
  title!: Node;
  titleLabel!: Label;
  obtainedTitle!: Node;
  subtitle!: Label;
  hint!: Label;
  scroll!: ScrollView;

  /**
   * Does nothing until a timer runs, so it can be called without a check.
   */
  private cancelDismissal: Undo = () => {};
  private dismissing = false;

  /** It often lies over another window. */
  override get MaskOpacity(): number {
    return 0.9;
  }

  protected override onCreate(): void {
    // Params first, so that the state already holds this opening's items when the following
    // begins.
    this.viewModel.initialize(this.param);
    this.follow(this.viewModel.state, (state) => this.render(state));
    this.node.addComponent(PageLayout, { onFit: (viewport) => this.fit(viewport) });
  }

  override onMaskClick(): boolean {
    this.dismiss();
    return true;
  }

  dismiss(): void {
    if (this.dismissing || !this.param.close) return;
    // Stays set after a closing that succeeded, so the timer and a tap cannot both close. A
    // refused or failed closing clears it, and the next tap tries again.
    this.dismissing = true;
    this.param
      .close()
      .catch((error) => {
        logger.error('Popup did not close.', error);
        return false;
      })
      .then((closed) => {
        if (!closed) this.dismissing = false;
      });
  }

  private render(state: RewardPopupState): void {
    if (!isValid(this.node)) return;
    const { title, subtitle, hint, items, showClose, autoCloseSeconds } = state;
    this.titleLabel.text = title;
    this.title.active = !showClose;
    this.obtainedTitle.active = showClose;
    this.subtitle.text = subtitle;
    this.hint.text = hint;
    // The state can come twice, at once and again with the items completed. Without this the first
    // timer would run on beside the second.
    this.cancelDismissal();
    this.cancelDismissal =
      autoCloseSeconds > 0 ? this.scheduleOnce(() => this.dismiss(), autoCloseSeconds) : () => {};
    // Last, as the layout depends on the hint's text set above.
    this.showItems(items);
  }

  /**
   * Seven items make 2 rows: grid 216 high, its centre at 110 - 108 = 2, ground 95 + 216 + 46 =
   * 357, or 397 with a hint below. An empty list still gets the height of one row, in which the
   * hint stands. 23 items make 5 rows, 540 high, of which 432 show, so clipping goes on and 108
   * can be scrolled.
   */
  private showItems(items: readonly RewardPopupItem[]): void {
    const rows = Math.ceil(items.length / COLUMNS);
    const height = Math.min(MOST_HEIGHT, Math.max(PITCH, PITCH * rows));
    const { scroll } = this;
    scroll.node.set({ height, x: 0, y: TOP - height / 2 });
    scroll.content!.height = Math.max(height, PITCH * rows);
    scroll.node.getComponent(ClipMask)!.enabled = PITCH * rows > height;
    // Words have the place of the cells, or stand below them.
    const hasHint = this.hint.text !== '';
    this.hint.node.y = items.length > 0 ? TOP - height - HINT.height / 2 : TOP - height / 2;
    this.ground.height = TITLE_Y - TOP + height + (hasHint && items.length > 0 ? HINT.end : END);
    const make = () => {
      const cell = itemCell(98, { glow: true, detailOnClick: true });
      // Whoever reads about a reward closes the popup himself.
      cell.on('click', () => this.cancelDismissal());
      return cell;
    };
    showEach(scroll.content!, items, make, (cell, item, at) => {
      const row = Math.floor(at / COLUMNS);
      // A last row that is not full is centred by itself: two cells stand at x -54 and 54, four
      // from -162 to 162.
      const columns = Math.min(COLUMNS, items.length - COLUMNS * row);
      cell.setPosition(PITCH * ((at % COLUMNS) - (columns - 1) / 2), -PITCH * (row + 0.5));
      const look = { showLevel: false, countText: rewardCountText(item, true) };
      void cell.getComponent(ItemCell)!.render(item, look);
    });
    scroll.scrollToTop();
  }

  /**
   * At a height of 1000 the panel is scaled by 760 / 850, about 0.89; from 1090 on it keeps its
   * full size, and it never goes below 0.4. The closing hint stays 170 above the lower edge.
   */
  private fit({ virtualHeight }: MenuViewport): void {
    this.light.height = virtualHeight;
    const share = (virtualHeight - PANEL.margin) / PANEL.height;
    this.panel.setScale(Math.min(1, Math.max(PANEL.smallest, share)));
    this.closeHint.y = CLOSE_HINT_Y - virtualHeight / 2;
  }
}
