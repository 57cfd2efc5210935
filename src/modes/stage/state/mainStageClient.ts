/*
 * Keeps the state of the main stage road in step with the server and carries out what the player
 * does there: entering a stage, opening chests and sweeping. Loading reads the tables first and
 * then asks for the server's info, because that info is judged against the known stages. Later
 * updates are merged into the same state. Chests and sweeps share one path that marks the client
 * busy, takes the answer and turns failures into a sentence in the state, while an entry throws to
 * its caller.
 */
import { isNonNegativeInteger } from '../../../base/checks';
import { isDigits } from '../../../base/decimals';
import { GameError } from '../../../base/gameError';
import { longToDecimalString } from '../../../base/longValue';
import type { Undo } from '../../../base/undo';
import { CombatAttributeId } from '../../../battle/sim/attributes';
import type { RewardItem } from '../../../battle/sim/ports';
import { sentenceOf } from '../../../core/sentenceOf';
import { text } from '../../../core/text/text';
import type { s2c_main_stage_info, s2c_main_stage_update } from '../../../net/schema/battle';
import type { t_reward } from '../../../net/schema/common';
import { BagCapacityError } from '../../../shell/items/bagCapacity';
import { isModelName } from '../../admission/buildSources';
import { EquipmentBattleConfigError } from '../../admission/equipmentBattleTables';
import { exactNumber } from '../../admission/protocolNumbers';
import {
  MainStageAttributeError,
  type StageAccount,
  type StageAdmission,
} from '../../admission/stageAdmission';
import { rewardsOf, type Tables } from '../../entry/battleTables';
import { ModeClient } from '../../entry/modeClient';
import type { StageBattleEntry } from '../../entry/stageBattleEntry';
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

/** Knows the road of stages, and takes the player into one, to its chests and through sweeps. */
export class MainStageClient extends ModeClient<
  'main_stage',
  MainStageState,
  MainStageRow,
  MainStageBattleReporter
