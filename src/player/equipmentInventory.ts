import { isPositiveDecimal } from '../base/decimals';
import { type Long, longToDecimalString } from '../base/longValue';
import type { t_attr, t_equip, t_player_equip } from '../net/schema/common';
import type { s2c_equip_info, s2c_equip_update } from '../net/schema/item';

/** A piece in the bag. What the server left out has its default. */
export interface OwnedEquipment extends t_equip {
  main_attr: t_attr[];
  fixed_attr: t_attr[];
  affix_list: { base_id?: number; args: Long[] }[];
  strength_lv: number;
  extra_prob: number;
}

export type StrengthKind = 'strengthen' | 'strength-diamond' | 'strength-ad';

/** A strengthening on its way: it ends when its reply, the changed piece and what it cost have all come. */
interface PendingStrength {
  /** Decimal text. */
  readonly id: string;
  readonly kind: StrengthKind;
  receipt: boolean;
  item: boolean;
  resource: boolean;
  /** The request timed out; nobody knows yet whether the server did it. */
  uncertain: boolean;
}

/** The equipment that the server says the player has. Ids are compared by their decimal text. */
export class EquipmentInventory {
  /** A full list has come since the last invalidation. */
  ready = false;
  list: OwnedEquipment[] = [];
  worn: t_player_equip[] = [];
  capacity = 0;
  /** How many pieces the server counts in the bag. */
  size = 0;
  /** How often the bag was expanded. */
  times = 0;
  diamondTimes = 0;
  lockPending: { readonly id: string; readonly locked: boolean } | null = null;
  strengthPending: PendingStrength | null = null;
  private readonly unseen = new Set<string>();

  get hasNew(): boolean {
    return this.unseen.size > 0;
  }

  applyInfo(info: s2c_equip_info): void {
    this.list = (info.list ?? []).map(copyEquipment);
    this.worn = (info.equip_list ?? []).map(copyWorn);
    this.capacity = info.capacity ?? 0;
    this.size = info.size ?? 0;
    this.times = info.times ?? 0;
    this.diamondTimes = info.diamond_times ?? 0;
    const ids = new Set(this.list.map(idOf));
    for (const id of this.unseen) {
      if (!ids.has(id)) this.unseen.delete(id);
    }
    this.ready = true;
    this.strengthItemArrived();
  }

  update(change: s2c_equip_update): void {
    const pieces = new Map(this.list.map((piece) => [idOf(piece), piece]));
    const added = (change.add_list ?? []).map(copyEquipment);
    const updated = (change.update_list ?? []).map(copyEquipment);
    for (const piece of added) {
      const id = idOf(piece);
      if (!pieces.has(id) && isPositiveDecimal(id)) this.unseen.add(id);
      pieces.set(id, piece);
    }
    for (const piece of updated) pieces.set(idOf(piece), piece);
    for (const deleted of change.del_list ?? []) {
      const id = longToDecimalString(deleted);
      pieces.delete(id);
      this.unseen.delete(id);
    }
    this.list = [...pieces.values()];
    const pending = this.strengthPending?.id;
    if (pending && [...added, ...updated].some((piece) => idOf(piece) === pending))
      this.strengthItemArrived();
    this.size = change.size ?? this.size;
  }

  updateWorn(list: readonly t_player_equip[]): void {
    this.worn = list.map(copyWorn);
  }

  expand(capacity: number, times: number): void {
    this.capacity = capacity;
    this.times = times;
  }

  updateDiamondTimes(times: number): void {
    this.diamondTimes = times;
  }

  settleLock(success: boolean): void {
    const change = this.lockPending;
    this.lockPending = null;
    if (!success || !change || !this.ready) return;
    const piece = this.list.find((entry) => idOf(entry) === change.id);
    if (piece) piece.is_locked = change.locked;
  }

  beginStrength(id: string, kind: StrengthKind): void {
    // An advertisement costs nothing, so there is no payment to wait for.
    const resource = kind === 'strength-ad';
    this.strengthPending = { id, kind, receipt: false, item: false, resource, uncertain: false };
  }

  settleStrength(): void {
    if (!this.strengthPending) return;
    this.strengthPending.receipt = true;
    this.strengthPending.uncertain = false;
    this.finishStrength();
  }

  strengthResourceUpdated(): void {
    if (!this.strengthPending) return;
    this.strengthPending.resource = true;
    this.finishStrength();
  }

  isNew(id: string): boolean {
    return this.unseen.has(id);
  }

  /** True when the piece was new until now. */
  markSeen(id: string): boolean {
    return this.unseen.delete(id);
  }

  /** The connection ended: what is held may be old, and no reply will come any more. */
  invalidate(): void {
    this.ready = false;
    this.strengthPending = null;
    this.lockPending = null;
  }

  reset(): void {
    this.invalidate();
    this.list = [];
    this.worn = [];
    this.capacity = 0;
    this.size = 0;
    this.times = 0;
    this.diamondTimes = 0;
    this.unseen.clear();
  }

  private strengthItemArrived(): void {
    if (!this.strengthPending) return;
    this.strengthPending.item = true;
    this.finishStrength();
  }

  private finishStrength(): void {
    const pending = this.strengthPending;
    if (pending?.receipt && pending.item && pending.resource) this.strengthPending = null;
  }
}

const idOf = (record: { id?: Long }) => longToDecimalString(record.id);
const copyLong = (value: Long | undefined) => value && { ...value };
const copyAttribute = (attribute: t_attr): t_attr => ({ ...attribute, val: copyLong(attribute.val) });
const copyWorn = (piece: t_player_equip): t_player_equip => ({ ...piece, id: copyLong(piece.id) });

const copyEquipment = (piece: t_equip): OwnedEquipment => ({
  ...piece,
  id: copyLong(piece.id),
  fight: copyLong(piece.fight),
  strength_lv: piece.strength_lv ?? 0,
  extra_prob: piece.extra_prob ?? 0,
  main_attr: (piece.main_attr ?? []).map(copyAttribute),
  fixed_attr: (piece.fixed_attr ?? []).map(copyAttribute),
  affix_list: (piece.affix_list ?? []).map(({ base_id, args = [] }) => ({
    base_id,
    args: args.map((value) => ({ ...value })),
  })),
});
