import { EventTrigger, GameEvent } from '../core/events';
import { progression } from '../core/progression';
import { RedDotService } from '../core/redDots';
import { Context } from '../core/serviceContainer';
import { ToastPort } from '../core/servicePorts';
import { text } from '../core/text/text';
import { PlayerPrefService } from '../player/playerPref';
import { accountProtocol, showAccountError } from './accountProtocol';
import { type ProtocolName, type ReplyBody, s2c_proto_id } from './protocolTable';
import type { ProtoHandler } from './protoHandlerMgr';
import type { s2c_player_modify_name } from './schema/player';
import { sessionShell } from './sessionShell';

interface Row<B> {
  /** Dropped unless a session is open: the state it belongs to was reset, and is asked again. */
  readonly inSession?: boolean;
  readonly apply?: (body: B) => void;
}

const store = () => Context.getService(PlayerPrefService);
const badges = () => Context.getService(RedDotService);
const toast = (message: string) => Context.getService(ToastPort)?.showToast({ message });

/** Writes one mirror of the store and announces it; without a store there is nothing to announce. */
const skills = (write: (mirror: PlayerPrefService['skills']) => void) => {
  const mirror = store()?.skills;
  if (!mirror) return;
  write(mirror);
  EventTrigger.dispatch(GameEvent.SkillInfoUpdate);
};
const talents = (write: (mirror: PlayerPrefService['talents']) => void) => {
  const mirror = store()?.talents;
  if (!mirror) return;
  write(mirror);
  EventTrigger.dispatch(GameEvent.TalentInfoUpdate);
};

const askTalents = () => void accountProtocol.request('talent_info', {}).catch(showAccountError);

function rename({ name = '', next_modify_name_timestamp }: s2c_player_modify_name): void {
  const accepted = name.trim();
  if (!accepted) return;
  store()?.updatePlayerName(accepted, Math.max(0, Math.trunc(Number(next_modify_name_timestamp)) || 0));
  toast(text('rename_success'));
  void sessionShell()?.closeScreen('ReNameView');
}

type PlayerMessages = { readonly [N in ProtocolName]?: Row<ReplyBody<N>> };

/** What each message changes; replies and pushes alike. Afterwards the request behind it is answered. */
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
    apply: (body) => body.ret === 1 && EventTrigger.dispatch(GameEvent.RedeemCodeResult, body),
  },
  kick_player: {},
  player_info: { apply: (body) => store()?.initPlayerModel(body) },
  player_modify_name: { apply: rename },
  player_lv_update: { apply: ({ lv }) => lv !== undefined && store()?.updateLv(lv) },
  player_fight_update: { apply: ({ fight }) => fight && store()?.updateFight(fight) },
  player_stamina_timestamp_update: {
    apply: ({ stamina_timestamp }) => store()?.updateStaminaTimestamp(stamina_timestamp),
  },
  player_attr_update: { apply: ({ attr_list = [] }) => store()?.updateDisplayAttributes(attr_list) },
  player_mail_info: { apply: ({ mail_list = [] }) => store()?.updateMailList(mail_list) },
  player_mail_read: {},
  player_mail_reward: {
    apply: (body) => accountProtocol.connected && EventTrigger.dispatch(GameEvent.MailRewardResult, body),
  },
  player_mail_delete: { apply: ({ ret }) => ret === 1 && toast(text('common_delete_success')) },
  player_mail_update: { apply: (body) => store()?.updateMails(body) },
  skill_info: { apply: (body) => skills((mirror) => mirror.applyInfo(body)) },
  skill_upgrade: {},
  skill_reset: {},
  skill_switch: {
    apply: ({ ret, page_id = 0 }) =>
      skills((mirror) => {
        if (ret === 1) mirror.switchPage(page_id);
      }),
  },
  skill_update: { apply: (body) => skills((mirror) => mirror.update(body)) },
  talent_info: { inSession: true, apply: (body) => talents((mirror) => mirror.applyInfo(body)) },
  talent_draw: { inSession: true, apply: (body) => talents((mirror) => mirror.applyDraw(body)) },
  talent_reroll: { inSession: true, apply: (body) => talents((mirror) => mirror.reroll(body)) },
  talent_confirm: {
    inSession: true,
    apply: (body) =>
      talents((mirror) => {
        mirror.confirm(body);
        askTalents();
      }),
  },
  talent_activate: { inSession: true, apply: (body) => talents((mirror) => mirror.activate(body)) },
} satisfies PlayerMessages;

const rows: ReadonlyMap<number, Row<object>> = new Map(
  Object.entries(MESSAGES).map(([name, row]) => [s2c_proto_id[`s2c_${name as keyof typeof MESSAGES}`], row]),
);

/** Profile, mail, skills, talents, gates, badges and guide; and the server's word that this session is over. */
export class PlayerProtoHandler implements ProtoHandler {
  private kicked = false;

  getProtoIds(): readonly number[] {
    return [...rows.keys()];
  }

  onMessage(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    if (this.kicked) return true;
    if (id === s2c_proto_id.s2c_kick_player) {
      this.kick(errorMessage.trim() || text('login_kicked'));
      return true;
    }
    const row = rows.get(id);
    if (row?.inSession && !accountProtocol.connected) return true;
    if (errorCode <= 0) row?.apply?.(body ?? {});
    return accountProtocol.complete(id, body, errorCode, errorMessage);
  }

  private kick(reason: string): void {
    this.kicked = true;
    sessionShell()?.blockNextAutoLogin(reason);
    EventTrigger.dispatch(GameEvent.ReloginRequested, { reason });
  }
}
