/*
 * Creates a caster's clones, keeps them for a limited time and takes them away again. spawn clears
 * the owner's older clones of the same skill, works out one attribute record and places a clone at
 * each position; owner, plan, expiry and attack are kept in the clone's BattleSummonComponent.
 * update drives the natural end in two steps, a burst at the start of a tick and the removal at
 * its end. summonAttackRequest turns the stored attack into the request for one hit on a given
 * target.
 */
import type { Entity } from '../../../engine/entities';
import { CombatAttributeId, type CombatAttributeRecord, deriveCombatAttributes } from '../../sim/attributes';
import { wholeTicks } from '../../sim/battleClock';
import {
  BattleActorComponent,
  BattleBasicAttackComponent,
  BattleHealthComponent,
  BattlePositionComponent,
  BattleSummonComponent,
  COMBAT_POSITION_SCALE,
} from '../../sim/components';
import type { FormulaDamageRequest } from '../../sim/damage/damageTypes';
import type { StageActorConfig } from '../../sim/definition';
import { shareOf } from '../../sim/exactMath';
import { areaHit, clampBattleX, hostiles } from '../../sim/geometry';
import { isLivingActor } from '../../sim/health';
import type { BattleTickContext } from '../../sim/tickContext';
import {
  BattleDamage,
  BattleDamageSource,
  BattleRank,
  BattleSkillOperation,
  type BattleSummonRemoval,
  COMBAT_PERCENT_SCALE,
} from '../../sim/vocabulary';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import { addBattleBuff } from '../buffs/buffs';
import { combatantState } from '../combatantState';
import type { CombatConfig } from '../config/combatConfig';
import { BattleBuildComponent } from '../loadout/build';
import { buildSummonAttributes } from '../loadout/buildModifiers';
import { BattleSkillsComponent } from './skillComponents';
import {
  mechanicsOf,
  modifiedValue,
  operationsOf,
  PVE_SKILL_TIMING,
  skillDamageRequest,
  skillValue,
} from './skillExecution';
import { type SkillPlan, skillOperationValue } from './skillPlans';

/** A clone has these in full, whatever share of the others it inherits. */
export const SUMMON_PRESERVED_ATTRIBUTES: ReadonlySet<CombatAttributeId> = new Set([
  CombatAttributeId.AttackSpeed,
  CombatAttributeId.MovementSpeed,
  CombatAttributeId.AttackRange,
]);

/** The clones of casters: they fight for a while, then burst. */
export class BattleSummonSystem {
  constructor(private readonly config: CombatConfig) {}

  /** Where the clones stand, in world units: in a row behind their owner. */
  positions(context: BattleTickContext, owner: Entity, plan: SkillPlan): number[] {
    // An owner at 1000 facing right, with an offset and a spacing of 100, gives 900 and 800;
    // facing left, it gives 1100 and 1200.
    const { xMilli, facing } = owner.need(BattlePositionComponent);
    const count = modifiedValue(plan, 'count', Number(plan.config.executor.args.baseCount));
    return Array.from({ length: count }, (_, index) => {
      const distance = PVE_SKILL_TIMING.summonOffset + index * PVE_SKILL_TIMING.summonSpacing;
      const x = xMilli / COMBAT_POSITION_SCALE - facing * distance;
      const worldWidth = context.worldWidthMilli / COMBAT_POSITION_SCALE;
      // Position and world width are both in world units here, not in milli units; what matters is
      // that the two agree.
      return Math.round(clampBattleX(x, worldWidth, context.infiniteHorizontal));
    });
  }

  /** Lets the presentation show where clones are about to appear. */
  prepare(context: BattleTickContext, owner: Entity, plan: SkillPlan): void {
    const { yMilli, facing } = owner.need(BattlePositionComponent);
    // One cue for each position. An owner without a running action has its animation speed
    // reported as 1.
    for (const x of this.positions(context, owner, plan)) {
      context.events.emit('combat/action-cue', {
        sourceId: owner.id,
        skillId: plan.config.id,
        nodeIds: plan.nodeIds,
        x,
        y: yMilli / COMBAT_POSITION_SCALE,
        facing,
        animationSpeed: owner.get(BattleSkillsComponent)?.action?.animationSpeed ?? 1,
      });
    }
  }

