/*
 * Holds the build's settings as one literal, which is frozen at every depth as the module loads,
 * so nothing can change it at run time. The Android part keeps one entry per channel, and a reader
 * picks one by its key; the mini-game entries are handed on whole as platform settings. Some
 * values that are needed in more than one place are constants above the literal.
 */
import { deepFreeze } from '../../base/deepFreeze';

/**
 * Channel entries are checked against this shape and then typed as it, so an optional field can be
 * read from either channel even where its entry leaves it out.
 */
interface AndroidChannel {
  /**
   * A path with no slash at either end: the package address puts one before it and one after,
   * followed by the version.
   */
  hotUpdateBasePath: string;
  applicationId: string;
  /**
   * Serves as the gateway's id too when `gatewayAppId` is missing, as in the vendalmoor entry.
   */
  appId: string;
  /** The id under which the gateway knows the build, when it has one of its own. */
  gatewayAppId?: string;
  /**
   * Takes the place of the common SDK channel id on Android.
   */
  serverChannelId: number;
  loginProvider: 'corvane' | 'taptap';
  adProvider: string;
  androidBridgeClass?: string;
  sdkProperties: string;
  privacyVersion: string;
  /**
   * Settings by name; a switch such as TAP_AD_DEBUG is a real boolean, not the text 'false'.
   */
  nativeSdk: Readonly<Record<string, string | boolean>>;
}

/**
 * Both channels pass this one on in their `nativeSdk`.
 */
const PRIVACY_URL = 'https://www.lantern-crypt.example/privacy';
/**
 * One template serves both ordinary and video shares, so a change here reaches both.
 */
const DOUYIN_SHARE_TEMPLATE = 'share-template-0001';
/**
 * Fills two settings of the vendalmoor channel, which thus stay equal.
 */
const TAPTAP_REWARD_UNIT = 'taptap-reward-0001';

/** What this game is built with, for every channel and platform. Accounts and addresses are the builder's. */
export const AppBuildConfig = deepFreeze({
  schemaVersion: 2,
  projectName: 'tavik',
  displayName: 'Halvorn',
  cdn: {
    origin: 'https://content.lantern-crypt.example',
    projectDirectory: 'n5',
    channel: 'vendalmoor',
  },
  android: {
    apiLevel: 34,
    minSdkVersion: 24,
    abis: ['arm64-v8a'],
    versionCode: 3,
    versionName: '1.0',
    hotUpdateVersion: '0.0.1',
    environment: 'production',
    loginMode: 'platform',
    productionGatewayUrl: 'https://gateway.lantern-crypt.example:6003/cli_api',
    channels: {
      corvane: {
        hotUpdateBasePath: 'n5/corvane/android_hotupdate/versions',
        applicationId: 'com.orva.tap',
        appId: '100001',
        gatewayAppId: '100001',
        serverChannelId: 102,
        loginProvider: 'corvane',
        adProvider: 'corvane',
        androidBridgeClass: 'com/corvane/game/CorvaneBridge',
        sdkProperties: 'local/corvane/sdk.properties',
        privacyVersion: 'corvane-1',
        nativeSdk: {
          CORVANE_AD_APP_ID: 'ad-app-0001',
          CORVANE_REWARD_PLACEMENT_ID: 'reward-placement-0001',
          CORVANE_DISTRIBUTION: 'mother',
          PRIVACY_URL,
        },
      },
      vendalmoor: {
        hotUpdateBasePath: 'n5/vendalmoor/android_hotupdate/versions',
        applicationId: 'com.orva.tap',
        appId: 'taptap-app-0001',
        serverChannelId: 102,
        loginProvider: 'taptap',
        adProvider: 'mediation',
        sdkProperties: 'native/engine/android/ad-sdk.properties',
        privacyVersion: '1',
        nativeSdk: {
          TAP_AD_SDK_MODE: 'mediation',
          TAP_REWARD_AD_UNIT_ID: TAPTAP_REWARD_UNIT,
          TAP_MEDIATION_REWARD_AD_UNIT_ID: TAPTAP_REWARD_UNIT,
          TAP_MEDIATION_INTERSTITIAL_AD_UNIT_ID: '',
          TAP_AD_MEDIA_ID: 'ad-media-0001',
          TAP_AD_DEBUG: false,
          TAP_AD_SHAKE_ENABLED: false,
          TAP_COMPLIANCE_ENABLED: true,
          TAP_COMPLIANCE_SHOW_SWITCH_ACCOUNT: false,
          TAP_COMPLIANCE_USE_AGE_RANGE: true,
          AD_MEDIATION_APP_ID: 'mediation-app-0001',
          AD_MEDIATION_REWARD_PLACEMENT_ID: 'mediation-reward-0001',
          AD_MEDIATION_DEFAULT_USER_ID: 'tavik_android_user',
          AD_MEDIATION_DEFAULT_SCENE_ID: 'reward_ad',
          AD_MEDIATION_DEFAULT_SCENE_DESC: 'Halvorn激励视频',
          CRASH_REPORT_APP_ID: 'crash-report-0001',
          PRIVACY_URL,
        },
      },
    } satisfies Record<string, AndroidChannel> as Record<'corvane' | 'vendalmoor', AndroidChannel>,
  },
  platforms: {
    wechat: {
      appId: 'wx0000000000000001',
      remoteDirectory: 'wx_remote',
      channelId: 103,
      rewardAdUnitId: 'adunit-reward-0001',
      interstitialAdUnitId: 'adunit-interstitial-0001',
      enableShareMenu: true,
    },
    douyin: {
      appId: 'tt0000000000000001',
      remoteDirectory: 'tt_remote',
      channelId: 101,
      rewardAdUnitId: 'reward-0001',
      interstitialAdUnitId: 'interstitial-0001',
      shareTemplateId: DOUYIN_SHARE_TEMPLATE,
      videoShareTemplateId: DOUYIN_SHARE_TEMPLATE,
      douyinGroupId: '',
      douyinGroupSessionFrom: 'setting_view',
      douyinGroupExtraInfo: 'setting_join_group',
      douyinSubscribeTemplateIds: [] as string[],
    },
  },
});
