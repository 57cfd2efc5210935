import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import { text } from '../../core/text/text';
import type { Node } from '../../engine';
import { ScrollView } from '../../engine/ui';
import { setText } from '../../ui/kit';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import type { PageLayout } from '../../ui/widgets/pageLayout';
import type { EquipmentDetailCard } from './detailCard';
import { CARD_WIDTH, type CardOptions, equipmentCard, TOOLS_HEIGHT } from './equipmentCard';
import type { EquipmentWindowParameters } from './equipmentWindows';
import type { EquipmentPanelState } from './pageState';

/** One card alone stands larger than two beside each other. */
const ALONE = 1.12;
const GAP = 16;
const MARGINS = 100;

/** What a piece is, beside the one it would replace; or the outcome of an operation. */
@BindViewModel(PresentedViewModel)
export class EquipmentDetailView extends ViewBase<PresentedViewModel, EquipmentWindowParameters> {
  layout!: PageLayout;
  cards!: Node;
  /** For results, which are no piece. */
  plain!: Node;
  plainTitle!: Node;
  plainLines!: Node;
  private shown = '';
  private item = '';

  override get MaskOpacity(): number {
    return 0.8;
  }

  protected override onCreate(): void {
    this.layout.onFit = () => this.render(true);
    this.follow(this.param.state, (state) => {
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
    const node = this.cards.child('EquipmentPanel')?.child(`EquipmentAction${at}`);
    if (view !== GuideViews.EquipmentDetail || name !== GuideButtons.Wear || !node) return null;
    const { itemId } = panel!;
    const isCurrent = () => this.panel?.itemId === itemId;
    return { node, request: 'equip_wear_or_take_off', requestId: itemId, isCurrent };
  }

  private get panel(): EquipmentPanelState | null {
    return this.param.state.value?.panel ?? null;
  }

  /** Everything is built anew, and only when something in it changed. */
  private render(refit = false): void {
    const { panel } = this;
    if (!panel) return;
    const signature = JSON.stringify(panel);
    if (signature === this.shown && !refit) return;
    this.shown = signature;
    if (panel.itemId) this.param.markItemSeen(panel.itemId);
    this.plain.active = !panel.detail;
    if (panel.detail) this.showCards(panel, panel.detail);
    else {
      setText(this.plainTitle, panel.title);
      setText(this.plainLines, linesOf(panel));
    }
  }

  private showCards(panel: EquipmentPanelState, detail: EquipmentDetailCard): void {
    const offset = detail.item.id === this.item ? this.sections.offset.y : 0;
    this.item = detail.item.id;
    for (const card of [...this.cards.children]) card.destroy();
    const { comparison, canToggleLock } = panel;
    const scale = comparison ? 1 : ALONE;
    const height = (this.layout.viewport!.virtualHeight - MARGINS) / scale;
    const common = { mostHeight: height, canToggleLock, act: this.act };
    const own = equipmentCard({
      ...common,
      detail,
      actions: panel.actions,
      status: linesOf(panel),
      hasTools: true,
    });
    const cards = [own];
    if (comparison) {
      const other = { detail: comparison, actions: [], status: '', hasTools: false };
      const worn = equipmentCard({ ...common, ...other });
      worn.name = 'EquippedComparison';
      cards.unshift(worn);
    }
    const highest = Math.max(own.height + TOOLS_HEIGHT, ...cards.map((card) => card.height));
    for (const [at, card] of cards.entries()) {
      const x = (at - (cards.length - 1) / 2) * (CARD_WIDTH + GAP);
      this.cards.addChild(card).set({ x, y: (highest - card.height) / 2 });
    }
    this.cards.setScale(scale);
    this.sections.scrollTo(0, offset);
  }

  /** The effects of the piece that the window is about. */
  private get sections(): ScrollView {
    return this.cards.child('EquipmentPanel')!.child('Sections')!.getComponent(ScrollView)!;
  }

  private readonly act: CardOptions['act'] = {
    perform: (action) => this.param.perform(action),
    toggleLock: (id) => this.param.toggleLock(id),
    showStrength: (id) => this.param.showStrength(id),
    unavailable: () => this.viewModel.showToast(text('stage_unavailable')),
  };
}

const linesOf = ({ lines }: EquipmentPanelState) => lines.map(({ name, value }) => name + value).join('\n');
