/*
 * Takes the server's login answers and turns each into the next request, until the game runs or
 * the attempt fails. Messages enter through onMessage, which picks a handler by id, and the flags
 * in done make sure that a repeated answer does not send a second request. One timer covers the
 * step being waited for. Before the game is ready a failure goes to fail(), which clears the
 * attempt, and afterwards to loseSession(), which leaves the new login to the connection.
 * Reconnect answers take a path of their own and leave the flags alone.
 */
import { type Long, longToDecimalString } from '../../base/longValue';
import { wallTimers } from '../../base/wallTimers';
import { EventTrigger, GameEvent } from '../../core/events';
import { createApplicationLogger } from '../../core/logger';
import { Context } from '../../core/serviceContainer';
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { HeartbeatService } from '../../net/heartbeatService';
import { NetUtil } from '../../net/netUtil';
import { c2s_proto_id, s2c_proto_id } from '../../net/protocolTable';
import type { ProtoHandler } from '../../net/protoHandlerMgr';
import type {
  s2c_create_player,
  s2c_heartbeat,
  s2c_player_list,
  s2c_reconnect,
  s2c_start_game,
  s2c_user_login,
} from '../../net/schema/login';
import { sessionShell } from '../../net/sessionShell';
import { WebSocketService } from '../../net/webSocketService';
import { PlayerPrefService } from '../../player/playerPref';

/**
 * For one step, not the whole login: each request that goes out starts the count again.
 */
export const LOGIN_STEP_TIMEOUT_MS = 10000;
/** The hero of every new role. */
export const FIRST_HERO_ID = 1001;
const MAIN_SCENE = 'MainUI';

/** What the server said with a message. */
interface Answer<B> {
  readonly body: B;
  readonly code: number;
  readonly message: string;
}

const logger = createApplicationLogger('LoginProtoHandler');
/**
 * A function, so that each attempt gets an object of its own. openMainScreen compares these
 * objects to tell attempts apart.
 */
const nothingDone = () => ({ accepted: false, listed: false, startRequested: false, ready: false });
/**
 * Looked up on each use and possibly absent, hence the optional calls throughout.
 */
const connection = () => Context.getService(WebSocketService);
const heartbeat = () => Context.getService(HeartbeatService);

/**
 * Leads from the accepted ticket to a running game: login, role list, a new role for those who have none, game
 * start. Each step acts once in an attempt and has its own time limit. It also takes up resumed sessions.
 */
export class LoginProtoHandler implements ProtoHandler {
  /**
   * True from LoginStarted until the game is ready or the attempt has failed. It decides whether a
   * closed socket or an expired timer counts as a failed login.
   */
  private attemptActive = false;
  /**
   * What has been reached in this attempt. Replaced as a whole, not reset field by field.
   */
  private done = nothingDone();
  /**
   * Cancels the running step timer, or null when none runs.
   */
  private stopStepTimer: (() => void) | null = null;
  private readonly subscriptions: readonly (() => void)[];

  /**
   * Also the source of getProtoIds, so an entry here is enough to have an id both announced and
   * handled.
   */
  private readonly answers: ReadonlyMap<number, (answer: Answer<object>) => void> = new Map([
    [s2c_proto_id.s2c_user_login, (answer) => this.onUserLogin(answer)],
    [s2c_proto_id.s2c_player_list, (answer) => this.onPlayerList(answer)],
    [s2c_proto_id.s2c_create_player, (answer) => this.onCreatePlayer(answer)],
    [s2c_proto_id.s2c_start_game, (answer) => this.onStartGame(answer)],
    [s2c_proto_id.s2c_heartbeat, (answer) => this.onHeartbeat(answer)],
    [s2c_proto_id.s2c_reconnect, (answer) => this.onReconnect(answer)],
  ]);

  constructor() {
    this.subscriptions = [
      EventTrigger.subscribe([GameEvent.LoginStarted], () => {
        this.attemptActive = true;
        this.done = nothingDone();
        // The first wait covers everything up to the answer to user_login.
        this.awaitStep('login_server_step');
      }),
      EventTrigger.subscribe([GameEvent.SocketClosed], () => {
        heartbeat()?.stop();
        // After the game is ready this is skipped, and a closed socket only stops the heartbeat.
        if (this.attemptActive) this.fail(text('login_connection_closed'));
      }),
    ];
  }

