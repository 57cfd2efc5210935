/*
 * Joins a page's battle flow to its mode: it takes the screen, has the source admit a battle, and
 * loads the battle screen around the result. The reporter and the optional advertisement travel in
 * the screen's context and pass to the handle once loading succeeds. `openPage` applies the same
 * rule to a page's parts, disposing of them when no view results.
 */
import type { BattleRewardAdvertisement } from '../../battle/view/battleScreenContext';
import { showToast } from '../../core/servicePorts';
import { text } from '../../core/text/text';
import { SdkRewardAdGuard } from '../../platform/rewardAdGuard';
import type { ViewService } from '../../ui/views/viewService';
import { ViewType } from '../../ui/views/viewTypes';
import { loadFightBattle, preloadBattleScreen } from './fightBattle';
import type { FightEntry } from './fightBattleFlow';
import type { StageBattleEntry } from './stageBattleEntry';
import type { ModeName, StageGateway } from './stageGateway';

/** Who admits the battles of a mode. */
interface BattleSource {
  enter(target: number, isWanted: () => boolean): Promise<StageBattleEntry>;
  cancelEntry(): void;
}

/** The way from a page into the battles of its mode, and onto the screen. */
export const createFightEntry = (
  views: ViewService,
  gateway: Pick<StageGateway<ModeName>, 'epoch' | 'onConnection'>,
  source: BattleSource,
  combatPower: () => string,
  createAdvertisement?: (battleId: string) => BattleRewardAdvertisement,
): FightEntry => ({
  takeScreen() {
    // Null makes the flow refuse to enter, so no battle is requested while an advertisement is
    // showing.
    if (!SdkRewardAdGuard.isShowing) return views.take();
    showToast(text('sdk_ad_playing'));
    return null;
  },
  cancel: () => source.cancelEntry(),
  onInterrupted: (callback) =>
    gateway.onConnection((connected) => {
      if (!connected) callback();
    }),
  async load(onExit, target, isWanted) {
    // Not awaited, so the screen loads while the server answers. A failure here is ignored,
    // because `loadFightBattle` loads the screen again and reports its own.
    preloadBattleScreen();
    // Taken before the admission, so that a change of connection at any later point makes this
    // attempt stale.
    const { epoch } = gateway;
    const isCurrent = () => isWanted() && epoch === gateway.epoch;
    const battle = await source.enter(target, isCurrent);
    const { reporter, request } = battle;
    const rewardAdvertisement = createAdvertisement?.(request.battleId);
    const context = { combatPower: combatPower(), reporter, rewardAdvertisement };
    const battleParent = views.getLayerNode(ViewType.FULL);
    // Until a handle exists nobody else would end these two. Once it does, its own `dispose` ends
    // them.
    try {
      return await loadFightBattle({ ...battle, views, battleParent, context }, onExit, isCurrent);
    } catch (error) {
      rewardAdvertisement?.dispose();
      reporter.dispose();
      throw error;
    }
  },
});

/** Opens a page; what was made for it ends with it, or now when it does not open. */
export async function openPage<V>(
  open: () => Promise<V | null>,
  ...parts: readonly { dispose(): void }[]
): Promise<V | null> {
  let view: V | null = null;
  try {
    view = await open();
    return view;
  } finally {
    // Reached with null both when `open` throws and when it yields no view; an opened view leaves
    // the parts alive.
    if (!view) for (const part of parts) part.dispose();
  }
}
