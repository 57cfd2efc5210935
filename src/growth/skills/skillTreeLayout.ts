export interface SkillTreeCell {
  readonly id: number;
  readonly parentId: number;
  readonly learned: boolean;
}

/** In design units, y upwards; the body of a stage has its origin in the middle of its upper edge. */
export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface SkillTreePosition extends Point {
  readonly id: number;
}

export interface SkillTreeRoute {
  /** Where it begins, then three points for each Bezier curve: two controls and the end. */
  readonly points: readonly Point[];
  readonly learned: boolean;
}

/** Whether the stage is the first or the last one shown. */
export interface SkillTreeLayoutOptions {
  readonly first: boolean;
  readonly last: boolean;
}

export interface SkillTreeLayoutResult {
  readonly positions: readonly SkillTreePosition[];
  readonly routes: readonly SkillTreeRoute[];
  /** Where the stage above and the stage below are joined. */
  readonly entry: Point | null;
  readonly exit: Point | null;
  readonly lockY: number;
  readonly height: number;
}

type Shape = 'fan5' | 'fan3' | 'two-root' | 'tree';

const ROOT_Y = -74;
const CHAIN_STEP = 132;
const ENTRY: Point = Object.freeze({ x: 0, y: -30 });
const LOCK_Y: Readonly<Record<Shape, number>> = { fan3: -294, fan5: -270, 'two-root': -264, tree: -264 };

/** Of each child of the root, and of where the chain below it begins. */
const FAN5 = [
  { child: { x: -140, y: -96 }, chain: { x: -260, y: -138 } },
  { child: { x: -120, y: -222 }, chain: { x: -200, y: -348 } },
  { child: { x: 0, y: -212 }, chain: { x: 0, y: -348 } },
  { child: { x: 120, y: -222 }, chain: { x: 200, y: -348 } },
  { child: { x: 140, y: -96 }, chain: { x: 260, y: -138 } },
] as const;

/** Where the cells of one stage stand and how lines join them; passives stand in a grid without lines. */
export function layoutSkillTree(
  cells: readonly SkillTreeCell[],
  passive: boolean,
  { first, last }: SkillTreeLayoutOptions = { first: true, last: false },
): SkillTreeLayoutResult {
  if (passive) return passiveGrid(cells);
  const tree = new StageTree(cells);
  const places = tree.place();
  const lowest = Math.min(...[...places.values()].map(({ y }) => y));
  const exitY = tree.shape === 'fan5' ? -480 : Math.min(-436, lowest - 92);
  const entry = first ? null : ENTRY;
  const exit = last ? null : { x: 0, y: exitY };
  return {
    positions: [...places].map(([id, point]) => ({ id, ...point })),
    routes: routesOf(tree, places, entry, exit),
    entry,
    exit,
    lockY: LOCK_Y[tree.shape],
    height: Math.max(last ? 460 : 480, 84 - lowest),
  };
}

function passiveGrid(cells: readonly SkillTreeCell[]): SkillTreeLayoutResult {
  const columns = 8;
  return {
    positions: cells.map(({ id }, index) => ({
      id,
      x: 1 + 82 * ((index % columns) - 3.5),
      y: -55 - 110 * Math.floor(index / columns),
    })),
    routes: [],
    entry: null,
    exit: null,
    lockY: 0,
    height: 110 * Math.ceil(cells.length / columns),
  };
}

class StageTree {
  readonly shape: Shape;
  /** Cells whose parent stands in another stage, or that have none. */
  readonly roots: readonly SkillTreeCell[];
  private readonly children = new Map<number, SkillTreeCell[]>();
  private readonly places = new Map<number, Point>();

  constructor(readonly cells: readonly SkillTreeCell[]) {
    const ids = new Set(cells.map(({ id }) => id));
    this.roots = cells.filter(({ parentId }) => !ids.has(parentId));
    for (const cell of cells) this.children.set(cell.parentId, [...this.childrenOf(cell.parentId), cell]);
    this.shape = this.findShape();
  }

  childrenOf(id: number): readonly SkillTreeCell[] {
    return this.children.get(id) ?? [];
  }

  place(): ReadonlyMap<number, Point> {
    const [root] = this.roots;
    switch (this.shape) {
      case 'fan5':
        this.put(root!, { x: 0, y: ROOT_Y });
        for (const [index, child] of this.childrenOf(root!.id).entries()) {
          this.put(child, FAN5[index]!.child);
          for (const next of this.childrenOf(child.id)) this.putChain(next, FAN5[index]!.chain);
        }
        break;
      case 'two-root':
        for (const [side, top] of this.roots.entries()) {
          const x = side === 0 ? -150 : 150;
          this.put(top, { x, y: ROOT_Y });
          for (const [index, child] of this.childrenOf(top.id).entries())
            this.putChain(child, { x: x + (index === 0 ? -70 : 70), y: -216 });
        }
        break;
      case 'fan3':
        this.put(root!, { x: 0, y: ROOT_Y });
        for (const [index, child] of this.childrenOf(root!.id).entries())
          this.putChain(child, { x: 160 * (index - 1), y: index === 1 ? -246 : -206 });
        break;
      case 'tree':
        this.placeTidily();
    }
    return this.places;
  }

