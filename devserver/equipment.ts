/*
 * Keeps a player's equipment: wearing, locking, decomposing, composing, strengthening and
 * enlarging the bag. All pieces live in one map, and the worn ones are marked only by their ids in
 * a separate list, so the bag is whatever that list leaves out. Handlers look a piece up with
 * find, check every condition, pay, and only then change the state. Two mirrors report the
 * changes, one for the pieces and one for the worn list, and both send the bag size because either
 * kind of change can alter it.
 */
import type { Long } from '../src/base/longValue';
import { longToNumber, numberToLong } from '../src/base/longValue';
import { ResourceId } from '../src/core/config/constants';
import { text } from '../src/core/text/text';
import { advertisementsLeft, STRENGTH_ADVERTISEMENT } from './advertisements';
import { grant, pay, repeatResources } from './goods';
import { addPiece, type Piece, pieceOf, pieceRecord, randomPiece, strengthRow, wornPieces } from './pieces';
import { type Handlers, type Mirror, mirror, refuseIf, required } from './requests';
import { chance, type Role } from './role';
import { constant, TABLES } from './tables';
import { countTask, TaskKind } from './tasks';

export interface EquipmentState {
  /** By id; worn pieces are among them. */
  readonly pieces: Map<number, Piece>;
  /**
   * Ids of pieces that are in the map, at most one for each slot once equip_wear_or_take_off has
   * placed them. The array is replaced, not changed in place.
   */
  worn: readonly number[];
  /**
   * How many enlargements were bought; it selects the row of the expansions table that holds the
   * present capacity, so a row for 0 is needed too.
   */
  expansions: number;
  /**
   * Boosts still to be had for diamonds; it counts down, and at 0 they are refused.
   */
  diamondBoosts: number;
}

/** The hero begins with these on. */
export function newEquipment(role: Pick<Role, 'game'>, baseIds: readonly number[]): EquipmentState {
  // Only the game is needed here, so this can run while the role itself is still being put
  // together.
  const pieces = baseIds.map((id) => pieceOf(role.game, id));
  return {
    pieces: new Map(pieces.map((piece) => [piece.id, piece])),
    worn: pieces.map(({ id }) => id),
    expansions: 0,
    diamondBoosts: constant('diamond_boosts'),
  };
}

const COMPOSED = 5;
/**
 * Pieces of this quality are no materials, since there is no higher quality for them to become.
 */
const HIGHEST_QUALITY = Math.max(...TABLES.qualities.keys());
const Action = { Wear: 1, TakeOff: 2 } as const;

/**
 * Gives undefined beyond the last row, which equip_expand_capacity turns into a refusal.
 */
const expansion = (times: number) =>
  [...TABLES.expansions.values()].find((row) => row.type === 1 && row.times === times);
const capacityOf = ({ equipment }: Role) => expansion(equipment.expansions)!.capacity;
export const bagPieces = ({ equipment }: Role) =>
  [...equipment.pieces.values()].filter(({ id }) => !equipment.worn.includes(id));
export const bagHasRoom = (role: Role) => bagPieces(role).length < capacityOf(role);

const isWorn = ({ equipment }: Role, { id }: Piece) => equipment.worn.includes(id);
const slotOf = ({ baseId }: Piece) => TABLES.equipment.get(baseId)!.slot;
const materials = (role: Role) =>
  bagPieces(role).filter(({ locked, quality }) => !locked && quality < HIGHEST_QUALITY);

/** Materials of one quality, in full sets. */
function composableSets(role: Role): Piece[][] {
  // Works on filtered copies, so the role keeps its pieces until compose removes them. Twelve
  // fitting pieces of one quality give two sets, and the last two stay out.
  const sets: Piece[][] = [];
  for (const quality of TABLES.qualities.keys()) {
    const fitting = materials(role).filter((piece) => piece.quality === quality);
    while (fitting.length >= COMPOSED) sets.push(fitting.splice(0, COMPOSED));
  }
  return sets;
}

export const canCompose = (role: Role) => composableSets(role).length > 0;

/** Five of one quality become one of the next; five of one slot keep that slot. */
function compose(role: Role, pieces: readonly Piece[]): Piece {
  // Five pieces of one slot leave a single entry, which is passed on as the slot of the new piece.
  // With mixed slots undefined is passed and no slot is asked for.
  const slots = new Set(pieces.map(slotOf));
  for (const { id } of pieces) role.equipment.pieces.delete(id);
  countTask(role, TaskKind.Compose);
  return addPiece(
    role,
    randomPiece(role.game, pieces[0]!.quality + 1, slots.size === 1 ? [...slots][0] : undefined),
  );
}

const find = ({ equipment }: Role, id: Long | undefined) =>
  required(equipment.pieces.get(longToNumber(id)), text('equipment_missing'));

const strengthenable = (role: Role, id: Long | undefined) => {
  const piece = find(role, id);
  // A probability of 0 in the row marks the highest strength, so boosts and attempts alike are
  // refused there before anything is paid.
  const row = strengthRow(piece);
  refuseIf(row.prob === 0, text('strength_max_toast'));
  return { piece, row };
};

/** The client waits for both, whether they changed or not. */
function repeatStrength(role: Role, { id }: Piece): void {
  role.repeats.push([piecesMirror, id]);
  repeatResources(role);
}

export function boostByAdvertisement(role: Role, id: Long | undefined): void {
  const { piece, row } = strengthenable(role, id);
  // Boosts add up until the next attempt to strengthen, which uses them all, whether it succeeds
  // or not.
  piece.extraChance += row.advertisement_prob;
  repeatStrength(role, piece);
}

const wornList = (role: Role) =>
  wornPieces(role).map((piece) => ({
    pos: slotOf(piece),
    id: numberToLong(piece.id),
    base_id: piece.baseId,
  }));

