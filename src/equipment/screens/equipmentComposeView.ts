/*
 * Draws the composing window from the presenter's state and turns clicks into calls on the
 * window's parameters. State reaches render through followCalmly, and a state without a compose
 * part hides the whole node instead. Choosing materials, filtering and pricing are not decided
 * here, so a click shows its effect only once a new state arrives. The bag list is redrawn only
 * when the state brings another items array.
 */
import { BindViewModel } from '../../core/models';
import { text } from '../../core/text/text';
import type { Node } from '../../engine';
import { Sprite } from '../../engine/ui';
import {
  colors,
  type ListNode,
  qualities,
  qualityOf,
  setAvailable,
  setChosen,
  setText,
  showList,
  textOf,
} from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import { type equipmentCell, fillRows, slotPicture } from './equipmentCell';
import type { EquipmentWindowParameters } from './equipmentWindows';
import { type EquipmentComposeCellState, type EquipmentComposeState, isWaiting } from './pageState';

export const COMPOSE_COLUMNS = 5;
/**
 * Given to fillRows for places without a piece. Its null item is also what render looks for in a
 * material place that is still free.
 */
const EMPTY: EquipmentComposeCellState = {
  item: null,
  title: '',
  count: '',
  enhancement: '',
  selected: false,
  disabled: false,
};

export interface QualityChoice {
  readonly id: number;
  readonly name: string;
}

/** Five pieces of one quality become a better one. */
@BindViewModel(PresentedViewModel)
export class EquipmentComposeView extends ViewBase<PresentedViewModel, EquipmentWindowParameters> {
  /**
   * Matched by index with the state's materials, so there must be at least as many of these as the
   * state has places.
   */
  materials!: readonly (Pick<ReturnType<typeof equipmentCell>, 'node' | 'show'> & { readonly add: Node })[];
  bag!: ListNode<EquipmentComposeCellState>;
  /** Says that the bag has nothing. */
  empty!: Node;
  preview!: Node;
  question!: Node;
  filters!: { readonly any: Node; readonly same: Node; readonly quality: Node };
  actions!: { readonly clear: Node; readonly compose: Node; readonly fill: Node };
  qualityList!: Node;
  qualityRows!: ListNode<QualityChoice>;
  /**
   * The items array drawn last, compared by identity: a bag changed in place would not be redrawn.
   * Null until the first render.
   */
  private shown: readonly EquipmentComposeCellState[] | null = null;

  protected override onCreate(): void {
    const { filters, actions, param } = this;
    const filter = (quality: number, sameSlot: boolean) => param.setComposeFilter(quality, sameSlot);
    // The first two keep the current quality and change only whether the slot must be the same.
    const taps: [Node, () => void][] = [
      [filters.any, () => filter(this.compose!.quality, false)],
      [filters.same, () => filter(this.compose!.quality, true)],
      [filters.quality, () => param.toggleQualityList()],
      [actions.clear, () => param.perform('clear')],
      [actions.compose, () => param.perform('quick-compose')],
      [actions.fill, () => param.perform('fill')],
      [this.qualityList, () => param.toggleQualityList()],
    ];
    // The check runs before act, so the compose! of the filters above never meets null.
    for (const [node, act] of taps) this.own(node.on('click', () => this.compose && act()));
    followCalmly(this, param.state, isWaiting, (state) => {
      this.node.active = !!state?.compose;
      if (!state?.compose) return;
      this.render(state.compose);
      // Has to follow render, which writes fillLabel to the same button and would replace the busy
      // text.
      if (isWaiting(state)) setText(actions.fill, text('equipment_busy'));
    });
  }

  override onMaskClick(): boolean {
    this.param.closeCompose();
    return true;
  }

  choose({ id }: QualityChoice): void {
    if (this.compose) this.param.setComposeFilter(id, this.compose.sameSlot);
  }

  private get compose(): EquipmentComposeState | null {
    return this.param.state.value?.compose ?? null;
  }

  private render(state: EquipmentComposeState): void {
    const { filters, actions, preview } = this;
    setText(actions.fill, state.fillLabel);
    setText(filters.quality, state.qualityLabel);
    textOf(filters.quality)!.color = qualityColor(state.quality);
    setChosen(filters.any, !state.sameSlot);
    setChosen(filters.same, state.sameSlot);
    setAvailable(actions.clear, state.canClear);
    setAvailable(actions.compose, state.canCompose);
    setAvailable(actions.fill, state.canFill);
    for (const [at, cell] of state.materials.entries()) {
      this.materials[at]!.show(cell);
      const { add } = this.materials[at]!;
      add.active = cell.item === null;
      add.moveToFront();
    }
    preview.getComponent(Sprite)!.frame = state.previewSlot && slotPicture(state.previewSlot);
    this.question.active = state.previewSlot === null;
    this.qualityList.active = state.qualityOpen;
    // The rows are filled only while the list is open. The added last row has id 0, which stands
    // for no particular quality here and in qualityColor.
    if (state.qualityOpen) {
      showList(this.qualityRows, [...state.qualities, { id: 0, name: text('equipment_all_quality') }]);
    }
    this.empty.active = state.items.length === 0;
    if (state.items === this.shown) return;
    // Counts one row beyond the whole ones: a bag 500 high gives 4 + 1 = 5.
    const visibleRows = Math.floor(this.bag.height / 120) + 1;
    // The last argument is true for the first list only, so shown must be set after this call.
    showList(this.bag, fillRows(state.items, COMPOSE_COLUMNS, visibleRows, EMPTY), this.shown === null);
    this.shown = state.items;
  }
}

/**
 * Quality 0 has no colour of its own and must not reach qualityOf.
 */
export const qualityColor = (quality: number): string =>
  quality === 0 ? colors.textSoft : qualities[qualityOf(quality)];
