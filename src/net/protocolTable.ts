/*
 * Holds the single table that ties each message name to its numeric id, its direction and its
 * codecs, and derives everything else from it. The types compute request and reply bodies per
 * name, the two id maps give the prefixed names, and ProtoRegistry hands the codecs to a service.
 * A new message therefore needs one new row and no further edits here. The last import is made for
 * its side effects alone, and it runs after the schema modules imported above it.
 */
import * as activity from './schema/activity';
import * as battle from './schema/battle';
import * as item from './schema/item';
import * as login from './schema/login';
import type { Body, MessageType } from './schema/message';
import * as player from './schema/player';
import './schema/quickCodecs';

type Records = Record<string, unknown>;

/** The client asks and the server answers under the same id. */
function both<const I extends number, Q extends object, A extends object>(
  id: I,
  request: MessageType<Q>,
  reply: MessageType<A>,
) {
  // The const type parameter and "as const" keep the id and direction as literal types. With a
  // plain number as id, RequestBodyOf could no longer tell one request from another and would fall
  // back to object.
  return { id, dir: 'both', request, reply } as const;
}

/** The server speaks unasked. */
function push<const I extends number, A extends object>(id: I, reply: MessageType<A>) {
  // Leaves the request key out altogether instead of setting it to undefined: RequestName tests
  // for the key in the type, and install tests for the value at run time.
  return { id, dir: 's2c', reply } as const;
}

