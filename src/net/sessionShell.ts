import type { ProtoHandler } from './protoHandlerMgr';

interface SceneReport {
  success: boolean;
  errMsg?: string;
  raw?: unknown;
}

/**
 * What the protocol asks of the layers above it: screens, the platform's functions, the login. The launch
 * component hands it to `initializeProtocolRuntime`; screens go by their names in `ViewKeys`.
 */
export interface SessionShell {
  openScreen(name: 'MainUI'): Promise<unknown>;
  closeScreen(name: 'LoginView' | 'SeletServerView' | 'ReNameView'): Promise<unknown>;

  /** The next login screen shows the reason in place of logging in by itself. */
  blockNextAutoLogin(reason: string): void;
  clearPendingLogin(): void;

  setUserId(id: string): void;
  /** True when the game was launched on Douyin from a feed that leads to this scene. */
  isFeedLaunch(scene: string): boolean;
  reportFeedSceneReady(scene: string): Promise<SceneReport>;
  /** True when the advertisement was watched and earned its reward. */
  showRewardAd(scene: string, onError: (message: string) => void, adUnitId?: string): Promise<boolean>;

  /** The game modes that answer for their own messages, in the order of their registration. */
  readonly transports: readonly (() => ProtoHandler)[];
}

let current: SessionShell | null = null;

export function sessionShell(): SessionShell | null {
  return current;
}

export function bindSessionShell(shell: SessionShell | null): void {
  current = shell;
}
