/*
 * Collects contributions into running totals, lists and maps, then turns them into one frozen
 * build. add does the checks shared by many kinds and hands the rest to the adder tables, which
 * write into the draft's public fields. finish applies the gathered attribute modifiers to the
 * base attributes, checks the sums and lays the maps out by ascending id. It puts the draft's own
 * arrays into the build, so a draft serves for one build: all add calls first, then finish once.
 */
import { deepFreeze } from '../../../base/deepFreeze';
import type { AttackProfile } from '../../sim/attackProfile';
import {
  COMBAT_ATTRIBUTE_DEFINITIONS,
  type CombatAttributeId,
  type CombatAttributeRecord,
  createCombatAttributes,
} from '../../sim/attributes';
import {
  BATTLE_LIMITS,
  BattleContribution,
  BattleModifier,
  BattleNodeType,
  type BattleStatus,
  COMBAT_PERCENT_SCALE,
  isWordOf,
} from '../../sim/vocabulary';
import type { ById, CombatConfig, CombatSkillConfig } from '../config/combatConfig';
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
import { buildError, requireRange } from './buildChecks';
import { ARCANE_ADDERS, adderOf, ORDINARY_SKILL_ADDERS, OTHER_ADDERS } from './buildContributions';
import { applyBattleModifiers } from './buildModifiers';

const WHOLE = COMBAT_PERCENT_SCALE;
const MAXIMUM = Number.MAX_SAFE_INTEGER;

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
/**
 * Object.hasOwn ignores inherited names, and the type guard lets TOTALS be indexed by the kind
 * afterwards.
 */
const isTotalKind = (kind: ContributionKind): kind is TotalKind => Object.hasOwn(TOTALS, kind);
/**
 * For these kinds a modifier is required, so add checks it even when the field is absent.
 */
const MODIFYING_KINDS: readonly ContributionKind[] = ['attribute', 'skill-parameter', 'summon-attribute'];

function checkModifier(modifier: BuildModifier | undefined): void {
  const { operation, value, priority }: Partial<BuildModifier> = modifier ?? {};
  if (!isWordOf(BattleModifier, operation)) throw buildError('未知修改方式');
  // Additions and ratio additions may be negative. Multiply and Override start at 0, so a
  // multiplier can reduce a value to nothing but not turn its sign.
  const mayLower = operation === BattleModifier.Add || operation === BattleModifier.AddRatio;
  requireRange(value, mayLower ? -MAXIMUM : 0);
  // Priority may be negative, which ranks an override below one that gives none, since an omitted
  // priority counts as 0.
  if (priority !== undefined) requireRange(priority, -MAXIMUM);
}

/** Gathers what the contributions of all sources come to. */
export class BuildDraft {
  /**
   * Modifiers stay in the order they were added; this decides the rounding of successive
   * multipliers and which of two overrides with equal priority wins.
   */
  readonly attributes = new Map<CombatAttributeId, BuildModifier[]>();
  readonly skills = new Map<number, Map<string, BuildModifier[]>>();
  /**
   * Holds summed extra levels per skill, unlike arcaneStart, which keeps the highest level given.
   */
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
   * The property names must match the BattleImmunity categories, because the immunity adder
   * indexes this object by category.
   */
  readonly immunities = {
    damage: new Set<string>(),
    status: new Set<string>(),
    displacement: new Set<string>(),
  };
  /**
   * Keyed by source key and rule id, which is how a repeated rule within one source is noticed.
   */
  readonly triggers = new Map<string, BoundTrigger>();
  readonly conditions: BoundCondition[] = [];
  basicConversion: BasicConversion | undefined;
  attackProfile: AttackProfile | undefined;
  initialCooldownReduction = 0;
  /**
   * A kind without an entry counts as 0. The sums are stored unchecked and tested in finish.
   */
  private readonly totals = new Map<ContributionKind, number>();

  /**
   * The config may be absent, but then any contribution that refers to a skill is refused by
   * requireSkill.
   */
  constructor(readonly config: CombatConfig | undefined) {}

  /**
   * Call this only with a skill that requireSkill returned: that proves the config is there. The
   * root id is trusted to exist in the same config.
   */
  rootOf(skill: CombatSkillConfig): CombatSkillConfig {
    return this.config!.skills[skill.rootSkillId]!;
  }

