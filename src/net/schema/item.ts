/** Items, resources, advertisements, equipment and the shop. */
import { t_equip, t_player_equip, t_resource, t_reward } from './common';
import { type Body, bool, int32, int64, int64List, message, record, recordList } from './message';

/**
 * As with equipment, id and base_id are separate: deletions in s2c_item_update list int64 values,
 * which match the type of id and not that of base_id.
 */
export const t_item = message({ id: int64(1), base_id: int32(2), num: int64(3) });
export type t_item = Body<typeof t_item>;

export const c2s_item_info = message({});
export type c2s_item_info = Body<typeof c2s_item_info>;

export const s2c_item_info = message({ list: recordList(1, t_item) });
export type s2c_item_info = Body<typeof s2c_item_info>;

/**
 * A change set in three parts. Added and updated entries come as full records, deleted ones merely
 * as ids, so the receiver must keep its items findable by id.
 */
export const s2c_item_update = message({
  add_list: recordList(1, t_item),
  update_list: recordList(2, t_item),
  del_list: int64List(3),
});
export type s2c_item_update = Body<typeof s2c_item_update>;

export const c2s_resource_info = message({});
export type c2s_resource_info = Body<typeof c2s_resource_info>;

export const s2c_resource_info = message({ list: recordList(1, t_resource) });
export type s2c_resource_info = Body<typeof s2c_resource_info>;

/**
 * Has the same shape as the full answer above, but arrives unasked under its own id, 12012 instead
 * of 12011.
 */
export const s2c_resource_update = message({ list: recordList(1, t_resource) });
export type s2c_resource_update = Body<typeof s2c_resource_update>;

/**
 * Counts per advertisement. The overall daily and total counts stand beside the list in
 * s2c_advertisement_info and are sent again with each reward reply.
 */
export const t_advertisement = message({ base_id: int32(1), times: int32(2) });
export type t_advertisement = Body<typeof t_advertisement>;

export const c2s_advertisement_info = message({});
export type c2s_advertisement_info = Body<typeof c2s_advertisement_info>;

export const s2c_advertisement_info = message({
  daily_times: int32(1),
  total_times: int32(2),
  list: recordList(3, t_advertisement),
});
export type s2c_advertisement_info = Body<typeof s2c_advertisement_info>;

/**
 * The advertisement_ records are not messages with a protocol id of their own; they exist as parts
 * of c2s_advertisement_reward.
 */
export const advertisement_shop = message({ base_id: int32(1) });
export type advertisement_shop = Body<typeof advertisement_shop>;

/**
 * Holds the int64 id of one piece of equipment, as c2s_equip_strength does, and not a base_id.
 */
export const advertisement_equip_strength = message({ id: int64(1) });
export type advertisement_equip_strength = Body<typeof advertisement_equip_strength>;

export const advertisement_seven_day_sign = message({ base_id: int32(1) });
export type advertisement_seven_day_sign = Body<typeof advertisement_seven_day_sign>;

/**
 * An empty record has no details to give, so the field that holds it is the whole information.
 */
export const advertisement_battle_pass = message({});
export type advertisement_battle_pass = Body<typeof advertisement_battle_pass>;

export const advertisement_main_stage_sweep = message({});
export type advertisement_main_stage_sweep = Body<typeof advertisement_main_stage_sweep>;

export const advertisement_dungeon_times = message({});
export type advertisement_dungeon_times = Body<typeof advertisement_dungeon_times>;

/**
 * Refers to a battle by its int64 battle_id, whereas the sweep record above needs no reference at
 * all.
 */
export const advertisement_main_stage_double_reward = message({ battle_id: int64(1) });
export type advertisement_main_stage_double_reward = Body<typeof advertisement_main_stage_double_reward>;

export const advertisement_talent_draw = message({});
export type advertisement_talent_draw = Body<typeof advertisement_talent_draw>;

/**
 * One request serves eight purposes, each with a record of its own from field 11 on. The schema
 * does not tie type to the matching record, so the sender must keep the two in agreement. In
 * protobuf, field 15 still has a one-byte tag (15 * 8 + 2 = 122), while field 16 gives 130 and
 * takes two bytes.
 */
export const c2s_advertisement_reward = message({
  base_id: int32(1),
  type: int32(2),
  shop_info: record(11, advertisement_shop),
  equip_strength_info: record(12, advertisement_equip_strength),
  seven_day_sign_info: record(13, advertisement_seven_day_sign),
  battle_pass_info: record(14, advertisement_battle_pass),
  main_stage_sweep_info: record(15, advertisement_main_stage_sweep),
  dungeon_times_info: record(16, advertisement_dungeon_times),
  main_stage_double_reward_info: record(17, advertisement_main_stage_double_reward),
  talent_draw_info: record(18, advertisement_talent_draw),
});
export type c2s_advertisement_reward = Body<typeof c2s_advertisement_reward>;

/**
 * Returns one changed entry together with the new overall counts, so the client can update its
 * state without asking for the full list again.
 */
export const s2c_advertisement_reward = message({
  ret: int32(1),
  update: record(2, t_advertisement),
  daily_times: int32(3),
  total_times: int32(4),
});
export type s2c_advertisement_reward = Body<typeof s2c_advertisement_reward>;

export const c2s_equip_info = message({});
export type c2s_equip_info = Body<typeof c2s_equip_info>;

/**
 * Two lists with different records: list holds full t_equip entries, equip_list holds the short
 * entries by position. The latter is later replaced or amended through s2c_equip_list_update.
 */
