/*
 * Builds the operations that enhancement and passive skills contribute to a cast.
 * createEnhancementParts picks a maker by skill type, and the maker combines constant arguments
 * with the skill's channel, buff bindings or modifier settings. Arguments mostly name parameters,
 * formulas and policies as text, so nothing is calculated here. Makers throw a configuration error
 * when a skill does not fit its root, channel or buffs. Tables and bindings are shared, so nested
 * data taken from them is copied into each result.
 */
import type { BuffSkillBinding } from '../buffs/buffRegistry';
import type { ConfigArgs, SkillOperationConfig } from './combatConfig';
import { copyData } from './configData';
import { configError } from './configIssues';
import {
  getAdditionalAttackDefinition,
  getSkillModifierDefinition,
  SkillModifierOperation,
} from './skillModifiers';
import { type CheckedSkill, operation, type SkillParts } from './skillParts';
import { SkillType } from './skillTypes';

/** Which hits of each root a conversion turns. */
const ROOT_DAMAGE_SLOTS: Readonly<Partial<Record<SkillType, string>>> = {
  [SkillType.MeleeSingle]: 'primary',
  [SkillType.LeapToTarget]: 'primary',
  [SkillType.ChargeToTarget]: 'primary',
  [SkillType.ParabolicProjectile]: 'primary',
  [SkillType.FallingHammer]: 'impact',
  [SkillType.StationaryMultiHit]: 'each-hit',
  [SkillType.MovingRectangleProjectile]: 'all-waves',
  [SkillType.SummonClone]: 'summon-basic-attack',
};

/**
 * Translates the numeric operation into the word written to the operation's arguments.
 */
const MODIFIER_OPERATION_NAMES: Readonly<Record<SkillModifierOperation, string>> = {
  [SkillModifierOperation.Add]: 'add',
  [SkillModifierOperation.AddRatio]: 'add-ratio',
  [SkillModifierOperation.Replace]: 'replace',
  [SkillModifierOperation.Enable]: 'enable',
};

/**
 * The target status that each channel's conditional bonus looks for. A channel without an entry
 * cannot have such a bonus.
 */
const BONUS_STATUS: Readonly<Partial<Record<string, string>>> = { fire: 'burning', poison: 'poisoned' };

/**
 * Only the buff id is filled in. The two parts in angle brackets stay in the text as placeholders,
 * so the name differs by source entity and source node once they are replaced.
 */
const buffRuntimeName = (buffId: number) => `buff:${buffId}:<sourceEntityId>:<sourceNodeId>`;

/**
 * A maker expects a skill that has already been checked: the channel is present if the type needs
 * one, and the context holds the settings of that type.
 */
type PartsMaker = (skill: CheckedSkill) => SkillParts;

