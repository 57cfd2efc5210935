/*
 * Opens a popup for the item that a node asks about, after looking the item up in the tables.
 * Requests run one after another on a promise chain, and a newer request or a dismissal makes
 * those before it stale. Opening asks again after its waits whether the request is still wanted,
 * because the node can vanish or change in the meantime.
 */
import { Generation } from '../../base/generation';
import type { ItemCellData } from '../../core/items';
import { createApplicationLogger } from '../../core/logger';
import { Context } from '../../core/serviceContainer';
import { isValid, type Node, type Undo } from '../../engine';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { readItemPresentation } from './itemPresentation';

export interface ItemDetailParams {
  readonly item: ItemCellData;
  /** Resolves true when the popup is gone. */
  readonly close: () => Promise<boolean>;
}

const logger = createApplicationLogger('ItemDetailService');

/** The one popup that explains a resource or an item. It goes with the cell that asked for it. */
export class ItemDetailService {
  private readonly requests = new Generation();
  private chain: Promise<unknown> = Promise.resolve();
  private releaseSource: Undo = () => {};

  constructor(private readonly views: Pick<ViewService, 'openUI' | 'closeUI'>) {}

  /** Pieces of equipment have a window of their own, so nothing happens for them. */
  show(source: Node, item: ItemCellData, isCurrent: () => boolean): void {
    if (!isValid(source)) return;
    const isNewest = this.requests.next();
    this.releaseSource();
    this.releaseSource = source.on('destroyed', () => void this.dismiss());
    const wanted = () => isNewest() && isValid(source) && source.activeInHierarchy && isCurrent();
    // The catch keeps the chain resolved, so one failed popup does not stop the later ones.
    this.chain = this.chain
      .then(() => this.open(item, wanted))
      .catch((error) => logger.error('Popup failed.', error));
  }

  async dismiss(): Promise<boolean> {
    // Makes a request that is still opening stale, so it gives up at its next check.
    this.requests.next();
    this.releaseSource();
    return this.views.closeUI(ViewKeys.ItemDetail);
  }

  dispose(): void {
    void this.dismiss();
  }

  private async open(item: ItemCellData, wanted: () => boolean): Promise<void> {
    if (!wanted()) return;
    const known = await readItemPresentation(item.baseId);
    // The kind from the tables goes before the one the cell gave; equipment, gems and unknown
    // kinds end here.
    const kind = known?.kind ?? item.kind;
    if (!wanted() || (kind !== 'resource' && kind !== 'item')) return;
    await this.views.closeUI(ViewKeys.ItemDetail);
    if (!wanted()) return;
    // The icon path from the tables is empty when the row names none, so || keeps the cell's icon.
    const shown = { ...item, ...known, icon: known?.icon || item.icon, desc: known?.desc ?? item.desc };
    const param: ItemDetailParams = { item: shown, close: () => this.dismiss() };
    await this.views.openUI(ViewKeys.ItemDetail, param);
    // The request can go stale while the view opens, too late for the checks above.
    if (!wanted()) await this.views.closeUI(ViewKeys.ItemDetail);
  }
}

/** `isCurrent` tells whether the node still shows this item. */
export function showItemDetail(source: Node, item: ItemCellData, isCurrent: () => boolean): void {
  Context.getService(ItemDetailService)?.show(source, item, isCurrent);
}
