/*
 * Connects the two buttons to the view model and keeps the tip and the look of the confirm button
 * current. The state is read anew every second, so the countdown moves and the end of a wait shows
 * without any event from the model.
 */
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import type { EditBox, Label } from '../../engine/ui';
import { setAvailable } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { ReNameViewModel } from './renameModel';

/** A new name for the player, or how long that has to wait. */
@BindViewModel(ReNameViewModel)
export class ReNameView extends ViewBase<ReNameViewModel> {
  nickNameEditBox!: EditBox;
  tip!: Label;
  btnSure!: Node;
  btnRandom!: Node;

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    this.own(this.btnSure.on('click', () => this.rename()));
    this.own(this.btnRandom.on('click', () => this.suggest()));
    // Drawn at once, or the tip would stay empty until the first tick of the timer.
    this.refreshRenameState();
    this.schedule(() => this.refreshRenameState(), 1);
  }

  private rename(): void {
    // Only a refusal is redrawn here; after a request the next tick shows the waiting state.
    if (!this.viewModel.requestRename(this.nickNameEditBox.text)) this.refreshRenameState();
  }

  private suggest(): void {
    const name = this.viewModel.getRandomName();
    // Without a fitting name the text typed so far stays.
    if (name) this.nickNameEditBox.text = name;
  }

  /** The button answers a click in both states. */
  private refreshRenameState(): void {
    const { tipText, canRename, isWaiting } = this.viewModel;
    this.tip.text = tipText;
    setAvailable(this.btnSure, canRename && !isWaiting);
  }
}