  spawn(context: BattleTickContext, owner: Entity, plan: SkillPlan, prepared = false): void {
    // Checked first, so that without a factory no cue is emitted and no older clone is lost.
    if (!context.spawnActor) throw new Error('Summoning requires the world actor factory');
    // A caller that has already run prepare says so, or the cues would be emitted twice.
    if (!prepared) this.prepare(context, owner, plan);
    // Has to be done before the new clones exist, since they match owner and skill as well and
    // would be removed at once. A clone with expiryPending has already burst and is left for
    // update to remove.
    for (const clone of context.scene.queryAll(BattleSummonComponent)) {
      const { ownerId, skill, expiryPending } = clone.need(BattleSummonComponent);
      if (ownerId === owner.id && skill.config.id === plan.config.id && !expiryPending)
        this.remove(context, clone, 'replaced');
    }
    const attributes = inheritedAttributes(owner, plan);
    for (const x of this.positions(context, owner, plan))
      this.spawnClone(context, owner, plan, attributes, x);
  }

  private spawnClone(
    context: BattleTickContext,
    owner: Entity,
    plan: SkillPlan,
    attributes: CombatAttributeRecord,
    spawnX: number,
  ): void {
    const { tick } = context.frame;
    const ticks = (ms: number) => wholeTicks(ms, context.ticksPerSecond);
    // Formation is part of the lifetime, as both count from the current tick: a clone that lasts 8
    // seconds and takes 1 to form has 7 left once formed.
    const formedAt = tick + ticks(PVE_SKILL_TIMING.summonFormationMs);
    const clone = context.spawnActor(
      cloneConfig(owner, attributes, spawnX),
      owner.need(BattleActorComponent).team,
    );
    // The attack is the skill's damage request with another source tag, so its hits pass for basic
    // attacks while damage type and multiplier stay those of the skill.
    clone.add(
      new BattleSummonComponent(
        owner.id,
        plan,
        tick + ticks(skillValue(plan, 'durationMs')),
        { ...skillDamageRequest(plan), sourceTag: BattleDamageSource.Attack },
        tick,
        formedAt,
      ),
    );
    clone.need(BattlePositionComponent).facing = owner.need(BattlePositionComponent).facing;
    // Holds the clone back until it has formed. The factory must have given it a
    // BattleSkillsComponent, even though its config lists no skills.
    clone.need(BattleSkillsComponent).lockedUntil = formedAt;
    // The runtime name carries owner and node, so the same buff granted by two nodes gets two
    // different names. A buffId in a plan has to exist in config.buffs.
    for (const { nodeId, operation } of operationsOf(plan, BattleSkillOperation.SummonBuff)) {
      const buffId = Number(operation.args.buffId);
      addBattleBuff(
        clone,
        {
          config: this.config.buffs[buffId]!,
          runtimeName: `buff:${buffId}:${owner.id}:${nodeId}`,
          sourceId: owner.id,
          nodeId,
          appliedTick: tick,
          strength: 0,
          blockedActions: [],
        },
        context.events,
        context.formulaPorts.random,
      );
    }
  }

  /**
   * Runs at the start and at the end of every tick. An expiring clone bursts at the start of its last
   * tick, so that the damage lands in it, and is gone at the end without having died.
   */
  update(context: BattleTickContext, final = false): void {
    for (const clone of context.scene.queryAll(BattleSummonComponent)) {
      const summon = clone.need(BattleSummonComponent);
      // Tested before life, because a burst clone has 0 health and would otherwise be passed over
      // and stay in the scene.
      if (summon.expiryPending) {
        if (final) this.remove(context, clone, 'expired');
      } else if (isLivingActor(clone)) {
        // Applies in both runs of a tick and skips the burst. A clone killed in battle is neither
        // pending nor living, so this loop leaves it alone.
        if (!isLivingActor(context.scene.findEntityById(summon.ownerId))) {
          this.remove(context, clone, 'owner-lost');
        } else if (!final && context.frame.tick >= summon.expiresAt) {
          // The burst has to come before health is set to 0, as its size is a share of current
          // health. Health is then set directly and not through damage.
          this.explode(context, clone);
          summon.expiryPending = true;
          clone.need(BattleHealthComponent).currentHealth = 0;
        }
      }
    }
  }

