/*
 * Translates the attribute numbers of the design tables into battle attributes and expands a list
 * of them into buff modifiers. The registry is built once at load from compact rows, and the way a
 * buff modifies each attribute is derived there. Expansion looks up each id in turn and throws at
 * the first one that is unknown, repeated, without effect in battle, or in conflict with an
 * earlier one.
 */
import { isPositiveInteger } from '../../../base/checks';
import { CombatAttributeId as Id } from '../../sim/attributes';
import { BattleAttributeMode } from '../../sim/vocabulary';
import type { BuffAttributeModifier } from './combatConfig';
import { configError } from './configIssues';

/** An attribute as the design tables and the server number it; some stand for several of the battle's. */
export interface MagicAttributeDefinition {
  readonly id: number;
  readonly name: string;
  readonly valueType: 0 | 1;
  /**
   * Derived from the value type: type 0 gives Percent and type 1 gives Flat. So 7 is changed by
   * percent and 15 by a flat amount, while 201 has type 1 and still counts as Percent.
   */
  readonly buffModifierMode: BattleAttributeMode;
  /** Empty for attributes that take no part in a battle. */
  readonly combatAttributeIds: readonly Id[];
}

/**
 * The registry takes these apart by position, so the order of the entries matters.
 */
type Row = readonly [id: number, name: string, valueType: 0 | 1, combatAttributeIds: readonly Id[]];

/**
 * The numbering has gaps, such as 8, 10 and 22, and looking those up throws. The ids are shared
 * with outside data, so the gaps must not be closed by renumbering. Each id may stand here once,
 * as a later row would silently replace an earlier one.
 */
const ROWS: readonly Row[] = [
  [1, '最小攻击力', 0, [Id.MinimumAttack]],
  [2, '最大攻击力', 0, [Id.MaximumAttack]],
  [3, '火焰攻击', 0, [Id.FireAttack]],
  [4, '冰霜攻击', 0, [Id.FrostAttack]],
  [5, '闪电攻击', 0, [Id.LightningAttack]],
  [6, '毒性攻击', 0, [Id.PoisonAttack]],
  [7, '防御力', 0, [Id.Defense]],
  [9, '生命值', 0, [Id.Health]],
  [11, '攻速', 0, [Id.AttackSpeed]],
  [12, '反伤比例', 1, [Id.ReflectRatio]],
  [13, '移动速度', 0, [Id.MovementSpeed]],
  [14, '攻击距离', 0, [Id.AttackRange]],
  [15, '暴击率', 1, [Id.CriticalChance]],
  [16, '抗暴率', 1, [Id.CriticalAvoidance]],
  [17, '暴击伤害', 1, [Id.CriticalDamage]],
  [18, '暴击伤害抵抗', 1, [Id.CriticalDamageResistance]],
  [19, '格挡率', 1, [Id.BlockChance]],
  [20, '忽视格挡率', 1, [Id.BlockAvoidance]],
  [21, '每秒生命恢复', 0, [Id.HealthRegenPerSecond]],
  [23, '吸血率', 1, [Id.LifeSteal]],
  [24, '抗吸血率', 1, [Id.LifeStealResistance]],
  [25, '物理穿透', 1, [Id.PhysicalPenetration]],
  [26, '物理抗性', 1, [Id.PhysicalResistance]],
  [27, '火焰穿透', 1, [Id.FirePenetration]],
  [28, '火焰抗性', 1, [Id.FireResistance]],
  [29, '冰霜穿透', 1, [Id.FrostPenetration]],
  [30, '冰霜抗性', 1, [Id.FrostResistance]],
  [31, '闪电穿透', 1, [Id.LightningPenetration]],
  [32, '闪电抗性', 1, [Id.LightningResistance]],
  [33, '毒性穿透', 1, [Id.PoisonPenetration]],
  [34, '毒性抗性', 1, [Id.PoisonResistance]],
  [35, '额外经验倍率', 1, []],
  [36, '额外金币倍率', 1, []],
  [37, '额外获得一件装备概率', 1, []],
  [38, '对精英和超级精英伤害增加', 1, [Id.EliteDamageBonus]],
  [39, '对头目和首领伤害增加', 1, [Id.BossDamageBonus]],
  [40, '全元素伤害', 0, [Id.FireAttack, Id.FrostAttack, Id.LightningAttack, Id.PoisonAttack]],
  [
    41,
    '全类型穿透',
    1,
    [
      Id.PhysicalPenetration,
      Id.FirePenetration,
      Id.FrostPenetration,
      Id.LightningPenetration,
      Id.PoisonPenetration,
    ],
  ],
  [
    42,
    '全类型抗性',
    1,
    [
      Id.PhysicalResistance,
      Id.FireResistance,
      Id.FrostResistance,
      Id.LightningResistance,
      Id.PoisonResistance,
    ],
  ],
  [201, '最小与最大攻击力百分比', 1, [Id.MinimumAttack, Id.MaximumAttack]],
  [202, '精英与首领增伤', 1, [Id.EliteDamageBonus, Id.BossDamageBonus]],
];

