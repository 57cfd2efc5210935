/*
 * Keeps the list of buffs on an actor: it decides whether a new buff gets in, runs the held ones
 * from tick to tick, and removes them by expiry or dispel. A new buff passes through immunity,
 * then the shortening of its duration, then stacking, and any of the three can refuse it. The list
 * is replaced by a new array and not edited in place, which lets the tick update walk the old list
 * and notice a change by comparing the arrays. Attributes are rebuilt whenever the list changes
 * here. Healing goes through one function for both regeneration and skills.
 */
import type { Entity } from '../../../engine/entities';
import { battleHealingAmount, CombatAttributeId } from '../../sim/attributes';
import { BattleActorComponent, BattleEntryComponent, BattleHealthComponent } from '../../sim/components';
import type { BattleEventBus } from '../../sim/eventBus';
import { shareOf } from '../../sim/exactMath';
import type { SeededBattleRandom } from '../../sim/random';
import type { BattleTickContext } from '../../sim/tickContext';
import {
  BATTLE_LIMITS,
  type BattleAction,
  BattleBuffBehavior,
  BattleBuffScope,
  BattleBuffSelector,
  BattleBuffStack,
  BattleBuffStrength,
  BattleDamageSource,
  BattleStatus,
  COMBAT_PERCENT_SCALE,
} from '../../sim/vocabulary';
import { healingDisabled } from '../combatantState';
import type { CombatBuffConfig } from '../config/combatConfig';
import { BattleBuildComponent, type BuffDurationReduction } from '../loadout/build';
import { rebuildBuffAttributes } from './buffAttributes';
import { type BattleBuffInstance, BattleBuffsComponent } from './buffComponents';
import { BATTLE_BUFF_POLICIES } from './buffPolicies';

const isNegative = (config: CombatBuffConfig) => config.tags.includes(BattleStatus.Negative);

/**
 * The end itself no longer counts: a buff that expires at 30 is over at tick 30. Without an end it
 * lasts for good.
 */
export const isLastingBeyond = ({ expiresAt }: BattleBuffInstance, tick: number) =>
  expiresAt === undefined || expiresAt > tick;

function isImmune(
  entity: Entity,
  { instances }: BattleBuffsComponent,
  buff: BattleBuffInstance,
  random: SeededBattleRandom | undefined,
): boolean {
  // The build's status immunities are compared with every tag of the buff, so they can also refuse
  // a buff that is not negative. The checks below concern negative buffs only.
  const statusImmunities: readonly string[] =
    entity.get(BattleBuildComponent)?.compiled.statusImmunities ?? [];
  if (buff.config.tags.some((tag) => statusImmunities.includes(tag))) return true;
  if (!isNegative(buff.config)) return false;
  if (instances.some(({ config }) => config.behavior === BattleBuffBehavior.NegativeImmunity)) return true;

  let chance = 0;
  // Chances do not add up: of 3000 and 5000, 5000 counts. A buff that has run out by the time the
  // new one is applied gives none.
  for (const held of instances) {
    const linked = held.arcaneLinkedEffects?.negativeImmunityChance ?? 0;
    if (linked > chance && isLastingBeyond(held, buff.appliedTick)) chance = linked;
  }
  // 0 and 100 % are settled without a draw, so they leave the random sequence as it was.
  if (chance <= 0 || chance >= COMBAT_PERCENT_SCALE) return chance > 0;
  if (!random) throw new Error('概率负面免疫需要战斗随机源');
  return random.rollBasisPoints(chance);
}

/**
 * What the value means depends on the selector: a buff id, a buff type or a benefit type.
 */
const reductionApplies = ({ selector, value }: BuffDurationReduction, config: CombatBuffConfig) => {
  switch (selector) {
    case BattleBuffSelector.Id:
      return value === config.id;
    case BattleBuffSelector.Type:
      return value === config.buffType;
    case BattleBuffSelector.Benefit:
      return value === config.benefitType;
  }
};

/** The buff with the duration that the actor's build leaves of it; nothing when none is left. */
function withReducedDuration(entity: Entity, buff: BattleBuffInstance): BattleBuffInstance | undefined {
  if (buff.expiresAt === undefined) return buff;
  let reduction = 0;
  for (const entry of entity.get(BattleBuildComponent)?.compiled.buffDurationReductions ?? []) {
    // Entries that match by different selectors add up: 3000 for the id and 2000 for the type take
    // away 5000.
    if (reductionApplies(entry, buff.config)) reduction += entry.reductionBasisPoints;
  }
  // Prefers the duration before rounding, so that the reduction is not worked out from an already
  // rounded number.
  const full = buff.unroundedDurationTicks ?? buff.expiresAt - buff.appliedTick;
  // Reductions beyond 100 % count as 100 %, which keeps the duration from turning negative.
  const duration = (full * Math.max(0, COMBAT_PERCENT_SCALE - reduction)) / COMBAT_PERCENT_SCALE;
  if (duration <= 0) return undefined;
  // The expiry is rounded up to a whole tick, but the limit for periodic damage is not. With 45
  // ticks and a reduction of 2500, 33.75 remain: the buff expires after 34 ticks, and damage due
  // at the 34th is no longer dealt.
  return {
    ...buff,
    expiresAt: buff.appliedTick + Math.ceil(duration),
    periodicUntilTick: buff.nextTick === undefined ? undefined : buff.appliedTick + duration,
  };
}

