/*
 * Holds the state behind the equipment page and turns what the player does into commands for the
 * model. Two inputs arrive from the model: snapshots go through take, finished or failed
 * operations through answer. Both update the private open parts and end in change, which projects
 * snapshot, operation, open parts and visibility into the one observable state. Player methods
 * take the same road, usually after isBlocked has let them pass. Results of commands are not
 * awaited here; they come back as receipts, and sequence numbers keep late answers and repeated
 * receipts from acting twice.
 */
import { BindModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { COMPOSE_COUNT, isMaterial } from '../state/commandRules';
import {
  canComposeEquipmentQuality,
  EMPTY_EQUIPMENT,
  type EquipmentCommand,
  type EquipmentDisplayItem,
  type EquipmentSlot,
  type EquipmentSnapshot,
} from '../state/equipmentContracts';
import {
  EquipmentModel,
  type EquipmentOperation,
  type EquipmentReceipt,
  type EquipmentSource,
} from '../state/equipmentModel';
import { canPayStrengthCost, strengthBlockReason, strengthProbability } from '../state/strengthRules';
import { type ComposeChoice, NO_CHOICE } from './composeState';
import { itemTitle, SLOT_NAMES } from './names';
import {
  blockReason,
  findItem,
  NOTHING_OPEN,
  type OpenParts,
  PageProjection,
  selectedId,
} from './pageProjection';
import type { ComposeActionId, EquipmentPageState, PanelActionId } from './pageState';
import { type EquipmentStrengthWindowState, waitingReason } from './strengthState';

export interface EquipmentPageParams {
  readonly source: EquipmentSource;
  /** Leads to where the resource can be bought. */
  readonly openResourceShop?: (resourceId: number) => void;
}

/**
 * Has no entry for 'cancelled', because present returns on that outcome before it looks a word up.
 */
const STRENGTH_WORDS = {
  success: 'strength_success',
  failure: 'strength_failure',
  boost: 'strength_boost_success',
} as const;

/** The equipment page: what it and all its windows show, and what the player may do there. */
@BindModel(EquipmentModel)
export class EquipmentViewModel extends ViewModelBase<EquipmentModel> {
  /**
   * After construction its value is written in change alone, so the page and its windows see one
   * consistent projection at a time.
   */
  readonly state: Observable<EquipmentPageState>;
  private snapshot: EquipmentSnapshot = EMPTY_EQUIPMENT;
  /**
   * Replaced by a fresh object, not edited in place. take and present may assign it without
   * projecting, because a call to change follows in each case.
   */
  private open = NOTHING_OPEN;
  private visible = true;
  private readonly projection = new PageProjection();
  private openResourceShop: EquipmentPageParams['openResourceShop'];
  /** Never starts anew: the windows tell a new question from an old one by it. */
  private confirmations = 0;
  /**
   * Sequence of the receipt presented last. The operation can be announced again with the same
   * receipt, and this keeps its result from being shown twice.
   */
  private receipt = 0;
  /**
   * Enhancement level noted when strengthening is sent off; the snapshot may already hold the new
   * level when the receipt is presented.
   */
  private levelBefore = 0;

  constructor() {
    super();
    // Must come before both subscriptions: their handlers end in change, which writes to state.
    this.state = new Observable(this.project());
    this.follow(this.model.state, (snapshot) => this.take(snapshot));
    this.follow(this.model.operation, (operation) => this.answer(operation));
  }

  initialize(params: EquipmentPageParams): void {
    this.openResourceShop = params.openResourceShop;
    void this.model.initialize(params);
  }

  // ---- the page ----

  showPage(): void {
    // An empty change still projects anew, so whatever was put into the open parts while the page
    // was hidden, such as a reward, appears now.
    this.visible = true;
    this.change({});
  }

  hidePage(): void {
    // Set before the parts are cleared, so that the single projection that follows already leaves
    // out the windows.
    this.visible = false;
    this.openInventory();
  }

  /** The page without any window. */
  openInventory(): void {
    this.change(NOTHING_OPEN);
  }

  reload(): void {
    void this.model.reload();
  }

  showItem(id: string): void {
    this.change({ selection: { about: 'item', id } });
  }

  /**
   * An empty slot opens nothing and only names itself in a toast; a filled one shows its item like
   * a tap in the bag would.
   */
  showSlot(slot: EquipmentSlot): void {
    const worn = this.snapshot.equipped[slot];
    if (worn) this.showItem(worn.id);
    else this.refuse('equipment_slot_empty', { slot: text(SLOT_NAMES[slot]) });
  }

  requestExpansion(): void {
    if (this.isBlocked()) return;
    const { expansion } = this.snapshot;
    if (!expansion) {
      this.refuse('equipment_expand_max');
      return;
    }
    // Joins all costs into one phrase: Iron with 5 and Gold with 200 become "Iron × 5、Gold × 200".
    const cost = expansion.costs.map(({ name, amount }) => `${name} × ${amount}`).join('、');
    const message = text('equipment_expand_confirm', { cost, slots: expansion.slots });
    // The command keeps the times value that belongs to the costs in the question, even if another
    // snapshot arrives before the player answers.
    this.ask('equipment_expand_title', message, { kind: 'expand', times: expansion.times });
  }

  // ---- attributes ----

  showAttributes(): void {
    this.change({ selection: { about: 'attributes' } });
  }

  closeAttributes(): void {
    // Details of an item share the same selection, so a close from the attributes window must not
    // take them away.
    if (this.open.selection.about === 'attributes') this.closePanel();
  }

  // ---- details ----

  closePanel(): void {
    // An open question goes too, since it may concern the item whose details are closing.
    this.change({ selection: { about: 'nothing' }, confirmation: null });
  }

  markItemSeen(id: string): void {
    // Counts as seen only while the page is visible and this very item is still selected; a late
    // call for an earlier item is ignored.
    if (this.visible && selectedId(this.open) === id) this.model.markSeen(id);
  }

  toggleLock(id: string): void {
    if (this.isBlocked()) return;
    const { panel } = this.state.value;
    // Accepts the item in the panel or the one it is compared with, as last projected. Other ids
    // are dropped without a toast.
    if (id !== panel?.itemId && id !== panel?.comparison?.item.id) return;
    const item = this.find(id);
    if (this.open.compose) this.refuse('equipment_finish_compose');
    else if (item) this.execute({ kind: 'set-lock', id, locked: !item.locked });
    else this.refuse('equipment_missing');
  }

  // ---- composing ----

  showCompose(): void {
    if (this.isBlocked()) return;
    this.change({ selection: { about: 'nothing' }, compose: NO_CHOICE });
  }

  /**
   * Closes all other windows as well, but keeps a reward that is still being shown.
   */
  closeCompose(): void {
    const { reward } = this.open;
    this.change({ ...NOTHING_OPEN, reward });
  }

  showComposeHelp(): void {
    this.choose({ qualityOpen: false });
    this.change({
      rules: { title: text('equipment_compose_rules_title'), content: text('equipment_compose_rules') },
    });
  }

  setComposeFilter(quality: number, sameSlot: boolean): void {
    if (this.isBlocked()) return;
    // Quality 0 skips the check for a composable quality, so it can be set whatever the snapshot
    // says.
    if (quality === 0 || canComposeEquipmentQuality(this.snapshot, quality)) {
      this.choose({ quality, sameSlot, qualityOpen: false });
    } else {
      this.refuse('equipment_compose_max_quality');
    }
  }

  toggleQualityList(): void {
    // Without a compose window the negation yields true, but choose then discards it.
    this.choose({ qualityOpen: !this.open.compose?.qualityOpen });
  }

  toggleMaterial(id: string): void {
    const { compose } = this.open;
    if (this.isBlocked() || !compose) return;
    const { materials } = compose;
    const refusal = this.materialRefusal(id, materials);
    if (refusal) this.refuse(refusal);
    else if (materials.includes(id)) this.choose({ materials: materials.filter((one) => one !== id) });
    else this.choose({ materials: [...materials, id] });
  }

  /**
   * Returns the key of the first rule that is broken, or null when the tap may go ahead. The order
   * matters, since it decides which reason the player reads.
   */
  private materialRefusal(id: string, materials: readonly string[]): TextKey | null {
    const item = this.find(id);
    if (this.open.reward) return 'equipment_busy';
    if (!item || !isMaterial(item)) return 'equipment_protected';
    // Stands before the quality and count checks, so a chosen piece can be taken out again even
    // when the selection is full.
    if (materials.includes(id)) return null;
    if (!canComposeEquipmentQuality(this.snapshot, item.quality)) return 'equipment_compose_max_quality';
    // The first chosen piece fixes the quality for the rest. With nothing chosen there is no
    // first, and any composable quality will do.
    const first = this.find(materials[0] ?? null);
    if (first && first.quality !== item.quality) return 'equipment_compose_quality';
    return materials.length >= COMPOSE_COUNT ? 'equipment_compose_five' : null;
  }

  /** A button of the detail or the compose window. */
  perform(action: PanelActionId | ComposeActionId): void {
    if (this.isBlocked()) return;
    // While a reward is open no button acts, so the next result cannot replace it unseen.
    if (this.open.reward) this.refuse('equipment_busy');
    else this.actions[action]();
  }

  /**
   * The entries do not check for a busy or unready state themselves; they rely on perform having
   * done so. The Record type demands an entry for every action id.
   */
  private readonly actions: Readonly<Record<PanelActionId | ComposeActionId, () => void>> = {
    clear: () => {
      if (this.open.compose?.materials.length) this.choose({ materials: [] });
      else this.refuse('equipment_no_materials');
    },
    fill: () => {
      const { compose } = this.open;
      if (!compose) return;
      // With a full selection the same button composes at once instead of searching again.
      if (compose.materials.length === COMPOSE_COUNT) return this.actions.compose();
      // The result replaces the whole selection, and only if it is complete; a partial find leaves
      // the player's choice as it was.
      const found = this.projection.composing.fill(this.snapshot, this.projection.bag, compose);
      if (found.length === COMPOSE_COUNT) this.choose({ materials: found.map(({ id }) => id) });
      else this.refuse('equipment_compose_five');
    },
    compose: () => {
      const ids = this.open.compose?.materials ?? [];
      if (ids.length === COMPOSE_COUNT) this.execute({ kind: 'compose', ids });
      else this.refuse('equipment_compose_five');
    },
    'quick-compose': () => {
      if (!this.projection.bag.hasComposeGroup) return this.refuse('equipment_compose_five');
      this.ask('equipment_compose_title', text('equipment_quick_confirm'), { kind: 'quick-compose' });
    },
    decompose: () =>
      this.withSelected((item) => {
        // Worn and locked pieces are turned away before the question, so the player is not asked
        // about something that cannot follow.
        if (item.worn) return this.refuse('equipment_decompose_worn');
        if (item.locked) return this.refuse('equipment_decompose_locked');
        const message = text('equipment_decompose_confirm', { name: itemTitle(item) });
        this.ask('equipment_decompose', message, { kind: 'decompose', id: item.id });
      }),
    wear: () => this.withSelected(({ id }) => this.execute({ kind: 'wear', id })),
    'take-off': () => this.withSelected(({ id }) => this.execute({ kind: 'take-off', id })),
  };

  // ---- strengthening ----

  showStrength(id: string): void {
    if (this.isBlocked()) return;
    const locked = this.snapshot.strength?.lockedReason;
    if (this.open.compose) this.refuse('equipment_finish_compose');
    else if (!this.find(id)) this.refuse('equipment_missing');
    else if (locked) this.showToast(locked);
    else this.change({ strengthId: id, feedback: null });
  }

  closeStrength(): void {
    // Rules and question are cleared too, because the help and the diamond question can have been
    // opened from this window.
    this.change({ strengthId: null, feedback: null, confirmation: null, rules: null });
  }

  showStrengthHelp(): void {
    this.change({ rules: { title: text('strength_help_title'), content: text('strength_help') } });
  }

  /**
   * Checks go from general to particular: waiting, then rules for the item, then its costs. Only
   * when all pass is a command sent.
   */
  strengthen(): void {
    const item = this.find(this.open.strengthId);
    const reason =
      waitingReason(this.snapshot.strength, this.model.operation.value.busy) ||
      strengthBlockReason(item, this.snapshot);
    if (reason || !item) {
      this.showToast(reason);
      return;
    }
    // Only the first cost that cannot be paid is named, even if several are short.
    const unpaid = item.strength?.costs.find((cost) => !canPayStrengthCost(cost));
    if (unpaid) {
      this.refuse('equipment_insufficient', { name: unpaid.name });
      // A balance of null gives the toast alone; with a known balance the player is also led to
      // the shop.
      if (unpaid.balance !== null) this.leaveForShop(unpaid.id);
      return;
    }
    this.levelBefore = item.enhancement;
    this.change({ feedback: null });
    this.execute({ kind: 'strengthen', id: item.id });
  }

  boostStrength(): void {
    // Works from the projected state, so mode and price are the ones the window shows.
    const { strength } = this.state.value;
    if (!strength) return;
    if (!strength.canBoost) this.showToast(strength.boostUnavailableReason);
    else if (strength.boostMode === 'ad') this.execute({ kind: 'strength-ad', id: strength.item.id });
    else this.askForDiamonds(strength);
  }

  private askForDiamonds({ item, increase, diamondCost }: EquipmentStrengthWindowState): void {
    const message = text('strength_diamond_confirm', {
      amount: diamondCost,
      increase,
      name: itemTitle(item),
    });
    // Level, probability and price are fixed when the question is put. The command therefore
    // carries what the player agreed to, not what a later snapshot says.
    this.ask('strength_diamond_title', message, {
      kind: 'strength-diamond',
      id: item.id,
      level: item.strength!.level,
      probability: strengthProbability(item),
      amount: diamondCost,
    });
  }

  openStrengthResourceShop(): void {
    const material = this.snapshot.strengthMaterial;
    if (material && this.openResourceShop) this.leaveForShop(material.id);
    else this.refuse('equipment_not_ready');
  }

  private leaveForShop(resourceId: number): void {
    // Without a way to the shop the windows stay open. Otherwise they close first, so none is left
    // over the shop.
    if (!this.openResourceShop) return;
    this.closeCompose();
    this.openResourceShop(resourceId);
  }

  // ---- answers of the shared windows ----

  closeRules(): void {
    this.change({ rules: null });
  }

  closeReward(sequence: number): void {
    // The popup of an earlier reward must not close a newer one.
    if (this.open.reward?.sequence === sequence) this.change({ reward: null });
  }

  /** Late answers to earlier questions do nothing. */
  confirm(sequence: number, sure: boolean): void {
    const { confirmation } = this.open;
    if (confirmation?.sequence !== sequence) return;
    // Cleared before the command is sent, so a second answer with the same sequence finds no
    // question. The local constant still holds the command.
    this.change({ confirmation: null });
    if (sure) this.execute(confirmation.command);
  }

  override dispose(): void {
    // A strengthen call that comes after this can no longer open the shop.
    this.openResourceShop = undefined;
    super.dispose();
  }

  // ---- what arrives ----

  private take(snapshot: EquipmentSnapshot): void {
    // Compared before the new snapshot is stored. A different epoch makes the open ids
    // meaningless, so every window is closed.
    if (snapshot.epoch !== this.snapshot.epoch) this.open = NOTHING_OPEN;
    this.snapshot = snapshot;
    // If the item is gone, its strength window closes together with the feedback about it.
    if (!this.find(this.open.strengthId)) this.open = { ...this.open, strengthId: null, feedback: null };
    const { compose } = this.open;
    // Drops chosen materials that vanished, stopped being material or can no longer be composed.
    // With five chosen and one now locked out by isMaterial, four stay chosen.
    const left = compose?.materials.filter((id) => {
      const item = this.find(id);
      return item && isMaterial(item) && canComposeEquipmentQuality(snapshot, item.quality);
    });
    // Either branch projects exactly once, so the new snapshot is shown even when no material was
    // dropped.
    if (left && left.length < compose!.materials.length) this.choose({ materials: left });
    else this.change({});
  }

  private answer({ receipt, error }: EquipmentOperation): void {
    if (receipt && receipt.sequence !== this.receipt) {
      // Stored before presenting, so the same receipt is not presented again.
      this.receipt = receipt.sequence;
      this.present(receipt);
    }
    if (error) this.showToast(error);
    this.change({});
  }

  /**
   * Changes the open parts without projecting; answer does that right after.
   */
  private present({ sequence, command, result }: EquipmentReceipt): void {
    const { strengthOutcome: outcome, kind } = result;
    if (outcome) {
      if (outcome === 'cancelled') return;
      // The strength window may have closed or moved to another item meanwhile. Then the outcome
      // is told by toast, and only if the page is visible.
      const shown = 'id' in command && command.id === this.open.strengthId;
      if (outcome !== 'boost' && shown) {
        const feedback = { sequence, success: outcome === 'success', previousLevel: this.levelBefore };
        this.open = { ...this.open, feedback };
      } else if (this.visible) {
        this.refuse(STRENGTH_WORDS[outcome]);
      }
      return;
    }
    if (kind === 'compose' || kind === 'quick-compose' || kind === 'decompose') {
      // Stays null when no compose window was open. Otherwise the window keeps its filter but
      // loses its materials, which belonged to the finished command.
      const compose = this.open.compose && { ...this.open.compose, materials: [], qualityOpen: false };
      const made = result.items.map((item) => ({
        baseId: item.baseId,
        name: itemTitle(item),
        count: item.count,
        quality: item.quality,
        level: item.level,
        icon: item.icon,
      }));
      // Composed or returned pieces come before the other rewards. The hint is set only when both
      // lists are empty.
      const items = [...made, ...result.rewards];
      const hint = items.length > 0 ? '' : text('equipment_no_result');
      const reward = { sequence, request: { mode: 'obtained' as const, items, hint } };
      this.open = { ...this.open, compose, selection: { about: 'nothing' }, reward };
      return;
    }
    if (kind === 'expand') {
      this.open = { ...this.open, selection: { about: 'result' } };
      return;
    }
    // Closes the details only if they still show the piece just put on; the player may have
    // selected another in between.
    if (kind === 'wear' && 'id' in command && command.id === selectedId(this.open)) {
      this.open = { ...this.open, selection: { about: 'nothing' } };
    }
    this.refuse('equipment_success');
  }

  // ---- small steps ----

  private find(id: string | null): EquipmentDisplayItem | undefined {
    return findItem(this.snapshot, id);
  }

  private withSelected(act: (item: EquipmentDisplayItem) => void): void {
    // With nothing selected the call ends silently; a selected item that has left the snapshot
    // gives a toast.
    if (selectedId(this.open) === null) return;
    const item = this.find(selectedId(this.open));
    if (item) act(item);
    else this.refuse('equipment_missing');
  }

  /**
   * Not a pure check: it also passes the reason on to the toast, so callers simply return.
   */
  private isBlocked(): boolean {
    const reason = blockReason(this.snapshot, this.model.operation.value);
    this.showToast(reason);
    return reason !== '';
  }

  private refuse(key: TextKey, params?: Record<string, string | number>): void {
    this.showToast(text(key, params));
  }

  private execute(command: EquipmentCommand): void {
    void this.model.execute(command);
  }

  private ask(title: TextKey, message: string, command: EquipmentCommand): void {
    // Counts up first, so the first question has sequence 1.
    const sequence = ++this.confirmations;
    this.change({ confirmation: { sequence, title: text(title), message, command } });
  }

  private choose(choice: Partial<ComposeChoice>): void {
    // Does nothing while the compose window is closed, so a late call cannot open it again.
    const { compose } = this.open;
    if (compose) this.change({ compose: { ...compose, ...choice } });
  }

  /**
   * Merges the given parts and publishes the projection. An empty change is the way to show a new
   * snapshot or operation.
   */
  private change(change: Partial<OpenParts>): void {
    this.open = { ...this.open, ...change };
    this.state.value = this.project();
  }

  private project(): EquipmentPageState {
    return this.projection.project(this.snapshot, this.model.operation.value, this.open, this.visible);
  }
}
