/*
 * Works out what the compose window shows from the equipment snapshot, the bag and the player's
 * choice. ComposeProjection resolves the chosen ids to pieces, derives the buttons' states and
 * marks the bag's cells, while findFillCandidates searches for a full group to put in. Results are
 * kept between calls and matched by reference, so bag cells and materials must be replaced, not
 * changed in place, for a difference to be noticed.
 */
import { text } from '../../core/text/text';
import { COMPOSE_COUNT } from '../state/commandRules';
import {
  canComposeEquipmentQuality,
  EQUIPMENT_SLOTS,
  type EquipmentDisplayItem,
  type EquipmentSnapshot,
} from '../state/equipmentContracts';
import { type BagList, cellOf } from './bag';
import type { EquipmentCellState, EquipmentComposeCellState, EquipmentComposeState } from './pageState';

/** What the player has chosen in the compose window. */
export interface ComposeChoice {
  /** Ids in the order in which they were put in. */
  readonly materials: readonly string[];
  readonly quality: number;
  readonly sameSlot: boolean;
  readonly qualityOpen: boolean;
}

/**
 * Quality 0 stands for no quality filter, which qualityLabel names as all qualities.
 */
export const NO_CHOICE: ComposeChoice = { materials: [], quality: 0, sameSlot: false, qualityOpen: false };

/** Five pieces to put in: those chosen already and the first in the bag that go with them. */
export function findFillCandidates(
  pool: readonly EquipmentDisplayItem[],
  { materials, quality, sameSlot }: ComposeChoice,
): readonly EquipmentDisplayItem[] {
  // Follows the order of the pool, not the order of choosing, and ids that the pool lacks drop
  // out.
  const chosen = pool.filter(({ id }) => materials.includes(id));
  const [first] = chosen;
  // With a quality filter set, a chosen piece of another quality ends the search with nothing to
  // fill.
  if (first && quality !== 0 && chosen.some((item) => item.quality !== quality)) return [];
  // A piece without a slot cannot meet the same-slot rule, not even beside another one without a
  // slot.
  if (first && sameSlot && chosen.some(({ slot }) => !slot || slot !== first.slot)) return [];
  // Ascending, so with nothing chosen and no filter the lowest quality that can make up a group is
  // used first.
  const everyQuality = () => [...new Set(pool.map((item) => item.quality))].sort((a, b) => a - b);
  const qualities = first ? [first.quality] : quality ? [quality] : everyQuality();
  // A single undefined means one pass with no slot check. Otherwise the chosen piece fixes the
  // slot, or the slots are tried in their listed order.
  const slots = !sameSlot ? [undefined] : first ? [first.slot] : EQUIPMENT_SLOTS;
  const others = pool.filter((item) => !chosen.includes(item));
  for (const wanted of qualities) {
    for (const slot of slots) {
      const fits = (item: EquipmentDisplayItem) =>
        item.quality === wanted && (slot === undefined || item.slot === slot);
      // Chosen pieces lead, so the cut below takes the surplus from the others. For a count of
      // five, two chosen and four fitting make six, and the last fitting one is left out.
      const group = [...chosen, ...others.filter(fits)];
      if (group.length >= COMPOSE_COUNT) return group.slice(0, COMPOSE_COUNT);
    }
  }
  return [];
}

/** Turns the choice into what the window shows, and keeps what did not change as it is. */
export class ComposeProjection {
  private cells: readonly EquipmentComposeCellState[] = [];
  private source: readonly [cells: readonly EquipmentCellState[], materials: readonly string[]] | null = null;
  /**
   * Inputs of the last search, by reference. Being empty at first, it matches no key and the first
   * call does search.
   */
  private fillKey: readonly unknown[] = [];
  private candidates: readonly EquipmentDisplayItem[] = [];
  private qualities: EquipmentComposeState['qualities'] = [];

