import { expect, it } from 'vitest';
import rules from '../../data/base_rule.json';
import { builtinZh } from './builtInTexts';
import { ruleTextTable } from './ruleTexts';

const FAMILIES = {
  common: 19,
  feature: 2,
  guide: 2,
  stage: 66,
  login: 38,
  ad: 2,
  equip: 7,
  battle: 65,
  dungeon: 28,
  rename: 9,
  random: 6,
  mail: 9,
  setting: 15,
  main: 5,
  item: 2,
  share: 28,
  reconnect: 21,
  loading: 20,
  sdk: 104,
  fight: 9,
  gm: 14,
  account: 7,
  reward: 5,
  shop: 51,
  equipment: 138,
  strength: 21,
  inventory: 2,
  number: 5,
  platform: 2,
  network: 4,
  native: 43,
  client: 27,
  startup: 1,
  skill: 72,
  talent: 39,
  power: 2,
  activity: 40,
  ui: 3,
};

/** What the callers fill in, in the order in which it appears, and the texts they fill. */
const PARAMETERS: Record<string, string> = {
  time: 'stage_stamina_recovery mail_time rename_wait battle_settlement_duration',
  n: 'ad_daily_remain_times ad_jump_tip',
  progress: 'common_loading_progress loading_extract_progress loading_update_progress',
  error: 'common_load_error loading_startup_error',
  days: 'mail_expiration',
  'bundle error': 'loading_bundle_error',
  bundle: 'loading_new_version loading_extract_bundle loading_bundle_complete loading_bundle_failed',
  'size count': 'loading_download_size',
  'bundle done total': 'loading_download_bundle',
  seconds: 'common_seconds reconnect_retry_delay skill_cooldown',
  'done total speed time': 'loading_download_detail',
  title: 'mail_title',
  'status attempt': 'reconnect_attempt',
  max: 'rename_name_too_long',
  server: 'login_server_maintenance',
  code: `
    login_failed_code login_role_list_failed_code login_create_failed_code login_enter_failed_code
    reconnect_auth_failed_code native_share_failed native_ad_load_failed native_ad_init_failed
    client_gateway_request_failed`,
  step: 'login_step_timeout',
  contentId: 'sdk_feed_content_missing',
  'expected actual': 'sdk_feed_scene_mismatch',
  type: 'sdk_ad_fetch_failed',
  'message code': 'sdk_error_code',
  reason: 'reconnect_authenticating',
  'reason attempt': 'reconnect_retry_attempt',
  stage: 'battle_stage stage_heading stage_unlock_condition skill_stage dungeon_unlock',
  'level name': 'battle_monster_name',
  'level type name': 'battle_monster_ranked_name',
  'wave total': 'battle_waves',
  'hp max': 'battle_health',
  power: 'battle_power',
  speed: 'battle_speed',
  name: `
    battle_cast battle_skill_name equipment_insufficient equipment_decompose_confirm
    equipment_attribute_label equipment_quality_name shop_currency_insufficient skill_need_parent
    skill_exclusive dungeon_boss`,
  'name level': 'battle_arcane_gain battle_arcane_hint reward_name_with_level',
  order: 'battle_pending_order',
  value: `
    stage_art_preview_value number_unit_1e4 number_unit_1e8 number_unit_1e12 number_unit_1e16
    number_unit_1e20 skill_seconds skill_preview_text talent_preview_text dungeon_difficulty
    activity_day_unavailable activity_level_unavailable`,
  id: 'stage_reward_item equipment_item_name equipment_attribute_name',
  count: `
    stage_sweep_remaining_value stage_cost_value equipment_bag_count equipment_compose_count
    equipment_compose_confirm shop_remaining shop_draw activity_total_ads`,
  rate: 'stage_health_value',
  quality: 'shop_probability_equipment',
  level: `
    strength_level strength_failure_hint skill_stage_locked talent_gain talent_add_levels
    activity_level_short activity_level strength_result_dropped strength_result_unchanged`,
  times: 'strength_remaining talent_times_required battle_ad_remaining',
  probability: 'strength_probability',
  'amount name increase': 'strength_diamond_confirm',
  slot: 'equipment_slot_empty',
  'cost slots': 'equipment_expand_confirm',
  'count quality num': 'shop_pity',
  'size capacity': 'shop_capacity_message inventory_capacity_message',
  'slots cost': 'shop_expand_confirm',
  'name count cost': 'shop_confirm_message',
  'name value': 'equipment_detail_fixed_attribute equipment_detail_affix_attr_ratio skill_parameter',
  'skill buff value': 'equipment_detail_affix_buff_damage',
  'chance value seconds': 'equipment_detail_affix_bleed',
  'chance seconds': 'equipment_detail_affix_stun equipment_detail_affix_antiheal',
  'targets name value': 'equipment_detail_affix_monsters',
  'chance value': 'equipment_detail_affix_extra_damage',
  'value count': 'equipment_detail_affix_kill',
  'size speed value': 'equipment_detail_affix_giant',
  'skill type value': 'equipment_detail_affix_initial_arcane',
  'chance level skill': 'equipment_detail_affix_attack_arcane',
  'value level skill': 'equipment_detail_affix_health_arcane',
  amount: 'battle_popup_reflected battle_popup_life_steal battle_popup_heal',
  'hp max shield': 'battle_actor_health_shield',
  platform: `
    network_platform_unavailable network_platform_failed client_gateway_platform_unsupported
    sdk_app_id_missing`,
  status: 'network_request_failed_status',
  index: 'client_login_server_format client_login_server_fields client_login_server_state',
  entry: 'share_copy_incomplete share_entry_unconfigured',
  page: 'skill_page skill_reset_all_confirm skill_reset_passives_confirm',
  'level current': 'skill_need_level',
  'used total': 'skill_spent',
  'page stage': 'skill_reset_stage_confirm',
  'level effect': 'skill_level_effect',
  'value max': 'talent_detail_effect',
  'combination rate': 'talent_combination',
  day: 'activity_day',
  'days time': 'activity_countdown',
  exp: 'activity_task_experience',
  'count total': 'activity_ad_requirement activity_ad_remaining',
  phase: 'activity_sign_phase activity_pass_period',
  difficulty: 'dungeon_previous_required',
  'id stage': 'dungeon_invalid_unlock',
  'remaining total': 'dungeon_attempts dungeon_ad_attempts',
  percent: 'battle_settlement_progress',
};

