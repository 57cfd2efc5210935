/*
 * Turns the snapshots of the skill model into one record that the page and its windows draw. Each
 * new snapshot, each change of the busy flag and each choice of the player ends in `project`,
 * which builds the whole record anew from the snapshot, the selection and the open reset question.
 * Commands go the other way, to the model, and their effect is seen only when a later snapshot
 * arrives. A reset takes two steps: `requestReset` puts a numbered question, and `confirm` sends
 * the command if the number still fits.
 */
import { remembered } from '../../base/remembered';
import { BindModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { text } from '../../core/text/text';
import { SKILL_PAGE_IDS, type SkillPageId } from '../../player/skillInventory';
import type { Confirmation } from '../../shell/windows/confirmation';
import { skillDetail } from './skillDetailState';
import { EMPTY_SKILL_PAGE, type SkillPageState } from './skillPageState';
import { focusSkill, skillSections } from './skillSections';
import { EMPTY_SKILLS, PASSIVE_SKILL_RESET_STAGE, type SkillSnapshot } from './state/skillContracts';
import type { SkillDataSource } from './state/skillDataSource';
import { SkillModel } from './state/skillModel';
import { pageOf, remainingSkillPoints, resetSkillCount } from './state/skillRules';

/** A reset that the player was asked about, and the state of things at that moment. */
interface ResetRequest {
  readonly sequence: number;
  readonly page: SkillPageId;
  readonly stage: number;
  readonly epoch: number;
}

/** Everything that the skill page and its windows show, as one record. */
@BindModel(SkillModel)
export class SkillViewModel extends ViewModelBase<SkillModel> {
  readonly state = new Observable<SkillPageState>(EMPTY_SKILL_PAGE);
  private snapshot: SkillSnapshot = EMPTY_SKILLS;
  private visible = true;
  /**
   * Skill id of the open detail window; 0 means that none is open.
   */
  private selection = 0;
  private reset: ResetRequest | null = null;
  /**
   * Only ever counts up, so a number from an earlier question can't match a later one.
   */
  private lastSequence = 0;
  /** The page leaves its tree alone as long as it is given the same list. */
  private readonly sections = remembered(skillSections);

  initialize(source: SkillDataSource): void {
    this.follow(this.model.state, (snapshot) => {
      // Has to compare before the snapshot is replaced. A selection or question belongs to one
      // session and one preset, and is dropped when either changes.
      if (snapshot.epoch !== this.snapshot.epoch || snapshot.activePage !== this.snapshot.activePage)
        this.deselect();
      this.snapshot = snapshot;
      this.project();
    });
    this.follow(this.model.operation, () => this.project());
    // Comes after both `follow` calls, so that the change to busy which it makes at once is
    // projected as well.
    this.model.initialize(source);
  }

  reload(): void {
    void this.model.reload();
  }

  unavailable(): void {
    this.showToast(text('stage_unavailable'));
  }

  setVisible(visible: boolean): void {
    this.visible = visible;
    if (!visible) this.deselect();
    this.project();
  }

  selectSkill(id: number): void {
    // An id that the tree lacks leaves the present selection as it was.
    if (!this.snapshot.definitions.some((node) => node.id === id)) return;
    this.selection = id;
    this.project();
  }

  closeDetail(): void {
    this.selection = 0;
    this.project();
  }

  switchPage(page: SkillPageId): void {
    // Tested before the page is compared, so even the active page gets a toast while things are
    // busy or not loaded.
    if (!this.state.value.canSwitch) {
      this.showToast(text(this.busy ? 'skill_pending' : 'skill_not_ready'));
      return;
    }
    if (page === this.snapshot.activePage) return;
    // Needs no `project` of its own: the model turning busy brings one.
    this.deselect();
    void this.model.execute({ kind: 'switch', page });
  }

  upgrade(): void {
    // `detail` is null when the page is hidden or no known skill is selected, so `selection` is a
    // real skill id here.
    if (this.state.value.detail)
      void this.model.execute({ kind: 'upgrade', page: this.snapshot.activePage, skill: this.selection });
  }

  /** Asks first; -1 for the passives, 0 for the whole page. */
  requestReset(stage: number): void {
    const { epoch, activePage: page, ready, configured } = this.snapshot;
    // The order matters: the count means something only once the pages are loaded and no change is
    // running.
    const refusal = this.busy
      ? 'skill_pending'
      : !ready || !configured
        ? 'skill_not_ready'
        : this.resetCount(stage) === 0
          ? 'skill_nothing_reset'
          : null;
    if (refusal) {
      this.showToast(text(refusal));
      return;
    }
    // Replaces a question that is still open; the old number then no longer confirms anything.
    this.reset = { sequence: ++this.lastSequence, page, stage, epoch };
    this.project();
  }

  confirm(sequence: number): void {
    const { reset } = this;
    // With no open question the left side is undefined, which differs from every number.
    if (reset?.sequence !== sequence) return;
    // Cleared before the command is sent, so a second click on the same window sends nothing. The
    // local `reset` still holds the details.
    this.cancelConfirmation();
    const { page, stage, epoch } = reset;
    if (epoch === this.snapshot.epoch && page === this.snapshot.activePage)
      void this.model.execute({ kind: 'reset', page, stage });
  }

  cancelConfirmation(): void {
    this.reset = null;
    this.project();
  }

  private get busy(): boolean {
    // Two sources: the model's own work, and a change that the player's store still marks as
    // pending.
    return this.model.operation.value.busy || this.snapshot.pending;
  }

  private deselect(): void {
    this.selection = 0;
    this.reset = null;
  }

  private resetCount(stage: number): number {
    return resetSkillCount(this.snapshot, pageOf(this.snapshot, this.snapshot.activePage), stage);
  }

  private project(): void {
    const { snapshot, busy } = this;
    const { activePage, ready, configured, totalPoints, definitions } = snapshot;
    const page = pageOf(snapshot, activePage);
    // Gives back the same list for the same snapshot and busy flag, so opening a detail does not
    // redraw the tree.
    const sections = this.sections(snapshot, busy);
    const selected = definitions.find(({ id }) => id === this.selection);
    const passives = this.resetCount(PASSIVE_SKILL_RESET_STAGE);
    // A missing page gives an empty `spent` line, and unknown points show as '--'. With 5 of 20
    // points used, `points` reads '15'.
    this.state.value = {
      activePage,
      points: String(remainingSkillPoints(snapshot, page) ?? '--'),
      spent: page ? text('skill_spent', { used: page.used, total: totalPoints ?? '--' }) : '',
      hint: busy ? '' : this.hint(),
      busy,
      canSwitch: ready && configured && !busy,
      pages: SKILL_PAGE_IDS.map((id) => ({
        id,
        label: text('skill_page', { page: id }),
        active: id === activePage,
      })),
      sections,
      detail: this.visible && selected ? skillDetail(snapshot, page, selected, busy) : null,
      canResetPassives: !busy && ready && configured && passives > 0,
      showResetPassives: passives > 0,
      focusSkillId: ready && configured ? focusSkill(sections) : 0,
      confirmation: this.visible && this.reset ? confirmationOf(this.reset) : null,
    };
  }

  private hint(): string {
    const { ready, totalPoints, playerLevel, definitions } = this.snapshot;
    // Stricter than `canSwitch`: unknown points or an unknown player level also count as not ready
    // here.
    if (!ready || totalPoints === null || playerLevel === null) return text('skill_not_ready');
    return definitions.length === 0 ? text('skill_empty') : '';
  }
}

/**
 * A positive stage names itself in the text, 0 asks about the whole page, and a negative one about
 * the passives.
 */
function confirmationOf({ sequence, page, stage }: ResetRequest): Confirmation {
  const message =
    stage > 0
      ? text('skill_reset_stage_confirm', { page, stage })
      : text(stage === 0 ? 'skill_reset_all_confirm' : 'skill_reset_passives_confirm', { page });
  return { sequence, title: text('skill_reset_title'), message };
}
