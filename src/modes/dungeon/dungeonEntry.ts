import type { Node } from '../../engine';
import { showAccountError } from '../../net/accountProtocol';
import { RewardPopupPresenter } from '../../shell/windows/rewardPopup';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { type UIKey, ViewType } from '../../ui/views/viewTypes';
import { loadFightBattle } from '../entry/fightBattle';
import type { FightEntry } from '../entry/fightBattleFlow';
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
  const entry: FightEntry = {
    cancel: () => source.cancelEntry(),
    onInterrupted: (callback) =>
      dungeonTransport.onConnection((connected) => {
        if (!connected) callback();
      }),
    async load(onExit, dungeonId, isWanted) {
      const { epoch } = dungeonTransport;
      const isCurrent = () => isWanted() && epoch === dungeonTransport.epoch;
      const battle = await source.enter(dungeonId, isCurrent);
      const context = { combatPower: account().fight, reporter: battle.reporter };
      const battleParent = views.getLayerNode(ViewType.FULL);
      try {
        return await loadFightBattle({ ...battle, views, battleParent, context }, onExit, isCurrent);
      } catch (error) {
        battle.reporter.dispose();
        throw error;
      }
    },
  };
  const dispose = () => {
    rewards.dispose();
    source.dispose();
  };
  const params: DungeonUIParams = { source, rewards, entry, initiallyVisible: false };
  try {
    const view = await views.openUIInParent<DungeonView>(key, parent, params);
    if (!view) dispose();
    return view;
  } catch (error) {
    dispose();
    throw error;
  }
}