/** Every message that client and game server exchange, in ascending order of its id. */
export const PROTOCOL = {
  user_login: both(10001, login.c2s_user_login, login.s2c_user_login),
  player_list: both(10002, login.c2s_player_list, login.s2c_player_list),
  create_player: both(10003, login.c2s_create_player, login.s2c_create_player),
  start_game: both(10004, login.c2s_start_game, login.s2c_start_game),
  heartbeat: both(10005, login.c2s_heartbeat, login.s2c_heartbeat),
  reconnect: both(10006, login.c2s_reconnect, login.s2c_reconnect),
  gm_code: both(11001, player.c2s_gm_code, player.s2c_gm_code),
  kick_player: push(11002, player.s2c_kick_player),
  player_info: both(11021, player.c2s_player_info, player.s2c_player_info),
  player_modify_name: both(11022, player.c2s_player_modify_name, player.s2c_player_modify_name),
  player_lv_update: push(11023, player.s2c_player_lv_update),
  player_fight_update: push(11024, player.s2c_player_fight_update),
  player_stamina_timestamp_update: push(11025, player.s2c_player_stamina_timestamp_update),
  player_attr_update: push(11026, player.s2c_player_attr_update),
  player_mail_info: both(11031, player.c2s_player_mail_info, player.s2c_player_mail_info),
  player_mail_read: both(11032, player.c2s_player_mail_read, player.s2c_player_mail_read),
  player_mail_reward: both(11033, player.c2s_player_mail_reward, player.s2c_player_mail_reward),
  player_mail_delete: both(11034, player.c2s_player_mail_delete, player.s2c_player_mail_delete),
  player_mail_update: push(11035, player.s2c_player_mail_update),
  guarantee_info: both(11041, player.c2s_guarantee_info, player.s2c_guarantee_info),
  guarantee_update: push(11042, player.s2c_guarantee_update),
  skill_info: both(11051, player.c2s_skill_info, player.s2c_skill_info),
  skill_upgrade: both(11052, player.c2s_skill_upgrade, player.s2c_skill_upgrade),
  skill_reset: both(11053, player.c2s_skill_reset, player.s2c_skill_reset),
  skill_switch: both(11054, player.c2s_skill_switch, player.s2c_skill_switch),
  skill_update: push(11055, player.s2c_skill_update),
  talent_info: both(11061, player.c2s_talent_info, player.s2c_talent_info),
  talent_draw: both(11062, player.c2s_talent_draw, player.s2c_talent_draw),
  talent_reroll: both(11063, player.c2s_talent_reroll, player.s2c_talent_reroll),
  talent_confirm: both(11064, player.c2s_talent_confirm, player.s2c_talent_confirm),
  talent_activate: both(11065, player.c2s_talent_activate, player.s2c_talent_activate),
  func_open_info: both(11071, player.c2s_func_open_info, player.s2c_func_open_info),
  func_open_update: push(11072, player.s2c_func_open_update),
  red_point_info: both(11081, player.c2s_red_point_info, player.s2c_red_point_info),
  red_point_update: push(11082, player.s2c_red_point_update),
  guide_info: both(11091, player.c2s_guide_info, player.s2c_guide_info),
  guide_trigger: push(11092, player.s2c_guide_trigger),
  guide_step_finish: both(11093, player.c2s_guide_step_finish, player.s2c_guide_step_finish),
  redeem_code: both(11101, player.c2s_redeem_code, player.s2c_redeem_code),
  privilege_info: both(11121, player.c2s_privilege_info, player.s2c_privilege_info),
  privilege_update: push(11122, player.s2c_privilege_update),
  item_info: both(12001, item.c2s_item_info, item.s2c_item_info),
  item_update: push(12002, item.s2c_item_update),
  resource_info: both(12011, item.c2s_resource_info, item.s2c_resource_info),
  resource_update: push(12012, item.s2c_resource_update),
  advertisement_info: both(12021, item.c2s_advertisement_info, item.s2c_advertisement_info),
  advertisement_reward: both(12022, item.c2s_advertisement_reward, item.s2c_advertisement_reward),
  equip_info: both(12031, item.c2s_equip_info, item.s2c_equip_info),
  equip_update: push(12032, item.s2c_equip_update),
  equip_wear_or_take_off: both(12033, item.c2s_equip_wear_or_take_off, item.s2c_equip_wear_or_take_off),
  equip_list_update: push(12034, item.s2c_equip_list_update),
  equip_decompose: both(12035, item.c2s_equip_decompose, item.s2c_equip_decompose),
  equip_lock_or_unlock: both(12036, item.c2s_equip_lock_or_unlock, item.s2c_equip_lock_or_unlock),
  equip_compose: both(12037, item.c2s_equip_compose, item.s2c_equip_compose),
  equip_one_click_compose: both(12038, item.c2s_equip_one_click_compose, item.s2c_equip_one_click_compose),
  equip_expand_capacity: both(12039, item.c2s_equip_expand_capacity, item.s2c_equip_expand_capacity),
  shop_info: both(12041, item.c2s_shop_info, item.s2c_shop_info),
  shop_buy: both(12042, item.c2s_shop_buy, item.s2c_shop_buy),
  shop_update: push(12043, item.s2c_shop_update),
  equip_strength_diamond: both(12051, item.c2s_equip_strength_diamond, item.s2c_equip_strength_diamond),
  equip_strength: both(12052, item.c2s_equip_strength, item.s2c_equip_strength),
  seven_day_sign_info: both(13001, activity.c2s_seven_day_sign_info, activity.s2c_seven_day_sign_info),
  seven_day_sign_reward: both(13002, activity.c2s_seven_day_sign_reward, activity.s2c_seven_day_sign_reward),
  seven_day_sign_update: push(13003, activity.s2c_seven_day_sign_update),
  battle_pass_info: both(13011, activity.c2s_battle_pass_info, activity.s2c_battle_pass_info),
  battle_pass_base_reward: both(
    13012,
    activity.c2s_battle_pass_base_reward,
    activity.s2c_battle_pass_base_reward,
  ),
  battle_pass_more_reward: both(
    13013,
    activity.c2s_battle_pass_more_reward,
    activity.s2c_battle_pass_more_reward,
  ),
  battle_pass_reward_update: push(13014, activity.s2c_battle_pass_reward_update),
  battle_pass_task_update: push(13015, activity.s2c_battle_pass_task_update),
  battle_pass_task_reward: both(
    13016,
    activity.c2s_battle_pass_task_reward,
    activity.s2c_battle_pass_task_reward,
  ),
  battle_pass_progress_update: push(13017, activity.s2c_battle_pass_progress_update),
  main_stage_info: both(14001, battle.c2s_main_stage_info, battle.s2c_main_stage_info),
  main_stage_enter: both(14002, battle.c2s_main_stage_enter, battle.s2c_main_stage_enter),
  main_stage_kill_monster: both(
    14003,
    battle.c2s_main_stage_kill_monster,
    battle.s2c_main_stage_kill_monster,
  ),
  main_stage_settle: both(14004, battle.c2s_main_stage_settle, battle.s2c_main_stage_settle),
  main_stage_reward: both(14005, battle.c2s_main_stage_reward, battle.s2c_main_stage_reward),
  main_stage_sweep: both(14006, battle.c2s_main_stage_sweep, battle.s2c_main_stage_sweep),
  main_stage_update: push(14007, battle.s2c_main_stage_update),
  dungeon_info: both(14011, battle.c2s_dungeon_info, battle.s2c_dungeon_info),
  dungeon_enter: both(14012, battle.c2s_dungeon_enter, battle.s2c_dungeon_enter),
  dungeon_kill_monster: both(14013, battle.c2s_dungeon_kill_monster, battle.s2c_dungeon_kill_monster),
  dungeon_settle: both(14014, battle.c2s_dungeon_settle, battle.s2c_dungeon_settle),
  dungeon_sweep: both(14015, battle.c2s_dungeon_sweep, battle.s2c_dungeon_sweep),
  dungeon_update: push(14016, battle.s2c_dungeon_update),
} as const;

