/*
 * Picks one channel out of the build settings and flattens it, together with what all Android
 * channels share, into one frozen record. That happens once, when the module loads.
 */
import { AppBuildConfig } from './appBuildConfig';

/**
 * Must be a key of `android.channels`; the ids, providers, bridge class and download paths below
 * all follow from it.
 */
const CHANNEL = 'corvane';
const { android, cdn } = AppBuildConfig;
const channel = android.channels[CHANNEL];

/** The Android channel that this build is made for. */
export const AndroidConfig = Object.freeze({
  channel: CHANNEL,
  appId: channel.appId,
  gatewayAppId: channel.gatewayAppId ?? channel.appId,
  androidBridgeClass: channel.androidBridgeClass,
  serverChannelId: channel.serverChannelId,
  loginProvider: channel.loginProvider,
  adProvider: channel.adProvider,
  environment: android.environment,
  loginMode: android.loginMode as LoginMode,
  productionGatewayUrl: android.productionGatewayUrl,
  hotUpdateVersion: android.hotUpdateVersion,
  hotUpdatePackageUrl: `${cdn.origin}/${channel.hotUpdateBasePath}/${android.hotUpdateVersion}/data-zr-hot-update`,
  production: true as boolean,
  cacheDirectory: 'zr-hot-update-corvane-native2-v3',
});

/**
 * With this channel the root path ends in n5/corvane.
 */
export const CdnConfig = Object.freeze({
  channel: CHANNEL,
  rootUrl: `${cdn.origin}/${cdn.projectDirectory}/${CHANNEL}`,
});

/** With the platform's account, or with one that a developer types in. */
export type LoginMode = 'platform' | 'development';
