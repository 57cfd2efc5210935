/*
 * Sends equipment commands to the server and turns the replies into results. Strengthening
 * commands go through `strengthen`, the others through the table of `senders`. Strengthening and
 * locking leave a record in the store while their request is on its way, and each announces the
 * equipment when it ends so that screens read it again. After a failure the record goes only if
 * the outcome is certain, and nothing is touched once the session has changed.
 */
import { GameError } from '../../base/gameError';
import { decimalStringToLong } from '../../base/longValue';
import type { RewardItem } from '../../battle/sim/ports';
import { EventTrigger, GameEvent } from '../../core/events';
import { text } from '../../core/text/text';
import { accountProtocol, STRENGTH_REQUESTS, watchAdvertisement } from '../../net/accountProtocol';
import type { t_equip, t_reward } from '../../net/schema/common';
import type { StrengthKind } from '../../player/equipmentInventory';
import type { PlayerPrefService } from '../../player/playerPref';
import type { EquipmentCommand, EquipmentDisplayItem, EquipmentResult } from './equipmentContracts';
import { STRENGTH_ADVERTISEMENT } from './equipmentTables';

type CommandOf<K extends EquipmentCommand['kind']> = Extract<EquipmentCommand, { kind: K }>;
/**
 * `senders` is typed over these kinds, so a new command without a sender does not compile.
 */
type OtherKind = Exclude<EquipmentCommand['kind'], StrengthKind>;
type Gains = Partial<Pick<EquipmentResult, 'items' | 'rewards'>>;

const isStrength = (command: EquipmentCommand): command is CommandOf<StrengthKind> =>
  command.kind in STRENGTH_REQUESTS;

export const announceEquipment = () => EventTrigger.dispatch(GameEvent.EquipmentInfoUpdate);

/** Turns each command into its one request, and keeps the records of what is still on its way. */
export class EquipmentRequests {
  constructor(
    private readonly store: PlayerPrefService,
    private readonly describe: {
      readonly piece: (piece: t_equip) => EquipmentDisplayItem;
      readonly reward: (reward: t_reward) => RewardItem;
    },
  ) {}

  /** `beforeSend` is the caller's last word before a strengthening: what it throws keeps the request back. */
  async execute(command: EquipmentCommand, beforeSend: () => void = () => {}): Promise<EquipmentResult> {
    if (isStrength(command)) return this.strengthen(command, beforeSend);
    // The compiler cannot tell that the sender found by `kind` takes just this command, hence the
    // cast.
    const send = this.senders[command.kind] as (command: EquipmentCommand) => Promise<Gains>;
    // The empty lists come first, so whatever the sender returns replaces them.
    return { kind: command.kind, items: [], rewards: [], ...(await send(command)) };
  }

  private async strengthen(
    { kind, id }: CommandOf<StrengthKind>,
    beforeSend: () => void,
  ): Promise<EquipmentResult> {
    const { equipment } = this.store;
    // Comes before any record is made, so a second strengthening cannot overwrite the one still
    // waiting.
    if (accountProtocol.inventoryWritePending) throw new GameError(text('account_request_waiting'));
    // Must stay ahead of `beginStrength`: if it throws, there is no record to take back.
    beforeSend();
    // Taken before the first await; afterwards it tells whether the reply still belongs to this
    // session, since the store may by then serve another.
    const isSession = accountProtocol.currentSession();
    equipment.beginStrength(id, kind);
    announceEquipment();
    try {
      const strengthOutcome = await this.sendStrength(kind, id, beforeSend);
      // A cancelled advertisement brought no strengthening, so its record is dropped here. For
      // other outcomes it is left in place.
      if (strengthOutcome === 'cancelled' && isSession()) equipment.strengthPending = null;
      return { kind, items: [], rewards: [], strengthOutcome };
    } catch (error) {
      if (isSession() && equipment.strengthPending) {
        // If the server may have carried the request out, the record stays and is marked, which
        // shows in the snapshot as `uncertain`.
        if (accountProtocol.isUncertain(STRENGTH_REQUESTS[kind])) equipment.strengthPending.uncertain = true;
        else equipment.strengthPending = null;
      }
      throw error;
    } finally {
      if (isSession()) announceEquipment();
    }
  }

  private async sendStrength(
    kind: StrengthKind,
    itemId: string,
    beforeSend: () => void,
  ): Promise<EquipmentResult['strengthOutcome']> {
    const id = decimalStringToLong(itemId);
    if (kind === 'strengthen') {
      const { ret } = await accountProtocol.request('equip_strength', { id });
      // A strengthening that fails by chance is a normal reply and not an error: 1 is success,
      // anything else failure.
      return ret === 1 ? 'success' : 'failure';
    }
    if (kind === 'strength-diamond') {
      await accountProtocol.request('equip_strength_diamond', { id });
      return 'boost';
    }
    const info = { equip_strength_info: { id } };
    // Watching takes time in which things can change, so the caller's check is handed on to be
    // made again. It refuses by throwing, so the answer itself is plain true.
    const stillWanted = () => {
      beforeSend();
      return true;
    };
    const scene = 'equipment-strength';
    const watched = await watchAdvertisement(STRENGTH_ADVERTISEMENT, scene, undefined, info, stillWanted);
    return watched ? 'boost' : 'cancelled';
  }

  private readonly senders: { [K in OtherKind]: (command: CommandOf<K>) => Promise<Gains> } = {
    // Both directions share one request: action 1 puts a piece on, 2 takes it off.
    wear: ({ id }) => this.changeWorn(id, 1),
    'take-off': ({ id }) => this.changeWorn(id, 2),
    'set-lock': ({ id, locked }) => this.changeLock(id, locked),
    decompose: async ({ id }) => {
      const reply = await accountProtocol.request('equip_decompose', { id: decimalStringToLong(id) });
      return { rewards: (reply.reward_list ?? []).map((reward) => this.describe.reward(reward)) };
    },
    compose: async ({ ids }) => {
      const id_list = ids.map(decimalStringToLong);
      const { equip } = await accountProtocol.request('equip_compose', { id_list });
      // A reply without a piece gives an empty list and no error.
      return { items: equip ? [this.describe.piece(equip)] : [] };
    },
    'quick-compose': async () => {
      const { list = [] } = await accountProtocol.request('equip_one_click_compose', {});
      return { items: list.map((piece) => this.describe.piece(piece)) };
    },
    // The command's `times` is not sent; the request has an empty body.
    expand: async () => {
      await accountProtocol.request('equip_expand_capacity', {});
      return {};
    },
  };

  private async changeWorn(id: string, action_type: number): Promise<Gains> {
    await accountProtocol.request('equip_wear_or_take_off', { id: decimalStringToLong(id), action_type });
    return {};
  }

  private async changeLock(id: string, locked: boolean): Promise<Gains> {
    const { equipment } = this.store;
    // One lock change at a time, for whichever piece, because there is a single record for it.
    if (equipment.lockPending) throw new GameError(text('account_request_waiting'));
    const isSession = accountProtocol.currentSession();
    const change = { id, locked };
    equipment.lockPending = change;
    try {
      const body = { id: decimalStringToLong(id), is_locked: locked };
      await accountProtocol.request('equip_lock_or_unlock', body);
    } catch (error) {
      // An uncertain failure keeps the record, as the lock may have changed on the server. The
      // identity check then spares a record that has meanwhile taken this one's place.
      const settled = isSession() && !accountProtocol.isUncertain('equip_lock_or_unlock');
      if (settled && equipment.lockPending === change) equipment.lockPending = null;
      throw error;
    } finally {
      if (isSession()) announceEquipment();
    }
    return {};
  }
}
