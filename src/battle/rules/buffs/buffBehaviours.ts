/*
 * Describes, as plain data, what the buffs of each behaviour share: tags, conflict policy, the
 * parameters an application must bring, and rules. Small builders make the parameter specs, shared
 * lists group the specs that recur, and define assembles them into one table keyed by behaviour.
 * createBuffConfig looks a definition up there and copies it into the buff's row, and
 * validateBuffInstance later holds an application against the contract in that row. Changing a
 * spec here therefore changes which applications pass for the rows built from it.
 */
import { BattleBuffBehavior } from '../../sim/vocabulary';
import type {
  BuffBehaviorRules,
  BuffConflictPolicy,
  BuffParameterProvider,
  BuffParameterSpec,
} from '../config/combatConfig';

/** What all buffs of one behaviour have in common. */
export interface BuffBehaviorDefinition {
  /**
   * Equal to the behaviour, as define fills both from one argument.
   */
  readonly executorKey: string;
  readonly behavior: BattleBuffBehavior;
  /** Stand ahead of a buff's own tags. */
  readonly commonTags: readonly string[];
  /**
   * With 'application-supplied' the contract also lists conflictPolicy as a parameter; with the
   * other values the policy is fixed here and the contract leaves it out.
   */
  readonly conflictPolicy: BuffConflictPolicy;
  /** What an application of the buff supplies. */
  readonly parameterContract: readonly BuffParameterSpec[];
  /**
   * Copied into the row as data. validateBuffInstance does not consult them, so a rule that it
   * also enforces, such as the runtime name, has to be changed in both places.
   */
  readonly behaviorRules: BuffBehaviorRules;
}

/**
 * Fixes the provider first, so that the builders below name only key and type. A parameter is
 * required unless the third argument is false; an optional one may be left out but is still
 * checked when present.
 */
const suppliedBy =
  (providedBy: BuffParameterProvider) =>
  (key: string, type: string, required = true): BuffParameterSpec => ({ key, type, providedBy, required });

/** The battle world knows it. */
const world = suppliedBy('runtime-context');
/** The skill or effect that applies the buff works it out. */
const skill = suppliedBy('skill-evaluator');
/** The system that applies the buff decides it. */
const application = suppliedBy('application-context');

/**
 * These spec objects are shared by the definitions that spread them. createBuffConfig copies each
 * spec, so a row can be altered without touching the others.
 */
const PAIR = [world('sourceEntityId', 'entity-id'), world('targetEntityId', 'entity-id')];
/**
 * For buffs that run out: the duration is required and a whole number of ticks, so zero does not
 * pass.
 */
const TIMED = [skill('runtimeName', 'string'), skill('durationTicks', 'positive-safe-integer')];
/**
 * For buffs tied to the entity and node that grant them. Those two ids also go into the runtime
 * name, which is why sourceNodeId is required here and absent from PAIR.
 */
const OWNED = [...PAIR, world('sourceNodeId', 'skill-id'), skill('runtimeName', 'string')];
/**
 * Each is optional by itself, yet validateBuffInstance demands exactly one of the two. The
 * contract cannot express that, so the check lives there.
 */
const OPTIONAL_LIFETIME = [
  application('durationTicks', 'positive-safe-integer', false),
  skill('lifetime', 'source-skill-active-lifetime', false),
];
/**
 * Add it to a contract whose policy is 'application-supplied' and to no other: where it is not
 * declared, passing it is reported as an unexpected parameter.
 */
const CONFLICT_POLICY = application('conflictPolicy', 'conflict-policy');

/**
 * The pattern is text with placeholders; validateBuffInstance builds the real name on its own.
 * Buff 2401 from entity 7 and node 30 must be called buff:2401:7:30.
 */
const OWNED_RULES: BuffBehaviorRules = {
  countdown: false,
  runtimeNamePattern: 'buff:<buffId>:<sourceEntityId>:<sourceNodeId>',
  sameSourcePolicy: 'replace',
  differentSourcePolicy: 'coexist',
};
/**
 * The spread has to come first, since countdown then overrides the false of OWNED_RULES: such a
 * bonus counts down when a duration was given.
 */
const SKILL_OWNED_RULES: BuffBehaviorRules = {
  ...OWNED_RULES,
  countdown: 'when-duration-provided',
  lifetime: 'application-supplied',
  removeOnSourceDeactivation: 'when-source-skill-active',
  updateOnLevelChange: 'when-source-skill-active',
};

/**
 * Takes the behaviour once and uses it as executor key too, so the two cannot drift apart.
 */
const define = (
  behavior: BattleBuffBehavior,
  commonTags: readonly string[],
  conflictPolicy: BuffConflictPolicy,
  parameterContract: readonly BuffParameterSpec[],
  behaviorRules: BuffBehaviorRules,
): BuffBehaviorDefinition => ({
  executorKey: behavior,
  behavior,
  commonTags,
  conflictPolicy,
  parameterContract,
  behaviorRules,
});

const Behavior = BattleBuffBehavior;

/**
 * The Record type makes the compiler demand an entry for each behaviour, but not that the key
 * equals the first argument of define. They must agree: createBuffConfig looks up by key and
 * writes the inner behaviour into the row, and getBuffSkillBinding throws when that differs from
 * the id's definition. The tag 'negative' is also the rejectedBuffTag of the immunity entry, so
 * renaming it means changing both.
 */
