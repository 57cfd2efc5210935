import { createApplicationLogger } from '../../core/logger';
import { type Node, type Tween, tween } from '../../engine';
import type { TrackEntry } from '../../engine/spine';
import type { BattleActorView } from './actorView';

const logger = createApplicationLogger('SpineBattlePresentation');

/** How fast everything that is drawn moves. */
export class BattlePlayback {
  /** The battle speed that the player chose. */
  speed = 1;
  /** Slower than 1 while heavy hits and dying bosses hold the battle back. */
  motionScale = 1;
  paused = false;
  /** The battle has a result. */
  ended = false;

  get rate(): number {
    return this.speed * this.motionScale;
  }
}

export interface AttackPlayRequest {
  readonly kind: 'normal' | 'skill';
  readonly animation: string;
  readonly fallbackSeconds: number;
  readonly attackId?: number;
  readonly playbackRate?: number;
}

interface PlayOptions {
  readonly loop?: boolean;
  readonly minimumSeconds?: number;
  /** Starts again what plays already. */
  readonly force?: boolean;
  readonly onComplete?: () => void;
  readonly timeScale?: number;
}

/** Turns what actors do into clips. */
export class BattleActorAnimator {
  /** Those that were started here and still run. */
  private readonly ownedTweens = new Set<Tween<Node>>();

  constructor(private readonly playback: BattlePlayback) {}

  /** Returns the seconds for which the clip holds the actor. A clip that is missing gives way to "idle". */
  playAnimation(view: BattleActorView, name: string, options: PlayOptions = {}): number {
    if (!options.force && view.currentAnimation === name) return view.actionLockSeconds;
    const serial = ++view.animationSerial;
    try {
      return this.play(view, name, serial, options);
    } catch (error) {
      if (name !== 'idle') this.playAnimation(view, 'idle', { loop: true, force: true });
      else logger.warn('Animation missing', { name, error });
      return 0;
    }
  }

  private play(view: BattleActorView, name: string, serial: number, options: PlayOptions): number {
    const { loop = false, minimumSeconds = 0, onComplete, timeScale = 1 } = options;
    const entry: TrackEntry | null = view.skeleton.setAnimation(0, name, loop);
    if (!entry) throw new Error(`Spine animation not found: ${name}`);
    entry.timeScale = timeScale;
    const lock = loop ? 0 : Math.max(minimumSeconds, entry.animation.duration / timeScale);
    view.currentEntry = entry;
    view.currentAnimation = name;
    view.actionLockSeconds = lock;
    if (!loop) {
      const complete = () => {
        if (!view.root.isValid || view.animationSerial !== serial) return;
        if (view.attackPlaying) {
          // While the battle goes on, its snapshots say when a strike is over.
          if (this.playback.ended) this.completeAttack(view);
          return;
        }
        view.currentAnimation = '';
        view.actionLockSeconds = 0;
        onComplete?.();
        // No snapshot comes any more that would say what follows.
        if (this.playback.ended && !view.dying) this.playLocomotion(view);
      };
      entry.listener = { complete };
    }
    return lock;
  }

  playLocomotion(view: BattleActorView, force = false): void {
    this.playAnimation(view, view.moving ? 'run' : 'idle', { loop: true, force });
  }

  startAttack(view: BattleActorView, request: AttackPlayRequest): void {
    this.stopTweens(view.root);
    view.attackPlaying = true;
    view.currentAttackKind = request.kind;
    view.currentAttackId = request.attackId;
    view.currentAttackSegment = 0;
    view.currentAttackPhase = 0;
    const lock = this.playAnimation(view, request.animation, {
      minimumSeconds: request.fallbackSeconds,
      force: true,
      timeScale: request.playbackRate || 1,
    });
    if (lock <= 0) this.completeAttack(view);
  }

  completeAttack(view: BattleActorView): void {
    if (view.dying || !view.root.isValid) return;
    this.stopTweens(view.root);
    view.attackPlaying = false;
    view.currentAttackKind = undefined;
    view.currentAttackId = undefined;
    view.currentEntry = null;
    view.currentAttackSegment = 0;
    view.currentAttackPhase = 0;
    view.actionLockSeconds = 0;
    this.playLocomotion(view, true);
  }

  /** Calls back after that many seconds of battle time, unless the node's tweens are stopped before. */
  after(seconds: number, node: Node, callback: () => void): void {
    const one = tween(node).delay(seconds).call(callback);
    this.ownedTweens.add(one.call(() => this.ownedTweens.delete(one)));
    this.syncTween(one);
    one.start();
  }

  stopTweens(target?: Node): void {
    for (const one of this.ownedTweens) {
      if (target && one.target !== target) continue;
      one.stop();
      this.ownedTweens.delete(one);
    }
  }

  /** Brings everything that runs to the present speed. */
  syncTweens(): void {
    for (const one of this.ownedTweens) this.syncTween(one);
  }

  private syncTween(one: Tween<Node>): void {
    one.timeScale = this.playback.paused ? 0 : this.playback.rate;
  }
}
