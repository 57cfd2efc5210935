/** Logging in at a game server, the heartbeat and the resumption of a session. */
import { type Body, bool, int32, int64, message, record, recordList, text } from './message';

/**
 * Must stand above the messages that nest it: `message` takes the nested plan at once, when the
 * module loads, so a later declaration would throw on import.
 */
export const t_brief_player_info = message({
  id: int64(1),
  name: text(2),
  cli_pos: int32(3),
  base_hero_id: int32(4),
});
export type t_brief_player_info = Body<typeof t_brief_player_info>;

/**
 * Absence and a default value differ here: `is_white: false` goes out as `18 00`, while an
 * undefined member writes nothing.
 */
export const c2s_user_login = message({
  timestamp: int32(1),
  sign: text(2),
  is_white: bool(3),
  account_id: int64(4),
});
export type c2s_user_login = Body<typeof c2s_user_login>;

export const s2c_user_login = message({ ret: int32(1) });
export type s2c_user_login = Body<typeof s2c_user_login>;

export const c2s_player_list = message({});
export type c2s_player_list = Body<typeof c2s_player_list>;

/**
 * The list has no length of its own, just one entry a player, so an empty list writes no bytes and
 * comes back as undefined, not as `[]`.
 */
export const s2c_player_list = message({ list: recordList(1, t_brief_player_info) });
export type s2c_player_list = Body<typeof s2c_player_list>;

export const c2s_create_player = message({ base_hero_id: int32(1) });
export type c2s_create_player = Body<typeof c2s_create_player>;

export const s2c_create_player = message({ player: record(1, t_brief_player_info) });
export type s2c_create_player = Body<typeof s2c_create_player>;

export const c2s_start_game = message({ player_id: int64(1) });
export type c2s_start_game = Body<typeof c2s_start_game>;

export const s2c_start_game = message({ ret: int32(1), reconnect_token: text(2) });
export type s2c_start_game = Body<typeof s2c_start_game>;

export const c2s_heartbeat = message({});
export type c2s_heartbeat = Body<typeof c2s_heartbeat>;

/**
 * An int64 because a count of milliseconds outgrows a signed 32-bit number after about 25 days; it
 * decodes to a `Long`, not to a plain number.
 */
export const s2c_heartbeat = message({ timestamp_ms: int64(1) });
export type s2c_heartbeat = Body<typeof s2c_heartbeat>;

export const c2s_reconnect = message({ player_id: int64(1), reconnect_token: text(2) });
export type c2s_reconnect = Body<typeof c2s_reconnect>;

export const s2c_reconnect = message({ ret: int32(1), reconnect_token: text(2) });
export type s2c_reconnect = Body<typeof s2c_reconnect>;
