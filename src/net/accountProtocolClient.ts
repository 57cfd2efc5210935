import { isPositiveInteger } from '../base/checks';
import { GameError } from '../base/gameError';
import { longToDecimalString } from '../base/longValue';
import type { Undo } from '../base/undo';
import { wallTimers } from '../base/wallTimers';
import { EventTrigger } from '../core/events';
import { progression } from '../core/progression';
import { Context } from '../core/serviceContainer';
import { text } from '../core/text/text';
import { PlayerPrefService } from '../player/playerPref';
import {
  type AccountRequestName,
  accountRequestBlockReason,
  CLAIM_REQUESTS,
  EQUIP_WRITE_IDS,
  INVENTORY_WRITE_IDS,
  RET_CHECKED_IDS,
  type RequestRecord,
  requestTarget,
  SKILL_WRITE_IDS,
  STRENGTH_REQUESTS,
  SYNC_QUERY_IDS,
  TALENT_WRITE_IDS,
} from './accountRequests';
import { protocolId, type ReplyBody, type RequestBody } from './protocolTable';
import type { c2s_advertisement_reward } from './schema/item';

/** The connection ended before the answer came. Nobody shows it: the reconnection speaks for itself. */
export class AccountConnectionLostError extends GameError {
  constructor() {
    super(text('account_connection_lost'));
  }
}

/** A query had no answer in time. */
export class AccountSyncTimeoutError extends GameError {
  constructor() {
    super(text('account_sync_timeout'));
  }
}

interface PendingAccountRequest {
  readonly name: AccountRequestName;
  readonly targetId: string;
  readonly promise: Promise<object>;
  readonly resolve: (reply: object) => void;
  readonly reject: (error: unknown) => void;
  readonly stopTimer: Undo;
}

/** What an advertisement is watched for; at most one of the records may be there. */
export type AdvertisementContext = Omit<c2s_advertisement_reward, 'base_id' | 'type'>;

/** The records that travel with data; the others only say what the advertisement was for. */
const CONTEXT_RECORDS: {
  [K in keyof AdvertisementContext]-?: (info: AdvertisementContext) => AdvertisementContext;
} = {
  shop_info: ({ shop_info }) => ({ shop_info: { ...shop_info } }),
  seven_day_sign_info: ({ seven_day_sign_info }) => ({ seven_day_sign_info: { ...seven_day_sign_info } }),
  equip_strength_info: ({ equip_strength_info: info }) => ({
    equip_strength_info: { id: info?.id && { ...info.id } },
  }),
  main_stage_double_reward_info: ({ main_stage_double_reward_info: info }) => ({
    main_stage_double_reward_info: { battle_id: info?.battle_id && { ...info.battle_id } },
  }),
  battle_pass_info: () => ({ battle_pass_info: {} }),
  main_stage_sweep_info: () => ({ main_stage_sweep_info: {} }),
  dungeon_times_info: () => ({ dungeon_times_info: {} }),
  talent_draw_info: () => ({ talent_draw_info: {} }),
};

const waiting = () => new GameError(text('account_request_waiting'));
const unavailable = () => new GameError(text('account_network_unavailable'));
const playerStore = () => Context.getService(PlayerPrefService);

/**
 * Asks the game server by name and gives a promise of the answer. A write that could race with another one
 * whose outcome is not known yet is refused, and nothing is ever sent twice.
 */
export class AccountProtocolClient {
  private readonly pending = new Map<number, PendingAccountRequest>();
  /** Timed out and still without an answer: nobody knows what became of them. */
  private readonly timedOut = new Set<number>();
  private active = false;
  private epoch = 0;
  private adInFlight = false;
  private announcedWrite = false;

  constructor(
    private readonly send: (id: number, body: object) => boolean,
    private readonly ready: () => boolean,
    private readonly timeoutMs = 10000,
    private readonly onTimeout: () => void = () => {},
  ) {}

  /** Counts the sessions that ended; work that began under another number is over. */
  get sessionEpoch(): number {
    return this.epoch;
  }

  /** For work that begins now: tells whether the session still lasts. */
  currentSession(): () => boolean {
    const { epoch } = this;
    return () => epoch === this.epoch;
  }

