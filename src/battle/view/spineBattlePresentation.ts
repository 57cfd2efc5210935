/*
 * Feeds a battle to the screen by two routes: events start what happens once, such as popups,
 * sparks, strokes and deaths, and `render` places whatever the snapshot says is there.
 * `advanceFrame` turns the application's seconds into battle seconds, slowed by hit stop and boss
 * death, and moves the views by several clocks. Both routes share the stage's actors and one
 * `BattlePlayback`, which `syncPlayback` hands on to the skeletons. `prepareDefinition` comes
 * before the first event, as it supplies popup font, step length and skill executors; `attach` and
 * `detach` then enclose one battle.
 */
import type { Node } from '../../engine';
import { rgba } from '../../engine/ui';
import type { BattleDefinition } from '../sim/definition';
import type { BattleEvent, BattleEventBus } from '../sim/eventBus';
import type { BattlePresentationPort, BattleRenderInfo, RewardItem } from '../sim/ports';
import type { BattleEntitySnapshot, BattleSnapshot, Point } from '../sim/snapshot';
import {
  BattleDamageOutcome,
  BattleDamageSource,
  BattleRank,
  BattleTeamId,
  isStrong,
} from '../sim/vocabulary';
import { resolveSpineBattleActions, type SpineClipInfo } from './actionTimelines';
import { BattlePlayback } from './actorAnimation';
import { BattleActorStage } from './actorStage';
import { projectBattleAvoidedText, projectBattleDamageText, projectBattleHealingText } from './actorTexts';
import { applyModelScale, type BattleActorView, renderShadow, TELEPORT_DROP_SECONDS } from './actorView';
import { uncoverNames } from './annotationCrowd';
import type { SpineBattleAssetPort } from './assetPreloading';
import type { BattleViewEvents, DamagePayload } from './battleEvents';
import {
  BattleBossDeathSlowMotion,
  BattleHitStop,
  type BattleScreenShake,
  frameSecondsOf,
} from './battleFeel';
import type { BattleCameraFollow } from './cameraFollow';
import { BattlePopupView, type PopupKind } from './combatText';
import type { BattleDisplayLayers } from './displayLayers';
import { BattleHitEffectsView, isDirectHit } from './hitSparks';
import { interpolateBattleEntities } from './renderInterpolation';
import { BattleDropsView } from './rewardDrops';
import { BattleSpineEffectsView } from './spineEffects';
import { BattleSkillEffectsView } from './vectorEffects';
import { BattleVictory } from './victoryPlayback';
import { viewX, viewY } from './viewSpace';

/** What moves the picture as a whole. */
export interface BattleCameraRig {
  /**
   * Takes the follow's sideways offset plus the shake's offset in both directions.
   */
  readonly root: Node;
  readonly follow: BattleCameraFollow;
  readonly shake?: BattleScreenShake;
}

/**
 * What avoided damage looks like; an outcome that is not listed is shown as a miss.
 */
const AVOIDED_POPUP_KIND: Readonly<Partial<Record<BattleDamageOutcome, PopupKind>>> = {
  [BattleDamageOutcome.Missed]: 'miss',
  [BattleDamageOutcome.Blocked]: 'shield',
  [BattleDamageOutcome.Immune]: 'immune',
  [BattleDamageOutcome.Invincible]: 'immune',
};

const CAST_COLOR = rgba(111, 224, 224);
/**
 * Playback speed counts only up to this for the pulse clock in `advanceFrame`.
 */
const FASTEST_PULSE = 1.5;
/**
 * In seconds, for the clip as well as for the timer that stands in for its end.
 */
const SHORTEST_DEATH = 0.9;
/**
 * In seconds; the least that goes into the hero's `deathRemainingSeconds`.
 */
const HERO_DEATH = 3;
/** So many at once are enough to do for a frame. */
const MANY_HITS = 4;
/** How much larger than it appeared a clone bursts. */
const BURST_SIZE = 2;
/** Rewards fly to the middle of the hero. */
const HERO_MIDDLE = 45;

/** How each skill works, by its id. */
export const skillExecutors = ({ combatConfig }: BattleDefinition): Map<number, string> =>
  new Map(Object.values(combatConfig?.skills ?? {}).map(({ id, executor }) => [id, executor.key]));

