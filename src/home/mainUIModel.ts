/*
 * Gathers player, resources, equipment and level costs into one observable `state` for the header.
 * `initialize` publishes what the store already holds, then loads the cost table and publishes
 * again. After that `refreshAll` rebuilds the whole state when there is news, while
 * `refreshStaminaRecovery` renews the countdown alone.
 */
import { Generation } from '../base/generation';
import { ResourceId } from '../core/config/constants';
import { DateUtil } from '../core/dateUtil';
import { ModelBase } from '../core/models';
import { Observable } from '../core/observable';
import { Context } from '../core/serviceContainer';
import { TableReaderService } from '../core/tableReader';
import { PlayerPrefService } from '../player/playerPref';

export interface MainUIState {
  readonly nickName: string;
  readonly level: number;
  /** Decimal texts, "--" as long as the server has not told them. */
  readonly power: string;
  readonly coins: string;
  readonly gems: string;
  readonly stamina: string;
  /**
   * Null without player info, or when the store has no balance for it.
   */
  readonly experience: string | null;
  /** For the next level; 0 at the last one, null when nobody knows. */
  readonly experienceRequired: number | null;
  /** Server time in seconds at which the next stamina comes; 0 for none. */
  readonly staminaTimestamp: number;
  readonly staminaRemainingSeconds: number;
  readonly hasNewEquipment: boolean;
}

const UNKNOWN = '--';

/**
 * Rounded up, so that 0 appears only when the time has come: 1065 seen at 1000.2 gives 65. A time
 * gone by gives 0, never less.
 */
const secondsUntil = (timestamp: number) =>
  timestamp > 0 ? Math.max(0, Math.ceil(timestamp - DateUtil.now() / 1000)) : 0;

/** What the header says of the player. */
export class MainUIModel extends ModelBase {
  readonly state = new Observable<MainUIState>({
    nickName: '',
    level: 1,
    power: UNKNOWN,
    coins: UNKNOWN,
    gems: UNKNOWN,
    stamina: UNKNOWN,
    experience: null,
    experienceRequired: null,
    staminaTimestamp: 0,
    staminaRemainingSeconds: 0,
    hasNewEquipment: false,
  });
  /** By level: the experience that leads from the level before to it. */
  private costs: ReadonlyMap<number, number> = new Map();
  /**
   * A further `initialize` or a `dispose` outdates the loads still running, so a late answer
   * neither writes costs nor logs a failure.
   */
  private readonly loads = new Generation();

  async initialize(): Promise<void> {
    const isNewest = this.loads.next();
    this.costs = new Map();
    this.refreshAll();
    try {
      const rows = await Context.getService(TableReaderService)?.read<{ id: number; cost: number }>(
        'base_hero_lv_up',
      );
      if (!isNewest()) return;
      this.costs = new Map(rows?.map(({ id, cost }) => [id, cost]));
      this.refreshAll();
    } catch (error) {
      if (isNewest()) this.logWarn('MainUIModel', 'Experience table load failed', error);
    }
  }

  refreshAll(): void {
    const store = Context.getService(PlayerPrefService);
    // Until the player info is ready the model is ignored: the level shows as 1, but the
    // requirement is looked up for level 0.
    const player = store?.isPlayerInfoReady ? store.playerModel : null;
    const amount = (id: ResourceId) => store?.balance(id) ?? null;
    const staminaTimestamp = player?.staminaTimestamp ?? 0;
    this.state.value = {
      nickName: player?.nickName ?? '',
      level: player?.lv ?? 1,
      power: player?.fight ?? UNKNOWN,
      coins: amount(ResourceId.Gold) ?? UNKNOWN,
      gems: amount(ResourceId.Diamond) ?? UNKNOWN,
      stamina: amount(ResourceId.Stamina) ?? UNKNOWN,
      experience: player && amount(ResourceId.PlayerExperience),
      experienceRequired: this.experienceRequired(player?.lv ?? 0),
      staminaTimestamp,
      staminaRemainingSeconds: secondsUntil(staminaTimestamp),
      hasNewEquipment: store?.equipment.ready === true && store.equipment.hasNew,
    };
  }

  refreshStaminaRecovery(): void {
    const state = this.state.value;
    const staminaRemainingSeconds = secondsUntil(state.staminaTimestamp);
    // Called again and again; an unchanged number leaves the state object alone, so its followers
    // have nothing to draw.
    if (staminaRemainingSeconds !== state.staminaRemainingSeconds)
      this.state.value = { ...state, staminaRemainingSeconds };
  }

  /**
   * With costs 0, 200 and 500 for levels 1 to 3, level 1 gives 200, level 2 gives 500, level 3
   * gives 0 and level 9 null. The last level must be tested before the next row is looked up, or
   * its missing successor would make it null too. A gap in the table or a cost that is not
   * positive also gives null.
   */
  experienceRequired(level: number): number | null {
    if (!this.costs.has(level)) return null;
    if (level === Math.max(...this.costs.keys())) return 0;
    const cost = this.costs.get(level + 1) ?? 0;
    return Number.isFinite(cost) && cost > 0 ? cost : null;
  }

  override dispose(): void {
    super.dispose();
    this.loads.next();
  }
}
