import { Generation } from '../../base/generation';
import { type Undo, undoAll } from '../../base/undo';
import { EventTrigger, GameEvent } from '../../core/events';
import { createApplicationLogger } from '../../core/logger';
import { isValid } from '../../engine';
import { onAccountSessionEnded } from '../../net/accountProtocol';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { ViewType } from '../../ui/views/viewTypes';
import { describePowerChange, type PowerChange } from './powerChange';
import type { PowerChangeView } from './powerChangeView';

const logger = createApplicationLogger('PowerChangePresentation');

/** Where the banner hangs, from above; what came of strengthening has the place in the one window about that. */
const TOP = { usual: 145, strengthening: 722 } as const;

/**
 * Tells the player over every screen that the hero became stronger or weaker. What a battle brings waits for its end:
 * the trophy and the rewards come first.
 */
export class PowerChangePresentation {
  private banner: PowerChangeView | null = null;
  /** What came during a battle, or while the banner was still loading, joined to one change. */
  private pending: PowerChange | null = null;
  private loading = false;
  private readonly session = new Generation();
  private readonly undos: Undo[];

  constructor(private readonly views: Pick<ViewService, 'getLayerNode' | 'getOpenViews' | 'taken'>) {
    this.undos = [
      views.taken.on(() => this.present()),
      EventTrigger.subscribe([GameEvent.PlayerFightChanged], (change) => this.take(change)),
      onAccountSessionEnded(() => this.clear()),
    ];
  }

  dispose(): void {
    undoAll(this.undos);
    this.clear();
    if (isValid(this.banner?.node)) this.banner?.node.destroy();
    this.banner = null;
  }

  private take(change: PowerChange): void {
    if (!describePowerChange(change)) return;
    this.pending = { previous: this.pending?.previous ?? change.previous, current: change.current };
    this.present();
  }

  private present(): void {
    if (this.pending && !this.loading && !this.views.taken.value) void this.show();
  }

  private clear(): void {
    this.session.next();
    this.pending = null;
    this.loading = false;
    if (this.banner?.isValid) this.banner.hide();
  }

  private async show(): Promise<void> {
    const isCurrent = this.session.current();
    this.loading = true;
    try {
      const layer = this.views.getLayerNode(ViewType.DIALOG);
      if (!this.banner?.isValid) {
        const { default: build } = await import('./powerChangePrefab');
        if (!isCurrent() || !isValid(layer)) return;
        this.banner = build();
        layer.addChild(this.banner.node);
      }
      const change = this.pending;
      if (!change || !describePowerChange(change)) return;
      this.banner!.node.moveToFront();
      const { path } = ViewKeys.EquipmentStrengthUI;
      const strengthens = this.views.getOpenViews().some(({ key }) => key.path === path);
      this.banner!.show(change, strengthens ? TOP.strengthening : TOP.usual);
    } catch (error) {
      if (isCurrent()) logger.warn('Banner failed.', error);
    } finally {
      if (isCurrent()) {
        this.pending = null;
        this.loading = false;
      }
    }
  }
}
