import { zrLogger } from './logger';
import { SilentServerError } from './patientHost';
import { type HotUpdateUnitOptions, TransferMeter } from './transferMeter';
import { folderOf, partial } from './unitPaths';
import type { Download, UpdateHost } from './updateHost';

export interface HotUpdateUnitTask {
  /** The path of the file within its unit, or the whole path of a zip. */
  readonly identifier: string;
  readonly requestURL: string;
  readonly storagePath: string;
  /** 0 when nobody knows it. */
  readonly bytes: number;
  /** Whether an earlier run has fetched it. */
  readonly finished: boolean;
}

/** Says whether a file that has arrived is the one that was asked for; it is deleted if not. */
export type Acceptance = (task: HotUpdateUnitTask) => Promise<boolean>;

/** The downloads of one update: some at a time, first come, first served, with what has arrived so far. */
export class Downloads {
  readonly totalFiles: number;
  readonly totalBytes: number;
  finishedFiles: number;
  downloadedBytes = 0;
  readonly meter: TransferMeter;
  readonly #queue: HotUpdateUnitTask[];
  readonly #running = new Set<Download>();
  #toldAt = 0;
  #aborted = false;

  constructor(
    private readonly host: UpdateHost,
    tasks: readonly HotUpdateUnitTask[],
    private readonly options: HotUpdateUnitOptions,
  ) {
    this.meter = new TransferMeter(options.downloadSpeedCalculationIntervalInMs);
    this.#queue = tasks.filter((task) => !task.finished);
    this.totalFiles = tasks.length;
    this.finishedFiles = tasks.length - this.#queue.length;
    this.totalBytes = tasks.reduce((sum, { bytes }) => sum + bytes, 0);
    for (const { finished, bytes, storagePath } of tasks) {
      this.downloadedBytes += finished ? bytes : host.files.size(partial(storagePath));
    }
  }

  /** Fetches what is missing; true when everything is there. A failed file is not asked for again. */
  async run(accept: Acceptance, onChange: () => void): Promise<boolean> {
    this.#toldAt = performance.now();
    const worker = async () => {
      for (let task = this.#queue.shift(); task && !this.#aborted; task = this.#queue.shift()) {
        const arrived = await this.#fetch(task, accept, onChange);
        if (this.#aborted) return;
        if (arrived) this.finishedFiles++;
        onChange();
      }
    };
    await Promise.all(Array.from({ length: this.options.downloadMaxConcurrentTask }, worker));
    this.meter.stop();
    return this.finishedFiles === this.totalFiles;
  }

  abort(): void {
    this.#aborted = true;
    for (const download of this.#running) download.abort();
  }

  async #fetch(task: HotUpdateUnitTask, accept: Acceptance, onChange: () => void): Promise<boolean> {
    const { identifier: id, requestURL: url, storagePath: path } = task;
    const { files } = this.host;
    let known = files.size(partial(path));
    let download: Download | undefined;
    try {
      files.createDirectory(folderOf(path));
      download = this.host.download({ id, url, path }, (bytes) => {
        if (this.#aborted) return;
        this.downloadedBytes += bytes - known;
        known = bytes;
        this.#progress(onChange);
      });
      this.#running.add(download);
      await download.finished;
      if (this.#aborted || (await accept(task))) return true;
      zrLogger.warn('download', `${url} is not the file that the manifest describes`);
      files.remove(path);
    } catch (error) {
      if (!this.#aborted) zrLogger.warn('download', url, error);
      // Each of the others would wait as long, for a version that is not complete without this file.
      if (error instanceof SilentServerError) this.#queue.length = 0;
    } finally {
      if (download) this.#running.delete(download);
    }
    return false;
  }

  #progress(onChange: () => void): void {
    const now = performance.now();
    this.meter.measure(now, this.downloadedBytes, this.totalBytes);
    if (now - this.#toldAt < this.options.downloadProgressCallBackIntervalInMs) return;
    this.#toldAt = now;
    onChange();
  }
}
