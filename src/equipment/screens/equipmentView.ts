import type { SpineAppearance } from '../../battle/view/spineAppearance';
import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import { EQUIPMENT_SLOTS, type EquipmentSlot } from '../../player/equipmentContracts';
import { type ListNode, listOf, type Row, setAvailable, setText, showList } from '../../ui/kit';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { ViewBase } from '../../ui/views/viewBase';
import type { ViewService } from '../../ui/views/viewService';
import type { PageLayout } from '../../ui/widgets/pageLayout';
import type { TabPageContent } from '../../ui/widgets/tabPage';
import { EMPTY_CELL, fillRows } from './equipmentCell';
import { equipmentLayout } from './equipmentLayout';
import { type EquipmentPageParams, EquipmentViewModel } from './equipmentViewModel';
import { EquipmentWindowPresenter } from './equipmentWindows';
import type { EquipmentCellState, EquipmentPageState } from './pageState';

export interface EquipmentViewParams extends EquipmentPageParams {
  readonly initiallyVisible?: boolean;
  readonly views: ViewService;
}

const COLUMNS = 6;
/** Height of a row in a bag of the design's width. */
const ROW = { height: 110, width: 636 } as const;

/** The slots beside the hero, left and right, from above. */
const COLUMN: readonly (readonly EquipmentSlot[])[] = [
  ['weapon', 'shield'],
  ['clothes', 'necklace'],
  ['shoes', 'ring'],
];
/** What hero and helmet take on a screen of the design's size. */
const STAGE_HEIGHT = 455;

/** Hero, worn pieces and bag. */
@BindViewModel(EquipmentViewModel)
export class EquipmentView
  extends ViewBase<EquipmentViewModel, EquipmentViewParams>
  implements TabPageContent
{
  layout!: PageLayout;
  /** The hero in what it wears. */
  appearance!: SpineAppearance;
  backdrop!: Node;
  /** What stands on the ground: the hero with the helmet's slot. */
  stage!: Node;
  /** Attributes, tools and bag, from the ground to the lower edge. */
  lower!: Node;
  slots!: readonly Row<EquipmentCellState>[];
  attributes!: Node;
  toolbar!: Node;
  bag!: ListNode<EquipmentCellState>;
  hint!: Node;
  private windows!: EquipmentWindowPresenter;
  private shown: readonly EquipmentCellState[] | null = null;
  private fromTop = true;

  protected override onCreate(): void {
    const { viewModel, param, toolbar } = this;
    this.windows = new EquipmentWindowPresenter(param.views, viewModel);
    this.own(() => this.windows.dispose());
    this.node.active = param.initiallyVisible !== false;
    if (!this.node.active) viewModel.hidePage();
    for (const [at, slot] of EQUIPMENT_SLOTS.entries()) {
      this.own(this.slots[at]!.node.on('click', () => viewModel.showSlot(slot)));
    }
    const buttons: [Node, () => void][] = [
      [this.attributes.child('Details')!, () => viewModel.showAttributes()],
      [toolbar.child('Expand')!, () => viewModel.requestExpansion()],
      [toolbar.child('Synthesize')!, () => viewModel.showCompose()],
      [toolbar.child('Refresh')!, () => viewModel.reload()],
    ];
    for (const [button, act] of buttons) this.own(button.on('click', act));
    this.own(this.bag.on('size-changed', () => this.showBag()));
    this.layout.onFit = () => this.fit();
    viewModel.initialize(param);
    this.follow(viewModel.state, (state) => {
      // Closes the windows of a page that is hidden.
      this.windows.sync(state);
      if (this.node.active) this.render();
    });
    this.fit();
  }

  setPageVisible(visible: boolean): void {
    if (visible === this.node.active) return;
    this.node.active = visible;
    if (!visible) {
      this.viewModel.hidePage();
      return;
    }
    this.fromTop = true;
    this.viewModel.showPage();
    this.layout.fit();
  }

  openInventory(): void {
    this.viewModel.openInventory();
  }

  showItem(id: string): void {
    this.viewModel.showItem(id);
    this.guideAction(`item:${id}`);
  }

  override resolveGuideTarget(view: string, button: string): GuideTarget | null {
    const id = this.viewModel.state.value.items[0]?.item?.id;
    if (view !== GuideViews.Inventory || button !== GuideButtons.FirstEquipment || !id) return null;
    listOf(this.bag).scrollToTop();
    const node = listOf(this.bag).getItemNodeByIndex(0, 'top');
    const isCurrent = () => this.viewModel.state.value.items[0]?.item?.id === id;
    return node && { node, action: `item:${id}`, isCurrent };
  }

  /** Of the newest state: telling the windows may have brought another one. */
  private render(): void {
    const state: EquipmentPageState = this.viewModel.state.value;
    void this.appearance.apply(state.appearance);
    for (const [at, cell] of state.slots.entries()) this.slots[at]!.show(cell);
    for (const [at, { name, value }] of state.summary.entries()) {
      const row = this.attributes.child(`Attribute${at}`)!;
      setText(row.child('Name')!, name);
      setText(row.child('Value')!, value);
    }
    setText(this.toolbar.child('Capacity')!, state.capacity);
    setText(this.hint, state.hint);
    this.hint.active = state.hint !== '';
    setAvailable(this.toolbar.child('Expand')!, state.canManage);
    setAvailable(this.toolbar.child('Synthesize')!, state.canManage);
    setAvailable(this.toolbar.child('Refresh')!, state.canRefresh);
    this.showBag();
  }

  private showBag(): void {
    const { bag, fromTop } = this;
    const { items } = this.viewModel.state.value;
    if (bag.height <= 0 || !this.node.active) return;
    const rowHeight = (ROW.height * bag.width) / ROW.width;
    const cells = fillRows(items, COLUMNS, Math.ceil(bag.height / rowHeight - 0.1), EMPTY_CELL);
    if (items === this.shown && cells.length === listOf(bag).getItemCount() && !fromTop) return;
    this.shown = items;
    this.fromTop = false;
    showList(bag, cells, fromTop || items.length === 0);
  }

  private fit(): void {
    const { viewport } = this.layout;
    if (!viewport) return;
    const { controls, ground, stageHeight } = equipmentLayout(viewport);
    const groundY = viewport.virtualHeight / 2 - ground;
    this.backdrop.y = groundY;
    this.stage.set({ y: groundY, scale: stageHeight / STAGE_HEIGHT });
    const size = Math.min(1, stageHeight / (COLUMN.length * 110));
    const pitch = Math.min(134, stageHeight / COLUMN.length);
    for (const [place, pair] of COLUMN.entries()) {
      const y = groundY + stageHeight - pitch * (place + 0.5);
      for (const slot of pair) this.slots[EQUIPMENT_SLOTS.indexOf(slot)]!.node.set({ y, scale: size });
    }
    this.lower.set({
      y: -viewport.virtualHeight / 2,
      scale: controls,
      width: 720 / controls,
      height: (viewport.virtualHeight - ground) / controls,
    });
  }
}
