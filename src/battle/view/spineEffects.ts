/*
 * Chooses Spine art for actions, buffs, world effects and one-shot bursts, and sets each skeleton
 * to a moment worked out from battle time. `render` goes through entities and effects, takes views
 * from a shared pool for what is new, and gives back those whose owner is gone. Cues wait in a
 * queue until `render` turns them into bursts, which `advance` then carries on until their art
 * ends. Whatever has no art is returned to the caller to be drawn in another way.
 */
import { clamp } from '../../base/clamp';
import type { Node } from '../../engine';
import { DEFAULT_STEP_SECONDS } from '../sim/battleClock';
import { type BattleDefinition, stepSecondsOf } from '../sim/definition';
import type { BattleEvent } from '../sim/eventBus';
import type { BattleEffectSnapshot, BattleEntitySnapshot } from '../sim/snapshot';
import { BattleVisual } from '../sim/vocabulary';
import type { ActionCue } from './battleEvents';
import {
  resolveSpineEffectKey,
  SPINE_SHIELD_EFFECT,
  SpineBuffAnchor,
  SpineEffectChannel,
  spineBuffEffectKey,
  spineWindupEffectKey,
} from './effectKeys';
import type { SpineEffectRecord } from './effectPrefabs';
import { placeEffect, type SpineEffectInstance, SpineEffectPool, sampleEffect } from './spineEffectPool';

/**
 * Shared by all four kinds of effect. What finds no room is skipped: a burst is lost, the others
 * try again in the next `render`.
 */
const MAX_LIVE = 96;
/**
 * When more cues come between two renders, the oldest are dropped.
 */
const MAX_QUEUED = 96;
/** Ticks in which light gathers before it breaks out. */
const GATHERING = 4;

/** Of a model as it is drawn, in view units. */
export interface ModelGeometry {
  readonly height: number;
  readonly width: number;
  /**
   * Added to the actor's `y` before the anchor's share of the height.
   */
  readonly offsetY: number;
}

interface ActionEffect {
  /**
   * Tells a new cast from the one that is running in the same slot.
   */
  readonly castId: number;
  readonly key: string;
  readonly view: SpineEffectInstance;
}

interface BuffEffect {
  readonly view: SpineEffectInstance;
  /** May lie between two ticks. */
  readonly startedTick: number;
}

/** Keys of what a skill shows, by channel, and of what accompanies its windup. */
interface SkillArt {
  readonly [SpineEffectChannel.Primary]: string | undefined;
  readonly [SpineEffectChannel.Fissure]: string | undefined;
  /**
   * Set only when art exists under the windup key.
   */
  readonly windup: string | undefined;
}

const NO_EFFECTS: readonly BattleEffectSnapshot[] = [];

/** These have no view that lasts: cracks and impacts play once when their cue comes, areas are plain shapes. */
const WITHOUT_VIEW = new Set<string>([BattleVisual.Fissure, BattleVisual.Impact, BattleVisual.HitArea]);
/**
 * Never looked up as lasting art. A fissure is still asked for its crack in `cracksWithArt`, a hit
 * area goes back to the caller.
 */
const WITHOUT_ART = new Set<string>([BattleVisual.Fissure, BattleVisual.HitArea]);

/**
 * Share of the model's height at which a mark sits: on a model 80 high, the body is at 40.
 */
const ANCHOR_SHARE: Readonly<Record<SpineBuffAnchor, number>> = {
  [SpineBuffAnchor.Feet]: 0,
  [SpineBuffAnchor.Body]: 0.5,
  [SpineBuffAnchor.Head]: 1,
};

/**
 * Shows everything that has art: what follows an action, marks on actors, what flies or stands in the world, and
 * what flares up once. Each skeleton shows the moment that the battle's own time says.
 */
