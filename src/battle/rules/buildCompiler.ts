/*
 * Compiles the attributes and effect sources of an actor into one frozen build. The sources are
 * checked, copied and sorted by key first; then a draft takes in their contributions one after
 * another, and finish turns what was gathered into plain data. Tables keyed by contribution kind
 * hold the handlers: those for skills and arcanes receive the skill that the draft has already
 * looked up, the others receive the source. Because the sources are sorted before anything is
 * gathered, results that depend on order do not depend on the order in which the caller lists
 * them. Invalid input raises an error, so no partial build is returned.
 */
import type { AttackProfile } from '../sim/attackProfile';
import {
  COMBAT_ATTRIBUTE_DEFINITIONS,
  CombatAttributeId,
  type CombatAttributeRecord,
  createCombatAttributes,
  isCombatAttributeId,
} from '../sim/attributes';
import {
  BATTLE_LIMITS,
  BattleArcaneMode,
  BattleArcaneWeakening,
  BattleBuffSelector,
  BattleContribution,
  BattleDamage,
  BattleDelivery,
  BattleDisplacement,
  BattleImmunity,
  BattleModifier,
  BattleNodeType,
  BattleOrigin,
  BattleSkillExecutor,
  BattleSkillField,
  BattleStatus,
  COMBAT_PERCENT_SCALE,
} from '../sim/vocabulary';
import { validateAttackProfile } from './attackProfiles';
import { getBuffTypeDefinition, isBuffBenefitType } from './buffTypes';
import type {
  BasicConversion,
  BattleBuild,
  BoundCondition,
  BoundTrigger,
  BuffDurationReduction,
  BuildContribution,
  BuildModifier,
  BuildSource,
  BuildSourceIdentity,
  ContributionKind,
  SkillMechanic,
  SummonAttributeModifier,
} from './build';
import { buildError, isWordOf, requireRange } from './buildChecks';
import { applyBattleModifiers } from './buildModifiers';
import type { ById, CombatConfig, CombatSkillConfig } from './combatConfig';
import { validateBattleCondition } from './conditionKinds';
import { copyData } from './configData';
import { isFilledText } from './configIssues';
import { validateSkillMechanic } from './skillMechanics';
import { validateBattleRule } from './triggerRules';

export { validateAttackProfile } from './attackProfiles';
export {
  applyBattleModifiers,
  buildSkillConfig,
  buildSkillValues,
  buildSummonAttributes,
  validateBattleBuildSkillValues,
} from './buildModifiers';
export { validateBattleRule } from './triggerRules';

const WHOLE = COMBAT_PERCENT_SCALE;
/**
 * The largest integer that a number holds exactly; totals beyond it could no longer be trusted to
 * the last digit.
 */
const MAXIMUM = Number.MAX_SAFE_INTEGER;

/** Names a source within its build and gives the sources their order. */
export const battleSourceKey = ({ kind, instanceId }: Pick<BuildSourceIdentity, 'kind' | 'instanceId'>) =>
  JSON.stringify([kind, instanceId]);

/** Turns an actor's attributes and sources into its build. The same input gives the same build. */
export function compileBattleBuild(
  baseAttributes: CombatAttributeRecord,
  sources: readonly BuildSource[],
  config?: CombatConfig,
): BattleBuild {
  const sorted = readSources(sources);
  const draft = new BuildDraft(config);
  // Gathers in key order, which settles everything that goes by position, such as ties between
  // conversions and the numbers in condition keys.
  for (const { key, source } of sorted)
    for (const contribution of source.effects) draft.add(contribution, key, source.source);
  return draft.finish(
    baseAttributes,
    sorted.map(({ source }) => source),
  );
}

/**
 * Checks everything about the sources that does not depend on the kind of a contribution, and
 * returns them with their keys in ascending order.
 */
