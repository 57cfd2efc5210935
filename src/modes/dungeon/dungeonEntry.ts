/*
 * Wires up a dungeon page: it takes the tables, account and gateway of the main stage, builds a
 * client, a reward popup and a fight entry around them, and opens the view with these as its
 * parameters.
 */
import type { Node } from '../../engine';
import { showAccountError } from '../../net/accountProtocol';
import { RewardPopupPresenter } from '../../shell/windows/rewardPopup';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import type { UIKey } from '../../ui/views/viewTypes';
import { createFightEntry, openPage } from '../entry/fightEntry';
import { mainStageDependencies } from '../stage/state/stageDependencies';
import type { DungeonUIParams, DungeonView } from './dungeonView';
import { createDungeonAccountSource } from './state/dungeonAccountSource';
import { DungeonClient } from './state/dungeonClient';
import { dungeonTransport } from './state/dungeonTransport';

/** Opens the dungeon page, hidden, with everything that belongs to it; null when it was closed on the way. */
export async function openDungeonUI(
  views: ViewService,
  parent: Node,
  key: UIKey = ViewKeys.DungeonUI,
): Promise<DungeonView | null> {
  const { tables, account, gateway } = mainStageDependencies();
  const ads = createDungeonAccountSource();
  const source = new DungeonClient(dungeonTransport, tables, account, showAccountError, gateway, ads);
  const rewards = new RewardPopupPresenter(views);
  // The client and the fight entry share one transport. The fight data is fetched through
  // account() whenever it is asked for, so it is not frozen at opening time.
  const entry = createFightEntry(views, dungeonTransport, source, () => account().fight);
  const params: DungeonUIParams = { source, rewards, entry, initiallyVisible: false };
  // The popup and the client are also given to openPage, because they are created before the view
  // exists.
  return openPage(() => views.openUIInParent<DungeonView>(key, parent, params), rewards, source);
}
