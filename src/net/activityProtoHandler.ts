/*
 * Applies the sign-in and battle pass replies to the player store and then answers whoever asked
 * for them. A message without an error is mirrored first and its rewards are announced; next the
 * claim waiting on that request is settled. After that accountProtocol completes the request, and
 * the update event goes out last, when store and request agree.
 */
import { EventTrigger, GameEvent } from '../core/events';
import { Context } from '../core/serviceContainer';
import { PlayerPrefService } from '../player/playerPref';
import { accountProtocol } from './accountProtocol';
import { CLAIM_REQUESTS } from './accountRequests';
import { mirrorMessage } from './mirroredMessages';
import { type ProtocolName, ProtoRegistry, type ReplyBody } from './protocolTable';
import type { ProtoHandler } from './protoHandlerMgr';
import type { t_reward } from './schema/common';

/** All from 13001 on. */
const names = new Map(
  ProtoRegistry.entries.filter(({ id }) => id > 13000 && id < 14000).map(({ id, name }) => [id, name]),
);

/** Their rewards are shown as soon as they are told. */
const REWARDING: readonly ProtocolName[] = [
  'seven_day_sign_reward',
  'battle_pass_base_reward',
  'battle_pass_more_reward',
];

/** Sign-in and battle pass. */
export class ActivityProtoHandler implements ProtoHandler {
  getProtoIds(): readonly number[] {
    return [...names.keys()];
  }

  onMessage(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    // Without a connection the message is dropped: the store stays as it is and no event goes out.
    if (!accountProtocol.connected) return true;
    const name = names.get(id)!;
    const mirror = Context.getService(PlayerPrefService)?.activities;
    if (mirror) {
      if (errorCode <= 0) {
        mirrorMessage(name, body ?? {});
        const { reward_list = [] } = (body ?? {}) as { reward_list?: t_reward[] };
        if (REWARDING.includes(name) && reward_list.length > 0)
          EventTrigger.dispatch(GameEvent.ActivityRewardResult, reward_list);
      }
      // The claim is settled before complete, which works out anew whether an inventory write is
      // pending and reads this claim for it.
      if (mirror.pending && CLAIM_REQUESTS[mirror.pending.action] === name) {
        // A task reward can fail with error code 0: a ret of 0, or no body, counts as refused
        // here, as it does in complete.
        const refused = name === 'battle_pass_task_reward' && (body as ReplyBody<typeof name>)?.ret !== 1;
        mirror.settle(errorCode > 0 || refused);
      }
    }
    const settled = accountProtocol.complete(id, body, errorCode, errorMessage);
    EventTrigger.dispatch(GameEvent.ActivityInfoUpdate);
    return settled;
  }
}
