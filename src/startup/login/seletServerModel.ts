/*
 * Holds the servers of the gateway in static fields that all instances share, and for each
 * instance the list on show and the selection in it. The gateway's answer goes in through
 * applyGatewayServerList, loadServerList publishes a copy, and selectServer picks from that copy
 * and writes the choice back as the shared target. connectServerAsync then hands the id and
 * address of a server to the socket service.
 */
import { GameError } from '../../base/gameError';
import { ModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import { type GatewayServer, GatewayServerState } from '../../net/gateway/gatewayTypes';
import { WebSocketService } from '../../net/webSocketService';

export interface LoginServerEntry {
  readonly id: number;
  readonly name: string;
  readonly serverUrl: string;
  readonly state: number;
}

/** Two servers may have one id: their addresses tell them apart. */
const find = (servers: readonly LoginServerEntry[], id: number, serverUrl?: string) =>
  servers.find((server) => server.id === id && (serverUrl ?? server.serverUrl) === server.serverUrl);

const isOpen = (server: LoginServerEntry) => server.state === GatewayServerState.Open;

/** The game servers of the last login at the gateway, and the one that the player wants. */
export class SeletServerModel extends ModelBase {
  private static servers: readonly LoginServerEntry[] = [];
  private static target: LoginServerEntry | undefined;

  readonly serverList = new Observable<readonly LoginServerEntry[]>([]);
  selectedServer: LoginServerEntry | undefined;

  /** The wanted server stays so when it is listed again, even closed. */
  static applyGatewayServerList(servers: readonly GatewayServer[]): void {
    // Entries without a finite id or without an address are dropped here, so the rest of the class
    // can rely on both.
    SeletServerModel.servers = servers
      .map(({ id, name, ws_url, cli_state }) => ({ id, name, serverUrl: ws_url, state: cli_state }))
      .filter(({ id, serverUrl }) => Number.isFinite(id) && serverUrl);
    // Read after the assignment above: listed is the new list, while target is still an entry of
    // the former one.
    const { target, servers: listed } = SeletServerModel;
    // The same address wins. If the target was id 3 at address A and only id 3 at address B is
    // listed now, the second search moves the target to B.
    const again = target && (find(listed, target.id, target.serverUrl) ?? find(listed, target.id));
    SeletServerModel.target = again ?? SeletServerModel.getDefaultLoginServer();
  }

  static getAvailableServers(): readonly LoginServerEntry[] {
    return SeletServerModel.servers.filter(isOpen);
  }

  static getDefaultLoginServer(): LoginServerEntry | undefined {
    return SeletServerModel.servers.find(isOpen);
  }

  static getTargetLoginServer(): LoginServerEntry | undefined {
    return SeletServerModel.target;
  }

  static isServerUnderMaintenance(server: LoginServerEntry | undefined): boolean {
    // No server at all counts as closed, so callers may pass the result of a search unchecked.
    return !server || !isOpen(server);
  }

  /** Settled when the connection is open, or with the reason why it is not. */
  static connectServerAsync(server: LoginServerEntry): Promise<void> {
    const { id, serverUrl } = server;
    // Set before the attempt, so the target stays the wanted one even when the connection fails.
    SeletServerModel.target = server;
    const connection = Context.getService(WebSocketService);
    if (!connection) return Promise.reject(new GameError(text('login_server_connect_failed')));
    connection.setServerContext(id, serverUrl);
    return connection.authConnect(serverUrl);
  }

  loadServerList(): readonly LoginServerEntry[] {
    // A new array with the same entry objects: a selection can be compared with them by identity.
    const list = [...SeletServerModel.servers];
    // With every server closed the first one is taken; only an empty list gives none.
    const first = list.find(isOpen) ?? list[0];
    // Done before the list is published, so whoever redraws on the new value already finds the
    // selection.
    if (first && !this.selectedServer) this.select(first);
    this.serverList.value = list;
    return list;
  }

  selectServer(id: number, serverUrl?: string): LoginServerEntry | undefined {
    // Searches the published list, not the static one: before loadServerList has run, nothing is
    // found.
    const server = find(this.serverList.value, id, serverUrl);
    if (server) this.select(server);
    else this.logWarn('SeletServerModel', `未找到服务器 id=${id}`);
    return server;
  }

  private select(server: LoginServerEntry): void {
    this.selectedServer = server;
    SeletServerModel.target = server;
  }
}
