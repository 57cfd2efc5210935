import type { Undo } from '../base/undo';
import type { ResourceId } from '../core/config/constants';
import { type Observable, observe } from '../core/observable';
import type { Node } from '../engine';
import { openDungeonUI } from '../modes/dungeon/dungeonEntry';
import { openFightUI } from '../modes/stage/fightUIEntry';
import type { MainFeature, MainTab } from '../shell/mainTabs';
import { ViewKeys } from '../ui/views/viewKeys';
import type { ViewService } from '../ui/views/viewService';
import type { UIKey } from '../ui/views/viewTypes';
import { TabPage, type TabPageContent } from '../ui/widgets/tabPage';

export interface MainPageCallbacks {
  openFeature(feature: MainFeature): void;
  openResourceShop(resource: ResourceId): void;
  /** Whether header and navigation are to be seen. */
  chrome(visible: boolean): void;
  failed(tab: MainTab, error: unknown): void;
}

/** Pages that sometimes need the whole screen, such as for a battle. */
type BattlePage = TabPageContent & { viewModel: { homeVisible: Observable<boolean> } };
type EquipmentPage = TabPageContent & { openInventory(): void };
type ShopPage = TabPageContent & {
  viewModel: { focusResource(resource: ResourceId): void };
  refreshIfVisible(): void;
};

/** Opens the page of the chosen entry in the main screen and closes the one before. */
export class MainPageHost {
  private selected: MainTab = 'Stage';
  private homeVisible = true;
  private disposed = false;
  /** What the shop is to show first, once it is there. */
  private pendingResource: ResourceId | null = null;
  private stopFollowing: Undo = () => {};
  private readonly equipment: TabPage<EquipmentPage>;
  private readonly shop: TabPage<ShopPage>;
  /** In the order in which they hear of a change. */
  private readonly pages: ReadonlyMap<MainTab, Pick<TabPage, 'setSelected' | 'dispose'>>;

  constructor(
    private readonly owner: Node,
    contentRoot: Node,
    private readonly views: ViewService,
    private readonly callbacks: MainPageCallbacks,
  ) {
    const { openFeature, openResourceShop } = callbacks;
    const hidden = { initiallyVisible: false };
    const open =
      <Page>(params: object) =>
      (key: UIKey) =>
        views.openUIInParent(key, contentRoot, {
          ...hidden,
          views,
          ...params,
        }) as Promise<unknown> as Promise<Page>;
    const follow = (page: BattlePage) => this.follow(page);
    // The camp writes the tab chosen last into it, and opens there again.
    const navigation = { tab: 'Talent' };
    const stage = (key: UIKey) => openFightUI(views, contentRoot, { ...hidden, openFeature }, key);
    this.equipment = this.page('Equipment', ViewKeys.EquipmentUI, open<EquipmentPage>({ openResourceShop }));
    this.shop = this.page('Shop', ViewKeys.ShopUI, open<ShopPage>({}), (page) => this.focusShop(page));
    this.pages = new Map<MainTab, Pick<TabPage, 'setSelected' | 'dispose'>>([
      ['Stage', this.page('Stage', ViewKeys.FightUI, stage, follow)],
      ['Equipment', this.equipment],
      ['Shop', this.shop],
      ['Camp', this.page('Camp', ViewKeys.CampUI, open<TabPageContent>({ navigation }))],
      [
        'Challenge',
        this.page('Challenge', ViewKeys.DungeonUI, (key) => openDungeonUI(views, contentRoot, key), follow),
      ],
    ]);
  }

  /** Also opens a page once more that could not be loaded. */
  select(tab: MainTab): void {
    if (this.disposed) return;
    if (tab !== this.selected) {
      // First, because the page that goes would otherwise hide header and navigation for good.
      this.stopFollowing();
      this.homeVisible = true;
    }
    this.selected = tab;
    if (tab !== 'Shop') this.pendingResource = null;
    this.update();
  }

  openInventory(): void {
    this.equipment.page?.openInventory();
  }

  focusResource(resource: ResourceId): void {
    if (this.disposed) return;
    this.pendingResource = resource;
    const { page } = this.shop;
    if (page) this.focusShop(page);
  }

  /** The player comes back to the game. */
  refreshVisiblePage(): void {
    this.shop.page?.refreshIfVisible();
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.stopFollowing();
    for (const page of this.pages.values()) page.dispose();
  }

  /** With a key of its own, so that nobody else's view of the same kind is ever closed. */
  private page<Page extends TabPageContent>(
    tab: MainTab,
    view: UIKey,
    open: (key: UIKey) => Promise<Page | null>,
    ready?: (page: Page) => void,
  ): TabPage<Page> {
    const key = view.twin();
    const failed = (error: unknown) => this.callbacks.failed(tab, error);
    return new TabPage(
      this.owner,
      () => open(key),
      () => this.views.closeUI(key),
      failed,
      ready,
    );
  }

  private follow({ viewModel }: BattlePage): void {
    this.stopFollowing();
    this.stopFollowing = observe(viewModel.homeVisible, (visible) => {
      this.homeVisible = visible;
      this.update();
    });
  }

  private focusShop({ viewModel }: ShopPage): void {
    if (this.pendingResource !== null && this.selected === 'Shop')
      viewModel.focusResource(this.pendingResource);
    this.pendingResource = null;
  }

  private update(): void {
    if (this.disposed) return;
    this.callbacks.chrome(this.homeVisible);
    for (const [tab, page] of this.pages) page.setSelected(tab === this.selected, this.homeVisible);
  }
}
