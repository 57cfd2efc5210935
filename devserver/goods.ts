/*
 * Holds a player's resources and items and is the way by which goods are paid and given. The pay
 * function checks the whole price before it takes anything, and grant sorts each id into
 * equipment, chest, item or resource and returns what the client should show. Granting experience
 * can raise the level, which grants that level's goods in turn, so grant and checkLevel call each
 * other. Mirrors send the new amounts separately from the rewards returned.
 */
import { longToNumber, numberToLong } from '../src/base/longValue';
import { ResourceId } from '../src/core/config/constants';
import { text } from '../src/core/text/text';
import type { t_reward } from '../src/net/schema/common';
import { addPiece, openChest, type Piece, pieceOf } from './pieces';
import { type Handlers, type Mirror, mirroredMessage, mirroredRows, refuseIf } from './requests';
import type { Role } from './role';
import { type Goods, TABLES } from './tables';

export const SKILL_POINT = 999;

/**
 * A resource without an entry counts as 0. An item has both the base id it is filed under and an
 * id of its own, given when the first one arrives.
 */
export interface GoodsState {
  readonly resources: Map<number, number>;
  /** Items by their base id. */
  readonly items: Map<number, { readonly id: number; num: number }>;
}

export const newGoods = (): GoodsState => ({ resources: new Map(), items: new Map() });

export const amountOf = ({ goods }: Pick<Role, 'goods'>, resource: number) =>
  goods.resources.get(resource) ?? 0;

/**
 * A negative number takes away; nothing is checked here, so pay does its checks first.
 */
export function addResource(role: Role, id: number, num: number): void {
  role.goods.resources.set(id, amountOf(role, id) + num);
}

/** Takes the price so many times, or refuses and takes nothing. */
export function pay(role: Role, price: readonly Goods[], times = 1): void {
  // The whole price is checked in a loop of its own, so a lack of the second resource does not
  // cost the first. A price of 50 taken 3 times needs 150.
  for (const { id, num } of price) {
    const name = TABLES.resources.get(id)?.name ?? id;
    refuseIf(amountOf(role, id) < num * times, text('shop_currency_insufficient', { name }));
  }
  for (const { id, num } of price) addResource(role, id, -num * times);
}

/** Gives the player these things and says what came of it: a chest is opened at once, and new levels bring more. */
export function grant(role: Role, goods: readonly Goods[]): t_reward[] {
  return goods
    .filter(({ num }) => num > 0)
    .flatMap(({ id, num }) => {
      // Equipment is looked up first and gives one new piece for each unit, every one with a
      // reward entry of its own.
      if (TABLES.equipment.has(id))
        return repeat(num, () => pieceReward(addPiece(role, pieceOf(role.game, id))));
      const item = TABLES.items.get(id);
      // An item with args is a chest: it never enters the item list, and what is reported is the
      // piece it yielded.
      if (item?.args.length) return repeat(num, () => pieceReward(openChest(role, item.args)));
      if (item) {
        const held = role.goods.items.get(id);
        // More of a held item raises the count and keeps its id; only the first one gets a new id.
        if (held) held.num += num;
        else role.goods.items.set(id, { id: role.game.newId(), num });
      } else addResource(role, id, num);
      const { name, quality } = item ?? TABLES.resources.get(id)!;
      const reward = { base_id: id, num: numberToLong(num), quality, lv: 0, name };
      return id === ResourceId.PlayerExperience ? [reward, ...checkLevel(role)] : [reward];
    });
}

/** Turns experience into levels, with what each of them brings. */
function checkLevel(role: Role): t_reward[] {
  const rewards: t_reward[] = [];
  // One grant can bring several levels. From level 1, with costs of 100 and 120, 250 experience
  // leads to level 3 and leaves 30. The loop ends when the rest is too small or no further level
  // exists.
  for (;;) {
    const next = TABLES.heroLevels.get(role.profile.level + 1);
    if (!next || amountOf(role, ResourceId.PlayerExperience) < next.cost) return rewards;
    addResource(role, ResourceId.PlayerExperience, -next.cost);
    // The level and the experience are settled before the goods are granted, because these may
    // hold experience themselves and lead back here; the inner call must not count the same level
    // again.
    role.profile.level = next.id;
    rewards.push(...grant(role, next.reward));
  }
}

/**
 * Calls make anew for each entry, so each one is a separate piece.
 */
const repeat = <T>(count: number, make: () => T) => Array.from({ length: count }, make);

export const pieceReward = ({ baseId, quality }: Piece): t_reward => ({
  base_id: baseId,
  num: numberToLong(1),
  quality,
  lv: 0,
  name: TABLES.equipment.get(baseId)!.name,
});

/** Whether any of these would go into the equipment bag. */
export const holdsEquipment = (goods: readonly Goods[]) =>
  goods.some(({ id }) => TABLES.equipment.has(id) || !!TABLES.items.get(id)?.args.length);

/** One entry a kind, in place of many small ones. */
export function sumRewards(rewards: readonly t_reward[]): t_reward[] {
  const sums = new Map<number, t_reward>();
  const pieces: t_reward[] = [];
  for (const reward of rewards) {
    const id = reward.base_id!;
    // Pieces stay single entries even if their base ids are equal, and they come after the sums.
    // Rewards of 30 and 20 of one resource become one entry of 50.
    if (TABLES.equipment.has(id)) pieces.push(reward);
    else
      sums.set(id, {
        ...reward,
        num: numberToLong(longToNumber(sums.get(id)?.num) + longToNumber(reward.num)),
      });
  }
  return [...sums.values(), ...pieces];
}

/**
 * Lists every resource of the table, with 0 for those the player never had.
 */
const resourceList = ({ goods }: Role) => ({
  list: [...TABLES.resources.keys()].map((id) => ({ id, num: numberToLong(goods.resources.get(id) ?? 0) })),
});

const itemList = ({ goods }: Role) =>
  [...goods.items].map(([base_id, { id, num }]) => ({
    id: numberToLong(id),
    base_id,
    num: numberToLong(num),
  }));

/** The client takes the whole list each time. */
const resourcesMirror = mirroredMessage('resource_update', resourceList);
export const repeatResources = (role: Role) => role.repeats.push([resourcesMirror, 'resource_update']);

export const goodsMirrors: readonly Mirror[] = [
  resourcesMirror,
  mirroredRows('base_id', itemList, ({ added, updated }, push) =>
    push('item_update', { add_list: added, update_list: updated }),
  ),
];

export const goodsHandlers = {
  item_info: (role) => ({ list: itemList(role) }),
  resource_info: resourceList,
} satisfies Handlers;
