import { Node } from '../../engine';
import { type Color, Graphics, rgba } from '../../engine/ui';
import type { BattleEffectSnapshot } from '../sim/snapshot';
import { discard, viewX, viewY } from './viewSpace';

const MAX_LIVE = 96;
const MAX_IDLE = 32;
const LINE_WIDTH = 4;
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

function line(to: Graphics, points: Points): Graphics {
  points.forEach(([x, y], i) => {
    if (i === 0) to.moveTo(x, y);
    else to.lineTo(x, y);
  });
  return to;
}

const polygon = (to: Graphics, points: Points) => line(to, points).close().fill();

type Shape = (to: Graphics, effect: BattleEffectSnapshot) => void;

function crack(to: Graphics, { width }: BattleEffectSnapshot): void {
  const w = Math.min(width, WIDEST_CRACK);
  line(to, [
    [-w / 2, 3],
    [-w / 4, 18],
    [0, 2],
    [w / 4, 22],
    [w / 2, 3],
  ]).stroke();
}

function arrow(to: Graphics): void {
  line(to, [
    [-40, 0],
    [35, 0],
  ]).stroke();
  polygon(to, [
    [45, 0],
    [25, 10],
    [25, -10],
  ]);
}

/** x points forward, y up; kinds that are not named here crack the ground. */
const SHAPES: Readonly<Record<string, Shape>> = {
  'hit-area': (to, { width, height }) => to.rect(-width / 2, 0, width, height).stroke(),
  'arcane-drop': (to) => {
    polygon(to, [
      [0, 20],
      [14, 0],
      [0, -20],
      [-14, 0],
    ]);
    to.circle(0, 0, 24).stroke();
  },
  'arcane-ice': (to) =>
    polygon(to, [
      [35, 0],
      [-20, 14],
      [-10, 0],
      [-20, -14],
    ]),
  'arcane-lightning': (to) =>
    line(to, [
      [15, 120],
      [-12, 65],
      [14, 68],
      [-12, 0],
    ]).stroke(),
  spear: arrow,
  'arcane-arrow': arrow,
  hammer: (to) => {
    to.roundRect(-45, 0, 90, 38, 8).fill();
    to.rect(-6, 38, 12, 60).fill();
  },
  axe: (to) => {
    to.rect(-4, 20, 8, 55).fill();
    polygon(to, [
      [-18, 75],
      [22, 85],
      [34, 52],
      [8, 58],
      [-18, 65],
    ]);
  },
  wave: (to) =>
    polygon(to, [
      [-25, 0],
      [55, 80],
      [-25, 160],
      [10, 80],
    ]),
};

/** Degrees by which something that points forward has to turn to fly at this angle. */
export function flightTurn(facing: number, angle: number | undefined): number {
  if (angle === undefined) return 0;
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
    this.lastEffects = null;
  }

  private acquire({ id, kind }: BattleEffectSnapshot): EffectSpriteItem | null {
    if (this.nodes.size >= MAX_LIVE) return null;
    const item = this.pool.pop() ?? this.create();
    item.node.name = `${kind}-${id}`;
    this.nodes.set(id, item);
    return item;
  }

  private create(): EffectSpriteItem {
    const node = this.root.addChild(new Node('SkillEffect'));
    return { node, graphics: node.addComponent(Graphics), kind: '', damageType: '', width: -1, height: -1 };
  }

  private draw(item: EffectSpriteItem, effect: BattleEffectSnapshot): void {
    const { node, graphics } = item;
    const { kind, damageType, width, height, facing, x, y } = effect;
    const same = item.kind === kind && item.damageType === damageType;
    if (!same || item.width !== width || item.height !== height) {
      Object.assign(item, { kind, damageType, width, height });
      const color = COLORS[damageType] ?? PHYSICAL;
      graphics.clear().assign({ fillColor: color, strokeColor: color, lineWidth: LINE_WIDTH });
      (SHAPES[kind] ?? crack)(graphics, effect);
    }
    node.setPosition(viewX(x), viewY(y));
    node.setScale(facing, 1);
    node.angle = flightTurn(facing, effect.travelAngleDegrees);
    node.active = y <= HIGHEST_SHOWN;
  }
}
