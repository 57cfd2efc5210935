/*
 * Shows the talent page and passes the player's clicks on to the view model. onCreate attaches the
 * buttons, sets up the detail and draw windows and starts following the state; from then on render
 * writes each state into the nodes. The cards are kept and reused: cards[i] shows drawn[i], and
 * clicks rely on that pairing. No rule about prices or levels is decided here, since the state
 * arrives with finished texts and flags.
 */
import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import type { ScrollView } from '../../engine/ui';
import { setAvailable, setText, textOf } from '../../ui/kit';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { PageView } from '../../ui/views/pageView';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { WindowPresenter } from '../../ui/views/windowPresenter';
import { QBButton } from '../../ui/widgets/qbButton';
import type { PageParams } from '../../ui/widgets/tabPage';
import type { CampNotice } from '../camp/campNotice';
import type { AdvancedStrip } from './advancedStrip';
import type { TalentDrawParams } from './draw/talentDrawView';
import type { PriceButton } from './priceButton';
import type { TalentDataSource } from './state/talentDataSource';
import { CARD, type TalentCard, talentCard } from './talentCard';
import type { TalentDetailParams } from './talentDetailView';
import type { TalentCellView, TalentPageState } from './talentPageState';
import { TalentViewModel } from './talentViewModel';

export interface TalentPageParams extends PageParams {
  readonly source: TalentDataSource;
  readonly views: ViewService;
}

/**
 * Six cards of 116 take 696 of the grid's 720.
 */
const COLUMNS = 6;
const GAP = 2;
const AFFORDABLE = '#6bfe58';
const TOO_MUCH = '#ff4747';

/** All talents, the strip of advanced ones, and the buttons that draw. */
@BindViewModel(TalentViewModel)
export class TalentView extends PageView<TalentViewModel, TalentPageParams, TalentPageState> {
  grid!: ScrollView;
  strip!: AdvancedStrip;
  previous!: Node;
  next!: Node;
  /** Says that milestones in sight are learned. */
  learned!: Node;
  purchase!: Node;
  purchaseCost!: Node;
  purchaseLabel!: Node;
  single!: PriceButton;
  five!: PriceButton;
  level!: Node;
  notice!: CampNotice;
  /**
   * A forecast only, which may differ from the number of cells that arrive.
   */
  expectedCards = 0;
  private readonly cards: TalentCard[] = [];
  private drawn: readonly TalentCellView[] = [];

  /**
   * Builds one hidden card per step, so that the work can be spread out before the cells arrive.
   * The length is read anew each time, so cards that showCards added in the meantime count as
   * well.
   */
  override *onAhead(): Generator<void> {
    while (this.cards.length < this.expectedCards) {
      this.addCard(this.cards.length).node.active = false;
      yield;
    }
  }

  protected override onCreate(): void {
    super.onCreate();
    const { viewModel, param, strip } = this;
    this.single.node.on('click', () => viewModel.draw(1));
    this.five.node.on('click', () => viewModel.draw(5));
    this.purchase.on('click', () => viewModel.activate());
    this.notice.refresh.on('click', () => viewModel.reload());
    // The toast about the first or last page comes only if the strip reports that it did not move.
    this.previous.on('click', () => strip.move(-1) || viewModel.pageBoundary(true));
    this.next.on('click', () => strip.move(1) || viewModel.pageBoundary(false));
    strip.onMoved = (toLeft, toRight, showsLearned) => {
      this.learned.active = showsLearned;
      setAvailable(this.previous, toLeft);
      setAvailable(this.next, toRight);
    };

    // The param functions below name windows themselves, which works because they are called only
    // after the constant has been assigned.
    const windows = new WindowPresenter<TalentPageState>(
      param.views,
      'TalentWindowPresenter',
      [
        {
          view: ViewKeys.TalentDetailUI,
          // Undefined while no talent is selected. Another talent is another subject.
          subject: ({ detail }) => detail?.cell.id,
          param: (): TalentDetailParams => ({
            state: windows.state,
            ...windows.actions(viewModel, 'closeDetail'),
          }),
        },
        {
          view: ViewKeys.TalentDrawUI,
          // Built from the epoch and the draw sequence, so a reroll that changes only the dice
          // keeps the same subject, while the next batch has a new one.
          subject: ({ draw }) => draw?.key,
          param: (): TalentDrawParams => ({
            state: windows.state,
            ...windows.actions(viewModel, 'confirm', 'reroll'),
          }),
        },
      ],
      () => viewModel.windowFailed(),
    );
    viewModel.initialize(param.source);
    windows.attend(this, viewModel.state);
    this.followState();
  }

