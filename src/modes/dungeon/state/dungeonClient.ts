/*
 * Keeps the state of the dungeons and carries out entering, sweeping and replenishing. Server news
 * arrives through subscriptions made in the constructor, while the tables are read on each load
 * and decide rows, rewards, costs and descriptions. Commands first check the current state and
 * throw a readable error, and only then ask the server. Work that waits for an answer checks
 * afterwards whether it is still current, so an outdated one does not write into newer state.
 */
import { GameError } from '../../../base/gameError';
import type { RewardItem } from '../../../battle/sim/ports';
import { featureBlockReason, progression } from '../../../core/progression';
import { text } from '../../../core/text/text';
import type { t_dungeon } from '../../../net/schema/battle';
import type { StageAccount, StageAdmission } from '../../admission/stageAdmission';
import type { Tables } from '../../entry/battleTables';
import { ModeClient } from '../../entry/modeClient';
import type { StageBattleEntry } from '../../entry/stageBattleEntry';
import type { StageGateway } from '../../entry/stageGateway';
import type { DungeonAccountSource } from './dungeonAccountSource';
import { DungeonBattleReporter } from './dungeonBattleReporter';
import {
  DUNGEON_ADVERTISEMENT,
  DUNGEON_GATES,
  DUNGEON_TYPES,
  type DungeonProgress,
  type DungeonRow,
  type DungeonState,
  type DungeonType,
  dungeonChallengeRequirementReason,
  INITIAL_DUNGEONS,
  isDungeonUnlocked,
  passedRow,
  unlockText,
} from './dungeonContracts';
import { DungeonRewards, type GoodsInfo } from './dungeonRewards';

/**
 * Fields the server leaves out become 0, and negative counts are raised to 0, so -1 attempts reads
 * as none.
 */
const progressOf = ({ type = 0, pass_id = 0, times = 0, total_times = 0 }: t_dungeon): DungeonProgress => ({
  type,
  pass_id,
  times: Math.max(0, times),
  total_times: Math.max(0, total_times),
});

/** Knows the dungeons, and takes the player into one, through sweeps and to new attempts. */
export class DungeonClient extends ModeClient<'dungeon', DungeonState, DungeonRow, DungeonBattleReporter> {
  protected readonly tag = 'DungeonClient';
  /**
   * Without tables at first; each successful read replaces it.
   */
  private goods = new DungeonRewards();

  constructor(
    gateway: StageGateway<'dungeon'>,
    tables: Tables,
    account: () => StageAccount,
    /** Told why a load failed. */
    private readonly failed: (error: unknown) => void,
    private readonly mainStage: StageGateway<'main_stage'>,
    private readonly ads: DungeonAccountSource,
  ) {
    super(INITIAL_DUNGEONS, gateway, tables, account);
    // A full list replaces all progress, so a type missing from it has none afterwards.
    this.own(
      gateway.onInfo(({ list = [] }) =>
        this.change({
          ready: true,
          progress: Object.fromEntries(list.map((dungeon) => [dungeon.type ?? 0, progressOf(dungeon)])),
        }),
      ),
    );
    this.own(
      gateway.onUpdate(({ update }) => {
        // Type 0 or no type cannot be assigned to a dungeon and is skipped; a valid update
        // replaces just its own entry.
        if (!update?.type) return;
        this.change({ progress: { ...this.state.value.progress, [update.type]: progressOf(update) } });
      }),
    );
    this.own(
      mainStage.onInfo(({ list = [] }) =>
        this.change({
          stageReady: true,
          passedStages: Object.fromEntries(
            list.map(({ stage_id = 0, passed }) => [stage_id, passed === true]),
          ),
        }),
      ),
    );
    this.own(
      mainStage.onUpdate(({ update }) => {
        // An update that does not mention `passed` says nothing about it, so the known value
        // stays.
        if (!update?.stage_id || update.passed === undefined) return;
        const { passedStages } = this.state.value;
        this.change({ passedStages: { ...passedStages, [update.stage_id]: update.passed } });
      }),
    );
    this.own(ads.onAds(() => this.change({ adRemaining: ads.readAds() })));
    const features = progression()?.features;
    if (features) this.own(features.changed.on(() => this.refreshFeatures()));
    // The subscription covers later changes only, so the present state is fetched once here.
    this.refreshFeatures();
    this.change({ adRemaining: ads.readAds() });
  }