/** Draws a battle and sets its pace. */
export class SpineBattlePresentation implements BattlePresentationPort {
  /**
   * The stage holds this same object, so a new speed or pause is seen there without being passed
   * on.
   */
  private readonly playback = new BattlePlayback();
  private readonly stage: BattleActorStage;
  private readonly skillEffects: BattleSkillEffectsView;
  private readonly spineEffects: BattleSpineEffectsView;
  private readonly popups: BattlePopupView;
  private readonly hitEffects: BattleHitEffectsView;
  private readonly drops: BattleDropsView;
  private readonly victory = new BattleVictory();
  private readonly bossDeath = new BattleBossDeathSlowMotion();
  /**
   * Knows no skill until `prepareDefinition` replaces it.
   */
  private hitStop = new BattleHitStop(new Map());
  private unsubscribers: (() => void)[] = [];
  /**
   * Compared by identity: the same object again means a frame between two ticks. It also still
   * holds a clone that has just vanished, for `showBurst`.
   */
  private lastSnapshot: BattleSnapshot | null = null;
  /**
   * The follow's share of the camera's place, kept apart so that a shake can be taken away without
   * losing it.
   */
  private cameraOffsetX = 0;
  /** Since the last frame. */
  private hits = 0;

  constructor(
    private readonly layers: BattleDisplayLayers,
    private readonly assets: SpineBattleAssetPort,
    private readonly camera?: BattleCameraRig,
  ) {
    this.popups = new BattlePopupView(layers.text);
    this.stage = new BattleActorStage(layers, assets, this.popups, this.playback);
    this.skillEffects = new BattleSkillEffectsView(layers.effects);
    // Art and geometry are handed over as functions, so each is looked up when an effect needs it
    // and not when the battle view is built.
    this.spineEffects = new BattleSpineEffectsView(
      layers.effects,
      (key) => assets.getSpineEffect(key),
      (id) => this.stage.geometryOf(id),
    );
    this.hitEffects = new BattleHitEffectsView(layers.effects, () => assets.getHitFrames());
    this.drops = new BattleDropsView(layers.drops, () => assets.getDropPrefab());
  }

  // ---- for the session ----

  /** Gives the actors the timelines of their clips. */
  prepareDefinition(definition: BattleDefinition): BattleDefinition {
    this.popups.prepare(this.assets.getPopupFont());
    this.spineEffects.configure(definition);
    this.hitStop = new BattleHitStop(skillExecutors(definition));
    return resolveSpineBattleActions(definition, (key) => this.clipsOf(key));
  }

  private clipsOf(skeletonKey: string): SpineClipInfo[] {
    const { animations, json } = this.assets.getSkeletonData(skeletonKey);
    return animations.map(({ name, duration }) => {
      // Clip events come from the raw JSON by the clip's name; a clip without any there gets an
      // empty list.
      return { name, duration, events: json.animations?.[name]?.events ?? [] };
    });
  }

  /**
   * Drops earlier subscriptions first: attached twice, every event would otherwise be answered
   * twice. The pace is reset too, so no slow motion carries over from the battle before.
   */
  attach(eventBus: BattleEventBus): void {
    this.unsubscribe();
    this.resetPace();
    // Ties the payload's type to the event's name and collects the function that undoes the
    // subscription.
    const on = <K extends keyof BattleViewEvents>(
      type: K,
      react: (payload: BattleViewEvents[K], event: BattleEvent<BattleViewEvents[K]>) => void,
    ) =>
      this.unsubscribers.push(
        eventBus.subscribe<BattleViewEvents[K]>(type, (event) => react(event.payload, event)),
      );
    const { stage, playback } = this;

    on('combat/action-cue', ({ skillId, sourceId }, event) => {
      // What monsters do with their bare hands shows no more than the hit.
      const own = stage.actors.get(sourceId)?.team === BattleTeamId.Player;
      // A cue without a skill passes only if its source is a known actor of the player's team; an
      // unknown source counts as a monster.
      if (skillId !== undefined || own) this.spineEffects.enqueue(event);
    });
    on('combat/teleported', ({ entityId, visualHeight }) => {
      const view = stage.living(entityId);
      if (!view) return;
      view.teleportRemaining = TELEPORT_DROP_SECONDS;
      view.teleportHeight = visualHeight;
      // This frame is drawn before time moves it: it would flash up on the ground.
      view.skeleton.node.setPosition(0, visualHeight);
    });
    on('skill/cast', ({ entityId, name }) =>
      stage.showPopup(entityId, name, 'custom', { color: CAST_COLOR }),
    );
    on('entity/spawned', (payload) => stage.createActor(payload.entityId, payload));
    on('combat/attacked', ({ sourceId, animation, durationSeconds, attackId, animationSpeed }) => {
      const view = stage.living(sourceId);
      if (!view) return;
      stage.animator.startAttack(view, {
        kind: 'normal',
        animation,
        fallbackSeconds: durationSeconds,
        attackId,
        playbackRate: animationSpeed,
      });
    });
    on('combat/avoided', ({ targetId, outcome }) =>
      stage.showPopup(targetId, projectBattleAvoidedText(outcome), AVOIDED_POPUP_KIND[outcome] ?? 'miss'),
    );
    on('combat/damaged', (payload, { tick }) => this.onDamaged(payload, tick));
    on('combat/healed', (payload) =>
      stage.showPopup(payload.entityId, projectBattleHealingText(payload), 'heal'),
    );
    on('combat/died', ({ entityId }) => this.onDied(entityId));
    on('entity/despawned', ({ entityId }, { tick }) => {
      const view = stage.living(entityId);
      if (!view) return;
      // `onDamaged` noted the tick of the actor's last effect damage. Damage and vanishing both in
      // tick 40 make a burst; vanishing in tick 41 does not.
      if (view.blastTick === tick) this.showBurst(entityId);
      stage.destroyActor(entityId, view);
    });
    on('battle/completed', () => {
      this.camera?.shake?.stop();
      this.hitStop.stop();
      // With the hit stop over, only a boss's death may still slow the picture.
      this.setMotionScale(this.bossDeath.scale);
      // No snapshot comes any more: who is striking ends its stroke by itself.
      playback.ended = true;
      // `setMotionScale` does nothing when the scale stays the same, so the skeletons are synced
      // here in any case once `ended` is set.
      this.syncPlayback();
    });
  }

