/*
 * Turns skill rows into the frozen nodes of the skill tree. The battle's config selection resolves
 * the learnable rows first and supplies their parameters, then treeNode checks each row's
 * placement and fills in defaults. A row that fails a check throws, so a partial tree is never
 * returned.
 */
import { isNonNegativeInteger } from '../../../base/checks';
import { BattleCombatConfigSelection } from '../../../battle/rules/config/combatConfigSelection';
import { isArcaneSkillType, isPassiveSkillType } from '../../../battle/rules/config/skillTypes';
import { onceForTables } from '../../../core/tableReader';
import { PASSIVE_SKILL_RESET_STAGE, type SkillParameter, type SkillTreeNode } from './skillContracts';

/** What the tree reads of a row of base_skill; the battle's own rules check the rest. */
export interface SkillRow {
  readonly id: number;
  readonly name: string;
  readonly description?: string;
  readonly skill_icon?: string;
  readonly skill_type: number;
  readonly parent_skill_id?: number;
  readonly stage?: number;
  readonly exclusive_group_id?: number;
  /**
   * Becomes `unlockLevel`, which skillRequirements compares with the player's level; it is not a
   * price in points.
   */
  readonly unlock_points: number;
  readonly max_level: number;
  readonly cooldown_seconds: number;
  readonly base_values: readonly number[];
}

/**
 * The order of the two reads must match the parameters of buildSkillTree, because the results are
 * spread into it.
 */
export const loadSkillTree = onceForTables(async (tables) =>
  buildSkillTree(...(await Promise.all([tables.read<SkillRow>('base_skill'), tables.read('base_buff')]))),
);

/** All skills that can be learned, in the order of the rows. Arcanes come with equipment. */
export function buildSkillTree(
  rows: readonly SkillRow[],
  buffRows: readonly object[],
): readonly SkillTreeNode[] {
  const learnable = rows.filter(({ skill_type }) => !isArcaneSkillType(skill_type));
  const { skills } = new BattleCombatConfigSelection({ skillRows: rows, buffRows }).require({
    skillIds: learnable.map(({ id }) => id),
  });
  return Object.freeze(
    learnable.map((row) => {
      // The filter below goes by position, so it relies on the row's own values standing first.
      // With two `base_values`, indexes 0 and 1 stay, and a later `castRange` stays only when
      // above 0.
      const all = skills[row.id]!.parameters;
      // After the values that the row gives come constants, which say nothing to a player.
      const told = all.filter(
        ({ key, base }, index) => index < row.base_values.length || (key === 'castRange' && base > 0),
      );
      return treeNode(
        row,
        told.map(({ key, base, perLevel, unit }) => ({ key, base, growth: perLevel, unit })),
      );
    }),
  );
}

function treeNode(row: SkillRow, parameters: readonly SkillParameter[]): SkillTreeNode {
  const { id, stage = 0, exclusive_group_id: exclusiveGroup = 0, parent_skill_id: parentId = 0 } = row;
  // A passive skill with a parent counts as an upgrade: it keeps its own stage and is reset with
  // that stage, not with the passives.
  const passive = isPassiveSkillType(row.skill_type) && parentId === 0;
  // A passive may name a stage of its own, such as 3, but the node still gets the passive reset
  // stage. Other skills need 0 or more, and a row without a stage gets 0.
  const placed = passive ? stage >= PASSIVE_SKILL_RESET_STAGE : stage >= 0;
  if (!Number.isSafeInteger(stage) || !placed) throw new Error(`Invalid stage of skill ${id}`);
  if (!isNonNegativeInteger(exclusiveGroup)) throw new Error(`Invalid exclusive group of skill ${id}`);
  if (!isNonNegativeInteger(row.unlock_points)) throw new Error(`Invalid unlock level of skill ${id}`);
  return Object.freeze({
    id,
    name: row.name,
    description: row.description ?? '',
    icon: row.skill_icon ?? '',
    kind: passive ? 'passive' : parentId ? 'upgrade' : 'active',
    stage: passive ? PASSIVE_SKILL_RESET_STAGE : stage,
    exclusiveGroup,
    parentId,
    unlockLevel: row.unlock_points,
    maxLevel: row.max_level,
    cooldown: row.cooldown_seconds,
    parameters,
  });
}
