/*
 * Computes the complete page state from a snapshot, the current operation, the open parts and the
 * visibility. The page section is built every time; the windows are added only while the page is
 * visible. Open parts hold ids rather than items, so each projection looks the item up again and
 * shows its latest data. The bag list and compose projection live as long as the projection
 * object, and the bag must be updated before its cells are read.
 */
import { DEFAULT_CHARACTER_APPEARANCE } from '../../battle/sim/heroAppearance';
import { text } from '../../core/text/text';
import type { Confirmation } from '../../shell/windows/confirmation';
import type { RulesContent } from '../../shell/windows/rulesView';
import {
  EQUIPMENT_SLOTS,
  type EquipmentCommand,
  type EquipmentDisplayItem,
  type EquipmentSnapshot,
} from '../state/equipmentContracts';
import type { EquipmentOperation } from '../state/equipmentModel';
import { BagList, cellOf } from './bag';
import { type ComposeChoice, ComposeProjection } from './composeState';
import { SLOT_NAMES } from './names';
import type { EquipmentPageState, EquipmentRewardState } from './pageState';
import { attributeDetails, attributeSummary, itemPanel, resultPanel } from './panelState';
import { equipmentStrengthState, type StrengthFeedback } from './strengthState';

/** What the detail window is about. */
type Selection =
  { readonly about: 'nothing' | 'attributes' | 'result' } | { readonly about: 'item'; readonly id: string };

/** A question, and what is done when the player agrees. */
interface PendingConfirmation extends Confirmation {
  /**
   * Kept beside the question, so agreeing runs what was asked, whatever has been selected since.
   */
  readonly command: EquipmentCommand;
}

/** What the player has open beside the page. */
export interface OpenParts {
  readonly selection: Selection;
  /** Set while the compose window is open. */
  readonly compose: ComposeChoice | null;
  /**
   * An id that is no longer in the snapshot projects to no strength window.
   */
  readonly strengthId: string | null;
  readonly feedback: StrengthFeedback | null;
  readonly reward: EquipmentRewardState | null;
  readonly rules: RulesContent | null;
  readonly confirmation: PendingConfirmation | null;
}

/**
 * Shared by all resets, so it must not be modified; holders spread it into new objects.
 */
export const NOTHING_OPEN: OpenParts = {
  selection: { about: 'nothing' },
  compose: null,
  strengthId: null,
  feedback: null,
  reward: null,
  rules: null,
  confirmation: null,
};

/**
 * Names the same keys as windows returns, so a hidden page sets each window to null instead of
 * leaving keys out.
 */
const NO_WINDOWS = {
  panel: null,
  compose: null,
  strength: null,
  attributeDetails: null,
  reward: null,
  rules: null,
  confirmation: null,
};

export const findItem = (
  { items }: EquipmentSnapshot,
  id: string | null,
): EquipmentDisplayItem | undefined => (id === null ? undefined : items.find((item) => item.id === id));

export const selectedId = ({ selection }: OpenParts): string | null =>
  selection.about === 'item' ? selection.id : null;

/** Why the player has to wait with everything that changes something; "" when not. */
export function blockReason(
  { ready, configured, strength }: EquipmentSnapshot,
  { busy }: EquipmentOperation,
): string {
  // Tested first: a running operation reads as busy even when the snapshot is not ready.
  if (busy || strength?.pending) return text('equipment_busy');
  return ready && configured ? '' : text('equipment_not_ready');
}

/** Turns what is known and what is open into what page and windows show. */
export class PageProjection {
  readonly bag = new BagList();
  readonly composing = new ComposeProjection();

  project(
    snapshot: EquipmentSnapshot,
    operation: EquipmentOperation,
    open: OpenParts,
    visible: boolean,
  ): EquipmentPageState {
    const { ready, configured, equipped, size, capacity, strength } = snapshot;
    // Without the tables nothing has a name yet.
    if (configured) this.bag.update(snapshot);
    // With size 12 and capacity 50 the capacity reads "12/50", with an unknown capacity "12/--",
    // and before the snapshot is ready just "--". While not configured, the bag keeps the cells of
    // its last update.
    const page = {
      appearance: ready ? snapshot.appearance : DEFAULT_CHARACTER_APPEARANCE,
      slots: EQUIPMENT_SLOTS.map((slot) =>
        cellOf((configured && equipped[slot]) || null, text(SLOT_NAMES[slot])),
      ),
      items: this.bag.cells,
      capacity: ready ? `${size}/${capacity ?? '--'}` : '--',
      hint: this.hint(snapshot, operation),
      canManage: blockReason(snapshot, operation) === '',
      canRefresh: !operation.busy && !strength?.pending,
      summary: configured ? attributeSummary(snapshot) : [],
    };
    return { ...page, ...(visible ? this.windows(snapshot, operation, open, page.canManage) : NO_WINDOWS) };
  }

  private windows(
    snapshot: EquipmentSnapshot,
    operation: EquipmentOperation,
    open: OpenParts,
    allowed: boolean,
  ) {
    const { compose, selection, feedback, reward, rules, confirmation } = open;
    // If the selected item has left the snapshot, the panel becomes null and the detail window
    // closes without any change to the open parts.
    const item = findItem(snapshot, selectedId(open));
    const strengthened = findItem(snapshot, open.strengthId);
    const result = selection.about === 'result' ? resultPanel(operation) : null;
    return {
      panel: item ? itemPanel(item, snapshot, operation, { allowed, composing: compose !== null }) : result,
      compose: compose && this.composing.project(snapshot, this.bag, compose, allowed && !reward),
      strength: strengthened
        ? equipmentStrengthState(strengthened, snapshot, operation.busy, feedback)
        : null,
      attributeDetails: selection.about === 'attributes' ? attributeDetails(snapshot) : null,
      reward,
      rules,
      confirmation,
    };
  }

  private hint({ ready, configured }: EquipmentSnapshot, { error }: EquipmentOperation): string {
    // Before everything is loaded, an error decides between "not ready" and "loading"; an empty
    // bag is reported only afterwards.
    if (!ready || !configured) return text(error ? 'equipment_not_ready' : 'equipment_loading');
    return this.bag.cells.length === 0 ? text('equipment_bag_empty') : '';
  }
}
