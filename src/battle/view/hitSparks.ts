/*
 * Plays a short film of sparks where a direct hit lands. `show` starts it and `update` moves it on
 * until its frames run out. Slots move between an active list and a pool, so nodes are reused
 * instead of created for each blow. The root and the frames belong to the caller, and the frames
 * are asked for anew each time.
 */
import { Node } from '../../engine';
import type { SpriteFrame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';
import { BattleDamageSource } from '../sim/vocabulary';
import type { DamagePayload } from './battleEvents';
import { discard } from './viewSpace';

const LIMIT = 24;
const FRAMES_PER_SECOND = 30;
/** Hits on one target that follow closer than this share a spark. */
const SHORTEST_GAP = 0.06;
/**
 * Sparks speed up with the fight only this far, so that they can still be seen.
 */
const FASTEST_RATE = 1.5;

const SPARKING = new Set<BattleDamageSource>([BattleDamageSource.Attack, BattleDamageSource.Skill]);

/** Whether a blow was felt, unlike poison or what bounces back. */
export const isDirectHit = ({ amount, sourceTag }: Pick<DamagePayload, 'amount' | 'sourceTag'>) =>
  amount > 0 && SPARKING.has(sourceTag);

/**
 * A slot is either in `active` or in `pool`; its last three fields are overwritten on reuse.
 */
interface HitSparkSlot {
  readonly node: Node;
  readonly sprite: Sprite;
  targetId: number;
  age: number;
  frame: number;
}

/** A short film on whoever was hit, one at a time for each. */
export class BattleHitEffectsView {
  /** In the order in which they began. */
  private active: HitSparkSlot[] = [];
  private pool: HitSparkSlot[] = [];

  constructor(
    private readonly root: Node,
    private readonly getFrames: () => readonly SpriteFrame[],
  ) {}

  /** `direction` is the way in which the blow went. */
  show(
    payload: Pick<DamagePayload, 'amount' | 'sourceTag' | 'targetId' | 'critical'>,
    x: number,
    y: number,
    direction: number,
    strong: boolean,
  ): void {
    const frames = this.getFrames();
    // Checked before anything is released, so a hit that shows nothing also leaves a running spark
    // alone.
    if (!isDirectHit(payload) || frames.length === 0 || !this.root.isValid) return;
    const running = this.active.find(({ targetId }) => targetId === payload.targetId);
    if (running && running.age < SHORTEST_GAP) return;
    if (running) this.release(running);
    // New slots go to the end, so the first is the oldest and gives way.
    if (this.active.length >= LIMIT) this.release(this.active[0]!);

    const slot = this.pool.pop() ?? this.create();
    slot.targetId = payload.targetId;
    slot.age = 0;
    slot.frame = 0;
    slot.sprite.frame = frames[0]!;
    const spread = strong ? 1.5 : 1;
    // Up to `reach` either way: 24 sideways, or 36 for a strong hit.
    const scatter = (reach: number) => reach * (2 * Math.random() - 1) * spread;
    slot.node.setPosition(x + scatter(24), y + scatter(20));
    const size = (strong ? 0.8 : 0.58) * (payload.critical ? 1.25 : 1);
    // A negative direction mirrors the picture. The factor also scales it, so only 1 and -1 keep
    // the size.
    slot.node.setScale(size * direction, size);
    slot.node.active = true;
    this.active.push(slot);
  }

  update(seconds: number, rate: number): void {
    const frames = this.getFrames();
    // Runs backwards because `release` takes slots out of the list on the way.
    for (let i = this.active.length - 1; i >= 0; i--) {
      const slot = this.active[i]!;
      slot.age += seconds * Math.min(rate, FASTEST_RATE);
      const index = Math.floor(FRAMES_PER_SECOND * slot.age);
      // At 30 frames a second, a film of six frames ends at an age of 0.2 s.
      if (index >= frames.length) {
        this.release(slot);
      } else if (index !== slot.frame) {
        slot.frame = index;
        slot.sprite.frame = frames[index]!;
      }
    }
  }

  /**
   * Hidden slots hold nodes as well, so both lists are discarded; a later `show` builds new ones.
   */
  clear(): void {
    for (const { node } of [...this.active, ...this.pool]) discard(node);
    this.active = [];
    this.pool = [];
  }

  private create(): HitSparkSlot {
    const node = this.root.addChild(new Node('HitSpark', { active: false }));
    return { node, sprite: node.addComponent(Sprite, { sizing: 'frame' }), targetId: 0, age: 0, frame: 0 };
  }

  /**
   * The slot must be in `active`, as `splice` would otherwise remove the last one instead.
   */
  private release(slot: HitSparkSlot): void {
    this.active.splice(this.active.indexOf(slot), 1);
    slot.node.active = false;
    this.pool.push(slot);
  }
}
