import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { WebSocketServer } from 'ws';
import { AccountsFile } from './accountsFile';
import { Archive, idsFrom } from './archive';
import { GameServer } from './gameServer';
import { LoginGateway } from './loginGateway';
import { Switches } from './switches';
import { TicketOffice } from './tickets';

export interface ServerOptions {
  /** 0 takes any that is free. */
  readonly port?: number;
  /** What the gateway's requests are signed with. */
  readonly salt?: string;
  /** From 0 up to 1; tests make luck repeatable with it. */
  readonly random?: () => number;
  /** The file that accounts outlive the servers in; without one they end together. */
  readonly accounts?: string;
}

const LOOPBACK = '127.0.0.1';
/** Where a development build looks for the gateway. */
const PORT = 7025;
const GATEWAY_PATH = '/cli_api';
const GAME_PATH = '/game';
const FIRST_ID = 100000;
const OWN_PAGE = /^https?:\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;

/** Any site that a developer has open could ask these servers through the browser, and they believe everybody. */
const isForeign = ({ headers: { origin } }: IncomingMessage) =>
  origin !== undefined && !OWN_PAGE.test(origin);

/** Starts what the game talks to while it is developed and tested: login gateway and game server. */
export async function startServers({
  port = PORT,
  salt = import.meta.env.VITE_DEV_GATEWAY_SALT,
  random = Math.random,
  accounts,
}: ServerOptions = {}) {
  const archive = accounts ? new AccountsFile(accounts) : new Archive();
  const switches = new Switches(archive);
  const now = () => switches.now();
  const tickets = new TicketOffice(now);
  const newId = idsFrom(archive, FIRST_ID);
  const game = new GameServer({ now, random, newId }, tickets, switches, archive);
  const address = () => `${LOOPBACK}:${(web.address() as AddressInfo).port}`;
  const gateway = new LoginGateway(salt, tickets, () => `ws://${address()}${GAME_PATH}`, switches, archive);

  const web = createServer((request, response) => {
    if (isForeign(request)) response.writeHead(403).end();
    else if (request.url === GATEWAY_PATH) void gateway.answer(request, response);
    else response.writeHead(404).end();
  });
  const verifyClient = ({ req }: { req: IncomingMessage }) => !isForeign(req);
  const sockets = new WebSocketServer({ server: web, path: GAME_PATH, verifyClient });
  sockets.on('connection', (socket) => game.accept(socket));
  await new Promise<void>((resolve, reject) => {
    // The socket server passes on the errors of the web server.
    sockets.once('error', reject);
    web.listen(port, LOOPBACK, resolve);
  });

  return {
    gatewayUrl: `http://${address()}${GATEWAY_PATH}`,
    /** Closes sockets, pushes messages. */
    game,
    switches,
    async stop(): Promise<void> {
      game.stop();
      await new Promise((resolve) => sockets.close(resolve));
      web.closeAllConnections();
      await new Promise((resolve) => web.close(resolve));
    },
  };
}

export type Servers = Awaited<ReturnType<typeof startServers>>;
