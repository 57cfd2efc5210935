/** The player's own record, mail, codes, skills, talents, open features, badges and the guide. */
import { t_attr, t_reward, t_skill } from './common';
import {
  type Body,
  int32,
  int32List,
  int64,
  int64List,
  message,
  record,
  recordList,
  text,
  textList,
} from './message';

/**
 * Arguments travel as texts, numbers too: `['101', '5']` becomes two entries, each behind its own
 * tag `12`. An empty `arg_list` writes nothing and decodes to undefined.
 */
export const c2s_gm_code = message({ code: text(1), arg_list: textList(2) });
export type c2s_gm_code = Body<typeof c2s_gm_code>;

export const s2c_gm_code = message({ text: text(1) });
export type s2c_gm_code = Body<typeof s2c_gm_code>;

export const s2c_kick_player = message({});
export type s2c_kick_player = Body<typeof s2c_kick_player>;

export const c2s_player_info = message({});
export type c2s_player_info = Body<typeof c2s_player_info>;

/**
 * The numbers hold for this message alone. The smaller updates below number the same members anew:
 * `lv` is 3 here but 1 in `s2c_player_lv_update`, so bytes can't be read with the other type.
 */
export const s2c_player_info = message({
  id: int64(1),
  name: text(2),
  lv: int32(3),
  base_hero_id: int32(4),
  fight: int64(5),
  next_modify_name_timestamp: int32(6),
  stamina_timestamp: int32(7),
  attr_list: recordList(8, t_attr),
});
export type s2c_player_info = Body<typeof s2c_player_info>;

export const c2s_player_modify_name = message({ name: text(1) });
export type c2s_player_modify_name = Body<typeof c2s_player_modify_name>;

/**
 * The timestamp is member 2 here and member 6 in `s2c_player_info`; the shared name does not make
 * the two interchangeable on the wire.
 */
export const s2c_player_modify_name = message({ name: text(1), next_modify_name_timestamp: int32(2) });
export type s2c_player_modify_name = Body<typeof s2c_player_modify_name>;

export const s2c_player_lv_update = message({ lv: int32(1) });
export type s2c_player_lv_update = Body<typeof s2c_player_lv_update>;

/**
 * `fight` is a `Long` here as in `s2c_player_info`, so compare it by value: two decoded objects
 * are never identical with `===`.
 */
export const s2c_player_fight_update = message({ fight: int64(1) });
export type s2c_player_fight_update = Body<typeof s2c_player_fight_update>;

export const s2c_player_stamina_timestamp_update = message({ stamina_timestamp: int32(1) });
export type s2c_player_stamina_timestamp_update = Body<typeof s2c_player_stamina_timestamp_update>;

export const s2c_player_attr_update = message({ attr_list: recordList(1, t_attr) });
export type s2c_player_attr_update = Body<typeof s2c_player_attr_update>;

/**
 * Serves the full list and the updates alike, so a changed number alters both. Despite its
 * singular name, `reward` is a list: each reward is an entry behind tag 34 (4 * 8 + 2), and a mail
 * without rewards decodes with `reward` undefined.
 */
export const t_player_mail = message({
  id: int64(1),
  title: text(2),
  content: text(3),
  reward: recordList(4, t_reward),
  status: int32(5),
  create_timestamp: int32(6),
  end_timestamp: int32(7),
});
export type t_player_mail = Body<typeof t_player_mail>;

/**
 * Encodes to no bytes at all, like every message without members. Its kind can't be told from the
 * body and has to come from the envelope, where `PB_MESSAGE` has `cmd` beside `data`.
 */
export const c2s_player_mail_info = message({});
export type c2s_player_mail_info = Body<typeof c2s_player_mail_info>;

export const s2c_player_mail_info = message({ mail_list: recordList(1, t_player_mail) });
export type s2c_player_mail_info = Body<typeof s2c_player_mail_info>;

export const c2s_player_mail_read = message({ id: int64(1) });
export type c2s_player_mail_read = Body<typeof c2s_player_mail_read>;

export const s2c_player_mail_read = message({ ret: int32(1) });
export type s2c_player_mail_read = Body<typeof s2c_player_mail_read>;

/**
 * An id of zero is still written, as `08 00`, and differs from an id left out, which gives an
 * empty body.
 */
export const c2s_player_mail_reward = message({ id: int64(1) });
export type c2s_player_mail_reward = Body<typeof c2s_player_mail_reward>;

/**
 * Has no `ret`, unlike the answers to reading and deleting. An empty reward list leaves the body
 * empty, so a reader sees undefined in both cases.
 */
export const s2c_player_mail_reward = message({ reward: recordList(1, t_reward) });
export type s2c_player_mail_reward = Body<typeof s2c_player_mail_reward>;

/**
 * Names no mail, unlike the requests to read one or to take its reward; a caller can't pick a
 * single mail with it.
 */
