/*
 * Follows the gateway service from the signed request to the checked session and notice. The HTTP
 * service is real, but its transport keeps the config it was given and answers at once with
 * whatever reply holds, so a test sets reply before it calls. Each start opens a new application
 * scope with its own logger, environment and HTTP service, and the console is captured to look for
 * secrets in it.
 */
import { createHash } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { EnvironmentService, RuntimeEnvironment } from '../../core/config/environment';
import { LoggerService } from '../../core/logger';
import { beginApplicationScope } from '../../core/serviceContainer';
import { HttpService } from '../http/httpService';
import type { HttpRequestConfig } from '../http/httpTypes';
import { ClientApiService, type GatewaySdk } from './clientApiService';
import { GatewayPlatform } from './gatewayTypes';

/**
 * The salt has spaces around it to show that it is trimmed before signing, and prodUrl is left out
 * so that production has no address.
 */
const CONFIG = {
  salt: ' lantern-salt ',
  devUrl: 'http://dev.test/api',
  appIds: { develop: 'dev', tapTap: 'tap', douyinMiniGame: 'tt', weChatMiniGame: 'wx' },
};

/**
 * Loosely typed on purpose: the id and state are strings, the name has spaces and the scheme is in
 * capitals. The session must hold 7, 2 and the trimmed name, with the address unchanged.
 */
const SERVER = { id: '7', name: ' 一区 ', ws_url: 'WSS://game.test', cli_state: '2' };
const LOGIN = {
  account_id: 12345,
  sign: ' ticket-signature ',
  timestamp: '99',
  is_white: false,
  server_list: [SERVER],
};

const no = () => false;
const ANDROID: GatewaySdk = {
  platform: 'android',
  isDouyinPlatform: no,
  isDouyinH5Platform: no,
  isWeChatPlatform: no,
  isCorvanePlatform: no,
};
const lines: unknown[][] = [];
let sent: HttpRequestConfig;
let reply: unknown;

/**
 * Without an sdk the service is told that there is none; a partial one is laid over ANDROID, so an
 * empty object means plain Android.
 */
function start(
  environment: RuntimeEnvironment,
  loginMode: 'platform' | 'development',
  sdk?: Partial<GatewaySdk>,
) {
  const registry = beginApplicationScope();
  registry.register(new LoggerService());
  registry.register(new EnvironmentService({ environment, loginMode }));
  registry.register(
    new HttpService({
      request(config, resolve) {
        sent = config;
        resolve({ statusCode: 200, data: reply, header: {} });
      },
    }),
  );
  return new ClientApiService(CONFIG, () => (sdk ? { ...ANDROID, ...sdk } : null));
}

const develop = () => start(RuntimeEnvironment.Develop, 'development');
/**
 * The given fields replace those of a valid login, so each case is wrong in just one place.
 */
const loginWith = (data: object) => {
  reply = { ret: 0, data: { ...LOGIN, ...data } };
  const service = develop();
  return service.login(service.createDevLoginRequest(' mo '));
};

beforeEach(() => {
  lines.length = 0;
  for (const level of ['debug', 'info', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...line) => void lines.push(line));
  }
});

afterEach(() => {
  vi.restoreAllMocks();
  // A fresh scope drops the services that the test registered.
  beginApplicationScope();
});

test('a request carries its digest and itself', () => {
  const request = { method: 'cli.dev_login', app_id: 'dev', account: '莫' } as const;
  const { timestamp, param } = develop().buildRequestBody(request, 1700000000);
  const signed = Buffer.from(param, 'base64').toString();
  expect(timestamp).toBe(1700000000);
  // The decoded param starts with 32 hex digits, the MD5 of the trimmed salt followed by the
  // timestamp; the rest is the request's JSON, again in Base64. The Chinese account name makes
  // sure that the text is encoded as UTF-8.
  expect(signed.slice(0, 32)).toBe(createHash('md5').update('lantern-salt1700000000').digest('hex'));
  expect(Buffer.from(signed.slice(32), 'base64').toString()).toBe(JSON.stringify(request));
  expect(() => develop().buildRequestBody(request, 1.5)).toThrow('网关请求时间戳必须是正整数秒');
});

