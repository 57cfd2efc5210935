/*
 * Builds the piece detail window, the result window and the attribute lists of the equipment page
 * from a snapshot and the running operation. Each exported function returns a fresh state object
 * and changes nothing. Labels and missing values become display text here, and an action that is
 * listed but impossible stays visible as disabled.
 */
import { text } from '../../core/text/text';
import type { EquipmentDisplayItem, EquipmentSnapshot } from '../state/equipmentContracts';
import type { EquipmentOperation } from '../state/equipmentModel';
import { equipmentDetail } from './detailCard';
import { attributeName, attributeValue, itemTitle } from './names';
import type {
  EquipmentAttributeDetails,
  EquipmentPanelAction,
  EquipmentPanelState,
  NamedValue,
  PanelActionId,
} from './pageState';

/**
 * A message without a value uses the same shape as a name and value pair, so it can stand among
 * such lines.
 */
const line = (name: string): NamedValue => ({ name, value: '' });

/** A command that is under way says so on the card. */
const busyLines = ({ busy, pendingKind }: EquipmentOperation): NamedValue[] =>
  busy && pendingKind !== 'set-lock' ? [line(text('equipment_busy'))] : [];

/** The card of one piece; while composing it only explains. */
export function itemPanel(
  item: EquipmentDisplayItem,
  { equipped }: EquipmentSnapshot,
  operation: EquipmentOperation,
  { allowed, composing }: { readonly allowed: boolean; readonly composing: boolean },
): EquipmentPanelState {
  // The piece worn in the same slot is compared only for an unworn piece outside composing. It is
  // undefined for an empty slot, which leaves out the comparison too.
  const rival = item.slot && !item.worn && !composing ? equipped[item.slot] : undefined;
  const action = (id: PanelActionId, label: string, possible = true): EquipmentPanelAction => ({
    id,
    label,
    enabled: allowed && possible,
  });
  const actions: EquipmentPanelAction[] = [];
  // A worn piece without a slot still shows the button, but disabled.
  if (!composing && item.worn) actions.push(action('take-off', text('equipment_take_off'), !!item.slot));
  if (!composing && !item.worn) {
    // Pieces of quality 1 or lower get no decompose action at all, rather than a disabled one.
    if (item.quality > 1) actions.push(action('decompose', text('equipment_decompose')));
    const occupied = item.slot && equipped[item.slot];
    actions.push(action('wear', text(occupied ? 'equipment_detail_replace' : 'equipment_wear'), !!item.slot));
  }
  return {
    itemId: item.id,
    title: itemTitle(item),
    detail: equipmentDetail(item, rival),
    comparison: rival && equipmentDetail(rival),
    canToggleLock: allowed && !composing,
    lines: busyLines(operation),
    actions,
  };
}

/**
 * There is no itemId or detail, because the result belongs to no single piece.
 */
export function resultPanel(operation: EquipmentOperation): EquipmentPanelState {
  return {
    title: text('equipment_result'),
    canToggleLock: false,
    lines: [...busyLines(operation), line(text('equipment_success'))],
    actions: [],
  };
}

const ELEMENTS: readonly number[] = [3, 4, 5, 6];

/** What the hero has lost comes as 0 and says nothing; of the elements that is worth knowing. */
export function attributeDetails({ attributes }: EquipmentSnapshot): EquipmentAttributeDetails {
  // Values are text, so zero is recognised by the exact string '0'. An attribute with id 1 and '0'
  // is dropped, one with id 4 and '0' is kept.
  const lines = attributes
    .filter(({ id, value }) => value !== '0' || ELEMENTS.includes(id))
    .map((attribute) => ({ name: attributeName(attribute), value: attributeValue(attribute) }));
  return {
    title: text('equipment_attribute_details'),
    lines: lines.length > 0 ? lines : [line(text('equipment_attributes_empty'))],
  };
}

/** Attributes beside the hero; several in one row are a range. */
const SUMMARY: readonly (readonly number[])[] = [[1, 2], [4], [6], [3], [5], [7]];

export function attributeSummary({ attributes }: EquipmentSnapshot): NamedValue[] {
  // A row needs each of its ids: 1 with '10' and 2 with '20' give '10~20', but if either is
  // missing the value is '--'. Names still appear then, looked up by id alone.
  return SUMMARY.map((ids) => {
    const found = ids.map((id) => attributes.find((attribute) => attribute.id === id));
    const names = ids.map((id, at) => attributeName(found[at] ?? { name: '', id }));
    return {
      name: text('equipment_attribute_label', { name: names.join('/') }),
      value: found.every((one) => one !== undefined) ? found.map((one) => one!.value).join('~') : '--',
    };
  });
}