  project(
    snapshot: EquipmentSnapshot,
    bag: BagList,
    choice: ComposeChoice,
    allowed: boolean,
  ): EquipmentComposeState {
    // Keeps the order in which pieces were put in. An id no longer in the bag yields an empty
    // array, which flatMap removes, so later pieces move up a place.
    const chosen = choice.materials.flatMap(
      (id) => bag.cells.find(({ item }) => item!.id === id)?.item ?? [],
    );
    const full = chosen.length === COMPOSE_COUNT;
    // Set only for a full group of one slot. If those pieces have no slot it may be undefined,
    // which becomes null in the result.
    const shared = full && chosen.every(({ slot }) => slot === chosen[0]!.slot) ? chosen[0]!.slot : null;
    const sameQuality = chosen.every(({ quality }) => quality === chosen[0]?.quality);
    // A full group has nothing left to search for and needs just one common quality. With fewer
    // pieces, the search must find a complete group.
    const fillable = full ? sameQuality : this.fill(snapshot, bag, choice).length === COMPOSE_COUNT;
    return {
      previewSlot: shared ?? null,
      materials: Array.from({ length: COMPOSE_COUNT }, (_, at) => cellOf(chosen[at] ?? null)),
      items: this.list(snapshot, bag, choice.materials, chosen[0]?.quality),
      qualities: this.nameQualities(snapshot),
      quality: choice.quality,
      sameSlot: choice.sameSlot,
      qualityOpen: choice.qualityOpen,
      qualityLabel: qualityLabel(choice.quality, snapshot),
      fillLabel: text(full ? 'equipment_synthesize' : 'equipment_fill'),
      canFill: allowed && fillable,
      canClear: allowed && chosen.length > 0,
      canCompose: allowed && bag.hasComposeGroup,
    };
  }

  fill(snapshot: EquipmentSnapshot, bag: BagList, choice: ComposeChoice): readonly EquipmentDisplayItem[] {
    const key = [bag.cells, choice.materials, choice.quality, choice.sameSlot];
    if (key.some((part, at) => part !== this.fillKey[at])) {
      this.fillKey = key;
      this.candidates = findFillCandidates(bag.materials(snapshot), choice);
    }
    return this.candidates;
  }

  private list(
    snapshot: EquipmentSnapshot,
    { cells }: BagList,
    materials: readonly string[],
    composed: number | undefined,
  ): readonly EquipmentComposeCellState[] {
    if (this.source?.[0] === cells && this.source[1] === materials) return this.cells;
    this.source = [cells, materials];
    // Keyed by the item object, so a cell can be reused only while the bag still holds that same
    // object.
    const before = new Map(this.cells.map((cell) => [cell.item, cell]));
    this.cells = cells.map((cell) => {
      const { id, locked, quality } = cell.item!;
      const selected = materials.includes(id);
      // Until a piece is chosen `composed` is undefined and no quality is ruled out. After that,
      // the first chosen piece sets the quality.
      const other = composed !== undefined && quality !== composed;
      const disabled = locked || other || !canComposeEquipmentQuality(snapshot, quality);
      const present = before.get(cell.item);
      // For a new item the first comparison is undefined against a boolean and fails, so `present`
      // is known to exist in the two that follow.
      const same =
        present?.selected === selected && present.disabled === disabled && present.title === cell.title;
      return same ? present : { ...cell, selected, disabled };
    });
    return this.cells;
  }

  private nameQualities(snapshot: EquipmentSnapshot): EquipmentComposeState['qualities'] {
    const named = knownQualities(snapshot)
      .filter(({ id }) => canComposeEquipmentQuality(snapshot, id))
      .sort((a, b) => b.id - a.id)
      .map(({ id }) => ({ id, name: qualityLabel(id, snapshot) }));
    // The former array is returned while its content is equal, so its reference changes only with
    // the names or their order.
    if (JSON.stringify(named) !== JSON.stringify(this.qualities)) this.qualities = named;
    return this.qualities;
  }
}

function knownQualities({ qualities, items }: EquipmentSnapshot): { id: number; name: string }[] {
  if (qualities?.length) return [...qualities];
  // Without a list of qualities they are gathered from the items. The Map keeps the place of the
  // first and the name of the last: (2, A), (3, B), (2, C) gives 2 as C, then 3 as B.
  return [...new Map(items.map(({ quality, qualityName }) => [quality, qualityName]))].map(([id, name]) => ({
    id,
    name,
  }));
}

function qualityLabel(quality: number, snapshot: EquipmentSnapshot): string {
  if (quality === 0) return text('equipment_all_quality');
  const known = knownQualities(snapshot).find(({ id }) => id === quality);
  // A known quality with an empty name puts its id into the text; an unknown one is shown as the
  // bare number.
  return known ? text('equipment_quality_name', { name: known.name || known.id }) : String(quality);
}
