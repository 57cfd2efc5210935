/*
 * Shows the outcome of a battle and passes the clicks on its two buttons to the view model. After
 * `onCreate` has wired everything up, data flows one way: the view model's summary fills the
 * texts, artworks and reward grid, and its advertisement state sets both buttons. Whether the exit
 * button can be used depends on both sources, so both render methods update it. Layout is separate
 * from this and runs again when the parent changes its size.
 */
import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import { isValid, type Node } from '../../engine';
import type { Prefab } from '../../engine/assets';
import type { Label, ScrollView } from '../../engine/ui';
import { setAvailable, setText } from '../../ui/kit';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { ViewBase } from '../../ui/views/viewBase';
import type { BattleSettlementSummary } from './hudState';
import { fightScreenLayout } from './screenLayout';
import type { BattleSettlementParameters } from './settlementPresenter';
import { SettlementRewards } from './settlementRewards';
import { type BattleAdvertisementButton, BattleSettlementViewModel } from './settlementViewModel';

/** For which the panel is drawn. */
const PANEL_HEIGHT = 1160;
/**
 * Kept free of the panel in height, above and below together.
 */
const PANEL_MARGIN = 48;
const BUTTON_Y = -490;
/** What stays free above the emblem, which is smaller on short screens. */
const EMBLEM_MARGIN = 8;
/** Beside the advertisement's button. */
const EXIT_X = 150;
const HEADING = { victory: '#ffd594', defeat: '#cedaff' } as const;
const SETTLEMENT_NAMES: readonly string[] = [GuideViews.Settlement, GuideViews.SettlementWindow];

/** What a battle came to, with its rewards. */
@BindViewModel(BattleSettlementViewModel)
export class BattleSettlementView extends ViewBase<BattleSettlementViewModel, BattleSettlementParameters> {
  /**
   * These references are not set in this class; `onCreate` already uses them, so they must be
   * assigned before it runs.
   */
  panel!: Node;
  titleLabel!: Label;
  messageLabel!: Label;
  exitButton!: Node;
  /** Carries an `ItemCell`. */
  rewardItemPrefab!: Prefab;
  rewardScroll!: ScrollView;
  victoryArtwork!: Node;
  defeatArtwork!: Node;
  defeatAdvice!: Node;
  stageLabel!: Label;
  progressLabel!: Label;
  durationLabel!: Label;
  rewardHeading!: Label;
  advertisementButton!: Node;
  advertisementLabel!: Node;
  advertisementRemaining!: Label;

  private rewards: SettlementRewards | null = null;

  override get MaskOpacity(): number {
    return 0.9;
  }

  /** For the trophy and the rewards. */
  override get guideDelay(): number {
    return 1.5;
  }

  protected override onCreate(): void {
    const { viewModel, exitButton } = this;
    const rewards = new SettlementRewards(this.rewardScroll, this.rewardItemPrefab);
    // Set before the summary is followed, because `render` hands the rewards to this field and
    // would silently pass over a null one.
    this.rewards = rewards;
    this.own(() => rewards.dispose());
    exitButton.on('click', () => {
      // The guide hears of an exit that will be accepted; the view model is called in either case,
      // because it answers a refused click with a toast.
      if (this.canExit) this.guideAction('exit');
      viewModel.exit();
    });
    this.advertisementButton.on('click', () => void viewModel.claimAdvertisement());
    const { parent } = this.node;
    if (parent) this.own(parent.on('size-changed', () => this.fit()));
    viewModel.initialize(this.param);
    this.follow(viewModel.summary, (summary) => this.render(summary));
    this.follow(viewModel.advertisement, (button) => this.renderAdvertisement(button));
    this.fit();
  }

  override resolveGuideTarget(viewPath: string, buttonPath: string): GuideTarget | null {
    // Both names of the settlement stand for this view, and its confirm button is the exit. There
    // is no target until the summary allows leaving.
    const isMeant = SETTLEMENT_NAMES.includes(viewPath) && buttonPath === GuideButtons.Confirm;
    return isMeant && this.viewModel.summary.value?.canExit
      ? { node: this.exitButton, action: 'exit' }
      : null;
  }

  override onDisable(): void {
    // A reveal cut short here does not start again for the same rewards, so the cells have to be
    // left fully opaque.
    this.rewards?.stopReveals(true);
  }

  /**
   * The same condition as in the view model's `exit`, so the look of the button agrees with what a
   * click does.
   */
  private get canExit(): boolean {
    const { summary, advertisement } = this.viewModel;
    return summary.value?.canExit === true && !advertisement.value.busy;
  }

  private render(summary: BattleSettlementSummary | null): void {
    if (!isValid(this.node)) return;
    // A null summary hides the window and leaves its last texts as they are.
    this.node.active = summary !== null;
    if (!summary) return;
    const { victory, message } = summary;
    this.titleLabel.text = summary.title;
    this.victoryArtwork.active = victory;
    this.defeatArtwork.active = !victory;
    this.defeatAdvice.active = !victory;
    this.stageLabel.text = summary.stage;
    this.progressLabel.text = summary.progress;
    this.durationLabel.text = summary.duration;
    this.rewardHeading.color = victory ? HEADING.victory : HEADING.defeat;
    this.messageLabel.text = message;
    this.messageLabel.node.active = message !== '';
    setAvailable(this.exitButton, this.canExit);
    this.rewards?.render(summary.rewards);
  }

  private renderAdvertisement({ visible, enabled, remaining, title }: BattleAdvertisementButton): void {
    if (!isValid(this.node)) return;
    this.advertisementButton.active = visible;
    this.advertisementRemaining.node.active = visible;
    setAvailable(this.advertisementButton, enabled);
    setText(this.advertisementLabel, title);
    this.advertisementRemaining.text = remaining;
    // Without the advertisement's button beside it, the exit button stands in the middle.
    this.exitButton.setPosition(visible ? EXIT_X : 0, BUTTON_Y);
    // A claim that starts or ends changes `canExit` without a new summary, so `render` alone would
    // leave the button out of date.
    setAvailable(this.exitButton, this.canExit);
  }

  private fit(): void {
    const { node, panel } = this;
    const parent = isValid(node) ? node.parent : null;
    const layout = parent && fightScreenLayout(parent.width, parent.height);
    if (!layout) return;
    const { scale, virtualHeight } = layout;
    // The node takes the size and scale of the layout; the panel is then scaled once more within
    // it.
    node.set({ scale, width: 720, height: virtualHeight });
    // The panel shrinks but does not grow. At a virtual height of 1280, 1232 / 1160 is over 1 and
    // the scale stays 1; at 1100 it is 1052 / 1160, about 0.91.
    const panelScale = Math.min(1, (virtualHeight - PANEL_MARGIN) / PANEL_HEIGHT);
    panel.setScale(panelScale);
    // The full height of the screen in the panel's own units, so that the glow still reaches from
    // edge to edge in a shrunken panel: 1100 at the scale above gives about 1213.
    const height = virtualHeight / panelScale;
    for (const artwork of [this.victoryArtwork, this.defeatArtwork]) {
      artwork.child('Glow')!.height = height;
      // From the lower edge of the artwork up to the margin below the top of the screen. An
      // artwork 300 high at y 500 has its lower edge at 350; with a height of 1213 the room is
      // 606.5 − 8 − 350 = 248.5, and the emblem shrinks to about 0.83.
      const room = height / 2 - EMBLEM_MARGIN - (artwork.y - artwork.height / 2);
      artwork.child('Emblem')!.setScale(Math.min(1, room / artwork.height));
    }
  }
}
