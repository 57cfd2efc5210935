import { isRecord } from '../../../base/checks';

/** The rows of the two design tables that make a combat configuration. */
export interface CombatDesignConfig {
  readonly skillRows: readonly unknown[];
  readonly buffRows: readonly unknown[];
}

/** Column of the skill table → field of the assembly. */
export const SKILL_TABLE_FIELDS = Object.freeze({
  delivery_type: 'deliveryType',
  selection_type: 'selectionType',
  id: 'id',
  name: 'name',
  parent_skill_id: 'parentSkillId',
  skill_type: 'skillType',
  damage_type: 'damageType',
  modifier_targets: 'modifierTargets',
  modifier_operations: 'modifierOperations',
  additional_attack_type: 'additionalAttackType',
  buff_ids: 'buffIds',
  max_level: 'maxLevel',
  cooldown_seconds: 'cooldownSeconds',
  base_values: 'baseValues',
  growth_values: 'growthValues',
  cast_range: 'castRange',
  spine_animation: 'spineAnimation',
  skill_icon: 'skillIcon',
  skill_sound: 'skillSound',
  description: 'description',
  note: 'note',
});

export const BUFF_TABLE_FIELDS = Object.freeze({
  id: 'id',
  name: 'name',
  buff_type: 'buffType',
  benefit_type: 'benefitType',
  magic_attribute_ids: 'magicAttributeIds',
  buff_icon: 'buffIcon',
  buff_effect: 'buffEffect',
  description: 'description',
});

/** The fields that projected rows may have. */
export const SKILL_DESIGN_FIELDS: readonly string[] = Object.values(SKILL_TABLE_FIELDS);
export const BUFF_DESIGN_FIELDS: readonly string[] = Object.values(BUFF_TABLE_FIELDS);

/** Keeps of each row the columns that the battle reads, under the names of the assembly. */
export function decodeCombatDesignTables(raw: CombatDesignConfig): CombatDesignConfig {
  return {
    skillRows: projectRows(raw.skillRows, SKILL_TABLE_FIELDS),
    buffRows: projectRows(raw.buffRows, BUFF_TABLE_FIELDS),
  };
}

function projectRows(rows: unknown, fields: Readonly<Record<string, string>>): Record<string, unknown>[] {
  if (!Array.isArray(rows)) throw new Error('战斗表必须是数据行数组');
  return Array.from(rows, (row: unknown) => {
    if (!isRecord(row)) throw new Error('战斗表数据行必须是对象');
    const projected: Record<string, unknown> = {};
    for (const [column, field] of Object.entries(fields)) {
      if (column !== field && Object.hasOwn(row, field))
        throw new Error(`战斗表字段 ${field} 必须使用 ${column}，请重新导出技能表和Buff表`);
      if (Object.hasOwn(row, column)) projected[field] = row[column];
    }
    return projected;
  });
}
