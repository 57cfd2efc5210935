import { Generation } from '../../../base/generation';
import { type Undo, undoAll } from '../../../base/undo';
import type { RewardItem } from '../../../battle/sim/ports';
import { decimalStringToLong } from '../../../core/longValue';
import { Observable } from '../../../core/observable';
import { featureBlockReason, progression } from '../../../core/progression';
import { text } from '../../../core/text/text';
import type { s2c_dungeon_enter, t_dungeon } from '../../../net/schema/battle';
import type { MonsterAttackRow, MonsterRow } from '../../admission/buildSources';
import { protocolPositiveId, type StageAccount } from '../../admission/stageAdmission';
import { BattleOutcome } from '../../entry/battleReporter';
import { readHeroTables, rowsById, type Tables } from '../../entry/battleTables';
import { createBattleEntry, type StageBattleEntry } from '../../entry/stageBattleEntry';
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

type MonsterInfo = MonsterRow & { readonly id: number };

const connectionLost = () => new Error(text('account_connection_lost'));

const progressOf = ({ type = 0, pass_id = 0, times = 0, total_times = 0 }: t_dungeon): DungeonProgress => ({
  type,
  pass_id,
  times: Math.max(0, times),
  total_times: Math.max(0, total_times),
});

/** Knows the dungeons, and takes the player into one, through sweeps and to new attempts. */
export class DungeonClient {
  readonly state = new Observable(INITIAL_DUNGEONS);
  private disposed = false;
  private loading: Promise<void> | null = null;
  private monsters: ReadonlyMap<number, MonsterInfo> = new Map();
  private attacks: ReadonlyMap<number, MonsterAttackRow> = new Map();
  private goods = new DungeonRewards();
  private active: DungeonBattleReporter | null = null;
  private readonly entries = new Generation();
  private readonly undos: Undo[] = [];

  constructor(
    private readonly gateway: StageGateway<'dungeon'>,
    private readonly tables: Tables,
    private readonly account: () => StageAccount,
    /** Told why a load failed. */
    private readonly failed: (error: unknown) => void,
    private readonly mainStage: StageGateway<'main_stage'>,
    private readonly ads: DungeonAccountSource,
  ) {
    this.undos.push(
      gateway.onInfo(({ list = [] }) =>
        this.change({
          ready: true,
          progress: Object.fromEntries(list.map((dungeon) => [dungeon.type ?? 0, progressOf(dungeon)])),
        }),
      ),
      gateway.onUpdate(({ update }) => {
        if (!update?.type) return;
        this.change({ progress: { ...this.state.value.progress, [update.type]: progressOf(update) } });
      }),
      gateway.onLateEnter((admission) => void this.abandon(admission)),
      gateway.onConnection((connected) => this.followConnection(connected)),
      mainStage.onInfo(({ list = [] }) =>
        this.change({
          stageReady: true,
          passedStages: Object.fromEntries(
            list.map(({ stage_id = 0, passed }) => [stage_id, passed === true]),
          ),
        }),
      ),
      mainStage.onUpdate(({ update }) => {
        if (!update?.stage_id || update.passed === undefined) return;
        const { passedStages } = this.state.value;
        this.change({ passedStages: { ...passedStages, [update.stage_id]: update.passed } });
      }),
      ads.onAds(() => this.change({ adRemaining: ads.readAds() })),
    );
    const features = progression()?.features;
    if (features) this.undos.push(features.changed.on(() => this.refreshFeatures()));
    this.refreshFeatures();
    this.change({ adRemaining: ads.readAds() });
  }

  load(): Promise<void> {
    if (this.disposed) return Promise.resolve();
    this.loading ??= this.read().finally(() => {
      this.loading = null;
    });
    return this.loading;
  }

  refreshFeatures(): void {
    const reasons = DUNGEON_TYPES.map((type) => [type, featureBlockReason(DUNGEON_GATES[type])]);
    this.change({ blocked: Object.fromEntries(reasons) });
  }