const placeholders = (text: string) => [
  ...new Set([...text.matchAll(/\{([A-Za-z][A-Za-z0-9_]*)\}/g)].map((match) => match[1])),
];

it('has a text for every key of every family', () => {
  const counts: Record<string, number> = {};
  for (const key of Object.keys(builtinZh)) {
    const family = key.split('_')[0]!;
    counts[family] = (counts[family] ?? 0) + 1;
  }
  expect(counts).toEqual(FAMILIES);
  expect(Object.keys(builtinZh)).toHaveLength(933);
  const unfit = Object.entries(builtinZh).filter(
    ([key, text]) => !/^[a-z][a-z0-9_]*$/.test(key) || text.trim() !== text || text === '',
  );
  expect(unfit).toEqual([]);
});

it('takes exactly the parameters that its callers give', () => {
  const expected = Object.entries(PARAMETERS).flatMap(([names, keys]) =>
    keys
      .trim()
      .split(/\s+/)
      .map((key) => [key, names.split(' ')] as const),
  );
  const found = Object.entries(builtinZh)
    .map(([key, text]) => [key, placeholders(text)] as const)
    .filter(([, names]) => names.length > 0);
  expect(Object.fromEntries(found)).toEqual(Object.fromEntries(expected));
});

it('holds the texts of the rule table', () => {
  const table = ruleTextTable(Object.values(rules));
  expect(Object.keys(table)).toHaveLength(13);
  expect(builtinZh).toMatchObject(table);
});
