/*
 * Turns the gateway's untyped answers into the values that the client works with. Reading a login
 * is strict: the first bad field throws a GameError, and one bad server fails the whole login.
 * Reading a notice is lenient and yields null instead. The log copy is made from the raw data
 * without validation, so it can also describe an answer that the strict reader would refuse.
 */
import { isPositiveInteger, isRecord } from '../../base/checks';
import { isIdText } from '../../base/decimals';
import { GameError } from '../../base/gameError';
import { text } from '../../core/text/text';
import type { GatewayLoginSession, GatewayNotice, GatewayServer } from './gatewayTypes';

/**
 * 12 and ' 12 ' both give '12'. Null, booleans and objects give '', so callers test for the empty
 * string alone.
 */
export const trimmed = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';

const positiveInteger = (value: unknown): number | null => {
  // Other types become NaN because Number() would convert them: true would otherwise count as 1.
  const number = typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN;
  return isPositiveInteger(number) ? number : null;
};

/** Checks every field of a login answer, so that the rest of the game meets only well-formed ones. */
export function readLoginData(data: unknown): Omit<GatewayLoginSession, 'platform' | 'app_id'> {
  if (!isRecord(data)) throw new GameError(text('client_login_data_empty'));
  const account_id = readAccountId(data.account_id);
  const sign = trimmed(data.sign);
  const timestamp = positiveInteger(data.timestamp);
  if (!sign || timestamp === null) throw new GameError(text('client_login_credentials_invalid'));
  if (typeof data.is_white !== 'boolean') throw new GameError(text('client_login_whitelist_invalid'));
  if (!Array.isArray(data.server_list)) throw new GameError(text('client_login_servers_invalid'));
  // map also passes the index, which readServer puts into its error texts. An empty list is
  // accepted.
  const server_list = data.server_list.map(readServer);
  const access_token = typeof data.access_token === 'string' ? data.access_token.trim() : '';
  const session = { account_id, timestamp, sign, is_white: data.is_white, server_list };
  // Without a usable token the key is left out altogether, not set to ''.
  return access_token ? { ...session, access_token } : session;
}

function readAccountId(value: unknown): string {
  // Above 2^53 - 1 a number may already have been rounded during JSON parsing and name a different
  // account. Such an id has to arrive as text.
  if (typeof value === 'number' && !Number.isSafeInteger(value)) {
    throw new GameError(text('client_login_account_precision'));
  }
  // The lookahead keeps the last character: '007' becomes '7', and '000' becomes '0' instead of
  // ''.
  const id = trimmed(value).replace(/^0+(?=.)/, '');
  if (!isIdText(id)) throw new GameError(text('client_login_account_invalid'));
  return id;
}

function readServer(entry: unknown, index: number): GatewayServer {
  if (!isRecord(entry)) throw new GameError(text('client_login_server_format', { index }));
  const id = positiveInteger(entry.id);
  const name = trimmed(entry.name);
  const ws_url = trimmed(entry.ws_url);
  if (id === null || !name || !/^wss?:\/\//i.test(ws_url)) {
    throw new GameError(text('client_login_server_fields', { index }));
  }
  const cli_state = positiveInteger(entry.cli_state);
  // The text '2' passes as well, since positiveInteger has converted it. Comparing with the
  // literals narrows the number to the enum's two values.
  if (cli_state !== 1 && cli_state !== 2) throw new GameError(text('client_login_server_state', { index }));
  return { id, name, ws_url, cli_state };
}

/** Nothing when there is nothing to say. */
export function readNotice(notice: unknown): GatewayNotice | null {
  if (!isRecord(notice)) return null;
  const title = typeof notice.title === 'string' ? notice.title.trim() : '';
  const content = typeof notice.content === 'string' ? notice.content : '';
  // The title is trimmed, but the content keeps its own blanks and line breaks; content made only
  // of blanks counts as empty.
  return title || content.trim() ? { title, content } : null;
}

/** A login answer as it may stand in a log: without the ticket's signature and the access token. */
export function loginDataForLog(data: unknown): object | undefined {
  if (!isRecord(data)) return undefined;
  const servers = Array.isArray(data.server_list) ? data.server_list : [];
  return {
    account_id: maskAccount(trimmed(data.account_id)),
    timestamp: data.timestamp,
    has_sign: trimmed(data.sign) !== '',
    is_white: data.is_white,
    server_list: servers.map((entry: unknown) => {
      // A malformed entry keeps its place as a marker, so positions in the log still match the
      // answer.
      if (!isRecord(entry)) return { invalid: true };
      const { id, name, ws_url, cli_state } = entry;
      return { id, name, ws_url, cli_state };
    }),
  };
}

function maskAccount(id: string): string {
  if (!id) return '';
  // '12345678' becomes '123***678' and '1234' becomes '1***4'. With three characters at each end,
  // a six-character id would be shown whole.
  const shown = id.length <= 6 ? 1 : 3;
  return `${id.slice(0, shown)}***${id.slice(-shown)}`;
}
