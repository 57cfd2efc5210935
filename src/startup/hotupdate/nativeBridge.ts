import { isRecord } from '../../base/checks';
import { getNativeHost } from '../../core/config/runtimePlatform';
import { ZRObserverSystem } from './observerSystem';

export enum ZRNativeBridgeResponseCode {
  Suc = 1,
  InvalidPlatform = 100,
  InvalidResp = 101,
  InvalidModule = 102,
  InvalidFunction = 103,
  InvalidParams = 104,
}

export interface ZRNativeBridgeResponse {
  readonly code: number;
  readonly msg?: string;
  readonly [member: string]: unknown;
}

/** One text in, one text out. */
const NATIVE_METHOD = ['com/zr/hp/Jsb', 'sync', '(Ljava/lang/String;)Ljava/lang/String;'] as const;

/** Calls into the Android side of the hot update, and the door through which it calls back. */
export class ZRNativeBridge extends ZRObserverSystem {
  syncCall(request: object): ZRNativeBridgeResponse {
    const host = getNativeHost();
    if (host?.os !== 'android' || !host.callStaticMethod) {
      return { code: ZRNativeBridgeResponseCode.InvalidPlatform, msg: 'unsupported platform' };
    }
    const text = host.callStaticMethod(...NATIVE_METHOD, JSON.stringify(request));
    try {
      const answer: unknown = JSON.parse(text ?? '');
      if (isRecord(answer)) return answer as unknown as ZRNativeBridgeResponse;
    } catch {
      // Told below.
    }
    return { code: ZRNativeBridgeResponseCode.InvalidResp, msg: 'parse json failed' };
  }

  /** Called by the native side. */
  onNativeCallBack(event: string, text?: string): void {
    this.emit(event, text ? JSON.parse(text) : undefined);
  }
}

const shared = globalThis as { zrNativeBridge?: ZRNativeBridge };
shared.zrNativeBridge ??= new ZRNativeBridge();

/** Published under its name, for the native side to find. */
export const { zrNativeBridge } = shared;