> {
  protected readonly tag = 'MainStageClient';
  /**
   * Empty until the tables are read; nameOf has a substitute text for that time.
   */
  private names: ReadonlyMap<number, string> = new Map();

  constructor(
    gateway: StageGateway<'main_stage'>,
    tables: Tables,
    account: () => StageAccount,
    private readonly readStamina: () => string | null,
    /** Refuses an entry by its error. */
    private readonly beforeEnter: () => Promise<void> = async () => {},
    private readonly rewardAvailability?: StageRewardAvailability,
  ) {
    super(INITIAL_MAIN_STAGE, gateway, tables, account);
    this.own(gateway.onInfo((info) => this.applyInfo(info)));
    this.own(gateway.onUpdate((update) => this.applyUpdate(update)));
    // The empty change publishes the state again: what can be claimed lives outside it, but chest
    // statuses are derived from both.
    if (rewardAvailability) this.own(rewardAvailability.subscribe(() => this.change({})));
  }

  /**
   * A full picture from the server: the progress is replaced, not merged, and fields left out fall
   * back to 0 or to nothing.
   */
  applyInfo(info: s2c_main_stage_info): void {
    const { stages } = this.state.value;
    const { stage_id: stageId = 0, show_stage_id: showStageId = 0, list = [] } = info;
    const isKnown = (id: number) => stages.some((stage) => stage.id === id);
    // Both IDs have to be in the table. An info that comes before the stages are loaded is
    // therefore not ready, but it is not called a mismatch either.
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

  /**
   * Carries only what changed: a field left out keeps its value, and the progress of one stage is
   * laid over what was known of it. The sweeps left are not part of it.
   */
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

  /**
   * An unknown stage has no cost and so ends as an invalid configuration, the same as a cost that
   * is negative or broken.
   */
  checkStamina(stageId: number): StaminaCheck {
    const cost = this.stage(stageId)?.cost_stamina;
    if (!isNonNegativeInteger(cost)) return 'stamina-config-invalid';
    // A free stage can be played even when the stamina cannot be read.
    if (cost === 0) return 'enough';
    const stamina = this.readStamina();
    if (!isDigits(stamina)) return 'stamina-unavailable';
    // Compared as BigInt, because the amount is a decimal string that may be too long for an exact
    // number. Equal is enough: "5" pays a cost of 5.
    return BigInt(stamina) >= BigInt(cost) ? 'enough' : 'stamina-insufficient';
  }

  requireStamina(stageId: number): void {
    const check = this.checkStamina(stageId);
    if (check !== 'enough') throw new GameError(text(STAMINA_REFUSALS[check]));
  }

  /**
   * Throws if the stage is unknown, lies beyond the frontier or the client is busy with something
   * else. The old error and rewards are cleared only after these checks, so a refused call leaves
   * the state as it was.
   */
  async enter(
    stageId: number,
    isStillWanted: () => boolean = () => true,
  ): Promise<StageBattleEntry<MainStageBattleReporter>> {
    const stage = this.stage(stageId);
    if (!stage || !this.isFree || stageId > this.state.value.stageId)
      throw new GameError(text('stage_cannot_enter'));
    this.change({ error: '', rewards: [] });
    return this.enterPlace(stage, isStillWanted);
  }

  /**
   * Shows what a chest holds without asking the server; an unknown stage or tier gives an empty
   * list.
   */
  previewRewards(stageId: number, tier: number): RewardItem[] {
    const stage = this.stage(stageId);
    return stage && isChestTier(tier) ? this.formatRewards(rewardsOf(stage[CHEST_REWARDS[tier]])) : [];
  }

  chestStatus(stageId: number, tier: number): ChestStatus {
    if (!isChestTier(tier)) return 'locked';
    // Without a source that says so, no chest counts as claimable.
    const claimable = this.rewardAvailability?.isClaimable(stageId, tier) ?? false;
    return stageChestStatus(this.state.value.progress[stageId], tier, claimable);
  }

  async reward(stageId: number, tier: number): Promise<void> {
    // Leaves silently, so a second tap on the same chest while the first is under way sends
    // nothing.
    if (!this.isFree || this.chestStatus(stageId, tier) !== 'claimable') return;
    await this.collect(async () => {
      const { list } = await this.gateway.request('main_stage_reward', { stage_id: stageId, type: tier });
      return { list };
    });
  }

  async sweep(): Promise<void> {
    if (!this.isFree) return;
    // The checks stand inside the callback so that collect catches what they throw and puts it
    // into the state as the error.
    await this.collect(async () => {
      const { sweepStageId, sweepTimes } = this.state.value;
      if (!this.stage(sweepStageId)) throw new GameError(text('stage_no_sweep'));
      if (sweepTimes <= 0) throw new GameError(text('stage_sweep_exhausted'));
      this.requireStamina(sweepStageId);
      const { times = 0, list } = await this.gateway.request('main_stage_sweep', {});
      // The server's count of sweeps left replaces the old one; an answer without it means 0.
      return { list, sweepTimes: times };
    });
  }

  /**
   * An arrow in a field, so that it keeps its this when createReporter hands it on as a bare
   * function.
   */
  readonly formatRewards = (list: readonly t_reward[] = []): RewardItem[] =>
    list.map(({ base_id = 0, num, quality = 0, lv = 0, name }) => ({
      baseId: base_id,
      name: name || this.nameOf(base_id),
      count: longToDecimalString(num),
      quality,
      level: lv,
    }));

  protected requireEntry({ id }: MainStageRow): void {
    this.requireStamina(id);
  }

  protected override prepareEntry(): Promise<void> {
    return this.beforeEnter();
  }

  protected requestEntry(stage_id: number): Promise<StageAdmission> {
    return this.gateway.request('main_stage_enter', { stage_id });
  }

  protected createReporter(
    battleId: string,
    { player }: StageAdmission,
    finished: () => void,
  ): MainStageBattleReporter {
    // The health attribute of the admitted player becomes the maximum that the reporter sends when
    // the player quits.
    const health = player?.attr_list?.find(({ id }) => id === CombatAttributeId.Health)?.val;
    const { gateway, formatRewards } = this;
    return new MainStageBattleReporter(gateway, battleId, formatRewards, finished, exactNumber(health));
  }

  protected override entryFailed(error: unknown, admission: StageAdmission | null): void {
    // Without an admission the server let nobody in, and there are no facts about one to write
    // down.
    if (admission) logAdmissionFault(error, admission);
    // A full bag speaks for itself.
    this.change({
      error: error instanceof BagCapacityError ? '' : sentenceOf(error, 'stage_request_failed'),
    });
  }

  protected disconnected(): void {
    // A sentence is due only while something is active; otherwise the old error is cleared too.
    // The state stays not ready until another info arrives.
    const error = this.active ? text('stage_connection_lost') : '';
    this.change({ ready: false, busy: false, error });
  }

  protected async read(isCurrent: () => boolean): Promise<void> {
    this.change({ error: '' });
    // Read side by side. The monsters are not taken from the result; previewBosses finds them in
    // this.monsters, which is why they are awaited here.
    const [stages, resources, items] = await Promise.all([
      this.tables.read<MainStageRow>('base_main_stage'),
      this.tables.read<{ id: number; name: string }>('base_resource'),
      this.tables.read<{ id: number; name: string }>('base_item'),
      this.readMonsters(),
    ]);
    // The wait may outlast its purpose, and an outdated read must not overwrite the state.
    if (!isCurrent()) return;
    if (stages.length === 0) throw new GameError(text('stage_config_mismatch'));
    // Later entries win, so an item takes the name where a resource has the same ID.
    this.names = new Map([...resources, ...items].map(({ id, name }) => [id, name]));
    // Sorted as a copy, because sort works in place and the rows belong to the tables.
    const sorted = [...stages].sort((a, b) => a.id - b.id);
    this.change({ stages: sorted, bossPreviews: this.previewBosses(sorted) });
    // Comes last: applyInfo finds the client ready only if the stages are already in the state.
    await this.gateway.request('main_stage_info', {});
  }

  protected loadFailed(error: unknown): void {
    this.change({ ready: false, error: sentenceOf(error, 'stage_request_failed') });
  }

  private stage(id: number): MainStageRow | undefined {
    return this.state.value.stages.find((stage) => stage.id === id);
  }

  private nameOf(id: number): string {
    // An empty name counts as missing as well.
    return this.names.get(id) || text('stage_reward_item', { id });
  }

  private previewBosses(stages: readonly MainStageRow[]): Record<number, BossPreview> {
    const previews: Record<number, BossPreview> = {};
    for (const { id, boss_id } of stages) {
      // A stage without a boss is left out quietly; a boss whose model is missing or badly named
      // is left out with a warning. Neither stops the loading.
      if (!boss_id) continue;
      const model = this.monsters.get(boss_id)?.model ?? '';
      if (isModelName(model)) previews[id] = { model };
      else console.warn('[MainStageClient] Invalid boss preview', id, boss_id);
    }
    return previews;
  }

  /** One chest or sweep: its rewards, and what else it changed. */
  private collect(
    request: () => Promise<{ list?: readonly t_reward[]; sweepTimes?: number }>,
  ): Promise<void> {
    this.change({ error: '', rewards: [] });
    return this.busily(async (isCurrent) => {
      try {
        // Whatever the answer holds besides the list goes into the state as it is. A chest returns
        // the list alone, so the sweeps left stay untouched.
        const { list, ...change } = await request();
        // The server has already given the rewards, so they are told by another way instead of
        // being dropped, and this state is left alone.
        if (!isCurrent()) return this.tellLate(list);
        // Rises with each collection, so that two equal lists of rewards in a row can be told
        // apart.
        const rewardReceipt = this.state.value.rewardReceipt + 1;
        this.change({ ...change, rewards: this.formatRewards(list), rewardReceipt });
      } catch (error) {
        // A failure that comes too late is dropped, since it would stand beside a newer state.
        if (isCurrent()) this.change({ error: sentenceOf(error, 'stage_request_failed') });
      }
    });
  }
}

/**
 * Writes details for two kinds of error only, faulty equipment configuration and missing
 * attributes; others leave no trace here.
 */
function logAdmissionFault(error: unknown, admission: StageAdmission): void {
  if (error instanceof EquipmentBattleConfigError) {
    const { fieldPath, detail } = error;
    console.error('[MainStageClient] equipment configuration', JSON.stringify({ fieldPath, detail }));
  }
  if (!(error instanceof MainStageAttributeError)) return;
  const { battle_id, stage_id: stageId, player } = admission;
  // The attributes are counted, not listed: a count of 0 shows that none came, another that a
  // certain one was at fault.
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