  async enter(
    dungeonId: number,
    isWanted: () => boolean = () => true,
  ): Promise<StageBattleEntry<DungeonBattleReporter>> {
    const row = this.requireRow(dungeonId);
    this.requireAttempt(row);
    const isConnected = this.sameConnection();
    const isNewest = this.entries.next();
    const requireAlive = () => {
      if (this.disposed || !isConnected() || !isNewest() || !isWanted()) throw connectionLost();
    };
    this.change({ busy: true });
    let admission: s2c_dungeon_enter | null = null;
    try {
      const hero = await readHeroTables(this.tables, (name, error) =>
        console.warn('[DungeonClient] unavailable optional combat table', name, error),
      );
      requireAlive();
      this.requireAttempt(row);
      admission = await this.gateway.request('dungeon_enter', { dungeon_id: dungeonId });
      requireAlive();
      const { monsters, attacks } = this;
      const tables = { ...hero, monsters, attacks };
      const entry = createBattleEntry(
        { ...admission, stage_id: admission.dungeon_id },
        row,
        this.account(),
        tables,
        (id) => this.createReporter(id),
      );
      this.active = entry.reporter;
      return entry;
    } catch (error) {
      if (admission && isConnected()) await this.abandon(admission);
      throw error;
    } finally {
      if (isConnected() && isNewest()) this.change({ busy: false });
    }
  }

  /** Gives up the entry that is under way, or the battle that came of it. */
  cancelEntry(): void {
    this.entries.next();
    this.change({ busy: false });
    this.active?.dispose();
  }

  /** Attempts and tickets are the server's business. */
  async sweep(dungeonId: number): Promise<RewardItem[]> {
    const row = this.requireRow(dungeonId);
    if (row.difficulty > (passedRow(this.state.value, row.type)?.difficulty ?? 0))
      throw new Error(text('dungeon_sweep_locked'));
    return this.busily(async (isCurrent) => {
      const reply = await this.gateway.request('dungeon_sweep', { dungeon_id: dungeonId });
      if (!isCurrent()) return [];
      if (reply.dungeon_id !== dungeonId) throw new Error(text('stage_config_mismatch'));
      return this.goods.format(reply.list);
    });
  }

  /** New attempts for an advertisement, once there are none left. */
  async replenish(type: DungeonType): Promise<void> {
    const adId = DUNGEON_ADVERTISEMENT[type];
    const isEmpty = () => this.state.value.progress[type]?.times === 0;
    const canWatch = () => Boolean(this.state.value.adRemaining[adId]) && !this.state.value.blocked[type];
    const { ready, busy, blocked, adRemaining } = this.state.value;
    if (this.disposed || !ready || busy || this.active || !isEmpty()) return;
    if (!adRemaining[adId]) throw new Error(text('dungeon_ad_exhausted'));
    if (blocked[type]) throw new Error(blocked[type]);
    await this.busily(async (isCurrent) => {
      const claimed = await this.ads.watch(adId, () => isCurrent() && canWatch() && isEmpty());
      if (claimed && isCurrent()) await this.gateway.request('dungeon_info', {});
    });
  }

  /** Settles an admission that nobody will fight, so that the server does not keep it open. */
  async abandon({ battle_id }: s2c_dungeon_enter): Promise<void> {
    try {
      const battleId = protocolPositiveId(battle_id, 'battle');
      if (battleId === this.active?.battleId) {
        this.active.dispose();
        return;
      }
      const body = { battle_id: decimalStringToLong(battleId), type: BattleOutcome.quit };
      await this.gateway.request('dungeon_settle', body);
    } catch (error) {
      console.error('[DungeonClient] admission cleanup', error);
    }
  }

  /** The row, when something can be done with it now. */
  requireRow(dungeonId: number): DungeonRow {
    const state = this.state.value;
    const row = state.rows.find(({ id }) => id === dungeonId);
    const isFree = !this.disposed && state.ready && state.stageReady && !state.busy && !this.active;
    if (!row || !isFree || !state.progress[row.type]) throw new Error(text('stage_request_waiting'));
    if (state.blocked[row.type]) throw new Error(state.blocked[row.type]);
    if (!isDungeonUnlocked(state, row)) throw new Error(unlockText(state, row));
    return row;
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.entries.next();
    undoAll(this.undos);
    this.active?.dispose();
  }

  private change(change: Partial<DungeonState>): void {
    if (!this.disposed) this.state.value = { ...this.state.value, ...change };
  }

