/** The seven-day sign-in and the battle pass. */
import { t_reward } from './common';
import { type Body, int32, message, recordList } from './message';

/**
 * Each message is declared twice under one name: the constant is the codec, the type is the body
 * it handles. The numbers are protobuf field numbers and form the contract with the server. A
 * property can be renamed without touching the frames, but a changed number makes old and new ends
 * misread each other.
 */
export const t_seven_day_sign = message({ base_id: int32(1), status: int32(2), ad_status: int32(3) });
export type t_seven_day_sign = Body<typeof t_seven_day_sign>;

export const t_battle_pass_reward = message({
  base_id: int32(1),
  base_status: int32(2),
  more_status: int32(3),
});
export type t_battle_pass_reward = Body<typeof t_battle_pass_reward>;

export const t_battle_pass_task = message({ base_id: int32(1), progress: int32(2), status: int32(3) });
export type t_battle_pass_task = Body<typeof t_battle_pass_task>;

export const c2s_seven_day_sign_info = message({});
export type c2s_seven_day_sign_info = Body<typeof c2s_seven_day_sign_info>;

/**
 * Both timestamps are int32, whose largest value is 2147483647. That is too small for current Unix
 * time in milliseconds, so do not compare them directly with Date.now().
 */
export const s2c_seven_day_sign_info = message({
  list: recordList(1, t_seven_day_sign),
  sign_phase: int32(2),
  start_timestamp: int32(3),
  end_timestamp: int32(4),
});
export type s2c_seven_day_sign_info = Body<typeof s2c_seven_day_sign_info>;

export const c2s_seven_day_sign_reward = message({ base_id: int32(1) });
export type c2s_seven_day_sign_reward = Body<typeof c2s_seven_day_sign_reward>;

export const s2c_seven_day_sign_reward = message({ reward_list: recordList(1, t_reward) });
export type s2c_seven_day_sign_reward = Body<typeof s2c_seven_day_sign_reward>;

/**
 * Brings entries alone; the phase and the two timestamps come with s2c_seven_day_sign_info.
 */
export const s2c_seven_day_sign_update = message({ list: recordList(1, t_seven_day_sign) });
export type s2c_seven_day_sign_update = Body<typeof s2c_seven_day_sign_update>;

export const c2s_battle_pass_info = message({});
export type c2s_battle_pass_info = Body<typeof c2s_battle_pass_info>;

/**
 * The whole state of the pass. Later changes arrive in three separate pushes, for rewards, tasks
 * and progress, so a client must merge each into its own part of this state.
 */
export const s2c_battle_pass_info = message({
  period: int32(1),
  lv: int32(2),
  exp: int32(3),
  reward_list: recordList(4, t_battle_pass_reward),
  task_list: recordList(5, t_battle_pass_task),
});
export type s2c_battle_pass_info = Body<typeof s2c_battle_pass_info>;

export const c2s_battle_pass_base_reward = message({ base_id: int32(1) });
export type c2s_battle_pass_base_reward = Body<typeof c2s_battle_pass_base_reward>;

export const s2c_battle_pass_base_reward = message({ reward_list: recordList(1, t_reward) });
export type s2c_battle_pass_base_reward = Body<typeof s2c_battle_pass_base_reward>;

/**
 * Has the same shape as the base request; the protocol id, 13013 instead of 13012, is what tells
 * them apart.
 */
export const c2s_battle_pass_more_reward = message({ base_id: int32(1) });
export type c2s_battle_pass_more_reward = Body<typeof c2s_battle_pass_more_reward>;

export const s2c_battle_pass_more_reward = message({ reward_list: recordList(1, t_reward) });
export type s2c_battle_pass_more_reward = Body<typeof s2c_battle_pass_more_reward>;

/**
 * Field numbers count per message: this list is field 1 here and field 4 in s2c_battle_pass_info.
 */
export const s2c_battle_pass_reward_update = message({ list: recordList(1, t_battle_pass_reward) });
export type s2c_battle_pass_reward_update = Body<typeof s2c_battle_pass_reward_update>;

export const s2c_battle_pass_task_update = message({ list: recordList(1, t_battle_pass_task) });
export type s2c_battle_pass_task_update = Body<typeof s2c_battle_pass_task_update>;

export const c2s_battle_pass_task_reward = message({ base_id: int32(1) });
export type c2s_battle_pass_task_reward = Body<typeof c2s_battle_pass_task_reward>;

/**
 * Unlike the two reward replies above, this one carries a single number and no reward list.
 */
export const s2c_battle_pass_task_reward = message({ ret: int32(1) });
export type s2c_battle_pass_task_reward = Body<typeof s2c_battle_pass_task_reward>;

export const s2c_battle_pass_progress_update = message({ period: int32(1), lv: int32(2), exp: int32(3) });
export type s2c_battle_pass_progress_update = Body<typeof s2c_battle_pass_progress_update>;