  get connected(): boolean {
    return this.active;
  }

  isUncertain(name: AccountRequestName): boolean {
    return this.timedOut.has(protocolId(name));
  }

  get inventoryWritePending(): boolean {
    const store = playerStore();
    const claimed = store?.equipment.strengthPending || store?.activities.pending;
    return this.adInFlight || !!claimed || this.hasNetworkInventoryWrite;
  }

  /** For those who show whether a write is under way. Called whenever one may have begun or ended. */
  announceInventoryWrites(): void {
    const pending = this.inventoryWritePending;
    if (pending === this.announcedWrite) return;
    this.announcedWrite = pending;
    EventTrigger.dispatch('OnInventoryWrites');
  }

  get hasNetworkInventoryWrite(): boolean {
    return this.anyOpen(INVENTORY_WRITE_IDS);
  }

  request<N extends AccountRequestName>(name: N, body: RequestBody<N>): Promise<ReplyBody<N>> {
    const id = protocolId(name);
    if (!this.active || !this.ready()) return Promise.reject(unavailable());
    const blocked = accountRequestBlockReason(name, body as RequestRecord);
    if (blocked) return Promise.reject(new GameError(blocked));
    if (SYNC_QUERY_IDS.has(id)) {
      const shared = this.pending.get(id);
      if (shared) return shared.promise as Promise<ReplyBody<N>>;
      if (this.timedOut.has(id)) return Promise.reject(new AccountSyncTimeoutError());
    }
    if (this.mustWait(name, id, body as RequestRecord)) return Promise.reject(waiting());
    return this.dispatch(name, id, body) as Promise<ReplyBody<N>>;
  }

  /** True when the server's error was the answer to a request, whose caller shows it. */
  complete(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    const request = this.pending.get(id);
    this.pending.delete(id);
    this.timedOut.delete(id);
    this.announceInventoryWrites();
    if (!request) return false;
    request.stopTimer();
    const reply = (body ?? {}) as { ret?: number; info?: string };
    if (errorCode > 0 || (RET_CHECKED_IDS.has(id) && reply.ret !== 1)) {
      const info = request.name === 'redeem_code' ? reply.info : '';
      request.reject(new GameError(errorMessage || info || text('account_request_failed')));
    } else {
      request.resolve(reply);
      progression()?.receipt(request.name, request.targetId);
    }
    return errorCode > 0;
  }

  setConnected(open: boolean): void {
    this.active = open;
    if (open) return;
    this.epoch += 1;
    this.adInFlight = false;
    const requests = [...this.pending.values()];
    this.pending.clear();
    this.timedOut.clear();
    for (const request of requests) {
      request.stopTimer();
      request.reject(new AccountConnectionLostError());
    }
    this.announceInventoryWrites();
  }

  /**
   * Plays an advertisement and claims what it was watched for. Whatever would keep the claim from being sent
   * afterwards is refused before the advertisement starts.
   */
  async watchAdvertisement(
    adId: number,
    show: () => Promise<boolean>,
    info: AdvertisementContext = {},
    confirm: () => boolean = () => true,
  ): Promise<boolean> {
    const contexts = (Object.keys(CONTEXT_RECORDS) as (keyof AdvertisementContext)[]).filter(
      (name) => info[name],
    );
    if (!isPositiveInteger(adId) || contexts.length > 1) {
      throw new GameError(text('account_ad_config_invalid'));
    }
    if (!this.active || !this.ready()) throw unavailable();
    const blocked = accountRequestBlockReason('advertisement_reward', info);
    if (blocked) throw new GameError(blocked);
    // Nobody watches one that brings nothing any more.
    if (playerStore()?.advertisementsLeft(adId) === 0) throw new GameError(text('dungeon_ad_exhausted'));
    const context = contexts[0] ? CONTEXT_RECORDS[contexts[0]](info) : {};
    const body: c2s_advertisement_reward = { base_id: adId, type: 1, ...context };
    if (this.advertisementMustWait(body)) throw waiting();

    const isSession = this.currentSession();
    this.setAdInFlight(true);
    try {
      if (!(await show())) return false;
      if (!isSession()) throw new AccountConnectionLostError();
      if (!confirm()) return false;
      await this.request('advertisement_reward', body);
      return true;
    } finally {
      if (isSession()) this.setAdInFlight(false);
    }
  }

