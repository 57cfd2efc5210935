/*
 * Validates a conditional rule and throws an error at the first problem found.
 * validateBattleCondition handles what the kinds share, in the order kind, skill ids and attribute
 * list, and then hands the rule to the entry for its kind in CHECKS. References to skills and
 * buffs are looked up in the given configuration, so without one any rule that names them is
 * refused.
 */
import { isIntegerWithin } from '../../../base/checks';
import { isCombatAttributeId } from '../../sim/attributes';
import {
  BattleAttributeMode,
  BattleBuffBehavior,
  BattleCondition,
  BattleNodeType,
  BattleRank,
  BattleStackEvent,
  BattleStatus,
  COMBAT_PERCENT_SCALE,
  isWordOf,
} from '../../sim/vocabulary';
import type { CombatConfig } from '../config/combatConfig';
import { findRow } from '../loadout/buildChecks';
import type { BattleConditionRule } from './conditionRule';

const conditionError = (message: string): Error => new Error(`[BattleCondition] ${message}`);

/**
 * Both limits are inclusive. A missing field arrives as undefined and fails here too, so required
 * numbers need no separate presence check.
 */
function requireRange(value: unknown, minimum = 0, maximum = Number.MAX_SAFE_INTEGER): void {
  if (!isIntegerWithin(value, minimum, maximum)) throw conditionError(`数值 ${String(value)} 超出范围`);
}

/**
 * For values that cannot pass the whole, from 0 up to and including 10000. Bonuses use
 * requireRange instead, since they may exceed 100%.
 */
const requireShare = (value: unknown) => requireRange(value, 0, COMBAT_PERCENT_SCALE);
const requireFlag = (value: unknown, message: string) => {
  if (typeof value !== 'boolean') throw conditionError(message);
};

const checkChance = ({ chance }: { readonly chance: number }) => requireShare(chance);
const checkShare = ({ basisPoints }: { readonly basisPoints: number }) => requireShare(basisPoints);
/**
 * Guards the full total and not just its factors: 10 stacks of 200 reach 2000, and that product
 * has to remain a safe integer.
 */
const checkStacks = ({ maximum, perStack }: { readonly maximum: number; readonly perStack: number }) =>
  requireRange(maximum * perStack);

