import { EventTrigger, GameEvent } from '../core/events';
import { Context } from '../core/serviceContainer';
import type { ActivityAction } from '../player/activityContracts';
import type { ActivityInventory } from '../player/activityInventory';
import { PlayerPrefService } from '../player/playerPref';
import { accountProtocol } from './accountProtocol';
import { type ProtocolName, type ReplyBody, s2c_proto_id } from './protocolTable';
import type { ProtoHandler } from './protoHandlerMgr';
import type { t_reward } from './schema/common';

type Apply<B> = (mirror: ActivityInventory, body: B) => void;
type ActivityMessages = { readonly [N in ProtocolName]?: Apply<ReplyBody<N>> | null };

const announceRewards: Apply<{ reward_list?: t_reward[] }> = (_, { reward_list = [] }) => {
  if (reward_list.length > 0) EventTrigger.dispatch(GameEvent.ActivityRewardResult, reward_list);
};

const MESSAGES = {
  seven_day_sign_info: (mirror, body) => mirror.applySign(body),
  seven_day_sign_reward: announceRewards,
  seven_day_sign_update: (mirror, { list = [] }) => mirror.updateSign(list),
  battle_pass_info: (mirror, body) => mirror.applyPass(body),
  battle_pass_base_reward: announceRewards,
  battle_pass_more_reward: announceRewards,
  battle_pass_reward_update: (mirror, { list = [] }) => mirror.updateRewards(list),
  battle_pass_task_update: (mirror, { list = [] }) => mirror.updateTasks(list),
  battle_pass_task_reward: null,
  battle_pass_progress_update: (mirror, body) => mirror.updateProgress(body),
} satisfies ActivityMessages;

const rows = new Map<number, Apply<object> | null>(
  Object.entries(MESSAGES).map(([name, apply]) => [
    s2c_proto_id[`s2c_${name as keyof typeof MESSAGES}`],
    apply as Apply<object> | null,
  ]),
);

const TASK_REWARD = s2c_proto_id.s2c_battle_pass_task_reward;

/** The reply that answers each claim; those for advertisements are answered with the other items. */
const CLAIMS: ReadonlyMap<number, ActivityAction> = new Map([
  [s2c_proto_id.s2c_seven_day_sign_reward, 'sign'],
  [s2c_proto_id.s2c_battle_pass_base_reward, 'base'],
  [s2c_proto_id.s2c_battle_pass_more_reward, 'more'],
  [TASK_REWARD, 'task'],
]);

/** Sign-in and battle pass. */
export class ActivityProtoHandler implements ProtoHandler {
  getProtoIds(): readonly number[] {
    return [...rows.keys()];
  }

  onMessage(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    if (!accountProtocol.connected) return true;
    const mirror = Context.getService(PlayerPrefService)?.activities;
    if (mirror) {
      if (errorCode <= 0) rows.get(id)?.(mirror, body ?? {});
      if (mirror.pending && mirror.pending.action === CLAIMS.get(id)) {
        const refused = id === TASK_REWARD && (body as ReplyBody<'battle_pass_task_reward'>)?.ret !== 1;
        mirror.settle(errorCode > 0 || refused);
      }
    }
    const settled = accountProtocol.complete(id, body, errorCode, errorMessage);
    EventTrigger.dispatch(GameEvent.ActivityInfoUpdate);
    return settled;
  }
}
