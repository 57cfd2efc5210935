import { isRecord } from '../../base/checks';
import type { Undo } from '../../base/undo';

export type NativeReply = Readonly<Record<string, unknown>>;

export interface PendingNativeCall {
  /** The adapter that called. */
  ownerId: number;
  /** Whether a reply has to say that it is a success, or only must not say the opposite. */
  requireExplicitSuccess: boolean;
  timeoutHandle?: ReturnType<typeof setTimeout>;
  resolve(reply: NativeReply): void;
  reject(reason: unknown): void;
}

/** The global function that the native side calls with a callback id and the text of a reply. */
const CALLBACK_NAME = '__nativeSdkCallback';
const COMPLIANCE_CHANNEL = '__native_compliance__';
const ERROR_CHANNEL = '__native_error__';

/** One for the whole process: a reply finds its call whichever adapter made it. */
const calls = new Map<string, PendingNativeCall>();
const complianceListeners = new Map<string, (event: NativeReply) => void>();

export function expectReply(callbackId: string, call: PendingNativeCall): void {
  calls.set(callbackId, call);
}

/** The call, if it still waits; from now on its reply will be ignored. */
export function takeCall(callbackId: string): PendingNativeCall | undefined {
  const call = calls.get(callbackId);
  calls.delete(callbackId);
  clearTimeout(call?.timeoutHandle);
  return call;
}

export function rejectCallsOf(ownerId: number, reason: Error): void {
  for (const [id, call] of [...calls]) {
    if (call.ownerId === ownerId) takeCall(id)?.reject(reason);
  }
}

/** Hears when the native side ends the session of this runtime. */
export function listenForCompliance(runtimeId: string, listener: (event: NativeReply) => void): Undo {
  complianceListeners.set(runtimeId, listener);
  return () => void complianceListeners.delete(runtimeId);
}

export function installCallback(): void {
  (globalThis as Record<string, unknown>)[CALLBACK_NAME] = resolveCallback;
}

export function resolveCallback(callbackId: string, replyJson?: string): void {
  if (callbackId === COMPLIANCE_CHANNEL) hearCompliance(replyJson);
  else if (callbackId.startsWith(ERROR_CHANNEL)) hearError(replyJson);
  else answerCall(callbackId, replyJson);
}

function answerCall(callbackId: string, replyJson?: string): void {
  const call = takeCall(callbackId);
  if (!call) return;
  try {
    const reply = parseReply(replyJson);
    const succeeded = call.requireExplicitSuccess ? reply.success === true : reply.success !== false;
    if (succeeded) call.resolve(reply);
    else call.reject(reply);
  } catch (error) {
    call.reject(error);
  }
}

function hearCompliance(eventJson?: string): void {
  let event: NativeReply;
  try {
    event = parseReply(eventJson);
  } catch {
    console.warn('[NativeAdapter] invalid compliance event');
    return;
  }
  complianceListeners.get(String(event.runtimeId))?.(event);
}

function hearError(errorJson?: string): void {
  try {
    const { tag, message, stack } = parseReply(errorJson);
    const line = `[Native:${tag || 'unknown'}] ${message || 'native error'}`;
    console.error(stack ? `${line}\n${stack}` : line);
  } catch {
    console.error('[NativeAdapter] failed to parse native error:', errorJson);
  }
}

function parseReply(json?: string): NativeReply {
  const reply: unknown = json ? JSON.parse(json) : {};
  if (!isRecord(reply)) throw new Error('the native reply is no record');
  return reply;
}