export class BattleSpineEffectsView {
  /**
   * By effect id, so a view plays on when the next snapshot brings the same effect as a new
   * object.
   */
  private readonly spatial = new Map<number, SpineEffectInstance>();
  /** Keys of the effects of the present list that are drawn as long as they are in it. */
  private readonly lasting = new Map<BattleEffectSnapshot, string>();
  /**
   * By entity and part, such as "7 windup": an actor shows at most one primary and one windup
   * effect.
   */
  private readonly actions = new Map<string, ActionEffect>();
  /**
   * By entity and effect key, so two buffs with the same art share one mark.
   */
  private readonly buffs = new Map<string, BuffEffect>();
  private bursts: SpineEffectInstance[] = [];
  private skillArt = new WeakMap<readonly number[], SkillArt>();
  private readonly pool: SpineEffectPool;
  private queued: BattleEvent<ActionCue>[] = [];
  private readonly visibleActions = new Set<string>();
  private readonly visibleBuffs = new Set<string>();
  /**
   * Cues up to this number are known already; `clear` sets it back for a battle that counts anew.
   */
  private lastSequence = -1;
  private stepSeconds = DEFAULT_STEP_SECONDS;
  /**
   * Compared by identity, so the sorting is done once for each list and not for each frame.
   */
  private lastEffects: readonly BattleEffectSnapshot[] | null = null;
  private fallback = NO_EFFECTS;

  /**
   * Without a geometry function no actor has a size, and so none gets buff or shield marks.
   */
  constructor(
    private readonly root: Node,
    private readonly data: (key: string) => SpineEffectRecord | undefined,
    private readonly modelGeometry: (actorId: number) => ModelGeometry | undefined = () => undefined,
  ) {
    this.pool = new SpineEffectPool(root);
  }

  configure(definition: BattleDefinition): void {
    this.stepSeconds = stepSecondsOf(definition);
  }

  /** Keeps a cue for the next `render`. */
  enqueue(event: BattleEvent<ActionCue>): void {
    if (event.sequence <= this.lastSequence) return;
    this.lastSequence = event.sequence;
    if (this.queued.length >= MAX_QUEUED) this.queued.shift();
    this.queued.push(event);
  }

  /** Lets what would come with this cue break out at once, and larger than it was drawn. */
  flare(cue: ActionCue, scale: number): void {
    // Goes past the queue and pretends the cue is four ticks old: with steps of 0.05 seconds at
    // normal speed, the art begins 0.2 seconds further in.
    if (this.root.isValid) this.burst(cue, GATHERING, scale);
  }

  /** Moves what flares up once. */
  advance(seconds: number): void {
    // A root that is destroyed takes its nodes along; the views are let go instead of moved.
    if (!this.root.isValid) {
      this.clear();
      return;
    }
    if (!Number.isFinite(seconds) || seconds <= 0) return;
    // Backwards, because finished bursts are cut out of the list on the way.
    for (let i = this.bursts.length - 1; i >= 0; i--) {
      const view = this.bursts[i]!;
      // `seconds` already holds the battle's pace; the view's own speed comes from the attack that
      // caused it.
      view.age += seconds * view.speed;
      const time = view.startTime + view.age;
      if (time < view.duration) {
        sampleEffect(view, time);
      } else {
        this.bursts.splice(i, 1);
        this.pool.giveBack(view);
      }
    }
  }

  /** Returns the effects without art: one and the same list until the snapshot brings other effects. */
  render(
    effects: readonly BattleEffectSnapshot[],
    tick: number,
    entities: readonly BattleEntitySnapshot[],
  ): readonly BattleEffectSnapshot[] {
    if (!this.root.isValid) {
      this.clear();
      // Nothing can be shown here, so all effects go back to the caller.
      return effects;
    }
    this.renderActions(entities);
    this.renderBuffs(entities, tick);
    this.renderSpatial(effects, entities);
    // Bursts come last: the passes before have given back what ended, and lasting effects get
    // their room first. A cue that waited starts as many ticks into its art.
    for (const { payload, tick: cueTick } of this.queued) this.burst(payload, tick - cueTick);
    this.queued = [];
    return this.fallback;
  }

