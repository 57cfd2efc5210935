/*
 * Plays the hero's victory clip three times by setting its time by hand, and reports the end
 * through `complete`. `start` takes the view over from its other animation and movement, and
 * `advance` then has to be fed the passing time. Without a living hero or a usable clip, `start`
 * completes at once.
 */
import type { TrackEntry } from '../../engine/spine';
import { type BattleSnapshot, heroOf } from '../sim/snapshot';
import type { BattleActorStage } from './actorStage';
import type { BattleActorView } from './actorView';

export const VICTORY_ANIMATION = 'win';
const TIMES = 3;

interface VictoryPlayback {
  readonly view: BattleActorView;
  readonly entry: TrackEntry;
  readonly duration: number;
  elapsed: number;
}

/** The hero's joy, which the settlement waits for. */
export class BattleVictory {
  started = false;
  /** Also when nobody is there to rejoice. */
  complete = false;
  private playback: VictoryPlayback | null = null;

  runsOn(view: BattleActorView): boolean {
    return this.playback?.view === view;
  }

  reset(): void {
    this.started = false;
    this.complete = false;
    this.playback = null;
  }

  start({ entities }: BattleSnapshot, { actors, animator }: BattleActorStage): void {
    this.started = true;
    const hero = heroOf(entities);
    const view = hero && hero.hp > 0 ? actors.get(hero.id) : undefined;
    const duration = view?.skeleton.skeletonData?.findAnimation(VICTORY_ANIMATION)?.duration ?? 0;
    // NaN fails `duration > 0`; an infinite clip would never reach its total and leave `complete`
    // false.
    if (!view || view.dying || !(duration > 0) || !Number.isFinite(duration)) {
      this.complete = true;
      return;
    }
    animator.stopTweens(view.root);
    view.animationSerial++;
    view.attackPlaying = false;
    view.currentAttackKind = undefined;
    view.currentAttackId = undefined;
    view.teleportRemaining = 0;
    view.skeleton.node.setPosition(0, 0);
    const entry = view.skeleton.setAnimation(0, VICTORY_ANIMATION, false);
    if (!entry) {
      this.complete = true;
      return;
    }
    entry.timeScale = 1;
    view.currentEntry = entry;
    view.currentAnimation = VICTORY_ANIMATION;
    view.actionLockSeconds = 0;
    // Stops the skeleton's own clock, so that `advance` alone moves the clip.
    view.skeleton.timeScale = 0;
    // The raised weapon would stand across its name.
    view.annotationRoot.active = false;
    this.playback = { view, entry, duration, elapsed: 0 };
    this.advance(0);
  }

  /** By battle time, so that a dying boss slows it as well. The last pose stays. */
  advance(seconds: number): void {
    const { playback } = this;
    if (!playback || this.complete) return;
    const { view, entry, duration } = playback;
    if (!view.root.isValid) {
      this.complete = true;
      return;
    }
    const total = TIMES * duration;
    playback.elapsed = Math.min(total, playback.elapsed + seconds);
    this.complete = playback.elapsed >= total;
    // Clears what earlier poses left on parts that this clip does not key.
    view.skeleton.setToSetupPose();
    // With a duration of 2, 5 seconds elapsed give 5 % 2 = 1. At the end 6 % 2 would be 0, the
    // first pose, so the full duration is set instead.
    entry.trackTime = this.complete ? duration : playback.elapsed % duration;
    view.skeleton.apply();
  }
}
