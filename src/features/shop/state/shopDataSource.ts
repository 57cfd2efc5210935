import { GameError } from '../../../base/gameError';
import { longToDecimalString, numberToLong } from '../../../base/longValue';
import { shared } from '../../../base/shared';
import { EventTrigger, GameEvent } from '../../../core/events';
import { Context } from '../../../core/serviceContainer';
import { showToast } from '../../../core/servicePorts';
import { TableReaderService } from '../../../core/tableReader';
import { text } from '../../../core/text/text';
import { accountProtocol, watchAdvertisement } from '../../../net/accountProtocol';
import type { OwnedEquipment } from '../../../player/equipmentInventory';
import { PlayerPrefService } from '../../../player/playerPref';
import { ShopBuyType, ShopGroup, type ShopProduct, type ShopSnapshot } from './shopContracts';
import { shopExpansion, shopProducts } from './shopProducts';
import { loadShopTables, type ShopTables } from './shopTables';

const CHANGES = [
  GameEvent.ShopInfoUpdate,
  GameEvent.EquipmentInfoUpdate,
  GameEvent.ResourceInfoUpdate,
  GameEvent.AdvertisementInfoUpdate,
  GameEvent.PlayerInfoUpdate,
  GameEvent.PlayerLvUpdate,
  GameEvent.PlayerSessionReady,
  GameEvent.LanguageChanged,
  'OnInventoryWrites',
] as const;

const QUERIES = ['shop_info', 'guarantee_info', 'resource_info', 'equip_info', 'advertisement_info'] as const;

const announce = () => EventTrigger.dispatch(GameEvent.ShopInfoUpdate);
const waiting = () => new GameError(text('account_request_waiting'));

const idsOf = (pieces: readonly OwnedEquipment[]) => new Set(pieces.map(({ id }) => longToDecimalString(id)));
const pieceReward = ({ base_id, quality }: OwnedEquipment) => ({ base_id, quality, num: numberToLong(1) });

export type ShopDataSource = ReturnType<typeof createShopDataSource>;

/** Joins the tables of the shop with what the server has counted, and sends purchases. */
export function createShopDataSource() {
  const store = Context.getService(PlayerPrefService)!;
  const reader = Context.getService(TableReaderService)!;
  const { shop, equipment } = store;
  let tables: ShopTables | null = null;
  /** Pieces in the bag when the last purchase began. */
  let owned: ReadonlySet<string> = new Set();

  const load = shared(async () => {
    tables = await loadShopTables(reader);
    announce();
  });

  async function refresh(): Promise<void> {
    await Promise.all(QUERIES.map((name) => accountProtocol.request(name, {})));
    shop.failure = '';
  }

  /** `begin` comes right before the purchase is sent. False when the player broke its advertisement off. */
  async function send(
    { id, adId, buyType }: ShopProduct,
    count: number,
    begin: () => void,
  ): Promise<boolean> {
    if (buyType === ShopBuyType.Advertisement) {
      const watched = () => {
        begin();
        return true;
      };
      return watchAdvertisement(adId, 'shop', undefined, { shop_info: { base_id: id } }, watched);
    }
    begin();
    await accountProtocol.request('shop_buy', { base_id: id, num: count });
    return true;
  }

  /** The server does not say what an advertisement brought: goods stand in the table, and a piece is new in the bag. */
  function showWon({ group, rewards }: ShopProduct): void {
    const won =
      group === ShopGroup.Chest
        ? equipment.list.filter(({ id }) => !owned.has(longToDecimalString(id))).map(pieceReward)
        : rewards.map(({ id, count }) => ({ base_id: id, num: numberToLong(Number(count)) }));
    if (won.length > 0) EventTrigger.dispatch('OnUntoldRewards', won);
    else showToast(text('shop_ad_success'));
  }

  return {
    get epoch(): number {
      return accountProtocol.sessionEpoch;
    },

    /** Loads the tables once, and asks the server for everything that the shop depends on. */
    async prepare(): Promise<void> {
      if (!tables) await load();
      await refresh();
    },

    read(): ShopSnapshot {
      const { connected, sessionEpoch, inventoryWritePending } = accountProtocol;
      const counted = shop.purchases.ready && shop.guarantees.ready;
      return {
        epoch: sessionEpoch,
        ready: tables !== null && connected && counted && store.isResourceInfoReady,
        configured: tables !== null,
        products: tables ? shopProducts(tables, store) : [],
        busy: shop.pending !== null || inventoryWritePending,
        uncertain: shop.uncertain,
        failure: shop.failure,
        bag: { ready: connected && equipment.ready, size: equipment.size, capacity: equipment.capacity },
        expansion: tables && shopExpansion(tables, store),
      };
    },

    /** `validate` throws when the purchase must not be sent; it is asked again after an advertisement. */
    async purchase(productId: number, count: number, validate: () => void): Promise<void> {
      validate();
      if (shop.pending || accountProtocol.inventoryWritePending) throw waiting();
      const product = tables && shopProducts(tables, store).find(({ id }) => id === productId);
      if (!product || product.problem) throw new GameError(product?.problem || text('shop_unavailable'));
      const isSession = accountProtocol.currentSession();
      const advertisement = product.buyType === ShopBuyType.Advertisement;
      const begin = () => {
        // Much may have happened while an advertisement played.
        validate();
        owned = idsOf(equipment.list);
        shop.begin({ productId, count, chest: product.group === ShopGroup.Chest, advertisement });
        announce();
      };
      try {
        const bought = await send(product, count, begin);
        if (bought && advertisement && isSession()) showWon(product);
      } catch (error) {
        if (!isSession()) return;
        // A purchase without an answer may have been made; nothing else is sold until that is known.
        if (accountProtocol.isUncertain(advertisement ? 'advertisement_reward' : 'shop_buy'))
          shop.uncertain = true;
        else shop.cancel();
        throw error;
      } finally {
        if (isSession()) announce();
      }
    },

    async expand(): Promise<void> {
      if (shop.pending) throw waiting();
      await accountProtocol.request('equip_expand_capacity', {});
      announce();
    },

    subscribe: (listener: () => void) => EventTrigger.subscribe(CHANGES, listener),
  };
}
