/*
 * Holds one function per contribution kind, each checking its contribution and then recording it
 * in the draft. The functions are split into three tables by what they need besides the draft:
 * ordinary skill kinds and arcane kinds receive the skill's config, the rest receive the source's
 * key and identity. BuildDraft.add picks the function through adderOf and has already checked the
 * kind, any modifier and the existence of the skill. Repeated contributions are summed, listed,
 * reduced to the strongest or refused, depending on the kind.
 */
import { append } from '../../../base/append';
import { validateAttackProfile } from '../../sim/attackProfile';
import { CombatAttributeId, isCombatAttributeId } from '../../sim/attributes';
import {
  BattleArcaneMode,
  BattleArcaneWeakening,
  BattleBuffSelector,
  BattleDamage,
  BattleDelivery,
  BattleDisplacement,
  BattleImmunity,
  BattleNodeType,
  BattleSkillExecutor,
  BattleSkillField,
  BattleStatus,
  COMBAT_PERCENT_SCALE,
  isWordOf,
} from '../../sim/vocabulary';
import { getBuffTypeDefinition, isBuffBenefitType } from '../config/buffTypes';
import type { CombatSkillConfig } from '../config/combatConfig';
import { validateSkillMechanic } from '../config/skillMechanics';
import { validateBattleCondition } from '../reactions/conditionKinds';
import { validateBattleRule } from '../reactions/triggerRules';
import type {
  BuffDurationReduction,
  BuildContribution,
  BuildModifier,
  BuildSourceIdentity,
  ContributionKind,
} from './build';
import { buildError, requireRange } from './buildChecks';
import type { BuildDraft } from './buildDraft';

const WHOLE = COMBAT_PERCENT_SCALE;
const MAXIMUM = Number.MAX_SAFE_INTEGER;

/**
 * Typed as unknown so that includes can be asked about a value that has not been checked yet.
 */
const PENETRATIONS: readonly unknown[] = [
  CombatAttributeId.PhysicalPenetration,
  CombatAttributeId.FirePenetration,
  CombatAttributeId.FrostPenetration,
  CombatAttributeId.LightningPenetration,
  CombatAttributeId.PoisonPenetration,
];

const FORCED_DISPLACEMENTS: readonly unknown[] = [
  BattleDisplacement.KnockUp,
  BattleDisplacement.Knockback,
  BattleDisplacement.Pull,
  BattleDisplacement.Teleport,
];

/** What of an arcane each weakening can lower. */
const WEAKENED_MODES: Readonly<Record<BattleArcaneWeakening, readonly unknown[]>> = {
  damage: [BattleArcaneMode.Projectile, BattleArcaneMode.OnHitDot],
  healing: [BattleArcaneMode.Heal],
  duration: [BattleArcaneMode.OnHitDot, BattleArcaneMode.TargetBuff, BattleArcaneMode.SelfBuff],
};

/**
 * Ties each kind to the contribution shape of that kind, so an entry can destructure its own
 * fields without a cast.
 */
type Adders<K extends ContributionKind, Extra extends unknown[]> = {
  readonly [Kind in K]: (draft: BuildDraft, contribution: BuildContribution<Kind>, ...extra: Extra) => void;
};
type AnyAdder<Extra extends unknown[]> = (
  draft: BuildDraft,
  contribution: BuildContribution,
  ...extra: Extra
) => void;

/**
 * Entries may rely on draft.config being present, because the skill passed to them was looked up
 * in it.
 */
export const ORDINARY_SKILL_ADDERS: Adders<
  'skill-parameter' | 'skill-mechanic' | 'summon-attribute' | 'skill-level',
  [CombatSkillConfig]
> = {
  'skill-parameter': (draft, { skillId, parameter, modifier }, skill) => {
    // Cooldown is accepted even when the skill does not list it as a parameter, since
    // buildSkillConfig applies it to the row's own cooldownMs.
    if (parameter !== BattleSkillField.Cooldown && !skill.parameters.some(({ key }) => key === parameter))
      throw buildError(`技能 ${skillId} 不支持参数 ${parameter}`);
    // A new inner map has to be stored before use; storing an existing one again changes nothing.
    const parameters = draft.skills.get(skillId) ?? new Map<string, BuildModifier[]>();
    draft.skills.set(skillId, parameters);
    append(parameters, parameter, modifier);
  },
  'skill-mechanic': (draft, { skillId, mechanic }, skill) => {
    validateSkillMechanic(mechanic, draft.rootOf(skill), draft.config!);
    append(draft.skillMechanics, skillId, mechanic);
  },
  'summon-attribute': (draft, { skillId, attributeId, modifier }, skill) => {
    // The executor is read from the root skill, so a node below a summon skill can carry the
    // attribute as well. The modifier is recorded under the node's own id, not the root's.
    if (draft.rootOf(skill).executor.key !== BattleSkillExecutor.Summon)
      throw buildError('分身属性必须引用召唤技能节点');
    if (!isCombatAttributeId(attributeId)) throw buildError('未知分身属性');
    append(draft.summonAttributes, skillId, { attributeId, modifier });
  },
  'skill-level': (draft, { skillId, levels }, skill) => {
    // Arcanes gain levels through 'arcane-level', which fills a separate map.
    if (skill.nodeType === BattleNodeType.Arcane) throw buildError(`普通技能加级不能用于奥术 ${skillId}`);
    addTo(draft.skillLevels, skillId, requireRange(levels, 1));
  },
};