/**
 * An explicit key wins; otherwise the caster and the node together tell sources apart, as in
 * "7:102".
 */
const sourceKeyOf = ({ sourceKey, sourceId, nodeId }: BattleBuffInstance) =>
  sourceKey ?? `${sourceId}:${nodeId}`;

/**
 * Decides which held buffs a new one meets. It is asked only about buffs with the same config id.
 */
const SAME_STACK: Record<BattleBuffScope, (a: BattleBuffInstance, b: BattleBuffInstance) => boolean> = {
  [BattleBuffScope.Target]: () => true,
  [BattleBuffScope.Source]: (a, b) => sourceKeyOf(a) === sourceKeyOf(b),
  // Two instances without a runtime name count as the same one.
  [BattleBuffScope.Instance]: (a, b) => a.runtimeName === b.runtimeName,
};

/** An equally strong refresh never shortens what is there. */
function refreshed(buff: BattleBuffInstance, held: BattleBuffInstance): BattleBuffInstance {
  if (held.strength !== buff.strength || held.expiresAt === undefined || buff.expiresAt === undefined)
    return buff;
  // Everything but the two ends comes from the new buff, including its next damage tick. A buff
  // without a periodic limit stays without one.
  return {
    ...buff,
    expiresAt: Math.max(held.expiresAt, buff.expiresAt),
    periodicUntilTick:
      buff.periodicUntilTick && Math.max(held.periodicUntilTick ?? held.expiresAt, buff.periodicUntilTick),
  };
}

/** The actor's buffs with the new one among them; nothing when it is refused. */
function stack(
  instances: readonly BattleBuffInstance[],
  buff: BattleBuffInstance,
): readonly BattleBuffInstance[] | undefined {
  const policy = buff.policy ?? BATTLE_BUFF_POLICIES[buff.config.behavior];
  const isSame = SAME_STACK[policy.scope];
  const matches = instances.filter((held) => held.config.id === buff.config.id && isSame(held, buff));
  const first = matches[0];
  const isFull = instances.length >= BATTLE_LIMITS.MaxBuffs;
  // With nothing to meet, the new buff needs a free place, whatever its policy says.
  if (!first) return isFull ? undefined : [...instances, buff];

  switch (policy.stacking) {
    case BattleBuffStack.Ignore:
      return undefined;
    case BattleBuffStack.Independent:
      return isFull || matches.length >= policy.maximumStacks ? undefined : [...instances, buff];
    case BattleBuffStack.Refresh:
      // Only a weaker buff is refused here; an equally strong one goes on to the refresh.
      if (policy.strength === BattleBuffStrength.Strongest && first.strength > buff.strength)
        return undefined;
      // All matches leave and one buff comes in, so the list cannot grow and a full one is no
      // obstacle.
      return [...instances.filter((held) => !matches.includes(held)), refreshed(buff, first)];
    case BattleBuffStack.Replace:
      return [...instances.filter((held) => !matches.includes(held)), buff];
  }
}

/** Applies a buff, unless the actor is immune to it or what it already has stands against it. */
export function addBattleBuff(
  entity: Entity,
  buff: BattleBuffInstance,
  events: BattleEventBus,
  random?: SeededBattleRandom,
): void {
  const buffs = entity.get(BattleBuffsComponent);
  // Comes before stacking, so a chance of immunity costs its draw even when the stack would then
  // refuse the buff.
  if (!buffs || isImmune(entity, buffs, buff, random)) return;
  const timed = withReducedDuration(entity, buff);
  const stacked = timed && stack(buffs.instances, timed);
  if (!stacked) return;
  buffs.instances = stacked;
  // Runs before the event goes out, so that the attributes already include the buff when it is
  // announced.
  rebuildBuffAttributes(entity);
  events.emit('buff/applied', { entityId: entity.id, buffId: buff.config.id, name: buff.config.name });
}

export function emitBuffRemoved(
  entity: Entity,
  { config }: BattleBuffInstance,
  events: BattleEventBus,
): void {
  events.emit('buff/removed', { entityId: entity.id, buffId: config.id, name: config.name });
}

