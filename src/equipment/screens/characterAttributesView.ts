/*
 * Follows the window state and shows the popup while that state carries attribute details, hiding
 * it otherwise. A click on the mask does not hide the node itself: it calls closeAttributes, and
 * the node goes inactive once the details are gone from the state.
 */
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import { type ListNode, setText, showList } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import type { EquipmentWindowParameters } from './equipmentWindows';
import type { EquipmentAttributeDetails, NamedValue } from './pageState';

/** Every attribute of the hero. */
@BindViewModel(PresentedViewModel)
export class CharacterAttributesView extends ViewBase<PresentedViewModel, EquipmentWindowParameters> {
  title!: Node;
  lines!: ListNode<NamedValue>;
  /**
   * JSON of the title and lines last drawn. It is empty until the first drawing, and serialized
   * content is not, so the first render gets past the comparison.
   */
  private shown = '';

  protected override onCreate(): void {
    this.follow(this.param.state, (state) => {
      const details = state?.attributeDetails;
      this.node.active = !!details;
      if (details) this.render(details);
    });
  }

  override onMaskClick(): boolean {
    this.param.closeAttributes();
    return true;
  }

  /** A list that says the same stays where the player left it. */
  private render({ title, lines }: EquipmentAttributeDetails): void {
    const content = JSON.stringify([title, lines]);
    if (content === this.shown) return;
    setText(this.title, title);
    showList(this.lines, lines, this.shown === '');
    this.shown = content;
  }
}
