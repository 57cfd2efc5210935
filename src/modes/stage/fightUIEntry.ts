/*
 * Builds the objects that the stage page works with and opens the page with them as its
 * parameters. One bag window is shared: the client's space check reports to it, and the view
 * receives the same one. The client has to exist before the fight entry, which takes it as an
 * argument.
 */
import type { Node } from '../../engine';
import { BagCapacityError } from '../../shell/items/bagCapacity';
import { BagCapacityPresenter } from '../../shell/items/bagCapacityPresenter';
import { requireEquipmentCapacity } from '../../shell/items/bagGuard';
import type { MainFeature } from '../../shell/mainTabs';
import { RewardPopupPresenter } from '../../shell/windows/rewardPopup';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import type { UIKey } from '../../ui/views/viewTypes';
import { createFightEntry, openPage } from '../entry/fightEntry';
import type { FightUIParams, FightUIView } from './fightUIView';
import { MainStageClient } from './state/mainStageClient';
import { mainStageDependencies } from './state/stageDependencies';
import { createMainStageRewardAdvertisement } from './victoryAdvertisement';

interface FightUIOptions {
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
  const entry = createFightEntry(
    views,
    gateway,
    mainStage,
    () => account().fight,
    (battleId) => createMainStageRewardAdvertisement(battleId, requireEquipmentCapacity),
  );
  // The options come first, so none of them can replace an object that is built here.
  const params: FightUIParams = { ...options, stageId: 1, mainStage, rewardUI, capacityUI, entry };
  // Only a function: no view is asked for until openPage calls it.
  const open = () =>
    parent ? views.openUIInParent<FightUIView>(key, parent, params) : views.openUI<FightUIView>(key, params);
  return openPage(open, capacityUI, rewardUI, mainStage);
}

/** A battle may bring equipment home. */
async function requireBagSpace(capacityUI: BagCapacityPresenter): Promise<void> {
  try {
    await requireEquipmentCapacity();
  } catch (error) {
    // A full bag is shown to the player, yet the error still goes on, so that whoever awaits the
    // check sees the refusal too. Other errors pass without a window.
    if (error instanceof BagCapacityError) capacityUI.report(error);
    throw error;
  }
}
