/*
 * Draws section states into two scroll views and keeps the section and cell nodes for reuse by
 * stage and skill id. `onAhead` can make the nodes in small steps beforehand, and `render` hides
 * everything, then shows and places what the states contain. Lines between stages need the
 * positions of both, so a stage's lines are drawn one turn later than its cells. `focus` relies on
 * positions set by `render`.
 */
import { Component, type Node, type Undo } from '../../engine';
import type { ScrollView } from '../../engine/ui';
import { ScaleFeedback } from '../../ui/widgets/scaleFeedback';
import { type SkillCell, skillCell } from './skillCell';
import type { SkillCellState, SkillSectionState } from './skillPageState';
import { type SkillSection, skillSection } from './skillSectionNode';
import { layoutSkillTree, type SkillTreeLayoutResult, type SkillTreeRoute } from './skillTreeLayout';

const TOP = 8;
const GAP = 22;
/** The skill to which the tree has gone shows itself once the page is there. */
const FOUND = { delay: 0.3, scale: 1.16, seconds: 0.2, times: 2 } as const;

interface Placed {
  readonly section: SkillSection;
  readonly layout: SkillTreeLayoutResult;
  readonly routes: SkillTreeRoute[];
}

/** Draws the stages below one another in one scroll view and the passives in another. Nodes are made once. */
export class SkillTreeDrawing extends Component {
  tree!: ScrollView;
  passives!: ScrollView;
  /** What it will most likely have to draw. */
  expected: readonly SkillSectionState[] = [];
  onSelect: (id: number) => void = () => {};
  onReset: (stage: number) => void = () => {};
  /**
   * Filled on demand and never emptied here; what a later state lacks stays in the map, hidden.
   */
  private readonly sections = new Map<number, SkillSection>();
  private readonly cells = new Map<number, SkillCell>();
  private readonly feedback = new ScaleFeedback();
  private stopFeedback: Undo = () => {};

  /**
   * Yields after each cell so that the work can be spread out. The closing `render` places what
   * was made, and any later `render` finds the nodes ready.
   */
  override *onAhead(): Generator<void> {
    const states = this.expected;
    for (const { stage, cells } of states) {
      if (stage > 0) this.sectionOf(stage);
      for (const state of cells) {
        this.cellFor(state).show(state);
        yield;
      }
    }
    this.render(states);
  }

  render(states: readonly SkillSectionState[]): void {
    const stages = states.filter(({ stage }) => stage > 0);
    // Hides all nodes first, so that stages and skills absent from the new states disappear
    // without being tracked.
    for (const { node } of [...this.sections.values(), ...this.cells.values()]) node.active = false;

    let offset = TOP;
    let above: Placed | null = null;
    for (const [index, state] of stages.entries()) {
      const options = { first: index === 0, last: index === stages.length - 1 };
      const layout = layoutSkillTree(state.cells, false, options);
      const section = this.sectionOf(state.stage);
      // Stages run downwards from the top, hence the negative offset. With the first at 8 and 540
      // high, the second starts at 8 + 540 + 22 = 570.
      section.node.set({ active: true, y: -offset });
      section.show(state, layout);
      // The routes are copied because `join` adds a line to them, while the layout's own list is
      // read-only.
      const placed = { section, layout, routes: [...layout.routes] };
      // Must come before the lines of the stage above are drawn, and after this section has its y,
      // from which the end of the joining line is computed.
      if (above) join(above, placed, state);
      above?.section.lines.render(above.routes);
      this.place(state.cells, layout, section.body);
      offset += section.node.height + GAP;
      above = placed;
    }
    // The last stage has no successor to trigger its drawing in the loop.
    above?.section.lines.render(above.routes);

    const passives = states.find(({ stage }) => stage < 0)?.cells ?? [];
    const grid = layoutSkillTree(passives, true);
    this.place(passives, grid, this.passives.content!);
    setHeight(this.tree, offset);
    setHeight(this.passives, grid.height);
  }

  cellOf(id: number): Node | null {
    return this.cells.get(id)?.node ?? null;
  }

  /** Brings a skill of the tree to the middle; false while it is not there. */
  focus(id: number): boolean {
    const cell = this.cellOf(id);
    const body = cell?.parent;
    const section = body?.parent;
    const window = this.tree.node;
    // Refuses passives, which stand in the other scroll view, and a window that has no height yet,
    // where the middle cannot be computed.
    if (!cell || !body || !section || body === this.passives.content || window.height <= 0) return false;
    // Adds up the offsets from cell to scroll content: -570, -60 and -348 give a depth of 978, and
    // a window of 900 then scrolls to 528.
    const depth = -(section.y + body.y + cell.y);
    this.tree.scrollTo(0, depth - window.height / 2);
    this.endFeedback();
    const { delay, scale, seconds, times } = FOUND;
    // The pulse is left out when the tree still stands at its top after the scroll.
    if (this.tree.offset.y > 0)
      this.stopFeedback = this.scheduleOnce(() => this.feedback.pulse(cell, scale, seconds, times), delay);
    return true;
  }

  override onDisable(): void {
    this.endFeedback();
  }

  /**
   * Cancels a pulse that is still waiting and resets one that has begun, so a new focus or a
   * disabled component leaves no cell scaled.
   */
  private endFeedback(): void {
    this.stopFeedback();
    this.feedback.reset();
  }

  private sectionOf(stage: number): SkillSection {
    let section = this.sections.get(stage);
    if (!section) {
      // Reads `onReset` at the click, so a handler assigned after the section was made still takes
      // effect.
      section = skillSection(stage, () => this.onReset(stage));
      this.sections.set(stage, section);
      this.tree.content!.addChild(section.node);
    }
    return section;
  }

  private place(states: readonly SkillCellState[], { positions }: SkillTreeLayoutResult, parent: Node): void {
    const places = new Map(positions.map((position) => [position.id, position]));
    for (const state of states) {
      const cell = this.cellFor(state);
      // Cells are made under the tree's content and move to their section or to the passives here,
      // on first placement.
      if (cell.node.parent !== parent) parent.addChild(cell.node);
      const { x, y } = places.get(state.id)!;
      cell.node.set({ active: true, x, y });
      cell.show(state);
    }
  }

  private cellFor({ id, kind }: SkillCellState): SkillCell {
    const known = this.cells.get(id);
    if (known) return known;
    const cell = skillCell(kind);
    cell.node.active = false;
    this.tree.content!.addChild(cell.node);
    cell.node.on('click', () => this.onSelect(id));
    this.cells.set(id, cell);
    return cell;
  }
}

/** The line from the stage above belongs to that one, so that it runs below the heading between the two. */
function join(above: Placed, below: Placed, { cells }: SkillSectionState): void {
  const { exit } = above.layout;
  const { entry } = below.layout;
  if (!exit || !entry) return;
  // Converts the entry into the upper body's coordinates. Both bodies sit equally far below their
  // roots, so the difference of the roots is enough: -30 - 570 + 8 = -592.
  const end = { x: entry.x, y: entry.y + below.section.node.y - above.section.node.y };
  const learned = cells.some((cell) => cell.learned && cell.kind === 'active');
  above.routes.push({ points: [exit, exit, end, end], learned });
}

function setHeight({ content, node }: ScrollView, height: number): void {
  // The content is at least as tall as its window, even when there is little or nothing to show.
  content!.setSize(content!.width, Math.max(height, node.height));
}