  refreshFeatures(): void {
    const reasons = DUNGEON_TYPES.map((type) => [type, featureBlockReason(DUNGEON_GATES[type])]);
    this.change({ blocked: Object.fromEntries(reasons) });
  }

  /**
   * Checks the row right away; isWanted lets the caller give up an entry that is no longer wanted.
   */
  async enter(
    dungeonId: number,
    isWanted: () => boolean = () => true,
  ): Promise<StageBattleEntry<DungeonBattleReporter>> {
    return this.enterPlace(this.requireRow(dungeonId), isWanted);
  }

  /** Attempts and tickets are the server's business. */
  async sweep(dungeonId: number): Promise<RewardItem[]> {
    const row = this.requireRow(dungeonId);
    // Sweeping reaches up to the hardest difficulty won. With difficulty 1 won, row 10002 fails
    // because 2 > 1; with nothing won the bound is 0.
    if (row.difficulty > (passedRow(this.state.value, row.type)?.difficulty ?? 0))
      throw new GameError(text('dungeon_sweep_locked'));
    return this.busily(async (isCurrent) => {
      const reply = await this.gateway.request('dungeon_sweep', { dungeon_id: dungeonId });
      // The sweep has already happened on the server, so a late answer still has its goods
      // reported, while the caller gets an empty list.
      if (!isCurrent()) {
        this.tellLate(reply.list);
        return [];
      }
      if (reply.dungeon_id !== dungeonId) throw new GameError(text('stage_config_mismatch'));
      return this.goods.format(reply.list);
    });
  }

  /** New attempts for an advertisement, once there are none left. */
  async replenish(type: DungeonType): Promise<void> {
    const adId = DUNGEON_ADVERTISEMENT[type];
    // Exactly 0 is required: unknown progress does not count as empty. This and canWatch read the
    // state at each call, since it can change while the advertisement runs.
    const isEmpty = () => this.state.value.progress[type]?.times === 0;
    const canWatch = () => Boolean(this.state.value.adRemaining[adId]) && !this.state.value.blocked[type];
    const { blocked, adRemaining } = this.state.value;
    // With attempts left or other work under way there is nothing to do, so this is no error.
    if (!this.isFree || !isEmpty()) return;
    if (!adRemaining[adId]) throw new GameError(text('dungeon_ad_exhausted'));
    if (blocked[type]) throw new GameError(blocked[type]);
    await this.busily(async (isCurrent) => {
      // Asked again after watching: attempts may have come back or the feature may have closed
      // meanwhile, and then the reward is not claimed.
      const claimed = await this.ads.watch(adId, () => isCurrent() && canWatch() && isEmpty());
      // The claim itself does not change the progress here; the fresh info does, through the
      // subscription.
      if (claimed && isCurrent()) await this.gateway.request('dungeon_info', {});
    });
  }

  /** The row, when something can be done with it now. */
  requireRow(dungeonId: number): DungeonRow {
    const state = this.state.value;
    const row = state.rows.find(({ id }) => id === dungeonId);
    // Without both server answers a row cannot be judged, so this asks for patience rather than
    // calling it locked.
    if (!row || !this.isFree || !state.stageReady || !state.progress[row.type])
      throw new GameError(text('stage_request_waiting'));
    if (state.blocked[row.type]) throw new GameError(state.blocked[row.type]);
    if (!isDungeonUnlocked(state, row)) throw new GameError(unlockText(state, row));
    return row;
  }

  /**
   * Runs after requireRow's checks and adds what only a battle needs: the earlier difficulty and
   * an attempt. A sweep does without it.
   */
  protected requireEntry(row: DungeonRow): void {
    const state = this.state.value;
    const reason = dungeonChallengeRequirementReason(state, row);
    if (reason) throw new GameError(reason);
    if (!state.progress[row.type]?.times) throw new GameError(text('dungeon_no_attempts'));
  }

