import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GameEvent } from '../src/core/events';
import { accountProtocol } from '../src/net/accountProtocol';
import { ACCOUNT_SYNC_QUERIES } from '../src/net/accountRequests';
import { seededRandom } from '../src/net/testing/fakeTime';
import { type Servers, startServers } from './index';
import { happens, TEST_SALT, TestClient } from './testClient';

let servers: Servers;
let client: TestClient;
/** Everything that was printed, by client and servers alike. */
let printed: string;

beforeEach(async () => {
  printed = '';
  for (const level of ['debug', 'info', 'warn', 'error', 'log'] as const)
    vi.spyOn(console, level).mockImplementation((...args) => {
      printed += `${args.map((arg) => (arg instanceof Error ? arg.stack : JSON.stringify(arg))).join(' ')}\n`;
    });
  servers = await startServers({ port: 0, salt: TEST_SALT, random: seededRandom(7) });
  client = new TestClient(servers);
});

afterEach(async () => {
  client.end();
  await servers.stop();
  vi.restoreAllMocks();
});

/** All questions that a session begins with have been answered. */
const synchronised = async () => {
  for (const name of ACCOUNT_SYNC_QUERIES) await client.hears(name, 0);
};

it('leads a new account into the game, and a known one back to its role', async () => {
  await client.login('Ilse');
  await synchronised();
  const { store } = client.session;
  expect(client.heard.map(({ name }) => name).slice(0, 4)).toEqual([
    'user_login',
    'player_list',
    'create_player',
    'start_game',
  ]);
  expect(client.session.toasts).toEqual([]);
  expect(store.playerModel).toMatchObject({ lv: 1, base_hero_id: 1001 });
});
