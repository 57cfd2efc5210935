/*
 * Turns slots, items and attributes into the words shown on the equipment screens, with a numbered
 * text where a name is empty.
 */
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { formatEquipmentPercent } from '../state/affixText';
import type { AttributeEntry, EquipmentDisplayItem, EquipmentSlot } from '../state/equipmentContracts';

/**
 * Holds text keys, not finished texts; callers pass them to text when they need the words.
 */
export const SLOT_NAMES: Readonly<Record<EquipmentSlot, TextKey>> = {
  weapon: 'equip_weapon',
  shield: 'equipment_shield',
  helmet: 'equip_helmet',
  necklace: 'equipment_necklace',
  ring: 'equip_ring',
  clothes: 'equip_clothes',
  shoes: 'equip_shoes',
};

export const itemTitle = ({ name, baseId }: Pick<EquipmentDisplayItem, 'name' | 'baseId'>): string =>
  name || text('equipment_item_name', { id: baseId });

export const attributeName = ({ name, id }: Pick<AttributeEntry, 'name' | 'id'>): string =>
  name || text('equipment_attribute_name', { id });

/**
 * The value is already a string and is shown unchanged unless it is marked as a percentage.
 */
export const attributeValue = ({ value, percent }: Pick<AttributeEntry, 'value' | 'percent'>): string =>
  percent ? formatEquipmentPercent(value) : value;

/** "" for a piece that was never strengthened. */
export const enhancementText = (level: number): string => (level > 0 ? `+${level}` : '');