  /** Fields that a kind does not use are checked all the same when they are there. */
  add(contribution: BuildContribution, sourceKey: string, source: BuildSourceIdentity): void {
    // Optional chaining lets a null contribution fail the kind check below instead of the property
    // access.
    const kind = contribution?.kind;
    if (!isWordOf(BattleContribution, kind)) throw buildError('未知来源贡献');
    if ('modifier' in contribution || MODIFYING_KINDS.includes(kind))
      checkModifier((contribution as BuildContribution<'attribute'>).modifier);
    const ordinary = adderOf(ORDINARY_SKILL_ADDERS, kind);
    const arcane = adderOf(ARCANE_ADDERS, kind);
    // A kind from either skill table enters even without a skillId, so that requireSkill refuses
    // the missing id.
    if ('skillId' in contribution || ordinary || arcane) {
      const skill = this.requireSkill((contribution as BuildContribution<'skill-level'>).skillId);
      // Any kind outside the ordinary table must name an arcane here, including one that does not
      // otherwise use a skillId.
      if (!ordinary && skill.nodeType !== BattleNodeType.Arcane)
        throw buildError(`技能 ${skill.id} 不是奥术`);
      (ordinary ?? arcane)?.(this, contribution, skill);
    }
    if ('basisPoints' in contribution || isTotalKind(kind)) {
      const { basisPoints } = contribution as BuildContribution<TotalKind>;
      requireRange(basisPoints);
      if (isTotalKind(kind)) {
        // The limit applies to one contribution, not to the sum: two 'victory-healing'
        // contributions of WHOLE each are accepted and total twice WHOLE.
        requireRange(basisPoints, 0, TOTALS[kind]);
        this.totals.set(kind, this.totalOf(kind) + basisPoints);
      }
    }
    // ArcaneHealDispel is in none of the tables and leaves no trace in the draft; finish reads it
    // from the sources.
    adderOf(OTHER_ADDERS, kind)?.(this, contribution, sourceKey, source);
  }

  finish(baseAttributes: CombatAttributeRecord, sources: readonly BuildSource[]): BattleBuild {
    if (this.triggers.size > BATTLE_LIMITS.MaxTriggers) throw buildError('机制数量超过上限');
    // Chance and count of these contributions are checked here for the first time, so a bad one
    // surfaces in finish rather than in add. Each keeps its own entry, in source order.
    const arcaneHealDispels = sources.flatMap(({ effects }) => effects.flatMap(readHealDispel));
    // Runs over every defined attribute, not just the changed ones, so an untouched base value
    // still passes the range check in applyBattleModifiers.
    const attributes = createCombatAttributes(
      COMBAT_ATTRIBUTE_DEFINITIONS.map(({ id }) => ({
        id,
        value: applyBattleModifiers(baseAttributes[id], this.attributes.get(id) ?? []),
      })),
    );
    // Catches sums that grew too large: two amounts of MAXIMUM each pass add, but their sum is
    // refused here.
    const total = (kind: TotalKind) => requireRange(this.totalOf(kind));
    // Of the totals, only arcaneNegativeImmunity is capped at WHOLE; the others go in as summed,
    // even above it. Pool, triggers and immunities become arrays, while maps keyed by id become
    // plain records.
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
    return deepFreeze(build);
  }

  private totalOf(kind: TotalKind): number {
    return this.totals.get(kind) ?? 0;
  }

  private requireSkill(skillId: number): CombatSkillConfig {
    // The id is checked before the lookup. A missing config and an unknown id then end in the same
    // error.
    requireRange(skillId, 1);
    const skill = this.config?.skills[skillId];
    if (!skill) throw buildError(`技能 ${skillId} 不存在`);
    return skill;
  }
}

/**
 * Returns an empty or one-element list so that flatMap in finish can filter and convert in one
 * pass.
 */
function readHealDispel(contribution: BuildContribution): BattleBuild['arcaneHealDispels'] {
  if (contribution.kind !== BattleContribution.ArcaneHealDispel) return [];
  const { chance, count } = contribution;
  return [{ chance: requireRange(chance, 0, WHOLE), count: requireRange(count, 1) }];
}

/**
 * Spreading makes a new array, so sorting leaves the map alone. The comparison is numeric: 2 comes
 * before 10, which a default sort would reverse.
 */
const ascending = <T>(entries: ReadonlyMap<number, T>) => [...entries].sort(([a], [b]) => a - b);
const byId = <T>(entries: ReadonlyMap<number, T>): ById<T> => Object.fromEntries(ascending(entries));
