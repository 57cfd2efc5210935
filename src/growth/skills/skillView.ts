/*
 * Connects the skill page's nodes to its view model: clicks go to the model, and each new state
 * comes back through `render`. Setup wires the handlers and the detail and confirmation windows
 * before it initializes the model and starts to follow its state. The tree is redrawn only for a
 * new sections array, and it scrolls to the focus skill once per preset until the page is
 * disabled.
 */
import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import { SKILL_PAGE_IDS } from '../../player/skillInventory';
import { confirmationWindow } from '../../shell/windows/confirmation';
import { setAvailable, setChosen, setText, textOf } from '../../ui/kit';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { PageView } from '../../ui/views/pageView';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { WindowPresenter } from '../../ui/views/windowPresenter';
import type { PageParams } from '../../ui/widgets/tabPage';
import type { CampNotice } from '../camp/campNotice';
import type { SkillWindowParameters } from './skillDetailView';
import type { SkillPageState } from './skillPageState';
import type { SkillTreeDrawing } from './skillTreeDrawing';
import { SkillViewModel } from './skillViewModel';
import { PASSIVE_SKILL_RESET_STAGE } from './state/skillContracts';
import type { SkillDataSource } from './state/skillDataSource';

export interface SkillPageParams extends PageParams {
  readonly source: SkillDataSource;
  readonly views: ViewService;
}

/** The learnable skills: presets, the tree of the active ones, and the passives. */
@BindViewModel(SkillViewModel)
export class SkillView extends PageView<SkillViewModel, SkillPageParams, SkillPageState> {
  points!: Node;
  spent!: Node;
  /** In the order of their ids. */
  presets!: readonly Node[];
  resetPassives!: Node;
  notice!: CampNotice;
  drawing!: SkillTreeDrawing;
  /**
   * Compared by identity, so changed sections must arrive as a new array; the same array altered
   * in place would not be redrawn.
   */
  private drawn: SkillPageState['sections'] | null = null;
  /** The preset in which the tree has gone to where the player left off. */
  private focusedPage = 0;

  protected override onCreate(): void {
    super.onCreate();
    const { viewModel, param, drawing } = this;
    // The guide receives the same action string that `resolveGuideTarget` hands out, so both go
    // through `actionOf`.
    drawing.onSelect = (id) => {
      viewModel.selectSkill(id);
      this.guideAction(actionOf(id));
    };
    drawing.onReset = (stage) => viewModel.requestReset(stage);
    // Pairs presets with page ids by position, so the nodes must stand in the order of
    // `SKILL_PAGE_IDS` and not outnumber it.
    for (const [index, preset] of this.presets.entries())
      preset.on('click', () => viewModel.switchPage(SKILL_PAGE_IDS[index]!));
    this.resetPassives.on('click', () => viewModel.requestReset(PASSIVE_SKILL_RESET_STAGE));
    this.notice.refresh.on('click', () => viewModel.reload());

    const windows = new WindowPresenter<SkillPageState>(param.views, 'SkillWindowPresenter', [
      {
        view: ViewKeys.SkillDetailUI,
        subject: ({ detail }) => detail !== null,
        // A function, since `windows` is not assigned yet while its own constructor arguments are
        // evaluated; it may be read only once the presenter exists.
        param: (): SkillWindowParameters => ({
          state: windows.state,
          ...windows.actions(viewModel, 'upgrade', 'closeDetail'),
        }),
      },
      confirmationWindow(
        ({ confirmation }) => confirmation,
        (sequence, sure) => {
          if (sure) viewModel.confirm(sequence);
          else viewModel.cancelConfirmation();
        },
      ),
    ]);
    // The model gets its source before the windows and the page begin to use its state.
    viewModel.initialize(param.source);
    windows.attend(this, viewModel.state);
    this.followState();
  }

  override onDisable(): void {
    // Forgetting the preset makes the tree go to the focus skill again the next time the page is
    // shown.
    this.focusedPage = 0;
  }

  override resolveGuideTarget(view: string, button: string): GuideTarget | null {
    if (view !== GuideViews.Skills || button !== GuideButtons.FirstSkill) return null;
    const cells = this.viewModel.state.value.sections.flatMap((section) => section.cells);
    // Takes the first active skill in section order. Without one, or before its cell has been
    // made, there is no target and the tree is not scrolled.
    const first = cells.find(({ kind }) => kind === 'active');
    const node = first && this.drawing.cellOf(first.id);
    if (!node) return null;
    // The first skills stand at the upper end, so the tree returns there in case it was scrolled
    // away.
    this.drawing.tree.scrollToTop();
    return { node, action: actionOf(first.id) };
  }

  protected override render(state: SkillPageState): void {
    setText(this.points, state.points);
    setText(this.spent, state.spent);
    this.notice.show(state);
    this.resetPassives.active = state.showResetPassives;
    setAvailable(this.resetPassives, state.canResetPassives);
    // Each page in the state needs a preset node at the same index; a surplus page would fail on
    // the missing node.
    for (const [index, { label, active }] of state.pages.entries()) {
      const preset = this.presets[index]!;
      setText(preset, label);
      setChosen(preset, active);
      textOf(preset)!.color = active ? '#ffd6aa' : '#ced5ef';
      setAvailable(preset, state.canSwitch);
    }
    // Must precede the focus below, which computes its scroll target from the positions set by
    // this drawing.
    if (state.sections !== this.drawn) {
      this.drawn = state.sections;
      this.drawing.render(state.sections);
    }
    const { activePage, focusSkillId } = state;
    // The preset is recorded only when `focus` succeeds. If the window has no height yet, the next
    // render tries again, and after success later renders leave the player's scrolling alone.
    if (activePage !== this.focusedPage && focusSkillId !== 0 && this.drawing.focus(focusSkillId))
      this.focusedPage = activePage;
  }
}

const actionOf = (skill: number) => `skill:${skill}`;