function queuePeriodicDamage(context: BattleTickContext, entity: Entity, buff: BattleBuffInstance): void {
  const { nextTick, sourceSnapshot, damageType } = buff;
  // The limit is inclusive: damage due exactly on the last tick is still dealt. A buff without any
  // end goes on indefinitely.
  const lastTick = buff.periodicUntilTick ?? buff.expiresAt ?? Number.POSITIVE_INFINITY;
  if (nextTick === undefined || context.frame.tick < nextTick || nextTick > lastTick) return;
  if (!sourceSnapshot || !damageType) return;
  // Only queues the damage; the actor's health is not touched here.
  context.pendingDamage.push({
    sourceEntityId: buff.sourceId,
    targetEntityId: entity.id,
    sourceSnapshot,
    request: { sourceTag: BattleDamageSource.Effect, damageType, rawDamage: buff.rawDamage ?? 0 },
  });
  // Counts on from the tick that was due, not from the current one, so the rhythm does not drift.
  // The instance itself is changed, so it must not be shared between actors.
  buff.nextTick = nextTick + (buff.intervalTicks ?? context.ticksPerSecond);
}

/** Damage over time, then expiry, then regeneration. */
export function updateBattleBuffs(context: BattleTickContext): void {
  const { tick } = context.frame;
  const regenerates = tick % context.ticksPerSecond === 0;
  for (const entity of context.scene.queryAll(BattleBuffsComponent, BattleHealthComponent)) {
    // On an actor without health, buffs neither deal damage nor run out.
    if (entity.need(BattleHealthComponent).currentHealth <= 0) continue;
    const buffs = entity.need(BattleBuffsComponent);
    const before = buffs.instances;
    for (const buff of before) {
      // Has to come before the expiry check, or damage due on the buff's last tick would be lost.
      queuePeriodicDamage(context, entity, buff);
      if (isLastingBeyond(buff, tick)) continue;
      buffs.instances = buffs.instances.filter((held) => held !== buff);
      emitBuffRemoved(entity, buff, context.events);
    }
    // One rebuild is enough however many buffs ended. It precedes regeneration, which therefore
    // uses the rate and the maximum without the expired buffs.
    if (buffs.instances !== before) rebuildBuffAttributes(entity);
    if (regenerates) {
      const perSecond =
        entity.get(BattleActorComponent)?.attributes[CombatAttributeId.HealthRegenPerSecond] ?? 0;
      healBattleActor(entity, perSecond, context.events, 'regen');
    }
  }
}

/** Returns the health that was restored. */
export function healBattleActor(
  entity: Entity,
  amount: number,
  events: BattleEventBus,
  source: 'regen' | 'skill',
): number {
  const health = entity.get(BattleHealthComponent);
  // An actor at 0 health cannot be brought back by healing, and a prohibition stops regeneration
  // and skills alike.
  if (!health || health.dead || health.currentHealth <= 0 || healingDisabled(entity)) return 0;
  const bonus = entity.get(BattleBuildComponent)?.compiled.healingReceivedBonusBasisPoints ?? 0;
  const healed = battleHealingAmount(amount, health.maxHealth, health.currentHealth, bonus);
  // When nothing is restored, no event is sent.
  if (healed > 0) {
    health.currentHealth += healed;
    events.emit('combat/healed', { entityId: entity.id, amount: healed, source });
  }
  return healed;
}

/** Restores a share of the actor's maximum health. */
export function healByShare(entity: Entity, basisPoints: number, events: BattleEventBus): number {
  const maxHealth = entity.get(BattleHealthComponent)?.maxHealth ?? 0;
  return healBattleActor(entity, shareOf(maxHealth, basisPoints), events, 'skill');
}

/** Removes some of the actor's negative buffs by chance; returns how many. */
export function dispelBattleDebuffs(
  entity: Entity,
  count: number,
  random: SeededBattleRandom,
  events: BattleEventBus,
): number {
  const buffs = entity.get(BattleBuffsComponent);
  if (!buffs) return 0;
  // Shuffles all candidates before the cut, so the number of draws depends on how many there are
  // and not on how many are to go.
  const candidates = shuffled(
    buffs.instances.filter(({ config }) => isNegative(config)),
    random,
  );
  const removed = candidates.slice(0, count);
  if (removed.length > 0) {
    buffs.instances = buffs.instances.filter((held) => !removed.includes(held));
    rebuildBuffAttributes(entity);
  }
  for (const buff of removed) emitBuffRemoved(entity, buff, events);
  return removed.length;
}

/** One draw for every item but one. */
export function shuffled<T>(items: readonly T[], random: SeededBattleRandom): T[] {
  const order = [...items];
  // Swaps each place, from the last down, with a random one at or before it. A list of 4 draws
  // from 0 to 3, 0 to 2 and 0 to 1; with no item or one, nothing is drawn.
  for (let i = order.length - 1; i > 0; i--) {
    const j = random.nextIntInclusive(0, i);
    [order[i], order[j]] = [order[j]!, order[i]!];
  }
  return order;
}

/** Whether the actor is held back, or has not yet entered the stage. */
export function actionBlocked(entity: Entity, action: BattleAction): boolean {
  if (entity.has(BattleEntryComponent)) return true;
  // A buff blocks for as long as it is in the list. Its expiry is not looked at here, so the block
  // ends when the tick update removes it.
  for (const { blockedActions } of entity.get(BattleBuffsComponent)?.instances ?? []) {
    if (blockedActions.includes(action)) return true;
  }
  return false;
}
