/*
 * Carries out the effect of a trigger rule that has fired. applyTriggerEffect picks a handler by
 * the kind of effect, and the handler works on the owner of the rule or its opponent. Buffs,
 * healing, shields and teleports take hold at once, whereas damage is queued in the world's
 * pending damage and summoned actors are collected in the shared spawns list. The key of the bound
 * rule marks what a rule has placed, so that it can be found again.
 */
import type { Entity } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import {
  BattleActorComponent,
  BattleHealthComponent,
  BattleMotionComponent,
  BattlePositionComponent,
  BattleWaveMemberComponent,
  COMBAT_POSITION_SCALE,
} from '../../sim/components';
import type { StageActorConfig } from '../../sim/definition';
import { clampBattleX } from '../../sim/geometry';
import { isLivingActor } from '../../sim/health';
import type { BattleTickContext, PendingDamage } from '../../sim/tickContext';
import {
  BATTLE_LIMITS,
  BattleDamageSource,
  BattleDisplacement,
  BattleEffectTarget,
  type BattleTeamId,
  BattleTrigger,
} from '../../sim/vocabulary';
import { blockedActionsOf, damagingEverySecond, lastingFor } from '../buffs/buffFields';
import { RENEWED_BY_SOURCE } from '../buffs/buffPolicies';
import { getBuffIdDefinition } from '../buffs/buffRegistry';
import { addBattleBuff, healByShare } from '../buffs/buffs';
import { combatantState } from '../combatantState';
import type { ById, CombatConfig } from '../config/combatConfig';
import {
  BattleBuildComponent,
  BattleShieldsComponent,
  type BoundTrigger,
  type TriggerEffect,
} from '../loadout/build';
import { interruptActions } from '../skills/interruption';

/** One firing of a trigger rule. */
interface TriggerFiring {
  readonly world: BattleTickContext;
  readonly owner: Entity;
  readonly opponent: Entity | undefined;
  readonly bound: BoundTrigger;
  /** The hit that fired the rule; none for a death. */
  readonly intent: PendingDamage | undefined;
}

/** An actor that a rule has summoned and that appears at the end of the tick. */
export interface DeferredSummon {
  readonly config: StageActorConfig;
  readonly team: BattleTeamId;
  /** 0: no member of a wave. */
  readonly wave: number;
  /**
   * 1 for an actor summoned by one that was not summoned itself, and one more for each further
   * step.
   */
  readonly generation: number;
}

/** What the effects of a battle draw on. */
interface TriggerResources {
  readonly config: CombatConfig | undefined;
  readonly monsters: ById<StageActorConfig>;
  readonly spawns: DeferredSummon[];
}

type EffectOf<K extends TriggerEffect['kind']> = Extract<TriggerEffect, { readonly kind: K }>;
type Handler<E> = (firing: TriggerFiring, effect: E, resources: TriggerResources) => void;
/**
 * Ties each kind to a handler that takes exactly that effect, so a missing or mismatched handler
 * fails at compile time.
 */
type Handlers = {
  readonly [K in 'buff' | 'heal' | 'shield' | 'teleport' | 'summon' | 'damage']: Handler<EffectOf<K>>;
};

/** World units between monsters that one rule summons. */
const SUMMON_SPACING = 40;

/**
 * Any target other than Self means the opponent, who may be undefined, so handlers have to check
 * the result.
 */
const recipientOf = ({ owner, opponent }: TriggerFiring, { target }: TriggerEffect) =>
  target === BattleEffectTarget.Self ? owner : opponent;

