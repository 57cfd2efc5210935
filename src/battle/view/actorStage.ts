import { type Channels, type Color, channels, rgba } from '../../engine/ui';
import type { BattleEntitySnapshot } from '../sim/snapshot';
import { BattleDisplacement, BattleTeamId } from '../sim/vocabulary';
import { BattleActorAnimator, type BattlePlayback } from './actorAnimation';
import {
  type ActorData,
  applyModelScale,
  applyRecoil,
  type BattleActorView,
  createActorView,
  destroyActorView,
  fadeCorpse,
  renderHealth,
  renderShadow,
  TELEPORT_DROP_SECONDS,
} from './actorView';
import { namesOf } from './annotationCrowd';
import type { SpineBattleAssetPort } from './assetPreloading';
import type { BattlePopupView, PopupKind, TextBox } from './combatText';
import type { BattleDisplayLayers } from './displayLayers';
import { resolveSpineEffectKey } from './effectKeys';
import { CLONE_COLOR } from './effectPrefabs';
import type { ModelGeometry } from './spineEffects';
import { viewX, viewY } from './viewSpace';

/** Whoever is thrown about stops what it was doing. */
const DISPLACED = new Set<string | undefined>([
  BattleDisplacement.Pull,
  BattleDisplacement.KnockUp,
  BattleDisplacement.Knockback,
]);

/** Units a second at which "run" fits, for a model at its usual scale. */
const RUN_SPEED = 300;
const USUAL_SCALE = 0.26;

/** More actors than this are a crowd. */
const CROWD = 20;

/** All actors of a battle as they are drawn. */
export class BattleActorStage {
  /** By entity; the dying stay here until they are gone. */
  readonly actors = new Map<number, BattleActorView>();
  readonly animator: BattleActorAnimator;
  /** The hero's entity, 0 until it is there. */
  controlledPlayerId = 0;
  private crowdHeld = false;
  /** Where names can be read in this frame, once somebody has asked. */
  private names: readonly TextBox[] | null = null;

  constructor(
    private readonly layers: BattleDisplayLayers,
    private readonly assets: SpineBattleAssetPort,
    private readonly popups: BattlePopupView,
    private readonly playback: BattlePlayback,
  ) {
    this.animator = new BattleActorAnimator(playback);
  }

  createActor(id: number, data: ActorData): BattleActorView {
    const known = this.actors.get(id);
    if (known) return known;
    const view = createActorView(id, data, this.layers, this.assets, this.playback);
    this.actors.set(id, view);
    if (view.team === BattleTeamId.Player && this.controlledPlayerId === 0) this.controlledPlayerId = id;
    applyModelScale(view);
    // Whoever digs itself out of the ground has a clip for it.
    if (view.skeleton.skeletonData?.findAnimation('appear')) this.animator.playAnimation(view, 'appear');
    else this.animator.playAnimation(view, 'idle', { loop: true });
    return view;
  }

  /** The view of an actor that is there and not dying. */
  living(id: number | undefined): BattleActorView | undefined {
    const view = id === undefined ? undefined : this.actors.get(id);
    return view?.dying ? undefined : view;
  }

  renderActor(view: BattleActorView, entity: BattleEntitySnapshot): void {
    if (entity.ownerId !== undefined) this.renderClone(view, entity, entity.ownerId);
    this.placeActor(view, entity);
    this.renderAction(view, entity);
    renderHealth(view, entity);
  }

  /** All that changes between two ticks; clips go on by themselves. */
  placeActor(view: BattleActorView, entity: BattleEntitySnapshot): void {
    const { root } = view;
    const x = viewX(entity.position.x);
    const y = viewY(entity.position.y);
    if (root.x !== x || root.y !== y) {
      root.setPosition(x, y);
      if (view.annotationRoot.active) view.annotationRoot.setPosition(x, y);
    }
    renderShadow(view, entity);
  }

  /** A summoned copy is a ghost of light, fades in, and stands behind its owner. */
  private renderClone(view: BattleActorView, { summon }: BattleEntitySnapshot, ownerId: number): void {
    const firstTime = view.summonColor === undefined;
    view.summonColor ??= this.cloneColor(summon);
    if (firstTime) {
      const owner = this.actors.get(ownerId)?.root;
      if (owner?.isValid && owner.parent === view.root.parent) view.root.siblingIndex = owner.siblingIndex;
    }
    const { r, g, b, a } = view.summonColor;
    view.skeleton.glows = true;
    view.skeleton.color = rgba(r, g, b, Math.round(a * (summon?.formationProgress ?? 1)));
  }

  private cloneColor(summon: BattleEntitySnapshot['summon']): Readonly<Channels> {
    const loaded = (key: string) => this.assets.getSpineEffect(key) !== undefined;
    const key = summon && resolveSpineEffectKey(summon.skillId, summon.nodeIds, loaded);
    return (key && this.assets.getSpineEffect(key)?.summonColor) || channels(CLONE_COLOR);
  }

