import { Component } from '../../engine';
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

  override onParentResize(): void {
    this.fit();
  }

  /** Also for whoever changed what `arrange` or `onFit` depend on. */
  fit(): void {
    const host = this.node.parent;
    const viewport = host && fitMenuViewport(host.width, host.height);
    if (!viewport) return;
    this.viewport = viewport;
    this.node.set({ scale: viewport.scale, width: 720, height: viewport.virtualHeight });
    this.arrange(viewport);
    this.onFit?.(viewport);
  }

  protected arrange(_viewport: MenuViewport): void {}
}
