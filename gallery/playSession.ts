import type { Role } from '../devserver/role';
import { Switches } from '../devserver/switches';
import { EventTrigger, GameEvent } from '../src/core/events';
import { shippedTables } from '../src/core/testing/shippedTables';
import { ACCOUNT_SYNC_QUERIES, accountProtocol } from '../src/net/accountProtocol';
import { startTestSession } from '../src/net/testing/testSession';
import { startPageServer } from './pageServer';

/** A player who is logged in, without any screens: features are tested against the rules of the stand-in server. */
export async function playSession(prepare: (role: Role) => void = () => {}) {
  const switches = new Switches();
  const { game, openSocket } = startPageServer(switches);
  const role = game.roleOf('42', 1001);
  prepare(role);
  const session = startTestSession({}, openSocket);
  session.registry.register(shippedTables());
  const ready = new Promise<void>((resolve) => {
    const stop = EventTrigger.subscribe([GameEvent.PlayerSessionReady], () => {
      stop();
      resolve();
    });
  });
  await session.login();
  await ready;
  const sync = () => Promise.all(ACCOUNT_SYNC_QUERIES.map((name) => accountProtocol.request(name, {})));
  await sync();
  return {
    ...session,
    role,
    switches,
    /** Tells the client what a test has changed on the server. */
    sync,
    end(): void {
      session.end();
      game.stop();
    },
  };
}

export type PlayedSession = Awaited<ReturnType<typeof playSession>>;
