/*
 * Checks the update address when it is created, and fetches and words the notice shown before
 * login. The fetched notice is kept only while the service is alive and its session is still the
 * current one. The announcement getters read that notice together with the server model, and fall
 * back to fixed texts, so they can be called before the fetch is done or after it failed.
 */
import { GameError } from '../base/gameError';
import { createApplicationLogger, LoggerService } from '../core/logger';
import { Context } from '../core/serviceContainer';
import { NoticePort } from '../core/servicePorts';
import { RuntimeSession } from '../core/sessionEpoch';
import { text } from '../core/text/text';
import { ClientApiService } from '../net/gateway/clientApiService';
import type { GatewayNotice } from '../net/gateway/gatewayTypes';
import { SeletServerModel } from './login/seletServerModel';

export interface StartupOptions {
  readonly hotUpdatePackageUrl: string;
  readonly hotUpdateCacheDirectory: string;
}

const TAG = 'StartupService';
const logger = createApplicationLogger(TAG);

/** What the start knows before anybody has logged in: where updates come from, and the notice of the day. */
export class StartupService extends NoticePort {
  readonly hotUpdatePackageUrl: string;
  readonly hotUpdateCacheDirectory: string;
  /**
   * Taken once at creation: after a session reset, an answer still under way no longer counts for
   * this instance.
   */
  private readonly epoch = RuntimeSession.currentEpoch;
  /**
   * Shared by all callers. It stays set after a failure too, so this instance does not try again.
   */
  private preloading: Promise<void> | null = null;
  private fetched: GatewayNotice | null = null;
  private disposed = false;

  constructor({ hotUpdatePackageUrl, hotUpdateCacheDirectory }: StartupOptions) {
    super();
    this.hotUpdatePackageUrl = hotUpdatePackageUrl.trim();
    this.hotUpdateCacheDirectory = hotUpdateCacheDirectory;
    // Tested after trimming, so leading blanks do no harm; anything but https makes the
    // constructor throw.
    if (!/^https:\/\//i.test(this.hotUpdatePackageUrl)) {
      throw new GameError(text('startup_hot_update_https_required'));
    }
  }

  get notice(): GatewayNotice | null {
    // A copy, so that a caller who changes it does not change the stored notice; null stays null.
    return this.fetched && { ...this.fetched };
  }

  /** Fetches the notice once, however often it is asked for; the game starts without one as well. */
  preloadStartupData(): Promise<void> {
    if (this.disposed) return Promise.resolve();
    this.preloading ??= this.fetchNotice();
    return this.preloading;
  }

  /** The notice of the day, or why the wanted server cannot be entered. */
  override getStartupAnnouncement(): GatewayNotice {
    if (this.shouldBlockLoginByServerState()) return this.getTargetServerMaintenanceAnnouncement();
    // The content is passed on untrimmed here, unlike in the maintenance text.
    return { title: this.title(), content: this.fetched?.content ?? '' };
  }

  getTargetServerMaintenanceAnnouncement(): GatewayNotice {
    const name = SeletServerModel.getTargetLoginServer()?.name;
    const server = name ? `【${name}】` : text('login_server_current');
    // `||` rather than `??`, because content of blanks alone trims to an empty string and must
    // also give way to the standard text.
    const content = this.fetched?.content.trim() || text('login_server_maintenance', { server });
    return { title: this.title(), content };
  }

  isTargetServerUnderMaintenance(): boolean {
    return SeletServerModel.isServerUnderMaintenance(SeletServerModel.getTargetLoginServer());
  }

  shouldBlockLoginByServerState(): boolean {
    return this.isTargetServerUnderMaintenance();
  }

  dispose(): void {
    // A fetch still under way sees this flag and cannot fill the notice again.
    this.disposed = true;
    this.preloading = null;
    this.fetched = null;
  }

  private title(): string {
    return this.fetched?.title.trim() || text('common_announcement');
  }

  private async fetchNotice(): Promise<void> {
    const isCurrent = () => !this.disposed && RuntimeSession.isCurrent(this.epoch);
    const gateway = Context.getService(ClientApiService);
    if (!gateway) {
      logger.warn('ClientApiService 未注册，跳过公告预取');
      return;
    }
    try {
      await gateway.preloadStartupData();
      // Asked again after the wait, since a reset or a dispose may have happened meanwhile.
      if (!isCurrent()) return;
      this.fetched = gateway.notice;
      Context.getService(LoggerService)?.debug(TAG, '启动公告预取完成', {
        noticeTitle: this.fetched?.title ?? '',
        hasNoticeContent: !!this.fetched?.content.trim(),
      });
    } catch (error) {
      // Swallowed, so that waiting callers go on without a notice; a failure that comes too late
      // is not even logged.
      if (isCurrent()) logger.warn('启动公告预取失败，继续启动', error);
    }
  }
}