export const c2s_player_mail_delete = message({});
export type c2s_player_mail_delete = Body<typeof c2s_player_mail_delete>;

export const s2c_player_mail_delete = message({ ret: int32(1) });
export type s2c_player_mail_delete = Body<typeof s2c_player_mail_delete>;

/**
 * The two lists behave differently when empty. `update_list` has one entry a mail and vanishes,
 * while `del_list` is packed and still goes out as `12 00`, coming back as `[]`. The ids 5 and 300
 * share one run: `12 03 05 ac 02`.
 */
export const s2c_player_mail_update = message({
  update_list: recordList(1, t_player_mail),
  del_list: int64List(2),
});
export type s2c_player_mail_update = Body<typeof s2c_player_mail_update>;

export const t_guarantee = message({ base_id: int32(1), times: int32(2) });
export type t_guarantee = Body<typeof t_guarantee>;

export const c2s_guarantee_info = message({});
export type c2s_guarantee_info = Body<typeof c2s_guarantee_info>;

/**
 * Has the same layout as `s2c_guarantee_update`, so equal lists give equal bytes; which of the two
 * has come must be known before decoding.
 */
export const s2c_guarantee_info = message({ list: recordList(1, t_guarantee) });
export type s2c_guarantee_info = Body<typeof s2c_guarantee_info>;

export const s2c_guarantee_update = message({ list: recordList(1, t_guarantee) });
export type s2c_guarantee_update = Body<typeof s2c_guarantee_update>;

export const c2s_redeem_code = message({ code: text(1) });
export type c2s_redeem_code = Body<typeof c2s_redeem_code>;

/**
 * Each member may be missing whatever `ret` holds, since decoding fills in no defaults; test
 * `info` and `reward_list` for undefined before use.
 */
export const s2c_redeem_code = message({
  ret: int32(1),
  info: text(2),
  reward_list: recordList(3, t_reward),
});
export type s2c_redeem_code = Body<typeof s2c_redeem_code>;

export const t_privilege = message({ base_id: int32(1), end_timestamp: int32(2) });
export type t_privilege = Body<typeof t_privilege>;

export const c2s_privilege_info = message({});
export type c2s_privilege_info = Body<typeof c2s_privilege_info>;

export const s2c_privilege_info = message({ list: recordList(1, t_privilege) });
export type s2c_privilege_info = Body<typeof s2c_privilege_info>;

/**
 * Member 1 is called `update_list` here and `list` in `s2c_privilege_info`. Decoding with the
 * wrong one of the two raises no error; it just puts the records under the other key.
 */
export const s2c_privilege_update = message({ update_list: recordList(1, t_privilege) });
export type s2c_privilege_update = Body<typeof s2c_privilege_update>;

/**
 * Nested two deep: skills in a page, pages in `s2c_skill_info` and `s2c_skill_update`. It must
 * stay above both, because they take its plan as they are built.
 */
export const t_skill_page = message({
  page_id: int32(1),
  used_points: int32(2),
  skill_list: recordList(3, t_skill),
});
export type t_skill_page = Body<typeof t_skill_page>;

export const c2s_skill_info = message({});
export type c2s_skill_info = Body<typeof c2s_skill_info>;

/**
 * The outer `page_id` and the one in each page are both member 1 and don't clash, since a nested
 * record is read within its own length by its own plan.
 */
export const s2c_skill_info = message({ page_id: int32(1), page_list: recordList(2, t_skill_page) });
export type s2c_skill_info = Body<typeof s2c_skill_info>;

export const c2s_skill_upgrade = message({ page_id: int32(1), skill_id: int32(2) });
export type c2s_skill_upgrade = Body<typeof c2s_skill_upgrade>;

export const s2c_skill_upgrade = message({ ret: int32(1) });
export type s2c_skill_upgrade = Body<typeof s2c_skill_upgrade>;

/**
 * A negative `stage` is legal on the wire but costs ten bytes, as int32 values are extended to 64
 * bits: -1 becomes `10`, nine times `ff`, then `01`.
 */
export const c2s_skill_reset = message({ page_id: int32(1), stage: int32(2) });
export type c2s_skill_reset = Body<typeof c2s_skill_reset>;

export const s2c_skill_reset = message({ ret: int32(1) });
export type s2c_skill_reset = Body<typeof s2c_skill_reset>;

export const c2s_skill_switch = message({ page_id: int32(1) });
export type c2s_skill_switch = Body<typeof c2s_skill_switch>;

/**
 * `ret` takes number 1, which moves `page_id` to 2, whereas the request has it as 1. Read with the
 * request's type, the result code would pass for a page.
 */
export const s2c_skill_switch = message({ ret: int32(1), page_id: int32(2) });
export type s2c_skill_switch = Body<typeof s2c_skill_switch>;

export const s2c_skill_update = message({ page_list: recordList(1, t_skill_page) });
export type s2c_skill_update = Body<typeof s2c_skill_update>;

