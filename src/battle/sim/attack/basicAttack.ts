/*
 * Turns attack speed into swings and swings into hits. On each tick an actor with a target
 * component gains charge, plays the due hits of its running swing and, once that swing is over,
 * may start the next if the charge is full and the target is in reach. The running swing lives in
 * the attack component, where the action clock can stretch its ticks while it plays. Hits do not
 * change health here: they are queued as pending damage or launched as a projectile.
 */
import type { Entity } from '../../../engine/entities';
import { actionBlocked } from '../../rules/buffs/buffs';
import { summonAttackRequest } from '../../rules/skills/clones';
import { BattleSkillsComponent } from '../../rules/skills/skillComponents';
import { DEFAULT_ATTACK_PROFILE, isProjectileDelivery } from '../attackProfile';
import { CombatAttributeId } from '../attributes';
import {
  type BasicAttackSwing,
  BattleActorComponent,
  BattleBasicAttackComponent,
  BattleMotionComponent,
  BattleMovementComponent,
  BattlePositionComponent,
  BattleTargetComponent,
} from '../components';
import type { FormulaDamageRequest } from '../damage/damageTypes';
import type { AttackTimeline } from '../definition';
import { pointAt } from '../geometry';
import type { BattleTickContext } from '../tickContext';
import { BattleAction, BattleDamageSource, BattleTeamId, COMBAT_PERCENT_SCALE } from '../vocabulary';
import { actionRateBasisPoints, battleAnimationEventTicks } from './actionClock';
import { fullAttackCharge, projectedAttackCharge } from './attackCharge';
import { basicAttackInRange, basicAttackTargets } from './attackReach';
import { spawnAttackProjectile } from './projectiles';
import { hostileTargetOf, livingCombatants } from './targeting';

/** Charges every actor's basic attack, starts its swings and plays their hits. */
export class BasicAttackSystem {
  update(context: BattleTickContext): void {
    for (const entity of livingCombatants(context.scene)) {
      const attack = entity.get(BattleBasicAttackComponent);
      if (attack && entity.has(BattleTargetComponent)) this.advance(context, entity, attack);
    }
  }

  private advance(context: BattleTickContext, entity: Entity, attack: BattleBasicAttackComponent): void {
    const { ticksPerSecond } = context;
    const actor = entity.need(BattleActorComponent);
    const skills = entity.get(BattleSkillsComponent);
    // Without attack speed all progress is dropped, the initial readiness too, so an actor that
    // regains speed charges from zero.
    if (actor.attributes[CombatAttributeId.AttackSpeed] <= 0) {
      attack.chargeScaled = 0;
      attack.startsReady = false;
      attack.active = null;
      return;
    }
    // While the actor is in motion, locked or blocked, its swing is cancelled and the hits still
    // to come are lost. The charge is kept but does not grow. A lock ends on the tick it names,
    // since only a later value counts.
    if (
      entity.has(BattleMotionComponent) ||
      (skills && skills.lockedUntil > context.frame.tick) ||
      actionBlocked(entity, BattleAction.Attack)
    ) {
      attack.active = null;
      return;
    }
    // Charging goes on during a swing, so the time between two starts depends on the attack speed
    // and not on the clip. The readiness flag is cleared only after it was read here; left set, it
    // would fill the charge on every tick.
    attack.chargeScaled = projectedAttackCharge(actor, attack, ticksPerSecond);
    attack.startsReady = false;

    const swing = attack.active;
    if (swing) {
      // Hits come before the check for the end: a swing of one tick has its hit on the very tick
      // on which it ends.
      hitEvents(context, entity, attack);
      if (context.frame.tick < swing.endsAt) return;
      // Has to come before the follow-up, which stores its own swing in the same field.
      attack.active = null;
      if (swing.comboAction) this.followUp(context, entity, attack, swing.targetId, swing.comboAction);
      // A swing with a follow-up, or one that is a follow-up, leaves the next charged swing to a
      // later tick, even if the follow-up found no target. A plain swing falls through and can be
      // succeeded at once: at an attack speed of 30000 one ends on tick 11 and the next starts
      // there.
      if (swing.comboAction || swing.isCombo) return;
    }

    const fullCharge = fullAttackCharge(ticksPerSecond);
    if (skills?.approach || attack.chargeScaled < fullCharge) return;
    const target = hostileTargetOf(context.scene, actor, entity.need(BattleTargetComponent).targetEntityId);
    if (!target || !this.inRange(entity, target, attack)) return;
    // Paid only when a target is in reach, so a full charge waits for one. The sequence that picks
    // the timeline counts follow-ups too, because every start raises it.
    attack.chargeScaled -= fullCharge;
    this.start(
      context,
      entity,
      target,
      attack,
      attack.actions[attack.sequence % attack.actions.length]!,
      false,
    );
  }

  private followUp(
    context: BattleTickContext,
    entity: Entity,
    attack: BattleBasicAttackComponent,
    targetId: number,
    timeline: AttackTimeline,
  ): void {
    // Only the victim of the first swing is considered; if it is gone or out of reach, the combo
    // lapses without looking for another.
    const target = hostileTargetOf(context.scene, entity.need(BattleActorComponent), targetId);
    if (target && this.inRange(entity, target, attack))
      this.start(context, entity, target, attack, timeline, true);
  }

  inRange(attacker: Entity, target: Entity, attack: BattleBasicAttackComponent): boolean {
    return basicAttackInRange(attacker, target, attack);
  }