  render(snapshot: BattleSnapshot, { frameDeltaSeconds, interpolationAlpha }: BattleRenderInfo): void {
    const { stage } = this;
    // With a result there is no next tick to move towards, so positions are taken as they are.
    // Otherwise the interpolated list must keep order and length, and return an unmoved entity as
    // the same object: the loop below compares by index and identity.
    const entities = snapshot.result
      ? snapshot.entities
      : interpolateBattleEntities(snapshot.entities, interpolationAlpha);
    this.aimDrops(snapshot, entities);
    this.moveCamera(entities, frameDeltaSeconds);
    const isNew = snapshot !== this.lastSnapshot;
    if (isNew) {
      this.lastSnapshot = snapshot;
      const live = new Set(snapshot.entities.map(({ id }) => id));
      for (const [id, view] of [...stage.actors]) {
        // An actor that is dying is missing from the snapshot but stays: its clip or its timer
        // removes it.
        if (!live.has(id) && !view.dying) stage.destroyActor(id, view);
      }
    }
    entities.forEach((entity, i) => {
      // Between two ticks only those change who are on their way.
      if (!isNew && entity === snapshot.entities[i]) return;
      const view = stage.createActor(entity.id, entity);
      // Once the victory playback runs on an actor, it owns the pose; only the shadow is still
      // drawn from the snapshot.
      if (this.victory.runsOn(view)) renderShadow(view, entity);
      else if (isNew) stage.renderActor(view, entity);
      else stage.placeActor(view, entity);
    });
    // No tick follows a result, and with it nothing that would let the crowd go.
    stage.paceCrowd(this.hits >= MANY_HITS && !snapshot.result);
    // Reset after the crowd was paced: four damages since the last frame call for it, three do
    // not.
    this.hits = 0;
    if (isNew) this.showOpponent(entities);
    // The Spine view returns the effects it has no art for, and those are drawn as plain shapes.
    this.skillEffects.render(this.spineEffects.render(snapshot.effects, snapshot.tick, entities));
    // Comes last, when the actors of the final snapshot are in place, and only once, since later
    // frames bring the same result.
    if (snapshot.result?.outcome === 'victory' && !this.victory.started) this.victory.start(snapshot, stage);
  }

  /**
   * Leaves speed and pause as they were set; everything that belongs to the battle goes. The
   * camera's root is checked because it may have been destroyed before.
   */
  detach(): void {
    this.unsubscribe();
    this.resetPace();
    if (this.camera?.root.isValid) this.camera.root.setPosition(0, 0);
    this.skillEffects.clear();
    this.spineEffects.clear();
    this.popups.clear();
    this.lastSnapshot = null;
    this.hitEffects.clear();
    this.drops.clear();
    this.stage.clear();
    this.layers.clear();
  }

  // ---- for the application ----