function readSources(sources: readonly BuildSource[]): { key: string; source: BuildSource }[] {
  // The length is checked before the copy, so an oversized list is turned away without being
  // copied.
  if (!Array.isArray(sources) || sources.length > BATTLE_LIMITS.MaxSources) throw buildError('来源数量无效');
  const keys = new Set<string>();
  // Finish freezes the sources together with the build, so the build works on what copyData
  // returns and not on the caller's own list.
  const read = copyData(sources).map((source: BuildSource) => {
    // A source without an identity becomes an empty one here, so it fails with the build error
    // below and not with a type error.
    const identity: Partial<BuildSourceIdentity> = source?.source ?? {};
    if (!isWordOf(BattleOrigin, identity.kind) || !isFilledText(identity.instanceId))
      throw buildError('来源标识无效');
    requireRange(identity.definitionId, 1);
    requireRange(identity.level, 1);
    const key = battleSourceKey(source.source);
    // Kind and instance id alone make up the key. Two sources that differ only in definition or
    // level still clash.
    if (keys.has(key)) throw buildError(`重复来源 ${key}`);
    keys.add(key);
    if (!Array.isArray(source.effects) || source.effects.length > BATTLE_LIMITS.MaxContributions)
      throw buildError('来源效果数量无效');
    return { key, source };
  });
  // Each source has passed this limit alone, but several together can still exceed it.
  if (read.reduce((count, { source }) => count + source.effects.length, 0) > BATTLE_LIMITS.MaxContributions)
    throw buildError('总贡献数量超过上限');
  // No two keys are equal at this point, so the comparison needs no case for 0. It compares plain
  // strings and does not depend on a locale.
  return read.sort((a, b) => (a.key < b.key ? -1 : 1));
}

/** The contributions that only add to a total, and the most that one of them may add. */
const TOTALS = {
  'healing-bonus': MAXIMUM,
  'victory-healing': WHOLE,
  'knockback-reduction': WHOLE,
  'outgoing-damage': MAXIMUM,
  'body-scale': MAXIMUM,
  'arcane-pickup-healing': MAXIMUM,
  'arcane-extra-drop': WHOLE,
  'arcane-freeze-vulnerability': MAXIMUM,
  'arcane-immunity-reflection': MAXIMUM,
  'arcane-negative-immunity': WHOLE,
} as const satisfies Partial<Record<ContributionKind, number>>;
type TotalKind = keyof typeof TOTALS;
const isTotalKind = (kind: ContributionKind): kind is TotalKind => Object.hasOwn(TOTALS, kind);

/**
 * The attributes that arcane contributions may raise. They are typed as unknown so that a value
 * that has not been checked yet can be looked up.
 */
const PENETRATIONS: readonly unknown[] = [
  CombatAttributeId.PhysicalPenetration,
  CombatAttributeId.FirePenetration,
  CombatAttributeId.FrostPenetration,
  CombatAttributeId.LightningPenetration,
  CombatAttributeId.PoisonPenetration,
];

/**
 * The displacements that an immunity may name, all of them caused from outside. The actor's own
 * jumps and charges are refused.
 */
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
 * One handler for each kind, each seeing the contribution in the exact shape of its kind.
 */
type Adders<K extends ContributionKind, Extra extends unknown[]> = {
  readonly [Kind in K]: (draft: BuildDraft, contribution: BuildContribution<Kind>, ...extra: Extra) => void;
};
/**
 * The same handler once the kind is no longer known to the type checker, as after a lookup by a
 * variable.
 */
type AnyAdder<Extra extends unknown[]> = (
  draft: BuildDraft,
  contribution: BuildContribution,
  ...extra: Extra
) => void;

/**
 * Handlers for kinds that refer to a skill. They run after the draft has found the skill, so a
 * config is certain to be there. The node may be an arcane as well, except where a handler refuses
 * it.
 */
const ORDINARY_SKILL_ADDERS: Adders<
  'skill-parameter' | 'skill-mechanic' | 'summon-attribute' | 'skill-level',
  [CombatSkillConfig]
