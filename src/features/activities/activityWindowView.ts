/*
 * Draws one activity window, sign-in or battle pass, from a single view model state. Two listeners
 * share that state: showHead gets it through follow, while render gets it through followCalmly
 * together with isWaiting. The mode and the nodes are fields that onCreate reads, so they must be
 * set before it runs. Each tab gets a TabPage that opens a list view inside contentRoot and hands
 * claims back to the view model. While the closing flag is set, neither listener draws; dismiss
 * clears it again if the window stays.
 */
import { DateUtil } from '../../core/dateUtil';
import { BindViewModel } from '../../core/models';
import { sentenceOf } from '../../core/sentenceOf';
import { Context } from '../../core/serviceContainer';
import { text } from '../../core/text/text';
import { isValid, type Node } from '../../engine';
import { setAvailable, setProgress, setText, TabBar } from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import { ViewService } from '../../ui/views/viewService';
import { ViewState } from '../../ui/views/viewTypes';
import { TabPage, type TabPageContent } from '../../ui/widgets/tabPage';
import type { ActivityListParams } from './activityListView';
import { ActivityViewModel } from './activityViewModel';
import { type ActivityTab, type ActivityWindowState, isWaiting } from './activityWindowState';
import type { ActivityKind } from './state/activityContracts';
import { createActivityDataSource } from './state/activityDataSource';

/** Of a hint without rewards, above the middle: short messages have that. */
const ALONE_Y = 160;

/** What only the battle pass has. */
export interface PassParts {
  readonly level: Node;
  readonly experience: Node;
  readonly totalAds: Node;
  readonly remaining: Node;
  readonly upgrade: Node;
  readonly tabs: Node;
}

export interface ActivityWindowParams {
  /** In place of closing itself. */
  readonly close?: () => Promise<boolean>;
}

/** The window of the seven-day sign-in and that of the battle pass. */
@BindViewModel(ActivityViewModel)
export class ActivityWindowView extends ViewBase<ActivityViewModel, ActivityWindowParams> {
  /**
   * Picks the data source in onCreate; a value set after that changes nothing.
   */
  mode: ActivityKind = 'seven-day';
  contentRoot!: Node;
  phase!: Node;
  columnHeaders!: Node;
  hint!: Node;
  retry!: Node;
  /**
   * Null where the remaining time has no label of its own; onCreate then does not follow the
   * countdown at all.
   */
  countdown: Node | null = null;
  pass: PassParts | null = null;
  private readonly pages = new Map<ActivityTab, TabPage>();
  /**
   * Set when an exit begins and cleared only by a dismiss that did not succeed.
   */
  private closing = false;
  /**
   * The hint's laid-out height, kept because render moves the node and must be able to put it
   * back.
   */
  private hintY = 0;

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    const { viewModel, mode, pass, countdown } = this;
    this.hintY = this.hint.y;
    const tabs: ActivityTab[] = pass ? ['rewards', 'daily', 'weekly'] : ['rewards'];
    // The pages must exist before the state is followed, since showHead selects among them.
    for (const tab of tabs) this.pages.set(tab, this.createPage(tab));
    // Covers an exit that did not start in dismiss; after dismiss it merely stops the input a
    // second time.
    this.own(this.onStateChange((_, state) => state === ViewState.EXIT_ANIMATION_ING && this.stopInput()));
    viewModel.initialize(mode, createActivityDataSource(mode));
    this.follow(viewModel.state, (state) => state && this.showHead(state));
    followCalmly(this, viewModel.state, isWaiting, (state) => state && this.render(state));
    if (countdown) this.follow(viewModel.countdown, (time) => setText(countdown, time));
    // The tick gets whole seconds: 12,999 from the clock becomes 12.
    this.schedule(() => viewModel.tick(Math.floor(DateUtil.now() / 1000)), 1);
  }

  override onMaskClick(): boolean {
    void this.dismiss();
    return true;
  }

  /**
   * Runs the close from the params, or the view's own when there is none. Input stops before the
   * await, so a second tap in the meantime returns at once. A close that answers false or throws
   * leaves gone false, and the window then takes input again.
   */
  async dismiss(): Promise<void> {
    if (this.closing) return;
    this.stopInput();
    let gone = false;
    try {
      gone = await (this.param.close?.() ?? this.close());
    } catch (error) {
      this.viewModel.showToast(sentenceOf(error));
    }
    // The node may have been destroyed during the await whatever the answer was, and then there is
    // no window left to resume.
    if (gone || !isValid(this.node)) return;
    this.closing = false;
    this.viewModel.resume();
  }

  private stopInput(): void {
    this.closing = true;
    this.viewModel.closing();
  }

  /** What the player has reached, and where to look: nothing under way changes that. */
  private showHead(state: ActivityWindowState): void {
    if (this.closing) return;
    const { tab: selected, cards, phase, remaining } = state;
    const { pass } = this;
    this.columnHeaders.active = selected === 'rewards' && cards.length > 0;
    for (const [tab, page] of this.pages) page.setSelected(tab === selected);
    // Nothing is left to be counted before the server has told the phase.
    this.phase.active = phase !== '';
    // The pass has a separate label for the remaining time. Elsewhere both share this one: 'A' and
    // 'B' read 'A · B', and if either is empty the separator goes too.
    setText(this.phase, pass ? phase : [phase, remaining].filter(Boolean).join(' · '));
    if (!pass) return;
    pass.tabs.getComponent(TabBar)!.selected = selected;
    setText(pass.level, state.level);
    setText(pass.experience, state.experience);
    setProgress(pass.experience, state.fill);
    setText(pass.totalAds, state.totalAds);
    setText(pass.remaining, remaining);
  }

  private render(state: ActivityWindowState): void {
    if (this.closing) return;
    // A hint in the state wins over the processing text, which appears only while isWaiting holds;
    // with neither, the node is switched off.
    const hint = state.hint || (isWaiting(state) ? text('shop_processing') : '');
    setText(this.hint, hint);
    this.hint.active = hint !== '';
    // Beside nothing else it stands where one looks for the rewards.
    this.hint.y = state.cards.length > 0 ? this.hintY : this.contentRoot.y + ALONE_Y;
    this.retry.active = state.retry;
    if (this.pass) setAvailable(this.pass.upgrade, state.upgrade.enabled);
  }

  private createPage(tab: ActivityTab): TabPage {
    const { viewModel } = this;
    const views = Context.getService(ViewService)!;
    // Taken once per page, because opening and closing must name the same key.
    const key = ViewKeys.ActivityList.twin();
    const params: ActivityListParams = {
      state: viewModel.state,
      tab,
      execute: (action, id) => viewModel.execute(action, id),
      initiallyVisible: false,
    };
    const page = new TabPage<TabPageContent>(
      this.node,
      () => views.openUIInParent<ViewBase & TabPageContent>(key, this.contentRoot, params),
      () => views.closeUI(key),
      (error) => viewModel.showToast(sentenceOf(error)),
    );
    this.own(() => page.dispose());
    return page;
  }
}
