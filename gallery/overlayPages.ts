/*
 * Builds the overlays and loading screens as still pages, with no connection or loading behind
 * them. Each builder makes a new root node, hands the real view fixed values through its own
 * methods or fields, and returns the root to be used as a prefab.
 */
import { Canvas, Node } from '../src/engine';
import buildLoadingView from '../src/startup/loading/loadingPrefab';
import { LoadingView } from '../src/startup/loading/loadingView';
import { ReConnectViewUI } from '../src/ui/views/reconnectView';
import { CustomViewLoadingUI } from '../src/ui/views/viewLoading';
import { ScreenTransition } from '../src/ui/widgets/screenTransition';
import '../src/ui/views/sharedPrefabs';

const screen = () => new Node('Page', { width: 720, height: 1602 });

export function reconnectPage(): Node {
  const page = screen();
  // The overlay receives the page's canvas, but its node still has to be added to the page by
  // hand.
  const overlay = new ReConnectViewUI(page.addComponent(Canvas));
  page.addChild(overlay.node);
  overlay.updateStatus({
    statusText: '正在重新连接服务器...',
    attempt: 3,
    isRecovering: true,
    canRetry: false,
  });
  overlay.show();
  return page;
}

export function exhaustedPage(): Node {
  const page = screen();
  const overlay = new ReConnectViewUI(page.addComponent(Canvas));
  page.addChild(overlay.node);
  overlay.updateStatus({
    statusText: '重连失败，请重新登录',
    attempt: 10,
    isRecovering: false,
    canRetry: true,
  });
  overlay.show();
  return page;
}

/** The first screen of the game, without the start behind it. */
const startPage = (words: string, progress: number, failed: boolean) => () => {
  // Runs when the returned builder is called, so each call gets a page of its own. The words are
  // not derived from the progress: the 64% in the text and the 0.64 must be changed together.
  const page = buildLoadingView();
  const { progressBar, progressLabel, retryNode } = page.getComponent(LoadingView)!;
  progressBar.progress = progress;
  progressLabel.text = words;
  retryNode.active = failed;
  return page;
};

export const startingPage = startPage('加载中...64%', 0.64, false);
export const startFailedPage = startPage('加载未完成', 0.64, true);

/** Between the stage page and a battle. */
export function coverPage(): Node {
  const page = screen();
  // Set to full opacity directly, so the cover is seen without playing a transition.
  ScreenTransition.create(page).node.opacity = 255;
  return page;
}

export function loadingPage(): Node {
  const page = screen();
  const overlay = new CustomViewLoadingUI(page.addComponent(Canvas));
  page.addChild(overlay.node);
  overlay.show();
  overlay.updateProgress(0.456);
  return page;
}