export const BUFF_BEHAVIOR_DEFINITIONS: Readonly<Record<BattleBuffBehavior, BuffBehaviorDefinition>> = {
  [Behavior.HealingProhibition]: define(
    Behavior.HealingProhibition,
    ['negative'],
    'application-supplied',
    [...PAIR, ...TIMED, CONFLICT_POLICY],
    { blocksHealing: true, blocksLifeSteal: true, blocksRegeneration: true },
  ),
  [Behavior.Invincible]: define(
    Behavior.Invincible,
    ['positive'],
    'application-supplied',
    [...PAIR, ...TIMED, CONFLICT_POLICY],
    { blocksAllDamage: true },
  ),
  [Behavior.Dot]: define(
    Behavior.Dot,
    ['negative', 'damage-over-time'],
    'ignore-same-runtime-name',
    [
      ...PAIR,
      world('sourceSkillId', 'skill-id'),
      world('sourceNodeId', 'skill-id'),
      world('sourceSnapshot', 'damage-source-snapshot'),
      skill('runtimeName', 'string'),
      skill('rawDamagePerTick', 'non-negative-safe-integer'),
      skill('damageType', 'damage-type'),
      skill('durationTicks', 'positive-safe-integer'),
      skill('tickIntervalTicks', 'positive-safe-integer'),
      skill('firstTickDelayTicks', 'positive-safe-integer'),
    ],
    {
      damageEntry: 'pre-channel',
      canCritical: false,
      canBlock: false,
      triggersLifeSteal: false,
      triggersOnHitEffects: false,
      triggersReflection: true,
      usesSourceSnapshot: true,
      readsTargetStateAtTick: true,
      tickBeforeExpire: true,
    },
  ),
  [Behavior.Control]: define(
    Behavior.Control,
    ['negative', 'control'],
    'application-supplied',
    [
      ...PAIR,
      ...TIMED,
      skill('blockedActionMask', 'action-mask'),
      CONFLICT_POLICY,
      application('controlStrength', 'non-negative-safe-integer', false),
    ],
    { restrictionSource: 'blockedActionMask' },
  ),
  [Behavior.Vulnerability]: define(
    Behavior.Vulnerability,
    ['negative'],
    'application-supplied',
    [
      ...PAIR,
      ...TIMED,
      skill('bonusBasisPoints', 'non-negative-safe-integer'),
      application('damageTypeMask', 'damage-type-mask'),
      application('sourceTagMask', 'source-tag-mask'),
      application('modifierStage', 'damage-stage'),
      CONFLICT_POLICY,
    ],
    { modifierSource: 'bonusBasisPoints' },
  ),
  [Behavior.Slow]: define(
    Behavior.Slow,
    ['negative'],
    'application-supplied',
    [
      ...PAIR,
      ...TIMED,
      skill('attributeModifiers', 'magic-attribute-modifiers'),
      skill('reductionBasisPoints', 'reduction-basis-points'),
      application('combineOperation', 'combine-operation'),
      CONFLICT_POLICY,
    ],
    {
      modifierSource: 'reductionBasisPoints',
      targetSource: 'table-magic-attribute-ids',
      modifierOperation: 'reduce-rate',
      appliesSameStrengthToEachAttribute: true,
    },
  ),
  [Behavior.Attribute]: define(
    Behavior.Attribute,
    ['positive'],
    'replace-same-source',
    [
      ...OWNED,
      ...OPTIONAL_LIFETIME,
      skill('attributeModifiers', 'magic-attribute-modifiers'),
      skill('bonusBasisPoints', 'non-negative-safe-integer'),
    ],
    {
      ...SKILL_OWNED_RULES,
      modifierSource: 'bonusBasisPoints',
      targetSource: 'table-magic-attribute-ids',
      appliesSameStrengthToEachAttribute: true,
      percentBasis: 'base-attribute',
      percentCombine: 'sum-bonuses-before-multiplying-base',
      flatOperation: 'add-basis-points',
      healthAttributeTarget: 'maximum-health',
      maximumHealthBonusHeals: false,
      altersLifeStealEligibility: false,
    },
  ),
  [Behavior.Weapon]: define(
    Behavior.Weapon,
    ['positive', 'conditional'],
    'replace-same-source',
    [
      ...OWNED,
      ...OPTIONAL_LIFETIME,
      skill('weaponType', 'weapon-type'),
      skill('bonusBasisPoints', 'non-negative-safe-integer'),
    ],
    {
      ...SKILL_OWNED_RULES,
      conditionSource: 'damage-source-weapon-type',
      modifierSource: 'bonusBasisPoints',
      modifierOperation: 'add-damage-bonus',
    },
  ),
  [Behavior.NegativeImmunity]: define(
    Behavior.NegativeImmunity,
    ['positive', 'passive', 'immunity'],
    'replace-same-source',
    [...OWNED, skill('lifetime', 'summon-lifetime')],
    {
      ...OWNED_RULES,
      lifetime: 'summon-lifetime',
      target: 'summoned-entity',
      removeOnSummonDestruction: true,
      rejectedBuffTag: 'negative',
      damageImmune: false,
    },
  ),
};
