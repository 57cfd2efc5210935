/** The envelope of every frame, and the records that several families of messages share. */
import { type Body, bool, bytes, int32, int64, int64List, message, recordList, text } from './message';

/**
 * The body travels as opaque bytes in data, encoded beforehand by its own codec, and cmd decides
 * which codec reads it. That is why an error_code can still be read when the body cannot.
 */
export const PB_MESSAGE = message({
  cmd: int32(1),
  data: bytes(2),
  error_code: int32(3),
  timestamp_ms: int64(4),
  err_msg: text(5),
});
export type PB_MESSAGE = Body<typeof PB_MESSAGE>;

/**
 * Values are int64 while ids are int32; amounts in t_resource and t_reward follow the same split.
 */
export const t_attr = message({ id: int32(1), val: int64(2) });
export type t_attr = Body<typeof t_attr>;

export const t_resource = message({ id: int32(1), num: int64(2) });
export type t_resource = Body<typeof t_resource>;

export const t_reward = message({
  base_id: int32(1),
  num: int64(2),
  quality: int32(3),
  lv: int32(4),
  name: text(5),
});
export type t_reward = Body<typeof t_reward>;

export const t_equip_affix = message({ base_id: int32(1), args: int64List(2) });
export type t_equip_affix = Body<typeof t_equip_affix>;

/**
 * The int64 id is what equipment requests send, whereas base_id is a separate int32.
 */
export const t_equip = message({
  id: int64(1),
  base_id: int32(2),
  main_attr: recordList(3, t_attr),
  fight: int64(4),
  quality: int32(5),
  is_locked: bool(6),
  affix_list: recordList(7, t_equip_affix),
  fixed_attr: recordList(8, t_attr),
  strength_lv: int32(9),
  extra_prob: int32(10),
});
export type t_equip = Body<typeof t_equip>;

/**
 * Ties a position to an item by id and repeats its base_id; the remaining details are found in
 * t_equip.
 */
export const t_player_equip = message({ pos: int32(1), id: int64(2), base_id: int32(3) });
export type t_player_equip = Body<typeof t_player_equip>;

export const t_skill = message({ id: int32(1), lv: int32(2) });
export type t_skill = Body<typeof t_skill>;