> = {
  'skill-parameter': (draft, { skillId, parameter, modifier }, skill) => {
    // The cooldown can be modified on every skill, though the skill's own parameter list need not
    // name it.
    if (parameter !== BattleSkillField.Cooldown && !skill.parameters.some(({ key }) => key === parameter))
      throw buildError(`技能 ${skillId} 不支持参数 ${parameter}`);
    // The inner map is made on the first modifier of a skill, and later ones join it.
    const parameters = draft.skills.get(skillId) ?? new Map<string, BuildModifier[]>();
    draft.skills.set(skillId, parameters);
    append(parameters, parameter, modifier);
  },
  'skill-mechanic': (draft, { skillId, mechanic }, skill) => {
    validateSkillMechanic(mechanic, draft.rootOf(skill), draft.config!);
    append(draft.skillMechanics, skillId, mechanic);
  },
  'summon-attribute': (draft, { skillId, attributeId, modifier }, skill) => {
    // What a skill does is read from its root, so a node further along is judged by the executor
    // of the root.
    if (draft.rootOf(skill).executor.key !== BattleSkillExecutor.Summon)
      throw buildError('分身属性必须引用召唤技能节点');
    if (!isCombatAttributeId(attributeId)) throw buildError('未知分身属性');
    append(draft.summonAttributes, skillId, { attributeId, modifier });
  },
  'skill-level': (draft, { skillId, levels }, skill) => {
    if (skill.nodeType === BattleNodeType.Arcane) throw buildError(`普通技能加级不能用于奥术 ${skillId}`);
    // Levels from different sources add up: 1 and 2 give 3.
    addTo(draft.skillLevels, skillId, requireRange(levels, 1));
  },
};

/**
 * Handlers for kinds that accept arcanes only. The draft has refused any other node before it
 * calls them.
 */
const ARCANE_ADDERS: Adders<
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
    // Only homing projectiles can pierce; each other mode or delivery is refused and not silently
    // ignored.
    if (args.mode !== BattleArcaneMode.Projectile || args.delivery !== BattleDelivery.Homing)
      throw buildError('穿透只支持飞行奥术');
    // The total stays one below the largest exact integer, which leaves room to add 1 to it
    // without losing precision.
    addTo(draft.arcanePierce, skillId, requireRange(count, 1), 1, MAXIMUM - 1);
  },
  'arcane-attack-cast': (draft, { skillId, level, chance }, arcane) => {
    requireRange(level, 1, arcane.maxLevel);
    // A cast on attack needs an arcane that is not aimed at its owner. The cast on low health
    // below demands the opposite.
    if (isSelfArcane(arcane)) throw buildError('触发来源与奥术类型不匹配');
    draft.arcaneAttackCasts.push({ skillId, level, chance: requireRange(chance, 0, WHOLE) });
  },
  'arcane-health-cast': (draft, { skillId, level, threshold }, arcane) => {
    requireRange(level, 1, arcane.maxLevel);
    if (!isSelfArcane(arcane)) throw buildError('触发来源与奥术类型不匹配');
    // Thresholds start at 1, unlike the chance of an attack cast, which may be 0. Several entries
    // for one arcane stay separate.
    draft.arcaneHealthCasts.push({ skillId, level, threshold: requireRange(threshold, 1, WHOLE) });
  },
  'arcane-starting-drop': (draft, { skillId, weakening }, { executor: { args } }) => {
    // This check comes first because the next line reads the weakening without allowing for its
    // absence.
    requireRange(weakening?.basisPoints, 0, WHOLE);
    if (!isWordOf(BattleArcaneWeakening, weakening.kind)) throw buildError('未知奥术削弱类型');
    // A weakening has to lower something the arcane has. One of healing, for example, is accepted
    // for the healing mode only.
    if (!WEAKENED_MODES[weakening.kind].includes(args.mode)) throw buildError('削弱类型与奥术不匹配');
    draft.arcaneStartingDrops.push({ skillId, weakening });
  },
  'arcane-start': (draft, { skillId, level }, { maxLevel }) => {
    requireRange(level, 1, maxLevel);
    // Starting levels do not add up, the highest counts: 2 and 3 give 3. Bonus levels from
    // arcane-level do add up, so there 2 and 3 give 5.
    draft.arcaneStart.set(skillId, Math.max(draft.arcaneStart.get(skillId) ?? 0, level));
  },
  'arcane-level': (draft, { skillId, level }, { maxLevel }) =>
    addTo(draft.arcaneBonus, skillId, requireRange(level, 1, maxLevel)),
};

