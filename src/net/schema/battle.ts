/** What the server decides about a battle: its admission, drops, settlement and progress. */
import { t_attr, t_equip, t_reward, t_skill } from './common';
import { type Body, bool, int32, int64, message, record, recordList } from './message';

/**
 * A request without fields. The protocol id in the envelope carries its whole meaning.
 */
export const c2s_main_stage_info = message({});
export type c2s_main_stage_info = Body<typeof c2s_main_stage_info>;

/**
 * The mask is one int32, so it has room for at most 32 flags.
 */
export const t_main_stage_progress = message({
  stage_id: int32(1),
  passed: bool(2),
  best_hp_rate: int32(3),
  claimed_reward_mask: int32(4),
});
export type t_main_stage_progress = Body<typeof t_main_stage_progress>;

/**
 * Carries one progress record per list entry, whereas s2c_main_stage_update brings a single record
 * to merge into this list.
 */
export const s2c_main_stage_info = message({
  stage_id: int32(1),
  show_stage_id: int32(2),
  sweep_times: int32(3),
  list: recordList(4, t_main_stage_progress),
  sweep_stage_id: int32(5),
});
export type s2c_main_stage_info = Body<typeof s2c_main_stage_info>;

export const c2s_main_stage_enter = message({ stage_id: int32(1) });
export type c2s_main_stage_enter = Body<typeof c2s_main_stage_enter>;

/**
 * The int64 id and the int32 base_id are different things and must not be swapped.
 * c2s_main_stage_kill_monster sends a monster_id of the same int64 type as id.
 */
export const t_main_stage_monster = message({
  id: int64(1),
  base_id: int32(2),
  type: int32(3),
  move_type: int32(4),
  enter_type: int32(5),
  atk_strategy: int32(6),
  lv: int32(7),
  attr_list: recordList(8, t_attr),
});
export type t_main_stage_monster = Body<typeof t_main_stage_monster>;

/**
 * The records nest from the inside out: monster, batch, wave. They must be declared in this order,
 * because recordList receives the inner codec while the module loads, and a constant used before
 * its declaration throws.
 */
export const t_main_stage_spawn_batch = message({
  batch_index: int32(1),
  spawn_offset_seconds: int32(2),
  monster_list: recordList(3, t_main_stage_monster),
});
export type t_main_stage_spawn_batch = Body<typeof t_main_stage_spawn_batch>;

export const t_main_stage_wave = message({
  wave_index: int32(1),
  batch_list: recordList(2, t_main_stage_spawn_batch),
});
export type t_main_stage_wave = Body<typeof t_main_stage_wave>;

/**
 * The fighter's side of a battle, built entirely from shared records plus an id. Both enter
 * replies embed it.
 */
export const t_battle_player = message({
  id: int64(1),
  attr_list: recordList(2, t_attr),
  skill_list: recordList(3, t_skill),
  equip_list: recordList(4, t_equip),
});
export type t_battle_player = Body<typeof t_battle_player>;

/**
 * Delivers the complete set-up at once: wave_list holds waves, each wave holds batches, and each
 * batch holds its monsters. The battle_id has to be kept, since the kill and settle requests for
 * the stage carry one.
 */
export const s2c_main_stage_enter = message({
  battle_id: int64(1),
  stage_id: int32(2),
  monster_num: int32(3),
  wave_list: recordList(4, t_main_stage_wave),
  player: record(5, t_battle_player),
});
export type s2c_main_stage_enter = Body<typeof s2c_main_stage_enter>;

/**
 * Names the battle as well as the monster; both are int64.
 */
export const c2s_main_stage_kill_monster = message({ battle_id: int64(1), monster_id: int64(2) });
export type c2s_main_stage_kill_monster = Body<typeof c2s_main_stage_kill_monster>;

export const s2c_main_stage_kill_monster = message({ list: recordList(1, t_reward) });
export type s2c_main_stage_kill_monster = Body<typeof s2c_main_stage_kill_monster>;

/**
 * Reports max_hp and hp besides the outcome type. The dungeon counterpart lacks these two fields,
 * so the two settle requests are not interchangeable.
 */
export const c2s_main_stage_settle = message({
  battle_id: int64(1),
  type: int32(2),
  max_hp: int32(3),
  hp: int32(4),
});
export type c2s_main_stage_settle = Body<typeof c2s_main_stage_settle>;

