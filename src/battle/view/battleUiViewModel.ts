/*
 * Stands between the battle model and the screen that draws it. New model states go through
 * `project`, which turns them into a HUD projection for the current slots and publishes it only
 * when it differs from the last one. Taps travel the other way: casting and auto are checked
 * against the published projection, then passed to the model or answered with a toast. Exit
 * requests are a rising count and toasts are numbered records, so a repeat is still a new value
 * for whoever follows them.
 */
import { Observable } from '../../core/observable';
import { Owner } from '../../core/owner';
import { text } from '../../core/text/text';
import type { BattleApplication } from '../sim/application';
import type { StageBattleEntry } from '../sim/applicationState';
import type { BattleSettlementState } from '../sim/settlement';
import {
  type BattlePreferencesStore,
  type BattleUIContext,
  BattleUIModel,
  type BattleUIState,
  type RewardIconReader,
} from './battleUiModel';
import { type BattleHudProjection, type BattleHudSlots, projectBattleHud, sameBattleHud } from './hudState';

/** A fresh record for every message, also when its words are the same. */
interface BattleToastRequest {
  readonly sequence: number;
  readonly message: string;
}

const NO_SLOTS: BattleHudSlots = { skillIds: [], arcaneIds: [], markerCount: 0 };

/** What the battle screen shows and what a tap on it does. */
export class BattleUIViewModel extends Owner {
  readonly model: BattleUIModel;
  readonly state: Observable<BattleHudProjection>;
  /** Rises each time the screen may close. */
  readonly exitRequests = new Observable(0);
  readonly toastRequests = new Observable<BattleToastRequest | null>(null);
  private toastCount = 0;
  private lastSettlement: BattleSettlementState | undefined;
  private slots = NO_SLOTS;

  constructor(readIcon?: RewardIconReader) {
    super();
    this.model = new BattleUIModel(readIcon);
    // The projection has to exist before the model is followed, because `project` compares each
    // new one with it.
    this.state = new Observable(projectBattleHud(this.model.state.value, this.slots));
    this.follow(this.model.state, (state) => this.project(state));
    this.own(() => this.model.dispose());
  }

  attach(application: BattleApplication, slots: BattleHudSlots, preferences?: BattlePreferencesStore): void {
    // The lists are copied, so a caller that changes its own arrays later does not alter the HUD.
    // The slots are set before the model is attached, so that a state published during that call
    // is already projected with them.
    const { skillIds, arcaneIds, markerCount } = slots;
    this.slots = { skillIds: [...skillIds], arcaneIds: [...arcaneIds], markerCount };
    this.model.attach(application, preferences);
  }

  open(entry: StageBattleEntry, context: BattleUIContext): Promise<boolean> {
    return this.model.open(entry, context);
  }

  update(frameSeconds: number): void {
    this.model.update(frameSeconds);
  }

  cycleSpeed(): void {
    this.model.cycleSpeed();
  }

  toggleShake(): void {
    this.model.toggleShake();
  }

  toggleSettings(): void {
    this.model.toggleSettings();
  }

  openSettings(): void {
    this.model.setSettings(true);
  }

  closeSettings(): void {
    this.model.setSettings(false);
  }

  setHidden(hidden: boolean): void {
    this.model.setHidden(hidden);
  }

  castSlot(index: number): void {
    const slot = this.state.value.skills[index];
    // An index past the end or a slot without a skill does nothing, not even a toast.
    if (this.disposed || slot?.skillId === undefined) return;
    if (slot.enabled) this.model.togglePendingSkill(slot.skillId);
    else this.refuse(slot.unavailable);
  }

  inspectArcane(index: number): void {
    const id = this.state.value.arcanes[index]?.skillId;
    if (id !== undefined) this.model.inspectArcane(id);
  }

  /** Goes with the first skill: as long as that cannot be cast, neither can this be switched. */
  toggleAuto(): void {
    if (this.disposed) return;
    // With no visible skill this is undefined, and the tap is refused with the general text.
    const first = this.state.value.skills.find(({ visible }) => visible);
    if (first?.enabled) this.model.toggleAuto();
    else this.refuse(first?.unavailable);
  }

  async exit(): Promise<void> {
    if (this.disposed || !this.model.state.value.context.canExit) return;
    const mayClose = await this.model.leave();
    // The view model may have been disposed while `leave` was awaited, hence the second check.
    if (mayClose && !this.disposed) this.exitRequests.value++;
  }

  private refuse(reason: string | undefined): void {
    this.toast(reason || text('battle_input_unavailable'));
  }

  private toast(message: string): void {
    this.toastRequests.value = { sequence: ++this.toastCount, message };
  }

  private project(state: BattleUIState): void {
    const { settlement } = state.battle;
    // Compared by identity, so an error is announced once per settlement object: three states that
    // carry the same failed one give one toast, and a new object with the same words gives
    // another.
    if (settlement !== this.lastSettlement) {
      this.lastSettlement = settlement;
      if (settlement?.phase === 'error' && settlement.error) this.toast(settlement.error);
    }
    const next = projectBattleHud(state, this.slots);
    if (!sameBattleHud(next, this.state.value)) this.state.value = next;
  }
}
