import { miniGameHost } from '../../core/config/runtimePlatform';
import { game } from '../../engine';
import { Alignment } from '../../engine/ui';

interface SystemInfo {
  windowHeight?: number;
  safeArea?: { top: number; bottom: number };
}

interface MiniGameHost {
  getSystemInfoSync?(): SystemInfo | null | undefined;
  getMenuButtonBoundingClientRect?(): { bottom: number } | null | undefined;
}

/** Told by the platform once and shared by all. */
let systemInfo: SystemInfo | null = null;

const host = () => miniGameHost<MiniGameHost>() ?? null;

/** An alignment that keeps clear of the notch, or of the menu button, of a mini-game host. */
export class QBWidget extends Alignment {
  // What a screen builder sets; the accessors below also switch the edge on or off.
  _isTopSafeAreaAdapter = false;
  _isTopMenuButtonAdapter = false;
  _isBottomSafeAreaAdapter = false;
  private _safeAreaApplied = false;

  get isTopSafeAreaAdapter(): boolean {
    return this._isTopSafeAreaAdapter;
  }
  set isTopSafeAreaAdapter(value: boolean) {
    this._isTopSafeAreaAdapter = value;
    this.alignTop = value;
  }

  /** Below the host's menu button, which sits in the upper corner. */
  get isTopMenuButtonAdapter(): boolean {
    return this._isTopMenuButtonAdapter;
  }
  set isTopMenuButtonAdapter(value: boolean) {
    this._isTopMenuButtonAdapter = value;
    this.alignTop = value;
  }

  get isBottomSafeAreaAdapter(): boolean {
    return this._isBottomSafeAreaAdapter;
  }
  set isBottomSafeAreaAdapter(value: boolean) {
    this._isBottomSafeAreaAdapter = value;
    this.alignBottom = value;
  }

  override start(): void {
    this.applySafeAreaAlignment();
  }

  /** Adds the insets to the margins, once. */
  applySafeAreaAlignment(): void {
    if (this._safeAreaApplied) return;
    this._safeAreaApplied = true;
    if (!host()) return;
    const atTop = this._isTopSafeAreaAdapter || this._isTopMenuButtonAdapter;
    if (atTop) this.top += this.getSafeAreaTop();
    if (this._isBottomSafeAreaAdapter) this.bottom += this.getSafeAreaBottom();
    if (atTop || this._isBottomSafeAreaAdapter) this.align();
  }

  getSafeAreaTop(): number {
    const info = readSystemInfo();
    if (!info?.windowHeight) return 0;
    const ratio = game.screen.height / info.windowHeight;
    if (this._isTopSafeAreaAdapter && info.safeArea) return info.safeArea.top * ratio;
    return this._isTopMenuButtonAdapter ? menuButtonBottom() * ratio : 0;
  }

  getSafeAreaBottom(): number {
    const info = readSystemInfo();
    if (!info?.safeArea || !info.windowHeight || info.windowHeight <= 0) return 0;
    return (info.windowHeight - info.safeArea.bottom) * (game.screen.height / info.windowHeight);
  }
}

function readSystemInfo(): SystemInfo | null {
  if (systemInfo) return systemInfo;
  try {
    systemInfo = host()?.getSystemInfoSync?.() ?? null;
  } catch (error) {
    console.warn('[QBWidget] 获取小游戏系统信息失败，安全区适配已降级', error);
  }
  return systemInfo;
}

function menuButtonBottom(): number {
  try {
    return host()?.getMenuButtonBoundingClientRect?.()?.bottom ?? 0;
  } catch (error) {
    console.warn('[QBWidget] 获取胶囊按钮位置失败，顶部适配已降级', error);
    return 0;
  }
}
