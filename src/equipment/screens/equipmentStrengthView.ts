/*
 * Shows the strengthening of one piece and plays the outcome of an attempt. The view follows the
 * window state: without a `strength` part it hides itself, otherwise `render` writes everything
 * anew from that part. It changes no player data, and closing goes through the window parameters.
 * Between states it remembers which piece it showed and the number of the last outcome played, so
 * that repeated states do not repeat the animation.
 */
import { BindViewModel } from '../../core/models';
import { type Node, type Tween, tween } from '../../engine';
import { ItemCell } from '../../shell/items/itemCell';
import {
  type ListNode,
  qualities,
  qualityOf,
  setAvailable,
  setKind,
  setText,
  showList,
  textOf,
} from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import type { TransientBanner } from '../../ui/widgets/transientBanner';
import type { ResourceCost, ResourceView } from '../state/equipmentContracts';
import { cellOf } from './bag';
import { type equipmentCell, UNMARKED } from './equipmentCell';
import type { EquipmentWindowParameters } from './equipmentWindows';
import { itemTitle } from './names';
import { isWaiting } from './pageState';
import type { EquipmentStrengthWindowState } from './strengthState';

/**
 * `maxed` belongs to the whole window state. It is copied onto every attribute because a list row
 * sees nothing but its own entry.
 */
export type StrengthAttribute = EquipmentStrengthWindowState['attributes'][number] & {
  readonly maxed: boolean;
};

const AFFORDABLE = '#6bfe58';
const TOO_DEAR = '#ff5858';
/** Seconds for which a result stays. */
const HOLD = 1.5;
/**
 * The piece swells to 1.12 on success and shrinks to 0.92 on failure; `there` and `back` are the
 * durations of the two halves.
 */
const PULSE = { success: 1.12, failure: 0.92, there: 0.14, back: 0.2 } as const;

/** One piece on the anvil: what the next level brings, what it takes, and how likely it is. */
@BindViewModel(PresentedViewModel)
export class EquipmentStrengthView extends ViewBase<PresentedViewModel, EquipmentWindowParameters> {
  title!: Node;
  icon!: ReturnType<typeof equipmentCell>;
  level!: Node;
  attributes!: ListNode<StrengthAttribute>;
  noAttributes!: Node;
  probability!: Node;
  probabilityRow!: Node;
  /** In its place when there is no further level. */
  highest!: Node;
  failureHint!: Node;
  remaining!: Node;
  strengthenButton!: Node;
  costIcon!: Node;
  costLabel!: Node;
  boostButton!: Node;
  increase!: Node;
  adIcon!: Node;
  diamondIcon!: Node;
  diamondCost!: Node;
  material!: Node;
  materialIcon!: Node;
  banner!: TransientBanner;
  success!: Node;
  failure!: Node;
  message!: Node;
  /**
   * The piece shown last, or null while the window has none. Thanks to the null, the same piece
   * counts as another one when it is opened again.
   */
  private itemId: string | null = null;
  /** Of the last result that was played. */
  private played = 0;
  private pulse: Tween<Node> | null = null;

  protected override onCreate(): void {
    followCalmly(this, this.param.state, isWaiting, (state) => {
      const strength = state?.strength;
      this.node.active = !!strength;
      if (strength) this.render(strength);
      else this.itemId = null;
    });
  }

  override onMaskClick(): boolean {
    this.param.closeStrength();
    return true;
  }

  override onDisable(): void {
    super.onDisable?.();
    // A pulse cut off halfway would leave the piece at a wrong size, so it is stopped and the
    // scale put back to 1.
    this.endPulse();
  }

