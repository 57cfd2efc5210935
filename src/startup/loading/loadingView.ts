/*
 * Shows the state of LoadingViewModel on a bar, a label and a retry button, and sets the start
 * going once these are connected. A click on the button goes back to the view model as a retry.
 */
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import type { Label, ProgressBar } from '../../engine/ui';
import { ViewBase } from '../../ui/views/viewBase';
import { LoadingViewModel } from './loadingViewModel';

/** The first screen of every start. */
@BindViewModel(LoadingViewModel)
export class LoadingView extends ViewBase<LoadingViewModel> {
  progressBar!: ProgressBar;
  progressLabel!: Label;
  retryNode!: Node;

  protected override onCreate(): void {
    const { viewModel } = this;
    this.follow(viewModel.progress, (progress) => {
      this.progressBar.progress = progress;
    });
    // The tip takes the label while retry is offered. A change of tipText alone does not redraw
    // it.
    const showWords = () => {
      const { progressText, tipText, retryVisible } = viewModel;
      this.progressLabel.text = (retryVisible.value ? tipText : progressText).value;
    };
    this.follow(viewModel.progressText, showWords);
    this.follow(viewModel.retryVisible, (visible) => {
      this.retryNode.active = visible;
      showWords();
    });
    this.own(this.retryNode.on('click', () => viewModel.retry()));
    void viewModel.startLoading();
  }
}