/**
 * Healing and self buffs count as aimed at the owner. This divides the arcanes between the two
 * kinds of automatic cast.
 */
const isSelfArcane = ({ executor: { args } }: CombatSkillConfig) =>
  args.mode === BattleArcaneMode.Heal || args.mode === BattleArcaneMode.SelfBuff;

/**
 * Handlers for kinds that need no skill. They also get the source and its key, which conditions
 * and triggers use to name themselves.
 */
const OTHER_ADDERS: Adders<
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
    const { selector, value, reductionBasisPoints }: Partial<BuffDurationReduction> = reduction ?? {};
    if (!isWordOf(BattleBuffSelector, selector)) throw buildError('未知 Buff 减时分类');
    requireRange(reductionBasisPoints, 0, WHOLE);
    // The value has to be a valid number first; the selector then decides in which set it must be
    // found.
    const wanted = requireRange(value, 1);
    // Without a config no buff can be looked up, so a reduction by id is refused.
    if (selector === BattleBuffSelector.Id && !draft.config?.buffs[wanted])
      throw buildError('减时 Buff 不存在');
    // Called for its check alone; the definition it returns is not used.
    if (selector === BattleBuffSelector.Type) getBuffTypeDefinition(wanted);
    if (selector === BattleBuffSelector.Benefit && !isBuffBenefitType(wanted))
      throw buildError('未知增减益类型');
    // Entries are kept one by one, since which of them apply is known only when a certain buff
    // arrives.
    draft.buffDurationReductions.push(reduction);
  },
  attribute: (draft, { attributeId, modifier }) => {
    if (!isCombatAttributeId(attributeId)) throw buildError('未知战斗属性');
    // Modifiers are collected here and applied in finish, when those of all sources are known.
    append(draft.attributes, attributeId, modifier);
  },
  'initial-cooldown': (draft, { reductionBasisPoints }) => {
    requireRange(reductionBasisPoints, 0, WHOLE);
    draft.initialCooldownReduction = requireRange(draft.initialCooldownReduction + reductionBasisPoints);
  },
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
    // The switch has let only known categories through, so the lookup finds a set. An immunity
    // that several sources give is kept once.
    draft.immunities[category].add(value);
  },
  'basic-conversion': (draft, { conversion }) => {
    const basisPoints = requireRange(conversion?.basisPoints);
    // Physical is refused as a target: a conversion has to name an elemental channel.
    if (!isWordOf(BattleDamage, conversion.damageType) || conversion.damageType === BattleDamage.Physical)
      throw buildError('普攻转换必须指定元素通道');
    // Conversions do not add up, the largest share wins. Between equal ones the first in key order
    // stays.
    if (!draft.basicConversion || basisPoints > draft.basicConversion.basisPoints)
      draft.basicConversion = conversion;
  },
  'attack-profile': (draft, { profile }) => {
    // The limit holds for the whole build: a second profile is an error even when it comes from
    // another source.
    if (draft.attackProfile) throw buildError('不能叠加多个普攻定义来源');
    validateAttackProfile(profile);
    draft.attackProfile = profile;
  },
  conditional: (draft, { rule }, sourceKey) => {
    validateBattleCondition(rule, draft.config);
    // The number counts the conditions of all sources so far, so no two keys are alike. The third
    // condition of a build ends in ":2", whichever source it is from.
    draft.conditions.push({ key: `${sourceKey}:${draft.conditions.length}`, rule });
  },
  trigger: (draft, { rule }, sourceKey, source) => {
    validateBattleRule(rule, draft.config);
    // Two sources may use the same rule id, but one source may not use it twice.
    const key = `${sourceKey}:${rule.id}`;
    if (draft.triggers.has(key)) throw buildError(`重复机制 ${key}`);
    draft.triggers.set(key, { key, source, rule });
  },
};