  private findShape(): Shape {
    const { roots } = this;
    const inner = roots.flatMap(({ id }) => this.childrenOf(id));
    const outer = inner.flatMap(({ id }) => this.childrenOf(id));
    const simple =
      roots.length + inner.length + outer.length === this.cells.length &&
      inner.every(({ id }) => this.childrenOf(id).length <= 1) &&
      outer.every(({ id }) => this.childrenOf(id).length === 0);
    if (!simple) return 'tree';
    const fans = roots.map(({ id }) => this.childrenOf(id).length).join(' ');
    return ({ '5': 'fan5', '2 2': 'two-root', '3': 'fan3' } as const)[fans] ?? 'tree';
  }

  private put({ id }: SkillTreeCell, point: Point): void {
    if (!this.places.has(id)) this.places.set(id, point);
  }

  private putChain(cell: SkillTreeCell, point: Point): void {
    this.put(cell, point);
    for (const child of this.childrenOf(cell.id))
      this.putChain(child, { x: point.x, y: point.y - CHAIN_STEP });
  }

  /** Leaves side by side, every parent above the middle of its children. */
  private placeTidily(): void {
    const step = 140;
    const widest = 520;
    const met = new Set<number>();
    const found: SkillTreePosition[] = [];
    let leaves = 0;
    const visit = (cell: SkillTreeCell, depth: number): number => {
      met.add(cell.id);
      const columns: number[] = [];
      for (const child of this.childrenOf(cell.id))
        if (!met.has(child.id)) columns.push(visit(child, depth + 1));
      const x = columns.length > 0 ? (columns[0]! + columns.at(-1)!) / 2 : step * leaves++;
      found.push({ id: cell.id, x, y: ROOT_Y - step * depth });
      return x;
    };
    // After the roots come cells that are each other's parents.
    for (const cell of [...this.roots, ...this.cells]) if (!met.has(cell.id)) visit(cell, 0);
    const squeeze = Math.min(1, widest / (step * Math.max(1, leaves - 1)));
    for (const { id, x, y } of found)
      this.places.set(id, { x: (x - (step / 2) * (leaves - 1)) * squeeze, y });
  }
}

function routesOf(
  tree: StageTree,
  places: ReadonlyMap<number, Point>,
  entry: Point | null,
  exit: Point | null,
): SkillTreeRoute[] {
  const isLeaf = ({ id }: SkillTreeCell) => tree.childrenOf(id).length === 0;
  const outermost = Math.max(0, ...tree.cells.filter(isLeaf).map(({ id }) => Math.abs(places.get(id)!.x)));
  const routes: SkillTreeRoute[] = [];
  for (const cell of tree.cells) {
    const to = places.get(cell.id)!;
    const from = places.get(cell.parentId);
    const { learned } = cell;
    if (from) {
      const sideways = tree.shape === 'fan3' && cell.parentId === tree.roots[0]!.id;
      const bend = { x: to.x, y: from.y };
      routes.push({ points: sideways ? [from, bend, bend, to] : [from, from, to, to], learned });
    } else if (entry) {
      const bend = { x: 0, y: to.y };
      routes.push({ points: [entry, bend, bend, to], learned });
    }
    if (exit && isLeaf(cell)) {
      const reach = Math.abs(to.x);
      // Lines from both sides run into each other; a little deeper, they stay apart.
      const deeper = reach > 0 && (tree.shape === 'fan5' ? reach < outermost : reach === outermost);
      routes.push({ points: wayOut(to, exit.y - (deeper ? 8 : 0)), learned });
    }
  }
  return routes;
}

/** How far the controls of a quarter circle stand from its ends, for a radius of 1. */
const QUARTER_CIRCLE = 0.5522848;

/** Straight down from a leaf, around a bend, and across to the middle. */
function wayOut(leaf: Point, floor: number): Point[] {
  const start = { x: leaf.x, y: leaf.y - 44 };
  const end = { x: 0, y: floor };
  const radius = Math.min(120, Math.abs(leaf.x), Math.max(0, start.y - floor));
  if (radius === 0) return [start, start, end, end];
  const inwards = -Math.sign(leaf.x);
  const control = QUARTER_CIRCLE * radius;
  const above = { x: start.x, y: floor + radius };
  const beside = { x: start.x + inwards * radius, y: floor };
  return [
    start,
    start,
    above,
    above,
    { x: above.x, y: above.y - control },
    { x: beside.x - inwards * control, y: floor },
    beside,
    beside,
    end,
    end,
  ];
}
