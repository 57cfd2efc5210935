import { BundleName } from '../../core/config/constants';
import { EventTrigger, GameEvent } from '../../core/events';
import { createApplicationLogger } from '../../core/logger';
import { checkBundleReferences } from './bundleReferences';
import type { HotUpdateObserver, ZRHotUpdateInstance } from './hotUpdateInstance';
import { install } from './install';
import { zrHotUpdateManager } from './manager';
import { removeLostUpdates, restoreSearchPaths } from './searchPaths';
import { ZRHotUpdateInstanceState as State, ZRHotUpdateInstanceEnum } from './states';
import { UnitPaths } from './unitPaths';
import { getUpdateHost, type NativeFiles } from './updateHost';
import { UpdateProgress, weightOf } from './updateProgress';

export interface HotUpdateConfig {
  /** Root of the hot-update package on the content server. */
  readonly packageUrl: string;
  /** Below the app's writable path. */
  readonly storageDirectoryName?: string;
  /** The whole path, in place of the name. */
  readonly storageDirPath?: string;
  readonly enableLog?: boolean;
}

const MAIN = ZRHotUpdateInstanceEnum.BuildIn;
const BUNDLES = [BundleName.Audio, BundleName.Battle, BundleName.Common, BundleName.Config, BundleName.UI];
const DEFAULT_DIRECTORY = 'zr-hot-update';

const FAILED_CHECKS = [
  State.CheckUpdateFailedParseLocalProjectManifestError,
  State.CheckUpdateFailedParseRemoteVersionManifestError,
  State.CheckUpdateFailedDownloadRemoteProjectManifestError,
  State.CheckUpdateFailedParseRemoteProjectManifestError,
];

const logger = createApplicationLogger('HotUpdateService');

/**
 * Brings the native app up to date before the login. New bundles serve whatever loads next; a new main package only
 * after `restartGame`.
 */
export class HotUpdateService {
  #inited = false;
  #running = false;
  #mainNeedRestart = false;
  #units: ZRHotUpdateInstance[] = [];
  #storageDirPath = '';

  /** False in browsers and mini-games. */
  static isPlatformSupported(): boolean {
    return getUpdateHost() !== null;
  }

  get inited(): boolean {
    return this.#inited;
  }

  get running(): boolean {
    return this.#running;
  }

  get mainNeedRestart(): boolean {
    return this.#mainNeedRestart;
  }

