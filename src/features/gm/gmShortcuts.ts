/*
 * Turns key events into opening and closing the GM panel through the view service. Keys work once
 * `initialize` has run in a development build, and `dispose` ends that for good because
 * `available` stays false afterwards. Opening takes time, so `opening` turns away a second one,
 * and `changes` lets a late one notice that a close came in between.
 */
import { Generation } from '../../base/generation';
import { type Undo, undoAll } from '../../base/undo';
import { game, isValid } from '../../engine';
import type { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import type { GmPanelParams } from './gmView';
import type { GmPanelOptions } from './state/gmModel';

/** In a development build G opens the development panel and closes it, and Escape closes it. */
export class GmShortcuts {
  private panel: ViewBase | null = null;
  private opening = false;
  /**
   * True from G going down until it comes up, so key repeat toggles the panel once.
   */
  private held = false;
  private disposed = false;
  /** An opening is given up when something newer has begun. */
  private readonly changes = new Generation();
  private readonly listeners: Undo[] = [];

  constructor(
    private readonly views: Pick<ViewService, 'openUI' | 'closeUI'>,
    private readonly options: GmPanelOptions,
    private readonly reportError: (error: unknown) => void,
  ) {}

  initialize(): void {
    if (this.listeners.length > 0 || !this.available) return;
    // Hiding the game releases G as well, since its key-up may never arrive; the next press would
    // otherwise be ignored.
    const release = () => {
      this.held = false;
    };
    this.listeners.push(
      game.events.on('key-down', ({ code }) => this.press(code)),
      game.events.on('key-up', ({ code }) => code === 'KeyG' && release()),
      game.events.on('hide', release),
    );
  }

  /**
   * Asks the node, so a panel destroyed by other means than `close` also counts as closed.
   */
  isOpen(): boolean {
    return isValid(this.panel?.node);
  }

  async open(): Promise<void> {
    if (this.opening || !this.available) return;
    this.opening = true;
    const isNewest = this.changes.next();
    const { isDevelop, request } = this.options;
    const param: GmPanelParams = { isDevelop, request, close: () => this.close() };
    try {
      const panel = await this.views.openUI(ViewKeys.GmUI, param);
      // If Escape came while `openUI` was pending, `close` has moved `changes` on, and the panel
      // that arrives now is closed again instead of kept.
      if (isNewest() && this.available) this.panel = panel;
      else await this.views.closeUI(ViewKeys.GmUI);
    } catch (error) {
      if (isNewest()) this.reportError(error);
    } finally {
      this.opening = false;
    }
  }

  async close(): Promise<boolean> {
    // Must come before the await, so that a pending opening is overtaken even when there is no
    // panel to close yet.
    this.changes.next();
    try {
      const closed = await this.views.closeUI(ViewKeys.GmUI);
      if (closed) this.panel = null;
      return closed;
    } catch (error) {
      if (!this.disposed) this.reportError(error);
      return false;
    }
  }

  dispose(): void {
    if (this.disposed) return;
    // Set before closing, so a failure of that last close is not reported.
    this.disposed = true;
    undoAll(this.listeners);
    void this.close();
  }

  private get available(): boolean {
    return !this.disposed && this.options.isDevelop();
  }

  private press(code: string): void {
    if (!this.available) return;
    // `opening` counts too, because `panel` is not set until the opening has finished.
    if (code === 'Escape' && (this.opening || this.isOpen())) void this.close();
    if (code !== 'KeyG' || this.held) return;
    // Set before the check for writing, so a G held down in a field does not toggle the panel once
    // the field loses focus.
    this.held = true;
    if (isWriting()) return;
    void (this.isOpen() ? this.close() : this.open());
  }
}

/** Edit boxes are fields of the page while they are written in. */
function isWriting(): boolean {
  const field = document.activeElement;
  return (
    field instanceof HTMLInputElement ||
    field instanceof HTMLTextAreaElement ||
    (field instanceof HTMLElement && field.isContentEditable)
  );
}
