/*
 * Defines the data that passes from build sources to a fighting actor, and two components that
 * hold its state in battle. A source has an identity and a list of contributions; the compiler
 * folds the contributions of an actor's sources into one frozen BattleBuild, where some become
 * totals and others, such as mechanics and triggers, stay lists. BattleBuildComponent wraps that
 * build and indexes its triggers by event. What changes during a battle, such as cooldowns, summon
 * generation and shields, is kept outside the build.
 */
import { append } from '../../../base/append';
import { componentSlot } from '../../../engine/entities';
import type { AttackProfile } from '../../sim/attackProfile';
import type { CombatAttributeId, CombatAttributeRecord } from '../../sim/attributes';
import type {
  BattleArcaneWeakening,
  BattleBuffSelector,
  BattleDamage,
  BattleEffectTarget,
  BattleHitArea,
  BattleImmunity,
  BattleModifier,
  BattleOrigin,
  BattleStatus,
  BattleTrigger,
} from '../../sim/vocabulary';
import type { ById } from '../config/combatConfig';
import type { BattleConditionRule } from '../reactions/conditionRule';

/**
 * Additions apply first, then the sum of the ratios, then multipliers: 100 with add 20, add-ratio
 * 5000 and multiply 15000 goes through 120 and 180 to 270. An override replaces that whole result,
 * so an override of 5 holds even where an addition of -8 would have taken 7 below zero.
 */
export interface BuildModifier {
  readonly operation: BattleModifier;
  /** Basis points for ratios and multipliers. */
  readonly value: number;
  /** The highest override wins; absent counts as 0. */
  readonly priority?: number;
}

/** An extra ability of a skill node. */
export type SkillMechanic =
  | { readonly kind: 'repeat-cast'; readonly chanceBasisPoints: number }
  | {
      readonly kind: 'hit-area';
      readonly area: BattleHitArea;
      readonly damageType: BattleDamage;
      readonly basisPoints: number;
      readonly width: number;
      readonly height: number;
      readonly knockbackDistance: number;
    }
  | {
      readonly kind: 'hammer-volley';
      readonly extraCount: number;
      readonly stunDurationMs: number;
      readonly buffId: number;
    }
  | { readonly kind: 'hammer-air-reach'; readonly distance: number }
  | { readonly kind: 'casting-invincibility' }
  | {
      readonly kind: 'air-hit';
      readonly chanceBasisPoints: number;
      /**
       * How several chances for the same slot combine: 3000 and 3000 make 6000 as a sum and stay
       * 3000 as a maximum.
       */
      readonly aggregation: 'sum' | 'maximum';
      /**
       * Has to suit the skill: 10500 takes impact, and the compiler refuses fissure there.
       */
      readonly slot: 'fissure' | 'impact';
    }
  | { readonly kind: 'pierce'; readonly extraTargets: number }
  | { readonly kind: 'delayed-wave'; readonly chanceBasisPoints: number; readonly delayMs: number }
  | {
      readonly kind: 'expiry-explosion';
      readonly basisPoints: number;
      readonly width: number;
      readonly height: number;
    };

export interface BuffDurationReduction {
  readonly selector: BattleBuffSelector;
  readonly value: number;
  readonly reductionBasisPoints: number;
}

export interface BasicConversion {
  readonly damageType: BattleDamage;
  readonly basisPoints: number;
}

export interface ArcaneWeakening {
  readonly kind: BattleArcaneWeakening;
  readonly basisPoints: number;
}

/** An absent target means the opponent. */
export type TriggerEffect = { readonly target?: BattleEffectTarget } & (
  | { readonly kind: 'ignore-defense' }
  | { readonly kind: 'ignore-block' }
  | { readonly kind: 'damage-bonus'; readonly basisPoints: number }
  | {
      readonly kind: 'buff';
      readonly buffId: number;
      readonly durationMs: number;
      readonly strength: number;
      /**
       * Optional in the type, yet the compiler demands at least 1 for some buffs, such as 1101.
       */
      readonly dotDamage?: number;
    }
  | { readonly kind: 'heal'; readonly maxHealthBasisPoints: number }
  | { readonly kind: 'shield'; readonly amount: number; readonly durationMs: number }
  | { readonly kind: 'teleport'; readonly distance: number; readonly visualHeight: number }
  | { readonly kind: 'summon'; readonly monsterId: number; readonly count: number }
  | { readonly kind: 'damage'; readonly damageType: BattleDamage; readonly multiplierBasisPoints: number }
);