  explode(context: BattleTickContext, clone: Entity): void {
    // The queued damage carries this snapshot along, so it still shows the clone as it was before
    // update sets its health to 0.
    const sourceSnapshot = combatantState(clone);
    const { xMilli, yMilli } = clone.need(BattlePositionComponent);
    const { team } = clone.need(BattleActorComponent);
    for (const blast of mechanicsOf(clone.need(BattleSummonComponent).skill, 'expiry-explosion')) {
      // 300 health at 5000 basis points gives 150. Each blast takes its share of the same
      // snapshot, so a second one is not made smaller by the first.
      const damage = shareOf(sourceSnapshot.currentHealth, blast.basisPoints);
      if (damage <= 0) continue;
      const width = blast.width * COMBAT_POSITION_SCALE;
      const height = blast.height * COMBAT_POSITION_SCALE;
      for (const target of hostiles(context.scene, team)) {
        if (!areaHit(target, xMilli, yMilli, width, height, false)) continue;
        // The share is already the full amount, so it goes in as a fixed base attack at 100 per
        // cent. The target may block it, but it cannot be critical and triggers no life steal.
        context.pendingDamage.push({
          sourceEntityId: clone.id,
          targetEntityId: target.id,
          sourceSnapshot,
          request: {
            sourceTag: BattleDamageSource.Effect,
            damageType: BattleDamage.Physical,
            fixedBaseAttack: damage,
            skillMultiplierBasisPoints: COMBAT_PERCENT_SCALE,
            canCritical: false,
            canBlock: true,
            triggersLifeSteal: false,
          },
        });
      }
    }
  }

  remove(context: BattleTickContext, clone: Entity, reason: Exclude<BattleSummonRemoval, 'dead'>): void {
    // Guards the two-step end: a clone removed as expired before update has burst it would lose
    // its explosion.
    if (reason === 'expired' && !clone.need(BattleSummonComponent).expiryPending)
      throw new Error('Natural summon removal requires expiry processing');
    // Announced before the entity is destroyed, while it can still be found in the scene.
    context.events.emit('entity/despawned', { entityId: clone.id });
    context.scene.destroyEntity(clone);
  }

  finish(context: BattleTickContext): void {
    // Takes every clone in the scene, whoever owns it, and without a burst.
    for (const clone of context.scene.queryAll(BattleSummonComponent)) this.remove(context, clone, 'cleanup');
  }
}

function inheritedAttributes(owner: Entity, plan: SkillPlan): CombatAttributeRecord {
  const own = owner.need(BattleActorComponent).attributes;
  const share = skillValue(plan, 'inheritedAttributeBasisPoints');
  const inherited = deriveCombatAttributes((id) => {
    const value = SUMMON_PRESERVED_ATTRIBUTES.has(id) ? own[id] : shareOf(own[id], share);
    // At least 1, since a small share of little health could come to 0 and the clone would begin
    // without life.
    return id === CombatAttributeId.Health ? Math.max(1, value) : value;
  });
  // The owner's build modifiers are applied after the share, so a value that they add is not
  // scaled down by it.
  return buildSummonAttributes(inherited, plan.nodeIds, owner.get(BattleBuildComponent)?.compiled);
}

function cloneConfig(owner: Entity, attributes: CombatAttributeRecord, spawnX: number): StageActorConfig {
  const { displayName, prefabKey, level, modelSize } = owner.need(BattleActorComponent);
  const attack = owner.get(BattleBasicAttackComponent);
  // The clone gets its owner's basic attack actions but no skills, and ranks as Normal whatever
  // its owner's rank.
  return {
    displayName: `${displayName}·分身`,
    prefabKey,
    level,
    modelSize,
    targetRank: BattleRank.Normal,
    attributes,
    skills: [],
    basicAttackActions: attack?.actions,
    zeroRangeIsMelee: attack?.zeroRangeIsMelee,
    weaponType: owner.get(BattleBuffsComponent)?.weaponType,
    spawnX,
  };
}

/** The hit request of a clone's basic attack; nothing for any other actor. */
export function summonAttackRequest(entity: Entity, target: Entity): FormulaDamageRequest | undefined {
  const summon = entity.get(BattleSummonComponent);
  if (!summon) return undefined;
  const { attack, skill } = summon;
  const instances = target.get(BattleBuffsComponent)?.instances ?? [];
  let bonus = 0;
  for (const entry of operationsOf(skill, BattleSkillOperation.ConditionalDamage)) {
    const { damageType, requiredTargetBuffTag } = entry.operation.args;
    // The type is compared with the clone's own attack, so a fire bonus does nothing for a poison
    // clone. An operation counts once, however many of the target's buffs carry the tag.
    const applies =
      damageType === attack.damageType &&
      instances.some(({ config }) => config.tags.includes(String(requiredTargetBuffTag)));
    if (applies) bonus += skillOperationValue(entry, 'parameter');
  }
  // Bonuses are added, not multiplied: 10000 and a bonus of 2000 give 12000. The result is a new
  // object, so the stored attack keeps its base multiplier for the next target.
  return { ...attack, skillMultiplierBasisPoints: attack.skillMultiplierBasisPoints + bonus };
}
