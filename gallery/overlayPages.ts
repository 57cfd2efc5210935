import type { GuideStep } from '../src/core/guide';
import { Canvas, Node } from '../src/engine';
import { GuideOverlay } from '../src/ui/guide/guideOverlay';
import { put, setAvailable } from '../src/ui/kit';
import { ReConnectViewUI } from '../src/ui/views/reconnectView';
import { CustomViewLoadingUI } from '../src/ui/views/viewLoading';
import '../src/ui/views/sharedPrefabs';
import { stagePage } from './stagePage';

const screen = () => new Node('Page', { width: 720, height: 1602 });

/** The guide points at the start button; a padlock and a grey button stand for closed features. */
export function guidePage(): Node {
  const page = screen();
  const stage = put(page, stagePage(), 0, 0);
  setAvailable(stage.child('NextStage')!, false);
  const overlay = new GuideOverlay(page);
  const target = stage.child('StartBattle')!;
  const step = { type: 1, content: '' } as GuideStep;
  overlay.show(target.worldBox, step);
  return page;
}

export function reconnectPage(): Node {
  const page = screen();
  put(page, stagePage(), 0, 0);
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
  put(page, stagePage(), 0, 0);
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

export function loadingPage(): Node {
  const page = screen();
  const overlay = new CustomViewLoadingUI(page.addComponent(Canvas));
  page.addChild(overlay.node);
  overlay.show();
  overlay.updateProgress(0.456);
  return page;
}
