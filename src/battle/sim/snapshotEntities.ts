/*
 * Turns the entities of a scene into plain records for the battle snapshot. Actor, position and
 * health are required; other components are optional, and a missing one yields a default or
 * undefined. The components store absolute ticks, and the helpers compare these with the clock's
 * tick to get elapsed times, remaining ticks and progress.
 */
import { clamp } from '../../base/clamp';
import type { Entity, EntityScene } from '../../engine/entities';
import type { ArcaneSlotView } from '../rules/arcanes/arcaneComponents';
import { BattleBuffsComponent } from '../rules/buffs/buffComponents';
import { BattleSkillsComponent, type SkillActionState } from '../rules/skills/skillComponents';
import { actionRateBasisPoints } from './attack/actionClock';
import { wholeTicks } from './battleClock';
import {
  type BasicAttackSwing,
  BattleActorComponent,
  BattleBasicAttackComponent,
  BattleBodyComponent,
  BattleHealthComponent,
  BattleMotionComponent,
  BattleMovementComponent,
  BattlePositionComponent,
  BattleSummonComponent,
  BattleTargetComponent,
  COMBAT_POSITION_SCALE,
} from './components';
import { pointAt } from './geometry';
import type {
  BasicAttackSnapshot,
  BattleEntitySnapshot,
  BuffSnapshot,
  SkillActionSnapshot,
  SkillSlotSnapshot,
} from './snapshot';
import { BattleStatus } from './vocabulary';

/**
 * Both rates must describe the same clock, such as 30 and 1 / 30: swings and actions divide by
 * ticksPerSecond, while buffs multiply by stepSeconds.
 */
interface SnapshotClock {
  readonly tick: number;
  readonly ticksPerSecond: number;
  readonly stepSeconds: number;
}

/** The arcanes of an entity, in battles that have them. */
type ArcaneSlots = (entity: Entity) => readonly ArcaneSlotView[];

/**
 * The query names the same three components that snapshotEntity needs, so an entity lacking one is
 * left out; keep both lists in step. The records keep the order of the query.
 */
export const snapshotEntities = (
  scene: EntityScene,
  clock: SnapshotClock,
  arcanesOf?: ArcaneSlots,
): BattleEntitySnapshot[] =>
  scene
    .queryAll(BattleActorComponent, BattlePositionComponent, BattleHealthComponent)
    .map((entity) => snapshotEntity(entity, clock, arcanesOf));

function snapshotEntity(entity: Entity, clock: SnapshotClock, arcanesOf?: ArcaneSlots): BattleEntitySnapshot {
  const actor = entity.need(BattleActorComponent);
  const position = entity.need(BattlePositionComponent);
  const health = entity.need(BattleHealthComponent);
  const body = entity.get(BattleBodyComponent);
  const movement = entity.get(BattleMovementComponent);
  const summon = entity.get(BattleSummonComponent);
  const skills = entity.get(BattleSkillsComponent);
  const buffs = entity.get(BattleBuffsComponent);
  const swing = entity.get(BattleBasicAttackComponent)?.active;
  const action = skills?.action;

  const tags: string[] = [actor.team, actor.targetRank];
  if (actor.moveKind) tags.push(actor.moveKind);
  if (summon) tags.push('summon');
  // A missing body and a height of 0 both leave the tag out.
  if (body?.airborneHeightMilli) tags.push('airborne');

  // Swings and actions vanish at their end tick, since endsAt must be greater than the current
  // tick. An action with holdAtEnd stays beyond it, until the component drops it.
  return {
    actionRateBasisPoints: actionRateBasisPoints(entity),
    id: entity.id,
    position: pointAt(position.xMilli, position.yMilli),
    groundY: (body?.groundYMilli ?? position.yMilli) / COMBAT_POSITION_SCALE,
    previousPosition: pointAt(position.previousXMilli, position.previousYMilli),
    facing: position.facing,
    moving: movement?.moving ?? false,
    movementSpeed: movement?.speedUnitsPerSecond ?? 0,
    motionKind: entity.get(BattleMotionComponent)?.kind,
    basicAttack: swing && swing.endsAt > clock.tick ? snapshotSwing(swing, clock) : undefined,
    skillAction:
      action && (action.holdAtEnd || action.endsAt > clock.tick) ? snapshotAction(action, clock) : undefined,
    hp: health.currentHealth,
    maxHp: health.maxHealth,
    shield: health.currentShield,
    team: actor.team,
    displayName: actor.displayName,
    prefabKey: actor.prefabKey,
    modelSize: actor.modelSize,
    level: actor.level,
    targetRank: actor.targetRank,
    targetId: entity.get(BattleTargetComponent)?.targetEntityId ?? undefined,
    tags,
    ownerId: summon?.ownerId,
    summon: summon && snapshotSummon(summon, clock),
    arcanes: arcanesOf?.(entity),
    skills: skills && snapshotSkills(skills, clock),
    buffs: buffs && snapshotBuffs(buffs, clock),
  };
}