/** A reactive rule: on this event, by this chance and under these conditions, do that. */
export interface BattleRule {
  readonly id: string;
  readonly event: BattleTrigger;
  readonly chanceBasisPoints: number;
  readonly cooldownMs: number;
  readonly allowArcane?: boolean;
  readonly selfHealthBelowBasisPoints?: number;
  readonly targetStatus?: BattleStatus;
  /** Absent means both. */
  readonly sources?: readonly ('normal-attack' | 'skill')[];
  /**
   * Needs at least one entry. An effect that alters the damage, such as ignore-defense, is
   * accepted on before-damage alone, and one such as heal on the later events, so a rule can't mix
   * the two.
   */
  readonly effects: readonly TriggerEffect[];
}

/**
 * Holds, for each kind, the fields that stand beside kind. It serves purely as input to the types
 * below, so a new entry widens both ContributionKind and BuildContribution.
 */
interface ContributionFields {
  attribute: { attributeId: CombatAttributeId; modifier: BuildModifier };
  'attack-profile': { profile: AttackProfile };
  'skill-parameter': { skillId: number; parameter: string; modifier: BuildModifier };
  'skill-level': { skillId: number; levels: number };
  'summon-attribute': { skillId: number; attributeId: CombatAttributeId; modifier: BuildModifier };
  'initial-cooldown': { reductionBasisPoints: number };
  conditional: { rule: BattleConditionRule };
  'skill-mechanic': { skillId: number; mechanic: SkillMechanic };
  'healing-bonus': { basisPoints: number };
  'victory-healing': { basisPoints: number };
  'knockback-reduction': { basisPoints: number };
  'outgoing-damage': { basisPoints: number };
  'body-scale': { basisPoints: number };
  'received-buff-duration': { reduction: BuffDurationReduction };
  'basic-conversion': { conversion: BasicConversion };
  'arcane-pool': { skillId: number; count?: number };
  'arcane-start': { skillId: number; level: number };
  'arcane-level': { skillId: number; level: number };
  'arcane-damage-attribute': { attributeId: CombatAttributeId; basisPoints: number };
  'arcane-pickup-attribute': { attributeId: CombatAttributeId; basisPoints: number };
  'arcane-pierce': { skillId: number; count: number };
  'arcane-freeze-vulnerability': { basisPoints: number };
  'arcane-immunity-reflection': { basisPoints: number };
  'arcane-heal-dispel': { chance: number; count: number };
  'arcane-attack-cast': { skillId: number; level: number; chance: number };
  'arcane-health-cast': { skillId: number; level: number; threshold: number };
  'arcane-negative-immunity': { basisPoints: number };
  'arcane-pickup-healing': { basisPoints: number };
  'arcane-extra-drop': { basisPoints: number };
  'arcane-starting-drop': { skillId: number; weakening: ArcaneWeakening };
  /**
   * A plain string because the permitted words depend on category. The compiler checks the pair
   * and refuses 'water' for damage or 'leap' for displacement.
   */
  immunity: { category: BattleImmunity; value: string };
  trigger: { rule: BattleRule };
}
export type ContributionKind = keyof ContributionFields;

/** One thing that a build source adds to its actor. */
export type BuildContribution<K extends ContributionKind = ContributionKind> = {
  /**
   * Makes one object type per kind, and indexing with K turns them into a union, so a test of kind
   * narrows to the matching fields. For 'healing-bonus' this comes to that kind with a basisPoints
   * number.
   */
  [Kind in K]: { readonly kind: Kind } & Readonly<ContributionFields[Kind]>;
}[K];

/**
 * Kind and instanceId together identify a source and may occur once in a build; definitionId and
 * level don't enter the key.
 */
export interface BuildSourceIdentity {
  readonly kind: BattleOrigin;
  readonly instanceId: string;
  /** The design row behind the source: an affix, a monster. */
  readonly definitionId: number;
  readonly level: number;
}

export interface BuildSource {
  readonly source: BuildSourceIdentity;
  readonly effects: readonly BuildContribution[];
}

export interface BoundTrigger {
  /**
   * Source key and rule id joined by a colon, as in ["equipment","a"]:a. Two sources may thus
   * carry the same rule and still have separate entries in cooldownUntil.
   */
  readonly key: string;
  readonly source: BuildSourceIdentity;
  readonly rule: BattleRule;
}

export interface BoundCondition<K extends BattleConditionRule['kind'] = BattleConditionRule['kind']> {
  /**
   * Source key and a running number across the whole build, since condition rules carry no id of
   * their own.
   */
  readonly key: string;
  readonly rule: BattleConditionRule<K>;
}