  init({ packageUrl, storageDirectoryName, storageDirPath, enableLog = true }: HotUpdateConfig): void {
    if (this.#inited) return;
    if (storageDirectoryName !== undefined && !/^[\w-]+$/.test(storageDirectoryName)) {
      throw new Error('Invalid hot update cache directory');
    }
    const host = getUpdateHost();
    if (!host) {
      logger.info('当前平台不支持原生热更新（编辑器/浏览器），已跳过初始化');
      this.#inited = true;
      return;
    }
    const { writablePath } = host.files;
    this.#storageDirPath =
      storageDirPath ?? `${writablePath.replace(/\/+$/, '')}/${storageDirectoryName ?? DEFAULT_DIRECTORY}`;
    restoreSearchPaths(host.files, this.#storageDirPath);
    zrHotUpdateManager.init({ packageUrl, enableLog, storageDirPath: this.#storageDirPath });
    removeLostUpdates(host.files, this.#mainPaths);
    this.#inited = true;
    logger.info(`初始化完成, packageUrl=${packageUrl}`);
  }

  /** Rejects when the main package or the bundles as a whole cannot be used; a unit that fails stays as it is. */
  async checkAndUpdate(): Promise<{ needRestart: boolean }> {
    if (!this.#inited) throw new Error('[HotUpdateService] 未初始化，请先调用 init()');
    if (!HotUpdateService.isPlatformSupported()) {
      logger.info('当前平台不支持热更新，跳过');
      return { needRestart: false };
    }
    if (this.#running) throw new Error('[HotUpdateService] 热更新流程已在执行');
    this.#running = true;
    this.#mainNeedRestart = false;
    try {
      logger.info('开始热更新检查流程');
      EventTrigger.dispatch(GameEvent.HotUpdateCheckStart);
      this.#units = [MAIN, ...BUNDLES].map((name) => zrHotUpdateManager.getInstance(name));
      await this.#download(await this.#check());
      await this.#checkBundles();
      EventTrigger.dispatch(GameEvent.HotUpdateAllComplete);
      logger.info(`热更新流程全部完成, needRestart=${this.#mainNeedRestart}`);
      return { needRestart: this.#mainNeedRestart };
    } catch (error) {
      logger.error('热更新流程异常:', error);
      throw error;
    } finally {
      this.#running = false;
    }
  }

  /** Bundles that do not fit together may be damaged: the next check fetches those that are, whatever their version. */
  async #checkBundles(): Promise<void> {
    try {
      this.assertBundleReferences();
    } catch (error) {
      for (const unit of this.#units) await unit.examine();
      throw error;
    }
  }

  /** Throws a `HotUpdateBundleMismatchError` when a bundle needs an asset that another does not hold. */
  assertBundleReferences(): void {
    const files = getUpdateHost()?.files;
    if (!files) return;
    checkBundleReferences((bundle) => {
      const path = `assets/${bundle}/index.json`;
      const staged = this.#mainPaths.download(path);
      return files.readText(this.#mainNeedRestart && files.exists(staged) ? staged : path);
    });
  }

  /** Puts the new main package in its place and starts the program again. */
  restartGame(): void {
    logger.info('执行热更重启');
    this.dispose();
    const files = getUpdateHost()?.files;
    if (files) {
      this.#installMainPackage(files);
      restoreSearchPaths(files, this.#storageDirPath);
    }
    zrHotUpdateManager.restartGame();
  }

  /** Ends what is under way; a later service goes on with what was fetched. */
  dispose(): void {
    for (const unit of this.#units.splice(0)) unit.destroy();
  }

  // ---- one unit after another ----

  async #check(): Promise<ZRHotUpdateInstance[]> {
    const outdated: ZRHotUpdateInstance[] = [];
    for (const unit of this.#units) {
      try {
        if (await this.#hasNewVersion(unit)) outdated.push(unit);
      } catch (error) {
        if (unit.name === MAIN) throw error;
        logger.warn(`子包检查异常，跳过: ${unit.name}`, error);
      }
    }
    return outdated;
  }

  #hasNewVersion(unit: ZRHotUpdateInstance): Promise<boolean> {
    const bundleName = unit.name;
    return follow(unit, 'checkUpdate', ({ state, totalBytes, totalFiles }) => {
      if (state === State.CheckUpdateSucNewVersionFound) {
        EventTrigger.dispatch(GameEvent.HotUpdateNewVersionFound, { bundleName, totalBytes, totalFiles });
        return true;
      }
      if (state === State.CheckUpdateSucAlreadyUpToDate) {
        EventTrigger.dispatch(GameEvent.HotUpdateAlreadyUpToDate, { bundleName });
        return false;
      }
      if (!FAILED_CHECKS.includes(state)) return undefined;
      reportFailure(unit);
      return false;
    });
  }

  async #download(outdated: readonly ZRHotUpdateInstance[]): Promise<void> {
    const progress = new UpdateProgress(outdated.reduce((sum, unit) => sum + weightOf(unit), 0));
    for (const unit of outdated) {
      const weight = weightOf(unit);
      try {
        await this.#update(unit, weight, progress);
      } catch (error) {
        if (unit.name === MAIN) throw error;
        progress.complete(weight);
        logger.warn(`子包更新异常，跳过: ${unit.name}`, error);
      }
    }
  }

  #update(unit: ZRHotUpdateInstance, weight: number, progress: UpdateProgress): Promise<true> {
    const advance = (share: number) =>
      EventTrigger.dispatch(GameEvent.HotUpdateProgress, progress.advance(unit, share));
    return follow(unit, 'hotUpdate', ({ name, state }) => {
      switch (state) {
        case State.HotUpdateDownloading:
        case State.HotUpdateExtracting:
          advance(weight);
          return undefined;
        case State.HotUpdateSuc:
          progress.complete(weight);
          if (name === MAIN) this.#mainNeedRestart = true;
          advance(0);
          EventTrigger.dispatch(GameEvent.HotUpdateBundleComplete, { bundleName: name });
          return true;
        case State.HotUpdateFailed:
          reportFailure(unit);
          progress.complete(weight);
          return true;
        default:
          return undefined;
      }
    });
  }

  // ---- the main package ----

  get #mainPaths(): UnitPaths {
    return new UnitPaths(MAIN, '', zrHotUpdateManager.localRootDirPath);
  }

  #installMainPackage(files: NativeFiles): void {
    const paths = this.#mainPaths;
    if (!files.exists(paths.staged)) {
      logger.info('主包下载目录不存在，跳过文件搬运');
      return;
    }
    try {
      const count = install(files, paths);
      logger.info(`主包文件搬运完成: ${count} 个文件, ${paths.downloadRoot} → ${paths.searchRoot}`);
    } catch (error) {
      logger.warn('主包文件搬运失败:', error);
    }
  }
}

/** Starts an operation of a unit and waits until a state of it answers. */
async function follow<Answer>(
  unit: ZRHotUpdateInstance,
  operation: 'checkUpdate' | 'hotUpdate',
  answerTo: (unit: ZRHotUpdateInstance) => Answer | undefined,
): Promise<Answer> {
  let stop = () => {};
  try {
    return await new Promise((resolve) => {
      const observer: HotUpdateObserver = {
        onZRHotUpdateInstanceCallBack() {
          const answer = answerTo(unit);
          if (answer === undefined) return;
          stop();
          resolve(answer);
        },
      };
      stop = () => unit.unregister(observer);
      unit.register(observer);
      unit[operation]();
    });
  } catch (error) {
    stop();
    throw error;
  }
}

function reportFailure({ name, state }: ZRHotUpdateInstance): void {
  logger.warn(`资源更新失败，继续启动: ${name}`, State[state]);
  EventTrigger.dispatch(GameEvent.HotUpdateFailed, { bundleName: name, state });
}
