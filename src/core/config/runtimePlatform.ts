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

/** The global object of each mini-game host. Douyin is asked for first: it may carry WeChat's as well. */
export const MINI_GAMES = { [SdkPlatform.DouYin]: 'tt', [SdkPlatform.WeChat]: 'wx' } as const;
export type MiniGamePlatform = keyof typeof MINI_GAMES;
export type MiniGameGlobal = (typeof MINI_GAMES)[MiniGamePlatform];

/** The object of a mini-game host, looked up afresh at every call. */
export function getGlobalMiniGameSdk<T = Record<string, unknown>>(name: MiniGameGlobal): T | undefined {
  const page = typeof window === 'undefined' ? undefined : (window as unknown as Record<string, T>);
  return page?.[name] ?? (globalThis as unknown as Record<string, T>)[name];
}

/** The mini-game host that runs this page, if any does. */
export function miniGamePlatform(): MiniGamePlatform | undefined {
  if (getNativeHost()) return undefined;
  const platforms = Object.keys(MINI_GAMES) as MiniGamePlatform[];
  return platforms.find((platform) => getGlobalMiniGameSdk(MINI_GAMES[platform]));
}

export function miniGameHost<T>(): T | undefined {
  const platform = miniGamePlatform();
  return platform && getGlobalMiniGameSdk<T>(MINI_GAMES[platform]);
}

export function detectPlatform(): SdkPlatform {
  const native = getNativeHost();
  if (native?.os === 'android') return SdkPlatform.Android;
  if (native?.os === 'ios') return SdkPlatform.IOS;
  return miniGamePlatform() ?? (typeof window === 'undefined' ? SdkPlatform.Unknown : SdkPlatform.Web);
}
