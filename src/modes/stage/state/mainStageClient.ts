import { isNonNegativeInteger, isPositiveInteger } from '../../../base/checks';
import { Generation } from '../../../base/generation';
import { type Undo, undoAll } from '../../../base/undo';
import { CombatAttributeId } from '../../../battle/sim/attributes';
import type { RewardItem } from '../../../battle/sim/ports';
import { decimalStringToLong, longToDecimalString } from '../../../core/longValue';
import { Observable } from '../../../core/observable';
import { text } from '../../../core/text/text';
import { BagCapacityError } from '../../../equipment/items/bagCapacity';
import type { s2c_main_stage_info, s2c_main_stage_update } from '../../../net/schema/battle';
import type { t_reward } from '../../../net/schema/common';
import {
  EquipmentBattleConfigError,
  type MonsterAttackRow,
  type MonsterRow,
} from '../../admission/buildSources';
import { exactNumber } from '../../admission/protocolNumbers';
import {
  MainStageAttributeError,
  protocolPositiveId,
  type StageAccount,
  type StageAdmission,
} from '../../admission/stageAdmission';
import { BattleOutcome } from '../../entry/battleReporter';
import { readHeroTables, rowsById, type Tables } from '../../entry/battleTables';
import { createBattleEntry, type StageBattleEntry } from '../../entry/stageBattleEntry';
import type { StageGateway } from '../../entry/stageGateway';
import { MainStageBattleReporter } from './mainStageBattleReporter';
import {
  type BossPreview,
  INITIAL_MAIN_STAGE,
  type MainStageRow,
  type MainStageState,
} from './mainStageState';
import { CHEST_REWARDS, type ChestStatus, isChestTier, stageChestStatus } from './stageChests';

export type StaminaCheck =
  'enough' | 'stamina-insufficient' | 'stamina-unavailable' | 'stamina-config-invalid';

/** Which chests the server lets the player open. */
export interface StageRewardAvailability {
  isClaimable(stageId: number, tier: number): boolean;
  /** Calls back once at once and with every change. */
  subscribe(callback: () => void): Undo;
}

const STAMINA_REFUSALS = {
  'stamina-insufficient': 'stage_stamina_insufficient',
  'stamina-unavailable': 'stage_stamina_unavailable',
  'stamina-config-invalid': 'stage_config_mismatch',
} as const;

const HIGHEST_HEALTH = 2147483647;

const connectionLost = () => new Error(text('account_connection_lost'));

/** Knows the road of stages, and takes the player into one, to its chests and through sweeps. */
export class MainStageClient {
  readonly state = new Observable(INITIAL_MAIN_STAGE);
  private disposed = false;
  private loading: Promise<void> | null = null;
  private monsters: ReadonlyMap<number, MonsterRow> = new Map();
  private attacks: ReadonlyMap<number, MonsterAttackRow> = new Map();
  private names: ReadonlyMap<number, string> = new Map();
  private active: MainStageBattleReporter | null = null;
  private readonly entries = new Generation();
  private readonly undos: Undo[] = [];

  constructor(
    private readonly gateway: StageGateway<'main_stage'>,
    private readonly tables: Tables,
    private readonly account: () => StageAccount,
    private readonly readStamina: () => string | null,
    /** Refuses an entry by its error. */
    private readonly beforeEnter: () => Promise<void> = async () => {},
    private readonly rewardAvailability?: StageRewardAvailability,
  ) {
    this.undos.push(
      gateway.onInfo((info) => this.applyInfo(info)),
      gateway.onUpdate((update) => this.applyUpdate(update)),
      gateway.onConnection((connected) => this.followConnection(connected)),
      gateway.onLateEnter((admission) => void this.abandon(admission)),
    );
    if (rewardAvailability) this.undos.push(rewardAvailability.subscribe(() => this.change({})));
  }

  load(): Promise<void> {
    if (this.disposed) return Promise.resolve();
    this.loading ??= this.read().finally(() => {
      this.loading = null;
    });
    return this.loading;
  }

  applyInfo(info: s2c_main_stage_info): void {
    const { stages } = this.state.value;
    const { stage_id: stageId = 0, show_stage_id: showStageId = 0, list = [] } = info;
    const isKnown = (id: number) => stages.some((stage) => stage.id === id);
    const ready = isKnown(stageId) && isKnown(showStageId);
    this.change({
      ready,
      stageId,
      showStageId,
      sweepStageId: info.sweep_stage_id ?? 0,
      sweepTimes: info.sweep_times ?? 0,
      progress: Object.fromEntries(list.map((stage) => [stage.stage_id ?? 0, { ...stage }])),
      error: ready || stages.length === 0 ? '' : text('stage_config_mismatch'),
    });
  }

  applyUpdate(news: s2c_main_stage_update): void {
    const { state } = this;
    const { stage_id, show_stage_id, sweep_stage_id, update } = news;
    const { progress } = state.value;
    const id = update?.stage_id;
    this.change({
      stageId: stage_id ?? state.value.stageId,
      showStageId: show_stage_id ?? state.value.showStageId,
      sweepStageId: sweep_stage_id ?? state.value.sweepStageId,
      progress: id ? { ...progress, [id]: { ...progress[id], ...update } } : progress,
    });
  }

