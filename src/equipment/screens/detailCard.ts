/*
 * Turns one piece of equipment, and optionally the piece it would replace, into the texts, colors
 * and change marks of a card, without building any nodes. equipmentDetail picks the kind from the
 * slot, and the kind decides how statsOf lays out the main attributes. Fixed attributes become
 * notes, and affixes are split into plain and set sections. The comparison marks come from the
 * comparison helpers, which get the same baseline throughout.
 */
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { qualities, qualityOf } from '../../ui/kit/theme';
import { equipmentAffixGrade, equipmentAffixText, withSign } from '../state/affixText';
import {
  type ComparisonMark,
  compareEquipmentAffixes,
  compareEquipmentAttributes,
  compareEquipmentValue,
} from '../state/comparison';
import type {
  AttributeEntry,
  EquipmentAffixDisplay,
  EquipmentDisplayItem,
  EquipmentSlot,
} from '../state/equipmentContracts';
import { equipmentMainAttributes } from '../state/strengthRules';
import { attributeName, attributeValue, enhancementText, itemTitle, SLOT_NAMES } from './names';

export type EquipmentKind = 'weapon' | 'shield' | 'accessory' | 'armor';

export interface EquipmentStat {
  readonly label: string;
  readonly value: string;
  readonly color: string;
  readonly change: ComparisonMark;
}

export interface ColoredText {
  readonly text: string;
  readonly color: string;
}

export interface EquipmentSection {
  readonly kind: 'affixes' | 'set';
  readonly title: string;
  readonly rows: readonly (ColoredText & { readonly change?: ComparisonMark })[];
}

/** All that the card of one piece says. */
export interface EquipmentDetailCard {
  readonly item: EquipmentDisplayItem;
  readonly kind: EquipmentKind;
  readonly title: string;
  readonly enhancement: string;
  readonly subtitle: string;
  readonly stats: readonly EquipmentStat[];
  readonly notes: readonly ColoredText[];
  readonly fight: string;
  readonly fightChange: ComparisonMark;
  readonly wornLabel: string;
  readonly sections: readonly EquipmentSection[];
}

const PLAIN = '#ffffff';
const STRONG = '#ff9969';
const LOSS = '#ff5757';
const SET_AFFIX = '#59d786';
const FIXED_AFFIX = '#b9b6da';

/**
 * Slots missing here count as armor, so a new slot gets the armor rows unless it is added.
 */
const KINDS: Partial<Record<EquipmentSlot, EquipmentKind>> = {
  weapon: 'weapon',
  shield: 'shield',
  ring: 'accessory',
  necklace: 'accessory',
};

interface StatRow {
  readonly label: TextKey;
  readonly color: string;
  /** Several values stand as a range. */
  readonly attributes: readonly number[];
}

/**
 * Fixed rows in display order; the numbers are attribute ids looked up among the piece's main
 * attributes. Accessories are excluded by type because statsOf returns their rows before this
 * table is read.
 */
const STATS: Readonly<Record<Exclude<EquipmentKind, 'accessory'>, readonly StatRow[]>> = {
  weapon: [{ label: 'equipment_detail_attack', color: STRONG, attributes: [1, 2] }],
  shield: [
    { label: 'equipment_detail_armor', color: STRONG, attributes: [7] },
    { label: 'equipment_detail_block', color: STRONG, attributes: [19] },
  ],
  armor: [
    { label: 'equipment_detail_health', color: PLAIN, attributes: [9] },
    { label: 'equipment_detail_armor', color: PLAIN, attributes: [7] },
  ],
};

/** Of accessories, whose rows are the attributes they happen to have. */
const ELEMENTS: Readonly<Record<number, { readonly label: TextKey; readonly color: string }>> = {
  3: { label: 'equipment_detail_fire_damage', color: '#ff795a' },
  4: { label: 'equipment_detail_frost_damage', color: '#6fd5ff' },
  5: { label: 'equipment_detail_lightning_damage', color: '#a4e645' },
  6: { label: 'equipment_detail_poison_damage', color: '#cd83ff' },
};

