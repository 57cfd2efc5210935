/*
 * Joins the header, the navigation and the page area to `MainUIViewModel` and `MainPageHost`. A
 * tap asks the view model for a tab; what it accepts comes back through `selectedTab`, and only
 * then does the host open the page and the navigation change. Data flows from game events through
 * `refreshAll` into `state` and on to `render`. The host in turn calls back to open windows or the
 * shop, to hide both bars and to report a page that failed.
 */
import { stageHomeLayout } from '../battle/view/screenLayout';
import { ResourceId } from '../core/config/constants';
import { EventTrigger, GameEvent } from '../core/events';
import { GuideButtons, GuideViews } from '../core/guide';
import { createApplicationLogger } from '../core/logger';
import { BindViewModel } from '../core/models';
import { Context } from '../core/serviceContainer';
import { NoticePort } from '../core/servicePorts';
import { game, isValid, type Node } from '../engine';
import { drawLettersAhead, Label } from '../engine/ui';
import { MAIN_TABS, type MainFeature, type MainTab } from '../shell/mainTabs';
import { colors, setProgress, setText } from '../ui/kit';
import type { GuideTarget } from '../ui/views/guideTarget';
import { ViewBase } from '../ui/views/viewBase';
import { ViewKeys } from '../ui/views/viewKeys';
import { ViewService } from '../ui/views/viewService';
import { keepIcons } from '../ui/widgets/commonIcon';
import { MenuWidgetLayout } from '../ui/widgets/menuWidgetLayout';
import { QBWidget } from '../ui/widgets/qbWidget';
import LETTERS from './letters.json';
import { MainPageHost } from './mainPageHost';
import { type MainHeaderState, MainUIViewModel } from './mainUIViewModel';
import { keepScreensReady } from './screensAhead';

export interface MainUIParams {
  readonly views?: ViewService;
  /** Where to begin: with the bag. */
  readonly entry?: 'equipment';
}

const logger = createApplicationLogger('MainUIView');

/**
 * Together with `ACTIVITIES` this has to cover each feature except the advertisement reward, or
 * the lookup in `openWindow` does not compile.
 */
const WINDOWS = {
  settings: ViewKeys.SettingView,
  mail: ViewKeys.MailListView,
  announcement: ViewKeys.AnnouncementView,
} as const;

/**
 * Kept apart because `openWindow` hands these views a `close` function, which those in `WINDOWS`
 * do not get.
 */
const ACTIVITIES = {
  'seven-day': ViewKeys.SevenDaySign,
  'battle-pass': ViewKeys.BattlePass,
} as const;

/** The entries of the navigation at which the guide may point, by page and name of the button. */
const GUIDED: readonly (readonly [view: string, button: string, tab: MainTab])[] = [
  [GuideViews.Home, GuideButtons.Inventory, 'Equipment'],
  [GuideViews.Home, GuideButtons.Camp, 'Camp'],
  [GuideViews.Inventory, GuideButtons.Stage, 'Stage'],
];

/** The hub of the game: who the player is above, the five pages below, and the chosen page between them. */
@BindViewModel(MainUIViewModel)
export class MainUIView extends ViewBase<MainUIViewModel, MainUIParams> {
  /**
   * The node fields are filled by the prefab when it adds this component; `onCreate` relies on
   * them.
   */
  safeArea!: Node;
  header!: Node;
  navigation!: Node;
  contentRoot!: Node;
  background!: Node;
  nickName!: Node;
  lv!: Node;
  power!: Node;
  staminaRecoveryLabel!: Node;
  /** How far the icon of the chosen entry stands above the others. */
  navigationSelectionOffsetY = 32;

  private views!: ViewService;
  private host!: MainPageHost;
  private fitting = false;
  private readonly layout = new MenuWidgetLayout();
  private readonly iconHeights = new Map<MainTab, number>();

