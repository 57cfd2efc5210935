/*
 * Sends the claim for mail rewards once it is known whether equipment is among them. The letters
 * are read from the player's store anew after each wait, because updates can arrive in between.
 * The loop therefore runs until every reward id is classified and the bag, if it matters, has been
 * checked against the current letters.
 */
import { GameError } from '../../../base/gameError';
import { type Long, longEquals, longToDecimalString } from '../../../base/longValue';
import { Context } from '../../../core/serviceContainer';
import { text } from '../../../core/text/text';
import { accountProtocol } from '../../../net/accountProtocol';
import type { t_player_mail } from '../../../net/schema/player';
import { PlayerPrefService } from '../../../player/playerPref';
import { requireEquipmentCapacity } from '../../../shell/items/bagGuard';
import { readItemPresentation } from '../../../shell/items/itemPresentation';
import { isClaimable } from './mailRules';

const store = () => Context.getService(PlayerPrefService);

/**
 * Claims the rewards of one mail, or of all with the id 0. The bag is asked first when there are pieces of equipment
 * among them. Ends silently when the session does.
 */
export async function claimMailRewards(mailId: Long): Promise<void> {
  // Remembers the session of the start, so a claim does not carry on in a later one even if the
  // connection is back.
  const isSession = accountProtocol.currentSession();
  const alive = () => accountProtocol.connected && isSession();
  // Being offline at the start is an error for the caller; losing the connection later just ends
  // the loop.
  if (!accountProtocol.connected) throw new GameError(text('account_network_unavailable'));
  if (!store()?.isMailInfoReady) await accountProtocol.request('player_mail_info', {});

  // Kept across the turns of the loop, so each id is looked up once. An id without a known item is
  // stored as false, otherwise it would stay unknown and the loop would not end.
  const isEquipment = new Map<number, boolean>();
  const unknownIds = () => rewardIds(claimable(mailId)).filter((id) => !isEquipment.has(id));
  while (alive()) {
    const unknown = unknownIds();
    if (unknown.length > 0) {
      const items = await Promise.all(unknown.map((id) => readItemPresentation(id)));
      for (const [i, id] of unknown.entries()) isEquipment.set(id, items[i]?.kind === 'equipment');
      // Starts over, since the session may have ended or new ids may have come while the tables
      // were read.
      continue;
    }
    if (claimable(mailId).length === 0) return;
    if (rewardIds(claimable(mailId)).some((id) => isEquipment.get(id))) {
      // Throws when there is no room, which leaves the claim unsent.
      await requireEquipmentCapacity();
      if (!alive()) return;
      // The mails may have changed meanwhile.
      if (unknownIds().length > 0) continue;
      if (claimable(mailId).length === 0) return;
    }
    await accountProtocol.request('player_mail_reward', { id: mailId });
    return;
  }
}

function claimable(mailId: Long): readonly t_player_mail[] {
  const isWanted = longToDecimalString(mailId) === '0' ? () => true : (id?: Long) => longEquals(id, mailId);
  const mails = store()?.playerModel.mailList ?? [];
  return mails.filter((mail) => isClaimable(mail) && isWanted(mail.id));
}

function rewardIds(mails: readonly t_player_mail[]): readonly number[] {
  const rewards = mails.flatMap(({ reward = [] }) => reward);
  // An entry without an id or with the amount 0 gives nothing and must not cause a bag check. Two
  // letters that both hold item 101 yield a single 101.
  const given = rewards.filter(({ base_id = 0, num }) => base_id > 0 && longToDecimalString(num) !== '0');
  return [...new Set(given.map(({ base_id }) => base_id!))];
}