  getProtoIds(): readonly number[] {
    return [...this.answers.keys()];
  }

  /**
   * A missing body becomes an empty object, so handlers can read fields without a check. The
   * result is true for an error code above 0, except on a heartbeat, whether or not a handler
   * exists for the id.
   */
  onMessage(id: number, body: object | undefined, code: number, message = ''): boolean {
    this.answers.get(id)?.({ body: body ?? {}, code, message });
    return code > 0 && id !== s2c_proto_id.s2c_heartbeat;
  }

  destroy(): void {
    this.stopTimer();
    this.done = nothingDone();
    for (const end of this.subscriptions) end();
  }

  private onUserLogin(answer: Answer<s2c_user_login>): void {
    // Success needs both no error code and a ret of exactly 1, so a missing ret is a refusal. This
    // comes before the accepted flag, because a refusal must be heard even when the step was
    // already done.
    if (answer.code > 0 || answer.body.ret !== 1) {
      this.refuse(reasonOf(answer, 'login_failed_code'));
    } else if (!this.done.accepted) {
      this.done.accepted = true;
      EventTrigger.dispatch(GameEvent.LoginSuccess);
      const sent = NetUtil.send(c2s_proto_id.c2s_player_list, {});
      this.proceed(sent, 'login_role_list_step', 'login_role_list_request_failed');
    }
  }

  private onPlayerList(answer: Answer<s2c_player_list>): void {
    if (answer.code > 0) {
      this.refuse(reasonOf(answer, 'login_role_list_failed_code'));
    } else if (!this.done.listed) {
      this.done.listed = true;
      // The first role is the one played. An absent list and an empty one both lead to a new role.
      const id = answer.body.list?.[0]?.id;
      if (id) {
        this.startGame(id);
        return;
      }
      const sent = NetUtil.send(c2s_proto_id.c2s_create_player, { base_hero_id: FIRST_HERO_ID });
      this.proceed(sent, 'login_create_role', 'login_create_role_request_failed');
    }
  }

  private onCreatePlayer(answer: Answer<s2c_create_player>): void {
    const { player } = answer.body;
    if (answer.code > 0 || !player?.id) {
      this.refuse(reasonOf(answer, 'login_create_failed_code'));
      return;
    }
    // The role is announced by a callback, so that the connection and the shell already know the
    // player id when listeners run.
    this.startGame(player.id, () => EventTrigger.dispatch(GameEvent.CreatRoleSuccess, player));
  }

  private startGame(player_id: Long, announce?: () => void): void {
    connection()?.updateLastPlayerId(player_id);
    sessionShell()?.setUserId(longToDecimalString(player_id));
    announce?.();
    // Keeps start_game to one request per attempt, even when a role list and a created role both
    // arrive. The ids and the announcement above are not held back by it.
    if (this.done.startRequested) return;
    this.done.startRequested = true;
    const sent = NetUtil.send(c2s_proto_id.c2s_start_game, { player_id });
    this.proceed(sent, 'login_enter_game', 'login_enter_request_failed');
  }

  private onStartGame(answer: Answer<s2c_start_game>): void {
    if (answer.code > 0 || answer.body.ret !== 1) {
      this.refuse(reasonOf(answer, 'login_enter_failed_code'));
      return;
    }
    if (this.done.ready) return;
    this.done.ready = true;
    // Cleared before the events below, so that a socket closing from here on is no longer taken
    // for a failed login.
    this.attemptActive = false;
    this.stopTimer();
    Context.getService(PlayerPrefService)?.beginInterstitialAdSession(Date.now());
    // The token is stored before the connection is told of the success, and the session is
    // announced before the heartbeat starts.
    connection()?.updateReconnectToken(answer.body.reconnect_token);
    connection()?.onStartGameSuccess();
    EventTrigger.dispatch(GameEvent.PlayerSessionReady);
    heartbeat()?.start();
    void this.openMainScreen();
  }

