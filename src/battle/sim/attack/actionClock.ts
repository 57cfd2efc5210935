import type { Entity } from '../../../engine/entities';
import { BattleBuffsComponent } from '../../rules/buffs/buffComponents';
import { BattleSkillsComponent } from '../../rules/skills/skillComponents';
import { BattleActionRateComponent, BattleBasicAttackComponent } from '../components';
import type { ActionTimeline } from '../definition';
import type { BattleTickContext } from '../tickContext';
import {
  BATTLE_EVENT_TIME_TOLERANCE_MS,
  BattleActionPhase,
  BattleBuffBehavior,
  COMBAT_PERCENT_SCALE,
} from '../vocabulary';

export const actionRateBasisPoints = (entity: Entity): number =>
  entity.get(BattleActionRateComponent)?.basisPoints ?? COMBAT_PERCENT_SCALE;

/** How fast an actor acts: 1, or less while it is slowed. */
export const battleActionRate = (entity: Entity): number =>
  actionRateBasisPoints(entity) / COMBAT_PERCENT_SCALE;

/** Ticks that a length of time takes at this rate, from whole numbers so that no rounding error adds one. */
export const slowedTicks = (ms: number, ticksPerSecond: number, rate: number): number =>
  Math.ceil((ms * ticksPerSecond * COMBAT_PERCENT_SCALE) / (1000 * Math.round(rate * COMBAT_PERCENT_SCALE)));

/** Ticks from the start of an action to an event of its animation; at least 1. */
export const battleAnimationEventTicks = (ms: number, ticksPerSecond: number, animationSpeed = 1): number =>
  Math.max(1, Math.ceil(((ms - BATTLE_EVENT_TIME_TOLERANCE_MS) * ticksPerSecond) / (1000 * animationSpeed)));

/** Sets the skill action that an actor plays, at the actor's present rate. */
export function startBattleSkillAction(
  context: BattleTickContext,
  entity: Entity,
  timeline: Pick<ActionTimeline, 'animation' | 'durationMs' | 'clips'>,
  actionId: number,
  phaseIndex: BattleActionPhase = BattleActionPhase.Cast,
  holdAtEnd = false,
  segmentOffset = 0,
): void {
  const skills = entity.need(BattleSkillsComponent);
  const { cast, action } = skills;
  const { tick } = context.frame;
  const { durationMs } = timeline;
  const shown =
    cast?.castId === actionId
      ? { skillId: cast.skill.config.id, nodeIds: cast.skill.nodeIds }
      : action?.id === actionId
        ? { skillId: action.skillId, nodeIds: action.nodeIds }
        : {};
  const ticks = Math.max(1, slowedTicks(durationMs, context.ticksPerSecond, battleActionRate(entity)));
  skills.action = {
    id: actionId,
    animation: timeline.animation,
    durationMs,
    clips: timeline.clips,
    ...shown,
    startedAt: tick,
    endsAt: tick + ticks,
    animationSpeed: (durationMs * context.ticksPerSecond) / (1000 * ticks),
    phaseIndex,
    holdAtEnd,
    segmentOffset,
  };
  skills.lockedUntil = Math.max(skills.lockedUntil, tick + ticks);
}

/** Plays the running skill action once more, as the next segment of its skill. */
export function replayBattleSkillAction(context: BattleTickContext, entity: Entity): void {
  const action = entity.get(BattleSkillsComponent)?.action;
  if (!action) return;
  const nextSegment = action.segmentOffset + (action.clips?.length ?? 1);
  startBattleSkillAction(
    context,
    entity,
    action,
    action.id,
    action.phaseIndex,
    action.holdAtEnd,
    nextSegment,
  );
}

/** Keeps every actor's rate at what its strongest slow allows, and stretches what it is doing. */
export class BattleActionClockSystem {
  update(context: BattleTickContext): void {
    for (const entity of context.scene.queryAll(BattleBuffsComponent)) {
      const rate = Math.max(1, COMBAT_PERCENT_SCALE - strongestSlow(entity.need(BattleBuffsComponent)));
      const previous = actionRateBasisPoints(entity);
      if (rate === previous) continue;
      const component = entity.get(BattleActionRateComponent) ?? entity.add(new BattleActionRateComponent());
      component.basisPoints = rate;
      stretchTimelines(entity, previous, rate, context.frame.tick - 1);
    }
  }
}

function strongestSlow({ instances }: BattleBuffsComponent): number {
  let strongest = 0;
  for (const { config, strength } of instances)
    if (config.behavior === BattleBuffBehavior.Slow && strength > strongest) strongest = strength;
  return strongest;
}

/** What was played up to the pivot stays as it is; the rest is played at the new rate. */
function stretchTimelines(entity: Entity, previousRate: number, rate: number, pivot: number): void {
  // Multiplied first: a rounded ratio would now and then add a tick.
  const stretched = (length: number) => (length * previousRate) / rate;
  const future = (tick: number) => (tick > pivot ? pivot + Math.ceil(stretched(tick - pivot)) : tick);
  const start = (tick: number) => pivot - stretched(pivot - tick);
  const speed = (animationSpeed: number) => (animationSpeed * rate) / previousRate;

  const swing = entity.get(BattleBasicAttackComponent)?.active;
  if (swing) {
    swing.startedAt = start(swing.startedAt);
    swing.endsAt = future(swing.endsAt);
    swing.hitTicks = swing.hitTicks.map(future);
    swing.animationSpeed = speed(swing.animationSpeed);
  }

  const skills = entity.get(BattleSkillsComponent);
  if (!skills) return;
  const { action, cast } = skills;
  if (action) {
    action.startedAt = start(action.startedAt);
    action.endsAt = future(action.endsAt);
    action.animationSpeed = speed(action.animationSpeed);
  }
  // Until its animation starts, a cast only waits for its pull, which no slow delays.
  if (!cast || cast.animationStarted) skills.lockedUntil = future(skills.lockedUntil);
  if (cast?.animationStarted && !cast.dispatched) {
    cast.startedAt = start(cast.startedAt);
    cast.hitOffsets = cast.hitOffsets.map(stretched);
    cast.nextTick = future(cast.nextTick);
  }
}