export const s2c_equip_info = message({
  list: recordList(1, t_equip),
  equip_list: recordList(2, t_player_equip),
  capacity: int32(3),
  size: int32(4),
  times: int32(5),
  diamond_times: int32(6),
});
export type s2c_equip_info = Body<typeof s2c_equip_info>;

/**
 * Works like s2c_item_update, with the size added. The capacity is not part of it and comes with
 * s2c_equip_info or the reply to an expansion.
 */
export const s2c_equip_update = message({
  add_list: recordList(1, t_equip),
  update_list: recordList(2, t_equip),
  del_list: int64List(3),
  size: int32(4),
});
export type s2c_equip_update = Body<typeof s2c_equip_update>;

/**
 * One request covers both actions, and action_type says which is meant. The reply carries nothing
 * but a number, so the new position entries have to come from elsewhere, such as
 * s2c_equip_list_update.
 */
export const c2s_equip_wear_or_take_off = message({ id: int64(1), action_type: int32(2) });
export type c2s_equip_wear_or_take_off = Body<typeof c2s_equip_wear_or_take_off>;

export const s2c_equip_wear_or_take_off = message({ ret: int32(1) });
export type s2c_equip_wear_or_take_off = Body<typeof s2c_equip_wear_or_take_off>;

export const s2c_equip_list_update = message({ equip_list: recordList(1, t_player_equip) });
export type s2c_equip_list_update = Body<typeof s2c_equip_list_update>;

export const c2s_equip_decompose = message({ id: int64(1) });
export type c2s_equip_decompose = Body<typeof c2s_equip_decompose>;

export const s2c_equip_decompose = message({ reward_list: recordList(1, t_reward) });
export type s2c_equip_decompose = Body<typeof s2c_equip_decompose>;

/**
 * Sends a lock state and not a toggle, so repeating the request asks for the same state again.
 */
export const c2s_equip_lock_or_unlock = message({ id: int64(1), is_locked: bool(2) });
export type c2s_equip_lock_or_unlock = Body<typeof c2s_equip_lock_or_unlock>;

export const s2c_equip_lock_or_unlock = message({ ret: int32(1) });
export type s2c_equip_lock_or_unlock = Body<typeof s2c_equip_lock_or_unlock>;

/**
 * Takes several ids in one int64List, unlike the other equipment requests, which name a single id
 * or none.
 */
export const c2s_equip_compose = message({ id_list: int64List(1) });
export type c2s_equip_compose = Body<typeof c2s_equip_compose>;

export const s2c_equip_compose = message({ ret: int32(1), equip: record(2, t_equip) });
export type s2c_equip_compose = Body<typeof s2c_equip_compose>;

export const c2s_equip_one_click_compose = message({});
export type c2s_equip_one_click_compose = Body<typeof c2s_equip_one_click_compose>;

/**
 * Returns a list of equipment, where the reply to a single composition has one record; both use
 * field 2, so the two codecs must not be exchanged.
 */
export const s2c_equip_one_click_compose = message({ ret: int32(1), list: recordList(2, t_equip) });
export type s2c_equip_one_click_compose = Body<typeof s2c_equip_one_click_compose>;

export const c2s_equip_expand_capacity = message({});
export type c2s_equip_expand_capacity = Body<typeof c2s_equip_expand_capacity>;

/**
 * The fields capacity and times also occur in s2c_equip_info, but under the numbers 3 and 5
 * instead of 2 and 3.
 */
export const s2c_equip_expand_capacity = message({ ret: int32(1), capacity: int32(2), times: int32(3) });
export type s2c_equip_expand_capacity = Body<typeof s2c_equip_expand_capacity>;

/**
 * Holds the purchase count for a base_id and no price or contents.
 */
export const t_shop_item = message({ base_id: int32(1), buy_times: int32(2) });
export type t_shop_item = Body<typeof t_shop_item>;

export const c2s_shop_info = message({});
export type c2s_shop_info = Body<typeof c2s_shop_info>;

export const s2c_shop_info = message({ list: recordList(1, t_shop_item) });
export type s2c_shop_info = Body<typeof s2c_shop_info>;

/**
 * Sends the base_id and a number; what was obtained comes back as reward_list, while changed
 * purchase counts have their own push, s2c_shop_update.
 */
export const c2s_shop_buy = message({ base_id: int32(1), num: int32(2) });
export type c2s_shop_buy = Body<typeof c2s_shop_buy>;

export const s2c_shop_buy = message({ reward_list: recordList(1, t_reward) });
export type s2c_shop_buy = Body<typeof s2c_shop_buy>;

export const s2c_shop_update = message({ list: recordList(1, t_shop_item) });
export type s2c_shop_update = Body<typeof s2c_shop_update>;

/**
 * Identical in shape to c2s_equip_strength; the ids 12051 and 12052 alone separate the two
 * requests.
 */
export const c2s_equip_strength_diamond = message({ id: int64(1) });
export type c2s_equip_strength_diamond = Body<typeof c2s_equip_strength_diamond>;

/**
 * Answers with the diamond_times that s2c_equip_info also carries, and not with a ret as most
 * short replies here do.
 */
export const s2c_equip_strength_diamond = message({ diamond_times: int32(1) });
export type s2c_equip_strength_diamond = Body<typeof s2c_equip_strength_diamond>;

/**
 * The id must be given as the type that int64 expects: the string '5' is refused when encoding,
 * and nothing is sent.
 */
export const c2s_equip_strength = message({ id: int64(1) });
export type c2s_equip_strength = Body<typeof c2s_equip_strength>;

export const s2c_equip_strength = message({ ret: int32(1) });
export type s2c_equip_strength = Body<typeof s2c_equip_strength>;