  /** What was asked before the connection ended has no answer that counts. */
  private sameConnection(): () => boolean {
    const { epoch } = this.gateway;
    return () => epoch === this.gateway.epoch;
  }

  private requireAttempt(row: DungeonRow): void {
    const state = this.state.value;
    const reason = dungeonChallengeRequirementReason(state, row);
    if (reason) throw new Error(reason);
    if (!state.progress[row.type]?.times) throw new Error(text('dungeon_no_attempts'));
  }

  private followConnection(connected: boolean): void {
    if (connected) {
      void Promise.resolve(this.loading).then(() => this.load());
      return;
    }
    this.entries.next();
    this.change({ ready: false, stageReady: false, busy: false, adRemaining: {} });
  }

  private createReporter(battleId: string): DungeonBattleReporter {
    const reporter = new DungeonBattleReporter(this.gateway, battleId, this.goods.format, () => {
      if (this.active === reporter) this.active = null;
      if (!this.disposed) void this.load();
    });
    return reporter;
  }

  private async busily<T>(work: (isCurrent: () => boolean) => Promise<T>): Promise<T> {
    const isConnected = this.sameConnection();
    this.change({ busy: true });
    try {
      return await work(() => !this.disposed && isConnected());
    } finally {
      if (isConnected()) this.change({ busy: false });
    }
  }

  private async read(): Promise<void> {
    this.change({ busy: true, failed: false });
    const isConnected = this.sameConnection();
    try {
      const [rows, monsters, attacks, resources, items, stages, advertisements] = await Promise.all([
        this.tables.read<DungeonRow>('base_dungeon'),
        this.tables.read<MonsterInfo>('base_monster'),
        this.tables.read<MonsterAttackRow & { readonly id: number }>('base_monster_attack'),
        this.tables.read<GoodsInfo>('base_resource'),
        this.tables.read<GoodsInfo>('base_item'),
        this.tables.read<{ id: number; name: string }>('base_main_stage'),
        this.tables.read<{ id: number; times: number }>('base_advertisement'),
      ]);
      if (this.disposed || !isConnected()) return;
      this.monsters = rowsById(monsters);
      this.attacks = rowsById(attacks);
      this.goods = new DungeonRewards(resources, items);
      const stageNames = Object.fromEntries(stages.map(({ id, name }) => [id, name]));
      const adLimits = Object.fromEntries(advertisements.map(({ id, times }) => [id, times]));
      this.change({ ...this.describe(rows, stageNames), stageNames, adLimits });
      await Promise.all([
        this.gateway.request('dungeon_info', {}),
        this.mainStage.request('main_stage_info', {}),
        this.ads.loadAds(),
      ]);
    } catch (error) {
      if (this.disposed || !isConnected()) return;
      this.change({ ready: false, failed: true });
      this.failed(error);
    } finally {
      if (isConnected()) this.change({ busy: false });
    }
  }

  /** What the tables say of the dungeons; throws when they cannot be right. */
  private describe(all: readonly DungeonRow[], stageNames: Readonly<Record<number, string>>) {
    const rows = all
      .filter(({ type }) => DUNGEON_TYPES.includes(type))
      .sort((a, b) => a.type - b.type || a.difficulty - b.difficulty);
    if (!DUNGEON_TYPES.every((type) => rows.some((row) => row.type === type)))
      throw new Error(text('stage_config_mismatch'));
    const orphan = rows.find(({ limit }) => limit !== 0 && stageNames[limit] === undefined);
    if (orphan) throw new Error(text('dungeon_invalid_unlock', { id: orphan.id, stage: orphan.limit }));
    const forEachRow = <T>(value: (row: DungeonRow) => T) =>
      Object.fromEntries(rows.map((row) => [row.id, value(row)]));
    const costItems = forEachRow((row) => this.goods.preview(row.sweep_cost));
    return {
      rows,
      rewards: forEachRow((row) => this.goods.previewRewards(row)),
      costItems,
      costs: forEachRow(({ id }) => costItems[id]!.map(({ name, count }) => `${name} ×${count}`).join(' / ')),
      descriptions: forEachRow(({ desc, boss_id }) => {
        const name = this.monsters.get(boss_id)?.name;
        return desc || (name ? text('dungeon_boss', { name }) : '');
      }),
    };
  }
}