  protected override onCreate(): void {
    const { viewModel, param, node } = this;
    this.views = param.views ?? Context.getService(ViewService)!;
    viewModel.initialize();
    // Before `selectedTab` is followed below, so that the host starts with the bag and does not
    // load the stage page first.
    if (param.entry === 'equipment') viewModel.selectTab('Equipment');
    this.follow(viewModel.state, (state) => this.render(state));
    for (const tab of MAIN_TABS) this.own(this.entry(tab).on('click', () => this.clickEntry(tab)));
    this.own(this.header.child('AddCurrency')!.on('click', () => this.openResourceShop(ResourceId.Gold)));
    // Keeps the countdown going while no news comes.
    this.schedule(() => viewModel.refreshStaminaRecovery(), 1);
    // `this.host` is read only when the event comes, so this may be set up before the host exists.
    this.own(game.events.on('show', () => this.host.refreshVisiblePage()));
    const { EquipmentInfoUpdate, PlayerInfoUpdate, PlayerLvUpdate, ResourceInfoUpdate } = GameEvent;
    const news = [PlayerInfoUpdate, PlayerLvUpdate, ResourceInfoUpdate, EquipmentInfoUpdate];
    this.own(EventTrigger.subscribe(news, () => viewModel.refreshAll()));
    for (const followed of [node.parent, this.safeArea])
      if (followed) this.own(followed.on('size-changed', () => this.fitViewport()));
    // Must stand before `selectedTab` is followed, since that follower calls the host.
    this.host = this.createHost();
    this.own(() => this.host.dispose());
    // Also when the same one is chosen again: a page that failed to load is then tried once more.
    this.follow(viewModel.selectedTab, (tab) => {
      this.host.select(tab);
      this.updateNavigation();
    });
    // The listeners above report only later changes of size, so the first fit is made by hand.
    this.fitViewport();
    // Wanted from the first victory on; before, they would only delay this screen.
    void keepIcons('icon/equipment');
    void keepIcons('icon/item');
    this.own(drawLettersAhead(LETTERS));
    // The function answers false while a page has the whole screen, because `chrome` switches the
    // header off then.
    keepScreensReady(this, this.views, () => this.header.active);
  }

  protected override onShow(): void {
    if (this.param.entry !== 'equipment') return;
    // Reaches only a page that is already loaded; while it is still loading this does nothing, and
    // the tab is merely selected.
    this.host.openInventory();
    this.viewModel.selectTab('Equipment');
  }

  openFeature(feature: MainFeature): void {
    if (!this.views.isFree) return;
    if (feature === 'ad-reward') void this.viewModel.claimAdvertisementReward();
    else void this.openWindow(feature);
  }

  openResourceShop(resource: ResourceId): void {
    // Selecting comes first: the host throws the wish away if its shop is loaded but not the
    // selected page. When the tab is refused, no wish is left behind to surface at a later visit.
    if (isValid(this.node) && this.viewModel.selectTab('Shop')) this.host.focusResource(resource);
  }

  updateNavigation(): void {
    const selected = this.viewModel.selectedTab.value;
    for (const tab of MAIN_TABS) {
      const icon = this.entry(tab).child('Icon')!;
      // The height at rest is measured once and kept. Taken from the icon each time, it would
      // include the offset, and an entry updated twice while chosen would stand 64 higher instead
      // of 32.
      const base = this.iconHeights.get(tab) ?? icon.y;
      this.iconHeights.set(tab, base);
      const chosen = tab === selected;
      icon.set({ y: base + (chosen ? this.navigationSelectionOffsetY : 0), scale: chosen ? 1.3 : 1 });
      this.entry(tab).child('Title')!.getComponent(Label)!.color = chosen
        ? colors.textTitle
        : colors.textSoft;
    }
    const { x } = this.entry(selected);
    for (const name of ['SelectionGlow', 'SelectedFrame']) this.navigation.child(name)!.x = x;
  }

