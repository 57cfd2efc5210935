import { Component } from '../../engine';

/** What the toast service asks of a toast. `prefabPath` of the class leads to its prefab. */
export abstract class ToastBase extends Component {
  static prefabPath = '';

  abstract init(message: string): void;
  /** A newer toast is about to appear below this one. */
  abstract onBeforeNewEnqueued(): void;
  abstract tick(deltaSeconds: number): void;
  /** True once the toast may go. */
  abstract isEnd(): boolean;
}
