/** The parts of the WeChat ("wx") and Douyin ("tt") host objects that the framework itself uses; any may be missing. */
export interface MiniGameHost {
  setKeepScreenOn?(options: { keepScreenOn: boolean; fail?: (error: unknown) => void }): void;
  vibrateShort?(options?: object): void;
  vibrateLong?(options?: object): void;
  getSystemInfoSync?(): MiniGameSystemInfo | null;
  getMenuButtonBoundingClientRect?(): { bottom: number } | null;
}

export interface MiniGameSystemInfo {
  windowHeight?: number;
  safeArea?: { top: number; bottom: number };
}

/** The host's global object, looked up afresh at every call. */
export function getGlobalMiniGameSdk<T extends object = MiniGameHost>(name: 'wx' | 'tt'): T | null {
  const page = typeof window === 'undefined' ? undefined : (window as unknown as Record<string, T>)[name];
  return page ?? (globalThis as unknown as Record<string, T | undefined>)[name] ?? null;
}