  clear(): void {
    const marks = [...this.actions.values(), ...this.buffs.values()].map(({ view }) => view);
    // Ended and not given back: the skeletons are destroyed, and the pool's idle ones with them.
    for (const view of [...this.spatial.values(), ...marks, ...this.bursts]) this.pool.end(view);
    this.pool.clear();
    this.spatial.clear();
    this.lasting.clear();
    this.actions.clear();
    this.buffs.clear();
    this.visibleActions.clear();
    this.visibleBuffs.clear();
    this.bursts = [];
    this.queued = [];
    this.lastSequence = -1;
    this.lastEffects = null;
    this.fallback = NO_EFFECTS;
    this.skillArt = new WeakMap();
  }

  // ---- which art ----

  /** The nodes of a plan are one list for the whole battle, so each is looked up once. */
  private artOf(skillId: number | undefined, nodeIds: readonly number[] | undefined): SkillArt {
    // The list alone is the key, so one list must not come with two skill ids. A search that found
    // nothing is remembered too, until `clear`; art has to be loaded before.
    const known = nodeIds && this.skillArt.get(nodeIds);
    if (known) return known;
    const { Primary, Fissure } = SpineEffectChannel;
    const find = (accept: (key: string) => boolean) => resolveSpineEffectKey(skillId, nodeIds, accept);
    const base = skillId === undefined ? undefined : find((key) => !!this.data(spineWindupEffectKey(key)));
    const art: SkillArt = {
      [Primary]: find((key) => this.data(key)?.channel === Primary),
      [Fissure]: find((key) => this.data(key)?.channel === Fissure),
      windup: base && spineWindupEffectKey(base),
    };
    if (nodeIds) this.skillArt.set(nodeIds, art);
    return art;
  }

  private resolveSpatial({ effectKey, skillId, nodeIds }: BattleEffectSnapshot): string | undefined {
    // A key given outright wins. If it has no data, the skill's art does not step in and the
    // effect counts as one without art.
    if (effectKey) return this.data(effectKey) ? effectKey : undefined;
    return skillId === undefined ? undefined : this.artOf(skillId, nodeIds)[SpineEffectChannel.Primary];
  }

  private acquire(key: string, loop: boolean): SpineEffectInstance | null {
    const live = this.spatial.size + this.bursts.length + this.actions.size + this.buffs.size;
    const record = this.data(key);
    // A duration of 0 or `NaN` is refused: lasting effects take their time modulo the duration,
    // which would give `NaN`.
    if (live >= MAX_LIVE || !record || !(record.duration > 0)) return null;
    return this.pool.take(key, record, loop);
  }

  // ---- what follows an action ----

  private renderActions(entities: readonly BattleEntitySnapshot[]): void {
    this.visibleActions.clear();
    for (const entity of entities) {
      const action = entity.skillAction;
      // The dead and plain attacks without a skill are skipped, so what they showed before is
      // dropped below.
      if (action?.skillId === undefined || entity.hp <= 0) continue;
      const art = this.artOf(action.skillId, action.nodeIds);
      this.renderAction(entity, 'primary', art[SpineEffectChannel.Primary]);
      this.renderAction(entity, 'windup', art.windup);
    }
    this.dropUnseen(this.actions, this.visibleActions);
  }

  private renderAction(entity: BattleEntitySnapshot, part: string, key: string | undefined): void {
    const action = entity.skillAction!;
    const record = key === undefined ? undefined : this.data(key);
    if (key === undefined || !record?.followAction) return;
    const { duration, loopWithAction, placement } = record;
    // A total is taken as it is; otherwise 0.4 seconds at an animation speed of 1.5 stand for 0.6
    // seconds of art.
    const elapsed = action.totalElapsedSeconds ?? action.elapsedSeconds * action.animationSpeed;
    // Leaves before the slot is marked as seen, so `dropUnseen` frees the view of art that has run
    // out while its action goes on.
    if (duration <= 0 || (!loopWithAction && elapsed >= duration)) return;

    const slot = `${entity.id} ${part}`;
    this.visibleActions.add(slot);
    let effect = this.actions.get(slot);
    // The next cast begins with a fresh view, even when the action before never left the snapshot.
    if (effect && (effect.castId !== action.id || effect.key !== key)) {
      this.actions.delete(slot);
      this.pool.giveBack(effect.view);
      effect = undefined;
    }
    if (!effect) {
      const view = this.acquire(key, loopWithAction);
      if (!view) return;
      effect = { castId: action.id, key, view };
      this.actions.set(slot, effect);
    }
    placeEffect(effect.view, entity.position.x, entity.position.y, entity.facing, placement);
    // Looping art of 0.8 seconds shows its moment 0.4 when 2 seconds have passed.
    sampleEffect(effect.view, loopWithAction ? elapsed % duration : elapsed);
  }