describe('a login', () => {
  test('gives a session of well-formed values, and logs no secret', async () => {
    const session = await loginWith({ account_id: '000123', access_token: ' channel-token ' });
    expect(session).toEqual({
      account_id: '123',
      access_token: 'channel-token',
      timestamp: 99,
      sign: 'ticket-signature',
      is_white: false,
      server_list: [{ id: 7, name: '一区', ws_url: 'WSS://game.test', cli_state: 2 }],
      platform: GatewayPlatform.Develop,
      app_id: 'dev',
    });
    expect(sent).toMatchObject({ url: 'http://dev.test/api', method: 'POST', timeout: 10000 });
    const log = JSON.stringify(lines);
    // Shows that the login was logged at all; otherwise the absence of secrets below would prove
    // nothing.
    expect(log).toContain('has_sign');
    expect(log).not.toMatch(/ticket-signature|channel-token|lantern-salt|000123/);
  });

  // As a number, 2 ** 53 is the first value past the safe integers, while the long string is one
  // more than a signed 64-bit integer can hold. The index in a server's message counts from 0, so
  // the 4 after a good entry is reported as [1].
  test.each<[object, string]>([
    [{ account_id: 2 ** 53 }, '网关 account_id 超出安全整数范围，请服务端使用字符串返回'],
    [{ account_id: '9223372036854775808' }, '网关登录 account_id 格式异常'],
    [{ account_id: '0' }, '网关登录 account_id 格式异常'],
    [{ sign: ' ' }, '网关登录凭证格式异常'],
    [{ timestamp: 0 }, '网关登录凭证格式异常'],
    [{ is_white: 1 }, '网关登录白名单字段格式异常'],
    [{ server_list: {} }, '网关区服列表格式异常'],
    [{ server_list: [SERVER, 4] }, '网关区服[1]格式异常'],
    [{ server_list: [{ ...SERVER, ws_url: 'https://x' }] }, '网关区服[0]字段异常'],
    [{ server_list: [{ ...SERVER, cli_state: 3 }] }, '网关区服[0]状态异常'],
  ])('with %o is refused', async (data, reason) => {
    await expect(loginWith(data)).rejects.toThrow(reason);
  });

  // A text answer is parsed as JSON. The server's own message is shown trimmed, and the error code
  // stands in when there is none; a ret of '0' is refused although other fields may be numeric
  // strings.
  test.each<[unknown, string]>([
    ['{"ret":5,"msg":" 维护中 "}', '维护中'],
    [{ ret: 5 }, '网络请求失败（错误码 5）'],
    [{ ret: '0' }, '网关响应格式异常'],
    ['<html>', '网关响应不是合法 JSON'],
    [{ ret: 0 }, '网关登录数据为空'],
  ])('answered with %o fails with its reason', async (answer, reason) => {
    const service = develop();
    reply = answer;
    await expect(service.login(service.createDevLoginRequest('mo'))).rejects.toThrow(reason);
  });

  test('by platform needs that platform’s credentials', async () => {
    const taptap = start(RuntimeEnvironment.Develop, 'platform', {});
    expect(taptap.getCurrentGatewayPlatform()).toBe(GatewayPlatform.TapTap);
    expect(() => taptap.createLoginRequest(GatewayPlatform.TapTap, { kid: 'k' })).toThrow(
      '网关登录凭证不完整',
    );
    expect(() => taptap.createDevLoginRequest('mo')).toThrow('当前登录方式不允许使用开发账号');
    // The cast gets a number past the type check that names no platform.
    expect(() => taptap.createLoginRequest(9 as GatewayPlatform, {})).toThrow('不支持的网关平台: 9');

    const corvane = start(RuntimeEnvironment.Develop, 'platform', { isCorvanePlatform: () => true });
    reply = { ret: 0, data: LOGIN };
    // An auth_code is enough to build this request, so the refusal comes from login; the reply it
    // is given has no access_token.
    const request = corvane.createLoginRequest(GatewayPlatform.TapTap, { auth_code: 'a' });
    await expect(corvane.login(request)).rejects.toThrow('平台登录凭证不完整，请重试');
  });
});

test('a notice is kept until the next one, and the game starts without any', async () => {
  const service = develop();
  reply = { ret: 0, data: { notice: { title: ' 今晚 ', content: ' 更新 ' } } };
  await service.preloadStartupData();
  expect(service.notice).toEqual({ title: '今晚', content: ' 更新 ' });
  // A failed preload does not reject and leaves the earlier notice in place.
  reply = { ret: 1 };
  await service.preloadStartupData();
  expect(service.notice?.title).toBe('今晚');
  // A notice with nothing but white space counts as none.
  reply = { ret: 0, data: { notice: { title: ' ', content: '\n' } } };
  expect(await service.requestNoticeInfo()).toBeNull();

  const production = start(RuntimeEnvironment.Production, 'platform');
  await expect(production.requestNoticeInfo()).rejects.toThrow('正式环境网关地址尚未配置');
  // An address or salt that cannot be used is refused in the constructor, before any request.
  expect(() => new ClientApiService({ ...CONFIG, prodUrl: 'http://x' })).toThrow(
    '正式环境网关必须使用 HTTPS',
  );
  expect(() => new ClientApiService({ ...CONFIG, salt: ' ' })).toThrow('网关签名盐未配置');
});
