/*
 * Draws the view model's state onto the nodes of the stage page and sends clicks and swipes back
 * to it as actions. onCreate makes these connections once; from then on each new state runs
 * through render, which leaves the page untouched while it is hidden. Nodes that are not fields
 * are found by name through control. When the viewport changes, fit scales and aligns the page
 * without touching the state.
 */
import { clamp } from '../../base/clamp';
import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import { isValid, type Node, type NodeTouch } from '../../engine';
import type { SpriteFrame } from '../../engine/assets';
import type { Skeleton } from '../../engine/spine';
import { Sprite } from '../../engine/ui';
import type { BagCapacityPresenter } from '../../shell/items/bagCapacityPresenter';
import type { MainFeature } from '../../shell/mainTabs';
import type { RewardPopupPresenter } from '../../shell/windows/rewardPopup';
import { colors, setAvailable, setText, textOf } from '../../ui/kit';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { ViewBase } from '../../ui/views/viewBase';
import type { MenuViewport } from '../../ui/widgets/menuLayout';
import { MenuWidgetLayout } from '../../ui/widgets/menuWidgetLayout';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { QBButton } from '../../ui/widgets/qbButton';
import { RedDot } from '../../ui/widgets/redDot';
import { FightBossPreview } from './fightBossPreview';
import type { FightHomeAction, FightPageParams } from './fightUIModel';
import {
  type FightChestState,
  type FightHomeState,
  FightUIViewModel,
  type FightUIViewState,
} from './fightUIViewModel';
import { StageRanks } from './stageRanks';
import type { ChestTier } from './state/stageChests';
import { chestQuery } from './state/stageDependencies';

/**
 * The view takes over both windows and disposes them when it ends, so the opener must not keep
 * using them after that.
 */
export interface FightUIParams extends FightPageParams {
  readonly rewardUI: RewardPopupPresenter;
  readonly capacityUI: BagCapacityPresenter;
}

/**
 * The order counts: renderHome pairs the entry at index i with home.chests[i].
 */
const CHESTS: readonly (readonly [node: string, tier: ChestTier])[] = [
  ['Reward0', 1],
  ['Reward40', 2],
  ['Reward80', 3],
];

/**
 * Each name must exist in the tree, because onCreate looks all of them up and a missing one
 * throws.
 */
const ACTIONS: readonly (readonly [node: string, action: FightHomeAction, tier?: ChestTier])[] = [
  ['PreviousStage', 'previous-stage'],
  ['NextStage', 'next-stage'],
  ['PreviousDifficulty', 'previous-difficulty'],
  ['NextDifficulty', 'next-difficulty'],
  ...CHESTS.map(([node, tier]) => [node, 'reward', tier] as const),
  ['Sweep', 'sweep'],
  ['Help', 'help'],
];

/**
 * A swipe needs 60 units across and at least 1.3 times as much across as up or down. 70 by 50
 * counts, as 1.3 × 50 = 65; 70 by 60 does not, as that asks for 78.
 */
const SWIPE = { length: 60, steepness: 1.3 } as const;
const LOCKED = '#505050';
const LOCKED_CHEST = '#6e6e6e';

/** One stage of the road: who waits there, what can be won, and the way into the battle. */
@BindViewModel(FightUIViewModel)
export class FightUIView extends ViewBase<FightUIViewModel, FightUIParams> {
  stageViewport!: Node;
  stageContent!: Node;
  functionColumns!: readonly Node[];
  /** What each button beside the stage opens. */
  features!: ReadonlyMap<Node, MainFeature>;
  stageHeading!: Node;
  homeHint!: Node;
  unlockCondition!: Node;
  stageIsland!: Sprite;
  bossPreview!: Skeleton;
  stageStartButton!: Node;
  stageStartTitle!: Node;
  stageStartCost!: Node;
  sweepCost!: Node;
  sweepStageLabel!: Node;
  chestClosedFrame!: SpriteFrame;
  chestClaimedFrame!: SpriteFrame;

  private preview!: FightBossPreview;
  private pageVisible = true;
  /**
   * The sequence of the popup last handed over; 0 means none.
   */
  private shownReward = 0;
  /**
   * Where the current swipe began and with which touch; null when there is none.
   */
  private swipe: { readonly id: number; readonly x: number; readonly y: number } | null = null;
  private readonly layout = new MenuWidgetLayout();
  private ranks!: StageRanks;