  /** The clip plays at the actor's action rate, faster when it would not fit between two attacks. */
  start(
    context: BattleTickContext,
    attacker: Entity,
    target: Entity,
    attack: BattleBasicAttackComponent,
    timeline: AttackTimeline,
    isCombo: boolean,
  ): void {
    const { ticksPerSecond, frame } = context;
    const { durationMs, animation } = timeline;
    // The larger divisor below wins: for 400 ms at full action rate it is 10,000,000 up to an
    // attack speed of 25000, which gives 12 ticks at 30 a second. At 30000 it is 12,000,000, which
    // gives 10.
    const attackSpeed = attacker.need(BattleActorComponent).attributes[CombatAttributeId.AttackSpeed];
    // Whole numbers on both sides: a rounding error would add a tick and delay the next swing.
    const length = Math.max(
      1,
      Math.ceil(
        (durationMs * ticksPerSecond * COMBAT_PERCENT_SCALE) /
          Math.max(actionRateBasisPoints(attacker) * 1000, durationMs * attackSpeed),
      ),
    );
    // Taken from the rounded length, so that the clip ends together with the swing: 400 ms in 10
    // ticks play at 1.2.
    const animationSpeed = (durationMs * ticksPerSecond) / (1000 * length);
    // A follow-up cannot lead to another. It also takes no draw from the random source, so moving
    // the roll ahead of the check would shift later results.
    const combo = !isCombo && context.formulaPorts.random.rollBasisPoints(attack.comboChance);
    // The action was picked from the old sequence before it is raised here. A follow-up repeats
    // the whole clip but keeps only its first hit.
    attack.active = {
      id: ++attack.sequence,
      targetId: target.id,
      animation,
      isCombo,
      startedAt: frame.tick,
      endsAt: frame.tick + length,
      animationSpeed,
      nextHit: 0,
      hitTicks: timeline.hitTimesMs.map(
        (ms) => frame.tick + battleAnimationEventTicks(ms, ticksPerSecond, animationSpeed),
      ),
      comboAction: combo ? { ...timeline, hitTimesMs: timeline.hitTimesMs.slice(0, 1) } : undefined,
    };
    const movement = attacker.get(BattleMovementComponent);
    if (movement) movement.moving = false;
    context.events.emit('combat/attacked', {
      sourceId: attacker.id,
      targetId: target.id,
      damageType:
        summonAttackRequest(attacker, target)?.damageType ??
        (attack.profile ?? DEFAULT_ATTACK_PROFILE).damageType,
      attackId: attack.active.id,
      animation,
      animationSpeed,
      durationSeconds: length / ticksPerSecond,
    });
  }
}

/** Plays the hits of the running swing that are due. */
export function hitEvents(
  context: BattleTickContext,
  attacker: Entity,
  attack: BattleBasicAttackComponent,
): void {
  // Several hits may fall due on one tick, hence the loop. The counter moves on before a hit is
  // played, so none is played twice. Hit times are taken in list order, and an early one behind a
  // later one would have to wait.
  const swing = attack.active;
  while (
    swing &&
    swing.nextHit < swing.hitTicks.length &&
    context.frame.tick >= swing.hitTicks[swing.nextHit]!
  ) {
    swing.nextHit++;
    // The cue goes out even when the hit strikes nobody.
    emitActionCue(context, attacker, attack, swing);
    const actor = attacker.need(BattleActorComponent);
    // Looked up anew for each hit, since the target may be lost in the middle of a swing; an area
    // attack can still strike others then.
    const target = hostileTargetOf(context.scene, actor, swing.targetId);
    // A follow-up strikes its target alone, even when the profile is an area.
    const struck = swing.isCombo
      ? target && basicAttackInRange(attacker, target, attack)
        ? [target]
        : []
      : basicAttackTargets(context, attacker, target, attack);
    if (!isProjectileDelivery(attack.profile)) queueHits(context, attacker, attack, struck);
    else if (struck[0]) spawnAttackProjectile(context, attacker, attack, struck[0].id);
  }
}

function emitActionCue(
  context: BattleTickContext,
  attacker: Entity,
  { profile }: BattleBasicAttackComponent,
  { animationSpeed }: BasicAttackSwing,
): void {
  const { xMilli, yMilli, facing } = attacker.need(BattlePositionComponent);
  // Absent leaves the choice to the presentation, null shows nothing.
  const ofPlayer = attacker.need(BattleActorComponent).team === BattleTeamId.Player;
  // A projectile shows no effect at the attacker. Otherwise the profile's key wins, and without
  // one only the player's team leaves the field out.
  const attackEffectKey = isProjectileDelivery(profile)
    ? null
    : (profile?.effectKey ?? (ofPlayer ? undefined : null));
  context.events.emit('combat/action-cue', {
    sourceId: attacker.id,
    ...pointAt(xMilli, yMilli),
    facing,
    animationSpeed,
    ...(attackEffectKey !== undefined && { attackEffectKey }),
  });
}

function queueHits(
  context: BattleTickContext,
  attacker: Entity,
  attack: BattleBasicAttackComponent,
  struck: readonly Entity[],
): void {
  const { damageType, multiplierBasisPoints } = attack.profile ?? DEFAULT_ATTACK_PROFILE;
  // One request serves everybody struck, unless a summon's own request replaces it as a whole for
  // that target.
  const own: FormulaDamageRequest = {
    damageType,
    skillMultiplierBasisPoints: multiplierBasisPoints,
    canCritical: attack.canCritical,
    canBlock: attack.canBeBlocked,
    sourceTag: BattleDamageSource.Attack,
  };
  for (const target of struck) {
    context.pendingDamage.push({
      sourceEntityId: attacker.id,
      targetEntityId: target.id,
      request: summonAttackRequest(attacker, target) ?? own,
    });
  }
}