export const t_talent = message({ base_id: int32(1), lv: int32(2) });
export type t_talent = Body<typeof t_talent>;

/**
 * `dice_list` is packed and keeps order, zeros and duplicates: `[3, 5, 3]` becomes `0a 03 03 05
 * 03`, so a position in it stays meaningful after decoding.
 */
export const t_talent_draw = message({ dice_list: int32List(1), reroll_times: int32(2), rate: int32(3) });
export type t_talent_draw = Body<typeof t_talent_draw>;

export const c2s_talent_info = message({});
export type c2s_talent_info = Body<typeof c2s_talent_info>;

/**
 * Mixes both list forms: `list` has an entry a record, `order_list` is one run of numbers. Only
 * the latter can arrive as an empty array.
 */
export const s2c_talent_info = message({
  times: int32(1),
  list: recordList(2, t_talent),
  draw_lv: int32(3),
  advanced_base_id: int32(4),
  order_list: int32List(5),
});
export type s2c_talent_info = Body<typeof s2c_talent_info>;

export const c2s_talent_draw = message({ num: int32(1) });
export type c2s_talent_draw = Body<typeof c2s_talent_draw>;

/**
 * `draw` is a single record: should it occur twice in the data, the later one replaces the earlier
 * whole, without merging their members.
 */
export const s2c_talent_draw = message({
  times: int32(1),
  list: recordList(2, t_talent),
  base_ids: int32List(3),
  draw: record(4, t_talent_draw),
});
export type s2c_talent_draw = Body<typeof s2c_talent_draw>;

/**
 * Index 0 is sent as `08 00`, so it can be told from a request without an index.
 */
export const c2s_talent_reroll = message({ index: int32(1) });
export type c2s_talent_reroll = Body<typeof c2s_talent_reroll>;

export const s2c_talent_reroll = message({ draw: record(1, t_talent_draw) });
export type s2c_talent_reroll = Body<typeof s2c_talent_reroll>;

export const c2s_talent_confirm = message({});
export type c2s_talent_confirm = Body<typeof c2s_talent_confirm>;

export const s2c_talent_confirm = message({ draw_lv: int32(1), advanced_base_id: int32(2) });
export type s2c_talent_confirm = Body<typeof s2c_talent_confirm>;

export const c2s_talent_activate = message({});
export type c2s_talent_activate = Body<typeof c2s_talent_activate>;

export const s2c_talent_activate = message({ draw_lv: int32(1), advanced_base_id: int32(2) });
export type s2c_talent_activate = Body<typeof s2c_talent_activate>;

export const c2s_func_open_info = message({});
export type c2s_func_open_info = Body<typeof c2s_func_open_info>;

/**
 * An empty list is sent as `0a 00` and arrives as `[]`, while undefined means that the member was
 * not sent. Code that treats both alike loses this difference.
 */
export const s2c_func_open_info = message({ open_list: int32List(1) });
export type s2c_func_open_info = Body<typeof s2c_func_open_info>;

/**
 * Two packed lists with numbers of their own; nothing in the encoding keeps an id from standing in
 * both, so the reader's order of applying them would decide.
 */
export const s2c_func_open_update = message({ update_list: int32List(1), close_list: int32List(2) });
export type s2c_func_open_update = Body<typeof s2c_func_open_update>;

/**
 * `args` takes `Long` values, not plain numbers. An empty list is kept as `12 00`, so `[]`
 * survives a round trip.
 */
export const t_red_point = message({ base_id: int32(1), args: int64List(2), status: int32(3) });
export type t_red_point = Body<typeof t_red_point>;

export const c2s_red_point_info = message({});
export type c2s_red_point_info = Body<typeof c2s_red_point_info>;

export const s2c_red_point_info = message({ list: recordList(1, t_red_point) });
export type s2c_red_point_info = Body<typeof s2c_red_point_info>;

export const s2c_red_point_update = message({ update_list: recordList(1, t_red_point) });
export type s2c_red_point_update = Body<typeof s2c_red_point_update>;

export const c2s_guide_info = message({});
export type c2s_guide_info = Body<typeof c2s_guide_info>;

/**
 * A sender may also give each number its own entry: `08 05 08 06` decodes to `[5, 6]`, just as the
 * packed `0a 02 05 06` does.
 */
export const s2c_guide_info = message({ group_list: int32List(1) });
export type s2c_guide_info = Body<typeof s2c_guide_info>;

export const s2c_guide_trigger = message({ group: int32(1) });
export type s2c_guide_trigger = Body<typeof s2c_guide_trigger>;

export const c2s_guide_step_finish = message({ group: int32(1), step: int32(2) });
export type c2s_guide_step_finish = Body<typeof c2s_guide_step_finish>;

export const s2c_guide_step_finish = message({ ret: int32(1) });
export type s2c_guide_step_finish = Body<typeof s2c_guide_step_finish>;