  override resolveGuideTarget(view: string, button: string): GuideTarget | null {
    const isMeant = view === GuideViews.Talent && button === GuideButtons.Learn;
    // While a single draw is not possible, the guide gets no target instead of a button that would
    // refuse.
    if (!isMeant || !this.viewModel.state.value.singleAvailable) return null;
    return { node: this.single.node, request: 'talent_draw' };
  }

  protected override render(state: TalentPageState): void {
    // Compared by identity, so states that differ only in other fields skip the whole grid. The
    // first render gets through even without cells, because the field starts with an empty array
    // of its own, and so the content gets its size.
    if (state.cells !== this.drawn) this.showCards(state.cells);
    this.strip.render(state.advanced, state.advancedOffset, state.advancedFocus);

    const { busy, gemAvailable } = state;
    this.purchase.active = state.gemVisible;
    setAvailable(this.purchase, !busy && gemAvailable);
    setText(this.purchaseCost, state.gemCost);
    textOf(this.purchaseCost)!.color = gemAvailable ? AFFORDABLE : TOO_MUCH;
    setText(this.purchaseLabel, state.gemLabel);

    setText(this.level, state.level);
    for (const [button, cost, available] of [
      [this.single, state.singleCost, state.singleAvailable],
      [this.five, state.fiveCost, state.fiveAvailable],
    ] as const) {
      // The availability in the state leaves busy out, so it is added here. The colour of the
      // price ignores busy and therefore does not flicker during a command.
      setAvailable(button.node, !busy && available);
      setText(button.cost, cost);
      textOf(button.cost)!.color = available ? AFFORDABLE : TOO_MUCH;
    }
    this.notice.show(state);
  }

  private showCards(cells: readonly TalentCellView[]): void {
    this.drawn = cells;
    const content = this.grid.content!;
    for (const [index, cell] of cells.entries()) {
      // Cells are visited in order, so a missing card is always the next one and its index equals
      // the length of the list, as addCard needs.
      const { node, show } = this.cards[index] ?? this.addCard(index);
      // Columns lie evenly around the middle and rows go down from the top. Index 7 is column 1 of
      // row 1: x = (1 - 2.5) * 116 = -174 and y = -2 - 78 - 158 = -238.
      node.set({
        active: true,
        x: ((index % COLUMNS) - (COLUMNS - 1) / 2) * CARD.width,
        y: -GAP - CARD.height / 2 - Math.floor(index / COLUMNS) * (CARD.height + GAP),
      });
      node.name = `Talent_${cell.id}`;
      show(cell);
    }
    // Surplus cards are hidden and kept for a longer list later.
    for (const { node } of this.cards.slice(cells.length)) node.active = false;
    const rows = Math.ceil(cells.length / COLUMNS);
    // At least as high as the grid: 13 cells make 3 rows and 476, so the grid's 812 counts; 36
    // cells make 6 rows and 950.
    content.setSize(content.width, Math.max(rows * (CARD.height + GAP) + GAP, this.grid.node.height));
  }

  /**
   * The index must be the card's place in cards. The click looks up the talent only when it
   * happens, so a reused card selects what it shows now, not what it showed when it was built.
   */
  private addCard(index: number): TalentCard {
    const card = talentCard();
    card.node.addComponent(QBButton);
    card.node.on('click', () => this.viewModel.select(this.drawn[index]!.id));
    this.cards.push(card);
    this.grid.content!.addChild(card.node);
    return card;
  }
}