/** The checks of each kind, in the order in which they speak up. */
const CHECKS: {
  /**
   * The mapped type demands an entry for every kind, so a new kind does not compile until it has a
   * check.
   */
  readonly [K in BattleCondition]: (rule: BattleConditionRule<K>, config?: CombatConfig) => void;
} = {
  'conditional-damage': ({ basisPoints, targetBuffId, below, above }, config) => {
    requireRange(basisPoints);
    // Compared with undefined so that an id of 0 is looked up as well and not taken for absent.
    if (targetBuffId !== undefined && !findRow(config?.buffs, targetBuffId))
      throw conditionError('条件 Buff 不存在');
    if (below !== undefined) requireShare(below);
    if (above !== undefined) requireShare(above);
  },
  'low-health-critical': ({ threshold }) => requireShare(threshold),
  'critical-buff': ({ buffId, self, strength, durationMs }, config) => {
    // A missing row and a missing configuration both give undefined here, so one test covers them.
    const behavior = findRow(config?.buffs, buffId)?.behavior;
    if (!behavior) throw conditionError('触发 Buff 不存在');
    if (behavior !== BattleBuffBehavior.Attribute && behavior !== BattleBuffBehavior.HealingProhibition)
      throw conditionError('不支持的暴击 Buff 行为');
    requireFlag(self, 'Buff 目标无效');
    requireRange(strength);
    requireRange(durationMs, 1);
  },
  'low-health-attribute': ({ basisPoints, threshold }) => {
    // The attribute list has been checked by validateBattleCondition before this entry runs.
    requireRange(basisPoints);
    requireShare(threshold);
  },
  'stack-attribute': (rule) => {
    if (!isWordOf(BattleStackEvent, rule.event)) throw conditionError('未知叠层事件');
    if (!isWordOf(BattleAttributeMode, rule.mode) || !isCombatAttributeId(rule.attributeId))
      throw conditionError('叠层属性无效');
    requireRange(rule.maximum, 1);
    // A stack has to be worth at least 1 here, while kill-damage also accepts 0.
    requireRange(rule.perStack, 1);
    checkStacks(rule);
  },
  'ranged-evasion': checkChance,
  'casting-reduction': checkShare,
  'critical-streak': ({ count, durationMs }) => {
    requireRange(count, 1);
    requireRange(durationMs, 1);
  },
  'rank-attribute': ({ value, ranks }) => {
    requireRange(value);
    // The length test is needed because every returns true for an empty array.
    if (!Array.isArray(ranks) || ranks.length === 0 || !ranks.every((rank) => isWordOf(BattleRank, rank)))
      throw conditionError('目标阶级无效');
  },
  'kill-damage': (rule) => {
    requireRange(rule.maximum, 1);
    requireRange(rule.perStack);
    checkStacks(rule);
  },
  'critical-tradeoff': ({ criticalBonus, nonCriticalReduction }) => {
    requireRange(criticalBonus);
    requireShare(nonCriticalReduction);
  },
  'release-healing': checkShare,
  'kill-healing': checkShare,
  'hit-buff': ({ chance, durationMs, buffId, dotBasisPoints }, config) => {
    requireShare(chance);
    requireRange(durationMs, 1);
    const behavior = findRow(config?.buffs, buffId)?.behavior;
    if (!behavior) throw conditionError('命中 Buff 不存在');
    const isDot = behavior === BattleBuffBehavior.Dot;
    // The share must be present exactly when the row is periodic. Presence is what counts, so 0
    // passes for a DOT row and is refused for others.
    if (dotBasisPoints !== undefined) {
      requireRange(dotBasisPoints);
      if (!isDot) throw conditionError('非 DOT 不支持伤害倍率');
    } else if (isDot) throw conditionError('DOT 缺少伤害倍率');
  },
  'unique-hit-dot': ({ dotBasisPoints, durationMs, buffId }, config) => {
    requireRange(dotBasisPoints);
    requireRange(durationMs, 1);
    // An unknown buff and one of another behaviour get the same message.
    if (findRow(config?.buffs, buffId)?.behavior !== BattleBuffBehavior.Dot)
      throw conditionError('唯一命中持续伤害需要 DOT Buff');
  },
  'skill-life-steal': checkChance,
  'suppress-death-summons': checkChance,
  'after-skill-block': ({ durationMs }) => requireRange(durationMs, 1),
  'status-life-steal': ({ targetStatus, basisPoints }) => {
    if (!isWordOf(BattleStatus, targetStatus)) throw conditionError('吸血条件状态不存在');
    requireRange(basisPoints);
  },
  'maximum-health-damage': ({ healthBasisPoints, baseDamageCapBasisPoints, criticalOnly }) => {
    requireRange(healthBasisPoints);
    requireRange(baseDamageCapBasisPoints);
    // The flag is mandatory: leaving it out fails just as a value that is not boolean does.
    requireFlag(criticalOnly, '追加伤害条件无效');
  },
  'extra-direct-damage': ({ chance, basisPoints }) => {
    requireShare(chance);
    requireRange(basisPoints);
  },
  'block-reflection': ({ basisPoints }) => requireRange(basisPoints),
  execute: checkChance,
  'sword-combo': checkChance,
  'axe-attack': ({ basisPoints, extraRange }) => {
    requireRange(basisPoints, 1);
    requireRange(extraRange);
  },
  'hammer-splash': ({ basisPoints, width, height }) => {
    requireRange(basisPoints);
    // The area needs a positive width and height, although a damage share of 0 is accepted.
    requireRange(width, 1);
    requireRange(height, 1);
  },
};

/**
 * These kinds must carry an attribute list. For other kinds the list is checked only if the record
 * has one.
 */
const NAMES_ATTRIBUTES: readonly BattleCondition[] = [
  BattleCondition.LowHealthAttribute,
  BattleCondition.RankAttribute,
];

export function validateBattleCondition(rule: BattleConditionRule, config?: CombatConfig): void {
  // The optional access lets a null rule fail with the unknown-kind message and not with a
  // TypeError.
  if (!isWordOf(BattleCondition, rule?.kind)) throw conditionError('未知条件类型');
  for (const id of [rule.requiredSkillId, rule.hitSkillId]) {
    if (id === undefined) continue;
    const skill = findRow(config?.skills, id);
    // An arcane node is refused with the same message as an id that does not exist.
    if (!skill || skill.nodeType === BattleNodeType.Arcane) throw conditionError(`未知普通技能 ${id}`);
  }
  const attributes: unknown = 'attributes' in rule ? rule.attributes : undefined;
  if (attributes !== undefined || NAMES_ATTRIBUTES.includes(rule.kind)) {
    if (!Array.isArray(attributes) || attributes.length === 0 || !attributes.every(isCombatAttributeId))
      throw conditionError('未知条件属性');
  }
  // Indexing by a union of kinds loses the link between rule and check, so the cast restores a
  // callable type. It holds because the kind was confirmed above and selects its own entry.
  const check = CHECKS[rule.kind] as (rule: BattleConditionRule, config?: CombatConfig) => void;
  check(rule, config);
}
