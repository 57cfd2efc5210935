/*
 * Turns the battle's list of effects into coloured vector shapes, one node for each effect id. A
 * new list first retires the nodes whose id is gone, partly into a pool, and then finds or makes
 * nodes for the effects in it. Geometry is redrawn only when kind, damage type or size changes,
 * while position, facing and angle are set for each new list. Lists are compared by identity, so a
 * caller has to pass a new array for a change to show.
 */
import { Node } from '../../engine';
import { type Color, Graphics, rgba } from '../../engine/ui';
import type { BattleEffectSnapshot } from '../sim/snapshot';
import { discard, viewX, viewY } from './viewSpace';

/**
 * Effects beyond this number get no node. They are tried again with each new list, so one left out
 * can still appear once others have gone.
 */
const MAX_LIVE = 96;
const MAX_IDLE = 32;
const LINE_WIDTH = 4;
const EDGE = rgba(20, 18, 28, 200);
const EDGE_WIDTH = 3;
/**
 * Caps the width alone: a crack of 1000 is drawn from -360 to 360, with its heights unchanged.
 */
const WIDEST_CRACK = 720;
/** What comes from higher up shows as soon as it is below this height. */
const HIGHEST_SHOWN = 880;

const PHYSICAL = rgba(242, 212, 146, 210);
const COLORS: Readonly<Record<string, Color>> = {
  fire: rgba(255, 132, 68, 210),
  frost: rgba(102, 218, 255, 210),
  lightning: rgba(200, 155, 255, 210),
  poison: rgba(161, 222, 89, 210),
};

type Points = readonly (readonly [x: number, y: number])[];

/** One path of a shape: filled, or only its line drawn. */
interface Part {
  /**
   * Matters for the coloured pass only; the dark pass strokes both kinds.
   */
  readonly filled: boolean;
  /**
   * Runs twice for one drawing, so it has to lay the same path each time and leave filling and
   * stroking to `drawShape`.
   */
  readonly path: (to: Graphics) => void;
}

const filled = (path: Part['path']): Part => ({ filled: true, path });
const outlined = (path: Part['path']): Part => ({ filled: false, path });

function follow(to: Graphics, points: Points): void {
  points.forEach(([x, y], i) => {
    if (i === 0) to.moveTo(x, y);
    else to.lineTo(x, y);
  });
}

const polygon = (points: Points) =>
  filled((to) => {
    follow(to, points);
    // The dark pass strokes this path; left open, the side from the last point back to the first
    // would have no edge.
    to.close();
  });
const polyline = (points: Points) => outlined((to) => follow(to, points));

type Shape = (effect: BattleEffectSnapshot) => readonly Part[];

const crack: Shape = ({ width }) => {
  const w = Math.min(width, WIDEST_CRACK);
  return [
    polyline([
      [-w / 2, 3],
      [-w / 4, 18],
      [0, 2],
      [w / 4, 22],
      [w / 2, 3],
    ]),
  ];
};

const arrow: Shape = () => [
  polyline([
    [-40, 0],
    [35, 0],
  ]),
  polygon([
    [45, 0],
    [25, 10],
    [25, -10],
  ]),
];

/** x points forward, y up; kinds that are not named here crack the ground. */
const SHAPES: Readonly<Record<string, Shape>> = {
  'hit-area': ({ width, height }) => [outlined((to) => to.rect(-width / 2, 0, width, height))],
  'arcane-drop': () => [
    polygon([
      [0, 20],
      [14, 0],
      [0, -20],
      [-14, 0],
    ]),
    outlined((to) => to.circle(0, 0, 24)),
  ],
  'arcane-ice': () => [
    polygon([
      [35, 0],
      [-20, 14],
      [-10, 0],
      [-20, -14],
    ]),
  ],
  'arcane-lightning': () => [
    polyline([
      [15, 120],
      [-12, 65],
      [14, 68],
      [-12, 0],
    ]),
  ],
  spear: arrow,
  'arcane-arrow': arrow,
  hammer: () => [filled((to) => to.roundRect(-45, 0, 90, 38, 8)), filled((to) => to.rect(-6, 38, 12, 60))],
  axe: () => [
    filled((to) => to.rect(-4, 20, 8, 55)),
    polygon([
      [-18, 75],
      [22, 85],
      [34, 52],
      [8, 58],
      [-18, 65],
    ]),
  ],
  wave: () => [
    polygon([
      [-25, 0],
      [55, 80],
      [-25, 160],
      [10, 80],
    ]),
  ],
};

