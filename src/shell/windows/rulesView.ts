import { BindViewModel } from '../../core/models';
import { outlined } from '../../core/text/markup';
import type { Node } from '../../engine';
import type { ScrollView } from '../../engine/ui';
import { setText } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import type { PageLayout } from '../../ui/widgets/pageLayout';

/** The rules of a feature, as the table of rules has them. */
export interface RulesContent {
  readonly title: string;
  /** Marked-up text. */
  readonly content: string;
}

export interface RulesParams extends RulesContent {
  readonly close: () => void;
}

const HIGHEST = 856;
const MARGINS = 120;
/** What title and close button take of the panel. */
const FRAME = 130;
const END = 24;

/** Explains a feature in a long text. */
@BindViewModel(PresentedViewModel)
export class RulesView extends ViewBase<PresentedViewModel, RulesParams> {
  layout!: PageLayout;
  panel!: Node;
  title!: Node;
  body!: Node;
  scroll!: ScrollView;
  /** Over the last lines, as long as there are more below. */
  fade!: Node;

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    this.layout.onFit = () => this.fit();
    this.own(this.body.on('size-changed', () => this.fit()));
    this.own(this.scroll.node.on('scrolling', () => this.showEnd()));
  }

  protected override onShow(): void {
    const { title, content } = this.param;
    setText(this.title, title);
    setText(this.body, outlined(content));
    this.fit();
    this.scroll.scrollToTop();
  }

  override onMaskClick(): boolean {
    this.param.close();
    return true;
  }

  private fit(): void {
    const { viewport } = this.layout;
    if (!viewport) return;
    this.panel.height = Math.min(HIGHEST, viewport.virtualHeight - MARGINS);
    const { node, content } = this.scroll;
    node.height = Math.max(80, this.panel.height - FRAME);
    content!.height = Math.max(node.height, this.body.height + END);
    this.showEnd();
  }

  private showEnd(): void {
    const { maxOffset, offset } = this.scroll;
    this.fade.active = maxOffset.y - offset.y > 1;
  }
}