export const s2c_main_stage_settle = message({ list: recordList(1, t_reward) });
export type s2c_main_stage_settle = Body<typeof s2c_main_stage_settle>;

/**
 * Refers to a stage and not to a battle, so no battle_id is needed.
 */
export const c2s_main_stage_reward = message({ stage_id: int32(1), type: int32(2) });
export type c2s_main_stage_reward = Body<typeof c2s_main_stage_reward>;

export const s2c_main_stage_reward = message({ list: recordList(1, t_reward) });
export type s2c_main_stage_reward = Body<typeof s2c_main_stage_reward>;

/**
 * The client does not name a stage here; the reply states which stage_id was swept, how many times
 * and at what stamina cost.
 */
export const c2s_main_stage_sweep = message({});
export type c2s_main_stage_sweep = Body<typeof c2s_main_stage_sweep>;

export const s2c_main_stage_sweep = message({
  stage_id: int32(1),
  times: int32(2),
  cost_stamina: int32(3),
  list: recordList(4, t_reward),
});
export type s2c_main_stage_sweep = Body<typeof s2c_main_stage_sweep>;

/**
 * The field numbers differ from those in s2c_main_stage_info: sweep_stage_id is 3 here but 5
 * there. Copying a declaration from one to the other would therefore break decoding.
 */
export const s2c_main_stage_update = message({
  stage_id: int32(1),
  show_stage_id: int32(2),
  sweep_stage_id: int32(3),
  update: record(4, t_main_stage_progress),
});
export type s2c_main_stage_update = Body<typeof s2c_main_stage_update>;

export const c2s_dungeon_info = message({});
export type c2s_dungeon_info = Body<typeof c2s_dungeon_info>;

/**
 * One entry per list element, keyed by type and not by a dungeon_id as in the enter and sweep
 * requests.
 */
export const t_dungeon = message({
  type: int32(1),
  pass_id: int32(2),
  times: int32(3),
  total_times: int32(4),
});
export type t_dungeon = Body<typeof t_dungeon>;

export const s2c_dungeon_info = message({ list: recordList(1, t_dungeon) });
export type s2c_dungeon_info = Body<typeof s2c_dungeon_info>;

export const c2s_dungeon_enter = message({ dungeon_id: int32(1) });
export type c2s_dungeon_enter = Body<typeof c2s_dungeon_enter>;

/**
 * Mirrors s2c_main_stage_enter field by field, with dungeon_id in place of stage_id. It reuses the
 * wave and player records, so a change to those affects both kinds of battle.
 */
export const s2c_dungeon_enter = message({
  battle_id: int64(1),
  dungeon_id: int32(2),
  monster_num: int32(3),
  wave_list: recordList(4, t_main_stage_wave),
  player: record(5, t_battle_player),
});
export type s2c_dungeon_enter = Body<typeof s2c_dungeon_enter>;

export const c2s_dungeon_kill_monster = message({ battle_id: int64(1), monster_id: int64(2) });
export type c2s_dungeon_kill_monster = Body<typeof c2s_dungeon_kill_monster>;

export const s2c_dungeon_kill_monster = message({ list: recordList(1, t_reward) });
export type s2c_dungeon_kill_monster = Body<typeof s2c_dungeon_kill_monster>;

/**
 * Sends no hit points, unlike the settle request of the main stage.
 */
export const c2s_dungeon_settle = message({ battle_id: int64(1), type: int32(2) });
export type c2s_dungeon_settle = Body<typeof c2s_dungeon_settle>;

export const s2c_dungeon_settle = message({ list: recordList(1, t_reward) });
export type s2c_dungeon_settle = Body<typeof s2c_dungeon_settle>;

export const c2s_dungeon_sweep = message({ dungeon_id: int32(1) });
export type c2s_dungeon_sweep = Body<typeof c2s_dungeon_sweep>;

/**
 * The rewards are field 2 here, after the dungeon_id, while the kill and settle replies have them
 * as field 1.
 */
export const s2c_dungeon_sweep = message({ dungeon_id: int32(1), list: recordList(2, t_reward) });
export type s2c_dungeon_sweep = Body<typeof s2c_dungeon_sweep>;

/**
 * A single record, to be merged into the list that s2c_dungeon_info delivered.
 */
export const s2c_dungeon_update = message({ update: record(1, t_dungeon) });
export type s2c_dungeon_update = Body<typeof s2c_dungeon_update>;
