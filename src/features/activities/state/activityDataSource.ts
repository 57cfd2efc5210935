import { GameError } from '../../../base/gameError';
import { numberToLong } from '../../../base/longValue';
import { shared } from '../../../base/shared';
import { EventTrigger, GameEvent } from '../../../core/events';
import { Context } from '../../../core/serviceContainer';
import { TableReaderService } from '../../../core/tableReader';
import { text } from '../../../core/text/text';
import {
  accountProtocol,
  CLAIM_REQUESTS,
  showAccountError,
  watchAdvertisement,
} from '../../../net/accountProtocol';
import type { ActivityAction, PendingActivityClaim } from '../../../player/activityInventory';
import { PlayerPrefService } from '../../../player/playerPref';
import type { ActivityKind, ActivitySnapshot } from './activityContracts';
import { claimRefusal, needsAdvertisement } from './activityRules';
import { ADVERTISEMENTS, activitySnapshot } from './activitySnapshot';
import { type ActivityTables, loadActivityTables } from './activityTables';

const CHANGES = [
  GameEvent.ActivityInfoUpdate,
  GameEvent.AdvertisementInfoUpdate,
  GameEvent.PlayerSessionReady,
  GameEvent.LanguageChanged,
  'OnInventoryWrites',
] as const;

const QUERIES = { 'seven-day': 'seven_day_sign_info', 'battle-pass': 'battle_pass_info' } as const;
const SCENES = { 'seven-day': 'seven_day_ad_sign', 'battle-pass': 'battle_pass_ad_up_lv' } as const;

const announce = () => EventTrigger.dispatch(GameEvent.ActivityInfoUpdate);

export type ActivityDataSource = ReturnType<typeof createActivityDataSource>;

/** Joins the tables of an activity with what the server says about it, and sends claims. */
export function createActivityDataSource(kind: ActivityKind) {
  const store = Context.getService(PlayerPrefService)!;
  const reader = Context.getService(TableReaderService)!;
  const { activities } = store;
  let tables: ActivityTables | null = null;

  const read = (): ActivitySnapshot => activitySnapshot(kind, tables, store);

  const load = shared(async () => {
    tables = await loadActivityTables(reader);
  });

  /** False when an advertisement was not watched to its end, or nobody waits for its reward any more. */
  async function send(action: ActivityAction, id: number, stillWanted: () => boolean): Promise<boolean> {
    if (!needsAdvertisement(action)) {
      await accountProtocol.request(CLAIM_REQUESTS[action], { base_id: id });
      return true;
    }
    const info = action === 'sign-ad' ? { seven_day_sign_info: { base_id: id } } : { battle_pass_info: {} };
    return watchAdvertisement(ADVERTISEMENTS[kind], SCENES[kind], undefined, info, stillWanted);
  }

  /** The server does not say what an advertisement brought; the table does. */
  function showWon(id: number): void {
    const won = read()
      .rewards.filter((day) => day.id === id)
      .flatMap(({ extraRewards }) => extraRewards)
      .map(({ baseId, count }) => ({ base_id: baseId, num: numberToLong(Number(count)) }));
    if (won.length > 0) EventTrigger.dispatch('OnUntoldRewards', won);
  }

  return {
    get epoch(): number {
      return accountProtocol.sessionEpoch;
    },

    /** Loads the tables once, and asks the server how things stand. */
    async prepare(): Promise<void> {
      await Promise.all([
        tables ?? load(),
        accountProtocol.request(QUERIES[kind], {}),
        accountProtocol.request('advertisement_info', {}),
      ]);
    },

    read,

    /** Runs one claim; `phase` is the one that the player saw. What goes wrong is told as a toast. */
    async execute(
      action: ActivityAction,
      id: number,
      phase: number,
      isCurrent: () => boolean,
    ): Promise<void> {
      if (!isCurrent()) return;
      const isSession = accountProtocol.currentSession();
      const check = () => {
        const refusal = claimRefusal(kind, read(), action, id, phase);
        if (refusal) throw new GameError(text(refusal));
      };
      // Asked once more after an advertisement, during which much may have happened.
      const stillWanted = () => {
        if (isCurrent()) check();
        return isCurrent();
      };
      let claim: PendingActivityClaim | null = null;
      const drop = () => {
        if (claim && activities.pending === claim) activities.pending = null;
      };
      try {
        if (activities.pending || accountProtocol.inventoryWritePending)
          throw new GameError(text('account_request_waiting'));
        check();
        claim = activities.begin(action, id);
        announce();
        if (!(await send(action, id, stillWanted))) drop();
        else if (action === 'sign-ad' && isSession()) showWon(id);
      } catch (error) {
        if (!isSession()) return;
        // A claim without an answer may have been granted; the server's next word tells.
        if (claim && accountProtocol.isUncertain(CLAIM_REQUESTS[action])) claim.uncertain = true;
        else drop();
        showAccountError(error);
      } finally {
        if (isSession()) announce();
      }
    },

    subscribe: (listener: () => void) => EventTrigger.subscribe(CHANGES, listener),
  };
}
