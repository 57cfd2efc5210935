/*
 * Joins the player store with the configuration tables into one snapshot that the equipment
 * screens draw, and hands their commands to `EquipmentRequests`. `prepare` loads the tables and,
 * while connected, asks the server for fresh data; `read` also works before that, with `tables`
 * still null. Listeners given to `subscribe` learn only that something changed and have to call
 * `read` for the new state. Between reads the displayed bag, the last resolved appearance and the
 * strength infos are kept, so unchanged records stay the same objects.
 */
import { messageOf } from '../../base/messageOf';
import type { Undo } from '../../base/undo';
import { DEFAULT_CHARACTER_APPEARANCE } from '../../battle/sim/heroAppearance';
import type { RewardItem } from '../../battle/sim/ports';
import { ResourceId } from '../../core/config/constants';
import { EventTrigger, GameEvent } from '../../core/events';
import { FeatureId } from '../../core/featureGates';
import { createApplicationLogger } from '../../core/logger';
import { observe } from '../../core/observable';
import { featureBlockReason, progression } from '../../core/progression';
import { Context } from '../../core/serviceContainer';
import type { StateSource } from '../../core/sourceModel';
import { TableReaderService } from '../../core/tableReader';
import { accountProtocol } from '../../net/accountProtocol';
import type { t_equip, t_reward } from '../../net/schema/common';
import { PlayerPrefService } from '../../player/playerPref';
import { nextBagExpansion } from '../../shell/items/bagExpansion';
import { rewardItem } from '../../shell/items/rewardItem';
import { DisplayedBag } from './displayedBag';
import { DisplayedPiece, describeAttributes, describeStrength } from './displayItems';
import type {
  EquipmentCommand,
  EquipmentResult,
  EquipmentSnapshot,
  EquipmentStrengthInfo,
  ResourceCost,
  ResourceView,
} from './equipmentContracts';
import { announceEquipment, EquipmentRequests } from './equipmentRequests';
import { type EquipmentTables, loadEquipmentTables, STRENGTH_ADVERTISEMENT } from './equipmentTables';

/**
 * A snapshot mixes equipment with balances, displayed attributes, advertisement counts and
 * translated names, so news about the equipment alone would leave parts of it stale.
 */
const CHANGES = [
  GameEvent.EquipmentInfoUpdate,
  GameEvent.PlayerDisplayAttributesUpdate,
  GameEvent.PlayerInfoUpdate,
  GameEvent.ResourceInfoUpdate,
  GameEvent.AdvertisementInfoUpdate,
  GameEvent.PlayerSessionReady,
  GameEvent.LanguageChanged,
  'OnInventoryWrites',
] as const;

const logger = createApplicationLogger('Appearance');

/** A new one for every opening of the screens. */
export function createEquipmentDataSource(): EquipmentDataSource {
  const store = Context.getService(PlayerPrefService);
  const reader = Context.getService(TableReaderService);
  if (!store || !reader) throw new Error('The equipment needs the player store and the tables.');
  return new EquipmentDataSource(store, reader);
}

/** Joins what the server says the player has with the tables, and asks the server for changes. */
export class EquipmentDataSource implements StateSource<EquipmentSnapshot> {
  private tables: EquipmentTables | null = null;
  private readonly bag = new DisplayedBag();
  /**
   * The last look that could be resolved; it stays in use when a later set of pieces cannot be.
   */
  private appearance = DEFAULT_CHARACTER_APPEARANCE;
  private appearanceError = '';
  /**
   * Keyed by quality and level, as in "3:12". An undefined value is an answer too: the tables have
   * no entry for that pair.
   */
  private strengthInfos = new Map<string, EquipmentStrengthInfo | undefined>();
  /** What the infos above were made with. */
  private balances = '';
  private readonly requests: EquipmentRequests;

  constructor(
    private readonly store: PlayerPrefService,
    private readonly reader: TableReaderService,
  ) {
    // The callbacks run when a reply has arrived and read `this.tables` then, so it does not
    // matter that the tables are still null here.
    this.requests = new EquipmentRequests(store, {
      piece: (piece) => this.describeNew(piece),
      reward: (reward) => this.describeReward(reward),
    });
  }

  get epoch(): number {
    return accountProtocol.sessionEpoch;
  }

  /**
   * Can be called again: tables that are loaded stay, and only the server data is fetched anew. If
   * loading throws, `tables` stays null and the next call tries again.
   */
  async prepare(): Promise<void> {
    if (!this.tables) {
      this.tables = await loadEquipmentTables(this.reader);
      // What the server has told before can be shown by now.
      announceEquipment();
    }
    // Without a connection this still succeeds, and `read` reports `configured` true but `ready`
    // false.
    if (accountProtocol.connected) await this.refresh();
  }

  /**
   * The three queries run side by side, and one failure rejects the whole refresh. The replies are
   * not used here, since `read` takes its data from the store.
   */
  async refresh(): Promise<void> {
    const queries = ['equip_info', 'resource_info', 'advertisement_info'] as const;
    await Promise.all(queries.map((name) => accountProtocol.request(name, {})));
  }

  /**
   * Announces only when the store reports a change, so marking the same piece twice does not make
   * the screens read again.
   */
  markSeen(id: string): void {
    const { equipment } = this.store;
    if (accountProtocol.connected && equipment.ready && equipment.markSeen(id)) announceEquipment();
  }

