/*
 * Holds the buff ids that the battle can execute and joins them with the rows of the design. Small
 * builders fill one list of definitions, which is indexed by id. createBuffConfig checks the
 * design's settings against the id's definition and merges in what its behaviour prescribes,
 * giving a row. getBuffSkillBinding goes the other way when a buff is applied: it takes a row,
 * confirms that it still fits its id and adds the fixed data, such as blocked actions or weapon
 * type, which rows do not carry.
 */
import { isFilledText, isPositiveInteger } from '../../../base/checks';
import { CombatAttributeId } from '../../sim/attributes';
import {
  BattleAction,
  BattleAttributeMode,
  BattleBuffBehavior,
  type BattleDamage,
  BattleStatus,
  type BattleWeapon,
} from '../../sim/vocabulary';
import { assertBuffTypeMatchesBehavior, BuffType, isBuffBenefitType } from '../config/buffTypes';
import type { BuffAttributeModifier, CombatBuffConfig } from '../config/combatConfig';
import { configError } from '../config/configIssues';
import { resolveMagicAttributeModifiers } from '../config/magicAttributes';
import { BUFF_BEHAVIOR_DEFINITIONS } from './buffBehaviours';

/**
 * The literal type of behavior tells the members of the union apart: a test on it, as in
 * blockedActionsOf, opens the fields that belong to that behaviour.
 */
interface BuffIdentity<B extends BattleBuffBehavior> {
  readonly id: number;
  readonly key: string;
  /**
   * Follow the common tags of the behaviour in the finished row.
   */
  readonly tags: readonly string[];
  readonly behavior: B;
}

type NamedBehavior =
  'attribute-rate-modifier' | 'incoming-damage-modifier' | 'healing-prohibition' | 'damage-immunity';

/** What the code knows of a buff id: its behaviour and the fixed data which that behaviour needs. */
export type BuffIdDefinition =
  | (BuffIdentity<'periodic-damage'> & {
      readonly damageType: BattleDamage;
      /**
       * Only the beginning of a name, unlike the complete runtimeName of controls and named buffs.
       */
      readonly runtimeNamePrefix: string;
    })
  | (BuffIdentity<'action-restriction'> & {
      readonly runtimeName: string;
      readonly blockedActions: readonly BattleAction[];
    })
  | (BuffIdentity<NamedBehavior> & { readonly runtimeName: string })
  | (BuffIdentity<'passive-weapon-damage-modifier'> & { readonly weaponType: BattleWeapon })
  | BuffIdentity<'passive-attribute-modifier' | 'negative-buff-immunity'>;

/** A buff id's definition with what its row in the configuration adds. */
export type BuffSkillBinding = BuffIdDefinition & {
  /**
   * Copied from the row, so a change to the binding leaves the row's list as it was.
   */
  readonly magicAttributeIds: readonly number[];
  readonly attributeModifiers: readonly BuffAttributeModifier[];
};

/** The design side of a buff. */
export interface BuffRowSettings {
  /**
   * Must suit the behaviour registered for the id; a mismatch is refused, the type does not choose
   * the behaviour.
   */
  readonly buffType: number;
  /**
   * When absent, the row has no such key at all, rather than one holding undefined.
   */
  readonly benefitType?: number;
  /**
   * Filled for the attribute-modifying type and empty for the others; createBuffConfig refuses any
   * other pairing.
   */
  readonly magicAttributeIds: readonly number[];
  readonly buffIcon?: string | null;
  readonly buffEffect?: string | null;
}

const dot = (id: number, key: string, tag: BattleStatus, damageType: BattleDamage): BuffIdDefinition => ({
  id,
  key,
  tags: [tag],
  behavior: BattleBuffBehavior.Dot,
  damageType,
  runtimeNamePrefix: key,
});

const control = (
  id: number,
  key: string,
  tags: readonly BattleStatus[],
  blockedActions: readonly BattleAction[],
): BuffIdDefinition => ({
  id,
  key,
  tags,
  behavior: BattleBuffBehavior.Control,
  runtimeName: key,
  blockedActions,
});

const named = (id: number, key: string, tag: BattleStatus, behavior: NamedBehavior): BuffIdDefinition => ({
  id,
  key,
  tags: [tag],
  behavior,
  runtimeName: key,
});

