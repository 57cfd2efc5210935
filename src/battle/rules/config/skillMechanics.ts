/*
 * Rejects a skill mechanic whose numbers are out of range or whose skill tree cannot carry it. The
 * kind is checked first, then a switch applies the rules of that kind: ranges, node type, the
 * root's executor or a referenced buff. The first broken rule throws, and a mechanic that passes
 * is left unchanged.
 */
import {
  BATTLE_LIMITS,
  BattleBuffBehavior,
  BattleDamage,
  BattleHitArea,
  BattleNodeType,
  BattleSkillExecutor,
  BattleSkillMechanic,
  COMBAT_PERCENT_SCALE,
  isWordOf,
} from '../../sim/vocabulary';
import type { SkillMechanic } from '../loadout/build';
import { buildError, findRow, requireRange } from '../loadout/buildChecks';
import type { CombatConfig, CombatSkillConfig } from './combatConfig';

/** Checks a mechanic against the root of the skill tree that it is attached to. */
export function validateSkillMechanic(
  mechanic: SkillMechanic,
  root: CombatSkillConfig,
  config: CombatConfig,
): void {
  // The optional access lets a null or undefined mechanic end in this error instead of a
  // TypeError. The switch below has no default, so an unknown kind would otherwise pass unchecked.
  if (!isWordOf(BattleSkillMechanic, mechanic?.kind)) throw buildError('未知技能执行机制');
  // Ties a mechanic to one way of performing the root. The root's executor is compared, so a
  // mechanic attached to a branch is judged by the tree it belongs to.
  const needExecutor = (executor: BattleSkillExecutor, message: string) => {
    if (root.executor.key !== executor) throw buildError(message);
  };
  switch (mechanic.kind) {
    case 'repeat-cast':
      requireRange(mechanic.chanceBasisPoints, 0, COMBAT_PERCENT_SCALE);
      if (root.nodeType !== BattleNodeType.Active) throw buildError('追加动作只支持普通主动技能及其分支');
      break;
    case 'hit-area':
      if (!isWordOf(BattleHitArea, mechanic.area) || !isWordOf(BattleDamage, mechanic.damageType))
        throw buildError('未知命中区域类型');
      requireRange(mechanic.basisPoints);
      requireRange(mechanic.width, 1);
      requireRange(mechanic.height, 1);
      requireRange(mechanic.knockbackDistance);
      // Only passive roots are refused here, whereas repeat-cast above insists on an active one.
      if (root.nodeType === BattleNodeType.Passive) throw buildError('命中区域不能绑定被动技能');
      break;
    case 'hammer-volley':
      // One place under the projectile limit is kept for the hammer that the cast drops anyway, so
      // the extras and that hammer together never exceed MaxProjectiles.
      requireRange(mechanic.extraCount, 1, BATTLE_LIMITS.MaxProjectiles - 1);
      requireRange(mechanic.stunDurationMs, 1);
      needExecutor(BattleSkillExecutor.Hammer, '同时追加落锤需要落锤技能');
      // A buff id without a row gives undefined, which differs from Control, so it fails with the
      // same error as a buff of the wrong behavior.
      if (findRow(config.buffs, mechanic.buffId)?.behavior !== BattleBuffBehavior.Control)
        throw buildError('落锤附效需要控制 Buff');
      break;
    case 'hammer-air-reach':
      requireRange(mechanic.distance, 1);
      needExecutor(BattleSkillExecutor.Hammer, '对空距离覆盖需要落锤技能');
      break;
    case 'casting-invincibility':
      needExecutor(BattleSkillExecutor.MultiHit, '施法无敌需要旋风连击技能');
      break;
    case 'air-hit': {
      requireRange(mechanic.chanceBasisPoints, 0, COMBAT_PERCENT_SCALE);
      if (mechanic.aggregation !== 'sum' && mechanic.aggregation !== 'maximum')
        throw buildError('未知对空概率合并方式');
      // The executor that each hit slot belongs to: a fissure comes from a leap and an impact from
      // a hammer.
      const executors = { fissure: BattleSkillExecutor.Leap, impact: BattleSkillExecutor.Hammer };
      // Own keys only, because a slot such as 'toString' would otherwise find an inherited member
      // in the lookup below.
      if (!Object.hasOwn(executors, mechanic.slot)) throw buildError('对空命中槽与技能不匹配');
      needExecutor(executors[mechanic.slot], '对空命中槽与技能不匹配');
      break;
    }
    case 'pierce':
      // Zero extra targets is accepted, unlike the hammer count above. The upper bound leaves one
      // actor for the target that is hit without piercing.
      requireRange(mechanic.extraTargets, 0, BATTLE_LIMITS.MaxActors - 1);
      needExecutor(BattleSkillExecutor.Parabolic, '穿透机制需要投矛技能');
      break;
    case 'delayed-wave':
      requireRange(mechanic.chanceBasisPoints, 0, COMBAT_PERCENT_SCALE);
      requireRange(mechanic.delayMs, 1);
      needExecutor(BattleSkillExecutor.Wave, '延迟波需要冲击波技能');
      break;
    case 'expiry-explosion':
      requireRange(mechanic.basisPoints);
      requireRange(mechanic.width, 1);
      requireRange(mechanic.height, 1);
      needExecutor(BattleSkillExecutor.Summon, '到期爆炸需要分身技能');
      break;
  }
}
