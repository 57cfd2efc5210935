import type { CharacterAppearance } from '../../battle/sim/ports';
import type { Confirmation } from '../../shell/windows/confirmation';
import type { RewardPopupRequest } from '../../shell/windows/rewardPopup';
import type { RulesContent } from '../../shell/windows/rulesView';
import type { EquipmentDisplayItem, EquipmentSlot } from '../state/equipmentContracts';
import type { EquipmentDetailCard } from './detailCard';
import type { EquipmentStrengthWindowState } from './strengthState';

export interface EquipmentCellState {
  readonly item: EquipmentDisplayItem | null;
  readonly title: string;
  readonly count: string;
  readonly enhancement: string;
}

export interface EquipmentComposeCellState extends EquipmentCellState {
  readonly selected: boolean;
  /** It cannot join the pieces that were chosen already. */
  readonly disabled: boolean;
}

export interface NamedValue {
  readonly name: string;
  readonly value: string;
}

export type PanelActionId = 'wear' | 'take-off' | 'decompose';
export type ComposeActionId = 'clear' | 'fill' | 'compose' | 'quick-compose';

export interface EquipmentPanelAction {
  readonly id: PanelActionId;
  readonly label: string;
  readonly enabled: boolean;
}

/** The detail window: one piece, perhaps beside the one it would replace, or only the lines of a result. */
export interface EquipmentPanelState {
  readonly itemId?: string;
  readonly title: string;
  readonly detail?: EquipmentDetailCard;
  readonly comparison?: EquipmentDetailCard;
  readonly canToggleLock: boolean;
  readonly lines: readonly NamedValue[];
  readonly actions: readonly EquipmentPanelAction[];
}

export interface EquipmentComposeState {
  /** Of all five materials, when they share one. */
  readonly previewSlot: EquipmentSlot | null;
  /** Always five. */
  readonly materials: readonly EquipmentCellState[];
  readonly items: readonly EquipmentComposeCellState[];
  readonly qualities: readonly { readonly id: number; readonly name: string }[];
  /** What is filled in on request; 0 for all qualities. */
  readonly quality: number;
  readonly sameSlot: boolean;
  readonly qualityOpen: boolean;
  readonly qualityLabel: string;
  readonly fillLabel: string;
  readonly canFill: boolean;
  readonly canClear: boolean;
  readonly canCompose: boolean;
}

export interface EquipmentAttributeDetails {
  readonly title: string;
  readonly lines: readonly NamedValue[];
}

export interface EquipmentRewardState {
  readonly sequence: number;
  readonly request: RewardPopupRequest;
}

/** All that the equipment page and its windows show. Whatever is null has no window. */
export interface EquipmentPageState {
  readonly appearance: CharacterAppearance;
  /** In the order of `EQUIPMENT_SLOTS`. */
  readonly slots: readonly EquipmentCellState[];
  readonly items: readonly EquipmentCellState[];
  readonly capacity: string;
  readonly hint: string;
  readonly canManage: boolean;
  readonly canRefresh: boolean;
  readonly summary: readonly NamedValue[];
  readonly panel: EquipmentPanelState | null;
  readonly compose: EquipmentComposeState | null;
  readonly strength: EquipmentStrengthWindowState | null;
  readonly attributeDetails: EquipmentAttributeDetails | null;
  readonly reward: EquipmentRewardState | null;
  readonly rules: RulesContent | null;
  readonly confirmation: Confirmation | null;
}

/** The server has not answered yet. */
export const isWaiting = (state: EquipmentPageState | null): boolean => state?.canRefresh === false;