const attributeBonus = (id: number, key: string): BuffIdDefinition => ({
  id,
  key,
  tags: ['attribute-bonus'],
  behavior: BattleBuffBehavior.Attribute,
});

/**
 * The key follows from the weapon: 'sword' gives 'sword-damage-bonus'.
 */
const weaponBonus = (id: number, weaponType: BattleWeapon): BuffIdDefinition => ({
  id,
  key: `${weaponType}-damage-bonus`,
  tags: ['weapon-damage-bonus'],
  behavior: BattleBuffBehavior.Weapon,
  weaponType,
});

/**
 * One array serves several controls, and bindings pass it on without copying, so it must not be
 * changed in place.
 */
const EVERY_ACTION = [BattleAction.Movement, BattleAction.Attack, BattleAction.Skill];

/**
 * Ids must be unique: Object.fromEntries keeps the last of two equal ones without complaint. A new
 * buff needs its line here before createBuffConfig accepts its id.
 */
const DEFINITIONS: readonly BuffIdDefinition[] = [
  dot(1101, 'bleeding', BattleStatus.Bleeding, 'physical'),
  dot(1102, 'burning', BattleStatus.Burning, 'fire'),
  dot(1103, 'poisoning', BattleStatus.Poisoned, 'poison'),
  control(1201, 'stun', [BattleStatus.Stunned], EVERY_ACTION),
  control(1202, 'freeze', [BattleStatus.Frozen], EVERY_ACTION),
  control(1203, 'paralyze', [BattleStatus.Paralyzed], EVERY_ACTION),
  control(1204, 'silence', [BattleStatus.Silenced], [BattleAction.Skill]),
  control(
    1205,
    'attack-silence',
    [BattleStatus.Silenced, BattleStatus.AttackLocked],
    [BattleAction.Attack, BattleAction.Skill],
  ),
  named(1301, 'attack-movement-slow', BattleStatus.Slow, BattleBuffBehavior.Slow),
  named(1401, 'vulnerability', BattleStatus.Vulnerable, BattleBuffBehavior.Vulnerability),
  named(1501, 'healing-prohibition', BattleStatus.HealingDisabled, BattleBuffBehavior.HealingProhibition),
  attributeBonus(2101, 'maximum-health-bonus'),
  attributeBonus(2102, 'defense-bonus'),
  attributeBonus(2103, 'movement-speed-bonus'),
  attributeBonus(2104, 'attack-speed-bonus'),
  attributeBonus(2105, 'critical-chance-bonus'),
  attributeBonus(2106, 'critical-damage-bonus'),
  attributeBonus(2107, 'block-chance-bonus'),
  attributeBonus(2108, 'life-steal-bonus'),
  attributeBonus(2201, 'fire-resistance-bonus'),
  attributeBonus(2202, 'frost-resistance-bonus'),
  attributeBonus(2203, 'lightning-resistance-bonus'),
  attributeBonus(2204, 'poison-resistance-bonus'),
  weaponBonus(2301, 'sword'),
  weaponBonus(2302, 'axe'),
  weaponBonus(2303, 'hammer'),
  {
    id: 2401,
    key: 'negative-effect-immunity',
    tags: ['negative-effect-immunity'],
    behavior: BattleBuffBehavior.NegativeImmunity,
  },
  named(2501, 'damage-immunity', BattleStatus.Invincible, BattleBuffBehavior.Invincible),
];

/** The buffs that the battle can execute. */
export const BUFF_ID_DEFINITIONS: Readonly<Record<number, BuffIdDefinition | undefined>> = Object.fromEntries(
  DEFINITIONS.map((definition) => [definition.id, definition]),
);

/**
 * Throws instead of returning undefined, so callers can use the result at once. Malformed ids and
 * well-formed but unregistered ones get different messages.
 */
export function getBuffIdDefinition(id: number): BuffIdDefinition {
  if (!isPositiveInteger(id)) throw configError('Buff ID 必须是正安全整数');
  const definition = BUFF_ID_DEFINITIONS[id];
  if (!definition) throw configError(`Buff ${id} 没有代码 ID 注册`);
  return definition;
}

