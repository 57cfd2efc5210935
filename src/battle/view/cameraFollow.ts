import { clamp } from '../../base/clamp';
import { type BattleEntitySnapshot, heroOf } from '../sim/snapshot';

const FOLLOW_RATE = 10;
const LONGEST_STEP = 0.1;
/** How far the hero may run ahead, as a part of the view's width. */
const LEAD = 0.25;

/** Keeps the hero in view, a little softer than the hero moves. */
export class BattleCameraFollow {
  private centerX: number | undefined;
  private targetId: number | undefined;

  constructor(
    private readonly worldWidth: number,
    private readonly viewportWidth = 720,
    /** How far the view may look past the ends of the world. */
    private readonly edgePadding = viewportWidth / 2,
    private readonly infiniteHorizontal = false,
  ) {}

  /** Where the world has to stand so that `centerX` lies in the middle of the view. */
  get offsetX(): number {
    return this.centerX === undefined ? 0 : this.viewportWidth / 2 - this.centerX;
  }

  update(entities: readonly BattleEntitySnapshot[], seconds: number): number {
    const { targetId } = this;
    const target = targetId === undefined ? heroOf(entities) : entities.find(({ id }) => id === targetId);
    if (!target) return this.offsetX;
    this.targetId = target.id;
    const wanted = this.clampCenter(target.position.x);
    if (this.centerX === undefined) this.centerX = wanted;
    else if (Number.isFinite(seconds) && seconds > 0) {
      const part = 1 - Math.exp(-FOLLOW_RATE * Math.min(seconds, LONGEST_STEP));
      const lead = LEAD * this.viewportWidth;
      const next = this.centerX + (wanted - this.centerX) * part;
      this.centerX = this.clampCenter(clamp(next, wanted - lead, wanted + lead));
    }
    return this.offsetX;
  }

  reset(): void {
    this.centerX = undefined;
    this.targetId = undefined;
  }

  clampCenter(x: number): number {
    if (this.infiniteHorizontal) return x;
    const low = this.viewportWidth / 2 - this.edgePadding;
    const high = this.worldWidth - low;
    return low > high ? this.worldWidth / 2 : clamp(x, low, high);
  }
}
