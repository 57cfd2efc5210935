import type { SdkPlatform } from '../core/config/runtimePlatform';
import type { DouyinOperations } from './douyinTypes';

/** What every platform operation answers; a failure's text is shown to the player as it stands. */
export interface SdkResult {
  success: boolean;
  /** The host's own reply or error. It may hold credentials: never log it. */
  raw?: unknown;
  errMsg?: string;
}

export interface SdkLoginOptions {
  force?: boolean;
  /** Only an account that the platform remembers may be used. */
  silent?: boolean;
  /** Passed on to the host's login call. */
  extra?: Record<string, unknown>;
}

export interface SdkLoginResult extends SdkResult {
  platform: string;
  appId?: string;
  /** Good for one login. */
  code?: string;
  token?: string;
  openId?: string;
  userId?: string;
  kid?: string;
  mac_key?: string;
  token_type?: string;
  mac_algorithm?: string;
  anonymousCode?: string;
  /** False after a silent login that found no remembered account. */
  isLogin?: boolean;
}

export interface SdkComplianceRequest {
  userIdentifier: string;
  openId: string;
  unionId: string;
}

export interface SdkComplianceResult extends SdkResult {
  /** See `SdkComplianceCode`. */
  code?: number | string;
  message?: string;
  ageRange?: unknown;
  userIdentifier?: string;
}

export interface SdkAdOptions {
  /** The feature that asks. */
  scene?: string;
  /** The configured one when absent. */
  adUnitId?: string;
  /** Banners only. */
  style?: Record<string, unknown>;
  extra?: Record<string, unknown>;
}

export interface SdkRewardAdResult extends SdkResult {
  /** The one field that decides about the reward. */
  rewarded: boolean;
}

export interface SdkClipboardResult extends SdkResult {
  platform: string;
  text: string;
}

export interface SdkPayOptions {
  orderId: string;
  payParams?: Record<string, unknown>;
}

export interface SdkPayResult extends SdkResult {
  orderId: string;
}

/** Each platform uses the fields that it knows. */
export interface SdkShareOptions {
  title?: string;
  content?: string;
  imagePath?: string;
  imagePaths?: readonly string[];
  templateId?: string;
  extra?: Record<string, unknown>;
  hashtagIds?: string;
  groupLabelId?: string;
  failUrl?: string;
}

export interface SdkTrackEvent {
  eventName: string;
  params?: Record<string, unknown>;
}

export interface SdkRoleInfo {
  serverId: number;
  serverName: string;
  /** Decimal text, as every id of 64 bits. */
  roleId: string;
  roleName: string;
  level: number;
  /** Decimal text. */
  power: string;
  createdAt: number;
  levelChangedAt: number;
}

export type SdkRoleAction = 'CREATE_ROLE' | 'ENTER_SERVER' | 'LOGIN' | 'LEVEL_UP' | 'ROLE_LOGOUT';

export interface SdkRoleReport {
  action: SdkRoleAction;
  role: SdkRoleInfo;
}

export interface SdkRoleReportResult extends SdkResult {
  submitted: boolean;
}

/** The platform ended the player's session; the code tells why. */
export type SessionInvalidatedHandler = (message: string, code: number) => void;

/** Codes of compliance answers that the client acts on. */
export const SdkComplianceCode = Object.freeze({
  /** The account is below the permitted age. */
  AgeLimit: 1100,
});

/**
 * One platform's side of `SdkService`. An operation that is missing here is answered by the service. What
 * only Douyin can do is in `DouyinOperations`.
 */
export interface SdkPlatformAdapter extends Partial<DouyinOperations> {
  readonly platform: SdkPlatform;
  init?(): Promise<void> | void;
  dispose?(): void;
  login?(options?: SdkLoginOptions): Promise<SdkLoginResult>;
  completeLoginVerification?(authCode: string, accessToken: string): Promise<void>;
  verifyCompliance?(request: SdkComplianceRequest): Promise<SdkComplianceResult>;
  showRewardAd?(options: SdkAdOptions): Promise<SdkRewardAdResult>;
  showInterstitialAd?(options: SdkAdOptions): Promise<SdkResult>;
  showBannerAd?(options: SdkAdOptions): Promise<SdkResult>;
  hideBannerAd?(): void;
  readClipboardText?(): Promise<SdkClipboardResult>;
  pay?(options: SdkPayOptions): Promise<SdkPayResult>;
  share?(options: SdkShareOptions): Promise<SdkResult>;
  review?(): Promise<SdkResult>;
  track?(event: SdkTrackEvent): void;
  setUserId?(id: string): void;
  setRoleInfo?(role: SdkRoleInfo): void;
  reportRole?(report: SdkRoleReport): Promise<SdkRoleReportResult>;
  reportCaughtError?(tag: string, message: string, stack?: string): void;
}
