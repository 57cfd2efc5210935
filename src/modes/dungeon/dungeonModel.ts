/*
 * Keeps the state of the dungeon page and turns button presses into requests. Client data arrives
 * through followClient, which also settles the selected difficulty of each type; battle phases
 * arrive through a FightBattleFlow. Both end in change(), the one place that replaces the
 * observable state. select, start and sweep first ask allows(), which uses the same actionReason
 * that explains a button, so explanation and behaviour cannot drift apart. initialize has to run
 * before a fight can be started.
 */
import { ModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { sentenceOf } from '../../core/sentenceOf';
import { text } from '../../core/text/text';
import type { RewardPopupRequest } from '../../shell/windows/rewardPopup';
import { FightBattleFlow, type FightBattlePhase, type FightEntry } from '../entry/fightBattleFlow';
import type { DungeonClient } from './state/dungeonClient';
import {
  DUNGEON_ADVERTISEMENT,
  DUNGEON_TYPES,
  type DungeonRow,
  type DungeonState,
  type DungeonType,
  dungeonChallengeRequirementReason,
  dungeonNavigation,
  passedRow,
  unlockText,
} from './state/dungeonContracts';

export type DungeonAction = 'previous' | 'next' | 'challenge' | 'sweep';

export interface DungeonModelState {
  readonly data: DungeonState | null;
  /** The dungeon that the player looks at, by type. */
  readonly selected: Readonly<Record<number, number>>;
  readonly phase: FightBattlePhase;
  /**
   * The sequence grows with each reward, so two equal requests in a row can still be told apart.
   */
  readonly reward: { readonly sequence: number; readonly request: RewardPopupRequest } | null;
}

export interface DungeonPageParams {
  readonly source: DungeonClient;
  readonly entry: FightEntry;
}

/** Decides which difficulties the page shows, and what its buttons do now or why they do nothing. */
export class DungeonModel extends ModelBase {
  readonly state = new Observable<DungeonModelState>({
    data: null,
    selected: {},
    phase: 'idle',
    reward: null,
  });
  private client: DungeonClient | null = null;
  private flow: FightBattleFlow | null = null;
  private entry: FightEntry | null = null;
  /** Types whose selection is the player's by now. */
  private readonly chosen = new Set<DungeonType>();
  /**
   * Set by start() just before the flow enters, and read by the flow's load callback.
   */
  private enteredId = 0;
  private rewardSequence = 0;

  initialize({ source, entry }: DungeonPageParams): void {
    this.client = source;
    this.entry = entry;
    // Every change of phase also closes an open reward.
    const flow = new FightBattleFlow(
      (leave, isCurrent) => entry.load(leave, this.enteredId, isCurrent),
      (phase) => this.change({ phase, reward: null }),
      (error) => this.report(error),
      () => entry.cancel(),
    );
    this.flow = flow;
    this.own(entry.onInterrupted(() => flow.cancelLoading()));
    // Subscribed before load() below, so that the changes made by loading reach the page.
    this.follow(source.state, (data) => this.followClient(data));
    this.own(() => flow.dispose());
    this.own(() => source.dispose());
    void source.load();
  }

  /**
   * A negative step moves towards the first row, a positive one towards the last. Passing allows()
   * guarantees that data is present and the selected row exists.
   */
  select(type: DungeonType, step: number): void {
    if (!this.allows(type, step < 0 ? 'previous' : 'next')) return;
    const { data, selected } = this.state.value;
    const { rows } = dungeonNavigation(data!, type);
    const target = rows[rows.findIndex(({ id }) => id === selected[type]) + step];
    if (target) this.change({ selected: { ...selected, [type]: target.id }, reward: null });
  }

  /**
   * With attempts left it enters the fight; without any it asks the client for more and stops
   * there, so no fight begins by itself.
   */
  async start(type: DungeonType): Promise<void> {
    if (!this.allows(type, 'challenge')) return;
    const { data, selected } = this.state.value;
    // Copied now, because the selection may change while the battle loads.
    this.enteredId = selected[type]!;
    if (data!.progress[type]!.times > 0) await this.flow!.enter(this.entry!.takeScreen);
    // The player decides anew with the attempts that come of it.
    else await this.client!.replenish(type).catch((error) => this.report(error));
  }

  async sweep(type: DungeonType): Promise<void> {
    if (!this.allows(type, 'sweep')) return;
    try {
      const items = await this.client!.sweep(this.state.value.selected[type]!);
      this.showReward({ mode: 'obtained', items });
    } catch (error) {
      this.report(error);
    }
  }

  /**
   * Works for locked difficulties too, since it asks only for an idle phase and data, and does
   * nothing silently otherwise. A dungeon without listed rewards gets a hint in their place.
   */
  preview(type: DungeonType): void {
    const { data, selected, phase } = this.state.value;
    if (phase !== 'idle' || !data) return;
    const id = selected[type] ?? 0;
    const items = data.rewards[id] ?? [];
    const subtitle = data.rows.find((row) => row.id === id)?.name ?? '';
    const hint = items.length === 0 ? { hint: text('dungeon_drop_reward') } : {};
    this.showReward({ mode: 'preview', items, subtitle, ...hint });
  }

  closeReward(): void {
    this.change({ reward: null });
  }

  /**
   * Ignored during a battle phase or while a request runs.
   */
  retry(): void {
    const { data, phase } = this.state.value;
    if (phase === 'idle' && !data?.busy) void this.client?.load();
  }

  /** Each type begins at the hardest difficulty that can be challenged. */
  show(): void {
    // Forgetting the choices makes followClient pick the preferred row again, if the data is
    // settled.
    this.chosen.clear();
    if (this.state.value.data) this.followClient(this.state.value.data);
  }

  hide(): void {
    this.closeReward();
    this.flow?.cancelLoading();
  }

  /** Why the action does nothing now, "" when it works. */
  actionReason(type: DungeonType, action: DungeonAction): string {
    // The order decides which reason is shown: a running battle or request first, then loading,
    // then the row itself. Nothing below the ready check sees incomplete data.
    const { data, selected, phase } = this.state.value;
    if (phase === 'loading') return text('fight_entering');
    if (phase !== 'idle' || data?.busy) return text('stage_request_waiting');
    if (data?.failed) return text('dungeon_load_failed');
    if (!data?.ready || !data.stageReady) return text('dungeon_loading');
    const { rows, unlocked } = dungeonNavigation(data, type);
    const row = rows.find(({ id }) => id === selected[type]);
    if (!row) return text('dungeon_empty');
    // Browsing is answered before blocks and locks are looked at, so locked difficulties can still
    // be viewed.
    if (action === 'previous') return row === rows[0] ? text('dungeon_first_difficulty') : '';
    if (action === 'next') return row === rows.at(-1) ? text('dungeon_last_difficulty') : '';
    if (data.blocked[type]) return data.blocked[type];
    if (!unlocked(row)) return unlockText(data, row);
    // start() and challengeReason() rely on this check when they read the progress without testing
    // it.
    if (!data.progress[type]) return text('dungeon_progress_missing');
    return action === 'sweep' ? sweepReason(data, row) : challengeReason(data, row);
  }

  private change(change: Partial<DungeonModelState>): void {
    // Answers may arrive after the page is gone; they are dropped here.
    if (!this.disposed) this.state.value = { ...this.state.value, ...change };
  }

  private allows(type: DungeonType, action: DungeonAction): boolean {
    if (this.disposed) return false;
    const reason = this.actionReason(type, action);
    this.showToast(reason);
    return reason === '';
  }

  private report(error: unknown): void {
    if (!this.disposed) this.showToast(sentenceOf(error));
  }

  private showReward(request: RewardPopupRequest): void {
    this.change({ reward: { sequence: ++this.rewardSequence, request } });
  }

  /**
   * Runs on every change of the client and once more from show().
   */
  private followClient(data: DungeonState): void {
    const before = this.state.value.selected;
    const isSettled = data.ready && data.stageReady && !data.busy;
    const choose = (type: DungeonType): number => {
      const { rows, preferred } = dungeonNavigation(data, type);
      const current = before[type] ?? 0;
      // While data is loading or a request runs, the selection stays as it is, or falls to the
      // first row when there is none.
      if (!isSettled) return current || (rows[0]?.id ?? 0);
      // Once settled, a selection lasts through later updates as long as its row still exists.
      if (this.chosen.has(type) && rows.some(({ id }) => id === current)) return current;
      // A preferred id of 0 is not remembered, so the next settled update tries again.
      if (preferred) this.chosen.add(type);
      return preferred;
    };
    this.change({ data, selected: Object.fromEntries(DUNGEON_TYPES.map((type) => [type, choose(type)])) });
  }
}

/**
 * A sweep needs this difficulty or a harder one to be passed: with 3 passed, 1 to 3 can be swept
 * and 4 cannot. Nothing passed counts as 0.
 */
function sweepReason(data: DungeonState, { type, difficulty }: DungeonRow): string {
  const passed = passedRow(data, type)?.difficulty ?? 0;
  return passed < difficulty ? text('dungeon_sweep_locked') : '';
}

function challengeReason(data: DungeonState, row: DungeonRow): string {
  const requirement = dungeonChallengeRequirementReason(data, row);
  if (requirement) return requirement;
  // Without attempts the challenge stays open while advertisements for this type remain, because
  // start() then replenishes instead of entering.
  const canGoOn = data.progress[row.type]!.times > 0 || data.adRemaining[DUNGEON_ADVERTISEMENT[row.type]];
  return canGoOn ? '' : text('dungeon_ad_exhausted');
}
