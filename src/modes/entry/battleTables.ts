import { numberToLong } from '../../base/longValue';
import type { TableReaderService } from '../../core/tableReader';
import { type Goods, goodsOf } from '../../core/tableRows';
import type { t_reward } from '../../net/schema/common';
import {
  type EquipmentAppearanceResolver,
  loadEquipmentAppearanceResolver,
} from '../../shell/items/appearanceResolver';
import type { CombatTableRows } from '../admission/combatPreparation';
import type { EquipmentTableRows } from '../admission/equipmentBattleTables';

export type Tables = Pick<TableReaderService, 'read'>;

/** What a table's list gives, as the server would grant it. */
export const rewardsOf = (list: readonly Goods[]): t_reward[] =>
  goodsOf(list).map(({ id, num }) => ({ base_id: id, num: numberToLong(num) }));

/** What a battle needs beside its admission and its monsters. */
export interface HeroTables {
  readonly combat: CombatTableRows;
  readonly equipment: EquipmentTableRows;
  readonly looks: EquipmentAppearanceResolver;
}

/** A table of skills or equipment that cannot be read counts as empty: the battle goes on without it. */
export async function readHeroTables(tables: Tables): Promise<HeroTables> {
  const read = async <R extends object>(name: string): Promise<R[]> => {
    try {
      return await tables.read<R>(name);
    } catch (error) {
      console.warn('[MainStageCombat] unavailable table', name, error);
      return [];
    }
  };
  const [skillRows, buffRows, affixes, attributes, weapons, looks] = await Promise.all([
    read('base_skill'),
    read('base_buff'),
    read<EquipmentTableRows['affixes'][number]>('base_equip_affix'),
    read<EquipmentTableRows['attributes'][number]>('base_attr'),
    read<EquipmentTableRows['weapons'][number]>('base_equip_2'),
    loadEquipmentAppearanceResolver(tables),
  ]);
  return { combat: { skillRows, buffRows }, equipment: { affixes, attributes, weapons }, looks };
}