export interface SummonAttributeModifier {
  readonly attributeId: CombatAttributeId;
  readonly modifier: BuildModifier;
}

type DisplacementImmunity = 'knock-up' | 'knockback' | 'pull' | 'teleport';

/** Everything that an actor's sources come to, deep-frozen. Tables by id are walked in ascending id. */
export interface BattleBuild {
  readonly healingReceivedBonusBasisPoints: number;
  readonly victoryHealingBasisPoints: number;
  readonly knockbackReductionBasisPoints: number;
  readonly outgoingDamageBonusBasisPoints: number;
  readonly bodyScaleBonusBasisPoints: number;
  readonly arcanePickupHealingBasisPoints: number;
  readonly arcaneExtraDropChance: number;
  readonly arcaneFreezeVulnerability: number;
  readonly arcaneImmunityReflection: number;
  /**
   * Stops at 10000 although contributions add up: two of 6000 give 10000 here but 12000 in
   * victoryHealingBasisPoints.
   */
  readonly arcaneNegativeImmunity: number;
  readonly buffDurationReductions: readonly BuffDurationReduction[];
  /**
   * Copies, ordered by source key as text. The caller's order therefore doesn't change the build,
   * and the freeze doesn't reach the caller's objects.
   */
  readonly sources: readonly BuildSource[];
  /**
   * The attribute modifiers are already applied here, whereas skills and summonAttributes keep
   * theirs until a skill config or a clone is built.
   */
  readonly attributes: CombatAttributeRecord;
  /** Skill id → parameter key → modifiers. */
  readonly skills: ById<Readonly<Record<string, readonly BuildModifier[] | undefined>>>;
  readonly skillLevels: ById<number>;
  readonly skillMechanics: ById<readonly SkillMechanic[]>;
  /**
   * The conversion with the most basis points; of equals, the first in build order.
   */
  readonly basicConversion?: BasicConversion;
  readonly attackProfile?: AttackProfile;
  readonly summonAttributes: ById<readonly SummonAttributeModifier[]>;
  readonly initialCooldownReductionBasisPoints: number;
  readonly arcanePool: readonly { readonly skillId: number; readonly count: number }[];
  readonly arcaneStart: ById<number>;
  readonly arcaneBonus: ById<number>;
  readonly arcaneDamageAttributes: ById<number>;
  readonly arcanePickupAttributes: ById<number>;
  readonly arcaneStartingDrops: readonly { readonly skillId: number; readonly weakening: ArcaneWeakening }[];
  readonly arcanePierce: ById<number>;
  readonly arcaneHealDispels: readonly { readonly chance: number; readonly count: number }[];
  readonly arcaneAttackCasts: readonly {
    readonly skillId: number;
    readonly level: number;
    readonly chance: number;
  }[];
  readonly arcaneHealthCasts: readonly {
    readonly skillId: number;
    readonly level: number;
    readonly threshold: number;
  }[];
  readonly damageImmunities: readonly BattleDamage[];
  readonly statusImmunities: readonly BattleStatus[];
  readonly displacementImmunities: readonly DisplacementImmunity[];
  readonly triggers: readonly BoundTrigger[];
  readonly conditions: readonly BoundCondition[];
}

/** An actor's build and the state of its trigger rules. */
export class BattleBuildComponent {
  static readonly slot = componentSlot('tavik.combat.build');

  /** Each event's rules in build order. */
  readonly rules: ReadonlyMap<BattleTrigger, readonly BoundTrigger[]>;
  /** Trigger key → first tick at which the trigger may fire again. */
  readonly cooldownUntil = new Map<string, number>();
  /** 0 for actors that the stage placed, one more with every summon by a rule. */
  summonGeneration = 0;

  /**
   * Groups the triggers once, so that handling an event needs no scan of the whole build. An event
   * without rules gets no entry, so a lookup for it yields undefined and not an empty list.
   */
  constructor(readonly compiled: BattleBuild) {
    const rules = new Map<BattleTrigger, BoundTrigger[]>();
    for (const bound of compiled.triggers) append(rules, bound.rule.event, bound);
    this.rules = rules;
  }
}

/** The part of an actor's shield that one trigger rule granted. */
export interface ShieldInstance {
  readonly sourceKey: string;
  remaining: number;
  readonly expiresAt: number;
}

export class BattleShieldsComponent {
  static readonly slot = componentSlot('tavik.combat.shields');

  /**
   * The array reference is fixed, its contents are not. Shields are kept one by one instead of as
   * a total, because they differ in remaining amount and expiry.
   */
  readonly instances: ShieldInstance[] = [];
}
