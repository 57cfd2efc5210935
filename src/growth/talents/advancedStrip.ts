import { clamp } from '../../base/clamp';
import { Component, type Node } from '../../engine';
import type { ScrollView } from '../../engine/ui';
import { type Milestone, milestone, TRACK_WIDTH } from './milestone';
import type { AdvancedTalentCell } from './talentPageState';

const STEP = 162;
/** From the left end to the middle of the first milestone. */
const FIRST = 87;
const WINDOW = 660;
/** Enough for those in sight and one on each side. */
const POOL = 6;
const SCROLL_SECONDS = 0.2;
/** Offsets closer to an end than this are the end. */
const AT_END = 0.5;

/** The strip of advanced talents. There are hundreds, so those in sight share a few nodes. */
export class AdvancedStrip extends Component {
  scroll!: ScrollView;
  line!: Node;
  lineFill!: Node;
  /** The strip moved; whether it can go on to either side, and whether a learned one is in sight. */
  onMoved: (toLeft: boolean, toRight: boolean, showsLearned: boolean) => void = () => {};
  private cells: readonly AdvancedTalentCell[] = [];
  private focus = -1;
  private fillEnd = 0;
  private milestones: readonly Milestone[] = [];

  override onLoad(): void {
    this.milestones = Array.from({ length: POOL }, milestone);
    for (const { node } of this.milestones) this.scroll.content!.addChild(node);
    this.own(this.scroll.node.on('scrolling', () => this.place()));
  }

  /** `offset` is the number of the first one in sight; the strip goes there with every new `focus`. */
  render(cells: readonly AdvancedTalentCell[], offset: number, focus: number): void {
    if (cells === this.cells && focus === this.focus) return;
    const refocus = focus !== this.focus;
    this.cells = cells;
    this.focus = focus;
    const content = this.scroll.content!;
    const width = Math.max(WINDOW, cells.length * STEP + 12);
    const last = cells.findLastIndex(({ learned }) => learned);
    this.fillEnd = last < 0 ? 0 : last === cells.length - 1 ? width : FIRST + last * STEP;
    const resized = content.width !== width;
    content.setSize(width, content.height);
    this.line.set({ width, x: width / 2 });
    this.lineFill.width = this.fillEnd;
    if (refocus || resized) this.scroll.scrollTo(refocus ? offset * STEP : this.scroll.offset.x, 0);
    this.place();
  }

  /** One milestone to the left (-1) or right (1); false at the end. */
  move(direction: -1 | 1): boolean {
    const { x } = this.scroll.offset;
    const most = this.scroll.maxOffset.x;
    if (direction < 0 ? x <= AT_END : x >= most - AT_END) return false;
    this.scroll.scrollTo(x + direction * STEP, 0, SCROLL_SECONDS);
    return true;
  }

  private place(): void {
    const { x: offset } = this.scroll.offset;
    const first = Math.max(0, Math.min(this.cells.length - POOL, Math.floor(offset / STEP)));
    for (const [place, { node, show }] of this.milestones.entries()) {
      const cell = this.cells[first + place];
      node.active = cell !== undefined;
      if (!cell) continue;
      const x = FIRST + (first + place) * STEP;
      node.x = x;
      show(cell, clamp((this.fillEnd - (x - TRACK_WIDTH / 2)) / TRACK_WIDTH, 0, 1));
    }
    const isInSight = (index: number) => Math.abs(FIRST + index * STEP - offset - WINDOW / 2) < WINDOW / 2;
    this.onMoved(
      offset > AT_END,
      offset < this.scroll.maxOffset.x - AT_END,
      this.cells.some(({ learned }, index) => learned && isInSight(index)),
    );
  }
}