/**
 * BuildDraft.add has already refused skills whose node type is not Arcane, so these entries check
 * only what is specific to their kind.
 */
export const ARCANE_ADDERS: Adders<
  | 'arcane-pool'
  | 'arcane-pierce'
  | 'arcane-attack-cast'
  | 'arcane-health-cast'
  | 'arcane-starting-drop'
  | 'arcane-start'
  | 'arcane-level',
  [CombatSkillConfig]
> = {
  'arcane-pool': (draft, { skillId, count = 1 }) => addTo(draft.arcanePool, skillId, requireRange(count, 1)),
  'arcane-pierce': (draft, { skillId, count }, { executor: { args } }) => {
    if (args.mode !== BattleArcaneMode.Projectile || args.delivery !== BattleDelivery.Homing)
      throw buildError('穿透只支持飞行奥术');
    // The total stops one short of the largest safe integer, so adding one to it is still exact.
    addTo(draft.arcanePierce, skillId, requireRange(count, 1), 1, MAXIMUM - 1);
  },
  'arcane-attack-cast': (draft, { skillId, level, chance }, arcane) => {
    requireRange(level, 1, arcane.maxLevel);
    // Attack casts refuse arcanes that heal or buff their owner, while health casts below accept
    // nothing else. An arcane therefore fits exactly one of the two triggers.
    if (isSelfArcane(arcane)) throw buildError('触发来源与奥术类型不匹配');
    draft.arcaneAttackCasts.push({ skillId, level, chance: requireRange(chance, 0, WHOLE) });
  },
  'arcane-health-cast': (draft, { skillId, level, threshold }, arcane) => {
    requireRange(level, 1, arcane.maxLevel);
    if (!isSelfArcane(arcane)) throw buildError('触发来源与奥术类型不匹配');
    // The threshold starts at 1, unlike the chance of an attack cast, which may be 0.
    draft.arcaneHealthCasts.push({ skillId, level, threshold: requireRange(threshold, 1, WHOLE) });
  },
  'arcane-starting-drop': (draft, { skillId, weakening }, { executor: { args } }) => {
    // This check has to stay first: the next line reads weakening.kind without a guard and relies
    // on a missing weakening being refused here.
    requireRange(weakening?.basisPoints, 0, WHOLE);
    if (!isWordOf(BattleArcaneWeakening, weakening.kind)) throw buildError('未知奥术削弱类型');
    // A 'healing' weakening on a Projectile arcane is refused, for example, while OnHitDot accepts
    // both 'damage' and 'duration'.
    if (!WEAKENED_MODES[weakening.kind].includes(args.mode)) throw buildError('削弱类型与奥术不匹配');
    draft.arcaneStartingDrops.push({ skillId, weakening });
  },
  'arcane-start': (draft, { skillId, level }, { maxLevel }) => {
    requireRange(level, 1, maxLevel);
    // Start levels do not add up; the highest counts, so 2 and 3 give 3. For 'arcane-level' the
    // same two give 5, and there maxLevel bounds each contribution but not the sum.
    draft.arcaneStart.set(skillId, Math.max(draft.arcaneStart.get(skillId) ?? 0, level));
  },
  'arcane-level': (draft, { skillId, level }, { maxLevel }) =>
    addTo(draft.arcaneBonus, skillId, requireRange(level, 1, maxLevel)),
};

const isSelfArcane = ({ executor: { args } }: CombatSkillConfig) =>
  args.mode === BattleArcaneMode.Heal || args.mode === BattleArcaneMode.SelfBuff;

/**
 * These kinds name no skill of their own. The source key and identity are passed for the entries
 * that bind a rule to its origin.
 */
export const OTHER_ADDERS: Adders<
  | 'arcane-damage-attribute'
  | 'arcane-pickup-attribute'
  | 'received-buff-duration'
  | 'attribute'
  | 'initial-cooldown'
  | 'immunity'
  | 'basic-conversion'
  | 'attack-profile'
  | 'conditional'
  | 'trigger',
  [sourceKey: string, BuildSourceIdentity]