  checkStamina(stageId: number): StaminaCheck {
    const cost = this.stage(stageId)?.cost_stamina;
    if (!isNonNegativeInteger(cost)) return 'stamina-config-invalid';
    if (cost === 0) return 'enough';
    const stamina = this.readStamina();
    if (!stamina || !/^[0-9]+$/.test(stamina)) return 'stamina-unavailable';
    return BigInt(stamina) >= BigInt(cost) ? 'enough' : 'stamina-insufficient';
  }

  requireStamina(stageId: number): void {
    const check = this.checkStamina(stageId);
    if (check !== 'enough') throw new Error(text(STAMINA_REFUSALS[check]));
  }

  /** The battle that the server admits. What it takes from the player is the server's business. */
  async enter(
    stageId: number,
    isStillWanted: () => boolean = () => true,
  ): Promise<StageBattleEntry<MainStageBattleReporter>> {
    const row = this.stage(stageId);
    if (!row || !this.isFree || stageId > this.state.value.stageId)
      throw new Error(text('stage_cannot_enter'));
    this.change({ busy: true, error: '', rewards: [] });
    const isConnected = this.sameConnection();
    const isNewest = this.entries.next();
    const isAlive = () => !this.disposed && isConnected() && isNewest() && isStillWanted();
    const requireAlive = () => {
      if (!isAlive()) throw connectionLost();
    };
    let admission: StageAdmission | null = null;
    try {
      this.requireStamina(stageId);
      const hero = await readHeroTables(this.tables, (name, error) =>
        console.warn('[MainStageCombat] unavailable table', name, error),
      );
      requireAlive();
      await this.beforeEnter();
      requireAlive();
      this.requireStamina(stageId);
      admission = await this.gateway.request('main_stage_enter', { stage_id: stageId });
      requireAlive();
      const { monsters, attacks } = this;
      const entry = createBattleEntry(admission, row, this.account(), { ...hero, monsters, attacks }, (id) =>
        this.createReporter(id, healthOf(admission!)),
      );
      this.active = entry.reporter;
      return entry;
    } catch (error) {
      if (admission && isConnected()) {
        logAdmissionFault(error, admission);
        await this.abandon(admission);
      }
      // A full bag speaks for itself.
      if (isAlive()) this.change({ error: error instanceof BagCapacityError ? '' : this.message(error) });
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

  /** Settles an admission that nobody will fight, so that the server does not keep it open. */
  async abandon(admission: StageAdmission): Promise<void> {
    let battleId: string;
    try {
      battleId = protocolPositiveId(admission.battle_id, 'battle');
    } catch (error) {
      console.error('[MainStageClient] invalid admission ID', error);
      return;
    }
    const hp = healthOf(admission);
    if (battleId === this.active?.battleId || !isPositiveInteger(hp) || hp > HIGHEST_HEALTH) return;
    const body = { battle_id: decimalStringToLong(battleId), type: BattleOutcome.quit, hp, max_hp: hp };
    await this.gateway
      .request('main_stage_settle', body)
      .catch((error) => console.error('[MainStageClient] admission cleanup failed', error));
  }

  previewRewards(stageId: number, tier: number): RewardItem[] {
    const stage = this.stage(stageId);
    if (!stage || !isChestTier(tier)) return [];
    return stage[CHEST_REWARDS[tier]]
      .filter((goods) => isPositiveInteger(goods?.id) && isPositiveInteger(goods.num))
      .map(({ id, num }) => ({
        baseId: id,
        name: this.nameOf(id),
        count: String(num),
        quality: 0,
        level: 0,
      }));
  }

  chestStatus(stageId: number, tier: number): ChestStatus {
    if (!isChestTier(tier)) return 'locked';
    const claimable = this.rewardAvailability?.isClaimable(stageId, tier) ?? false;
    return stageChestStatus(this.state.value.progress[stageId], tier, claimable);
  }

  async reward(stageId: number, tier: number): Promise<void> {
    if (!this.isFree || this.chestStatus(stageId, tier) !== 'claimable') return;
    await this.collect(async () => {
      const { list } = await this.gateway.request('main_stage_reward', { stage_id: stageId, type: tier });
      return { list };
    });
  }

  async sweep(): Promise<void> {
    if (!this.isFree) return;
    await this.collect(async () => {
      const { sweepStageId, sweepTimes } = this.state.value;
      if (!this.stage(sweepStageId)) throw new Error(text('stage_no_sweep'));
      if (sweepTimes <= 0) throw new Error(text('stage_sweep_exhausted'));
      this.requireStamina(sweepStageId);
      const { times = 0, list } = await this.gateway.request('main_stage_sweep', {});
      return { list, sweepTimes: times };
    });
  }

  readonly formatRewards = (list: readonly t_reward[] = []): RewardItem[] =>
    list.map(({ base_id = 0, num, quality = 0, lv = 0, name }) => ({
      baseId: base_id,
      name: name || this.nameOf(base_id),
      count: longToDecimalString(num),
      quality,
      level: lv,
    }));

  message(error: unknown): string {
    return error instanceof Error ? error.message : text('stage_request_failed');
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    undoAll(this.undos);
    this.active?.dispose();
    this.active = null;
  }

  /** Ready, and nothing else is under way. */
  private get isFree(): boolean {
    const { ready, busy } = this.state.value;
    return !this.disposed && ready && !busy && !this.active;
  }

  private stage(id: number): MainStageRow | undefined {
    return this.state.value.stages.find((stage) => stage.id === id);
  }

  private nameOf(id: number): string {
    return this.names.get(id) || text('stage_reward_item', { id });
  }

  private change(change: Partial<MainStageState>): void {
    if (!this.disposed) this.state.value = { ...this.state.value, ...change };
  }

  /** What was asked before the connection ended has no answer that counts. */
  private sameConnection(): () => boolean {
    const { epoch } = this.gateway;
    return () => epoch === this.gateway.epoch;
  }

  private followConnection(connected: boolean): void {
    if (connected) {
      void Promise.resolve(this.loading).then(() => this.load());
      return;
    }
    const error = this.active ? text('stage_connection_lost') : '';
    this.change({ ready: false, busy: false, error });
  }

  private async read(): Promise<void> {
    this.change({ busy: true, error: '' });
    const isCurrent = this.sameConnection();
    try {
      const [stages, monsters, resources, items, attacks] = await Promise.all([
        this.tables.read<MainStageRow>('base_main_stage'),
        this.tables.read<MonsterRow & { readonly id: number }>('base_monster'),
        this.tables.read<{ id: number; name: string }>('base_resource'),
        this.tables.read<{ id: number; name: string }>('base_item'),
        this.tables.read<MonsterAttackRow & { readonly id: number }>('base_monster_attack'),
      ]);
      if (this.disposed || !isCurrent()) return;
      if (stages.length === 0) throw new Error(text('stage_config_mismatch'));
      this.monsters = rowsById(monsters);
      this.attacks = rowsById(attacks);
      this.names = new Map([...resources, ...items].map(({ id, name }) => [id, name]));
      const sorted = [...stages].sort((a, b) => a.id - b.id);
      this.change({ stages: sorted, bossPreviews: this.previewBosses(sorted) });
      await this.gateway.request('main_stage_info', {});
    } catch (error) {
      if (isCurrent()) this.change({ ready: false, error: this.message(error) });
    } finally {
      if (isCurrent()) this.change({ busy: false });
    }
  }

  private previewBosses(stages: readonly MainStageRow[]): Record<number, BossPreview> {
    const previews: Record<number, BossPreview> = {};
    for (const { id, boss_id } of stages) {
      if (!boss_id) continue;
      const model = this.monsters.get(boss_id)?.model ?? '';
      if (/^[A-Za-z0-9_-]+$/.test(model)) previews[id] = { model };
      else console.warn('[MainStageClient] Invalid boss preview', id, boss_id);
    }
    return previews;
  }

  private createReporter(battleId: string, health: number): MainStageBattleReporter {
    const finished = () => {
      this.active = null;
      if (!this.disposed) void this.load();
    };
    return new MainStageBattleReporter(this.gateway, battleId, this.formatRewards, finished, health);
  }

  /** One chest or sweep: its rewards, and what else it changed. */
  private async collect(
    request: () => Promise<{ list?: readonly t_reward[]; sweepTimes?: number }>,
  ): Promise<void> {
    this.change({ busy: true, error: '', rewards: [] });
    const isCurrent = this.sameConnection();
    try {
      const { list, ...change } = await request();
      if (!isCurrent()) return;
      const rewardReceipt = this.state.value.rewardReceipt + 1;
      this.change({ ...change, rewards: this.formatRewards(list), rewardReceipt });
    } catch (error) {
      if (isCurrent()) this.change({ error: this.message(error) });
    } finally {
      if (isCurrent()) this.change({ busy: false });
    }
  }
}

/** Not a number when the admission has none. */
const healthOf = ({ player }: StageAdmission): number =>
  exactNumber(player?.attr_list?.find(({ id }) => id === CombatAttributeId.Health)?.val);

function logAdmissionFault(error: unknown, admission: StageAdmission): void {
  if (error instanceof EquipmentBattleConfigError) {
    const { fieldPath, detail } = error;
    console.error('[MainStageClient] equipment configuration', JSON.stringify({ fieldPath, detail }));
  }
  if (!(error instanceof MainStageAttributeError)) return;
  const { battle_id, stage_id: stageId, player } = admission;
  const facts = {
    protocolId: 14002,
    battleId: longToDecimalString(battle_id),
    stageId,
    fieldPath: error.fieldPath,
    playerId: longToDecimalString(player?.id),
    playerAttributeCount: player?.attr_list?.length ?? 0,
  };
  console.error('[MainStageClient] incomplete admission', JSON.stringify(facts));
}
