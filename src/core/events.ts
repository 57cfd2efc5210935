import type { Undo } from '../base/undo';
import type { t_reward } from '../net/schema/common';
import type { s2c_advertisement_reward } from '../net/schema/item';
import type { t_brief_player_info } from '../net/schema/login';
import type {
  s2c_gm_code,
  s2c_player_mail_reward,
  s2c_player_mail_update,
  s2c_redeem_code,
  t_player_mail,
} from '../net/schema/player';

/** Application events, numbered without gaps. */
export enum GameEvent {
  None = 0,
  LoginStarted = 1,
  LoginSuccess = 2,
  LoginFailed = 3,
  CreatRoleSuccess = 4,
  ReloginRequested = 5,
  SocketClosed = 6,
  ReconnectStateChange = 7,
  PlayerInfoUpdate = 8,
  PlayerLvUpdate = 9,
  MailInfoUpdate = 10,
  MailUpdate = 11,
  MailRewardResult = 12,
  HotUpdateCheckStart = 13,
  HotUpdateNewVersionFound = 14,
  HotUpdateAlreadyUpToDate = 15,
  HotUpdateProgress = 16,
  HotUpdateBundleComplete = 17,
  HotUpdateAllComplete = 18,
  HotUpdateFailed = 19,
  HotUpdateNeedRestart = 20,
  LanguageChanged = 21,
  DouyinFeedStatusChanged = 22,
  PlayerSessionReady = 23,
  ItemInfoUpdate = 24,
  ResourceInfoUpdate = 25,
  AdvertisementInfoUpdate = 26,
  AdvertisementRewardResult = 27,
  GmCodeResult = 28,
  SessionReset = 29,
  PlayerDisplayAttributesUpdate = 30,
  EquipmentInfoUpdate = 31,
  ShopInfoUpdate = 32,
  SkillInfoUpdate = 33,
  TalentInfoUpdate = 34,
  ShopPurchaseResult = 35,
  RedeemCodeResult = 36,
  PlayerFightChanged = 37,
  ActivityInfoUpdate = 38,
  ActivityRewardResult = 39,
}

export interface ReconnectSnapshot {
  statusText: string;
  attempt: number;
  isRecovering: boolean;
  canRetry: boolean;
}

export interface HotUpdateProgressInfo {
  /** 0 to 1, never decreasing. */
  overallProgress: number;
  bundleName: string;
  state: number;
  totalBytes: number;
  downloadedBytes: number;
  totalFiles: number;
  sucFiles: number;
  failedFiles: number;
  downloadSpeed: number;
  remainTime: number;
  extractTotalBytes: number;
  extractDoneBytes: number;
}

/** What travels with an event; an event that is missing here has no payload. */
interface EventPayloads {
  [GameEvent.LoginFailed]: [reason: string];
  [GameEvent.CreatRoleSuccess]: [player: t_brief_player_info];
  [GameEvent.ReloginRequested]: [request?: { reason?: string }];
  [GameEvent.ReconnectStateChange]: [snapshot: ReconnectSnapshot];
  /** The message, or the fields that changed; nothing after a reset. */
  [GameEvent.PlayerInfoUpdate]: [change?: object];
  [GameEvent.PlayerLvUpdate]: [level: number];
  [GameEvent.MailInfoUpdate]: [info: { mail_list: readonly t_player_mail[] }];
  [GameEvent.MailUpdate]: [change: s2c_player_mail_update];
  [GameEvent.MailRewardResult]: [reply: s2c_player_mail_reward];
  [GameEvent.HotUpdateNewVersionFound]: [
    found: { bundleName: string; totalBytes: number; totalFiles: number },
  ];
  [GameEvent.HotUpdateAlreadyUpToDate]: [bundle: { bundleName: string }];
  [GameEvent.HotUpdateProgress]: [progress: HotUpdateProgressInfo];
  [GameEvent.HotUpdateBundleComplete]: [bundle: { bundleName: string }];
  [GameEvent.HotUpdateFailed]: [failure: { bundleName: string; state: number }];
  [GameEvent.LanguageChanged]: [language: string];
  [GameEvent.DouyinFeedStatusChanged]: [status: { type: 'feedEnter' | 'feedExit'; state: object }];
  [GameEvent.AdvertisementRewardResult]: [reply: s2c_advertisement_reward];
  [GameEvent.GmCodeResult]: [reply: s2c_gm_code];
  [GameEvent.ShopPurchaseResult]: [
    purchase: {
      productId: number;
      count: number;
      chest: boolean;
      advertisement: boolean;
      rewards: readonly t_reward[];
    },
  ];
  [GameEvent.RedeemCodeResult]: [reply: s2c_redeem_code];
  [GameEvent.PlayerFightChanged]: [change: { previous: string; current: string }];
  [GameEvent.ActivityRewardResult]: [rewards: readonly t_reward[]];
  /** Every decoded server message. There is no body when only its error code could be read. */
  OnProtoMessage: [protoId: number, body: unknown, errorCode: number, errorMessage: string];
  /** The first write to what the player owns began, or the last one ended. */
  OnInventoryWrites: [];
  /** The player has received them, and nobody else shows him that. */
  OnUntoldRewards: [rewards: readonly t_reward[]];
}

