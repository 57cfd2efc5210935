/*
 * Says for each kind of affix argument how small it may be and what else can be wrong with it.
 * `affixArgumentFault` tests the lower bound first and then the kind's own rule, against the
 * config and attributes it is given. Faults come back as text and are not thrown, which lets the
 * caller add the place.
 */
import { getBuffTypeDefinition, isBuffBenefitType } from '../../battle/rules/config/buffTypes';
import type { CombatConfig } from '../../battle/rules/config/combatConfig';
import { BattleNodeType } from '../../battle/sim/vocabulary';

/** What an affix argument may refer to. */
interface AffixReferences {
  readonly config: CombatConfig;
  readonly attributes: ReadonlyMap<number, unknown>;
}

interface ParameterKind {
  readonly least: number;
  /** What is wrong with a value that is large enough; nothing for a sound one. */
  readonly fault?: (value: number, references: AffixReferences) => string | undefined;
}

/**
 * The lookup may throw for an unknown type; here that becomes a plain "no".
 */
const isKnownType = (value: number) => {
  try {
    return !!getBuffTypeDefinition(value);
  } catch {
    return false;
  }
};

/**
 * Undefined for a skill that the config does not hold, which both kinds of skill below then
 * refuse.
 */
const nodeTypeOf = ({ config }: AffixReferences, id: number) => config.skills[id]?.nodeType;

/** Ratios are basis points, seconds whole ones, distances world units. */
const AFFIX_PARAMETERS = {
  skill: {
    least: 1,
    fault: (id, references) => {
      const type = nodeTypeOf(references, id);
      return type && type !== BattleNodeType.Arcane ? undefined : `未知普通技能 ${id}`;
    },
  },
  arcane: {
    least: 1,
    fault: (id, references) =>
      nodeTypeOf(references, id) === BattleNodeType.Arcane ? undefined : `未知奥术 ${id}`,
  },
  buff: { least: 1, fault: (id, { config }) => (config.buffs[id] ? undefined : `未知 Buff ${id}`) },
  buffType: { least: 1, fault: (type) => (isKnownType(type) ? undefined : '未知 Buff 子类型') },
  benefitType: { least: 1, fault: (type) => (isBuffBenefitType(type) ? undefined : '未知 Buff 收益类型') },
  attribute: {
    least: 1,
    fault: (id, { attributes }) => (attributes.has(id) ? undefined : `未知属性 ${id}`),
  },
  value: { least: 0 },
  ratio: { least: 0 },
  /** A chance, a reduction or a threshold. */
  reduction: { least: 0, fault: (share) => (share <= 10000 ? undefined : '单条缩短比例超出 100%') },
  count: { least: 1 },
  levels: { least: 1 },
  seconds: { least: 1 },
  element: {
    least: 1,
    // 1 passes `least` but is refused here; 2 to 5 are accepted.
    fault: (element) => (element >= 2 && element <= 5 ? undefined : '未知元素类型'),
  },
  weakening: { least: 1, fault: (kind) => (kind <= 3 ? undefined : '未知奥术削弱类型') },
  rank: { least: 1, fault: (rank) => (rank <= 6 ? undefined : '未知怪物类型') },
} as const satisfies Record<string, ParameterKind>;

export type AffixParameter = keyof typeof AFFIX_PARAMETERS;

export function affixArgumentFault(
  kind: AffixParameter,
  value: number,
  references: AffixReferences,
): string | undefined {
  // The wider type is needed because some kinds have no `fault` at all.
  const { least, fault }: ParameterKind = AFFIX_PARAMETERS[kind];
  // A rank of 0 is reported as too small, 7 as unknown. A reduction of 10000 passes, 10001 does
  // not.
  return value < least ? '参数小于允许范围' : fault?.(value, references);
}