  protected override onCreate(): void {
    const { node, param, viewModel } = this;
    // Only an explicit false hides the page; a missing value shows it.
    this.pageVisible = param.initiallyVisible !== false;
    node.active = this.pageVisible;
    const preview = new FightBossPreview(node, this.bossPreview);
    this.preview = preview;
    this.own(() => preview.dispose());
    this.own(() => param.rewardUI.dispose());
    this.own(() => param.capacityUI.dispose());
    param.capacityUI.setVisible(this.pageVisible);
    // Runs before the buttons and followers below are connected, since all of them use the view
    // model.
    viewModel.initialize(param);
    this.own(this.stageStartButton.on('click', () => void this.startBattle()));
    for (const [button, feature] of this.features)
      this.own(button.on('click', () => viewModel.homeAction(feature)));
    for (const [name, action, tier] of ACTIONS)
      this.own(this.control(name).on('click', () => viewModel.homeAction(action, tier)));
    // With capture the page hears a touch before the nodes beneath it, wherever the finger lands.
    this.own(node.on('touch-start', (touch) => this.beginSwipe(touch), { capture: true }));
    this.own(node.on('touch-end', (touch) => this.endSwipe(touch), { capture: true }));
    this.own(node.on('touch-cancel', () => this.cancelSwipe(), { capture: true }));
    this.follow(viewModel.state, (state) => this.render(state));
    this.follow(viewModel.giftLeft, (left) => setAvailable(this.control('AdReward'), left));
    // Has to exist before page.fit() runs, because fit asks the ranks for the shift of the
    // background.
    this.ranks = new StageRanks(this.stageContent);
    const page = node.getComponent(PageLayout)!;
    page.onFit = (viewport) => this.fit(viewport);
    page.fit();
  }

  setPageVisible(visible: boolean): void {
    if (!isValid(this.node) || visible === this.pageVisible) return;
    // Set before the view model is told, so that a render caused by that call already sees the new
    // value.
    this.pageVisible = visible;
    this.node.active = visible;
    this.param.capacityUI.setVisible(visible);
    this.viewModel.setPageVisible(visible);
    if (visible) return;
    this.cancelSwipe();
    // render stops early on a hidden page, so the preview is told here. The true is what render
    // itself passes for a locked or invisible stage.
    this.preview.render(this.viewModel.state.value.home?.bossPreview ?? null, true);
  }

  override onDisable(): void {
    this.cancelSwipe();
  }

  override resolveGuideTarget(view: string, button: string): GuideTarget | null {
    const isStart = view === GuideViews.Home && button === GuideButtons.StartBattle;
    return isStart ? { node: this.stageStartButton, action: 'start-battle' } : null;
  }

  private async startBattle(): Promise<void> {
    // The guide hears of the step only when the battle really runs. The node is checked after the
    // wait because the page may be gone by then.
    if ((await this.viewModel.start()) && isValid(this.node)) this.guideAction('start-battle');
  }

  private control(name: string): Node {
    // The stage content is searched first, so its node wins if a column has one of the same name.
    for (const parent of [this.stageContent, ...this.functionColumns]) {
      const found = parent.child(name);
      if (found) return found;
    }
    throw new Error(`The stage page has no "${name}".`);
  }

  // ---- swipes from stage to stage ----

  private beginSwipe({ id, x, y, target }: NodeTouch): void {
    this.cancelSwipe();
    // Climbs from the touched node to the page. A button anywhere on the way keeps the touch for
    // itself, and no swipe begins.
    for (let node: Node | null = target; node && node !== this.node; node = node.parent)
      if (node.getComponent(QBButton)) return;
    this.swipe = { id, x, y };
  }

  private endSwipe(touch: NodeTouch): void {
    const { swipe } = this;
    // Another finger cannot finish the swipe; without a swipe the comparison fails as well.
    if (swipe?.id !== touch.id) return;
    this.cancelSwipe();
    // Brings the distance back to the page's own units: at scale 0.5, a move of 30 counts as 60.
    // The lower limit prevents a division by zero.
    const scale = Math.max(0.001, this.node.scaleX);
    const x = (touch.x - swipe.x) / scale;
    const y = (touch.y - swipe.y) / scale;
    if (Math.abs(x) < SWIPE.length || Math.abs(x) < SWIPE.steepness * Math.abs(y)) return;
    touch.stop();
    // A finger moving left pulls the next stage in from the right.
    this.viewModel.homeAction(x < 0 ? 'next-stage' : 'previous-stage');
  }

  private cancelSwipe(): void {
    this.swipe = null;
  }

  // ---- drawing ----