function addPenetration(
  totals: Map<number, number>,
  { attributeId, basisPoints }: BuildContribution<'arcane-damage-attribute' | 'arcane-pickup-attribute'>,
): void {
  requireRange(basisPoints);
  // Both arcane attribute kinds pass through here, and an attribute outside the list is refused
  // before it reaches a total.
  if (!PENETRATIONS.includes(attributeId)) throw buildError('奥术贡献只能修改伤害通道强化');
  addTo(totals, attributeId, basisPoints);
}

/**
 * For these kinds a modifier is required. Leaving it out counts as an unknown operation and is
 * refused.
 */
const MODIFYING_KINDS: readonly ContributionKind[] = ['attribute', 'skill-parameter', 'summon-attribute'];

function checkModifier(modifier: BuildModifier | undefined): void {
  const { operation, value, priority }: Partial<BuildModifier> = modifier ?? {};
  if (!isWordOf(BattleModifier, operation)) throw buildError('未知修改方式');
  // Only the two adding operations accept negative values. An addition of -50 passes, while the
  // same value with any other operation is refused. A priority is optional and may be negative.
  const mayLower = operation === BattleModifier.Add || operation === BattleModifier.AddRatio;
  requireRange(value, mayLower ? -MAXIMUM : 0);
  if (priority !== undefined) requireRange(priority, -MAXIMUM);
}

/** Gathers what the contributions of all sources come to. */
class BuildDraft {
  /**
   * Modifiers stay in lists, because their result depends on the base value and on the other
   * modifiers.
   */
  readonly attributes = new Map<CombatAttributeId, BuildModifier[]>();
  /**
   * From the skill id to the parameter name to the modifiers of that parameter.
   */
  readonly skills = new Map<number, Map<string, BuildModifier[]>>();
  readonly skillLevels = new Map<number, number>();
  readonly skillMechanics = new Map<number, SkillMechanic[]>();
  readonly summonAttributes = new Map<number, SummonAttributeModifier[]>();
  readonly buffDurationReductions: BuffDurationReduction[] = [];
  readonly arcanePool = new Map<number, number>();
  readonly arcaneStart = new Map<number, number>();
  readonly arcaneBonus = new Map<number, number>();
  readonly arcanePierce = new Map<number, number>();
  readonly arcaneDamageAttributes = new Map<number, number>();
  readonly arcanePickupAttributes = new Map<number, number>();
  readonly arcaneStartingDrops: BattleBuild['arcaneStartingDrops'][number][] = [];
  readonly arcaneAttackCasts: BattleBuild['arcaneAttackCasts'][number][] = [];
  readonly arcaneHealthCasts: BattleBuild['arcaneHealthCasts'][number][] = [];
  /**
   * The names of the sets are the words of the immunity categories, by which the handler picks
   * one.
   */
  readonly immunities = {
    damage: new Set<string>(),
    status: new Set<string>(),
    displacement: new Set<string>(),
  };
  /**
   * Keyed to find duplicates. A map keeps the order of insertion, so the triggers come out in the
   * order of the sources.
   */
  readonly triggers = new Map<string, BoundTrigger>();
  readonly conditions: BoundCondition[] = [];
  basicConversion: BasicConversion | undefined;
  attackProfile: AttackProfile | undefined;
  initialCooldownReduction = 0;
  /**
   * Holds the kinds that merely sum up. A kind that no source contributes has no entry and is read
   * as 0.
   */
  private readonly totals = new Map<ContributionKind, number>();

  /**
   * A config may be left out as long as no contribution refers to a skill; one that does is then
   * refused.
   */
  constructor(readonly config: CombatConfig | undefined) {}

  /**
   * To be called only with a skill found in the config. It relies on the root id naming a skill
   * there too.
   */
  rootOf(skill: CombatSkillConfig): CombatSkillConfig {
    return this.config!.skills[skill.rootSkillId]!;
  }

