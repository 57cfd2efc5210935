/*
 * Lays out the loading screen over the login picture: a lamp light on the background, a progress
 * block with the bar and a line of words, and a retry button. Bar, label and button are then
 * handed to LoadingView, which drives them from its view model.
 */
import { Node } from '../../engine';
import { frame } from '../../engine/assets';
import { type Label, ProgressBar } from '../../engine/ui';
import { button, colors, label, loadingBar, pin, textOf } from '../../ui/kit';
import { lampLight } from '../../ui/widgets/loadingPlace';
import { startupPage } from '../startupArtwork';
import { LoadingView } from './loadingView';

export default function buildLoadingView(): Node {
  const root = startupPage('LoadingView', frame('resources', 'places/login'));
  root.child('BG')!.addChild(lampLight());
  const progress = pin(root, new Node('Progress', { width: 606, height: 44 }), { centerX: 0, bottom: 138 });
  const bar = progress.addChild(loadingBar(606));
  // Starts empty, because the words come from the view model through LoadingView.
  const words = label('heading', '', { name: 'ProgressLabel', width: 600, height: 50, color: colors.text });
  progress.addChild(words).y = -60;
  const retry = button('primary', {
    name: 'Retry',
    text: { key: 'common_retry' },
    width: 300,
    height: 104,
    size: 38,
  });
  progress.addChild(retry).y = 132;
  root.addComponent(LoadingView, {
    progressBar: bar.getComponent(ProgressBar)!,
    progressLabel: textOf(words) as Label,
    retryNode: retry,
  });
  return root;
}
