/** Where the game runs, and whose login it uses. */
export enum SdkPlatform {
  Unknown = 'unknown',
  WeChat = 'wechat',
  DouYin = 'douyin',
  TapTap = 'taptap',
  Corvane = 'corvane',
  Android = 'android',
  IOS = 'ios',
  Web = 'web',
}

/** What the native app puts into the page that it shows, before the game's own scripts run. */
export interface NativeHost {
  readonly os: 'android' | 'ios';
  /** Calls a static method of a native class: class, method, signature (Android only), arguments. */
  readonly callStaticMethod?: (...names: string[]) => string | undefined;
}

export function getNativeHost(): NativeHost | undefined {
  return (globalThis as { nativeHost?: NativeHost }).nativeHost;
}

/** The object of a mini-game host ("wx", "tt"), looked up afresh at every call. */
export function getGlobalMiniGameSdk<T = Record<string, unknown>>(name: 'wx' | 'tt'): T | undefined {
  const page = typeof window === 'undefined' ? undefined : (window as unknown as Record<string, T>);
  return page?.[name] ?? (globalThis as unknown as Record<string, T>)[name];
}

/** Douyin is asked for first: its host may carry WeChat's object as well. */
export function detectPlatform(): SdkPlatform {
  const native = getNativeHost();
  if (native?.os === 'android') return SdkPlatform.Android;
  if (native?.os === 'ios') return SdkPlatform.IOS;
  if (getGlobalMiniGameSdk('tt')) return SdkPlatform.DouYin;
  if (getGlobalMiniGameSdk('wx')) return SdkPlatform.WeChat;
  return typeof window === 'undefined' ? SdkPlatform.Unknown : SdkPlatform.Web;
}