  /** Fields that a kind does not use are checked all the same when they are there. */
  add(contribution: BuildContribution, sourceKey: string, source: BuildSourceIdentity): void {
    const kind = contribution?.kind;
    // Nothing below meets an unknown kind or an empty contribution, which the table lookups and
    // the checks with "in" depend on.
    if (!isWordOf(BattleContribution, kind)) throw buildError('未知来源贡献');
    if ('modifier' in contribution || MODIFYING_KINDS.includes(kind))
      checkModifier((contribution as BuildContribution<'attribute'>).modifier);
    const ordinary = adderOf(ORDINARY_SKILL_ADDERS, kind);
    const arcane = adderOf(ARCANE_ADDERS, kind);
    // A skill id is looked up even when the kind has no use for it, and it must then name an
    // arcane unless the kind is one of the ordinary ones.
    if ('skillId' in contribution || ordinary || arcane) {
      const skill = this.requireSkill((contribution as BuildContribution<'skill-level'>).skillId);
      if (!ordinary && skill.nodeType !== BattleNodeType.Arcane)
        throw buildError(`技能 ${skill.id} 不是奥术`);
      (ordinary ?? arcane)?.(this, contribution, skill);
    }
    if ('basisPoints' in contribution || isTotalKind(kind)) {
      const { basisPoints } = contribution as BuildContribution<TotalKind>;
      requireRange(basisPoints);
      // The limit in the table is for one contribution, not for the sum. Two victory healings of
      // 6000 both pass and make 12000.
      if (isTotalKind(kind)) {
        requireRange(basisPoints, 0, TOTALS[kind]);
        this.totals.set(kind, this.totalOf(kind) + basisPoints);
      }
    }
    // Kinds that only sum up have no handler in this table, and the call is then left out.
    adderOf(OTHER_ADDERS, kind)?.(this, contribution, sourceKey, source);
  }

  /**
   * Applies the collected modifiers, checks the sums, and turns maps and sets into plain objects
   * and lists. It is the last step, because it freezes the lists of the draft along with the
   * build.
   */
  finish(baseAttributes: CombatAttributeRecord, sources: readonly BuildSource[]): BattleBuild {
    if (this.triggers.size > BATTLE_LIMITS.MaxTriggers) throw buildError('机制数量超过上限');
    // Heal dispels are not gathered by add but read here from the sorted sources, one entry for
    // each contribution.
    const arcaneHealDispels = sources.flatMap(({ effects }) => effects.flatMap(readHealDispel));
    // Goes through all defined attributes, so one without modifiers also gets its value, from an
    // empty list.
    const attributes = createCombatAttributes(
      COMBAT_ATTRIBUTE_DEFINITIONS.map(({ id }) => ({
        id,
        value: applyBattleModifiers(baseAttributes[id], this.attributes.get(id) ?? []),
      })),
    );
    // Checks the sum once more, since amounts that are valid alone can together leave the range.
    const total = (kind: TotalKind) => requireRange(this.totalOf(kind));
    // Of the totals, only the chance of immunity to negative effects is cut to 100 %: 6000 and
    // 6000 give 10000 there.
    const build: BattleBuild = {
      healingReceivedBonusBasisPoints: total('healing-bonus'),
      victoryHealingBasisPoints: total('victory-healing'),
      knockbackReductionBasisPoints: total('knockback-reduction'),
      outgoingDamageBonusBasisPoints: total('outgoing-damage'),
      bodyScaleBonusBasisPoints: total('body-scale'),
      arcanePickupHealingBasisPoints: total('arcane-pickup-healing'),
      arcaneExtraDropChance: total('arcane-extra-drop'),
      arcaneFreezeVulnerability: total('arcane-freeze-vulnerability'),
      arcaneImmunityReflection: total('arcane-immunity-reflection'),
      arcaneNegativeImmunity: Math.min(WHOLE, total('arcane-negative-immunity')),
      buffDurationReductions: this.buffDurationReductions,
      sources,
      attributes,
      skills: byId(new Map([...this.skills].map(([id, parameters]) => [id, Object.fromEntries(parameters)]))),
      skillLevels: byId(this.skillLevels),
      skillMechanics: byId(this.skillMechanics),
      basicConversion: this.basicConversion,
      attackProfile: this.attackProfile,
      summonAttributes: byId(this.summonAttributes),
      initialCooldownReductionBasisPoints: this.initialCooldownReduction,
      arcanePool: ascending(this.arcanePool).map(([skillId, count]) => ({ skillId, count })),
      arcaneStart: byId(this.arcaneStart),
      arcaneBonus: byId(this.arcaneBonus),
      arcaneDamageAttributes: byId(this.arcaneDamageAttributes),
      arcanePickupAttributes: byId(this.arcanePickupAttributes),
      arcaneStartingDrops: this.arcaneStartingDrops,
      arcanePierce: byId(this.arcanePierce),
      arcaneHealDispels,
      arcaneAttackCasts: this.arcaneAttackCasts,
      arcaneHealthCasts: this.arcaneHealthCasts,
      damageImmunities: [...this.immunities.damage] as BattleBuild['damageImmunities'][number][],
      statusImmunities: [...this.immunities.status] as BattleStatus[],
      displacementImmunities: [
        ...this.immunities.displacement,
      ] as BattleBuild['displacementImmunities'][number][],
      triggers: [...this.triggers.values()],
      conditions: this.conditions,
    };
    // The arcane that a wave grants is drawn from the pool with a 32-bit number.
    requireRange(
      build.arcanePool.reduce((sum, { count }) => sum + count, 0),
      0,
      0xffffffff,
    );
    // Later users share one build, so a change to any part of it would reach all of them; freezing
    // rules that out.
    return deepFreeze(build);
  }