/** Only these two rates can be slowed, and only by a share. */
export const isSlowableModifier = ({ attributeId, modifierMode }: BuffAttributeModifier): boolean =>
  modifierMode === BattleAttributeMode.Percent &&
  (attributeId === CombatAttributeId.AttackSpeed || attributeId === CombatAttributeId.MovementSpeed);

/** The row of a buff: the design decides name, type, attributes and looks, the code all the rest. */
export function createBuffConfig(id: number, name: string, settings: BuffRowSettings): CombatBuffConfig {
  // Throws and never returns, so the checks below need no else branch, and a later step can count
  // on the earlier ones.
  const fail = (message: string): never => {
    throw configError(`Buff ${id} ${message}`);
  };
  const resource = (field: 'buffIcon' | 'buffEffect'): string => {
    // Read as unknown because the declared type is not enforced on configuration at run time.
    // Missing or null becomes an empty string, text is trimmed, and anything else, such as a
    // number, fails.
    const value: unknown = settings[field];
    if (value === undefined || value === null) return '';
    return typeof value === 'string' ? value.trim() : fail(`的 ${field} 必须是资源引用字符串`);
  };

  const definition = getBuffIdDefinition(id);
  if (!isFilledText(name)) fail('名称不能为空');
  // Has to precede the destructuring, which would throw a bare TypeError on null.
  if (!settings) fail('缺少类型与魔法属性配置');
  const { buffType, benefitType, magicAttributeIds } = settings;
  assertBuffTypeMatchesBehavior(buffType, definition.behavior);
  // The return tells the compiler that this path ends; it does not infer that from a plain call,
  // since the const fail has no type annotation of its own.
  if (benefitType !== undefined && !isBuffBenefitType(benefitType))
    return fail('的 benefitType (benefit_type) 必须为 1（减益）或 2（增益）');
  const attributeModifiers = resolveMagicAttributeModifiers(magicAttributeIds);
  // The length comparison binds tighter than "!==", so two booleans are compared: having modifiers
  // and being the attribute type must both hold or both not. The attribute type with an empty list
  // gives false against true and fails.
  if (attributeModifiers.length > 0 !== (buffType === BuffType.MagicAttributeModifier))
    fail('仅属性修改类型必须填写 magicAttributeIds，其余类型必须为 []');
  // collectChanges reads a slow's strength as a share whatever the mode says, so a flat modifier
  // would be misapplied. One unsuitable entry is enough to refuse the buff.
  if (definition.behavior === BattleBuffBehavior.Slow && !attributeModifiers.every(isSlowableModifier))
    fail('的减速只支持魔法属性 11（攻速）和 13（移动速度）');

  // Lists, specs and rules are copied below, so that changing a row does not reach into the shared
  // definition. The copies go one level deep.
  const behavior = BUFF_BEHAVIOR_DEFINITIONS[definition.behavior];
  return {
    id,
    key: definition.key,
    name: name.trim(),
    executorKey: behavior.executorKey,
    behavior: behavior.behavior,
    buffType,
    magicAttributeIds: [...magicAttributeIds],
    attributeModifiers,
    ...(benefitType !== undefined && { benefitType }),
    buffIcon: resource('buffIcon'),
    buffEffect: resource('buffEffect'),
    tags: [...behavior.commonTags, ...definition.tags],
    conflictPolicy: behavior.conflictPolicy,
    parameterContract: behavior.parameterContract.map((spec) => ({ ...spec })),
    behaviorRules: { ...behavior.behaviorRules },
  };
}

/** Joins a buff's row to its definition, for those who apply the buff. */
export function getBuffSkillBinding(row: CombatBuffConfig): BuffSkillBinding {
  // The definition is found by the row's id alone; the row's own behaviour is only compared with
  // it.
  const definition = getBuffIdDefinition(row.id);
  assertBuffTypeMatchesBehavior(row.buffType, definition.behavior);
  // Without this, the fixed data of one behaviour could be joined to a row that runs as another,
  // for instance a stun's blocked actions to a slow.
  if (definition.behavior !== row.behavior) throw configError(`Buff ${row.id} 的行为与 ID 注册不一致`);
  return {
    ...definition,
    magicAttributeIds: [...row.magicAttributeIds],
    attributeModifiers: row.attributeModifiers.map((modifier) => ({ ...modifier })),
  };
}
