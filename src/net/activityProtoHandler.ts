import { EventTrigger, GameEvent } from '../core/events';
import { Context } from '../core/serviceContainer';
import { mirrorMessage } from '../player/mirroredMessages';
import { PlayerPrefService } from '../player/playerPref';
import { accountProtocol } from './accountProtocol';
import { CLAIM_REQUESTS, requestId } from './accountRequests';
import { type ProtocolName, type ReplyBody, s2c_proto_id } from './protocolTable';
import type { ProtoHandler } from './protoHandlerMgr';
import type { t_reward } from './schema/common';

const MESSAGES = [
  ...(['seven_day_sign_info', 'seven_day_sign_reward', 'seven_day_sign_update', 'battle_pass_info'] as const),
  ...(['battle_pass_base_reward', 'battle_pass_more_reward', 'battle_pass_reward_update'] as const),
  ...(['battle_pass_task_update', 'battle_pass_task_reward', 'battle_pass_progress_update'] as const),
] satisfies ProtocolName[];
const names = new Map<number, ProtocolName>(MESSAGES.map((name) => [s2c_proto_id[`s2c_${name}`], name]));

/** Their rewards are shown as soon as they are told. */
const REWARDING: readonly number[] = [
  s2c_proto_id.s2c_seven_day_sign_reward,
  s2c_proto_id.s2c_battle_pass_base_reward,
  s2c_proto_id.s2c_battle_pass_more_reward,
];

const TASK_REWARD = s2c_proto_id.s2c_battle_pass_task_reward;

/** Sign-in and battle pass. */
export class ActivityProtoHandler implements ProtoHandler {
  getProtoIds(): readonly number[] {
    return [...names.keys()];
  }

  onMessage(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    if (!accountProtocol.connected) return true;
    const mirror = Context.getService(PlayerPrefService)?.activities;
    if (mirror) {
      if (errorCode <= 0) {
        mirrorMessage(names.get(id)!, body ?? {});
        const { reward_list = [] } = (body ?? {}) as { reward_list?: t_reward[] };
        if (REWARDING.includes(id) && reward_list.length > 0)
          EventTrigger.dispatch(GameEvent.ActivityRewardResult, reward_list);
      }
      if (mirror.pending && requestId(CLAIM_REQUESTS[mirror.pending.action]) === id) {
        const refused = id === TASK_REWARD && (body as ReplyBody<'battle_pass_task_reward'>)?.ret !== 1;
        mirror.settle(errorCode > 0 || refused);
      }
    }
    const settled = accountProtocol.complete(id, body, errorCode, errorMessage);
    EventTrigger.dispatch(GameEvent.ActivityInfoUpdate);
    return settled;
  }
}