  private setAdInFlight(inFlight: boolean): void {
    this.adInFlight = inFlight;
    this.announceInventoryWrites();
  }

  private dispatch(name: AccountRequestName, id: number, body: object): Promise<object> {
    let resolve!: (reply: object) => void;
    let reject!: (error: unknown) => void;
    const promise = new Promise<object>((onResolve, onReject) => {
      resolve = onResolve;
      reject = onReject;
    });
    const stopTimer = wallTimers.after(this.timeoutMs, () => this.timeOut(id));
    const request = { name, targetId: requestTarget(name, body), promise, resolve, reject, stopTimer };
    this.pending.set(id, request);
    let failure: unknown;
    try {
      if (this.send(id, body)) {
        this.announceInventoryWrites();
        return promise;
      }
      failure = unavailable();
    } catch (error) {
      failure = error instanceof Error ? error : new Error(String(error));
    }
    stopTimer();
    // A refused message can end the whole session, which has then answered the request already.
    if (this.pending.get(id) === request) this.pending.delete(id);
    reject(failure);
    return promise;
  }

  private timeOut(id: number): void {
    const request = this.pending.get(id);
    if (!request) return;
    this.pending.delete(id);
    this.timedOut.add(id);
    if (SYNC_QUERY_IDS.has(id)) {
      const query = `${request.name} (${id})`;
      console.warn(`[AccountProtocolClient] 数据查询超时: ${query}，等待迟到回包或连接恢复`);
      request.reject(new AccountSyncTimeoutError());
      return;
    }
    request.reject(new GameError(text('account_request_timeout')));
    this.onTimeout();
  }

  /** Open is what was sent and has no answer, timed out or not. */
  private isOpen(id: number): boolean {
    return this.pending.has(id) || this.timedOut.has(id);
  }

  private anyOpen(ids: ReadonlySet<number>): boolean {
    return [...ids].some((id) => this.isOpen(id));
  }

  private mustWait(name: AccountRequestName, id: number, body: RequestRecord): boolean {
    if (this.isOpen(id)) return true;
    if (SKILL_WRITE_IDS.has(id) && this.anyOpen(SKILL_WRITE_IDS)) return true;
    if (INVENTORY_WRITE_IDS.has(id)) {
      if (this.hasNetworkInventoryWrite || claimsBlock(name, body)) return true;
      if (this.adInFlight && name !== 'advertisement_reward') return true;
    }
    const talent = TALENT_WRITE_IDS.has(id);
    const equipment = EQUIP_WRITE_IDS.has(id);
    if ((talent || equipment || name === 'redeem_code') && playerStore()?.shop.pending) return true;
    if (talent && this.isOpen(protocolId('talent_info'))) return true;
    return equipment && this.isOpen(protocolId('equip_info'));
  }

  private advertisementMustWait(body: c2s_advertisement_reward): boolean {
    if (this.adInFlight || playerStore()?.shop.pending || this.isOpen(protocolId('advertisement_reward')))
      return true;
    if (claimsBlock('advertisement_reward', body)) return true;
    return (
      !!body.equip_strength_info && (this.hasNetworkInventoryWrite || this.isOpen(protocolId('equip_info')))
    );
  }
}

/** A claim or a strengthening under way lets only its own request pass, and that only once. */
function claimsBlock(name: AccountRequestName, body: RequestRecord): boolean {
  const store = playerStore();
  const claim = store?.activities.pending;
  if (claim && (claim.receipt || claim.uncertain || CLAIM_REQUESTS[claim.action] !== name)) return true;
  const strength = store?.equipment.strengthPending;
  if (!strength) return false;
  const item = name === 'advertisement_reward' ? body.equip_strength_info?.id : body.id;
  const own = STRENGTH_REQUESTS[strength.kind] === name && longToDecimalString(item) === strength.id;
  return strength.receipt || strength.uncertain || !own;
}