  /**
   * Runs on after onStartGame has returned, so the attempt may be over before a screen has opened.
   * The login screens close only once the main screen is open.
   */
  private async openMainScreen(): Promise<void> {
    const shell = sessionShell();
    // Kept to recognize the attempt later: both fail() and a new LoginStarted put another object
    // into done.
    const attempt = this.done;
    try {
      await shell?.openScreen('MainUI');
      await shell?.closeScreen('SeletServerView');
      await shell?.closeScreen('LoginView');
    } catch (error) {
      logger.warn('打开主界面失败:', error);
      // A screen of an earlier session must not end the one that runs now.
      if (this.done === attempt) this.fail(text('login_main_load_failed'));
      return;
    }
    // From here on failures are only logged, as the main screen is already open.
    if (!shell?.isFeedLaunch(MAIN_SCENE)) return;
    const failed = '抖音 MainUI 就绪上报失败';
    try {
      const report = await shell.reportFeedSceneReady(MAIN_SCENE);
      if (!report.success) logger.warn(failed, report.errMsg || report.raw);
    } catch (error) {
      logger.warn(failed, error);
    }
  }

  private onReconnect(answer: Answer<s2c_reconnect>): void {
    const service = connection();
    // An answer counts only while the connection is recovering and connected, so a late or unasked
    // one changes nothing.
    if (!service?.isRecovering || !service.isConnected()) return;
    if (answer.code > 0 || answer.body.ret !== 1) {
      this.loseSession(reasonOf(answer, 'reconnect_auth_failed_code'));
      return;
    }
    service.updateReconnectToken(answer.body.reconnect_token);
    service.onReconnectSuccess();
    EventTrigger.dispatch(GameEvent.PlayerSessionReady);
    heartbeat()?.start();
  }

  private onHeartbeat({ body, code }: Answer<s2c_heartbeat>): void {
    // An answer with an error code is dropped without ending the session.
    if (code <= 0) heartbeat()?.onHeartbeatResponse(body);
  }

  /** Waits for the answer to a request that went out, or fails the login when it could not. */
  private proceed(sent: boolean, step: TextKey, refusal: TextKey): void {
    if (sent) this.awaitStep(step);
    else this.fail(text(refusal));
  }

  /**
   * Replaces the timer of the step before, so only one runs at a time.
   */
  private awaitStep(step: TextKey): void {
    this.stopTimer();
    this.stopStepTimer = wallTimers.after(LOGIN_STEP_TIMEOUT_MS, () => {
      this.stopStepTimer = null;
      if (this.attemptActive && !this.done.ready) this.fail(text('login_step_timeout', { step: text(step) }));
    });
  }

  private stopTimer(): void {
    this.stopStepTimer?.();
    this.stopStepTimer = null;
  }

  /** The server may also refuse the login of a game that runs. */
  private refuse(reason: string): void {
    if (this.done.ready) this.loseSession(reason);
    else this.fail(reason);
  }

  /** The login screen is gone by then: the connection itself offers a new login. */
  private loseSession(reason: string): void {
    heartbeat()?.stop();
    connection()?.failRecover(reason);
  }

  /** Nothing of the attempt survives: the player begins again at the login button. */
  private fail(reason: string): void {
    // The timer, the flag and the steps are cleared before the connection is reset. If the reset
    // closes the socket, the SocketClosed handler finds no active attempt and does not fail a
    // second time. LoginFailed goes out last, when a listener finds everything cleared.
    this.stopTimer();
    this.attemptActive = false;
    this.done = nothingDone();
    sessionShell()?.clearPendingLogin();
    heartbeat()?.stop();
    connection()?.resetSession(reason);
    EventTrigger.dispatch(GameEvent.LoginFailed, reason);
  }
}

/** The server's own words, or a text with the number that says most. */
function reasonOf({ body, code, message }: Answer<object>, key: TextKey): string {
  // With code 0 and ret 2 the text shows 2, with code 5 it shows 5 whatever ret is, and with
  // neither it shows 0.
  const { ret = 0 } = body as { ret?: number };
  return message.trim() || text(key, { code: code || ret });
}
