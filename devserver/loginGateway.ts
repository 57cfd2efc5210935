import { createHash } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout } from 'node:timers/promises';
import { isRecord } from '../src/base/checks';
import type { Archive } from './archive';
import type { GatewayRequest, Switches } from './switches';
import type { TicketOffice } from './tickets';

type Fields = Record<string, unknown>;

const CORS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'POST, OPTIONS',
  'Access-Control-Allow-Headers': 'Content-Type',
};
const LONGEST_BODY = 65536;
const CLOCK_TOLERANCE_SECONDS = 600;
const DIGEST_LENGTH = 32;
const Open = { No: 1, Yes: 2 } as const;
export const FIRST_ACCOUNT = 10001;

class GatewayError extends Error {}

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');
const md5 = (value: string) => createHash('md5').update(value).digest('hex');
const fromBase64 = (value: string) => Buffer.from(value, 'base64').toString('utf8');

/** Says who somebody is, and where the games are. */
export class LoginGateway {
  /** Account ids by login name. */
  private readonly accounts: Map<string, string>;

  constructor(
    private readonly salt: string,
    private readonly tickets: TicketOffice,
    private readonly gameUrl: () => string,
    private readonly switches: Switches,
    private readonly archive: Archive,
  ) {
    this.accounts = archive.read('accounts') ?? new Map();
  }

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (request.method === 'OPTIONS') {
      response.writeHead(204, CORS).end();
      return;
    }
    let reply: Fields;
    try {
      reply = { ret: 0, msg: '', data: await this.handle(this.open(await readBody(request))) };
    } catch (error) {
      reply = { ret: 1, msg: error instanceof GatewayError ? error.message : '请求格式错误', data: {} };
    }
    response.writeHead(200, { ...CORS, 'Content-Type': 'application/json' }).end(JSON.stringify(reply));
  }

  /** The request inside its signed wrapping. */
  private open(body: string): Fields {
    const { timestamp, param } = JSON.parse(body) as Fields;
    const wrapped = fromBase64(textOf(param));
    const late = Math.abs(Date.now() / 1000 - Number(timestamp)) > CLOCK_TOLERANCE_SECONDS;
    if (wrapped.slice(0, DIGEST_LENGTH) !== md5(`${this.salt}${timestamp}`))
      throw new GatewayError('签名错误');
    if (late) throw new GatewayError('请求已过期，请校准设备时间');
    const request = JSON.parse(fromBase64(wrapped.slice(DIGEST_LENGTH))) as unknown;
    if (!isRecord(request)) throw new GatewayError('请求格式错误');
    return request;
  }

  private async handle(request: Fields): Promise<Fields> {
    await this.misbehave(request.method === 'cli.notice_info' ? 'notice' : 'login');
    switch (request.method) {
      case 'cli.notice_info':
        return { notice: this.switches.notice };
      case 'cli.dev_login':
        return this.login('dev', request.account);
      case 'cli.login': {
        const { auth_code, kid, code } = isRecord(request.login_info) ? request.login_info : {};
        const session = this.login(String(request.platform), auth_code ?? kid ?? code);
        return auth_code ? { ...session, access_token: session.sign } : session;
      }
      default:
        throw new GatewayError('未知的请求');
    }
  }

  private async misbehave(name: GatewayRequest): Promise<void> {
    const { silent, delayMs = 0, refusal } = this.switches.misbehaviours.get(name) ?? {};
    if (delayMs > 0) await setTimeout(delayMs, undefined, { ref: false });
    if (silent) await new Promise(() => {});
    if (refusal) throw new GatewayError(refusal);
  }

  private login(platform: string, name: unknown) {
    const account = textOf(name);
    if (!account) throw new GatewayError('账号不能为空');
    const key = `${platform}:${account}`;
    const id = this.accounts.get(key) ?? String(FIRST_ACCOUNT + this.accounts.size);
    this.accounts.set(key, id);
    this.archive.keep('accounts', this.accounts);
    return { ...this.tickets.issue(id), server_list: this.serverList() };
  }

  private serverList() {
    const { servers } = this.switches;
    if (servers === 'none') return [];
    const ws_url = this.gameUrl();
    return [
      { id: 1, name: '长明灯', ws_url, cli_state: servers === 'open' ? Open.Yes : Open.No },
      { id: 2, name: '旧墓园', ws_url, cli_state: Open.No },
    ];
  }
}

async function readBody(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    length += chunk.length;
    if (length > LONGEST_BODY) throw new GatewayError('请求过长');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString('utf8');
}