/** `baseline` is the piece that this one would replace. */
export function equipmentDetail(
  item: EquipmentDisplayItem,
  baseline?: EquipmentDisplayItem,
): EquipmentDetailCard {
  // A piece with no slot also ends up as armor, and its slot name stays empty.
  const kind = (item.slot && KINDS[item.slot]) ?? 'armor';
  const slotName = item.slot ? text(SLOT_NAMES[item.slot]) : '';
  // Undefined without a baseline and zero for equal values. Neither is truthy, so in both cases
  // the card carries no fight mark.
  const fightOrder = baseline && compareEquipmentValue(item.fight, baseline.fight);
  return {
    item,
    kind,
    title: itemTitle(item),
    enhancement: enhancementText(item.enhancement),
    subtitle: [item.qualityName, slotName].filter(Boolean).join('-'),
    stats: statsOf(item, kind, baseline),
    notes: item.fixedAttributes.map(noteOf),
    fight: item.fight,
    fightChange: fightOrder ? (fightOrder > 0 ? 'up' : 'down') : undefined,
    wornLabel: item.worn ? text('equipment_detail_worn') : '',
    sections: sectionsOf(item, baseline),
  };
}

function statsOf(
  item: EquipmentDisplayItem,
  kind: EquipmentKind,
  baseline: EquipmentDisplayItem | undefined,
): EquipmentStat[] {
  const attributes = equipmentMainAttributes(item);
  if (kind === 'accessory') {
    // One row for each main attribute, in the order given. Ids outside ELEMENTS use the
    // attribute's own name and the plain color.
    return attributes.map((attribute) => {
      const element = ELEMENTS[attribute.id];
      return {
        label: element ? text(element.label) : attributeName(attribute),
        value: attributeValue(attribute),
        color: element?.color ?? PLAIN,
        change: compareEquipmentAttributes(item, baseline, [attribute.id]),
      };
    });
  }
  // The row stays when the piece lacks the attribute, with dashes for the value, so cards of one
  // kind keep the same rows.
  const worthOf = (id: number) => {
    const attribute = attributes.find((one) => one.id === id);
    return attribute ? attributeValue(attribute) : '--';
  };
  // Values of one row are joined as a range: a weapon with 12 for attribute 1 and 18 for attribute
  // 2 shows 12~18, and without attribute 2 it shows 12~--. The mark compares the ids of the row
  // together.
  return STATS[kind].map((row) => ({
    label: text(row.label),
    value: row.attributes.map(worthOf).join('~'),
    color: row.color,
    change: compareEquipmentAttributes(item, baseline, row.attributes),
  }));
}

/**
 * The shown text gets its sign from the formatted value, while the color depends on a leading
 * minus in the raw value: -5 is drawn in the loss color, 5 in the plain one.
 */
function noteOf(attribute: AttributeEntry): ColoredText {
  const value = withSign(attributeValue(attribute));
  return {
    text: text('equipment_detail_fixed_attribute', { name: attributeName(attribute), value }),
    color: attribute.value.startsWith('-') ? LOSS : PLAIN,
  };
}

function sectionsOf(
  { affixes }: EquipmentDisplayItem,
  baseline: EquipmentDisplayItem | undefined,
): EquipmentSection[] {
  // Marks line up with the affixes by position, so they must be attached before the rows are
  // split. With a set affix first and a plain one second, the plain one needs marks[1], though it
  // becomes row 0 of its section.
  const marks = compareEquipmentAffixes(affixes, baseline?.affixes ?? []);
  const rows = affixes.map((affix, at) => ({
    isSet: affix.isSet,
    text: equipmentAffixText(affix),
    color: affixColor(affix),
    change: affix.isSet ? undefined : marks[at],
  }));
  // Takes the rows whose set flag fits the kind and drops the flag, which is needed only for this
  // split.
  const section = (kind: EquipmentSection['kind'], title: string): EquipmentSection => ({
    kind,
    title,
    rows: rows.filter(({ isSet }) => isSet === (kind === 'set')).map(({ isSet: _, ...row }) => row),
  });
  // A section without rows is left out, so the card gets neither its heading nor a dividing line.
  // Plain affixes have an empty title and therefore no heading.
  return [section('affixes', ''), section('set', text('equipment_detail_set'))].filter(
    ({ rows }) => rows.length > 0,
  );
}

/** As fine as the quality that a roll like this stands for. */
function affixColor(affix: EquipmentAffixDisplay): string {
  // A roll without a grade falls through to a fixed color, one for set affixes and another for the
  // rest.
  const grade = equipmentAffixGrade(affix);
  if (grade) return qualities[qualityOf(grade)];
  return affix.isSet ? SET_AFFIX : FIXED_AFFIX;
}