/** What each enhancement and passive type contributes. */
const MAKERS: Readonly<Partial<Record<SkillType, PartsMaker>>> = {
  // Physical is refused because the operation converts physical damage into another channel and
  // discards what is left of it.
  [SkillType.DamageConversion]: ({ id, rootSkillType, channel }) => {
    if (channel === 'physical') throw configError(`技能 ${id} 通道转换必须使用火焰、冰霜、闪电或毒素类型`);
    return {
      operations: [
        operation('before-damage', 'convert-damage', {
          slot: ROOT_DAMAGE_SLOTS[rootSkillType]!,
          damageType: channel!,
          conversionParameter: 'conversionBasisPoints',
          discardPhysicalRemainder: true,
        }),
      ],
    };
  },

  // Targets and operations are parallel lists: the operation at an index belongs to the target at
  // the same index. Each pair becomes one operation, in the same order.
  [SkillType.ModifySkill]: ({ id, rootSkillType, context }) => ({
    operations: context.modifierTargets.map((target, index) => {
      const definition = getSkillModifierDefinition(target, context.modifierOperations[index]!);
      // The definition lookup has only matched target and operation. This check stops, for
      // example, a hit count replacement in a tree whose root is a leap.
      if (!definition.rootSkillTypes.includes(rootSkillType))
        throw configError(
          `技能 ${id} 的修改目标 ${target}（${definition.name}）需要根技能类型 ${definition.rootSkillTypes.join('/')} 提供相应能力，当前为 ${rootSkillType}`,
        );
      const { effect, parameter } = definition;
      // Switched-on effects have no parameter and so get neither of the extra keys. A hit count
      // modification gets operation 'replace' and parameter 'replacementHitCount' beside its
      // field.
      return operation(effect.stage, effect.type, {
        ...copyData(effect.args),
        ...(parameter && {
          operation: MODIFIER_OPERATION_NAMES[definition.operation],
          parameter: parameter.key,
        }),
      });
    }),
  }),

  // The form must exist and must fit the root; form 0 already fails in the lookup. The node's own
  // channel then becomes the damage type, which the definition leaves open.
  [SkillType.AdditionalAttack]: ({ id, rootSkillType, channel, context }) => {
    const form = context.additionalAttackType;
    const definition = getAdditionalAttackDefinition(form);
    if (definition.rootSkillType !== rootSkillType)
      throw configError(
        `技能 ${id} 的追加攻击形式 ${form}（${definition.name}）需要根技能类型 ${definition.rootSkillType} 提供相应能力，当前为 ${rootSkillType}`,
      );
    // Only the landing area defines constant parameters. For the other forms the key is omitted
    // instead of being set to undefined.
    const { effect, constantParameters } = definition;
    return {
      ...(constantParameters && { constantParameters: copyData(constantParameters) }),
      operations: [operation(effect.stage, effect.type, { ...copyData(effect.args), damageType: channel! })],
    };
  },

  // The formulas pull a target towards the center but never closer than 100. From distance 350
  // with a pull limit of 200, the move is min(250, 200) = 200 and the target ends at 150; with a
  // limit of 300 it moves 250 and ends at 100. Skipping targets nearer than 100 keeps the move
  // from becoming negative.
  [SkillType.PullTargets]: () => ({
    operations: [
      operation('build-cast', 'pull', {
        trigger: 'before-attack-once-per-cast',
        targetEnumeration: 'nearby-ground-hostiles',
        hasCollisionRadius: true,
        selectionRangeParameter: 'castRange',
        height: 200,
        skipWhenCenterDistanceLessThan: 100,
        skipWhenTargetHasTag: 'webbed',
        baseDistanceParameter: 'basePullDistance',
        distanceMultiplierParameter: 'pullDistanceMultiplierBasisPoints',
        minimumFinalCenterDistance: 100,
        movementDurationMs: 200,
        actualMoveFormula: 'min(originalDistance-100,pullLimit)',
        finalDistanceFormula: 'max(100,originalDistance-pullLimit)',
      }),
    ],
  }),

  [SkillType.HealOnKill]: () => ({
    operations: [
      operation('after-kill', 'heal-on-kill', {
        source: 'impact-kill-count',
        maxHealthRatioParameter: 'healthRestoreBasisPointsPerKill',
      }),
    ],
  }),

  // The bonus applies to the basic attacks of the summoned clones, and the channel decides both
  // its damage type and the status the target must have: fire needs 'burning' and poison needs
  // 'poisoned'.
  [SkillType.ConditionalDamageBonus]: ({ id, channel }) => {
    const requiredTargetBuffTag = BONUS_STATUS[channel!];
    if (!requiredTargetBuffTag) throw configError(`技能 ${id} 条件增伤当前仅支持火焰或毒素通道`);
    return {
      operations: [
        operation('before-damage', 'conditional-damage-bonus', {
          slot: 'summon-basic-attack',
          requiredTargetBuffTag,
          damageType: channel!,
          operation: 'add-skill-multiplier',
          parameter: 'conditionalBonusBasisPoints',
        }),
      ],
    };
  },

  // One operation for each bound buff, in binding order. No bindings give an empty list.
  [SkillType.ApplyBuffOnHit]: ({ bindings }) => ({ operations: bindings.map(applyBuffOperation) }),

  // The buff lasts as long as the summoned entity, so no duration parameter is passed. A single
  // binding of another behavior rejects the whole skill.
  [SkillType.SummonNegativeBuffImmunity]: ({ id, bindings }) => ({
    operations: bindings.map((binding) => {
      if (binding.behavior !== 'negative-buff-immunity')
        throw configError(`技能 ${id} 的 Buff ${binding.id} 必须是负面效果免疫`);
      return operation('build-cast', 'apply-summon-buff', {
        buffId: binding.id,
        target: 'summoned-entities',
        sourceNodeId: id,
        trigger: 'on-summon-created',
        sourceEntityRole: 'summoner',
        runtimeNamePattern: buffRuntimeName(binding.id),
        lifetime: 'summon-lifetime',
        conflictPolicy: 'replace-same-source',
        removeOnTargetDestruction: true,
      });
    }),
  }),

  // The buff is held by having the skill at a positive level, not by casting it. The executor
  // lists the moments at which the buff has to be brought in line again, including a skill reset.
  [SkillType.PermanentSelfBuff]: ({ id, bindings }) => ({
    executor: {
      key: 'passive-buff',
      args: {
        activation: 'skill-level-positive',
        requiresCast: false,
        reconcileOn: ['battle-enter', 'skill-level-change', 'skill-reset'],
      },
    },
    operations: bindings.map((binding) => maintainBuffOperation(id, binding)),
  }),

  // Gives an executor but no operations, so this skill adds nothing to any stage of a cast.
  [SkillType.ServerAttributePassive]: () => ({
    executor: { key: 'server-attribute-passive', args: {} },
    operations: [],
  }),
};

