import { clamp } from '../../base/clamp';
import { ModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { sentenceOf } from '../../core/sentenceOf';
import { text } from '../../core/text/text';
import { startupBundles } from './startupResources';

/** One piece of the start, and its share of the whole. */
export interface LoadingResource {
  readonly id: string;
  /** The tip while it loads. */
  readonly name: string;
  readonly weight: number;
  readonly loader: () => Promise<unknown>;
}

export enum LoadingState {
  Idle = 'idle',
  Loading = 'loading',
  Completed = 'completed',
  Failed = 'failed',
}

const TAG = 'LoadingModel';
/** The share of the bar that a hot update fills; the resources have the rest. */
const UPDATE_SHARE = 0.9;

/** Loads the pieces of the start one after another and tells how far it has come. */
export class LoadingModel extends ModelBase {
  /** From 0 to 1. */
  readonly progress = new Observable(0);
  /** For the log, and for the player once the start has failed. */
  readonly tipText = new Observable(text('common_loading'));
  readonly progressText = new Observable(text('common_loading_progress', { progress: 0 }));
  readonly retryVisible = new Observable(false);
  private readonly resources: LoadingResource[] = [startupBundles()];
  private state = LoadingState.Idle;
  private updating = false;
  /** Where on the bar the resources begin. */
  private resourceStart = 0;
  private readonly completed: (() => void)[] = [];
  private readonly failed: ((message: string) => void)[] = [];

  addResource(resource: LoadingResource): void {
    if (this.state === LoadingState.Idle) this.resources.push(resource);
    else this.logWarn(TAG, '加载已开始，无法添加资源');
  }

  onCompleted(callback: () => void): void {
    this.completed.push(callback);
  }

  onFailed(callback: (message: string) => void): void {
    this.failed.push(callback);
  }

  async startLoading(): Promise<void> {
    if (this.disposed) return;
    if (this.state !== LoadingState.Idle) {
      this.logWarn(TAG, '加载已在进行中或已完成');
      return;
    }
    this.state = LoadingState.Loading;
    this.setProgress(this.resourceStart);
    this.tipText.value = text('common_loading');
    const total = this.resources.reduce((sum, { weight }) => sum + weight, 0);
    let loaded = 0;
    try {
      for (const { name, weight, loader } of this.resources) {
        this.tipText.value = name;
        await loader();
        if (this.disposed) return;
        loaded += weight;
        this.setProgress(this.resourceStart + (1 - this.resourceStart) * (total === 0 ? 1 : loaded / total));
        this.logInfo(TAG, `进度: ${this.progressText.value} - ${name}`);
      }
    } catch (error) {
      if (!this.disposed) this.fail(sentenceOf(error));
      return;
    }
    this.state = LoadingState.Completed;
    this.setProgress(1);
    this.tipText.value = text('common_loaded');
    this.logInfo(TAG, this.tipText.value);
    this.callAll(this.completed, '完成回调执行出错:');
  }

  /** Back to the beginning, with the same resources. */
  reset(): void {
    this.state = LoadingState.Idle;
    this.updating = false;
    this.resourceStart = 0;
    this.setProgress(0);
    this.tipText.value = text('common_loading');
    this.retryVisible.value = false;
    this.logInfo(TAG, 'reset');
  }

  /** The label keeps its "100%" for the very end. */
  setProgress(value: number): void {
    const progress = Number.isFinite(value) ? clamp(value, 0, 1) : 0;
    this.progress.value = progress;
    const percent = progress >= 1 ? 100 : Math.min(99, Math.floor(100 * progress));
    this.progressText.value = text(this.updating ? 'loading_update_progress' : 'common_loading_progress', {
      progress: percent,
    });
  }

  /** How far a hot update has come. It never moves the bar back. */
  setUpdateProgress(share: number): void {
    this.updating = true;
    this.resourceStart = UPDATE_SHARE;
    this.setProgress(Math.max(this.progress.value, UPDATE_SHARE * Math.min(1, share)));
  }

  /** Offers the player another try. */
  showRetry(): void {
    this.tipText.value = text('loading_incomplete');
    this.retryVisible.value = true;
  }

  override dispose(): void {
    super.dispose();
    this.completed.length = 0;
    this.failed.length = 0;
  }

  private fail(message: string): void {
    this.state = LoadingState.Failed;
    this.showRetry();
    this.callAll(this.failed, '失败回调执行出错:', message);
  }

  private callAll<A extends unknown[]>(
    callbacks: readonly ((...args: A) => void)[],
    failure: string,
    ...args: A
  ): void {
    for (const callback of [...callbacks]) {
      try {
        callback(...args);
      } catch (error) {
        this.logError(TAG, failure, error);
      }
    }
  }
}
