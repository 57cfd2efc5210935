/** The numbers are the gateway's. */
export enum GatewayPlatform {
  Develop = 0,
  /** Also the Android publisher channel. */
  TapTap = 1,
  DouyinMiniGame = 2,
  WeChatMiniGame = 3,
}

/** The platform's proof of who the player is; which fields it has depends on the platform. */
export interface GatewayLoginInfo {
  auth_code?: string;
  kid?: string;
  mac_key?: string;
  code?: string;
}

export interface GatewayNoticeRequest {
  method: 'cli.notice_info';
  platform: GatewayPlatform;
}

export interface GatewayDevLoginRequest {
  method: 'cli.dev_login';
  app_id: string;
  account: string;
}

export interface GatewayPlatformLoginRequest {
  method: 'cli.login';
  platform: GatewayPlatform;
  app_id: string;
  login_info: GatewayLoginInfo;
}

export type GatewayLoginRequest = GatewayDevLoginRequest | GatewayPlatformLoginRequest;
export type GatewayRequest = GatewayNoticeRequest | GatewayLoginRequest;

export interface GatewayResponse {
  ret: number;
  msg?: unknown;
  data?: unknown;
}

export interface GatewayNotice {
  title: string;
  content: string;
}

export enum GatewayServerState {
  Maintenance = 1,
  Open = 2,
}

export interface GatewayServer {
  id: number;
  name: string;
  ws_url: string;
  cli_state: GatewayServerState;
}

/** An accepted login: the ticket for the game servers, and the servers. */
export interface GatewayLoginSession {
  /** Decimal text. */
  account_id: string;
  access_token?: string;
  timestamp: number;
  sign: string;
  is_white: boolean;
  server_list: GatewayServer[];
  platform: GatewayPlatform;
  app_id: string;
}
