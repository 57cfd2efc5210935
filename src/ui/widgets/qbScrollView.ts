import { clamp } from '../../base/clamp';
import { Component, game, isValid, type Node, type Undo } from '../../engine';
import type { Prefab } from '../../engine/assets';
import { ScrollView } from '../../engine/ui';

/** The component at the root of a cell's prefab: it shows one element of the list. */
export abstract class Item<T = unknown> extends Component {
  init(_data: T): void {
    throw new Error('Method not implemented.');
  }
}

export { Item as ScrollViewItem };

export type ItemClickHandler<T> = (data: T, node: Node, item: Item<T>) => void;

interface Binding<T> {
  readonly data: T;
  readonly item: Item<T>;
}

interface Size {
  readonly width: number;
  readonly height: number;
}

/**
 * A list of equal cells in rows, with nodes only for those in sight and at most one row to spare. A cell is shown
 * anew only when the element at its place is another object: replace elements, don't change them.
 */
export class QBScrollView<T = unknown> extends ScrollView {
  itemPrefab: Prefab | null = null;
  /** Cells in a row, scaled to fill the width; as many as fit at their own size when 0. */
  columns = 0;

  private dataArray: readonly T[] = [];
  private itemScale = 1;
  private itemSize: Size = { width: 0, height: 0 };
  private rowItemCount = 1;
  /** Place of the first cell in the content. */
  private startPos = { x: 0, y: 0 };
  private centerWhenNotFull = false;
  private itemMap = new Map<number, Item<T>>();
  private itemPool: Item<T>[] = [];
  private itemNodeData = new Map<Node, Binding<T>>();
  private itemTouchNodes = new Set<Node>();
  private itemClickHandler: ItemClickHandler<T> | null = null;
  private itemClickTarget: unknown;
  private visibleIndices: number[] = [];
  /** What the present layout was made for. */
  private layoutStamp: readonly unknown[] | null = null;
  private listening = false;
  /** Cells were made ahead and nothing has been shown yet. */
  private fresh = false;
  private cancelRefresh: Undo = () => {};
  private cancelLayout: Undo = () => {};

  /** The visible part, best with a `ClipMask`. */
  get maskTran(): Node | null {
    return this.window;
  }
  set maskTran(value: Node | null) {
    this.window = value;
  }

  /** Shows a new list: every cell is shown anew. */
  init(data: readonly T[], centerWhenNotFull = false, resetScroll = true): void {
    this.applyData(data, centerWhenNotFull, resetScroll, true);
  }

  /** Shows a changed list: cells whose element is the same object stay as they are. */
  updateData(data: readonly T[], centerWhenNotFull = false, resetScroll = false): void {
    this.applyData(data, centerWhenNotFull, resetScroll, false);
  }

  setItemClickHandler(handler: ItemClickHandler<T> | null, target?: unknown): void {
    this.itemClickHandler = handler;
    this.itemClickTarget = target;
    if (handler) for (const node of this.itemNodeData.keys()) this.listenTo(node);
  }

  get data(): readonly T[] {
    return this.dataArray;
  }

  getItemCount(): number {
    return this.dataArray.length;
  }

  /** False when there is nothing to scroll. */
  scrollToIndex(index: number, align: 'center' | 'top' = 'center'): boolean {
    const { height } = this.itemSize;
    const mask = this.maskTran;
    if (!this.ready || !mask || height <= 0 || this.dataArray.length === 0) return false;
    const place = clamp(index, 0, this.dataArray.length - 1);
    const shift = align === 'center' ? Math.max(0, (mask.height - height) / 2) : 0;
    this.scrollTo(0, Math.floor(place / this.rowItemCount) * height - shift);
    this.refreshSoon();
    return true;
  }

  /** The cell's node, after scrolling to it if need be. */
  getItemNodeByIndex(index: number, align: 'center' | 'top' = 'center'): Node | null {
    if (index < 0 || index >= this.dataArray.length) return null;
    const shown = this.getVisibleItemNodeByIndex(index);
    if (shown) return shown;
    if (!this.scrollToIndex(index, align)) return null;
    return this.getVisibleItemNodeByIndex(index);
  }

  /** The cell's node if it is in sight. */
  getVisibleItemNodeByIndex(index: number): Node | null {
    const node = this.itemMap.get(index)?.node;
    return node?.activeInHierarchy ? node : null;
  }

