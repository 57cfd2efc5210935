/*
 * Sets up the skills of an actor from its configuration and its compiled build, and can be run
 * again on an actor already in battle. Active skills go into a new skills component, while passive
 * ones become buffs without an expiry. The order matters: old passives leave, new ones come,
 * attributes are rebuilt, and only then is health filled.
 */
import type { Entity } from '../../../engine/entities';
import { wholeTicks } from '../../sim/battleClock';
import { BattleHealthComponent } from '../../sim/components';
import type { ActionTimeline, StageActorConfig } from '../../sim/definition';
import type { BattleEventBus } from '../../sim/eventBus';
import { shareOf } from '../../sim/exactMath';
import { type BattleWeapon, COMBAT_PERCENT_SCALE } from '../../sim/vocabulary';
import { rebuildBuffAttributes } from '../buffs/buffAttributes';
import { BattleBuffsComponent } from '../buffs/buffComponents';
import { addBattleBuff, emitBuffRemoved } from '../buffs/buffs';
import type { CombatConfig } from '../config/combatConfig';
import { BattleBuildComponent } from '../loadout/build';
import { BattleSkillsComponent } from './skillComponents';
import { PVE_SKILL_TIMING } from './skillExecution';
import {
  compileBattleSkills,
  type SkillPlan,
  type SkillPlanOperation,
  skillOperationValue,
} from './skillPlans';

/** Gives an actor its learned skills and the buffs of its passives. */
export function configureActorSkills(
  entity: Entity,
  actor: StageActorConfig,
  combat: CombatConfig,
  events: BattleEventBus,
  ticksPerSecond: number,
  fresh: boolean,
  tick: number,
): void {
  const build = entity.get(BattleBuildComponent)?.compiled;
  const { active, passive } = compileBattleSkills(combat.skills, actor.skills ?? [], build);

  const buffs =
    entity.get(BattleBuffsComponent) ??
    entity.add(new BattleBuffsComponent(actor.attributes, actor.weaponType));
  // A buff without an expiry is taken for a passive of an earlier setup. These are removed and
  // granted afresh so that they do not pile up, while timed buffs run on.
  const permanent = buffs.instances.filter(({ expiresAt }) => expiresAt === undefined);
  buffs.instances = buffs.instances.filter(({ expiresAt }) => expiresAt !== undefined);
  for (const buff of permanent) emitBuffRemoved(entity, buff, events);

  const skills = entity.add(
    new BattleSkillsComponent(active.map((plan) => ({ ...plan, action: timelineOf(plan, actor) }))),
  );
  if (fresh && actor.startSkillsOnCooldown) {
    // A reduction beyond the full scale would turn the share negative, so it stops at 0.
    const remaining = Math.max(0, COMBAT_PERCENT_SCALE - (build?.initialCooldownReductionBasisPoints ?? 0));
    for (const { id, cooldownMs } of active.map(({ config }) => config)) {
      // A skill that has a cooldown starts with at least 1 ms of it, even when the reduction takes
      // everything; one without a cooldown stays at 0.
      const ms = Math.max(cooldownMs > 0 ? 1 : 0, shareOf(cooldownMs, remaining));
      skills.cooldownUntil.set(id, tick + wholeTicks(ms, ticksPerSecond));
    }
  }
  for (const operation of passive) applyPassive(entity, operation, combat, events);
  rebuildBuffAttributes(entity);
  const health = entity.get(BattleHealthComponent);
  // Reads `maxHealth` after the rebuild. An actor that is set up again keeps its wounds.
  if (fresh && health) health.currentHealth = health.maxHealth;
}

/**
 * The fallback has no hit times, so code that reads them must allow for undefined. `||` also
 * replaces an empty animation name.
 */
const timelineOf = ({ config }: SkillPlan, actor: StageActorConfig): ActionTimeline =>
  actor.skillActions?.[config.id] ?? {
    animation: config.spineAnimation || 'skill1',
    durationMs: PVE_SKILL_TIMING.defaultSkillActionMs,
  };

function applyPassive(
  entity: Entity,
  entry: SkillPlanOperation,
  combat: CombatConfig,
  events: BattleEventBus,
): void {
  const { buffId, weaponType } = entry.operation.args;
  const config = combat.buffs[Number(buffId)];
  if (!config) throw new Error(`Missing passive Buff ${buffId}`);
  // The node id in the name keeps apart two nodes that grant the same buff. No `expiresAt` is
  // given, and that is what marks the buff as permanent for the next setup.
  addBattleBuff(
    entity,
    {
      config,
      runtimeName: `buff:${buffId}:${entity.id}:${entry.nodeId}`,
      sourceId: entity.id,
      nodeId: entry.nodeId,
      appliedTick: 0,
      strength: skillOperationValue(entry, 'bonusParameter'),
      blockedActions: [],
      weaponType: weaponType as BattleWeapon | undefined,
    },
    events,
  );
}
