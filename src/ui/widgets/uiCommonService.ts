import { createApplicationLogger } from '../../core/logger';
import { NumberUnitConverter } from '../../core/numberUnits';
import { isValid, type Node } from '../../engine';
import { Prefab } from '../../engine/assets';
import { Sprite, TextDrawing } from '../../engine/ui';
import { ItemCellPort, type ReadItemPresentation } from './itemCellPort';
import { loadBundleRes } from './resUtil';

const logger = createApplicationLogger('UICommonService');

export interface IconOptions {
  /** In the place of the item's own quality. */
  quality?: number;
  lv?: number;
  isEquip?: boolean;
  /** Show the ground in the colour of the quality. */
  bg?: boolean;
  /** Count text. */
  lb?: string;
  /** What a click does. */
  showDesc?: () => void;
}

const CELL = 'commonItem';

/** Small things that many screens need: greying a whole part, and showing an item in any node. */
export class UICommonService {
  private readonly pendingCells = new WeakMap<Node, Promise<Node | null>>();
  /** Counts the requests for each node: only the newest is shown. */
  private readonly versions = new WeakMap<Node, number>();

  constructor(private readonly readItemPresentation: ReadItemPresentation) {}

  setGrey(node: Node | null, grey = true): void {
    if (!isValid(node)) return;
    for (const sprite of node.getComponentsInChildren(Sprite)) sprite.material = grey ? 'grey' : null;
    for (const text of node.getComponentsInChildren(TextDrawing)) text.grey = grey;
  }

  /** Resolves when the item is shown, or when something newer took its place. */
  async setIcon(node: Node | null, baseId: number, count = 1, options: IconOptions = {}): Promise<void> {
    if (!isValid(node)) return;
    const version = (this.versions.get(node) ?? 0) + 1;
    this.versions.set(node, version);
    const current = () => isValid(node) && this.versions.get(node) === version;

    const present = node.getComponent(ItemCellPort) ?? node.child(CELL)?.getComponent(ItemCellPort);
    void present?.render(null);
    const cell = await this.cellOf(node);
    if (!current() || !isValid(cell)) return;
    // Without its row the player still sees how much of it there is.
    const item = await this.readItemPresentation(baseId).catch(() => null);
    if (!current() || !isValid(cell)) return;
    await cell.getComponent(ItemCellPort)?.render(
      {
        baseId,
        name: item?.name ?? String(baseId),
        icon: item?.icon,
        kind: item?.kind,
        count: String(count),
        quality: options.quality ?? item?.quality,
        level: options.lv,
        equipped: options.isEquip,
      },
      {
        showBackground: options.bg ?? false,
        countText: options.lb ?? NumberUnitConverter.formatGeneral(count),
        onClick: options.showDesc,
      },
    );
  }

  private async cellOf(node: Node): Promise<Node | null> {
    if (node.getComponent(ItemCellPort)) return take(node, node);
    const child = node.child(CELL);
    if (child) return take(child, node);
    let pending = this.pendingCells.get(node);
    if (!pending) {
      pending = this.createCell(node).finally(() => this.pendingCells.delete(node));
      this.pendingCells.set(node, pending);
    }
    return pending;
  }

  private async createCell(node: Node): Promise<Node | null> {
    try {
      const prefab = await loadBundleRes('common', 'prefab/ItemCell', Prefab);
      if (!isValid(node)) return null;
      let cell = node.child(CELL);
      if (!cell) {
        cell = prefab.instantiate();
        cell.name = CELL;
        node.addChild(cell);
      }
      return take(cell, node);
    } catch (error) {
      if (isValid(node)) logger.warn('加载 commonItem 失败:', error);
      return null;
    }
  }
}

/** Shows a cell in its host's layer; one of its own kind stands in the middle. */
function take(cell: Node, host: Node): Node {
  cell.setLayerDeep(host.layer);
  cell.active = true;
  if (cell !== host) cell.setPosition(0, 0);
  return cell;
}
