/*
 * Fills the detail popup from its view model and fits the panel to the length of the description.
 * The opening parameter goes into the view model, whose state then drives name, description and
 * cell. A tap on the mask calls the close function of the same parameter, so whoever opened the
 * popup also ends it.
 */
import { clamp } from '../../base/clamp';
import { createApplicationLogger } from '../../core/logger';
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import type { ScrollView } from '../../engine/ui';
import { setText, textOf } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import type { PopupLayout } from '../../ui/widgets/popupLayout';
import { ItemCell } from './itemCell';
import type { ItemDetailParams } from './itemDetail';
import { ItemDetailViewModel } from './itemDetailViewModel';

/** Panel without the description. */
const HEAD = 206;
const DESCRIPTION = { least: 60, most: 200, room: 8 } as const;

const logger = createApplicationLogger('ItemDetailView');

/** Explains one resource or item; a tap beside it closes it. */
@BindViewModel(ItemDetailViewModel)
export class ItemDetailView extends ViewBase<ItemDetailViewModel, ItemDetailParams> {
  layout!: PopupLayout;
  panel!: Node;
  nameLabel!: Node;
  iconCell!: Node;
  descriptionLabel!: Node;
  descriptionScroll!: ScrollView;
  private closing = false;

  override get MaskOpacity(): number {
    return 0.5;
  }

  protected override onCreate(): void {
    // Filled before it is followed, so the blank start value is not drawn.
    this.viewModel.initialize(this.param.item);
    this.follow(this.viewModel.state, (item) => {
      setText(this.nameLabel, item.name ?? '');
      this.showDescription(item.desc);
      // An empty countText hides the count, since the cell takes the item's own only when none is
      // given.
      const look = { showBackground: false, showLevel: false, countText: '', hideWhileLoading: true };
      void this.iconCell.getComponent(ItemCell)!.render(item, look);
    });
  }

  override onMaskClick(): boolean {
    void this.dismiss();
    return true;
  }

  private showDescription(desc: string): void {
    setText(this.descriptionLabel, desc);
    // A text 300 high gives a full height of 308, a scroller of 200 and a panel of 406, with
    // content of 308 to scroll; a text of 30 gives 38, 60, 266 and content of 60.
    const full = textOf(this.descriptionLabel)!.node.height + DESCRIPTION.room;
    const height = clamp(full, DESCRIPTION.least, DESCRIPTION.most);
    const { panel, descriptionScroll: scroll, layout } = this;
    panel.height = HEAD + height;
    scroll.node.set({ active: desc !== '', height });
    scroll.content!.set({ height: Math.max(full, height), y: height / 2 });
    scroll.scrollToTop();
    layout.extentHeight = panel.height + DESCRIPTION.most;
    layout.fit();
  }

  /** A popup that did not close can be tapped again. */
  private async dismiss(): Promise<void> {
    // A second tap during the close must not ask again.
    if (this.closing) return;
    this.closing = true;
    this.closing = await this.param.close().catch((error) => {
      logger.error('Popup did not close.', error);
      return false;
    });
  }
}