/**
 * The skill type must have a maker. The active types have none, since their parts come from
 * createActiveParts, and passing one here throws a TypeError.
 */
export const createEnhancementParts: PartsMaker = (skill) => MAKERS[skill.skillType]!(skill);

/**
 * Runs after damage because a periodic buff derives its strength from the damage of the hit.
 */
function applyBuffOperation(binding: BuffSkillBinding): SkillOperationConfig {
  return operation('after-damage', 'apply-buff', {
    buffId: binding.id,
    target: 'hit-target',
    ...applyBuffArgs(binding),
  });
}

/**
 * The binding's behavior decides which arguments exist. Whatever a binding does not fix itself is
 * either named as a parameter or marked 'application-context', to be supplied when the buff is
 * applied.
 */
function applyBuffArgs(binding: BuffSkillBinding): ConfigArgs {
  const durationParameter = 'durationMs';
  switch (binding.behavior) {
    // The raw damage is a share of the hit's final damage, taken before shields absorb part of it
    // and rounded down. A final damage of 333 at 2500 basis points gives 83.25, so 83. The first
    // tick comes a full second after the buff is applied, not at once.
    case 'periodic-damage':
      return {
        requiresOutcome: 'applied',
        sourceDamageField: 'finalDamage',
        sourceDamageTiming: 'before-shield-distribution',
        rawDamageRatioParameter: 'dotRatioBasisPoints',
        rawDamageRounding: 'floor',
        damageType: binding.damageType,
        damageEntry: 'pre-channel',
        durationParameter,
        tickIntervalMs: 1000,
        firstTickDelayMs: 1000,
        runtimeNamePolicy: 'source-sequence',
        runtimeNamePrefix: binding.runtimeNamePrefix,
      };
    // The blocked actions are copied into a new array so that the operation does not share the
    // binding's list.
    case 'action-restriction':
      return {
        durationParameter,
        runtimeName: binding.runtimeName,
        blockedActionMask: [...binding.blockedActions],
        conflictPolicySource: 'application-context',
      };
    case 'incoming-damage-modifier':
      return {
        durationParameter,
        bonusParameter: 'damageTakenBonusBasisPoints',
        runtimeName: binding.runtimeName,
        damageTypeMaskSource: 'application-context',
        sourceTagMaskSource: 'application-context',
        modifierStageSource: 'application-context',
        conflictPolicySource: 'application-context',
      };
    case 'healing-prohibition':
      return { durationParameter, runtimeName: binding.runtimeName };
    // The attribute modifiers say what is slowed, while the size of the reduction comes from the
    // level parameter 'slowBasisPoints'.
    case 'attribute-rate-modifier':
      return {
        durationParameter,
        reductionParameter: 'slowBasisPoints',
        attributeModifiers: copyData(binding.attributeModifiers) as unknown as ConfigArgs[],
        runtimeName: binding.runtimeName,
        combineOperationSource: 'application-context',
        conflictPolicySource: 'application-context',
      };
    // Summon immunity and the passive behaviors end here, because they are kept up by other
    // operations and not applied by a hit.
    default:
      throw configError(`Buff ${binding.id} 不能由命中附加`);
  }
}

/**
 * Builds the operation that keeps a passive buff on its owner. The buff lives as long as the
 * source skill is active, so it has no duration and is instead updated on level changes and
 * removed on deactivation.
 */
function maintainBuffOperation(skillId: number, binding: BuffSkillBinding): SkillOperationConfig {
  // Shared by both accepted behaviors, which differ only in what the bonus applies to: a list of
  // attributes or one weapon type.
  const common = {
    buffId: binding.id,
    target: 'self',
    sourceNodeId: skillId,
    bonusParameter: 'bonusBasisPoints',
    runtimeNamePattern: buffRuntimeName(binding.id),
    lifetime: 'source-skill-active',
    conflictPolicy: 'replace-same-source',
    removeOnSourceDeactivation: true,
    updateOnLevelChange: true,
    removeOnTargetDestruction: true,
  };
  switch (binding.behavior) {
    case 'passive-attribute-modifier':
      return operation('passive-lifecycle', 'maintain-buff', {
        ...common,
        attributeModifiers: copyData(binding.attributeModifiers) as unknown as ConfigArgs[],
      });
    case 'passive-weapon-damage-modifier':
      return operation('passive-lifecycle', 'maintain-buff', { ...common, weaponType: binding.weaponType });
    // Buffs that a hit applies are refused here, so a behavior is accepted either by this function
    // or by applyBuffArgs, never by both.
    default:
      throw configError(`被动技能 ${skillId} 的 Buff ${binding.id} 必须是常驻属性或武器伤害加成`);
  }
}