/** A percentage of the attack although its value type says otherwise. */
const ATTACK_PERCENT = 201;

/**
 * The undefined in the type stands for the gaps; getMagicAttributeDefinition turns them into an
 * error.
 */
export const MAGIC_ATTRIBUTE_DEFINITIONS: Readonly<Record<number, MagicAttributeDefinition | undefined>> =
  Object.fromEntries(
    ROWS.map(([id, name, valueType, combatAttributeIds]) => [
      id,
      {
        id,
        name,
        valueType,
        buffModifierMode:
          valueType === 0 || id === ATTACK_PERCENT ? BattleAttributeMode.Percent : BattleAttributeMode.Flat,
        combatAttributeIds,
      },
    ]),
  );

export function getMagicAttributeDefinition(id: number): MagicAttributeDefinition {
  // The check comes first because this is a plain object: a text such as "constructor" would
  // otherwise find an inherited member.
  const definition = isPositiveInteger(id) ? MAGIC_ATTRIBUTE_DEFINITIONS[id] : undefined;
  if (!definition) throw configError(`魔法属性 ${String(id)} 不在 M.魔法属性.xlsx 注册中`);
  return definition;
}

/** The combat attributes that a list of magic attributes touches, each at most once. */
export function resolveMagicAttributeModifiers(
  magicAttributeIds: readonly number[],
): BuffAttributeModifier[] {
  if (!Array.isArray(magicAttributeIds)) throw configError('magicAttributeIds 必须是整数数组');
  // Two sets for two faults: one catches the same magic attribute listed twice, the other catches
  // different ones that meet in one battle attribute. For [40, 3] the ids differ, but 40 has
  // already touched FireAttack when 3 reaches it, so the list is refused.
  const named = new Set<number>();
  const touched = new Set<number>();
  const modifiers: BuffAttributeModifier[] = [];
  // Counting by index reaches holes too, which then read as undefined and are refused.
  for (let index = 0; index < magicAttributeIds.length; index++) {
    const magicAttributeId = magicAttributeIds[index];
    if (magicAttributeId === undefined) throw configError('magicAttributeIds 不得缺项');
    const definition = getMagicAttributeDefinition(magicAttributeId);
    if (named.has(magicAttributeId))
      throw configError(`magicAttributeIds 重复引用魔法属性 ${magicAttributeId}`);
    // Applies to 35, 36 and 37, which are registered and can be looked up but cannot be used by a
    // buff.
    if (definition.combatAttributeIds.length === 0)
      throw configError(`魔法属性 ${magicAttributeId}（${definition.name}）不是战斗属性`);
    named.add(magicAttributeId);
    for (const attributeId of definition.combatAttributeIds) {
      if (touched.has(attributeId))
        throw configError(`magicAttributeIds 展开后重复修改战斗属性 ${attributeId}`);
      touched.add(attributeId);
      // Modifiers follow the list and, within one id, the order of its row. [202, 7] gives
      // EliteDamageBonus and BossDamageBonus as Flat, then Defense as Percent, each with the magic
      // attribute it came from.
      modifiers.push({ magicAttributeId, attributeId, modifierMode: definition.buffModifierMode });
    }
  }
  return modifiers;
}