/**
 * Needs no clamp at the end, because the caller passes only swings that end after this tick.
 * Started at 10 and ending at 25, a swing at tick 16 has 0.2 of 0.5 seconds behind it at 30 ticks
 * a second.
 */
const snapshotSwing = (swing: BasicAttackSwing, clock: SnapshotClock): BasicAttackSnapshot => ({
  id: swing.id,
  animation: swing.animation,
  animationSpeed: swing.animationSpeed,
  elapsedSeconds: (clock.tick - swing.startedAt) / clock.ticksPerSecond,
  durationSeconds: (swing.endsAt - swing.startedAt) / clock.ticksPerSecond,
});

/**
 * Spawned at tick 30 and formed at 60, a summon is at 0.5 on tick 45. The minimum of 1 avoids
 * dividing by zero when both ticks are the same.
 */
const snapshotSummon = ({ skill, spawnedAt, formedAt }: BattleSummonComponent, { tick }: SnapshotClock) => ({
  skillId: skill.config.id,
  nodeIds: skill.nodeIds,
  formationProgress: clamp((tick - spawnedAt) / Math.max(1, formedAt - spawnedAt), 0, 1),
});

function snapshotAction(action: SkillActionState, clock: SnapshotClock): SkillActionSnapshot {
  // Animation time in milliseconds, not real time: 6 ticks at 30 a second and speed 2 give 400.
  const played = ((1000 * (clock.tick - action.startedAt)) / clock.ticksPerSecond) * action.animationSpeed;
  // Keeps an action that is held past its end on its last moment.
  const elapsedMs = clamp(played, 0, action.durationMs);
  const clips = action.clips ?? [];
  let index = 0;
  // Moves on to the last clip whose start has been reached, which relies on clips sorted by
  // startMs. With starts at 0 and 300, 400 ms picks index 1. A gap between clips still belongs to
  // the earlier one.
  while (index + 1 < clips.length && elapsedMs >= clips[index + 1]!.startMs) index++;
  // Undefined for an action without clips, which then counts as one clip with its own animation
  // and duration, starting at 0.
  const clip = clips[index];
  // Dividing by this turns animation time back into real seconds: at speed 2, a clip of 500 ms
  // lasts 0.25.
  const clipMsPerSecond = 1000 * action.animationSpeed;
  return {
    id: action.id,
    animation: clip?.animation ?? action.animation,
    animationSpeed: action.animationSpeed,
    skillId: action.skillId,
    nodeIds: action.nodeIds,
    totalElapsedSeconds: elapsedMs / 1000,
    elapsedSeconds: (elapsedMs - (clip?.startMs ?? 0)) / clipMsPerSecond,
    durationSeconds: (clip?.durationMs ?? action.durationMs) / clipMsPerSecond,
    segmentIndex: action.segmentOffset + index,
    phaseIndex: action.phaseIndex,
  };
}

function snapshotSkills(component: BattleSkillsComponent, clock: SnapshotClock): SkillSlotSnapshot[] {
  return component.skills.map(({ config, displayIcon, level }) => {
    // The first match counts, so a skill that is waiting twice shows its earlier place.
    const pendingIndex = component.pending.findIndex(({ skillId }) => skillId === config.id);
    // cooldownUntil holds the tick at which a skill is ready again: 210 at tick 30 leaves 180. A
    // skill without an entry counts as ready.
    return {
      id: config.id,
      name: config.name,
      icon: displayIcon || config.skillIcon,
      level,
      cooldownTicks: Math.max(0, (component.cooldownUntil.get(config.id) ?? 0) - clock.tick),
      totalCooldownTicks: wholeTicks(config.cooldownMs, clock.ticksPerSecond),
      pendingOrder: pendingIndex >= 0 ? pendingIndex + 1 : undefined,
    };
  });
}

/**
 * Expiry is compared with undefined rather than tested for truth, so a buff expiring at tick 0
 * shows 0 remaining ticks and is not taken for a permanent one.
 */
const snapshotBuffs = (component: BattleBuffsComponent, clock: SnapshotClock): BuffSnapshot[] =>
  component.instances.map(({ config, runtimeName, appliedTick, expiresAt }) => ({
    id: config.id,
    name: config.name,
    runtimeName,
    negative: config.tags.includes(BattleStatus.Negative),
    effect: config.buffEffect,
    elapsedSeconds: Math.max(0, clock.tick - appliedTick) * clock.stepSeconds,
    remainingTicks: expiresAt === undefined ? undefined : Math.max(0, expiresAt - clock.tick),
  }));
