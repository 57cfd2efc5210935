/*
 * Shows one page at a time, talents or skills, inside the camp's content node and keeps the tab
 * bar in step with it. A tap goes through select to the view model, whose `selected` value is
 * followed by render; render then tells each TabPage whether it is the chosen one. TabPage is
 * given the functions that open and close its content through the view service.
 */
import { GuideButtons, GuideViews } from '../../core/guide';
import { createApplicationLogger } from '../../core/logger';
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import { TabBar } from '../../ui/kit';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import type { UIKey } from '../../ui/views/viewTypes';
import { type PageParams, TabPage, type TabPageContent } from '../../ui/widgets/tabPage';
import { createSkillDataSource } from '../skills/state/skillDataSource';
import { createTalentDataSource } from '../talents/state/talentDataSource';
import { type CampNavigation, type CampTab, CampViewModel } from './campViewModel';

export interface CampPageParams extends PageParams {
  readonly views: ViewService;
  readonly navigation?: CampNavigation;
}

const PAGES: Readonly<Record<CampTab, { readonly view: UIKey; readonly source: () => object }>> = {
  Talent: { view: ViewKeys.TalentUI, source: createTalentDataSource },
  Skills: { view: ViewKeys.SkillUI, source: createSkillDataSource },
};

const logger = createApplicationLogger('CampView');

/** The frame around talents and skills: their tabs, and the page of the chosen one. */
@BindViewModel(CampViewModel)
export class CampView extends ViewBase<CampViewModel, CampPageParams> {
  contentRoot!: Node;
  tabs!: Node;
  /**
   * Filled once in onCreate and before `selected` is followed, because render reaches the pages
   * only through this map.
   */
  private readonly pages = new Map<CampTab, TabPage>();

  /** The page inside fades in by itself. */
  readonly pageTransitionTarget = null;

  protected override onCreate(): void {
    const { viewModel, param } = this;
    // Only an explicit false starts hidden; a missing value counts as visible.
    this.node.active = param.initiallyVisible !== false;
    for (const tab of ['Talent', 'Skills'] as const) this.pages.set(tab, this.createPage(tab));
    // Without a record from outside, a new one starts at Talent, and the choice is then remembered
    // no longer than this view uses it.
    viewModel.initialize(param.navigation ?? { tab: 'Talent' });
    this.follow(viewModel.selected, () => this.render());
  }

  /** Pages for the back and for pets are still to come. */
  select(tab: CampTab | 'Back' | 'Pet'): void {
    // These two only bring up a message: the selection stays, and no guide action is reported. For
    // the real tabs the guide hears of a tap only if the view model accepted it.
    if (tab === 'Back' || tab === 'Pet') this.viewModel.unavailable();
    else if (this.viewModel.select(tab)) this.guideAction(tab);
  }

  setPageVisible(visible: boolean): void {
    this.node.active = visible;
    this.render();
  }

  /**
   * The action named here has to equal the tab name that select reports to the guide.
   */
  override resolveGuideTarget(view: string, button: string): GuideTarget | null {
    if (view !== GuideViews.Talent || button !== GuideButtons.SkillsTab) return null;
    return { node: this.tabs.child('Skills')!, action: 'Skills' };
  }

  private render(): void {
    const selected = this.viewModel.selected.value;
    this.tabs.getComponent(TabBar)!.selected = selected;
    // While the camp is hidden, or no tab is open, each page is told that it is not selected.
    for (const [tab, page] of this.pages) page.setSelected(this.node.active && tab === selected);
  }

  private createPage(tab: CampTab): TabPage {
    const { views } = this.param;
    const { view, source } = PAGES[tab];
    // Its own, so that a camp that goes never closes the page of the next one.
    const key = view.twin();
    // The content is opened hidden, since whether it shows is decided by setSelected. The data
    // source is asked for inside the opener, so not before the page is really opened.
    const page = new TabPage<TabPageContent>(
      this.node,
      () =>
        views.openUIInParent<ViewBase & TabPageContent>(key, this.contentRoot, {
          source: source(),
          views,
          initiallyVisible: false,
        }),
      () => views.closeUI(key),
      (error) => {
        logger.error('Open page failed', error);
        this.viewModel.windowFailed();
      },
    );
    this.own(() => page.dispose());
    return page;
  }
}
