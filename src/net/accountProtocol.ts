/*
 * Creates the single client for player data and ties it to the events of the connection. A ready
 * session marks the client as connected and sends the first queries; a closed socket marks what is
 * known as outdated, and a failed login, a reset or a new login also clears the server's state
 * from the store. Until initializeAccountProtocol has subscribed to these events, nothing here
 * connects the client, and its requests fail as not ready.
 */
import { type Undo, undoAll } from '../base/undo';
import { EventTrigger, GameEvent } from '../core/events';
import { progression } from '../core/progression';
import { RedDotService } from '../core/redDots';
import { sentenceOf } from '../core/sentenceOf';
import { Context } from '../core/serviceContainer';
import { showToast } from '../core/servicePorts';
import { text } from '../core/text/text';
import { PlayerPrefService } from '../player/playerPref';
import {
  AccountConnectionLostError,
  AccountProtocolClient,
  AccountSyncTimeoutError,
  type AdvertisementContext,
} from './accountProtocolClient';
import { ACCOUNT_SYNC_QUERIES } from './accountRequests';
import { NetUtil } from './netUtil';
import { c2s_proto_id } from './protocolTable';
import { sessionShell } from './sessionShell';
import { ReconnectTrigger, WebSocketService } from './webSocketService';

export * from './accountProtocolClient';
export {
  ACCOUNT_SYNC_QUERIES,
  type AccountRequestName,
  CLAIM_REQUESTS,
  STRENGTH_REQUESTS,
} from './accountRequests';

/** The one way to ask the game server for player data. */
export const accountProtocol = new AccountProtocolClient(
  (id, body) => NetUtil.send(id, body),
  () => Context.getService(WebSocketService)?.canSendProtocol(c2s_proto_id.c2s_player_info) ?? false,
  10000,
  () => {
    // Reached when a write stays unanswered for 10000 ms. Whether the server carried it out is
    // unknown, so the connection is given up and the data asked for again after the reconnection.
    const reason = text('network_request_timeout');
    Context.getService(WebSocketService)?.notifyConnectionLost(ReconnectTrigger.RequestTimeout, reason);
  },
);

export function showAccountError(error: unknown): void {
  // A lost connection fails every open request at once; without this line, each caller that
  // reports here would add its own toast.
  if (error instanceof AccountConnectionLostError) return;
  showToast(sentenceOf(error));
}

/** Plays a rewarded advertisement for a feature and claims its reward. */
export function watchAdvertisement(
  adId: number,
  scene: string,
  adUnitId?: string,
  info: AdvertisementContext = {},
  /** Asked once the advertisement was watched: false leaves its reward unclaimed. */
  confirm?: () => boolean,
): Promise<boolean> {
  // Without a session shell nothing can be played, which counts as not watched, so no reward is
  // claimed.
  const show = async () => (await sessionShell()?.showRewardAd(scene, showAccountError, adUnitId)) ?? false;
  return accountProtocol.watchAdvertisement(adId, show, info, confirm);
}

export function onAccountSessionEnded(callback: () => void): Undo {
  return EventTrigger.subscribe(
    [GameEvent.SocketClosed, GameEvent.SessionReset, GameEvent.LoginStarted],
    callback,
  );
}

const subscriptions: Undo[] = [];

export function initializeAccountProtocol(): void {
  // Subscribing twice would handle each event twice and send the first queries double.
  if (subscriptions.length > 0) return;
  subscriptions.push(
    EventTrigger.subscribe([GameEvent.SocketClosed], closeSession),
    EventTrigger.subscribe([GameEvent.LoginFailed, GameEvent.SessionReset], resetSession),
    EventTrigger.subscribe([GameEvent.LoginStarted], () => {
      // The reset comes first because it also resets progression, which would undo beginLogin.
      resetSession();
      progression()?.beginLogin();
    }),
    EventTrigger.subscribe([GameEvent.PlayerSessionReady], openSession),
    // Claims and strengthenings on their way are kept in the player's store.
    EventTrigger.subscribe(
      [GameEvent.EquipmentInfoUpdate, GameEvent.ResourceInfoUpdate, GameEvent.ActivityInfoUpdate],
      () => accountProtocol.announceInventoryWrites(),
    ),
  );
}

export function disposeAccountProtocol(): void {
  // Unsubscribed first, so that the updates dispatched by the reset no longer lead back into the
  // protocol.
  undoAll(subscriptions);
  resetSession();
}

/** What is known stays visible, but nothing counts as current until the server has told it again. */
function closeSession(): void {
  // Comes before the updates below, so that their listeners already find the protocol
  // disconnected.
  accountProtocol.setConnected(false);
  Context.getService(RedDotService)?.reset();
  progression()?.reset();
  const store = Context.getService(PlayerPrefService);
  if (store) {
    for (const mirror of [store.equipment, store.shop, store.skills, store.talents, store.activities]) {
      mirror.invalidate();
    }
  }
  // Dispatched only after all five mirrors are invalidated, so a listener that reads several of
  // them does not meet one that still counts as current.
  EventTrigger.dispatch(GameEvent.EquipmentInfoUpdate);
  EventTrigger.dispatch(GameEvent.ShopInfoUpdate);
  EventTrigger.dispatch(GameEvent.SkillInfoUpdate);
  EventTrigger.dispatch(GameEvent.TalentInfoUpdate);
  EventTrigger.dispatch(GameEvent.ActivityInfoUpdate);
}

function resetSession(): void {
  closeSession();
  Context.getService(PlayerPrefService)?.resetServerState();
}

function openSession(): void {
  // Must come before the queries, which are refused while the protocol is not connected.
  accountProtocol.setConnected(true);
  progression()?.sessionReady();
  // Taken after connecting, so that it stands for the session just opened.
  const isSession = accountProtocol.currentSession();
  for (const name of ACCOUNT_SYNC_QUERIES) {
    // A refused message ends the session at once; the rest is asked again after the reconnection.
    if (!isSession()) return;
    // Not awaited, so the queries go out in list order without waiting for replies. A timeout is
    // passed over in silence; other errors are shown, except the lost connection that
    // showAccountError leaves out.
    accountProtocol.request(name, {}).catch((error: unknown) => {
      if (!(error instanceof AccountSyncTimeoutError)) showAccountError(error);
    });
  }
}