const HANDLERS: Handlers = {
  buff: (firing, effect, { config }) => {
    const { world, owner, bound } = firing;
    const recipient = recipientOf(firing, effect);
    if (!isLivingActor(recipient)) return;
    // Relies on the config being loaded and knowing the buff; a rule that names an unknown id
    // would fail here.
    const buff = config!.buffs[effect.buffId]!;
    const definition = getBuffIdDefinition(buff.id);
    // Periodic damage additionally gets a snapshot of the owner taken now, so its damage is tied
    // to the owner's state at the firing. Without a dotDamage its raw damage is 0.
    addBattleBuff(
      recipient,
      {
        config: buff,
        runtimeName: `${bound.key}:${buff.id}`,
        sourceKey: bound.key,
        sourceId: owner.id,
        nodeId: bound.source.definitionId,
        ...lastingFor(world, effect.durationMs),
        strength: effect.strength,
        blockedActions: blockedActionsOf(buff),
        ...(definition.behavior === 'periodic-damage' && {
          policy: RENEWED_BY_SOURCE,
          ...damagingEverySecond(world, {
            damageType: definition.damageType,
            rawDamage: effect.dotDamage ?? 0,
            sourceSnapshot: combatantState(owner),
          }),
        }),
      },
      world.events,
      world.formulaPorts.random,
    );
  },

  heal: (firing, effect) => {
    const recipient = recipientOf(firing, effect);
    if (recipient) healByShare(recipient, effect.maxHealthBasisPoints, firing.world.events);
  },

  /** A rule that fires again replaces what is left of its own shield. */
  shield: ({ world, owner, bound }, { amount, durationMs }) => {
    if (!isLivingActor(owner)) return;
    const health = owner.need(BattleHealthComponent);
    const { instances } = owner.get(BattleShieldsComponent) ?? owner.add(new BattleShieldsComponent());
    const earlier = instances.findIndex(({ sourceKey }) => sourceKey === bound.key);
    if (earlier >= 0) {
      // currentShield is the running total of the instances, so what is left must come off before
      // the entry goes. With 30 left of 50, a new firing takes away 30 and adds 50, instead of
      // stacking to 80.
      health.currentShield -= instances[earlier]!.remaining;
      instances.splice(earlier, 1);
    }
    // Checked after the rule's own entry has been removed, so a full list still lets a rule renew
    // its shield and turns away only additional ones.
    if (instances.length >= BATTLE_LIMITS.MaxBuffs) return;
    const expiresAt = world.frame.tick + wholeTicks(durationMs, world.ticksPerSecond);
    instances.push({ sourceKey: bound.key, remaining: amount, expiresAt });
    health.currentShield += amount;
  },

  teleport: ({ world, owner }, { distance, visualHeight }) => {
    const immunities = owner.get(BattleBuildComponent)?.compiled.displacementImmunities;
    if (!isLivingActor(owner) || owner.has(BattleMotionComponent)) return;
    // Both refusals come before the draw below, so a teleport that does not happen leaves the
    // random sequence untouched.
    if (immunities?.includes(BattleDisplacement.Teleport)) return;
    const direction = world.formulaPorts.random.nextIntInclusive(0, 1) === 1 ? 1 : -1;
    const position = owner.need(BattlePositionComponent);
    position.xMilli = clampBattleX(
      position.xMilli + direction * distance * COMBAT_POSITION_SCALE,
      world.worldWidthMilli,
      world.infiniteHorizontal,
    );
    // The previous position moves along, so the jump does not count as distance travelled within
    // the tick.
    position.previousXMilli = position.xMilli;
    interruptActions(owner, world.frame.tick);
    world.events.emit('combat/teleported', {
      entityId: owner.id,
      x: position.xMilli / COMBAT_POSITION_SCALE,
      visualHeight,
    });
  },

  summon: ({ world, owner, bound }, { monsterId, count }, { monsters, spawns }) => {
    const isDeath = bound.rule.event === BattleTrigger.Death;
    // Only death rules heed the flag; the same effect fired by another event still summons.
    if (isDeath && owner.get(BattleHealthComponent)?.deathSummonsSuppressed) return;
    const generation = (owner.get(BattleBuildComponent)?.summonGeneration ?? 0) + 1;
    // Bounds chains in which summoned actors summon others in turn.
    if (generation > BATTLE_LIMITS.MaxSummonGeneration) return;
    const template = monsters[monsterId];
    if (!template) throw new Error(`召唤模板 ${monsterId} 不存在`);
    const { team } = owner.need(BattleActorComponent);
    const wave = owner.get(BattleWaveMemberComponent)?.waveNumber ?? 0;
    const center = owner.need(BattlePositionComponent).xMilli;
    // The limit applies to the whole shared list, so entries of earlier rules count too and a
    // group may be cut short.
    for (let n = 0; n < count && spawns.length < BATTLE_LIMITS.MaxActors; n++) {
      // Centres the group on the owner: three monsters stand at -40, 0 and 40 units, two at -20
      // and 20. Near the edge of a bounded world they are clamped and may share a place.
      const x = clampBattleX(
        center + SUMMON_SPACING * COMBAT_POSITION_SCALE * (n - (count - 1) / 2),
        world.worldWidthMilli,
        world.infiniteHorizontal,
      );
      // Copies the template, which other summons share, and converts the position back to whole
      // world units.
      const config = { ...template, spawnX: Math.round(x / COMBAT_POSITION_SCALE) };
      spawns.push({ config, team, wave, generation });
    }
  },

  damage: ({ world, owner, opponent, intent }, { damageType, multiplierBasisPoints }) => {
    if (!isLivingActor(opponent)) return;
    // The depth is one more than that of the hit that fired the rule, or 1 after a death. That
    // marks it as a follow-up, which the rules for direct hits pass over.
    world.pendingDamage.push({
      sourceEntityId: owner.id,
      targetEntityId: opponent.id,
      sourceSnapshot: combatantState(owner),
      procDepth: (intent?.procDepth ?? 0) + 1,
      request: {
        sourceTag: BattleDamageSource.Effect,
        damageType,
        skillMultiplierBasisPoints: multiplierBasisPoints,
        canCritical: false,
        canBlock: false,
        triggersLifeSteal: false,
      },
    });
  },
};

/** Changes of the damage itself have no handler here; they are read before the hit. */
export function applyTriggerEffect(
  firing: TriggerFiring,
  effect: TriggerEffect,
  resources: TriggerResources,
): void {
  // Kinds without a handler give undefined and are skipped silently. The casts are needed because
  // the compiler cannot link the looked-up handler to this effect; the shape of Handlers ensures
  // that they match.
  const handle: Handler<never> | undefined = HANDLERS[effect.kind as keyof Handlers];
  handle?.(firing, effect as never, resources);
}
