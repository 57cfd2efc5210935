import { GameError } from '../base/gameError';
import { shared } from '../base/shared';
import { SdkPlatform } from '../core/config/runtimePlatform';
import { ErrorReportPort } from '../core/servicePorts';
import { RuntimeSession } from '../core/sessionEpoch';
import { text } from '../core/text/text';
import { createPlatformAdapter } from './createPlatformAdapter';
import { debugLog } from './hostCalls';
import type { SdkServiceConfig } from './sdkConfig';
import type { SdkPlatformAdapter, SdkResult } from './sdkTypes';

/** The adapter of the platform that the game runs on, from its start to its end. */
export abstract class SdkServiceBase extends ErrorReportPort {
  protected readonly _config: SdkServiceConfig;
  protected readonly _adapter: SdkPlatformAdapter;
  private readonly _runtimeSessionEpoch = RuntimeSession.currentEpoch;
  private _inited = false;
  private readonly initOnce = shared(() => this.initAdapter());
  private _disposed = false;

  constructor(config: SdkServiceConfig) {
    super();
    if (!config) throw new GameError(text('sdk_config_missing'));
    this._config = config;
    this._adapter = config.adapter ?? createPlatformAdapter(config);
  }

  get platform(): SdkPlatform {
    return this._adapter.platform;
  }

  get appId(): string {
    return this._config.appId ?? '';
  }

  get channelId(): number {
    return this._config.channelId ?? 0;
  }

  get shareTitle(): string {
    return this._config.shareTitle?.trim() ?? '';
  }

  get inited(): boolean {
    return this._inited;
  }

  isDouyinPlatform(): boolean {
    return this.platform === SdkPlatform.DouYin;
  }

  isWeChatPlatform(): boolean {
    return this.platform === SdkPlatform.WeChat;
  }

  isDouyinH5Platform(): boolean {
    return this.platform === SdkPlatform.Web && this._config.douyinH5DirectSuccess === true;
  }

  isCorvanePlatform(): boolean {
    return this.platform === SdkPlatform.Android && this._config.loginProvider === SdkPlatform.Corvane;
  }

  /** A build that names no login provider is known by its bridge class. */
  isTapTapPlatform(): boolean {
    if (this.platform === SdkPlatform.TapTap) return true;
    if (this.platform !== SdkPlatform.Android && this.platform !== SdkPlatform.IOS) return false;
    const { loginProvider, androidBridgeClass = '', iosBridgeClass = '' } = this._config;
    if (loginProvider) return loginProvider === SdkPlatform.TapTap;
    return `${androidBridgeClass} ${iosBridgeClass}`.toLowerCase().includes(SdkPlatform.TapTap);
  }

  /** Everyone who asks meanwhile shares one attempt; after a failed one the next who asks starts another. */
  async init(): Promise<void> {
    if (!this._inited && !this._disposed) await this.initOnce();
  }

  dispose(): void {
    if (this._disposed) return;
    this._disposed = true;
    try {
      this._adapter.dispose?.();
    } finally {
      this._inited = false;
    }
  }

  protected get disposed(): boolean {
    return this._disposed;
  }

  /** Whether the session that this service was made for still runs. */
  protected isLifecycleCurrent(): boolean {
    return !this._disposed && RuntimeSession.isCurrent(this._runtimeSessionEpoch);
  }

  /** Replies hold credentials, orders and clipboard texts, so that only these three fields are ever written. */
  protected log<R extends Partial<SdkResult>>(operation: string, result: R): R {
    const { success, errMsg } = result;
    const line = { success, platform: this.platform, ...(errMsg && { errMsg }) };
    debugLog('SdkService', this._config.debug, operation, line);
    return result;
  }

  private async initAdapter(): Promise<void> {
    await this._adapter.init?.();
    if (!this.isLifecycleCurrent()) return;
    this._inited = true;
    this.log('init', { success: true });
  }
}