/** Draws the parts in one colour, each on a dark edge like everything else that moves in the crypt. */
function drawShape(to: Graphics, parts: readonly Part[], color: Color): void {
  to.clear().assign({ fillColor: EDGE, strokeColor: EDGE, lineWidth: LINE_WIDTH + 2 * EDGE_WIDTH });
  for (const { path } of parts) {
    path(to);
    to.stroke();
  }
  to.assign({ fillColor: color, strokeColor: color, lineWidth: LINE_WIDTH });
  for (const { path, filled } of parts) {
    path(to);
    if (filled) to.fill();
    else to.stroke();
  }
}

/** Degrees by which something that points forward has to turn to fly at this angle. */
export function flightTurn(facing: number, angle: number | undefined): number {
  if (angle === undefined) return 0;
  // Facing left mirrors the node, so forward already points to 180 degrees. An angle of 150
  // therefore needs a turn of 150 - 180 = -30.
  return facing < 0 ? angle - 180 : angle;
}

interface EffectSpriteItem {
  readonly node: Node;
  readonly graphics: Graphics;
  // What was drawn last.
  kind: string;
  damageType: string;
  width: number;
  height: number;
}

/** Draws plain shapes for everything that has no art. */
export class BattleSkillEffectsView {
  private readonly nodes = new Map<number, EffectSpriteItem>();
  private pool: EffectSpriteItem[] = [];
  private lastEffects: readonly BattleEffectSnapshot[] | null = null;

  constructor(private readonly root: Node) {}

  /** Does nothing for the list that it drew last. */
  render(effects: readonly BattleEffectSnapshot[]): void {
    if (effects === this.lastEffects) return;
    this.lastEffects = effects;
    const ids = new Set(effects.map(({ id }) => id));
    for (const [id, item] of this.nodes) {
      if (ids.has(id)) continue;
      // A Map allows deleting the current entry during iteration. Retiring comes before acquiring,
      // so that places under `MAX_LIVE` and pooled nodes are free for new effects in the same
      // call.
      this.nodes.delete(id);
      item.node.active = false;
      if (this.pool.length < MAX_IDLE) this.pool.push(item);
      else item.node.destroy();
    }
    for (const effect of effects) {
      const item = this.nodes.get(effect.id) ?? this.acquire(effect);
      if (item) this.draw(item, effect);
    }
  }

  clear(): void {
    for (const { node } of [...this.nodes.values(), ...this.pool]) discard(node);
    this.nodes.clear();
    this.pool = [];
    // Otherwise the same list, rendered again after clearing, would be skipped and nothing would
    // show.
    this.lastEffects = null;
  }

  private acquire({ id, kind }: BattleEffectSnapshot): EffectSpriteItem | null {
    if (this.nodes.size >= MAX_LIVE) return null;
    // A pooled item keeps its last drawing and the fields describing it, so an effect of the same
    // kind, damage type and size reuses the geometry as it is.
    const item = this.pool.pop() ?? this.create();
    item.node.name = `${kind}-${id}`;
    this.nodes.set(id, item);
    return item;
  }

  private create(): EffectSpriteItem {
    const node = this.root.addChild(new Node('SkillEffect'));
    // The size of -1 differs from any ordinary one, so that the first `draw` lays down a shape.
    return { node, graphics: node.addComponent(Graphics), kind: '', damageType: '', width: -1, height: -1 };
  }

  private draw(item: EffectSpriteItem, effect: BattleEffectSnapshot): void {
    const { node, graphics } = item;
    const { kind, damageType, width, height, facing, x, y } = effect;
    const same = item.kind === kind && item.damageType === damageType;
    // A shape that comes to read other fields of the effect needs them compared here too, or its
    // drawing goes stale.
    if (!same || item.width !== width || item.height !== height) {
      Object.assign(item, { kind, damageType, width, height });
      const color = COLORS[damageType] ?? PHYSICAL;
      drawShape(graphics, (SHAPES[kind] ?? crack)(effect), color);
    }
    node.setPosition(viewX(x), viewY(y));
    node.setScale(facing, 1);
    node.angle = flightTurn(facing, effect.travelAngleDegrees);
    node.active = y <= HIGHEST_SHOWN;
  }
}
