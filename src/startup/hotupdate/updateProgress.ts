import { clamp } from '../../base/clamp';
import type { HotUpdateProgressInfo } from '../../core/events';
import type { ZRHotUpdateInstance } from './hotUpdateInstance';
import { ZRHotUpdateInstanceState } from './states';

/** Downloading fills this much of a unit's share, unpacking the rest. */
const DOWNLOAD_SHARE = 0.9;

const ratio = (part: number, whole: number): number => {
  const value = part / whole;
  return whole > 0 && Number.isFinite(value) ? clamp(value, 0, 1) : 0;
};

/** Units count by their bytes; one without any still counts. */
export const weightOf = (unit: ZRHotUpdateInstance): number => Math.max(1, unit.totalBytes);

/** One figure for all units that are updated in a run, which never goes back. */
export class UpdateProgress {
  #overall = 0;
  #completed = 0;

  constructor(private readonly total: number) {}

  complete(weight: number): void {
    this.#completed += weight;
  }

  /** With the weight of a unit that is under way, or 0 for one that has been completed. */
  advance(unit: ZRHotUpdateInstance, weight: number): HotUpdateProgressInfo {
    const reached = ratio(this.#completed + weight * shareOf(unit), this.total);
    this.#overall = Math.max(this.#overall, reached);
    return {
      overallProgress: this.#overall,
      bundleName: unit.name,
      state: unit.state,
      totalBytes: unit.totalBytes,
      downloadedBytes: unit.downloadedBytes,
      totalFiles: unit.totalFiles,
      sucFiles: unit.downloadSucFiles,
      failedFiles: unit.downloadFailedFiles,
      downloadSpeed: unit.downloadSpeedInSecond,
      remainTime: unit.downloadRemainTimeInSecond,
      extractTotalBytes: unit.zipExtractTotalBytes,
      extractDoneBytes: unit.zipExtractedBytes,
    };
  }
}

function shareOf(unit: ZRHotUpdateInstance): number {
  if (unit.state === ZRHotUpdateInstanceState.HotUpdateExtracting) {
    return DOWNLOAD_SHARE + (1 - DOWNLOAD_SHARE) * ratio(unit.zipExtractedBytes, unit.zipExtractTotalBytes);
  }
  return unit.totalBytes > 0
    ? DOWNLOAD_SHARE * ratio(unit.downloadedBytes, unit.totalBytes)
    : DOWNLOAD_SHARE * ratio(unit.downloadSucFiles, unit.totalFiles);
}
