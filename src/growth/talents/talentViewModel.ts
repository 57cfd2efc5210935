/*
 * Keeps one record with everything the talent page and its windows show, and rebuilds it whole
 * after each change. Snapshots from the model arrive in receive, which notes what differs from the
 * last one and then calls project; changes of busy, selection or visibility go to project
 * directly. Player commands are handed to the model without waiting, and their results return
 * through its state and busy flag. Besides the last snapshot, only the selection, the visibility
 * and the strip and dice counters live here.
 */
import { remembered } from '../../base/remembered';
import { BindModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { text } from '../../core/text/text';
import { EMPTY_TALENTS, type TalentDefinition, type TalentSnapshot } from './state/talentContracts';
import type { TalentDataSource } from './state/talentDataSource';
import { TalentModel } from './state/talentModel';
import { missingLevels, nextAdvancedTalent, talentCommandError, talentCost } from './state/talentRules';
import { talentDraw } from './talentDrawState';
import {
  type AdvancedTalentCell,
  EMPTY_TALENT_PAGE,
  type TalentCellView,
  type TalentDetailView,
  type TalentPageState,
} from './talentPageState';
import { formatTalentCost, formatTalentValue, talentCell } from './talentTexts';

/** How many advanced talents the strip shows at once. */
const ADVANCED_IN_SIGHT = 4;

interface Lists {
  readonly definitions: ReadonlyMap<number, TalentDefinition>;
  readonly cells: readonly TalentCellView[];
  readonly advanced: readonly AdvancedTalentCell[];
}

/** Everything that the talent page, its windows and the animation of a draw show, as one record. */
@BindModel(TalentModel)
export class TalentViewModel extends ViewModelBase<TalentModel> {
  readonly state = new Observable<TalentPageState>(EMPTY_TALENT_PAGE);
  private snapshot: TalentSnapshot = EMPTY_TALENTS;
  private visible = true;
  /** 0 for none. */
  private selection = 0;
  private advancedOffset = 0;
  /**
   * Counts up whenever the strip should go to advancedOffset, even if that offset is the same as
   * before.
   */
  private advancedFocus = 0;
  private diceRevision = 0;
  /**
   * Only the snapshot decides the lists, while project also runs when just busy or the selection
   * changed. The talent page compares the cells array by identity and redraws all cards for
   * another one.
   */
  private readonly lists = remembered(listsOf);

  initialize(source: TalentDataSource): void {
    // Both are followed before the model gets its source, so that nothing the source brings is
    // missed.
    this.follow(this.model.state, (snapshot) => this.receive(snapshot));
    this.follow(this.model.busy, () => this.project());
    this.model.initialize(source);
  }

  reload(): void {
    void this.model.reload();
  }

  draw(count: 1 | 5): void {
    // Drops the selection so that the detail window does not stand beside the new draw. It does
    // not project by itself; the change appears with the next projection.
    this.selection = 0;
    void this.model.execute({ kind: 'draw', count });
  }

  reroll(index: number): void {
    void this.model.execute({ kind: 'reroll', index });
  }

  confirm(): void {
    void this.model.execute({ kind: 'confirm' });
  }

  activate(): void {
    void this.model.execute({ kind: 'activate' });
  }

  select(id: number): void {
    // Level 0 covers both a talent never drawn and an unknown id. An earlier selection is left as
    // it is.
    if (this.levelOf(id) === 0) {
      this.showToast(text('talent_detail_locked'));
      return;
    }
    this.selection = id;
    this.project();
  }

  closeDetail(): void {
    this.selection = 0;
    this.project();
  }

  /**
   * Hiding forgets the selection for good, but a pending draw is only left out of the record: it
   * belongs to the snapshot and returns when the page is shown again.
   */
  setVisible(visible: boolean): void {
    this.visible = visible;
    if (!visible) this.selection = 0;
    this.project();
  }

  pageBoundary(first: boolean): void {
    this.showToast(text(first ? 'ui_first_page' : 'ui_last_page'));
  }

  windowFailed(): void {
    this.showToast(text('talent_window_failed'));
  }

  /**
   * An id without an entry counts as 0, so selection 0 for none needs no case of its own in
   * project.
   */
  private levelOf(id: number): number {
    return this.snapshot.levels.get(id) ?? 0;
  }

  private receive(snapshot: TalentSnapshot): void {
    // These are the values of the previous snapshot, so the field must not be replaced until the
    // comparisons below are done.
    const { epoch, draw, advancedId, configured } = this.snapshot;
    const newSession = snapshot.epoch !== epoch;
    if (newSession) this.selection = 0;
    // Compared by identity: a new draw object counts as new dice, as does a draw that appears or
    // goes away.
    if (snapshot.draw !== draw) this.diceRevision++;
    // The strip is sent to its place for a new session, a newly learned advanced talent, or tables
    // that have just arrived, since the offset depends on their list. Any other snapshot leaves it
    // where the player moved it.
    if (newSession || snapshot.advancedId !== advancedId || (snapshot.configured && !configured)) {
      this.advancedOffset = firstInSight(snapshot);
      this.advancedFocus++;
    }
    this.snapshot = snapshot;
    this.project();
  }

  private project(): void {
    const { snapshot, visible } = this;
    const { ready, configured } = snapshot;
    const busy = this.model.busy.value;
    const { cells, advanced, definitions } = this.lists(snapshot);
    const next = nextAdvancedTalent(snapshot);
    // Null when there is no next advanced talent. The record below takes that as the sign that all
    // are learned.
    const missing = next && missingLevels(snapshot, next);
    // A talent needs a level and a definition to be shown, so a selection that a later snapshot no
    // longer supports gives no detail.
    const selected = visible && this.levelOf(this.selection) > 0 && definitions.get(this.selection);
    // Each draw has its own price, so with 500 prices the player is done after 500 draws. Without
    // the check for an empty list, 0 draws of 0 prices would already count as done.
    const maxed = configured && snapshot.costs.length > 0 && snapshot.times >= snapshot.costs.length;
    const cost = (count: number) =>
      maxed ? text('talent_cost_maxed') : formatTalentCost(talentCost(snapshot, count));
    // Replaced in one assignment, so followers never see a mix of old and new fields.
    this.state.value = {
      busy,
      cells,
      level: ready ? String(snapshot.drawLevel) : '--',
      hint: busy ? '' : hintOf(snapshot, cells),
      singleCost: cost(1),
      fiveCost: cost(5),
      singleAvailable: talentCommandError(snapshot, { kind: 'draw', count: 1 }) === '',
      fiveAvailable: talentCommandError(snapshot, { kind: 'draw', count: 5 }) === '',
      advanced,
      advancedOffset: this.advancedOffset,
      advancedFocus: this.advancedFocus,
      gemCost: missing === null ? '--' : String(missing),
      gemLabel:
        missing === null ? text('talent_advanced_maxed') : text('talent_add_levels', { level: missing }),
      gemVisible: ready && configured && next !== null,
      gemAvailable: talentCommandError(snapshot, { kind: 'activate' }) === '',
      detail: selected ? detailOf(selected, this.levelOf(selected.id)) : null,
      draw:
        visible && snapshot.draw
          ? talentDraw(snapshot, snapshot.draw, definitions, this.diceRevision, busy)
          : null,
    };
  }
}

/**
 * Missing data comes first: an empty list means that there are no talents only once the snapshot
 * is ready and configured.
 */
function hintOf({ ready, configured }: TalentSnapshot, cells: readonly TalentCellView[]): string {
  if (!ready || !configured) return text('talent_not_ready');
  return cells.length === 0 ? text('talent_empty') : '';
}

function listsOf(snapshot: TalentSnapshot): Lists {
  const { levels, order, advancedId } = snapshot;
  const definitions = new Map(snapshot.definitions.map((definition) => [definition.id, definition]));
  // Cells keep the order of the snapshot, and ids without a definition are skipped. A single
  // number marks progress among the advanced talents: with advancedId 3, the ids 1 to 3 are
  // learned.
  return {
    definitions,
    cells: order.flatMap((id) => {
      const definition = definitions.get(id);
      return definition ? talentCell(definition, levels.get(id) ?? 0) : [];
    }),
    advanced: snapshot.advanced.map(({ id, description, level }) => ({
      id,
      description,
      level: String(level),
      learned: id <= advancedId,
    })),
  };
}

/** The last advanced talent that works stands at the left edge, as long as others follow. */
function firstInSight({ advanced, advancedId }: TalentSnapshot): number {
  // The furthest offset that still fills the strip; 0 if there are four talents or fewer.
  const last = Math.max(0, advanced.length - ADVANCED_IN_SIGHT);
  // Expects ascending ids. With ids 1 to 10 and advancedId 6, the next is at index 6 and the
  // offset is 5, so talent 6 stands at the left. With advancedId 9, the limit of 6 holds and 7 to
  // 10 are in sight.
  const next = advanced.findIndex(({ id }) => id > advancedId);
  return next < 0 ? last : Math.max(0, Math.min(next - 1, last));
}

/**
 * The description gives the gain per level, unlike the cell, which shows the total: 80 against
 * +560 at level 7.
 */
const detailOf = (definition: TalentDefinition, level: number): TalentDetailView => ({
  cell: talentCell(definition, level),
  title: definition.name,
  description: text('talent_detail_effect', {
    value: formatTalentValue(definition.value, definition.percent),
    max: definition.maxLevel,
  }),
  status: text('talent_detail_learned'),
});
