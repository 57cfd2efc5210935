/*
 * Runs validateBattleCondition over small rule records and checks that sound ones pass and broken
 * ones fail with the exact message. Most failing cases spread a base record and spoil one field,
 * so the message shows which check spoke. Rules are checked against the shared COMBAT
 * configuration, except in the last case, which passes none.
 */
import { describe, expect, it } from 'vitest';
import { COMBAT } from '../../testSkirmish';
import type { CombatConfig } from '../config/combatConfig';
import { validateBattleCondition } from './conditionKinds';

/**
 * The cast lets malformed records past the type checker. Passing undefined as config would still
 * select COMBAT through the default.
 */
const check = (rule: object, config: CombatConfig | undefined = COMBAT) =>
  validateBattleCondition(rule as never, config);
const stacks = {
  kind: 'stack-attribute',
  event: 'block',
  attributeId: 7,
  mode: 'flat',
  perStack: 100,
  maximum: 10,
};
const critical = { kind: 'critical-buff', buffId: 2104, self: true, strength: 0, durationMs: 1 };
const hit = { kind: 'hit-buff', chance: 1, durationMs: 1, buffId: 1201 };
const ranks = { kind: 'rank-attribute', attributes: [7], value: 1, ranks: ['boss'] };
/**
 * Lacks criticalOnly and so is not valid by itself; the case that uses it supplies the flag.
 */
const health = { kind: 'maximum-health-damage', healthBasisPoints: 1, baseDamageCapBasisPoints: 1 };

describe('conditional rules', () => {
  // Several values sit on their limits, such as below at 10000 and above at 0. The last record
  // shows that a periodic share of 0 still counts as present.
  it.each([
    { kind: 'conditional-damage', basisPoints: 1, below: 10000, above: 0 },
    stacks,
    critical,
    hit,
    ranks,
    { ...hit, buffId: 1101, dotBasisPoints: 0 },
  ])('accept %j', (rule) => {
    expect(() => check(rule)).not.toThrow();
  });

  // Where a record has two faults, the expected message fixes the order of the checks: an empty
  // attribute list is reported before the value of -1. For the stack product, 2 ** 50 and 16 are
  // each in range, but together they make 2 ** 54, beyond the safe integers.
  it.each<[message: string, rule: object | null]>([
    ['未知条件类型', null],
    ['未知条件类型', { kind: 'luck' }],
    ['未知普通技能 101', { ...hit, requiredSkillId: 101 }],
    ['未知普通技能 999', { ...hit, hitSkillId: 999 }],
    ['未知条件属性', { ...ranks, attributes: [], value: -1 }],
    ['未知条件属性', { kind: 'low-health-attribute', basisPoints: 1, threshold: 1 }],
    ['数值 10001 超出范围', { kind: 'conditional-damage', basisPoints: 1, below: 10001 }],
    ['条件 Buff 不存在', { kind: 'conditional-damage', basisPoints: 1, targetBuffId: 999 }],
    ['数值 undefined 超出范围', { kind: 'low-health-critical' }],
    ['触发 Buff 不存在', { ...critical, buffId: 999 }],
    ['不支持的暴击 Buff 行为', { ...critical, buffId: 1101 }],
    ['Buff 目标无效', { ...critical, self: 1 }],
    ['未知叠层事件', { ...stacks, event: 'sneeze' }],
    ['叠层属性无效', { ...stacks, mode: 'double' }],
    ['叠层属性无效', { ...stacks, attributeId: 8 }],
    ['数值 0 超出范围', { ...stacks, maximum: 0 }],
    ['数值 18014398509481984 超出范围', { ...stacks, perStack: 2 ** 50, maximum: 16 }],
    ['目标阶级无效', { ...ranks, ranks: ['king'] }],
    ['数值 10001 超出范围', { kind: 'critical-tradeoff', criticalBonus: 1, nonCriticalReduction: 10001 }],
    [
      '唯一命中持续伤害需要 DOT Buff',
      { kind: 'unique-hit-dot', dotBasisPoints: 1, durationMs: 1, buffId: 1201 },
    ],
    ['命中 Buff 不存在', { ...hit, buffId: 999 }],
    ['非 DOT 不支持伤害倍率', { ...hit, dotBasisPoints: 0 }],
    ['DOT 缺少伤害倍率', { ...hit, buffId: 1101 }],
    ['吸血条件状态不存在', { kind: 'status-life-steal', targetStatus: 'wet', basisPoints: 1 }],
    ['追加伤害条件无效', { ...health, criticalOnly: 'yes' }],
    ['数值 0 超出范围', { kind: 'axe-attack', basisPoints: 0, extraRange: 0 }],
    ['数值 0 超出范围', { kind: 'hammer-splash', basisPoints: 0, width: 0, height: 1 }],
  ])('say "%s" to %j', (message, rule) => {
    // Comparing with an Error object demands the whole message, whereas a plain string would
    // accept a part of it.
    expect(() => check(rule as object)).toThrow(new Error(`[BattleCondition] ${message}`));
  });

  it('name no skill or buff where there is no configuration', () => {
    // Calls the validator directly, because check would fill in COMBAT. The skill lookup fails
    // before the buff is looked at.
    expect(() => validateBattleCondition({ ...hit, hitSkillId: 10100 } as never)).toThrow(
      '[BattleCondition] 未知普通技能 10100',
    );
  });
});
