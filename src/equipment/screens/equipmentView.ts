import { Generation } from '../../base/generation';
import type { SpineAppearance } from '../../battle/view/spineAppearance';
import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import { Alignment } from '../../engine/ui';
import { type ListNode, listOf, type Row, setAvailable, setText, showList } from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { ViewBase } from '../../ui/views/viewBase';
import type { ViewService } from '../../ui/views/viewService';
import type { PageLayout } from '../../ui/widgets/pageLayout';
import type { PageParams, TabPageContent } from '../../ui/widgets/tabPage';
import { EQUIPMENT_SLOTS, type EquipmentSlot } from '../state/equipmentContracts';
import { EMPTY_CELL, fillRows } from './equipmentCell';
import { equipmentLayout } from './equipmentLayout';
import { type EquipmentPageParams, EquipmentViewModel } from './equipmentViewModel';
import { EquipmentWindowPresenter } from './equipmentWindows';
import { type EquipmentCellState, type EquipmentPageState, isWaiting } from './pageState';

export interface EquipmentViewParams extends EquipmentPageParams, PageParams {
  readonly views: ViewService;
}

const COLUMNS = 6;
/** Height of a row in a bag of the design's width. */
const ROW = { height: 110, width: 636 } as const;

/** Side of the hero, columns from the edge of the screen, rows from above. */
type Place = readonly [side: -1 | 0 | 1, column: number, row: number];

interface Arrangement {
  /** Height of the hero with what hangs above him, in design units. */
  readonly hero: number;
  readonly places: Readonly<Record<EquipmentSlot, Place>>;
}

const TALL: Arrangement = {
  hero: 455,
  places: {
    weapon: [-1, 0, 0],
    clothes: [-1, 0, 1],
    shoes: [-1, 0, 2],
    helmet: [0, 0, -0.07],
    shield: [1, 0, 0],
    necklace: [1, 0, 1],
    ring: [1, 0, 2],
  },
};
/** Nothing hangs above the hero, who stays large. */
const SHORT: Arrangement = { hero: 345, places: { ...TALL.places, helmet: [-1, 1, 0] } };
/** Rows of slots; their distance when they are close together, and the greatest one. */
const ROWS = 3;
const PITCH = { close: 114, wide: 134 } as const;
/** From here on there is room above the hero. */
const TALL_STAGE = 400;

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
  /** Where the hero stands. */
  stage!: Node;
  /** Attributes, tools and bag, from the ground to the lower edge. */
  lower!: Node;
  slots!: readonly Row<EquipmentCellState>[];
  attributes!: Node;
  toolbar!: Node;
  bag!: ListNode<EquipmentCellState>;
  fade!: Node;
  bagGround!: Node;
  hint!: Node;
  private windows!: EquipmentWindowPresenter;
  private shown: readonly EquipmentCellState[] | null = null;
  private fromTop = true;
  private readonly looks = new Generation();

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
    // Closes the windows of a page that is hidden as well.
    this.follow(viewModel.state, (state) => this.windows.sync(state));
    followCalmly(this, viewModel.state, isWaiting, () => this.node.active && this.render());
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
    void this.dress(state);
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

  /** The hero comes in what he wears, never in what he was drawn with. */
  private async dress({ appearance, summary }: EquipmentPageState): Promise<void> {
    const isKnown = summary.length > 0;
    if (!isKnown) return;
    // A look that another one overtakes while it loads is never put on.
    const isNewest = this.looks.next();
    await this.appearance.apply(appearance);
    if (isNewest() && this.isValid) this.stage.opacity = 255;
  }

  private showBag(): void {
    const { bag, fromTop } = this;
    const { items } = this.viewModel.state.value;
    if (bag.height <= 0 || !this.node.active) return;
    const rowHeight = (ROW.height * bag.width) / ROW.width;
    // Where the last row in sight is cut, it ends softly.
    this.fade.active = (bag.height / rowHeight) % 1 > 0.1;
    const cells = fillRows(items, COLUMNS, Math.ceil(bag.height / rowHeight - 0.1), EMPTY_CELL);
    if (items === this.shown && cells.length === listOf(bag).getItemCount() && !fromTop) return;
    this.shown = items;
    this.fromTop = false;
    showList(bag, cells, fromTop || items.length === 0);
  }

  private fit(): void {
    const { viewport } = this.layout;
    if (!viewport) return;
    const { controls, ground, stageHeight, gaps } = equipmentLayout(viewport);
    const groundY = viewport.virtualHeight / 2 - ground;
    this.backdrop.y = groundY;
    const { hero, places } = stageHeight < TALL_STAGE ? SHORT : TALL;
    this.stage.set({ y: groundY, scale: Math.min(1, stageHeight / hero) });
    const pitch = Math.min(PITCH.wide, stageHeight / ROWS);
    const scale = Math.min(1, pitch / PITCH.close);
    for (const [at, slot] of EQUIPMENT_SLOTS.entries()) {
      const [side, column, row] = places[slot];
      const x = side * (280 - column * PITCH.close * scale);
      this.slots[at]!.node.set({ x, y: groundY + stageHeight - pitch * (row + 0.5), scale });
    }
    this.lower.set({
      y: -viewport.virtualHeight / 2,
      scale: controls,
      width: 720 / controls,
      height: (viewport.virtualHeight - ground) / controls,
    });
    // As close as they may be, and what the gaps add to that.
    align(this.attributes, { top: 8 + 7 * gaps });
    align(this.toolbar, { top: 148 + 11 * gaps });
    align(this.bagGround, { top: 226 + 19 * gaps, bottom: 169 + 3 * gaps });
  }
}

const align = (part: Node, edges: { readonly top: number; readonly bottom?: number }) =>
  part.getComponent(Alignment)!.assign(edges).align();