  subscribe(listener: () => void): Undo {
    const stop = EventTrigger.subscribe(CHANGES, () => listener());
    // Feature gates are followed apart from the events because `lockedReason` in the snapshot
    // depends on them. They are looked up once, when the subscription starts.
    const gates = progression()?.features.changed;
    const unfollow = gates ? observe(gates, () => listener()) : () => {};
    return () => {
      stop();
      unfollow();
    };
  }

  // ---- reading ----

  read(): EquipmentSnapshot {
    const { store, tables } = this;
    const { equipment } = store;
    // Both are needed: after a lost connection the store may still hold pieces, but they no longer
    // count as ready.
    const ready = equipment.ready && accountProtocol.connected;
    const items = this.bag.read(equipment, tables, this.strengthReader());
    // A worn piece without a slot, as when its table row is missing, is left out. If two worn
    // pieces name one slot, the later in the list wins.
    const equipped = Object.fromEntries(
      items.filter(({ worn, slot }) => worn && slot).map((item) => [item.slot, item]),
    ) as EquipmentSnapshot['equipped'];
    return {
      epoch: this.epoch,
      ready,
      configured: tables !== null,
      qualities: tables ? [...tables.qualities.values()].map(({ id, name }) => ({ id, name })) : [],
      items,
      equipped,
      appearance: this.readAppearance(ready, equipped),
      capacity: equipment.ready ? equipment.capacity : null,
      size: equipment.size,
      expansionTimes: equipment.times,
      strengthDiamondTimes: equipment.diamondTimes,
      strengthMaterial: this.resource(ResourceId.IronOre),
      strength: {
        lockedReason: featureBlockReason(FeatureId.EquipmentStrength),
        adRemaining: this.advertisementsLeft(),
        diamondRemaining: equipment.diamondTimes,
        pending: accountProtocol.inventoryWritePending,
        uncertain: equipment.strengthPending?.uncertain ?? false,
        syncing: equipment.strengthPending?.receipt ?? false,
      },
      expansion: this.readExpansion(),
      attributes: describeAttributes(
        store.playerModel.displayAttributes.map(({ id, value }) => ({ id, val: value })),
        tables,
      ),
    };
  }

  /**
   * Until the data is ready the default look is returned, without touching the remembered one.
   */
  private readAppearance(ready: boolean, equipped: EquipmentSnapshot['equipped']) {
    if (!ready || !this.tables) return DEFAULT_CHARACTER_APPEARANCE;
    try {
      this.appearance = this.tables.appearance.resolve(Object.values(equipped).map(({ baseId }) => baseId));
    } catch (error) {
      // Every read resolves the look again, so a lasting table error would fill the log; a message
      // equal to the last one is not logged again.
      const message = messageOf(error);
      if (message !== this.appearanceError) logger.error('equipment configuration', error);
      this.appearanceError = message;
    }
    return this.appearance;
  }

  /**
   * Null means that the tables offer no such advertisement or are not loaded, which differs from 0
   * left.
   */
  private advertisementsLeft(): number | null {
    return this.tables?.hasStrengthAdvertisement
      ? this.store.advertisementsLeft(STRENGTH_ADVERTISEMENT)
      : null;
  }

  private readExpansion(): EquipmentSnapshot['expansion'] {
    const next = nextBagExpansion(this.tables?.expansions ?? [], this.store.equipment);
    if (!next) return null;
    const { times, slots, cost } = next;
    return { times, slots, costs: cost.map(({ id, num }) => this.cost(id, num)) };
  }

  /**
   * A resource that the catalog does not know is named by its id, so 7 shows as "7".
   */
  private resource(id: number): ResourceView {
    const known = this.tables?.catalog.get(id);
    return { id, name: known?.name ?? String(id), icon: known?.icon, balance: this.store.balance(id) };
  }

  private cost(id: number, amount: number): ResourceCost {
    return { ...this.resource(id), amount: String(amount) };
  }

  private strengthReader() {
    const { tables, store } = this;
    const resources = [ResourceId.Diamond, ...(tables?.strength.resources ?? [])];
    // The infos contain balances inside their costs, so they hold only while these stay equal.
    // With 100 and 5 the text is "100,5"; spending one of the second gives "100,4" and starts a
    // new map. An unknown balance joins as empty text and so differs from "0".
    const balances = String(resources.map((id) => store.balance(id)));
    if (balances !== this.balances) this.strengthInfos = new Map();
    this.balances = balances;
    const infos = this.strengthInfos;
    return (quality: number, level: number) => {
      if (!tables) return;
      const key = `${quality}:${level}`;
      // Asks `has` and not `get`, because a stored undefined must not be worked out again.
      if (!infos.has(key)) {
        const costOf = (id: number, amount: number) => this.cost(id, amount);
        infos.set(key, describeStrength(quality, level, tables, costOf, ResourceId.Diamond));
      }
      return infos.get(key);
    };
  }

  // ---- asking for changes ----

  execute(command: EquipmentCommand, beforeSend?: () => void): Promise<EquipmentResult> {
    return this.requests.execute(command, beforeSend);
  }

  /**
   * For a piece out of a reply, which is described as not worn. It shares the cached strength
   * infos with the bag.
   */
  private describeNew(piece: t_equip) {
    const strength = this.strengthReader()(piece.quality ?? 0, piece.strength_lv ?? 0);
    return new DisplayedPiece(piece, this.tables, { worn: false, strength });
  }

  private describeReward(reward: t_reward): RewardItem {
    return rewardItem(reward, this.tables?.catalog.get(reward.base_id ?? 0));
  }
}
