/*
 * Turns the platform, the salts and the Android record into one configuration, frozen at every
 * depth. Whether the platform is Android is asked first, and production, login mode and salt
 * follow from that. SDK settings come in two layers, a common one and one by platform, which a
 * reader has to merge. The module does this once as it loads, for the platform detected at that
 * moment, and exports the result as `AppConfig`. Tests call the function itself with other
 * arguments.
 */
import { deepFreeze } from '../../base/deepFreeze';
import type { TextKey } from '../text/builtInTexts';
import { AndroidConfig, CdnConfig, type LoginMode } from './androidConfig';
import { AppBuildConfig } from './appBuildConfig';
import { detectPlatform, SdkPlatform } from './runtimePlatform';

export interface GatewayConfig {
  /** Signs every request; it is never logged, shown or sent by itself. */
  salt: string;
  /**
   * Comes from a build variable; an unset or empty one gives way to a gateway on the local
   * machine.
   */
  devUrl: string;
  prodUrl?: string;
  /**
   * The ids by which the gateway knows the game; `tapTap` is the chosen Android channel's gateway
   * id, whatever that channel is called.
   */
  appIds: { develop: string; tapTap: string; douyinMiniGame: string; weChatMiniGame: string };
}

/** The platform functions' settings: the common ones, and what a platform has differently. */
export interface SdkSettings {
  /**
   * Without an entry for the platform the common 102 counts; Web has 101.
   */
  channelId?: number;
  developSdkMode?: 'real' | 'mock' | 'auto';
  appId: string;
  androidBridgeClass?: string;
  iosBridgeClass?: string;
  loginProvider?: string;
  /**
   * True in the common settings; Android sets it to the opposite of its `production`.
   */
  debug?: boolean;
  shareTitle: string;
  shareImageUrl?: string;
  shareTemplateId?: string;
  videoShareTemplateId?: string;
  rewardAdUnitId?: string;
  interstitialAdUnitId?: string;
  bannerAdUnitId?: string;
  enableShareMenu?: boolean;
  douyinH5DirectSuccess?: boolean;
  douyinGroupId?: string;
  douyinGroupSessionFrom?: string;
  douyinGroupExtraInfo?: string;
  douyinSubscribeTemplateIds?: readonly string[];
  douyinFeedContentRoutes?: Readonly<Record<string, string>>;
}

export interface TapTapShareConfig {
  common: { hashtagIds: string; groupLabelId: string; failUrl: string };
  entries: Record<'progress' | 'battle', { titleKey: TextKey; contentKey: TextKey }>;
}

export interface SdkConfig {
  common: SdkSettings;
  /**
   * What a platform leaves out here is taken from `common`; iOS has no entry at all.
   */
  byPlatform: Partial<Record<SdkPlatform, Partial<SdkSettings>>>;
  tapTapShare: TapTapShareConfig;
}

export interface AppConfiguration {
  projectName: string;
  displayName: string;
  /** The scene that a relogin loads again. */
  launchSceneName: string;
  /**
   * True only on Android, and there only if the Android record says so.
   */
  production: boolean;
  /**
   * Taken from the Android record on Android and 'development' everywhere else.
   */
  loginMode: LoginMode;
  gateway: GatewayConfig;
  cdn: typeof CdnConfig;
  hotUpdate: { packageUrl: string; cacheDirectory: string };
  sdk: SdkConfig;
  links: { recordFilingUrl: string };
  /**
   * A step of 1 / 30 is about 33 milliseconds.
   */
  combat: { enabled: boolean; fixedStepSeconds: number };
}

/** Settings of the build that no source file may hold. */
interface BuildSecrets {
  developmentSalt: string;
  productionSalt: string;
}

/** Everything that differs between platforms and builds, decided here and nowhere else. */
export function createAppConfig(
  platform: SdkPlatform,
  secrets: BuildSecrets,
  android: typeof AndroidConfig = AndroidConfig,
): AppConfiguration {
  const onAndroid = platform === SdkPlatform.Android;
  // On Android with `android.production` true this leads to the production salt and `debug` false;
  // Web gets the development salt and `debug` true, whatever the Android record says.
  const production = onAndroid && android.production;
  const { wechat, douyin } = AppBuildConfig.platforms;
  const appIds = {
    develop: 'dev',
    tapTap: android.gatewayAppId,
    douyinMiniGame: douyin.appId,
    weChatMiniGame: wechat.appId,
  };
  // `wechat`, `douyin` and `CdnConfig` go in as they are, not copied, so an edit to the result
  // would reach the shared build settings; freezing rules that out.
  return deepFreeze<AppConfiguration>({
    projectName: AppBuildConfig.projectName,
    displayName: AppBuildConfig.displayName,
    launchSceneName: 'game',
    production,
    loginMode: onAndroid ? android.loginMode : 'development',
    gateway: {
      salt: production ? secrets.productionSalt : secrets.developmentSalt,
      devUrl: import.meta.env?.VITE_DEV_GATEWAY_URL || 'http://127.0.0.1:7025/cli_api',
      prodUrl: android.productionGatewayUrl,
      appIds,
    },
    cdn: CdnConfig,
    hotUpdate: { packageUrl: android.hotUpdatePackageUrl, cacheDirectory: android.cacheDirectory },
    sdk: {
      common: {
        channelId: 102,
        developSdkMode: 'real',
        appId: appIds.tapTap,
        androidBridgeClass: 'com/TapTap/SdkBridge',
        debug: true,
        shareTitle: AppBuildConfig.displayName,
      },
      byPlatform: {
        [SdkPlatform.Android]: {
          channelId: android.serverChannelId,
          appId: android.appId,
          loginProvider: android.loginProvider,
          androidBridgeClass: android.androidBridgeClass,
          debug: !android.production,
        },
        [SdkPlatform.Web]: { channelId: 101, appId: douyin.appId, douyinH5DirectSuccess: true },
        [SdkPlatform.WeChat]: wechat,
        [SdkPlatform.DouYin]: douyin,
      },
      tapTapShare: {
        common: {
          hashtagIds: 'hashtag-0001',
          groupLabelId: 'group-label-0001',
          failUrl: 'https://www.lantern-crypt.example/share',
        },
        entries: {
          progress: { titleKey: 'share_progress_title', contentKey: 'share_progress_content' },
          battle: { titleKey: 'share_battle_title', contentKey: 'share_battle_content' },
        },
      },
    },
    links: { recordFilingUrl: 'https://beian.miit.gov.cn/' },
    combat: { enabled: false, fixedStepSeconds: 1 / 30 },
  });
}

/** Only one of them gets into a script: the builder drops the side that was not chosen. */
const secrets: BuildSecrets = import.meta.env?.VITE_GATEWAY_SALT
  ? { productionSalt: import.meta.env.VITE_GATEWAY_SALT, developmentSalt: '' }
  : { productionSalt: '', developmentSalt: import.meta.env?.VITE_DEV_GATEWAY_SALT ?? '' };

/** The configuration of this build on the platform it runs on. */
export const AppConfig = createAppConfig(detectPlatform(), secrets);