type EventKey = GameEvent | keyof EventPayloads;
type EventArguments<E extends EventKey> = E extends keyof EventPayloads ? EventPayloads[E] : [];
/** Written as a method, so that a listener may expect less, or more precisely, than the event promises. */
export type EventHandler<E extends EventKey> = { call(...args: EventArguments<E>): void }['call'];

type Handler = (...args: unknown[]) => unknown;
type LifeStep = 'onDestroy' | 'destroy';

interface UnmanagedTarget {
  __evt_no_destroy_warned__?: boolean;
}

/**
 * The one hub on which parts of the client announce what happened. It is synchronous, outlives every
 * service scope, and a subscription ends with its target.
 */
export class EventTrigger {
  private static readonly _subscriptions = new Map<EventKey, Map<object, Set<Handler>>>();
  private static readonly _patchedDestroy = new WeakSet<object>();

  static on<E extends EventKey>(event: E, handler: EventHandler<E>, target: object): Undo {
    if (typeof handler !== 'function') {
      console.error(`[EventTrigger] handler must be function when register ${String(event)}`);
      return () => {};
    }
    // First, because a target that cannot be changed refuses it.
    EventTrigger.endWithTarget(target);
    EventTrigger.add(event, handler as Handler, target);
    return () => EventTrigger.off(event, handler, target);
  }

  /** One handler for several events, without an owner: the returned function ends it. */
  static subscribe<E extends EventKey>(events: readonly E[], handler: EventHandler<E>): Undo {
    const target = {};
    const keys = [...events];
    let active = true;
    const guarded: Handler = (...args) => {
      if (active) (handler as Handler)(...args);
    };
    for (const event of keys) EventTrigger.add(event, guarded, target);
    return () => {
      if (!active) return;
      active = false;
      for (const event of keys) EventTrigger.offAllByTarget(target, event);
    };
  }

  static off<E extends EventKey>(event: E, handler: EventHandler<E>, target: object): void {
    const handlers = EventTrigger._subscriptions.get(event)?.get(target);
    if (!handlers) return;
    handlers.delete(handler as Handler);
    if (handlers.size === 0) EventTrigger.offAllByTarget(target, event);
  }

  /** Without an event, of all events. */
  static offAll(event?: EventKey): void {
    if (event === undefined) EventTrigger._subscriptions.clear();
    else EventTrigger._subscriptions.delete(event);
  }

  static offAllByTarget(target: object, event?: EventKey): void {
    const events = event === undefined ? [...EventTrigger._subscriptions.keys()] : [event];
    for (const key of events) {
      const targets = EventTrigger._subscriptions.get(key);
      if (!targets?.delete(target)) continue;
      if (targets.size === 0) EventTrigger._subscriptions.delete(key);
    }
  }

  static dispatch<E extends EventKey>(event: E, ...args: EventArguments<E>): void {
    const targets = EventTrigger._subscriptions.get(event);
    if (!targets) return;
    for (const [target, handlers] of [...targets]) {
      for (const handler of [...handlers]) {
        try {
          handler.apply(target, args);
        } catch (error) {
          console.error(`[EventTrigger] handler error on "${String(event)}":`, error);
        }
      }
    }
  }

  private static add(event: EventKey, handler: Handler, target: object): void {
    let targets = EventTrigger._subscriptions.get(event);
    if (!targets) {
      targets = new Map();
      EventTrigger._subscriptions.set(event, targets);
    }
    const handlers = targets.get(target);
    if (handlers) handlers.add(handler);
    else targets.set(target, new Set([handler]));
  }

  /** Puts the unsubscription in front of the target's own destroy step, once for each target. */
  private static endWithTarget(target: object): void {
    if (EventTrigger._patchedDestroy.has(target)) return;
    const owner = target as Partial<Record<LifeStep, Handler>> & UnmanagedTarget;
    const step = (['onDestroy', 'destroy'] as const).find((name) => typeof owner[name] === 'function');
    if (!step) {
      if (owner.__evt_no_destroy_warned__) return;
      owner.__evt_no_destroy_warned__ = true;
      console.warn(
        '[EventTrigger] target has no onDestroy() or destroy(). Auto-unsubscribe disabled. Pass a Component or lifecycle owner as target:',
        target,
      );
      return;
    }
    const original = owner[step]!;
    owner[step] = function (this: object, ...args: unknown[]) {
      EventTrigger.offAllByTarget(target);
      return original.apply(this, args);
    };
    EventTrigger._patchedDestroy.add(target);
  }
}

/** A bus of its own for those who need no process-wide event; it does not shield listeners from each other. */
export class EventBus<P extends object = Record<string, unknown>> {
  readonly #listeners = new Map<keyof P, Set<(payload: never) => void>>();

  on<E extends keyof P>(event: E, listener: (payload: P[E]) => void): Undo {
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners);
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }

  emit<E extends keyof P>(event: E, payload: P[E]): void {
    for (const listener of [...(this.#listeners.get(event) ?? [])]) listener(payload as never);
  }

  clear(): void {
    this.#listeners.clear();
  }
}
