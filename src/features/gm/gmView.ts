/*
 * Ties the nodes of the GM panel to its view model: a click sends the text of both edit boxes, and
 * state changes come back as button title and answer. Closing goes through the `close` given by
 * the opener, which keeps its own record of the panel.
 */
import { escapeMarkup } from '../../base/escapeMarkup';
import { messageOf } from '../../base/messageOf';
import { BindViewModel } from '../../core/models';
import { isValid, type Node } from '../../engine';
import type { EditBox } from '../../engine/ui';
import { setText, showScrollText } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { GmUIViewModel } from './gmViewModel';
import type { GmPanelOptions } from './state/gmModel';

export interface GmPanelParams extends GmPanelOptions {
  /** Resolves true when the panel is gone. */
  readonly close: () => Promise<boolean>;
}

/** Lets developers bring about whatever the game server offers them. */
@BindViewModel(GmUIViewModel)
export class GmUIView extends ViewBase<GmUIViewModel, GmPanelParams> {
  command!: EditBox;
  argumentLines!: EditBox;
  send!: Node;
  closeButton!: Node;
  response!: Node;

  protected override onCreate(): void {
    const { viewModel, param } = this;
    if (!param.isDevelop?.()) throw new Error('GM panel requires the development environment');
    viewModel.initialize(param);
    this.send.on('click', () => void viewModel.submit(this.command.text, this.argumentLines.text));
    this.closeButton.on('click', () => void this.closePanel());
    // The state also changes when just `busy` does, so an unchanged answer is not drawn again.
    // Null lets the first one through, even an empty text.
    let shown: string | null = null;
    this.follow(viewModel.state, ({ submitTitle, response }) => {
      setText(this.send, submitTitle);
      if (response === shown) return;
      shown = response;
      // Escaped so that an answer such as `clock <hours>` keeps its angle brackets.
      showScrollText(this.response, escapeMarkup(response));
    });
  }

  private async closePanel(): Promise<void> {
    try {
      await this.param.close();
    } catch (error) {
      // The node may be gone by the time closing fails.
      if (isValid(this.node)) this.viewModel.showToast(messageOf(error));
    }
  }
}