  /**
   * The action is the tab's own name, the same value that `clickEntry` reports once the tap is
   * accepted. Pairs not in `GUIDED` give null.
   */
  override resolveGuideTarget(view: string, button: string): GuideTarget | null {
    const found = GUIDED.find((row) => row[0] === view && row[1] === button);
    return found ? { node: this.entry(found[2]), action: found[2] } : null;
  }

  private entry(tab: MainTab): Node {
    return this.navigation.child(tab)!;
  }

  private createHost(): MainPageHost {
    return new MainPageHost(this.node, this.contentRoot, this.views, {
      openFeature: (feature) => this.openFeature(feature),
      openResourceShop: (resource) => this.openResourceShop(resource),
      chrome: (visible) => {
        // The host may still call when this view's nodes are gone, so they are checked before they
        // are touched.
        if (!isValid(this.node)) return;
        this.header.active = visible;
        this.navigation.active = visible;
      },
      // The failure is logged in any case, but the view model hears of it only while the view is
      // there.
      failed: (tab, error) => {
        logger.error(`Page load failed: ${tab}`, error);
        if (isValid(this.node)) this.viewModel.pageFailed(tab);
      },
    });
  }

  private clickEntry(tab: MainTab): void {
    // A refused tab does not count as a step of the guide.
    if (this.viewModel.selectTab(tab)) this.guideAction(tab);
  }

  private async openWindow(feature: Exclude<MainFeature, 'ad-reward'>): Promise<void> {
    const { views } = this;
    try {
      if (feature === 'seven-day' || feature === 'battle-pass') {
        const key = ACTIVITIES[feature];
        await views.openUI(key, { close: () => views.closeUI(key) });
      } else {
        // Without the service there is no notice, and the window opens with it undefined.
        const notice = Context.getService(NoticePort)?.getStartupAnnouncement();
        await views.openUI(WINDOWS[feature], feature === 'announcement' ? { notice } : {});
      }
    } catch (error) {
      logger.error(`Open feature failed: ${feature}`, error);
      // Opening takes time, and the view may have gone before it fails.
      if (isValid(this.node)) this.viewModel.unavailable();
    }
  }

  private render(state: MainHeaderState): void {
    const { header } = this;
    setText(this.nickName, state.nickName);
    setText(this.lv, state.level);
    setText(this.power, state.power);
    setText(header.child('Coins')!, state.coins);
    setText(header.child('Gems')!, state.gems);
    setText(header.child('Stamina')!, state.stamina);
    const experience = header.child('ExperienceFill')!;
    // Null hides the bar altogether, while 0 shows it empty.
    experience.active = state.experienceProgress !== null;
    setProgress(experience, state.experienceProgress ?? 0);
    this.staminaRecoveryLabel.active = state.staminaRecovery !== '';
    setText(this.staminaRecoveryLabel, state.staminaRecovery);
    this.entry('Equipment').child('NewBadge')!.active = state.hasNewEquipment;
  }

  /** Sizes that change while it works bring it here again. */
  private fitViewport(): void {
    const { node, safeArea, layout } = this;
    const { parent } = node;
    if (this.fitting || !parent) return;
    this.fitting = true;
    // Works from the outside in: the root is scaled and aligned to its parent, then the safe area
    // within it, and only from the size this gives are the bars scaled. Each step needs the one
    // before, so the order must stay. Where no layout comes back, the steps that depend on it are
    // left out.
    const fit = stageHomeLayout(parent.width, parent.height);
    if (fit) {
      node.setScale(fit.scale);
      layout.align(node);
      safeArea.getComponent(QBWidget)?.applySafeAreaAlignment();
      layout.align(safeArea);
      const inner = stageHomeLayout(safeArea.width, safeArea.height);
      if (inner) {
        layout.align(this.contentRoot);
        for (const bar of [this.header, this.navigation]) {
          bar.setScale(inner.contentScale);
          layout.align(bar);
        }
        layout.align(this.background);
      }
    }
    this.fitting = false;
  }
}