  // ---- marks on actors ----

  private renderBuffs(entities: readonly BattleEntitySnapshot[], tick: number): void {
    this.visibleBuffs.clear();
    for (const entity of entities) {
      const { hp, buffs = [], shield } = entity;
      if (hp <= 0 || (buffs.length === 0 && !shield)) continue;
      const geometry = this.modelGeometry(entity.id);
      // A model that has no size yet is tried again next time.
      if (!geometry) continue;
      // A buff that does not say how long it remains counts as active.
      for (const { effect, elapsedSeconds = 0, remainingTicks = 1 } of buffs) {
        if (effect && remainingTicks > 0)
          this.renderBuff(entity, geometry, spineBuffEffectKey(effect), elapsedSeconds, tick);
      }
      // A shield brings no age, so its art starts when it is first seen.
      if (shield > 0) this.renderBuff(entity, geometry, SPINE_SHIELD_EFFECT, 0, tick);
    }
    this.dropUnseen(this.buffs, this.visibleBuffs);
  }

  private renderBuff(
    { id, position, facing }: BattleEntitySnapshot,
    { height, width, offsetY }: ModelGeometry,
    key: string,
    elapsed: number,
    tick: number,
  ): void {
    const record = this.data(key);
    const slot = `${id} ${key}`;
    // The first buff with this art wins; later ones in the same pass change nothing.
    if (!record || this.visibleBuffs.has(slot)) return;
    this.visibleBuffs.add(slot);
    let buff = this.buffs.get(slot);
    if (!buff) {
      const view = this.acquire(key, true);
      if (!view) return;
      // Works the start back from the age: 0.5 seconds at tick 100 with steps of 0.2 give 97.5,
      // and tick 101 then shows 3.5 * 0.2 = 0.7. It is set once, so a buff renewed without a gap
      // does not start over.
      buff = { view, startedTick: tick - elapsed / this.stepSeconds };
      this.buffs.set(slot, buff);
    }
    const { buffAnchor, buffFitWidth, referenceHeight, referenceWidth, placement } = record;
    // Wide models can enlarge the mark further: 150 over 100 in height gives 1.5, but 120 over 60
    // in width gives 2, and the larger counts.
    const scale = Math.max(height / referenceHeight, buffFitWidth ? width / referenceWidth : 0);
    const y = position.y + offsetY + height * ANCHOR_SHARE[buffAnchor];
    placeEffect(buff.view, position.x, y, facing, placement, undefined, scale);
    const age = Math.max(0, tick - buff.startedTick) * this.stepSeconds;
    sampleEffect(buff.view, age % buff.view.duration);
  }

  private dropUnseen(
    effects: Map<string, { readonly view: SpineEffectInstance }>,
    seen: ReadonlySet<string>,
  ): void {
    for (const [slot, { view }] of effects) {
      if (seen.has(slot)) continue;
      // A `Map` allows entries to be deleted while it is being walked through.
      effects.delete(slot);
      this.pool.giveBack(view);
    }
  }

  // ---- what flies or stands in the world ----

  private renderSpatial(
    effects: readonly BattleEffectSnapshot[],
    entities: readonly BattleEntitySnapshot[],
  ): void {
    if (effects !== this.lastEffects) this.sortEffects(effects);
    // Drawn in every call even when the list is the same, because a charge follows its caster
    // between ticks.
    for (const [effect, key] of this.lasting) this.drawSpatial(effect, key, entities);
  }

