/*
 * Builds the requests for the login gateway, sends them as POSTs through HttpService and turns the
 * answers into a notice or a login session. A request goes from a create method through validation
 * into post, which picks the address, wraps the request with a timestamp and digest, and throws
 * when the answer's ret is not 0. The configuration is checked once in the constructor and not
 * reassigned; the last notice is the state that changes afterwards. Environment, logger and SDK
 * may be absent and then have fallbacks, but without an HttpService post throws.
 */
import { md5 } from 'js-md5';
import { isPositiveInteger, isRecord } from '../../base/checks';
import { GameError } from '../../base/gameError';
import { encodeUtf8 } from '../../base/utf8';
import type { GatewayConfig } from '../../core/config/appConfig';
import { EnvironmentService } from '../../core/config/environment';
import { LoggerService } from '../../core/logger';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import { HttpService } from '../http/httpService';
import { toBase64 } from './base64';
import {
  type GatewayDevLoginRequest,
  type GatewayLoginInfo,
  type GatewayLoginRequest,
  type GatewayLoginSession,
  type GatewayNotice,
  type GatewayNoticeRequest,
  GatewayPlatform,
  type GatewayPlatformLoginRequest,
  type GatewayRequest,
  type GatewayResponse,
} from './gatewayTypes';
import { loginDataForLog, readLoginData, readNotice, trimmed } from './loginData';

/** What the gateway client asks of `SdkService`, which may not be there. */
export interface GatewaySdk {
  readonly platform: string;
  isDouyinPlatform(): boolean;
  isDouyinH5Platform(): boolean;
  isWeChatPlatform(): boolean;
  isCorvanePlatform(): boolean;
}

const TAG = 'ClientApiService';
const TIMEOUT_MS = 10000;
const DEVELOPMENT_APP_ID = 'dev';

/**
 * Looked up on each call instead of being kept, so callers see what the container holds at that
 * moment. The result may be missing, hence the ?. at the places of use.
 */
const environment = () => Context.getService(EnvironmentService);
const logger = () => Context.getService(LoggerService);
const isHttps = (url: string) => /^https:\/\//i.test(url);

/** The login gateway: notices, logins, and with them the ticket for the game servers and their list. */
export class ClientApiService {
  /**
   * Once the constructor has returned, every string in here is trimmed and only prodUrl can be
   * empty.
   */
  private readonly config: Required<GatewayConfig>;
  private lastNotice: GatewayNotice | null = null;

