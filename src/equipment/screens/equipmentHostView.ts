/*
 * Keeps the equipment entry's tab bar and the inventory page below it in step. A chosen tab goes
 * to the view model, whose observable leads back to render; render marks the tab and tells the
 * TabPage whether its page is wanted. The page is wanted only while this node is active and the
 * Equipment tab is selected, so both a tab change and a change of visibility must end in render.
 */
import { createApplicationLogger } from '../../core/logger';
import { BindModel, BindViewModel, NoModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import type { Node } from '../../engine';
import { TabBar } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import type { PageLayout } from '../../ui/widgets/pageLayout';
import { TabPage, type TabPageContent } from '../../ui/widgets/tabPage';
import { createEquipmentDataSource } from '../state/dataSource';
import type { EquipmentTab } from '../state/equipmentContracts';
import type { EquipmentViewParams } from './equipmentView';

export type EquipmentHostParams = Partial<
  Pick<EquipmentViewParams, 'openResourceShop' | 'views' | 'initiallyVisible'>
>;

type InventoryPage = ViewBase & TabPageContent & { openInventory(): void };

@BindModel(NoModel)
export class EquipmentHostViewModel extends ViewModelBase<NoModel> {
  readonly selected = new Observable<EquipmentTab>('Equipment');

  /** Forge and gems are still to come. */
  select(tab: EquipmentTab): void {
    // Another tab leaves the selection as it was: the current page stays and the player only gets
    // a toast.
    if (tab === 'Equipment') this.selected.value = tab;
    else this.showToast(text('stage_unavailable'));
  }

  windowFailed(): void {
    this.showToast(text('common_load_fail'));
  }
}

const logger = createApplicationLogger('EquipmentHostView');

/** The equipment entry of the main screen: its tabs, and the page of the chosen one. */
@BindViewModel(EquipmentHostViewModel)
export class EquipmentHostView
  extends ViewBase<EquipmentHostViewModel, EquipmentHostParams>
  implements TabPageContent
{
  /** The page inside fades in by itself. */
  readonly pageTransitionTarget = null;
  layout!: PageLayout;
  contentRoot!: Node;
  tabs!: Node;
  private inventory!: TabPage<InventoryPage>;

  protected override onCreate(): void {
    // Only an explicit false hides the page; a missing value shows it.
    this.node.active = this.param.initiallyVisible !== false;
    // Has to exist before the selection is followed, because render uses it.
    this.inventory = this.createInventory(this.param.views ?? Context.getService(ViewService)!);
    this.own(() => this.inventory.dispose());
    this.layout.onFit = ({ contentScale }) => this.tabs.setScale(contentScale);
    this.follow(this.viewModel.selected, () => this.render());
  }

  setPageVisible(visible: boolean): void {
    // Set before render, which reads it to decide whether the inventory is wanted.
    this.node.active = visible;
    this.render();
    if (visible) this.layout.fit();
  }

  select(tab: EquipmentTab): void {
    this.viewModel.select(tab);
  }

  openInventory(): void {
    this.select('Equipment');
    // Without a page, as when it has not been opened yet, only the tab is selected and this call
    // does nothing.
    this.inventory.page?.openInventory();
  }

  private render(): void {
    const selected = this.viewModel.selected.value;
    this.tabs.getComponent(TabBar)!.selected = selected;
    this.inventory.setSelected(this.node.active && selected === 'Equipment');
  }

  /** Each opening begins with a page and a source of its own. */
  private createInventory(views: ViewService): TabPage<InventoryPage> {
    // One key for opening and closing, so that closing reaches the page that was opened here.
    const key = ViewKeys.EquipmentInventoryUI.twin();
    const open = () => {
      const { openResourceShop } = this.param;
      // Created inside open, not beside the key, so that a reopened page does not get the source
      // of the one before.
      const source = createEquipmentDataSource();
      const param: EquipmentViewParams = { initiallyVisible: false, source, views, openResourceShop };
      return views.openUIInParent<InventoryPage>(key, this.contentRoot, param);
    };
    return new TabPage(
      this.node,
      open,
      () => views.closeUI(key),
      (error) => {
        logger.error('Open page failed', error);
        this.viewModel.windowFailed();
      },
    );
  }
}
