/*
 * Carries out what messages about the player set off beyond the stored state, such as toasts,
 * badges, guides and events. A table keyed by message id says whether a message needs a session
 * and which action it has. For an accepted message the store is written first, then the action
 * runs, and then the request behind it is completed. A kick ends all this: later messages are
 * swallowed.
 */
import { EventTrigger, GameEvent } from '../core/events';
import { progression } from '../core/progression';
import { RedDotService } from '../core/redDots';
import { Context } from '../core/serviceContainer';
import { showToast } from '../core/servicePorts';
import { text } from '../core/text/text';
import { accountProtocol, showAccountError } from './accountProtocol';
import { mirrorMessage } from './mirroredMessages';
import { type ProtocolName, protocolId, type ReplyBody } from './protocolTable';
import type { ProtoHandler } from './protoHandlerMgr';
import type { s2c_player_modify_name } from './schema/player';
import { sessionShell } from './sessionShell';

interface Row<B> {
  /** Dropped unless a session is open: the state it belongs to was reset, and is asked again. */
  readonly inSession?: boolean;
  /**
   * Runs after the store has been written, and only for a message without an error.
   */
  readonly apply?: (body: B) => void;
}

const badges = () => Context.getService(RedDotService);

/**
 * Not awaited, so the confirming reply is answered before the new talents arrive; a failure is
 * shown instead of being left unhandled.
 */
const askTalents = () => void accountProtocol.request('talent_info', {}).catch(showAccountError);

function rename({ name = '' }: s2c_player_modify_name): void {
  // The same test as in the mirror: a name that was not stored brings no toast and leaves the
  // dialog open.
  if (!name.trim()) return;
  showToast(text('rename_success'));
  void sessionShell()?.closeScreen('ReNameView');
}

type PlayerMessages = { readonly [N in ProtocolName]?: Row<ReplyBody<N>> };

/** What a message does beyond the player's own state. Afterwards the request behind it is answered. */
const MESSAGES = {
  red_point_info: { inSession: true, apply: ({ list }) => badges()?.replace(list) },
  red_point_update: { inSession: true, apply: ({ update_list }) => badges()?.update(update_list) },
  func_open_info: {
    inSession: true,
    apply: ({ open_list = [] }) => progression()?.features.replace(open_list),
  },
  func_open_update: {
    inSession: true,
    apply: ({ update_list = [], close_list = [] }) => progression()?.features.update(update_list, close_list),
  },
  guide_info: {
    inSession: true,
    apply: ({ group_list = [] }) => progression()?.guides.replaceHistory(group_list),
  },
  guide_trigger: { apply: ({ group = 0 }) => progression()?.receiveGuideTrigger(group) },
  guide_step_finish: {},
  gm_code: { apply: (body) => EventTrigger.dispatch(GameEvent.GmCodeResult, body) },
  redeem_code: {
    inSession: true,
    // With another ret no event is sent, but the request is still completed with the reply.
    apply: (body) => body.ret === 1 && EventTrigger.dispatch(GameEvent.RedeemCodeResult, body),
  },
  kick_player: {},
  player_info: {},
  player_modify_name: { apply: rename },
  player_lv_update: {},
  player_fight_update: {},
  player_stamina_timestamp_update: {},
  player_attr_update: {},
  player_mail_info: {},
  player_mail_read: {},
  player_mail_reward: {
    // Without a session only the event is left out; unlike with inSession, the reply still reaches
    // complete.
    apply: (body) => accountProtocol.connected && EventTrigger.dispatch(GameEvent.MailRewardResult, body),
  },
  player_mail_delete: { apply: ({ ret }) => ret === 1 && showToast(text('common_delete_success')) },
  player_mail_update: {},
  skill_info: {},
  skill_upgrade: {},
  skill_reset: {},
  skill_switch: {},
  skill_update: {},
  talent_info: { inSession: true },
  talent_draw: { inSession: true },
  talent_reroll: { inSession: true },
  talent_confirm: { inSession: true, apply: askTalents },
  talent_activate: { inSession: true },
} satisfies PlayerMessages;

/**
 * Messages arrive by id, hence the key. The order of the table is kept and shows in getProtoIds.
 */
const rows: ReadonlyMap<number, Row<object> & { readonly name: ProtocolName }> = new Map(
  (Object.entries(MESSAGES) as [keyof typeof MESSAGES, Row<object>][]).map(([name, row]) => [
    protocolId(name),
    { ...row, name },
  ]),
);

/** Profile, mail, skills, talents, gates, badges and guide; and the server's word that this session is over. */
export class PlayerProtoHandler implements ProtoHandler {
  /**
   * Nothing in this class sets it back, so handling messages again takes a new handler.
   */
  private kicked = false;

  getProtoIds(): readonly number[] {
    return [...rows.keys()];
  }

  onMessage(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    if (this.kicked) return true;
    const row = rows.get(id);
    // Checked before session and error code, so a kick takes effect in either case. A blank reason
    // such as '  ' is replaced by the general text.
    if (row?.name === 'kick_player') {
      this.kick(errorMessage.trim() || text('login_kicked'));
      return true;
    }
    // Returning true also keeps an error of such a message from being shown to the player.
    if (row?.inSession && !accountProtocol.connected) return true;
    // A message with an error skips the store and its action, but still goes to complete, so that
    // a waiting request hears of the failure.
    if (row && errorCode <= 0) {
      mirrorMessage(row.name, body ?? {});
      row.apply?.(body ?? {});
    }
    return accountProtocol.complete(id, body, errorCode, errorMessage);
  }

  private kick(reason: string): void {
    // Set before anything is announced, so messages that come in while listeners react are already
    // dropped.
    this.kicked = true;
    // The block has to be in place before listeners of the event may start a new login.
    sessionShell()?.blockNextAutoLogin(reason);
    EventTrigger.dispatch(GameEvent.ReloginRequested, { reason });
  }
}