  constructor(
    config: GatewayConfig | undefined,
    private readonly sdk: () => GatewaySdk | null = () => null,
  ) {
    if (!config) throw new GameError(text('client_gateway_config_missing'));
    const { develop, tapTap, douyinMiniGame, weChatMiniGame } = config.appIds ?? {};
    // A missing setting and one made of blanks both become '', so the checks below have a single
    // empty value to look for.
    this.config = {
      salt: trimmed(config.salt),
      devUrl: trimmed(config.devUrl),
      prodUrl: trimmed(config.prodUrl),
      appIds: {
        develop: trimmed(develop),
        tapTap: trimmed(tapTap),
        douyinMiniGame: trimmed(douyinMiniGame),
        weChatMiniGame: trimmed(weChatMiniGame),
      },
    };
    const { salt, devUrl, prodUrl, appIds } = this.config;
    if (!salt) throw new GameError(text('client_gateway_salt_missing'));
    if (!/^https?:\/\//i.test(devUrl)) throw new GameError(text('client_gateway_development_invalid'));
    // An empty prodUrl passes here and fails only in getApiUrl, when the environment is
    // production. Plain http is accepted for devUrl but not for prodUrl.
    if (prodUrl && !isHttps(prodUrl)) throw new GameError(text('client_gateway_https_required'));
    // One empty id is enough to fail, even if it belongs to a platform that this run does not use.
    if (Object.values(appIds).includes('')) throw new GameError(text('client_gateway_app_ids_missing'));
  }

  get notice(): GatewayNotice | null {
    // Hands out a copy, so a caller that changes it does not alter the stored notice. It is null
    // until a request has brought a notice.
    return this.lastNotice && { ...this.lastNotice };
  }

  getCurrentGatewayPlatform(): GatewayPlatform {
    // Without an environment service the result is Develop as well, because undefined counts as
    // false here.
    if (!environment()?.usesPlatformLogin) return GatewayPlatform.Develop;
    const sdk = this.sdk();
    if (sdk?.isDouyinPlatform() || sdk?.isDouyinH5Platform()) return GatewayPlatform.DouyinMiniGame;
    // TapTap is the fallback for every other SDK and also for no SDK at all, when the checks above
    // yield undefined.
    return sdk?.isWeChatPlatform() ? GatewayPlatform.WeChatMiniGame : GatewayPlatform.TapTap;
  }

  /** Never fails: the game also starts without a notice. */
  async preloadStartupData(): Promise<void> {
    try {
      // The await has to stay inside the try: a promise returned without it would reject past the
      // catch, and startup would fail with it.
      await this.requestNoticeInfo();
    } catch (error) {
      logger()?.warn(TAG, '查询公告失败，继续启动', error);
    }
  }

  async requestNoticeInfo(
    request: GatewayNoticeRequest = this.createNoticeRequest(),
  ): Promise<GatewayNotice | null> {
    // Called only for its check: an unknown platform throws before anything is logged or sent.
    this.getAppId(request.platform);
    logger()?.debug(TAG, '请求启动公告', {
      environment: environment()?.environment ?? 'unknown',
      platform: request.platform,
      sdkPlatform: this.sdk()?.platform ?? 'unknown',
      url: this.getApiUrl(),
    });
    const { data } = await this.post(request);
    // A successful answer without a usable notice resets this to null. A failed post throws before
    // this line, so the earlier notice then stays.
    this.lastNotice = readNotice(isRecord(data) ? data.notice : undefined);
    return this.notice;
  }

  createNoticeRequest(platform: GatewayPlatform = this.getCurrentGatewayPlatform()): GatewayNoticeRequest {
    return { method: 'cli.notice_info', platform };
  }

  createDevLoginRequest(account: string): GatewayDevLoginRequest {
    const request = {
      method: 'cli.dev_login',
      app_id: DEVELOPMENT_APP_ID,
      account: trimmed(account),
    } as const;
    // A blank account, or an environment that uses platform login, makes this throw, so a request
    // that is returned has passed the same check that login runs.
    this.validateLoginRequest(request);
    return request;
  }

  createLoginRequest(platform: GatewayPlatform, login_info: GatewayLoginInfo): GatewayPlatformLoginRequest {
    const request = { method: 'cli.login', platform, app_id: this.getAppId(platform), login_info } as const;
    this.validateLoginRequest(request);
    return request;
  }

  async login(request: GatewayLoginRequest): Promise<GatewayLoginSession> {
    // Checked here too, because the parameter type also admits objects that did not come from the
    // create methods.
    this.validateLoginRequest(request);
    const platform = request.method === 'cli.login' ? request.platform : GatewayPlatform.Develop;
    logger()?.debug(TAG, '请求登录网关', {
      environment: environment()?.environment ?? 'unknown',
      method: request.method,
      platform,
      url: this.getApiUrl(),
    });
    const { data } = await this.post(request);
    // platform and app_id are taken from the request, not from the answer, and are spread last so
    // that they belong to the login that was actually sent.
    const session = { ...readLoginData(data), platform, app_id: request.app_id };
    // The publisher's channel finishes its own verification with this token.
    const needsToken = request.method === 'cli.login' && !!request.login_info.auth_code;
    // readLoginData treats the token as optional. Its absence is an error only here, for a
    // platform login that carried an auth_code.
    if (needsToken && !session.access_token) throw new GameError(text('login_credentials_incomplete'));
    return session;
  }

  getAppId(platform: GatewayPlatform): string {
    const { develop, tapTap, douyinMiniGame, weChatMiniGame } = this.config.appIds;
    const ids: Readonly<Record<number, string>> = {
      [GatewayPlatform.Develop]: develop,
      [GatewayPlatform.TapTap]: tapTap,
      [GatewayPlatform.DouyinMiniGame]: douyinMiniGame,
      [GatewayPlatform.WeChatMiniGame]: weChatMiniGame,
    };
    const id = ids[platform];
    // A number outside the table, such as 7, finds no entry and ends here. The configured ids
    // cannot be empty, since the constructor refuses that.
    if (!id) throw new GameError(text('client_gateway_platform_unsupported', { platform: String(platform) }));
    return id;
  }

  /**
   * Throws at the first broken rule and returns nothing on success. The dev login branch must
   * return early, because the rules after it read fields that such a request does not have.
   */
  validateLoginRequest(request: GatewayLoginRequest): void {
    if (request.method === 'cli.dev_login') {
      if (environment()?.usesPlatformLogin) throw new GameError(text('client_login_development_forbidden'));
      if (request.app_id !== DEVELOPMENT_APP_ID) throw new GameError(text('client_login_development_app'));
      if (typeof request.account !== 'string' || !request.account.trim()) {
        throw new GameError(text('client_login_account_empty'));
      }
      return;
    }
    if (request.method !== 'cli.login') throw new GameError(text('client_login_method_invalid'));
    // getAppId throws by itself for an unknown platform, so this error means a known platform
    // paired with an id that is not its own.
    if (this.getAppId(request.platform) !== request.app_id) {
      throw new GameError(text('client_login_platform_mismatch'));
    }
    // The type demands login_info, but if it is missing at run time the empty record makes every
    // required field count as missing instead of raising a TypeError.
    const info: GatewayLoginInfo = request.login_info ?? {};
    if (this.requiredLoginFields(request.platform).some((field) => !trimmed(info[field]))) {
      throw new GameError(text('client_login_credentials_missing'));
    }
  }

  getApiUrl(): string {
    // Only a confirmed production environment leads to prodUrl; without an environment service the
    // development address is used.
    if (!environment()?.isProduction) return this.config.devUrl;
    const { prodUrl } = this.config;
    if (!prodUrl) throw new GameError(text('client_gateway_production_missing'));
    return prodUrl;
  }

  /** The digest proves to the gateway that the request comes from this client; it covers the time alone. */
  buildRequestBody(
    request: GatewayRequest,
    timestamp: number = Math.floor(Date.now() / 1000),
  ): { timestamp: number; param: string } {
    if (!isPositiveInteger(timestamp)) {
      throw new GameError(text('client_gateway_timestamp_invalid'));
    }
    const inner = toBase64(encodeUtf8(JSON.stringify(request)));
    // Salt and time are joined without a separator: salt 'ab' and timestamp 12 are hashed as
    // 'ab12'. The timestamp must be the same one that is returned beside param, or the two would
    // not match.
    const digest = md5(encodeUtf8(`${this.config.salt}${timestamp}`));
    // The request ends up in base64 twice: the digest, 32 hex characters, is put before the inner
    // base64 and the whole is encoded again. The fixed digest length marks where the inner part
    // begins.
    return { timestamp, param: toBase64(encodeUtf8(digest + inner)) };
  }

  /**
   * Names the login_info fields that must not be blank. TapTap covers two kinds of login: a
   * Corvane SDK needs auth_code, while any other SDK, or none, needs both kid and mac_key.
   */
  private requiredLoginFields(platform: GatewayPlatform): readonly (keyof GatewayLoginInfo)[] {
    if (platform !== GatewayPlatform.TapTap) return ['code'];
    return this.sdk()?.isCorvanePlatform() ? ['auth_code'] : ['kid', 'mac_key'];
  }

  private async post(request: GatewayRequest): Promise<GatewayResponse> {
    const http = Context.getService(HttpService);
    if (!http) throw new GameError(text('client_http_unavailable'));
    // This timeout replaces the 60000 ms default of HttpService. The address and body are computed
    // before the call, so an error in either means nothing is sent.
    const answer = await http.post(this.getApiUrl(), this.buildRequestBody(request), {
      timeout: TIMEOUT_MS,
    });
    const response = readResponse(answer.data);
    const { ret, msg, data } = response;
    // Logged before ret is judged, so that refused logins leave a trace as well.
    if (request.method !== 'cli.notice_info') {
      logger()?.info(TAG, '网关登录响应', { ret, msg, data: loginDataForLog(data) });
    }
    // The gateway's own message is preferred. With ret 5 and a msg of blanks, trimmed gives '' and
    // the general text with code 5 is used instead.
    if (ret !== 0) throw new GameError(trimmed(msg) || text('client_gateway_request_failed', { code: ret }));
    return response;
  }
}

/**
 * Takes a body that is already parsed or still JSON text. Only ret is checked, and it must be a
 * whole number, so the text "0" is refused; msg and data stay unknown for their readers to check.
 */
function readResponse(data: unknown): GatewayResponse {
  let response = data;
  if (typeof data === 'string') {
    try {
      response = JSON.parse(data);
    } catch {
      throw new GameError(text('client_gateway_json_invalid'));
    }
  }
  if (!isRecord(response) || !Number.isInteger(response.ret)) {
    throw new GameError(text('client_gateway_response_invalid'));
  }
  return response as unknown as GatewayResponse;
}
