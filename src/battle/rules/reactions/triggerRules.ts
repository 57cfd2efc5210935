/*
 * Checks a battle rule and throws a build error at the first thing that is wrong, returning
 * nothing and changing nothing. The rule's own fields come first, because the effects are then
 * judged against its event, which must be a known word by that time. Types are tested at run time
 * although the signatures promise them, so a malformed rule read from data fails here with a
 * message instead of later in a fight.
 */
import { isFilledText } from '../../../base/checks';
import {
  BATTLE_LIMITS,
  BattleBuffBehavior,
  BattleDamage,
  BattleDamageSource,
  BattleEffect,
  BattleEffectTarget,
  BattleStatus,
  BattleTrigger,
  COMBAT_PERCENT_SCALE,
  isWordOf,
} from '../../sim/vocabulary';
import type { CombatConfig } from '../config/combatConfig';
import type { BattleRule, TriggerEffect } from '../loadout/build';
import { buildError, findRow, requireRange } from '../loadout/buildChecks';

const MAXIMUM_EFFECTS = 16;
const DIRECT_SOURCES: readonly unknown[] = [BattleDamageSource.Attack, BattleDamageSource.Skill];
/**
 * These change a hit that has not landed yet, so they are tied to the before-damage event in both
 * directions.
 */
const BEFORE_DAMAGE_EFFECTS: readonly unknown[] = [
  BattleEffect.IgnoreDefense,
  BattleEffect.IgnoreBlock,
  BattleEffect.DamageBonus,
];

export function validateBattleRule(rule: BattleRule, config?: CombatConfig): void {
  // A null rule becomes an empty one and fails as having no ID, not with a TypeError from
  // destructuring.
  const { id, event, sources, effects }: Partial<BattleRule> = rule ?? {};
  if (!isFilledText(id) || !isWordOf(BattleTrigger, event)) throw buildError('机制缺少 ID 或事件无效');
  requireRange(rule.chanceBasisPoints, 0, COMBAT_PERCENT_SCALE);
  requireRange(rule.cooldownMs);
  if (rule.allowArcane !== undefined && typeof rule.allowArcane !== 'boolean')
    throw buildError('allowArcane 必须是布尔值');
  if (rule.selfHealthBelowBasisPoints !== undefined)
    requireRange(rule.selfHealthBelowBasisPoints, 0, COMBAT_PERCENT_SCALE);
  if (rule.targetStatus !== undefined && !isWordOf(BattleStatus, rule.targetStatus))
    throw buildError('未知条件状态');
  if (sources !== undefined) {
    // `every` also holds for an empty array, so the length is tested separately. Leaving `sources`
    // out is allowed, an empty list is not.
    const areDirect = Array.isArray(sources) && sources.every((source) => DIRECT_SOURCES.includes(source));
    if (!areDirect || sources.length === 0) throw buildError('机制只允许直接攻击来源');
  }
  if (!Array.isArray(effects) || effects.length === 0 || effects.length > MAXIMUM_EFFECTS)
    throw buildError('机制效果数量无效');
  for (const effect of effects) validateEffect(effect, event!, config);
}

function validateEffect(effect: TriggerEffect, event: BattleTrigger, config: CombatConfig | undefined): void {
  const { kind, target }: Partial<TriggerEffect> = effect ?? {};
  if (!isWordOf(BattleEffect, kind)) throw buildError('未知机制效果');
  // Comparing two booleans rejects both mistakes at once: a damage bonus on a hit and a heal
  // before the damage.
  if (BEFORE_DAMAGE_EFFECTS.includes(kind) !== (event === BattleTrigger.BeforeDamage))
    throw buildError('伤害修改只能用于伤害前阶段；其他效果使用命中/受击/死亡阶段');
  if (target !== undefined && !isWordOf(BattleEffectTarget, target)) throw buildError('效果目标无效');
  const isDeath = event === BattleTrigger.Death;
  if (isDeath && (kind === BattleEffect.Shield || target === BattleEffectTarget.Self))
    throw buildError('死亡规则不能给已死亡的自身治疗/加盾/加状态');

  switch (effect.kind) {
    case BattleEffect.DamageBonus:
      requireRange(effect.basisPoints);
      break;
    case BattleEffect.Buff: {
      const buff = findRow(config?.buffs, effect.buffId);
      if (!buff) throw buildError(`Buff ${effect.buffId} 不存在`);
      requireRange(effect.durationMs, 1);
      requireRange(effect.strength);
      if (effect.dotDamage !== undefined) requireRange(effect.dotDamage);
      // What the strength may be depends on the buff's behaviour, so this has to follow the lookup
      // of its row. A slow is a share and cannot exceed the full scale.
      if (buff.behavior === BattleBuffBehavior.Slow) requireRange(effect.strength, 0, COMBAT_PERCENT_SCALE);
      // Other buffs may leave `dotDamage` out; one that deals periodic damage is held to at least
      // 1.
      if (buff.behavior === BattleBuffBehavior.Dot) requireRange(effect.dotDamage, 1);
      break;
    }
    case BattleEffect.Heal:
      requireRange(effect.maxHealthBasisPoints, 0, COMBAT_PERCENT_SCALE);
      break;
    case BattleEffect.Shield:
      requireRange(effect.amount, 1);
      requireRange(effect.durationMs, 1);
      break;
    case BattleEffect.Teleport:
      requireRange(effect.distance, 1);
      requireRange(effect.visualHeight);
      if (isDeath) throw buildError('死亡不能传送');
      break;
    case BattleEffect.Summon:
      requireRange(effect.monsterId, 1);
      requireRange(effect.count, 1, BATTLE_LIMITS.MaxSummonsPerProc);
      break;
    case BattleEffect.Damage:
      if (!isWordOf(BattleDamage, effect.damageType)) throw buildError('追加伤害通道无效');
      requireRange(effect.multiplierBasisPoints, 1);
      break;
  }
}
