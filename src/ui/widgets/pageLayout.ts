import { Component, isValid, type Node, type Undo } from '../../engine';
import { fitMenuViewport, type MenuViewport } from './menuLayout';

/**
 * Fits a screen to its parent: 720 units wide and as high as that leaves, whatever the device. What lies in it is
 * pinned to its edges.
 */
export class PageLayout extends Component {
  /** The last fit; none while the parent has no size. */
  viewport: MenuViewport | null = null;
  /** Told after every fit, for what edges alone cannot place. */
  onFit: ((viewport: MenuViewport) => void) | null = null;
  private stopFollowing: Undo = () => {};

  override onEnable(): void {
    this.stopFollowing = this.node.parent?.on('size-changed', () => this.fit()) ?? (() => {});
    this.fit();
  }

  override onDisable(): void {
    this.stopFollowing();
  }

  /** Also for whoever moved the screen under another parent. */
  fit(): void {
    const host: Node | null = isValid(this.node) ? this.node.parent : null;
    const viewport = host && fitMenuViewport(host.width, host.height);
    if (!viewport) return;
    this.viewport = viewport;
    this.node.set({ scale: viewport.scale, width: 720, height: viewport.virtualHeight });
    this.arrange(viewport);
    this.onFit?.(viewport);
  }

  protected arrange(_viewport: MenuViewport): void {}
}
