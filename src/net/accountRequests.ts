import { longToDecimalString } from '../base/longValue';
import { FeatureId } from '../core/featureGates';
import { featureBlockReason } from '../core/progression';
import type { ActivityAction } from '../player/activityInventory';
import type { StrengthKind } from '../player/equipmentInventory';
import { protocolId, type RequestName } from './protocolTable';

/** What fills the player store at the start of a session, in the order in which it is asked. */
export const ACCOUNT_SYNC_QUERIES = [
  'func_open_info',
  'guide_info',
  'red_point_info',
  'player_info',
  'player_mail_info',
  'item_info',
  'resource_info',
  'advertisement_info',
  'equip_info',
  'shop_info',
  'guarantee_info',
  'skill_info',
  'talent_info',
  'seven_day_sign_info',
  'battle_pass_info',
] as const satisfies readonly RequestName[];

const SKILL_WRITES = ['skill_upgrade', 'skill_reset', 'skill_switch'] as const;
const TALENT_WRITES = ['talent_draw', 'talent_reroll', 'talent_confirm', 'talent_activate'] as const;
const RET_CHECKED_EQUIP_WRITES = [
  'equip_wear_or_take_off',
  'equip_lock_or_unlock',
  'equip_compose',
  'equip_one_click_compose',
  'equip_expand_capacity',
] as const;
const EQUIP_WRITES = [
  ...RET_CHECKED_EQUIP_WRITES,
  'equip_decompose',
  'equip_strength_diamond',
  'equip_strength',
] as const;
const INVENTORY_WRITES = [
  ...EQUIP_WRITES,
  ...TALENT_WRITES,
  'shop_buy',
  'advertisement_reward',
  'player_mail_reward',
  'redeem_code',
  'seven_day_sign_reward',
  'battle_pass_base_reward',
  'battle_pass_more_reward',
  'battle_pass_task_reward',
] as const;
const RET_CHECKED = [
  ...SKILL_WRITES,
  ...RET_CHECKED_EQUIP_WRITES,
  'player_mail_read',
  'player_mail_delete',
  'advertisement_reward',
  'battle_pass_task_reward',
  'redeem_code',
  'guide_step_finish',
] as const;

/** The requests that go through the account client. */
export type AccountRequestName =
  | (typeof ACCOUNT_SYNC_QUERIES)[number]
  | (typeof SKILL_WRITES)[number]
  | (typeof INVENTORY_WRITES)[number]
  | 'gm_code'
  | 'guide_step_finish'
  | 'player_mail_read'
  | 'player_mail_delete';

/** The request behind each claim of an activity, whose reply says what became of it. */
export const CLAIM_REQUESTS = {
  sign: 'seven_day_sign_reward',
  base: 'battle_pass_base_reward',
  more: 'battle_pass_more_reward',
  task: 'battle_pass_task_reward',
  'sign-ad': 'advertisement_reward',
  'level-ad': 'advertisement_reward',
} as const satisfies Record<ActivityAction, AccountRequestName>;

/** The same for each way to strengthen a piece. */
export const STRENGTH_REQUESTS = {
  strengthen: 'equip_strength',
  'strength-diamond': 'equip_strength_diamond',
  'strength-ad': 'advertisement_reward',
} as const satisfies Record<StrengthKind, AccountRequestName>;

const idsOf = (names: readonly RequestName[]): ReadonlySet<number> => new Set(names.map(protocolId));

export const SYNC_QUERY_IDS = idsOf(ACCOUNT_SYNC_QUERIES);
export const SKILL_WRITE_IDS = idsOf(SKILL_WRITES);
export const TALENT_WRITE_IDS = idsOf(TALENT_WRITES);
export const EQUIP_WRITE_IDS = idsOf(EQUIP_WRITES);
/** Writes that change what the player owns: only one of them is ever under way. */
export const INVENTORY_WRITE_IDS = idsOf(INVENTORY_WRITES);
/** Their replies are a success only with `ret` 1; for the others it is part of the outcome. */
export const RET_CHECKED_IDS = idsOf(RET_CHECKED);

/** A request as the rules look at it, whatever its name. */
export interface RequestRecord {
  readonly id?: unknown;
  readonly skill_id?: unknown;
  readonly shop_info?: unknown;
  readonly equip_strength_info?: { readonly id?: unknown };
}

/** What a request is aimed at, as decimal text; "" without a target. */
export function requestTarget(name: RequestName, body: RequestRecord): string {
  return longToDecimalString(name === 'skill_upgrade' ? body.skill_id : body.id, '');
}

/** Why a feature's request may not be sent now, "" when it may. */
export function accountRequestBlockReason(name: RequestName, body: RequestRecord): string {
  const feature = featureOf(name, body);
  return feature === null ? '' : featureBlockReason(feature);
}

function featureOf(name: RequestName, body: RequestRecord): FeatureId | null {
  const advertisement = name === 'advertisement_reward';
  if (name.startsWith('skill_') && name !== 'skill_info') return FeatureId.Skill;
  if (name.startsWith('talent_') && name !== 'talent_info') return FeatureId.Talent;
  if (name === 'shop_buy' || (advertisement && body.shop_info)) return FeatureId.Shop;
  const strength = name === 'equip_strength' || name === 'equip_strength_diamond';
  return strength || (advertisement && body.equip_strength_info) ? FeatureId.EquipmentStrength : null;
}