  advanceFrame(frameSeconds: number): number {
    // Returns the seconds the battle may move on, 0 while paused. An elapsed 0.02 at hit scale
    // 0.25, boss scale 1 and speed 2 gives 0.02 * 0.25 * 2 = 0.01.
    const { playback, stage } = this;
    if (playback.paused) return 0;
    const elapsed = frameSecondsOf(frameSeconds);
    const hitScale = this.hitStop.advance(elapsed).scale;
    const bossScale = this.bossDeath.advance(elapsed).scale;
    // The stronger slowdown wins and they do not multiply: 0.5 and 0.25 give 0.25, not 0.125.
    const scale = Math.min(hitScale, bossScale);
    this.setMotionScale(scale);
    const seconds = elapsed * scale * playback.speed;

    // Each keeps time in its own way: sparks and rewards go on while a heavy hit holds the battle back, and
    // numbers can be read at any speed.
    this.hitEffects.update(elapsed * bossScale, playback.speed);
    this.drops.advance(elapsed * playback.speed);
    this.popups.update(frameSeconds);
    this.spineEffects.advance(seconds);
    // Three clocks: unslowed time, pulse time with its speed capped, and battle time. At speed 3
    // and full scale, 0.02 elapsed becomes 0.02, 0.03 and 0.06.
    stage.advance(elapsed, elapsed * scale * Math.min(playback.speed, FASTEST_PULSE), seconds);
    this.victory.advance(seconds);
    return seconds;
  }

  setPlaybackState(speed: number, paused: boolean): void {
    this.playback.speed = speed;
    this.playback.paused = paused;
    this.syncPlayback();
    // Otherwise the picture could stand shifted for as long as the pause lasts.
    if (paused) this.clearShake();
  }

  setShakeEnabled(enabled: boolean): void {
    this.camera?.shake?.setEnabled(enabled);
    if (!enabled) this.clearShake();
  }

  showRewardDrops(drop: { readonly position: Point; readonly rewards: readonly RewardItem[] }): void {
    this.drops.show(drop);
  }

  finishRewardDrops(): void {
    this.drops.finish();
  }

  isVictoryPresentationComplete(): boolean {
    return this.victory.complete;
  }

  // ---- what happens in the battle ----

  private onDamaged(payload: DamagePayload, tick: number): void {
    const { stage } = this;
    const { sourceId, targetId, shieldAmount, healthAmount, critical } = payload;
    this.hits++;
    this.camera?.shake?.onDamage(payload, tick);
    // Looked up among all actors, the dying included, so sparks still show on a body that is
    // falling.
    const target = stage.actors.get(targetId);
    const source = sourceId === undefined ? undefined : stage.actors.get(sourceId);
    // While a boss dies its slow motion rules alone; a hit must not hold the battle back on top of
    // it.
    if (!this.bossDeath.active) {
      const byHero = sourceId === stage.controlledPlayerId && target?.team === BattleTeamId.Enemy;
      this.hitStop.onDamage(payload, tick, byHero);
    }
    // Remembered for the despawn event, which asks whether the actor struck in its last tick.
    if (source && payload.sourceTag === BattleDamageSource.Effect) source.blastTick = tick;
    if (target?.root.isValid) this.showHit(payload, target, source);
    // A hit that a shield takes in part shows two numbers: 30 on the shield and 50 on health make
    // a "-30" and a damage text.
    if (shieldAmount > 0) stage.showPopup(targetId, `-${shieldAmount}`, 'shield');
    if (healthAmount > 0)
      stage.showPopup(targetId, projectBattleDamageText(payload), critical ? 'critical' : 'damage');
  }

  private showHit(
    payload: DamagePayload,
    target: BattleActorView,
    source: BattleActorView | undefined,
  ): void {
    const strong = isStrong(target.targetRank);
    const { x, y } = target.root;
    // Away from the source: -1 when it stands to the right. With no source, or one at the same
    // `x`, it is 1.
    const direction = source?.root.isValid && source.root.x > x ? -1 : 1;
    this.hitEffects.show(payload, x, y + (strong ? 90 : 60), direction, strong);
    // Sparks are for all damage, but only a direct hit makes a living body pulse and recoil.
    if (target.dying || !isDirectHit(payload)) return;
    target.hitPulse.trigger();
    target.recoil.trigger(direction);
    applyModelScale(target);
  }

  /** Whoever strikes in the very tick in which it vanishes has burst: in the light in which it appeared. */
  private showBurst(id: number): void {
    // Searches the snapshot rendered last. A clone that came and went between two renders is not
    // in it and vanishes without a burst.
    const clone = this.lastSnapshot?.entities.find((entity) => entity.id === id);
    if (!clone?.summon) return;
    const { summon, position, facing } = clone;
    // Position and facing are spread after `summon`, so where both carry a field, the place where
    // the clone stood last counts.
    this.spineEffects.flare({ sourceId: id, ...summon, ...position, facing }, BURST_SIZE);
  }

