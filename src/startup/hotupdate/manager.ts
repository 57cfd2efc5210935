import { ZRHotUpdateInstance } from './hotUpdateInstance';
import { zrLogger } from './logger';
import { PatientHost } from './patientHost';
import type { HotUpdateUnitOptions } from './transferMeter';
import { requireUpdateHost, type UpdateHost } from './updateHost';

export interface HotUpdateManagerConfig {
  /** Each unit has a folder of its name below it. */
  readonly packageUrl: string;
  readonly enableLog: boolean;
  /** Nothing is written outside it. */
  readonly storageDirPath: string;
}

const OPTIONS: HotUpdateUnitOptions = {
  downloadMaxConcurrentTask: 4,
  downloadSpeedCalculationIntervalInMs: 1000,
  downloadProgressCallBackIntervalInMs: 200,
};

/** Makes the update units and knows where their files go. It outlives the sessions of the player. */
class ZRHotUpdateManager {
  #packageUrl = '';
  #storageDirPath = '';
  #host!: UpdateHost;
  readonly #units = new Map<string, ZRHotUpdateInstance>();

  /** Comes again with every new launch scene. */
  init({ packageUrl, enableLog, storageDirPath }: HotUpdateManagerConfig): void {
    zrLogger.enabled = enableLog;
    this.#packageUrl = packageUrl.replace(/\/+$/, '');
    this.#storageDirPath = storageDirPath.replace(/\/+$/, '');
    this.#host = new PatientHost(requireUpdateHost());
    for (const unit of this.#units.values()) unit.destroy();
    this.#units.clear();
  }

  /**
   * Where the updated files of all units lie, so that one search path serves them all. The folder beside it, in
   * which updates are prepared, is within the storage directory as well.
   */
  get localRootDirPath(): string {
    return `${this.#storageDirPath}/files`;
  }

  getInstance(name: string): ZRHotUpdateInstance {
    let unit = this.#units.get(name);
    if (!unit || unit.isDestroyed) {
      const remoteRoot = `${this.#packageUrl}/${name}`;
      const { localRootDirPath: searchRoot } = this;
      unit = new ZRHotUpdateInstance({ name, remoteRoot, searchRoot, options: OPTIONS }, this.#host);
      this.#units.set(name, unit);
    }
    return unit;
  }

  restartGame(): void {
    requireUpdateHost().restart();
  }
}

export const zrHotUpdateManager = new ZRHotUpdateManager();