  private render(state: FightUIViewState): void {
    if (!isValid(this.node)) return;
    // Comes before the check for visibility, so a change of the popup is passed on even when
    // nothing else is drawn.
    this.showReward(state.rewardNotice);
    if (!this.pageVisible || !this.node.activeInHierarchy) return;
    setText(this.stageHeading, state.stageHeading);
    setText(this.homeHint, state.homeHint);
    this.homeHint.active = state.homeHint !== '';
    setText(this.stageStartTitle, state.startTitle);
    const { home } = state;
    // As long as no home state is known, the stage counts as not locked.
    const locked = home?.locked === true;
    this.stageIsland.color = locked ? LOCKED : '#ffffff';
    this.bossPreview.color = locked ? LOCKED : '#ffffff';
    this.preview.render(home?.bossPreview ?? null, locked || !state.visible);
    this.control('IslandGlow').active = !locked;
    this.control('LockedOverlay').active = locked;
    // These give way to the lock. Chests and step buttons are not in the list, so a locked stage
    // can still be looked at and left.
    for (const name of ['StartBattle', 'Sweep', 'SweepStage', 'SweepRemaining', 'SweepUnlock', 'SweepGround'])
      this.control(name).active = !locked;
    setText(this.unlockCondition, home?.unlockCondition ?? '');
    // Without a home state, the steps, chests and prices keep what was last drawn.
    if (home) this.renderHome(home);
  }

  private renderHome(home: FightHomeState): void {
    // Both buttons of one side get the same list of stages, so the step of ten also has queries
    // for chests on stages nearer than ten.
    const steps: [string, boolean, readonly number[]][] = [
      ['PreviousStage', home.canPrevious, home.previousStageIds],
      ['PreviousDifficulty', home.canPreviousTen, home.previousStageIds],
      ['NextStage', home.canNext, home.nextStageIds],
      ['NextDifficulty', home.canNextTen, home.nextStageIds],
    ];
    for (const [name, possible, stages] of steps) {
      const step = this.control(name);
      step.active = possible;
      step.getComponentInChildren(RedDot)!.bindQueries(stages.map((id) => chestQuery(id)));
    }
    this.control('PassedStamp').active = home.passed;
    setText(this.sweepStageLabel, home.sweepTitle);
    setText(this.control('SweepRemaining'), home.sweepRemaining);
    setText(this.stageStartCost, home.startCost);
    setText(this.sweepCost, home.sweepCost);
    setAvailable(this.control('Sweep'), home.canSweep);
    for (const [i, [name, tier]] of CHESTS.entries())
      this.renderChest(this.control(name), home.chests[i]!, home.stageId, tier);
  }

  private renderChest(
    chest: Node,
    { status, label }: FightChestState,
    stageId: number,
    tier: ChestTier,
  ): void {
    // Bound again with every drawing, because the same three nodes serve whichever stage is in
    // view.
    chest.getComponentInChildren(RedDot)!.bindQueries([chestQuery(stageId, tier)]);
    const icon = chest.child('Icon')!.getComponent(Sprite)!;
    icon.frame = status === 'claimed' ? this.chestClaimedFrame : this.chestClosedFrame;
    icon.color = status === 'locked' ? LOCKED_CHEST : '#ffffff';
    // Only the first chest has this node; the others show their condition as a text without a name
    // to look up.
    const seal = chest.child('Condition')?.getComponent(Sprite);
    if (seal) seal.grey = status === 'locked';
    chest.child('Glow')!.active = status === 'claimable';
    const state = chest.child('ClaimState')!;
    setText(state, label);
    textOf(state)!.color = status === 'claimable' ? '#ffda76' : colors.text;
  }

  private showReward(notice: FightUIViewState['rewardNotice']): void {
    const sequence = notice?.sequence ?? 0;
    // render runs on every change of state. Without this comparison the same popup would be handed
    // over again each time.
    if (sequence === this.shownReward) return;
    this.shownReward = sequence;
    // Keeps the sequence of its own popup, so the model can tell a late close from a current one.
    const onClose = () => {
      if (isValid(this.node)) this.viewModel.closeReward(sequence);
    };
    // A null notice is passed on as null, which is how the window learns that there is nothing to
    // show.
    this.param.rewardUI.show(notice && { ...notice.request, onClose });
  }

  private fit({ virtualHeight, contentScale }: MenuViewport): void {
    const { layout, stageViewport, stageContent } = this;
    const background = this.node.child('Background')!;
    // Grows with tall pages but never drops below its drawn size: a height of 2403 gives 1.5, and
    // 1400 still gives 1.
    background.setScale(Math.max(1, virtualHeight / 1602));
    layout.align(background);
    layout.align(stageViewport, contentScale);
    // Follows both alignments, since it needs the viewport's new height and shifts the background
    // from its aligned place.
    background.y += this.ranks.fit(stageViewport.height);
    // The tighter side decides. A content of 720 by 1200 in a viewport of 720 by 900 would get
    // min(1, 0.75) = 0.75. The limits below keep it from growing past its drawn size or shrinking
    // to nothing.
    const share = Math.min(
      stageViewport.width / stageContent.width,
      stageViewport.height / stageContent.height,
    );
    stageContent.setScale(clamp(share, 0.1, 1));
    layout.align(stageContent);
    for (const column of this.functionColumns) {
      // The columns follow the menu's scale, not the share worked out for the stage, so a cramped
      // stage does not make them smaller.
      column.setScale(contentScale);
      layout.align(column, contentScale);
    }
  }
}
