import type { CombatAttributeId } from '../../sim/attributes';
import type {
  BattleAttributeMode,
  BattleCondition,
  BattleRank,
  BattleStackEvent,
  BattleStatus,
} from '../../sim/vocabulary';

/** The fields of each kind of conditional rule. Chances, shares and thresholds are basis points. */
interface ConditionFields {
  'conditional-damage': { basisPoints: number; targetBuffId?: number; below?: number; above?: number };
  'low-health-critical': { threshold: number };
  'critical-buff': { buffId: number; self: boolean; strength: number; durationMs: number };
  'low-health-attribute': {
    attributes: readonly CombatAttributeId[];
    basisPoints: number;
    threshold: number;
  };
  'stack-attribute': {
    event: BattleStackEvent;
    attributeId: CombatAttributeId;
    mode: BattleAttributeMode;
    perStack: number;
    maximum: number;
  };
  'ranged-evasion': { chance: number };
  'casting-reduction': { basisPoints: number };
  'critical-streak': { count: number; durationMs: number };
  'rank-attribute': {
    attributes: readonly CombatAttributeId[];
    value: number;
    ranks: readonly BattleRank[];
  };
  'kill-damage': { maximum: number; perStack: number };
  'critical-tradeoff': { criticalBonus: number; nonCriticalReduction: number };
  'release-healing': { basisPoints: number };
  'kill-healing': { basisPoints: number };
  'hit-buff': {
    chance: number;
    durationMs: number;
    buffId: number;
    /** Present exactly for periodic damage. */
    dotBasisPoints?: number;
    normalAttackOnly?: boolean;
  };
  'unique-hit-dot': { dotBasisPoints: number; durationMs: number; buffId: number };
  'skill-life-steal': { chance: number };
  'suppress-death-summons': { chance: number };
  'after-skill-block': { durationMs: number };
  'status-life-steal': { targetStatus: BattleStatus; basisPoints: number };
  'maximum-health-damage': {
    healthBasisPoints: number;
    baseDamageCapBasisPoints: number;
    criticalOnly: boolean;
  };
  'extra-direct-damage': { chance: number; basisPoints: number };
  'block-reflection': { basisPoints: number };
  execute: { chance: number };
  'sword-combo': { chance: number };
  'axe-attack': { basisPoints: number; extraRange: number };
  'hammer-splash': { basisPoints: number; width: number; height: number };
}

/** A passive rule of a build, always on while its actor lives. */
export type BattleConditionRule<K extends BattleCondition = BattleCondition> = {
  [Kind in K]: {
    readonly kind: Kind;
    /** Active only on actors that have learned this skill node. */
    readonly requiredSkillId?: number;
    /** Applies only to hits of this skill node; absent means every direct hit. */
    readonly hitSkillId?: number;
  } & Readonly<ConditionFields[Kind]>;
}[K];