  private renderAction(view: BattleActorView, entity: BattleEntitySnapshot): void {
    const { animator } = this;
    const { basicAttack, skillAction, motionKind } = entity;
    const displaced = DISPLACED.has(motionKind);
    // Nobody gets anywhere any more once the battle has a result.
    view.moving = entity.moving && !displaced && !this.playback.ended;
    // A strike whose clip was over before the last tick is not told of its end again.
    const isOver = this.playback.ended && view.attackPlaying && hasEnded(view);
    const action = isOver ? undefined : (basicAttack ?? skillAction);
    if (view.dying || displaced || !action) {
      if (!view.dying && view.attackPlaying) animator.completeAttack(view);
    } else {
      const kind = basicAttack ? 'normal' : 'skill';
      const segment = skillAction?.segmentIndex ?? 0;
      const phase = skillAction?.phaseIndex ?? 0;
      const same =
        view.currentAttackId === action.id &&
        view.currentAttackKind === kind &&
        view.currentAttackSegment === segment &&
        view.currentAttackPhase === phase;
      if (!same) {
        animator.startAttack(view, {
          kind,
          animation: action.animation,
          attackId: action.id,
          fallbackSeconds: action.durationSeconds,
          playbackRate: action.animationSpeed,
        });
        view.currentAttackSegment = segment;
        view.currentAttackPhase = phase;
      }
      // The pose follows the battle's own clock.
      if (view.currentEntry) {
        view.currentEntry.timeScale = action.animationSpeed;
        view.currentEntry.trackTime = action.elapsedSeconds * action.animationSpeed;
      }
    }
    view.facing = entity.facing;
    applyModelScale(view);
    if (!view.dying && !view.attackPlaying && view.currentAnimation !== 'appear')
      animator.playLocomotion(view);
    if (view.currentEntry && !view.dying && !action) view.currentEntry.timeScale = restingRate(view, entity);
  }

  /** Above the head as it is drawn. Nothing for actors that are gone. */
  showPopup(id: number, text: string, kind: PopupKind, options: { readonly color?: Color } = {}): void {
    const view = this.actors.get(id);
    if (!view?.root.isValid || !this.layers.text.isValid) return;
    const { root, team, modelTop } = view;
    const model = view.skeleton.node;
    const top = root.y + model.y + modelTop * Math.abs(model.scaleY);
    this.names ??= namesOf(this.actors.values());
    const more = { ...options, targetSide: team, clearOf: this.names };
    this.popups.show(id, text, kind, root.x + model.x, top, more);
  }

  geometryOf(id: number): ModelGeometry | undefined {
    const view = this.living(id);
    if (!view?.skeleton.node.isValid) return undefined;
    const { modelTop, modelWidth, baseScale, skeleton } = view;
    return { height: modelTop * baseScale, width: modelWidth * baseScale, offsetY: skeleton.node.y };
  }

  /** One frame for all that moves by itself; the dying hero goes by real time. */
  advance(realSeconds: number, pulseSeconds: number, battleSeconds: number): void {
    this.names = null;
    for (const [id, view] of this.actors) {
      if (view.deathRemainingSeconds > 0) {
        view.deathRemainingSeconds = Math.max(0, view.deathRemainingSeconds - realSeconds);
        if (view.deathRemainingSeconds === 0) {
          this.destroyActor(id, view);
          continue;
        }
      } else if (view.dying) {
        fadeCorpse(view);
      }
      const swollen = view.hitPulse.factor !== 1;
      view.hitPulse.advance(pulseSeconds);
      if (view.teleportRemaining > 0) {
        view.teleportRemaining = Math.max(0, view.teleportRemaining - battleSeconds);
        const height = (view.teleportHeight * view.teleportRemaining) / TELEPORT_DROP_SECONDS;
        view.skeleton.node.setPosition(0, height);
      }
      if (swollen || view.hitPulse.factor !== 1) applyModelScale(view);
      // Ghosts have colours of their own, and no weight.
      if (view.summonColor) continue;
      view.recoil.advance(pulseSeconds);
      applyRecoil(view);
    }
  }

  /**
   * In a crowd nobody sees that monsters keep still for a frame. They do so where it has much else to show, but
   * never in two that follow one another.
   */
  paceCrowd(busy: boolean): void {
    const held = busy && !this.crowdHeld && this.actors.size > CROWD;
    if (held === this.crowdHeld) return;
    this.crowdHeld = held;
    for (const { skeleton, team } of this.actors.values())
      skeleton.held = held && team === BattleTeamId.Enemy;
  }

  destroyActor(id: number, view: BattleActorView): void {
    if (this.actors.get(id) === view) this.actors.delete(id);
    this.animator.stopTweens(view.root);
    destroyActorView(view);
  }

  clear(): void {
    this.animator.stopTweens();
    for (const [id, view] of [...this.actors]) this.destroyActor(id, view);
    this.controlledPlayerId = 0;
  }
}

const hasEnded = ({ currentEntry: entry }: BattleActorView): boolean =>
  entry !== null && entry.trackTime >= entry.animation.duration;

/** How fast an actor that does nothing else runs or breathes. */
function restingRate(view: BattleActorView, entity: BattleEntitySnapshot): number {
  if (view.currentAnimation !== 'run') return (entity.actionRateBasisPoints ?? 10000) / 10000;
  const stride = (RUN_SPEED * view.baseScale) / USUAL_SCALE;
  return Math.min(3, Math.max(0, entity.movementSpeed) / stride);
}