/**
 * The literal type of the table. It is taken from the value, so names, ids and body types cannot
 * drift apart from the rows.
 */
type Table = typeof PROTOCOL;

/** The name of a message without its direction. */
export type ProtocolName = keyof Table;
/** The names under which the client asks. */
export type RequestName = {
  /**
   * Maps each name to itself or to never and then reads all the values as a union, in which never
   * disappears. So "heartbeat" stays, because its row has a request, while "kick_player" becomes
   * never and drops out.
   */
  [N in ProtocolName]: Table[N] extends { request: unknown } ? N : never;
}[ProtocolName];
/**
 * The body type that the request codec of this row accepts. Push names are rejected at compile
 * time by the constraint on N.
 */
export type RequestBody<N extends RequestName> = Body<Table[N]['request']>;
/**
 * Accepts any name, since a reply codec is present in pushes as well as in answered requests.
 */
export type ReplyBody<N extends ProtocolName> = Body<Table[N]['reply']>;

/** The request that belongs to an id; any record when the id is only known as a number. */
export type RequestBodyOf<I extends number> = number extends I
  ? object
  : { [N in RequestName]: I extends Table[N]['id'] ? RequestBody<N> : never }[RequestName];

/** The same for a request, its reply and a push. */
export const protocolId = (name: ProtocolName): number => PROTOCOL[name].id;

/**
 * The loose form of a row, for code that loops over the table. The literal id and the exact body
 * types are given up here, and request is optional because pushes lack it.
 */
export interface ProtocolEntry {
  readonly name: ProtocolName;
  readonly id: number;
  readonly dir: 'both' | 's2c';
  readonly request?: MessageType;
  readonly reply: MessageType;
}

/**
 * Object.entries follows the order in which string keys like these were written, so the entries
 * keep the ascending ids of the table. The cast is needed because the exact row types differ from
 * one another. The spread comes after name, so a row must never gain a name property of its own:
 * it would replace the key.
 */
const entries = Object.entries(PROTOCOL).map(([name, row]) => ({ name, ...row }) as ProtocolEntry);

/**
 * Builds a frozen map from prefixed name to id; with the prefix "c2s_" the row heartbeat becomes
 * c2s_heartbeat: 10005. The result is typed loosely, and the casts at the two calls restore the
 * exact names and ids.
 */
const idsOf = (prefix: string, rows: readonly ProtocolEntry[]): Records =>
  Object.freeze(Object.fromEntries(rows.map((row) => [prefix + row.name, row.id])));

/**
 * Must select the same rows as RequestName, or the cast below would promise keys that do not
 * exist. This holds as long as both() is the one that sets the direction "both" and a request
 * together.
 */
export const c2s_proto_id = idsOf(
  'c2s_',
  entries.filter((row) => row.dir === 'both'),
) as { readonly [N in RequestName as `c2s_${N}`]: Table[N]['id'] };

/**
 * Covers the whole table without a filter, as each row has something that the server sends. An
 * answered request appears in both maps under one id: c2s_heartbeat and s2c_heartbeat are both
 * 10005, while s2c_kick_player has no c2s counterpart.
 */
export const s2c_proto_id = idsOf('s2c_', entries) as {
  readonly [N in ProtocolName as `s2c_${N}`]: Table[N]['id'];
};

/** What takes the codecs of the table. */
interface CodecMaps {
  /**
   * Describes just the two methods that install calls, so the table needs no import of the
   * service, which itself imports this module.
   */
  registerEncode(id: number, encode: MessageType['encode']): void;
  registerDecode(id: number, decode: MessageType['decode']): void;
}

/**
 * The run-time access to the table: the rows as a read-only list, and the step that equips a
 * service with their codecs.
 */
export const ProtoRegistry = {
  entries: entries as readonly ProtocolEntry[],

  // Passes the functions without their message object, so they must work without "this". They are
  // read at the moment of the call: a codec exchanged on a message object later does not reach a
  // service that was already filled.
  install(service: CodecMaps): void {
    for (const { id, request, reply } of entries) {
      // Pushes are skipped here, which is why encoding an id such as 11002 throws in
      // ProtobufService.
      if (request) service.registerEncode(id, request.encode);
      // The reply alone is registered for decoding, because the client never receives a request.
      // Ids must be unique: a second row with the same id would replace the first decoder, with no
      // more than a warning.
      service.registerDecode(id, reply.decode);
    }
  },
};
