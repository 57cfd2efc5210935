import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import { text } from '../../core/text/text';
import type { Node } from '../../engine';
import { Button, ScrollView } from '../../engine/ui';
import { setText } from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import type { PageLayout } from '../../ui/widgets/pageLayout';
import type { EquipmentDisplayItem } from '../state/equipmentContracts';
import type { EquipmentDetailCard } from './detailCard';
import { CARD_WIDTH, equipmentCard, TOOLS_HEIGHT } from './equipmentCard';
import type { EquipmentWindowParameters } from './equipmentWindows';
import { type EquipmentPanelState, isWaiting } from './pageState';

/** One card alone stands larger than two beside each other. */
const ALONE = 1.12;
const GAP = 16;
const MARGINS = 100;

/** Of a piece itself the cards show no more: they stay when only its price changes. */
const lookOf = ({ id, baseId, quality, icon, slot, locked }: EquipmentDisplayItem) => [
  id,
  baseId,
  quality,
  icon,
  slot,
  locked,
];

/** What a piece is, beside the one it would replace; or the outcome of an operation. */
@BindViewModel(PresentedViewModel)
export class EquipmentDetailView extends ViewBase<PresentedViewModel, EquipmentWindowParameters> {
  layout!: PageLayout;
  /** Hold a card each. */
  panelHolder!: Node;
  wornHolder!: Node;
  tools!: Node;
  /** For results, which are no piece. */
  plain!: Node;
  plainTitle!: Node;
  plainLines!: Node;
  private shown = '';
  private item = '';
  /** That of the piece first. Destroyed ones stay with their parent until the end of the frame. */
  private cards: readonly Node[] = [];

  override get MaskOpacity(): number {
    return 0.7;
  }

  /** For what the piece brings. */
  override get guideDelay(): number {
    return 1.2;
  }

  protected override onCreate(): void {
    this.layout.onFit = () => this.render(true);
    for (const tool of this.tools.children) {
      this.own(
        tool.on('click', () =>
          tool.name === 'Strengthen' ? this.param.showStrength(this.item) : this.unavailable(),
        ),
      );
    }
    followCalmly(this, this.param.state, isWaiting, (state) => {
      this.node.active = !!state?.panel;
      if (state?.panel) this.render();
    });
  }

  override onMaskClick(): boolean {
    this.param.closePanel();
    return true;
  }

  override resolveGuideTarget(view: string, name: string): GuideTarget | null {
    const panel = this.panel;
    const at = panel?.actions.findIndex(({ id, enabled }) => id === 'wear' && enabled) ?? -1;
    const node = this.cards[0]?.child(`EquipmentAction${at}`);
    if (view !== GuideViews.EquipmentDetail || name !== GuideButtons.Wear || !node) return null;
    const { itemId } = panel!;
    const isCurrent = () => this.panel?.itemId === itemId;
    return { node, request: 'equip_wear_or_take_off', requestId: itemId, isCurrent };
  }

  /** Reforging, refining and inlaying are still to come. */
  private unavailable(): void {
    this.viewModel.showToast(text('stage_unavailable'));
  }

  private get panel(): EquipmentPanelState | null {
    return this.param.state.value?.panel ?? null;
  }

  /** A button under a finger stays until that is lifted: it would never click. */
  private get isTouched(): boolean {
    return this.cards.some((card) => card.getComponentsInChildren(Button).some(({ pressed }) => pressed));
  }

  /** Everything is built anew, and only when something in it changed. */
  private render(refit = false): void {
    const { panel } = this;
    if (!panel) return;
    const signature = JSON.stringify(panel, (key, value) => (key === 'item' ? lookOf(value) : value));
    if (signature === this.shown && !refit) return;
    if (panel.itemId === this.item && this.isTouched && !refit) {
      this.scheduleOnce(() => this.render(), 0);
      return;
    }
    this.shown = signature;
    if (panel.itemId) this.param.markItemSeen(panel.itemId);
    this.plain.active = !panel.detail;
    if (panel.detail) this.showCards(panel, panel.detail);
    else {
      for (const holder of [this.panelHolder, this.wornHolder]) holder.active = false;
      setText(this.plainTitle, panel.title);
      setText(this.plainLines, linesOf(panel));
    }
  }

  private showCards(panel: EquipmentPanelState, detail: EquipmentDetailCard): void {
    const offset = detail.item.id === this.item ? this.sections.offset.y : 0;
    this.item = detail.item.id;
    const { comparison, canToggleLock } = panel;
    const scale = comparison ? 1 : ALONE;
    const mostHeight = (this.layout.viewport!.virtualHeight - MARGINS) / scale - TOOLS_HEIGHT;
    const common = { mostHeight, canToggleLock, act: this.param };
    const own = equipmentCard({ ...common, detail, actions: panel.actions, status: linesOf(panel) });
    const worn = comparison && equipmentCard({ ...common, detail: comparison, actions: [], status: '' });
    const highest = Math.max(own.height + TOOLS_HEIGHT, worn?.height ?? 0);
    const side = comparison ? (CARD_WIDTH + GAP) / 2 : 0;
    for (const card of this.cards) card.destroy();
    this.cards = worn ? [own, worn] : [own];
    const put = (holder: Node, card: Node | undefined, x: number) => {
      holder.active = !!card;
      if (card) holder.addChild(card).y = (highest - card.height) / 2;
      holder.set({ x, scale });
    };
    put(this.panelHolder, own, side);
    put(this.wornHolder, worn, -side);
    this.tools.y = highest / 2 - own.height - TOOLS_HEIGHT + this.tools.height / 2;
    this.sections.scrollTo(0, offset);
  }

  /** The effects of the piece that the window is about. */
  private get sections(): ScrollView {
    return this.cards[0]!.child('Sections')!.getComponent(ScrollView)!;
  }
}

const linesOf = ({ lines }: EquipmentPanelState) => lines.map(({ name, value }) => name + value).join('\n');
