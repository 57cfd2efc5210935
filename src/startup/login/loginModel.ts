import { GameError } from '../../base/gameError';
import { decimalStringToLong } from '../../base/longValue';
import { EventTrigger, GameEvent } from '../../core/events';
import { ModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { safeStorage } from '../../core/safeStorage';
import { Context } from '../../core/serviceContainer';
import { RuntimeSession } from '../../core/sessionEpoch';
import { text } from '../../core/text/text';
import { ClientApiService } from '../../net/gateway/clientApiService';
import type {
  GatewayDevLoginRequest,
  GatewayLoginRequest,
  GatewayLoginSession,
  GatewayPlatformLoginRequest,
} from '../../net/gateway/gatewayTypes';
import { NetUtil } from '../../net/netUtil';
import { c2s_proto_id } from '../../net/protocolTable';
import type { c2s_user_login } from '../../net/schema/login';
import { WebSocketService } from '../../net/webSocketService';
import { SdkService } from '../../platform/sdkService';
import type { SdkLoginResult } from '../../platform/sdkTypes';
import { readPlatformCredentials } from './platformCredentials';

/** Stale as soon as another login began or the session was reset. */
export interface LoginAttempt {
  readonly epoch: number;
  readonly generation: number;
}

/** Ends an attempt that was overtaken. The player hears nothing of it. */
export class LoginAttemptCancelled extends Error {
  constructor() {
    super('Login attempt is no longer current');
  }
}

/** Why the player was taken out of the last session. */
export interface BlockedAutoLoginNotice {
  readonly reason: string;
  /** The account may not play: there is only the way out. */
  readonly exitGame: boolean;
}

const BLOCK_REASON_KEY = 'blocked_auto_login_reason';
const BLOCK_EXIT_KEY = 'blocked_auto_login_exit';
/** Earlier versions kept a login here. */
const LEGACY_SESSION_KEY = 'tavik_gateway_login_session';

const gateway = () => Context.getService(ClientApiService);
const copySession = (session: GatewayLoginSession): GatewayLoginSession => ({
  ...session,
  server_list: session.server_list.map((server) => ({ ...server })),
});

/**
 * The login on its way from the gateway to a game server. It belongs to the process: a relogin begins the scene
 * and its services afresh, and what an earlier screen started must still find itself overtaken.
 */
export class LoginModel extends ModelBase {
  private static generation = 0;
  private static gatewaySession: GatewayLoginSession | null = null;
  private static pendingLogin: c2s_user_login | null = null;
  private static blocked: BlockedAutoLoginNotice | null = null;

  /** The development account's name. */
  readonly channelUserId = new Observable('');

  constructor() {
    super();
    safeStorage.removeItem(LEGACY_SESSION_KEY);
  }

  // ---- attempts ----

  /** Overtakes every earlier attempt. */
  static beginLoginAttempt(): LoginAttempt {
    LoginModel.clearPendingLogin();
    return LoginModel.captureLoginAttempt();
  }

  /** Joins the attempt that is under way. */
  static captureLoginAttempt(): LoginAttempt {
    return { epoch: RuntimeSession.currentEpoch, generation: LoginModel.generation };
  }

  static isLoginCurrent({ epoch, generation }: LoginAttempt): boolean {
    return RuntimeSession.isCurrent(epoch) && generation === LoginModel.generation;
  }

  static cancelLoginAttempt(attempt: LoginAttempt): void {
    if (LoginModel.isLoginCurrent(attempt)) LoginModel.clearPendingLogin();
  }

  // ---- the ticket ----

  static applyGatewaySession(session: GatewayLoginSession): void {
    const { timestamp, sign, is_white, account_id } = session;
    LoginModel.gatewaySession = copySession(session);
    LoginModel.pendingLogin = { timestamp, sign, is_white, account_id: decimalStringToLong(account_id) };
    safeStorage.removeItem(LEGACY_SESSION_KEY);
  }

  static getGatewaySession(): GatewayLoginSession | null {
    return LoginModel.gatewaySession && copySession(LoginModel.gatewaySession);
  }

  static hasPendingLogin(): boolean {
    return LoginModel.pendingLogin !== null;
  }

  static clearPendingLogin(): void {
    LoginModel.generation += 1;
    LoginModel.pendingLogin = null;
    LoginModel.gatewaySession = null;
    safeStorage.removeItem(LEGACY_SESSION_KEY);
  }

  /** Shows the ticket to the game server on the open connection; the handshake goes on from there. */
  static sendLoginRequest(): boolean {
    if (!LoginModel.pendingLogin) {
      console.warn('LoginModel', '缺少本次网关登录凭证，无法登录游戏服');
      return false;
    }
    const connection = Context.getService(WebSocketService);
    if (!connection?.isConnected()) {
      console.warn('LoginModel', '游戏服连接不可用，无法发送登录协议');
      return false;
    }
    const ticket = { ...LoginModel.pendingLogin };
    connection.setLoginContext(ticket);
    const sent = NetUtil.send(c2s_proto_id.c2s_user_login, ticket);
    if (sent) EventTrigger.dispatch(GameEvent.LoginStarted);
    return sent;
  }

  // ---- the reason for the last end ----

  /** The next login screen tells the reason in place of logging in by itself, also after a restart. */
  static blockNextAutoLogin(reason: string, exitGame = false): void {
    LoginModel.blocked = { reason, exitGame };
    safeStorage.setItem(BLOCK_REASON_KEY, reason);
    safeStorage.setItem(BLOCK_EXIT_KEY, exitGame ? '1' : '0');
  }

  /** Tells it once. */
  static consumeBlockedAutoLoginNotice(): BlockedAutoLoginNotice | null {
    const reason = LoginModel.blocked?.reason || safeStorage.getItem(BLOCK_REASON_KEY);
    const exitGame = LoginModel.blocked?.exitGame || safeStorage.getItem(BLOCK_EXIT_KEY) === '1';
    LoginModel.blocked = null;
    safeStorage.removeItem(BLOCK_REASON_KEY);
    safeStorage.removeItem(BLOCK_EXIT_KEY);
    return reason ? { reason, exitGame } : null;
  }

  // ---- at the gateway ----

  buildDevGatewayLoginRequest(): GatewayDevLoginRequest | null {
    const account = this.channelUserId.value.trim();
    if (!account) {
      this.logWarn('LoginModel', '账号不能为空');
      this.showToast(text('login_account_placeholder'));
      return null;
    }
    return this.gateway()?.createDevLoginRequest(account) ?? null;
  }

  buildSdkGatewayLoginRequest(result: SdkLoginResult): GatewayPlatformLoginRequest | null {
    const credentials = readPlatformCredentials(result, Context.getService(SdkService));
    if (!credentials) return null;
    return this.gateway()?.createLoginRequest(credentials.platform, credentials.info) ?? null;
  }

  /** Exchanges the proof of who the player is for a ticket and the list of servers. */
  async requestGatewayLogin(
    request: GatewayLoginRequest,
    attempt: LoginAttempt = LoginModel.beginLoginAttempt(),
  ): Promise<GatewayLoginSession> {
    const check = () => {
      if (!LoginModel.isLoginCurrent(attempt)) throw new LoginAttemptCancelled();
    };
    check();
    const client = gateway();
    if (!client) throw new GameError(text('login_gateway_missing'));
    const session = await client.login(request);
    check();
    const code = request.method === 'cli.login' ? request.login_info.auth_code : undefined;
    if (code) {
      const sdk = Context.getService(SdkService);
      if (!sdk || !session.access_token) throw new GameError(text('login_credentials_incomplete'));
      await sdk.completeLoginVerification(code, session.access_token);
      check();
    }
    LoginModel.applyGatewaySession(session);
    return session;
  }

  private gateway(): ClientApiService | null {
    const client = gateway();
    if (!client) this.logWarn('LoginModel', '登录网关服务未注册');
    return client;
  }
}