  /** As many cells as fill the window; they wait in the content until there is something to show. */
  override *onAhead(): Generator<void> {
    const cell = this.itemPrefab?.root;
    const { content, maskTran: mask } = this;
    if (!cell || !content || !mask || this.itemPool.length > 0) return;
    const columns = Math.floor(this.columns) || Math.max(1, Math.floor(mask.width / cell.width));
    const scale = this.columns > 0 ? mask.width / (columns * cell.width) : 1;
    const rows = Math.ceil(mask.height / (cell.height * scale));
    this.fresh = true;
    for (let i = 0; i < rows * columns; i++) {
      const item = this.makeCell();
      item.node.active = false;
      content.addChild(item.node);
      this.itemPool.push(item);
      yield;
    }
  }

  override onDestroy(): void {
    this.cancelRefresh();
    this.cancelLayout();
  }

  private get ready(): boolean {
    return isValid(this.node) && isValid(this.content) && isValid(this.maskTran);
  }

  private applyData(data: readonly T[], center: boolean, resetScroll: boolean, rebuild: boolean): void {
    if (!this.ready) return;
    this.listen();
    const { offset } = this;
    this.centerWhenNotFull = center;
    if (rebuild) this.recycleAll();
    this.dataArray = data;
    const stamp = this.makeStamp();
    if (!stamp) return;
    const due =
      rebuild || !this.layoutStamp || stamp.some((value, place) => value !== this.layoutStamp![place]);
    if (due) {
      this.rebuildLayout();
      this.layoutStamp = stamp;
    }
    if (resetScroll) this.scrollTo(0, 0);
    else if (due) this.scrollTo(offset.x, offset.y);
    this.refreshSoon();
  }

  private listen(): void {
    if (this.listening) return;
    this.listening = true;
    this.node.on('scrolling', () => this.refreshItem());
    // A window that grew, or has a size at last, shows more.
    this.maskTran!.on('size-changed', () => {
      this.cancelLayout();
      this.cancelLayout = game.onNextFrame(() => this.updateData(this.dataArray, this.centerWhenNotFull));
    });
  }

  private recycleAll(): void {
    for (const item of this.itemMap.values()) {
      if (!isValid(item.node)) continue;
      item.node.active = false;
      this.itemPool.push(item);
    }
    this.itemMap.clear();
    this.itemNodeData.clear();
  }

  /** Everything that the layout depends on; none while something has no size yet. */
  private makeStamp(): unknown[] | null {
    const cell = this.itemPrefab?.root;
    const mask = this.maskTran!;
    const content = this.content!;
    if (!cell || [cell.width, cell.height, mask.width, mask.height].some((length) => length <= 0))
      return null;
    return [
      this.itemPrefab,
      this.columns,
      this.dataArray.length,
      this.centerWhenNotFull,
      mask.width,
      mask.height,
      cell.width,
      cell.height,
      cell.anchorX,
      cell.anchorY,
      content.anchorX,
      content.anchorY,
    ];
  }

  private rebuildLayout(): void {
    const cell = this.itemPrefab!.root;
    const mask = this.maskTran!;
    const content = this.content!;
    const columns = Math.max(0, Math.floor(this.columns));
    this.itemScale = columns > 0 ? mask.width / (columns * cell.width) : 1;
    const width = cell.width * this.itemScale;
    const height = cell.height * this.itemScale;
    this.itemSize = { width, height };
    this.rowItemCount = columns || Math.max(1, Math.floor(mask.width / width));

    const count = this.dataArray.length;
    const usedWidth = width * Math.min(count, this.rowItemCount);
    const gridHeight = height * Math.ceil(count / this.rowItemCount);
    const center = this.centerWhenNotFull;
    const contentWidth = center ? Math.max(mask.width, usedWidth) : width * this.rowItemCount;
    const contentHeight = center ? Math.max(mask.height, gridHeight) : gridHeight;
    const left = center ? (contentWidth - usedWidth) / 2 : 0;
    const top = center ? (contentHeight - gridHeight) / 2 : 0;
    this.startPos = {
      x: -contentWidth * content.anchorX + width * cell.anchorX + left,
      y: contentHeight * (1 - content.anchorY) - height * cell.anchorY - top,
    };
    content.setSize(contentWidth, contentHeight);
  }