/**
 * Keyed by piece id, which is also the key that repeatStrength names to have a record sent again.
 * Removed entries arrive as keys and are turned back into numbers for the message.
 */
const piecesMirror = mirror(
  ({ equipment }) => new Map([...equipment.pieces].map(([id, piece]) => [id, pieceRecord(piece)])),
  ({ added, updated, removed }, push, role) =>
    push('equip_update', {
      add_list: added,
      update_list: updated,
      del_list: removed.map((id) => numberToLong(Number(id))),
      size: bagPieces(role).length,
    }),
);

export const equipmentMirrors: readonly Mirror[] = [
  piecesMirror,
  mirror(
    (role) => new Map([['worn', wornList(role)]]),
    ({ updated: [equip_list] }, push, role) => {
      // The whole list sits under the single key 'worn', so any change to it arrives as one
      // updated value. Wearing alters no entry in the pieces map, so the new bag size has to be
      // sent from here as well.
      push('equip_list_update', { equip_list });
      push('equip_update', { size: bagPieces(role).length });
    },
  ),
];

export const equipmentHandlers = {
  equip_info: (role) => ({
    list: [...role.equipment.pieces.values()].map(pieceRecord),
    equip_list: wornList(role),
    capacity: capacityOf(role),
    size: bagPieces(role).length,
    times: role.equipment.expansions,
    diamond_times: role.equipment.diamondBoosts,
  }),

  equip_wear_or_take_off(role, { id, action_type }) {
    const piece = find(role, id);
    const { equipment } = role;
    if (action_type === Action.Wear) {
      // Whatever was worn in the same slot drops out of the list and is thereby back in the bag.
      // The new piece leaves the bag at the same moment, so a swap needs no check for room.
      // Putting on a piece that is already worn does not list it twice.
      const others = wornPieces(role).filter((worn) => slotOf(worn) !== slotOf(piece));
      equipment.worn = [...others.map((worn) => worn.id), piece.id];
    } else {
      refuseIf(!isWorn(role, piece), text('equipment_missing'));
      // Taking off adds a piece to the bag without removing another, so unlike a swap it needs a
      // free place.
      refuseIf(!bagHasRoom(role), '装备背包已满');
      equipment.worn = equipment.worn.filter((worn) => worn !== piece.id);
    }
    return { ret: 1 };
  },

  equip_decompose(role, { id }) {
    const piece = find(role, id);
    refuseIf(isWorn(role, piece) || piece.locked, '已穿戴或已锁定的装备无法分解');
    role.equipment.pieces.delete(piece.id);
    countTask(role, TaskKind.Decompose);
    return { reward_list: grant(role, TABLES.qualities.get(piece.quality)!.decompose) };
  },

  equip_lock_or_unlock(role, { id, is_locked = false }) {
    find(role, id).locked = is_locked;
    return { ret: 1 };
  },

  equip_compose(role, { id_list = [] }) {
    // The set removes repeated ids, since find returns the same object for the same id. Sending
    // one id five times leaves one piece, and the count below refuses it.
    const pieces = [...new Set(id_list.map((id) => find(role, id)))];
    const allowed = materials(role);
    const fit = pieces.every((piece) => allowed.includes(piece) && piece.quality === pieces[0]!.quality);
    refuseIf(pieces.length !== COMPOSED || !fit, '需要5件未穿戴、未锁定的同品质装备');
    return { ret: 1, equip: pieceRecord(compose(role, pieces)) };
  },

  equip_one_click_compose(role) {
    // The sets are fixed before the first one is composed, so pieces made in this run do not
    // become materials within it.
    const sets = composableSets(role);
    refuseIf(sets.length === 0, '没有可合成的装备');
    return { ret: 1, list: sets.map((pieces) => pieceRecord(compose(role, pieces))) };
  },

  equip_expand_capacity(role) {
    const next = required(expansion(role.equipment.expansions + 1), text('shop_expansion_unavailable'));
    pay(role, next.cost);
    role.equipment.expansions = next.times;
    return { ret: 1, capacity: next.capacity, times: next.times };
  },

  /** For players whose advertisements for this are used up. */
  equip_strength_diamond(role, { id }) {
    const { piece, row } = strengthenable(role, id);
    const { equipment } = role;
    // All refusals come before the payment, so a player who still has advertisements left loses no
    // diamonds.
    refuseIf(advertisementsLeft(role, STRENGTH_ADVERTISEMENT) > 0, '请先使用广告提升成功率');
    refuseIf(equipment.diamondBoosts === 0, text('strength_no_times'));
    pay(role, [{ id: ResourceId.Diamond, num: row.diamond_cost }]);
    equipment.diamondBoosts--;
    piece.extraChance += row.diamond_prob;
    repeatStrength(role, piece);
    return { diamond_times: equipment.diamondBoosts };
  },

  /** A failure costs the price, and from a certain level on that level. */
  equip_strength(role, { id }) {
    const { piece, row } = strengthenable(role, id);
    pay(role, row.cost);
    // The extra chance is added to the row's own probability. The row was read before the attempt,
    // so its price, odds and fail_lv belong to the strength the piece had then.
    const success = chance(role.game, row.prob + piece.extraChance);
    if (success) piece.strength++;
    else if (row.fail_lv > 0) piece.strength = row.fail_lv;
    // Cleared after success and failure alike, so boosts serve a single attempt. With a fail_lv of
    // 5, a failure sets the strength to 5; with 0 the strength stays as it was.
    piece.extraChance = 0;
    countTask(role, TaskKind.Strengthen);
    repeatStrength(role, piece);
    return { ret: success ? 1 : 2 };
  },
} satisfies Handlers;
