/*
 * Fills a popup with one notice and closes it on the confirm button. The click is bound on
 * creation; the texts are set on each show, since the parameters hold them.
 */
import { BindViewModel } from '../core/models';
import { outlined } from '../core/text/markup';
import { text } from '../core/text/text';
import type { Node } from '../engine';
import { type Label, Layout, type RichText, type ScrollView } from '../engine/ui';
import { ViewBase } from '../ui/views/viewBase';
import { PresentedViewModel } from '../ui/views/windowPresenter';

interface Notice {
  readonly title?: string;
  /** May hold markup. */
  readonly content?: string;
}

/** The notice as one piece or in its parts. */
export interface AnnouncementParams extends Notice {
  readonly notice?: Notice;
}

/** One notice, which scrolls when it is long. */
@BindViewModel(PresentedViewModel)
export class AnnouncementView extends ViewBase<PresentedViewModel, AnnouncementParams> {
  title!: Label;
  richtxt!: RichText;
  scroll!: ScrollView;
  confirm!: Node;

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    this.own(this.confirm.on('click', () => void this.close()));
  }

  protected override onShow(): void {
    const { notice, title, content } = this.param;
    // The nested notice wins field by field: one with content alone still takes its title from
    // `title`, then from the common text. An empty string counts as given.
    this.title.text = notice?.title ?? title ?? text('common_announcement');
    this.richtxt.text = outlined(notice?.content ?? content ?? '');
    // Laid out before the scrolling, so that the height is that of the new text.
    this.scroll.content!.getComponent(Layout)!.layoutNow();
    this.scroll.scrollToTop();
  }
}
