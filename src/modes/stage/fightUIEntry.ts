import type { Node } from '../../engine';
import { BagCapacityError } from '../../equipment/items/bagCapacity';
import { BagCapacityPresenter } from '../../equipment/items/bagCapacityPresenter';
import { requireEquipmentCapacity } from '../../equipment/items/bagGuard';
import type { MainFeature } from '../../shell/main/mainTabs';
import { RewardPopupPresenter } from '../../shell/windows/rewardPopup';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { type UIKey, ViewType } from '../../ui/views/viewTypes';
import { loadFightBattle } from '../entry/fightBattle';
import type { FightEntry } from '../entry/fightBattleFlow';
import type { FightUIParams, FightUIView } from './fightUIView';
import { MainStageClient } from './state/mainStageClient';
import { mainStageDependencies } from './state/stageDependencies';
import { createMainStageRewardAdvertisement } from './victoryAdvertisement';

export interface FightUIOptions {
  readonly openFeature?: (feature: MainFeature) => void;
  readonly initiallyVisible?: boolean;
}

/** Opens the stage page with everything that belongs to it; null when it was closed on the way. */
export async function openFightUI(
  views: ViewService,
  parent?: Node,
  options: FightUIOptions = {},
  key: UIKey = ViewKeys.FightUI,
): Promise<FightUIView | null> {
  const { gateway, tables, account, readStamina, rewardAvailability } = mainStageDependencies();
  const capacityUI = new BagCapacityPresenter(views);
  const mainStage = new MainStageClient(
    gateway,
    tables,
    account,
    readStamina,
    () => requireBagSpace(capacityUI),
    rewardAvailability,
  );
  const rewardUI = new RewardPopupPresenter(views);
  const entry: FightEntry = {
    cancel: () => mainStage.cancelEntry(),
    onInterrupted: (callback) =>
      gateway.onConnection((connected) => {
        if (!connected) callback();
      }),
    async load(onExit, stageId, isWanted) {
      const { epoch } = gateway;
      const isCurrent = () => isWanted() && epoch === gateway.epoch;
      const battle = await mainStage.enter(stageId, isCurrent);
      const rewardAdvertisement = createMainStageRewardAdvertisement(
        battle.request.battleId,
        requireEquipmentCapacity,
      );
      const context = { combatPower: account().fight, reporter: battle.reporter, rewardAdvertisement };
      const battleParent = views.getLayerNode(ViewType.FULL);
      try {
        return await loadFightBattle({ ...battle, views, battleParent, context }, onExit, isCurrent);
      } catch (error) {
        rewardAdvertisement.dispose();
        battle.reporter.dispose();
        throw error;
      }
    },
  };
  const params: FightUIParams = { ...options, stageId: 1, mainStage, rewardUI, capacityUI, entry };
  const dispose = () => {
    capacityUI.dispose();
    rewardUI.dispose();
    mainStage.dispose();
  };
  try {
    const view = parent
      ? await views.openUIInParent<FightUIView>(key, parent, params)
      : await views.openUI<FightUIView>(key, params);
    if (!view) dispose();
    return view;
  } catch (error) {
    dispose();
    throw error;
  }
}

/** A battle may bring equipment home. */
async function requireBagSpace(capacityUI: BagCapacityPresenter): Promise<void> {
  try {
    await requireEquipmentCapacity();
  } catch (error) {
    if (error instanceof BagCapacityError) capacityUI.report(error);
    throw error;
  }
}