> = {
  'arcane-damage-attribute': (draft, contribution) =>
    addPenetration(draft.arcaneDamageAttributes, contribution),
  'arcane-pickup-attribute': (draft, contribution) =>
    addPenetration(draft.arcanePickupAttributes, contribution),
  'received-buff-duration': (draft, { reduction }) => {
    // The empty object lets a missing reduction reach the selector check as undefined fields.
    const { selector, value, reductionBasisPoints }: Partial<BuffDurationReduction> = reduction ?? {};
    if (!isWordOf(BattleBuffSelector, selector)) throw buildError('未知 Buff 减时分类');
    requireRange(reductionBasisPoints, 0, WHOLE);
    const wanted = requireRange(value, 1);
    // Without a config no buff can be found, so selecting by Id is refused then.
    if (selector === BattleBuffSelector.Id && !draft.config?.buffs[wanted])
      throw buildError('减时 Buff 不存在');
    if (selector === BattleBuffSelector.Type) getBuffTypeDefinition(wanted);
    if (selector === BattleBuffSelector.Benefit && !isBuffBenefitType(wanted))
      throw buildError('未知增减益类型');
    draft.buffDurationReductions.push(reduction);
  },
  attribute: (draft, { attributeId, modifier }) => {
    // The modifier needs no check here, because BuildDraft.add runs checkModifier for this kind
    // before calling the entry.
    if (!isCombatAttributeId(attributeId)) throw buildError('未知战斗属性');
    append(draft.attributes, attributeId, modifier);
  },
  'initial-cooldown': (draft, { reductionBasisPoints }) => {
    requireRange(reductionBasisPoints, 0, WHOLE);
    // WHOLE bounds each single reduction, not the running sum, which is checked again with the
    // default bounds.
    draft.initialCooldownReduction = requireRange(draft.initialCooldownReduction + reductionBasisPoints);
  },
  // The value's vocabulary depends on the category, so each case checks its own. The default case
  // must throw, because category is used below to pick one of the draft's sets.
  immunity: (draft, { category, value }) => {
    switch (category) {
      case BattleImmunity.Damage:
        if (!isWordOf(BattleDamage, value)) throw buildError('未知伤害免疫');
        break;
      case BattleImmunity.Status:
        if (!isWordOf(BattleStatus, value)) throw buildError('未知状态免疫');
        break;
      case BattleImmunity.Displacement:
        if (!FORCED_DISPLACEMENTS.includes(value))
          throw buildError('只支持外力位移免疫，不能免疫自身跳跃/冲撞');
        break;
      default:
        throw buildError('未知免疫分类');
    }
    // A set absorbs duplicates, so two sources granting the same immunity leave one entry.
    draft.immunities[category].add(value);
  },
  'basic-conversion': (draft, { conversion }) => {
    const basisPoints = requireRange(conversion?.basisPoints);
    if (!isWordOf(BattleDamage, conversion.damageType) || conversion.damageType === BattleDamage.Physical)
      throw buildError('普攻转换必须指定元素通道');
    // Conversions compete instead of adding up: 2000 followed by 3000 leaves the 3000 one. On a
    // tie the earlier one stays, which the sorted sources make independent of input order.
    if (!draft.basicConversion || basisPoints > draft.basicConversion.basisPoints)
      draft.basicConversion = conversion;
  },
  'attack-profile': (draft, { profile }) => {
    // No rule merges two profiles, so a second one is an error even if it equals the first.
    if (draft.attackProfile) throw buildError('不能叠加多个普攻定义来源');
    validateAttackProfile(profile);
    draft.attackProfile = profile;
  },
  conditional: (draft, { rule }, sourceKey) => {
    validateBattleCondition(rule, draft.config);
    // The number is the count of conditions gathered so far from all sources, so it keeps keys
    // distinct within one source. It also means that a condition's key shifts when an earlier
    // source gains one.
    draft.conditions.push({ key: `${sourceKey}:${draft.conditions.length}`, rule });
  },
  trigger: (draft, { rule }, sourceKey, source) => {
    validateBattleRule(rule, draft.config);
    // The rule id has to be unique only within its source; two sources may both bring a rule with
    // the same id.
    const key = `${sourceKey}:${rule.id}`;
    if (draft.triggers.has(key)) throw buildError(`重复机制 ${key}`);
    draft.triggers.set(key, { key, source, rule });
  },
};

function addPenetration(
  totals: Map<number, number>,
  { attributeId, basisPoints }: BuildContribution<'arcane-damage-attribute' | 'arcane-pickup-attribute'>,
): void {
  // BuildDraft.add checks basisPoints only if the field is there, so this call also covers a
  // contribution that lacks it.
  requireRange(basisPoints);
  if (!PENETRATIONS.includes(attributeId)) throw buildError('奥术贡献只能修改伤害通道强化');
  addTo(totals, attributeId, basisPoints);
}

/**
 * The cast gives up the link between kind and contribution shape, which the compiler cannot follow
 * for a kind known only at run time. The caller must pass a contribution of that same kind; a kind
 * outside the table gives undefined.
 */
export const adderOf = <Extra extends unknown[]>(
  adders: Partial<Adders<ContributionKind, Extra>>,
  kind: ContributionKind,
) => adders[kind] as AnyAdder<Extra> | undefined;

/**
 * Bounds apply to the new total, not to the amount, and a total out of range throws before the map
 * changes.
 */
function addTo(
  totals: Map<number, number>,
  key: number,
  amount: number,
  minimum = 0,
  maximum = MAXIMUM,
): void {
  totals.set(key, requireRange((totals.get(key) ?? 0) + amount, minimum, maximum));
}
