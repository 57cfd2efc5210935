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

const isOpen = (server: LoginServerEntry) => server.state === GatewayServerState.Open;

/** The game servers of the last login at the gateway, and the one that the player wants. */
export class SeletServerModel extends ModelBase {
  private static servers: readonly LoginServerEntry[] = [];
  /** 0 for none. */
  private static currentServerSn = 0;

  readonly serverList = new Observable<readonly LoginServerEntry[]>([]);
  private selectedId = 0;

  /** The wanted server stays so when it is listed again, even closed. */
  static applyGatewayServerList(servers: readonly GatewayServer[]): void {
    SeletServerModel.servers = servers
      .map(({ id, name, ws_url, cli_state }) => ({ id, name, serverUrl: ws_url, state: cli_state }))
      .filter(({ id, serverUrl }) => Number.isFinite(id) && serverUrl);
    if (!SeletServerModel.getServerById(SeletServerModel.currentServerSn)) {
      SeletServerModel.currentServerSn = SeletServerModel.getDefaultLoginServer()?.id ?? 0;
    }
  }

  static getAvailableServers(): readonly LoginServerEntry[] {
    return SeletServerModel.servers.filter(isOpen);
  }

  static getServerById(id: number): LoginServerEntry | undefined {
    return SeletServerModel.servers.find((server) => server.id === id);
  }

  static getDefaultLoginServer(): LoginServerEntry | undefined {
    return SeletServerModel.servers.find(isOpen);
  }

  static getTargetLoginServer(): LoginServerEntry | undefined {
    const id = SeletServerModel.currentServerSn;
    return (id !== 0 && SeletServerModel.getServerById(id)) || SeletServerModel.getDefaultLoginServer();
  }

  static isServerUnderMaintenance(server: LoginServerEntry | undefined): boolean {
    return !server || !isOpen(server);
  }

  /** Settled when the connection is open, or with the reason why it is not. */
  static connectServerAsync({ id, serverUrl }: LoginServerEntry): Promise<void> {
    SeletServerModel.currentServerSn = id;
    const connection = Context.getService(WebSocketService);
    if (!connection) return Promise.reject(new Error(text('login_server_connect_failed')));
    connection.setServerContext(id, serverUrl);
    return connection.authConnect(serverUrl);
  }

  get selectedServerId(): number {
    return this.selectedId;
  }

  loadServerList(): readonly LoginServerEntry[] {
    const list = [...SeletServerModel.servers];
    const first = list.find(isOpen) ?? list[0];
    if (first && this.selectedId === 0) this.select(first);
    this.serverList.value = list;
    return list;
  }

  selectServer(id: number): LoginServerEntry | undefined {
    const server = this.serverList.value.find((entry) => entry.id === id);
    if (server) this.select(server);
    else this.logWarn('SeletServerModel', `未找到服务器 id=${id}`);
    return server;
  }

  private select({ id }: LoginServerEntry): void {
    this.selectedId = id;
    SeletServerModel.currentServerSn = id;
  }
}
