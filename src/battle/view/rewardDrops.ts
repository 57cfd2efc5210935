import type { Node } from '../../engine';
import type { Prefab } from '../../engine/assets';
import type { RewardItem } from '../sim/ports';
import type { Point } from '../sim/snapshot';
import { BattleDropItemView } from './rewardDropItem';
import { discard, viewX, viewY } from './viewSpace';

const MAX_ACTIVE = 64;
const MAX_IDLE = 32;

const START_GAP = 0.08;
const LONGEST_WAIT = 0.4;

// Seconds since the drop left the corpse.
const HOP = 0.45;
const COLLECT_START = 1.45;
const COLLECT = 0.45;
const END = 1.9;

/** Four times the height of the hop. */
const HOP_CURVE = 480;
/** The last part of the way to the hero, over which a drop fades. */
const FADE_SHARE = 0.4;

interface DropFlight {
  readonly view: BattleDropItemView;
  /** Negative while it waits for its turn. */
  age: number;
  originX: number;
  originY: number;
  landX: number;
}

/** Rewards hop out of a corpse, rest, then fly into the hero. */
export class BattleDropsView {
  /** In the order in which they began. */
  private active: DropFlight[] = [];
  private pool: DropFlight[] = [];
  private target: Point | null = null;
  /** Nothing drops any more in this battle. */
  private ended = false;

  constructor(
    private readonly root: Node,
    private readonly prefab: () => Prefab,
  ) {}

  setTarget(x: number, y: number): void {
    if (this.target?.x !== x || this.target.y !== y) this.target = { x, y };
  }

  /** `position` counts in the world. */
  show({ position, rewards }: { readonly position: Point; readonly rewards: readonly RewardItem[] }): void {
    if (this.ended || !this.root.isValid) return;
    const shown = rewards.filter(({ baseId }) => baseId > 0);
    shown.forEach((reward, i) => {
      if (this.active.length >= MAX_ACTIVE) this.release(0);
      const flight = this.pool.pop() ?? this.create();
      const side = i % 2 === 0 ? -1 : 1;
      flight.originX = viewX(position.x);
      flight.originY = viewY(position.y);
      flight.landX = flight.originX + side * (20 + 40 * Math.random());
      flight.age = -Math.min(START_GAP * i, LONGEST_WAIT);
      const { view } = flight;
      view.bind(reward);
      view.node.setPosition(flight.originX, flight.originY);
      view.node.active = true;
      view.sample(0, flight.age < 0 ? 0 : 1);
      this.active.push(flight);
    });
  }

  advance(seconds: number): void {
    if (!this.root.isValid) {
      this.clear();
      return;
    }
    for (let i = this.active.length - 1; i >= 0; i--) {
      const flight = this.active[i]!;
      if (!flight.view.isValid) {
        this.active.splice(i, 1);
        continue;
      }
      flight.age += seconds;
      if (flight.age >= 0 && !this.move(flight)) this.release(i);
    }
  }

  /** Takes away what still lies there, and lets nothing more drop. */
  finish(): void {
    this.ended = true;
    while (this.active.length > 0) this.release(this.active.length - 1);
  }

  clear(): void {
    this.ended = true;
    this.target = null;
    for (const { view } of [...this.active, ...this.pool]) {
      if (!view.isValid) continue;
      view.reset();
      discard(view.node);
    }
    this.active = [];
    this.pool = [];
  }

  /** False when the drop has arrived, or has nowhere to go. */
  private move({ view, age, originX, originY, landX }: DropFlight): boolean {
    if (age >= END) return false;
    let x = landX;
    let y = originY;
    let alpha = 1;
    if (age < HOP) {
      const share = age / HOP;
      x = originX + (landX - originX) * share;
      y = originY + HOP_CURVE * share * (1 - share);
    } else if (age > COLLECT_START) {
      if (!this.target) return false;
      const share = (age - COLLECT_START) / COLLECT;
      x = landX + (this.target.x - landX) * share ** 2;
      y = originY + (this.target.y - originY) * share ** 2;
      alpha = Math.min(1, (1 - share) / FADE_SHARE);
    }
    view.node.setPosition(x, y);
    view.sample(age, alpha);
    return true;
  }

  private create(): DropFlight {
    const node = this.root.addChild(this.prefab().instantiate());
    const view = node.getComponent(BattleDropItemView);
    if (!view) {
      node.destroy();
      throw new Error('BattleDropItem prefab has no BattleDropItemView');
    }
    return { view, age: 0, originX: 0, originY: 0, landX: 0 };
  }

  private release(index: number): void {
    const [flight] = this.active.splice(index, 1);
    if (!flight) return;
    const { view } = flight;
    view.reset();
    if (!view.isValid) return;
    view.node.active = false;
    if (this.pool.length < MAX_IDLE) this.pool.push(flight);
    else view.node.destroy();
  }
}
