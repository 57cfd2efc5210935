/*
 * Builds the buff instance that an arcane leaves on its target and adds it there. The common
 * fields, including bonuses from the caster's build, are assembled first. Then the path splits: a
 * buff without periodic damage is added as it stands, while a damaging one first gets its raw
 * damage, worked out once at this moment from the caster's combat state.
 */
import type { Entity } from '../../../engine/entities';
import { rollBaseAttack } from '../../sim/attack/baseAttack';
import { CombatAttributeId } from '../../sim/attributes';
import type { CombatantState } from '../../sim/damage/damageTypes';
import { shareOf } from '../../sim/exactMath';
import type { SeededBattleRandom } from '../../sim/random';
import type { BattleTickContext } from '../../sim/tickContext';
import { BattleArcaneMode, BattleBuffBehavior, BattleDamage } from '../../sim/vocabulary';
import type { ArcaneLinkedEffects, BattleBuffInstance } from '../buffs/buffComponents';
import { blockedActionsOf, damagingEverySecond, lastingFor } from '../buffs/buffFields';
import { ARCANE_DOT_POLICY } from '../buffs/buffPolicies';
import { addBattleBuff } from '../buffs/buffs';
import { combatantState } from '../combatantState';
import type { CombatConfig } from '../config/combatConfig';
import { skillValue } from '../skills/skillExecution';
import type { SkillPlan } from '../skills/skillPlans';
import { BattleArcanesComponent } from './arcaneComponents';
import { arcaneDamageSource } from './arcaneEffects';

/** Gives the target the arcane's status, or sets it burning with the caster's present strength. */
export function applyArcaneBuff(
  context: BattleTickContext,
  config: CombatConfig,
  caster: Entity,
  target: Entity,
  plan: SkillPlan,
  state: CombatantState = combatantState(caster),
): void {
  const { id } = plan.config;
  // The plan's mode must be one that binds a buff. A heal or projectile has no buffId, so the
  // lookup would give undefined and the next line would throw.
  const buff = config.buffs[Number(plan.config.executor.args.buffId)]!;
  const runtimeName = `arcane:${buff.id}`;
  const instance: BattleBuffInstance = {
    config: buff,
    runtimeName,
    arcaneLinkedEffects: linkedEffects(caster, plan),
    sourceId: caster.id,
    nodeId: id,
    ...lastingFor(context, skillValue(plan, 'durationMs')),
    strength: 0,
    blockedActions: blockedActionsOf(buff),
  };
  const { random } = context.formulaPorts;
  // Leaving here first means that a buff without periodic damage draws no base attack roll.
  if (buff.behavior !== BattleBuffBehavior.Dot) {
    addBattleBuff(target, instance, context.events, random);
    return;
  }
  const sourceSnapshot = arcaneDamageSource(caster, state);
  const rawDamage = periodicDamage(sourceSnapshot, plan, random);
  // Without damage the status is not added either. Nothing is returned, so the caller still counts
  // the cast as done.
  if (rawDamage <= 0) return;
  // The longer name keeps casters and arcanes apart: buff 7 is `arcane:7` in general, but from
  // caster 3 through arcane 12 it is `arcane:7:3:12`.
  addBattleBuff(
    target,
    {
      ...instance,
      runtimeName: `${runtimeName}:${caster.id}:${id}`,
      policy: ARCANE_DOT_POLICY,
      ...damagingEverySecond(context, {
        damageType: plan.config.executor.args.damageType as BattleDamage,
        rawDamage,
        sourceSnapshot,
      }),
    },
    context.events,
    random,
  );
}

/** A control also makes its target vulnerable, an immunity also reflects and wards off. */
function linkedEffects(caster: Entity, plan: SkillPlan): ArcaneLinkedEffects {
  // A caster without the component or a build still gets its buff, with bonuses of 0.
  const build = caster.get(BattleArcanesComponent)?.build;
  switch (plan.config.executor.args.mode) {
    case BattleArcaneMode.TargetBuff:
      return { incomingDamageBonus: build?.arcaneFreezeVulnerability ?? 0 };
    case BattleArcaneMode.SelfBuff:
      return {
        immunityReflection: build?.arcaneImmunityReflection ?? 0,
        negativeImmunityChance: build?.arcaneNegativeImmunity ?? 0,
      };
    default:
      return {};
  }
}

/**
 * Elemental attack is scaled once, the rolled base attack twice. With elemental attack 200, a roll
 * of 1000, a multiplier of 5000 and a conversion of 2000 basis points, the parts are 100 and 1000
 * → 500 → 100, together 200. The configuration admits just fire and poison for this mode, so
 * anything but fire reads poison attack.
 */
function periodicDamage(source: CombatantState, plan: SkillPlan, random: SeededBattleRandom): number {
  const { attributes } = source;
  const roll = rollBaseAttack(random, attributes);
  const isFire = plan.config.executor.args.damageType === BattleDamage.Fire;
  const elemental = attributes[isFire ? CombatAttributeId.FireAttack : CombatAttributeId.PoisonAttack];
  const share = (value: number, key: string) => shareOf(value, skillValue(plan, key));
  return (
    share(elemental, 'damageMultiplierBasisPoints') +
    share(share(roll, 'damageMultiplierBasisPoints'), 'arcaneConversionBasisPoints')
  );
}