  /** Now, and once more when the next frame has settled all sizes. */
  private refreshSoon(): void {
    this.refreshItem();
    this.cancelRefresh();
    this.cancelRefresh = game.onNextFrame(() => this.refreshItem());
  }

  private refreshItem(): void {
    if (!this.ready || this.itemSize.height <= 0) return;
    this.findVisible();
    this.release();
    for (const index of this.visibleIndices) this.acquire(index);
    this.trimPool();
  }

  /** The indices whose cells reach into the window, both seen in the content's space. */
  private findVisible(): void {
    const mask = this.maskTran!;
    const content = this.content!;
    const box = mask.localBox;
    const from = mask.toWorld(box.x, box.y);
    const to = mask.toWorld(box.x + box.width, box.y + box.height);
    const low = content.toLocal(from.x, from.y);
    const high = content.toLocal(to.x, to.y);

    const { width, height } = this.itemSize;
    const { x, y } = this.startPos;
    const rows = Math.ceil(this.dataArray.length / this.rowItemCount);
    const first = Math.max(0, Math.floor((y - high.y - height / 2) / height) + 1);
    const last = Math.min(rows - 1, Math.ceil((y - low.y + height / 2) / height) - 1);
    const firstColumn = Math.max(0, Math.floor((low.x - x - width / 2) / width) + 1);
    const lastColumn = Math.min(this.rowItemCount - 1, Math.ceil((high.x - x + width / 2) / width) - 1);
    this.visibleIndices.length = 0;
    for (let row = first; row <= last; row++) {
      for (let column = firstColumn; column <= lastColumn; column++) {
        const index = row * this.rowItemCount + column;
        if (index < this.dataArray.length) this.visibleIndices.push(index);
      }
    }
  }

  private release(): void {
    const visible = new Set(this.visibleIndices);
    for (const [index, item] of this.itemMap) {
      if (isValid(item.node)) {
        if (visible.has(index)) continue;
        item.node.active = false;
        this.itemNodeData.delete(item.node);
        this.itemPool.push(item);
      }
      this.itemMap.delete(index);
    }
  }

  private acquire(index: number): void {
    const content = this.content!;
    const item = this.itemMap.get(index) ?? this.takeSpare();
    const { node } = item;
    if (node.parent !== content) content.addChild(node);
    const column = index % this.rowItemCount;
    const row = Math.floor(index / this.rowItemCount);
    node.setPosition(
      this.startPos.x + this.itemSize.width * column,
      this.startPos.y - this.itemSize.height * row,
    );
    node.setScale(this.itemScale);
    node.active = true;
    // Before the cell draws itself: one that fails stays in its place instead of being made again and again.
    this.itemMap.set(index, item);
    const data = this.dataArray[index]!;
    const binding = this.itemNodeData.get(node);
    if (!binding || binding.data !== data) {
      this.itemNodeData.set(node, { data, item });
      if (this.itemClickHandler) this.listenTo(node);
      item.init(data);
    }
  }

  private takeSpare(): Item<T> {
    for (let spare = this.itemPool.pop(); spare; spare = this.itemPool.pop()) {
      if (isValid(spare.node)) return spare;
    }
    return this.makeCell();
  }

  private makeCell(): Item<T> {
    const item = this.itemPrefab!.instantiate().getComponent<Item<T>>(Item);
    if (!item) throw new Error('[QBScrollView] The cell prefab carries no Item.');
    return item;
  }

  private trimPool(): void {
    if (this.fresh && this.dataArray.length === 0) return;
    this.fresh = false;
    while (this.itemPool.length > this.rowItemCount) {
      const { node } = this.itemPool.pop()!;
      this.itemNodeData.delete(node);
      this.itemTouchNodes.delete(node);
      if (isValid(node)) node.destroy();
    }
  }

  private listenTo(node: Node): void {
    if (this.itemTouchNodes.has(node)) return;
    this.itemTouchNodes.add(node);
    node.on('touch-end', () => {
      const binding = this.itemNodeData.get(node);
      if (binding) this.itemClickHandler?.call(this.itemClickTarget, binding.data, node, binding.item);
    });
  }
}
