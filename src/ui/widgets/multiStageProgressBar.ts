import { ProgressBar } from '../../engine/ui';

/** A bar on which each stage of the value covers a stretch of its own. */
export class MultiStageProgressBar extends ProgressBar {
  /** The value at which each stage ends, rising; the last one ends at 1. */
  stageProgress: readonly number[] = [];
  /** The length, from the bar's start, at which each stage ends; the last one ends with the bar. */
  stageLength: readonly number[] = [];
  private realProgress = 0;

  override get progress(): number {
    return this.stageProgress.length === 0 ? super.progress : this.realProgress;
  }

  override set progress(value: number) {
    if (this.stageProgress.length === 0) {
      super.progress = value;
      return;
    }
    this.realProgress = value;
    const total = this.totalLength;
    const lengths = [...this.stageLength, total];
    let startValue = 0;
    let startLength = 0;
    for (const [stage, endValue] of [...this.stageProgress, 1].entries()) {
      const endLength = lengths[stage]!;
      if (value <= endValue) {
        const share = (value - startValue) / (endValue - startValue);
        this.fill = (startLength + (endLength - startLength) * share) / total;
        return;
      }
      startValue = endValue;
      startLength = endLength;
    }
  }

  override onLoad(): void {
    if (this.stageProgress.length !== this.stageLength.length) {
      console.error('[MultiStageProgressBar] stageProgress and stageLength differ in length');
      return;
    }
    super.onLoad();
  }
}
