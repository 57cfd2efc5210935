/*
 * Fills the common dialog with the params it was opened with, fits its height to the message and
 * passes on which button was tapped. Each showing sets the texts anew, then fits and scrolls up; a
 * message label that changes its size later causes another fit. An answer runs the callback and
 * then the closing, either the one in the params or the view's own.
 */
import { clamp } from '../../base/clamp';
import { BindViewModel } from '../../core/models';
import { outlined } from '../../core/text/markup';
import { text } from '../../core/text/text';
import type { Node } from '../../engine';
import type { ScrollView } from '../../engine/ui';
import { setText } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import type { PopupLayout } from '../../ui/widgets/popupLayout';
import type { CommonTipParams } from './confirmation';

const MESSAGE = { least: 152, most: 560, margins: 40 } as const;
/** Panel without the message. */
const FRAME = 228;

/** Asks for a decision, or tells something that has to be read. Opened again, it asks the new question. */
@BindViewModel(PresentedViewModel)
export class CommonTipView extends ViewBase<PresentedViewModel, CommonTipParams> {
  layout!: PopupLayout;
  panel!: Node;
  title!: Node;
  tip!: Node;
  scroll!: ScrollView;
  cancelButton!: Node;
  sureButton!: Node;

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    this.own(this.cancelButton.on('click', () => this.answer('cancel')));
    this.own(this.sureButton.on('click', () => this.answer('sure')));
    this.own(this.tip.on('size-changed', () => this.fit()));
  }

  protected override onShow(): void {
    const { title, tip = '', showCancel = true, cancelLabel, sureLabel } = this.param;
    setText(this.title, title ?? text('common_tip'));
    setText(this.tip, outlined(tip));
    setText(this.cancelButton, cancelLabel ?? text('common_cancel'));
    setText(this.sureButton, sureLabel ?? text('common_confirm'));
    this.cancelButton.active = showCancel;
    // 138 mirrors the -138 of the cancel button in the prefab: 276 between the centres of two
    // buttons 260 wide leaves a gap of 16. Alone, the button goes to the middle.
    this.sureButton.x = showCancel ? 138 : 0;
    this.fit();
    this.scroll.scrollToTop();
  }

  /** The answer first: whoever asked may want to open something else. */
  private answer(result: 'sure' | 'cancel'): void {
    // Both are taken before the callback runs, so the closing is that of the answered question
    // even if the callback brings new params.
    const { onResult, close } = this.param;
    onResult?.(result);
    void (close ?? (() => this.close()))();
  }

  /**
   * A message 60 high wants 100 and gets the least, 152: panel 380, scroll view 144. One 700 high
   * wants 740 and gets 560: panel 788, scroll view 552, and the content of 740 scrolls.
   */
  private fit(): void {
    const wanted = this.tip.height + MESSAGE.margins;
    const height = clamp(wanted, MESSAGE.least, MESSAGE.most);
    this.panel.height = FRAME + height;
    const { node, content } = this.scroll;
    node.height = height - 8;
    content!.height = Math.max(wanted, node.height);
    this.layout.extentHeight = this.panel.height;
    this.layout.fit();
  }
}