  private onDied(id: number): void {
    const { stage, playback } = this;
    const view = stage.living(id);
    if (!view) return;
    if (view.team === BattleTeamId.Enemy && view.targetRank === BattleRank.Boss) {
      this.bossDeath.trigger(id);
      // Ends a running hit stop, which could otherwise hold the picture back further than the slow
      // motion.
      this.hitStop.stop();
      this.setMotionScale(this.bossDeath.scale);
    }
    const isHero = id === stage.controlledPlayerId;
    const remove = () => stage.destroyActor(id, view);
    stage.animator.stopTweens(view.root);
    // Set before the next `render`, which would otherwise destroy the actor as soon as the
    // snapshot lacks it.
    view.dying = true;
    view.hitPulse.reset();
    applyModelScale(view);
    view.annotationRoot.active = false;
    view.attackPlaying = false;
    view.currentAttackKind = undefined;
    const lock = stage.animator.playAnimation(view, 'died', {
      minimumSeconds: SHORTEST_DEATH,
      force: true,
      onComplete: isHero ? undefined : remove,
    });
    // The hero is not removed when the clip ends. A lock of 4 at speed 2 lasts 2 seconds, so 3 are
    // kept; a lock of 8 gives 4.
    if (isHero) view.deathRemainingSeconds = Math.max(HERO_DEATH, lock / playback.speed);
    // In case the clip never says that it is over.
    else stage.animator.after(Math.max(SHORTEST_DEATH, lock) + 0.2, view.root, remove);
  }

  /** Whoever the hero fights stands before all others. */
  private showOpponent(entities: readonly BattleEntitySnapshot[]): void {
    const { stage, layers } = this;
    const hero = entities.find(({ id }) => id === stage.controlledPlayerId);
    const opponent = stage.living(hero?.targetId);
    // The last child is drawn on top; the check spares reordering in each tick while the opponent
    // stays the same.
    if (opponent && layers.monsters.children.at(-1) !== opponent.root) opponent.root.moveToFront();
    if (uncoverNames(stage.actors.values(), opponent)) this.popups.moveToFront();
  }

  // ---- pace and camera ----

  private aimDrops({ result }: BattleSnapshot, entities: readonly BattleEntitySnapshot[]): void {
    const hero = entities.find(({ id }) => id === this.stage.controlledPlayerId);
    // Without a hero and without a result, rewards keep the target they had. Once the result is
    // there, nobody is left to fly to, so they finish.
    if (hero) this.drops.setTarget(viewX(hero.position.x), viewY(hero.position.y) + HERO_MIDDLE);
    else if (result) this.drops.finish();
  }

  private moveCamera(entities: readonly BattleEntitySnapshot[], frameDeltaSeconds: number): void {
    if (!this.camera) return;
    const { root, follow, shake } = this.camera;
    this.cameraOffsetX = follow.update(entities, frameDeltaSeconds);
    // A shake lasts as long at every speed.
    const offset = shake?.update(frameDeltaSeconds / this.playback.rate);
    root.setPosition(this.cameraOffsetX + (offset?.x ?? 0), offset?.y ?? 0);
    this.layers.alignTexts();
  }

  private setMotionScale(scale: number): void {
    // Asked in every frame; only a real change goes through all actors.
    if (this.playback.motionScale === scale) return;
    this.playback.motionScale = scale;
    this.syncPlayback();
  }

  private syncPlayback(): void {
    const { playback, stage, victory } = this;
    for (const view of stage.actors.values()) {
      // Actors in the victory playback keep a time scale of their own, but a pause stops them too.
      if (!victory.runsOn(view)) view.skeleton.timeScale = playback.rate;
      view.skeleton.paused = playback.paused;
    }
    stage.animator.syncTweens();
  }

  private clearShake(): void {
    this.camera?.shake?.stop();
    // Back to where the follow alone had put it.
    if (this.camera?.root.isValid) this.camera.root.setPosition(this.cameraOffsetX, 0);
  }

  /**
   * Runs when a battle is attached and again when it is detached, so neither a slowdown nor the
   * end of one battle reaches the next.
   */
  private resetPace(): void {
    this.camera?.follow.reset();
    this.camera?.shake?.reset();
    this.cameraOffsetX = 0;
    this.hitStop.reset();
    this.bossDeath.reset();
    this.playback.motionScale = 1;
    this.playback.ended = false;
    this.stage.controlledPlayerId = 0;
    this.victory.reset();
  }

  private unsubscribe(): void {
    for (const undo of this.unsubscribers) undo();
    this.unsubscribers = [];
  }
}