  protected async requestEntry(dungeon_id: number): Promise<StageAdmission> {
    const admission = await this.gateway.request('dungeon_enter', { dungeon_id });
    // The shared entry code knows places by stage_id, so the dungeon's id is repeated under that
    // name.
    return { ...admission, stage_id: admission.dungeon_id };
  }

  protected createReporter(battleId: string, _admission: StageAdmission, finished: () => void) {
    return new DungeonBattleReporter(this.gateway, battleId, this.goods.format, finished);
  }

  /**
   * Rows and the last progress stay, but with stageReady false requireRow refuses, and without
   * counters no advertisement starts.
   */
  protected disconnected(): void {
    this.change({ ready: false, stageReady: false, busy: false, adRemaining: {} });
  }

  protected async read(isCurrent: () => boolean): Promise<void> {
    this.change({ failed: false });
    // The monsters are read along with the rest although nothing is taken from the result:
    // describe finds them in this.monsters.
    const [rows, resources, items, stages, advertisements] = await Promise.all([
      this.tables.read<DungeonRow>('base_dungeon'),
      this.tables.read<GoodsInfo>('base_resource'),
      this.tables.read<GoodsInfo>('base_item'),
      this.tables.read<{ id: number; name: string }>('base_main_stage'),
      this.tables.read<{ id: number; times: number }>('base_advertisement'),
      this.readMonsters(),
    ]);
    // A load that was overtaken stops before it touches goods or state.
    if (!isCurrent()) return;
    // Has to come before describe, which previews rewards and costs through this.goods.
    this.goods = new DungeonRewards(resources, items);
    const stageNames = Object.fromEntries(stages.map(({ id, name }) => [id, name]));
    const adLimits = Object.fromEntries(advertisements.map(({ id, times }) => [id, times]));
    this.change({ ...this.describe(rows, stageNames), stageNames, adLimits });
    // The answers are not used here; the subscriptions of the constructor put them into the state.
    await Promise.all([
      this.gateway.request('dungeon_info', {}),
      this.mainStage.request('main_stage_info', {}),
      this.ads.loadAds(),
    ]);
  }

  protected loadFailed(error: unknown): void {
    this.change({ ready: false, failed: true });
    this.failed(error);
  }

  /** What the tables say of the dungeons; throws when they cannot be right. */
  private describe(all: readonly DungeonRow[], stageNames: Readonly<Record<number, string>>) {
    // Filtering makes a new array, so the sort leaves the table's own order alone. Rows of unknown
    // types are dropped before the checks.
    const rows = all
      .filter(({ type }) => DUNGEON_TYPES.includes(type))
      .sort((a, b) => a.type - b.type || a.difficulty - b.difficulty);
    // A type without a single row could fill no card, so the tables are refused.
    if (!DUNGEON_TYPES.every((type) => rows.some((row) => row.type === type)))
      throw new GameError(text('stage_config_mismatch'));
    // Limit 0 means that no stage is needed. Any other limit must name a known stage: a single row
    // with limit 7 and no stage 7 fails the whole load.
    const orphan = rows.find(({ limit }) => limit !== 0 && stageNames[limit] === undefined);
    if (orphan) throw new GameError(text('dungeon_invalid_unlock', { id: orphan.id, stage: orphan.limit }));
    const forEachRow = <T>(value: (row: DungeonRow) => T) =>
      Object.fromEntries(rows.map((row) => [row.id, value(row)]));
    // Worked out once, as both the items and the joined text need it. Two of A and one of B become
    // "A ×2 / B ×1".
    const costItems = forEachRow((row) => this.goods.preview(row.sweep_cost));
    return {
      rows,
      rewards: forEachRow((row) => this.goods.previewRewards(row)),
      costItems,
      costs: forEachRow(({ id }) => costItems[id]!.map(({ name, count }) => `${name} ×${count}`).join(' / ')),
      descriptions: forEachRow(({ desc, boss_id }) => {
        // The boss's name is only a substitute for an empty description; without either the text
        // stays empty.
        const name = this.monsters.get(boss_id)?.name;
        return desc || (name ? text('dungeon_boss', { name }) : '');
      }),
    };
  }
}