  private render(state: EquipmentStrengthWindowState): void {
    const { item, feedback } = state;
    setText(this.title, itemTitle(item));
    textOf(this.title)!.color = qualities[qualityOf(item.quality)];
    setText(this.level, state.level);
    this.icon.show(cellOf(item), item.slot, UNMARKED);
    // Has to be worked out before `itemId` is overwritten below. For another piece the list starts
    // from its top, while a new state of the same piece leaves it where it is.
    const isOther = item.id !== this.itemId;
    showList(
      this.attributes,
      state.attributes.map((attribute) => ({ ...attribute, maxed: state.maxed })),
      isOther,
    );
    this.noAttributes.active = state.attributes.length === 0;
    this.showChance(state);
    this.showBoost(state);
    this.showCost(state);
    if (isOther) {
      // What came of an earlier piece is not played for this one.
      this.itemId = item.id;
      // If outcome 4 is still in the state when another piece opens, 4 counts as played and the
      // next to be shown is 5. Without an outcome it is 0, so real numbers have to differ from 0.
      this.played = feedback?.sequence ?? 0;
      this.endPulse();
      this.banner.hide();
    }
    // The same outcome stays in the state while other things change, so its number, not its
    // presence, decides whether it is played.
    if (feedback && feedback.sequence !== this.played) {
      this.played = feedback.sequence;
      this.play(feedback.success, feedback.message);
    }
  }

  private showChance({ maxed, probability, failureHint, remaining }: EquipmentStrengthWindowState): void {
    this.probabilityRow.active = !maxed;
    this.highest.active = maxed;
    this.remaining.active = !maxed;
    setText(this.probability, probability);
    setText(this.failureHint, failureHint);
    setText(this.remaining, remaining);
  }

  private showBoost({ maxed, boostMode, increase, canBoost, ...state }: EquipmentStrengthWindowState): void {
    const paid = boostMode === 'diamond';
    this.boostButton.active = !maxed;
    this.adIcon.active = !paid;
    this.diamondIcon.active = paid;
    this.diamondCost.active = paid;
    setKind(this.boostButton, paid ? 'secondary' : 'free');
    setText(this.increase, `+${increase}`);
    setText(this.diamondCost, state.diamondCost);
    setAvailable(this.boostButton, canBoost);
    // The price is coloured after the button's kind and availability are set, and its colour is
    // left alone while the boost cannot be used.
    if (canBoost) textOf(this.diamondCost)!.color = state.diamondAffordable ? AFFORDABLE : TOO_DEAR;
  }

  private showCost({ maxed, costs, material, canStrengthen, waiting }: EquipmentStrengthWindowState): void {
    this.strengthenButton.active = !maxed;
    // One cost of 500 reads `500`, because the icon beside it tells what it is. With several, the
    // names are needed: `A 500、B 3`.
    const amounts = costs.map(({ name, amount }) => (costs.length > 1 ? `${name} ${amount}` : amount));
    // `waiting` is a text. When it is not empty it takes the place of the price, the icon goes and
    // the colour stays as it was.
    setText(this.costLabel, waiting || amounts.join('、'));
    this.costIcon.active = !waiting;
    setAvailable(this.strengthenButton, canStrengthen);
    // An empty list of costs counts as affordable, and its missing first entry empties the icon
    // below.
    const affordable = costs.every((cost) => cost.affordable);
    if (!waiting) textOf(this.costLabel)!.color = affordable ? AFFORDABLE : TOO_DEAR;
    showResource(this.costIcon, costs[0]);
    setText(this.material, material?.balance ?? '--');
    showResource(this.materialIcon, material);
  }

  private play(success: boolean, message: string): void {
    // Stops a pulse still running from the outcome before, so that two tweens do not pull at the
    // same scale and the new one starts from 1.
    this.endPulse();
    const factor = success ? PULSE.success : PULSE.failure;
    this.pulse = tween(this.icon.node)
      .to(PULSE.there, { scaleX: factor, scaleY: factor })
      .to(PULSE.back, { scaleX: 1, scaleY: 1 })
      .start();
    this.success.active = success;
    this.failure.active = !success;
    setText(this.message, message);
    this.banner.play(HOLD);
  }

  private endPulse(): void {
    this.pulse?.stop();
    this.pulse = null;
    this.icon.node.setScale(1);
  }
}

/**
 * Draws a resource as a bare icon, without background, level or count, since the amount has a
 * label of its own. With null or undefined the cell is rendered with null. The rendering is not
 * awaited.
 */
function showResource(cell: Node, resource: ResourceView | ResourceCost | null | undefined): void {
  const look = { showBackground: false, showLevel: false, countText: '' };
  const data = resource && { baseId: resource.id, name: resource.name, quality: 1, icon: resource.icon };
  void cell.getComponent(ItemCell)!.render(data ? { ...data, kind: 'resource' } : null, look);
}
