/*
 * Gathers what the main stage pages need into one object, taken from the services in Context and
 * the shared transport. The services have to be registered before the object is asked for; after
 * that its functions read them anew on each call. Chest availability goes through the red dots,
 * both for the question and for the subscription.
 */
import { ResourceId } from '../../../core/config/constants';
import { type RedDotQuery, RedDotService, RedDotType } from '../../../core/redDots';
import { Context } from '../../../core/serviceContainer';
import { TableReaderService } from '../../../core/tableReader';
import { type IPlayerPrefModel, PlayerPrefService } from '../../../player/playerPref';
import type { StageRewardAvailability } from './mainStageClient';
import { type MainStageTransport, mainStageTransport } from './mainStageTransport';

/** The player as battles are admitted for. */
type StagePlayer = Pick<IPlayerPrefModel, 'id' | 'nickName' | 'lv' | 'base_hero_id' | 'fight'>;

export interface StageDependencies {
  readonly tables: TableReaderService;
  readonly account: () => StagePlayer;
  readonly gateway: MainStageTransport;
  readonly rewardAvailability: StageRewardAvailability;
  /** Null as long as nobody knows. */
  readonly readStamina: () => string | null;
}

/** What the pages of both modes work with. */
export function mainStageDependencies(): StageDependencies {
  const tables = Context.getService(TableReaderService);
  const player = Context.getService(PlayerPrefService);
  const redDots = Context.getService(RedDotService);
  // Checked once here, so that the functions below can use all three services without asking
  // again.
  if (!tables || !player || !redDots) throw new Error('Main stage services are not initialized');
  return {
    tables,
    // Reads the model at each call, so a level gained after the page opened is seen by the next
    // battle.
    account() {
      const { id, nickName, lv, base_hero_id, fight } = player.playerModel;
      return { id, nickName, lv, base_hero_id, fight };
    },
    gateway: mainStageTransport,
    rewardAvailability: {
      // Chest 2 of stage 3 is asked for with the arguments '3' and '2'.
      isClaimable: (stage, tier) => redDots.matches([chestQuery(stage, tier)]),
      subscribe(callback) {
        // The object given to on has to be the one given to off, so the closure keeps it for as
        // long as the subscription lives.
        const binding = { refresh: callback };
        redDots.on(binding);
        return () => redDots.off(binding);
      },
    },
    readStamina: () => player.balance(ResourceId.Stamina),
  };
}

/** The badge of one chest, or of all chests of a stage. */
export const chestQuery = (stage: number, tier?: number): RedDotQuery => ({
  type: RedDotType.StageReward,
  args: tier === undefined ? [String(stage)] : [String(stage), String(tier)],
});
