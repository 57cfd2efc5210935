import type { Entity } from '../../../engine/entities';
import type { DamageRequest, FormulaDamageRequest } from '../../sim/damage/damageTypes';
import type { PendingDamage } from '../../sim/tickContext';
import { BattleDamageSource, BattleNodeType } from '../../sim/vocabulary';
import { type BattleBuffInstance, BattleBuffsComponent } from '../buffs/buffComponents';
import { isLastingBeyond } from '../buffs/buffs';
import type { SkillPlan } from '../skills/skillPlans';
import { BattleConditionsComponent, type ConditionState } from './conditionComponents';
import type { BattleConditionRule } from './conditionRule';

/** Worked out from the attacker's attributes: neither damage over time nor a reflection. */
export const isMultiplied = (request: DamageRequest): request is FormulaDamageRequest =>
  request.skillMultiplierBasisPoints !== undefined;

/** A hit of the actor's own making: a basic attack or ordinary skill, not what followed from one. */
export const isDirectHit = ({ request: { sourceTag }, skill, procDepth = 0 }: PendingDamage): boolean =>
  procDepth === 0 &&
  (sourceTag === BattleDamageSource.Attack || sourceTag === BattleDamageSource.Skill) &&
  skill?.config.nodeType !== BattleNodeType.Arcane;

const belongsTo = ({ config, nodeIds }: SkillPlan, nodeId: number) =>
  config.id === nodeId || nodeIds.includes(nodeId);

/** Whether a rule that may ask for the hits of one skill accepts this one. */
export const acceptsSkill = ({ hitSkillId }: BattleConditionRule, skill: SkillPlan | undefined): boolean =>
  hitSkillId === undefined || (skill !== undefined && belongsTo(skill, hitSkillId));

export const namesSkill = ({ hitSkillId }: BattleConditionRule, skill: SkillPlan): boolean =>
  hitSkillId !== undefined && belongsTo(skill, hitSkillId);

const NO_STATES: readonly ConditionState[] = [];

export const statesOf = (entity: Entity | undefined): readonly ConditionState[] =>
  entity?.get(BattleConditionsComponent)?.states ?? NO_STATES;

/** Whether the actor carries such a buff that has not run out. */
export const hasActiveBuff = (
  entity: Entity | undefined,
  tick: number,
  test: (buff: BattleBuffInstance) => boolean,
): boolean =>
  entity?.get(BattleBuffsComponent)?.instances.some((buff) => isLastingBeyond(buff, tick) && test(buff)) ??
  false;
