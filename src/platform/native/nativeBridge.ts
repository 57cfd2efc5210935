/*
 * Sends actions to a native class through one static method and matches each reply to the caller
 * waiting for it. `call` registers an entry under a fresh id and then sends; the reply comes as
 * the return value or later through the global callback, and both paths end in `resolveCallback`.
 * A timeout or `dispose` may take the entry first, and whoever takes it decides the outcome.
 * `tell` and `control` send an empty id and wait for nothing.
 */
import { GameError } from '../../base/gameError';
import type { Undo } from '../../base/undo';
import { getNativeHost } from '../../core/config/runtimePlatform';
import { Context } from '../../core/serviceContainer';
import { LocalizationService } from '../../core/text/localization';
import { text } from '../../core/text/text';
import {
  expectReply,
  installCallback,
  listenForCompliance,
  type NativeReply,
  rejectCallsOf,
  resolveCallback,
  takeCall,
} from './nativeReplies';

const CALLBACK_TIMEOUT_MS = 120000;
/** The first version of the Android side that takes control messages. */
const CONTROL_VERSION = 2;
/**
 * The method name and its JNI signature: three strings in, one string out. `send` spreads both in
 * front of the arguments.
 */
const ANDROID_METHOD = [
  'call',
  '(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;)Ljava/lang/String;',
] as const;
const IOS_METHOD = ['call:params:callbackId:'] as const;

let adapterSeq = 0;
let callbackSeq = 0;

/**
 * Calls one static method of a native class: an action, its parameters as JSON and the id for the reply go in;
 * the reply comes out, at once or later.
 */
export class NativeBridge {
  /** As the native side says when it is initialised. */
  version = 0;
  /**
   * Calls of all bridges wait in one shared map; this number lets `dispose` reject its own and
   * leave the others waiting.
   */
  private readonly ownerId = ++adapterSeq;
  /**
   * Has to stand below `ownerId`, which it contains, because fields are initialised from top to
   * bottom.
   */
  private readonly runtimeId = `${Date.now()}_${Math.random().toString(36).slice(2)}_${this.ownerId}`;
  private readonly stopListening: Undo;
  private disposed = false;

  constructor(
    private readonly bridgeClass: string,
    private readonly onAndroid: boolean,
    onCompliance: (event: NativeReply) => void,
  ) {
    this.stopListening = listenForCompliance(this.runtimeId, onCompliance);
    installCallback();
  }

  /** Rejects with the reply itself when it tells of a failure. */
  async call(action: string, parameters: object = {}, waitsForever = false): Promise<NativeReply> {
    if (this.disposed) throw new GameError(text('native_service_unavailable'));
    // The counter keeps ids apart even when one action is called twice within a millisecond.
    const callbackId = `${this.runtimeId}_${Date.now()}_${action}_${++callbackSeq}`;
    return new Promise((resolve, reject) => {
      // Registered before sending, since the native side may answer during `send` and a reply
      // without an entry is dropped.
      expectReply(callbackId, {
        ownerId: this.ownerId,
        requireExplicitSuccess: this.onAndroid,
        timeoutHandle: waitsForever
          ? undefined
          : setTimeout(() => this.giveUp(callbackId), CALLBACK_TIMEOUT_MS),
        resolve,
        reject,
      });
      try {
        const reply = this.send(action, parameters, callbackId);
        // An empty return leaves the call waiting for the callback or the timeout.
        if (reply) resolveCallback(callbackId, reply);
      } catch (error) {
        // Removes the entry and clears its timer, so no cancellation is sent later for a call that
        // has already failed.
        takeCall(callbackId);
        reject(error);
      }
    });
  }

  /** Without a reply; a failure concerns nobody. */
  tell(action: string, parameters: object = {}): void {
    if (this.disposed) return;
    try {
      this.send(action, parameters, '');
    } catch {
      console.warn(`[NativeAdapter] native action failed: ${action}`);
    }
  }

  dispose(): void {
    if (this.disposed) return;
    // Set first, so new calls are refused from here on. `control` does not look at this flag and
    // still gets its message out.
    this.disposed = true;
    this.stopListening();
    this.control('disposeRuntime', {});
    rejectCallsOf(this.ownerId, new GameError(text('native_request_cancelled')));
  }

  private giveUp(callbackId: string): void {
    const call = takeCall(callbackId);
    if (!call) return;
    this.control('cancelRequest', { callbackId });
    call.reject(new GameError(text('native_request_timeout')));
  }

  private control(action: string, parameters: object): void {
    // The version is 0 until `init` has answered, so nothing is sent before that.
    if (!this.onAndroid || this.version < CONTROL_VERSION) return;
    try {
      this.send(action, parameters, '');
    } catch {
      // Only tidies up on the other side.
    }
  }

  private send(action: string, parameters: object, callbackId: string): string {
    const host = getNativeHost();
    if (!host?.callStaticMethod) throw new GameError(text('native_service_unavailable'));
    const method = this.onAndroid ? ANDROID_METHOD : IOS_METHOD;
    const texts = [action, this.write(parameters), callbackId];
    // A null or undefined return becomes '', which `call` takes as "no reply yet".
    return host.callStaticMethod(this.bridgeClass, ...method, ...texts) ?? '';
  }

  private write(parameters: object): string {
    if (!this.onAndroid) return JSON.stringify(parameters);
    const __language = Context.getService(LocalizationService)?.currentLang ?? 'zh';
    // The two added keys come last, so a parameter of the same name cannot replace them. The
    // compliance listener is registered under this same runtime id.
    return JSON.stringify({ ...parameters, __runtimeId: this.runtimeId, __language });
  }
}