  /** Which of a new list last and which have no art; views of those that are gone are free again. */
  private sortEffects(effects: readonly BattleEffectSnapshot[]): void {
    this.lastEffects = effects;
    this.lasting.clear();
    // The filter also fills `lasting`. A hammer with art goes there, an impact with art goes
    // nowhere as its cue plays it, and a hit area stays in the returned list.
    this.fallback = effects.filter((effect) => {
      const key = WITHOUT_ART.has(effect.kind) ? undefined : this.resolveSpatial(effect);
      if (key !== undefined && !WITHOUT_VIEW.has(effect.kind)) this.lasting.set(effect, key);
      return key === undefined && !this.cracksWithArt(effect);
    });
    const ids = new Set(Array.from(this.lasting.keys(), ({ id }) => id));
    for (const [id, view] of this.spatial) {
      if (ids.has(id)) continue;
      this.spatial.delete(id);
      this.pool.giveBack(view);
    }
  }

  private cracksWithArt({ kind, skillId, nodeIds }: BattleEffectSnapshot): boolean {
    if (kind !== BattleVisual.Fissure) return false;
    // A crack whose art is played by its cue must not be drawn as a shape as well.
    return this.artOf(skillId, nodeIds)[SpineEffectChannel.Fissure] !== undefined;
  }

  private drawSpatial(
    effect: BattleEffectSnapshot,
    key: string,
    entities: readonly BattleEntitySnapshot[],
  ): void {
    let view = this.spatial.get(effect.id);
    if (!view) {
      view = this.acquire(key, true) ?? undefined;
      if (!view) return;
      this.spatial.set(effect.id, view);
    }
    const { placement } = this.data(key)!;
    const hammer = effect.kind === BattleVisual.Hammer;
    // A charge's art sticks to its caster, who is drawn between two ticks.
    const caster = effect.kind === 'charge' && entities.find(({ id }) => id === effect.sourceId);
    // When the caster is gone from the list, the effect's own place is used.
    const { x, y } = caster ? caster.position : effect;
    const anchorY = hammer ? (effect.groundY ?? y) : y;
    placeEffect(view, x, anchorY, effect.facing, placement, effect.travelAngleDegrees);
    const fallen = clamp(effect.travelProgress ?? 0, 0, 1);
    // A hammer's art follows its fall, not the clock: half way down with an impact at 0.6 it shows
    // 0.3, and it reaches the impact just as it lands.
    sampleEffect(view, hammer ? fallen * placement.impactTime : (effect.elapsedSeconds ?? 0) % view.duration);
  }

  // ---- what flares up once ----

  private burst(cue: ActionCue, ticksAgo: number, scale = 1): void {
    const key = this.burstKey(cue);
    const record = key === undefined ? undefined : this.data(key);
    // Art that follows an action is drawn by `renderAction`; as a burst it would show twice.
    if (key === undefined || !record || record.followAction) return;
    const { placement, duration } = record;
    const speed = cue.animationSpeed ?? 1;
    // A cue 3 ticks old, with steps of 0.05 and speed 2, starts 0.3 seconds in.
    const age = Math.max(0, ticksAgo) * this.stepSeconds * speed;
    // Begins at the impact where the art has one; an impact time of 0 counts as none.
    const startTime = placement.impactTime || placement.startTime;
    // What would be over by now takes no view.
    if (startTime + age >= duration) return;
    const view = this.acquire(key, false);
    if (!view) return;
    // The pool has just reset these fields, so they are set after the view is taken.
    Object.assign(view, { age, speed, startTime });
    placeEffect(view, cue.x, cue.y, cue.facing, placement, undefined, scale);
    // Shown at once, or the setup pose would stand there until the next `advance`.
    sampleEffect(view, startTime + age);
    this.bursts.push(view);
  }

  private burstKey({ attackEffectKey, skillId, nodeIds, effectKind }: ActionCue): string | undefined {
    // `null` says that nothing is to be shown; `undefined` leaves the choice to the skill.
    if (attackEffectKey === null) return undefined;
    if (attackEffectKey !== undefined) return this.data(attackEffectKey) ? attackEffectKey : undefined;
    const crack = effectKind === BattleVisual.Fissure;
    return this.artOf(skillId, nodeIds)[crack ? SpineEffectChannel.Fissure : SpineEffectChannel.Primary];
  }
}