  private totalOf(kind: TotalKind): number {
    return this.totals.get(kind) ?? 0;
  }

  private requireSkill(skillId: number): CombatSkillConfig {
    requireRange(skillId, 1);
    // Without a config no skill is found, so each skill id ends in the error below.
    const skill = this.config?.skills[skillId];
    if (!skill) throw buildError(`技能 ${skillId} 不存在`);
    return skill;
  }
}

/**
 * Gives undefined for a kind that the table does not handle. The extra arguments a caller must
 * pass follow from the table.
 */
const adderOf = <Extra extends unknown[]>(
  adders: Partial<Adders<ContributionKind, Extra>>,
  kind: ContributionKind,
) => adders[kind] as AnyAdder<Extra> | undefined;

function readHealDispel(contribution: BuildContribution): BattleBuild['arcaneHealDispels'] {
  // Returns a list of none or one, which lets flatMap drop the other kinds.
  if (contribution.kind !== BattleContribution.ArcaneHealDispel) return [];
  const { chance, count } = contribution;
  return [{ chance: requireRange(chance, 0, WHOLE), count: requireRange(count, 1) }];
}

function append<K, V>(lists: Map<K, V[]>, key: K, value: V): void {
  const list = lists.get(key);
  if (list) list.push(value);
  else lists.set(key, [value]);
}

function addTo(
  totals: Map<number, number>,
  key: number,
  amount: number,
  minimum = 0,
  maximum = MAXIMUM,
): void {
  // The limits apply to the new total, not to the amount; handlers with stricter rules for one
  // amount check it beforehand.
  totals.set(key, requireRange((totals.get(key) ?? 0) + amount, minimum, maximum));
}

/**
 * A map keeps the order of insertion, which follows the source keys. Sorting by number makes the
 * order depend on the ids alone.
 */
const ascending = <T>(entries: ReadonlyMap<number, T>) => [...entries].sort(([a], [b]) => a - b);
const byId = <T>(entries: ReadonlyMap<number, T>): ById<T> => Object.fromEntries(ascending(entries));

function deepFreeze<T extends object>(value: T): T {
  // An object that is already frozen is returned without a look inside, so a part that occurs in
  // several places is walked once.
  if (Object.isFrozen(value)) return value;
  for (const part of Object.values(value)) if (typeof part === 'object' && part !== null) deepFreeze(part);
  // Freezes in place, from the innermost parts outward. It would not protect the entries of a map
  // or set, which is one reason why the build has to consist of plain objects and arrays.
  return Object.freeze(value);
}
