import { Generation } from '../../base/generation';
import { type Node, type Tween, tween } from '../../engine';
import type { Prefab } from '../../engine/assets';
import { ClipMask, type ScrollView } from '../../engine/ui';
import { ItemCell } from '../../shell/items/itemCell';
import type { RewardItem } from '../sim/ports';

const CELL = 116;
const CELL_SCALE = 1.1;
const COLUMNS = 5;
const MOST_HEIGHT = 2 * CELL;
/** Upper edge of the grid in the panel. */
const TOP = 65;

/** One after the other the cells light up, dim and stay. */
const REVEAL = { pause: 0.22, appear: 0.4, dim: 0.45, settle: 0.5, dimmed: 130 } as const;

const keyOf = (rewards: readonly RewardItem[]) =>
  JSON.stringify(rewards.map(({ baseId, count, quality, level }) => [baseId, count, quality, level]));

/** The grid of rewards in the settlement window. */
export class SettlementRewards {
  private cells: Node[] = [];
  private shown: readonly RewardItem[] | null = null;
  private key = '';
  private readonly reveals = new Generation();
  private running: Tween<Node>[] = [];

  constructor(
    private readonly scroll: ScrollView,
    private readonly cellPrefab: Prefab,
  ) {
    scroll.node.on('scrolling', () => this.showEnd());
  }

  render(rewards: readonly RewardItem[]): void {
    if (rewards === this.shown) return;
    this.shown = rewards;
    const key = keyOf(rewards);
    // The same rewards come again once their icons are known.
    const changed = key !== this.key;
    if (changed) this.stopReveals(true);
    this.key = key;
    const isNewest = this.reveals.current();

    const { scroll } = this;
    scroll.stop();
    scroll.node.active = rewards.length > 0;
    for (const cell of this.cells.splice(rewards.length)) {
      void cell.getComponent(ItemCell)?.render(null);
      cell.destroy();
    }
    if (rewards.length === 0) return;

    const rows = Math.ceil(rewards.length / COLUMNS);
    const height = Math.min(MOST_HEIGHT, rows * CELL);
    scroll.node.set({ height, x: 0, y: TOP - height / 2 });
    scroll.content!.set({ height: rows * CELL, y: height / 2 });
    // What fits needs no mask, which would cut off the light of rare rewards.
    scroll.node.getComponent(ClipMask)!.enabled = rows * CELL > height;
    const columns = Math.min(COLUMNS, rewards.length);
    const loads = rewards.map((reward, i) => {
      const cell = this.cellAt(i);
      const row = Math.floor(i / COLUMNS);
      cell.setPosition(((i % COLUMNS) - (columns - 1) / 2) * CELL, -(row + 0.5) * CELL);
      if (changed) cell.opacity = 0;
      return cell.getComponent(ItemCell)?.render(reward, {
        countText: `×${reward.count}`,
        hideWhileLoading: true,
      });
    });
    scroll.scrollToTop();
    this.showEnd();
    if (changed) void Promise.all(loads).then(() => this.reveal(isNewest));
  }

  /** With `opaque` the cells stay as they are meant to be; without, they are about to go. */
  stopReveals(opaque: boolean): void {
    this.reveals.next();
    for (const reveal of this.running) reveal.stop();
    this.running = [];
    if (opaque) for (const cell of this.cells) if (cell.isValid) cell.opacity = 255;
  }

  dispose(): void {
    this.stopReveals(false);
    this.cells = [];
    this.shown = null;
  }

  /** The grid ends softly as long as there is more below. */
  private showEnd(): void {
    const { node, offset, maxOffset } = this.scroll;
    const fade = node.child('Fade');
    if (fade) fade.active = maxOffset.y - offset.y > 1;
  }

  private cellAt(index: number): Node {
    const present = this.cells[index];
    if (present) return present;
    const cell = this.cellPrefab.instantiate();
    cell.setScale(CELL_SCALE);
    this.cells.push(this.scroll.content!.addChild(cell));
    return cell;
  }

  private reveal(isNewest: () => boolean): void {
    if (!isNewest() || !this.scroll.node.activeInHierarchy) return;
    this.running = this.cells.map((cell, i) =>
      tween(cell)
        .delay(i * REVEAL.pause)
        .to(REVEAL.appear, { opacity: 255 }, { easing: 'sineOut' })
        .to(REVEAL.dim, { opacity: REVEAL.dimmed }, { easing: 'sineInOut' })
        .to(REVEAL.settle, { opacity: 255 }, { easing: 'sineInOut' })
        .start(),
    );
  }
}
