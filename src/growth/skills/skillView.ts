import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import { SKILL_PAGE_IDS } from '../../player/skillInventory';
import { type Confirmation, confirmationWindow } from '../../shell/windows/confirmation';
import { setAvailable, setChosen, setText, textOf } from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { WindowPresenter } from '../../ui/views/windowPresenter';
import type { CampNotice } from '../camp/campNotice';
import type { SkillWindowParameters } from './skillDetailView';
import type { SkillPageState } from './skillPageState';
import type { SkillTreeDrawing } from './skillTreeDrawing';
import { SkillViewModel } from './skillViewModel';
import { PASSIVE_SKILL_RESET_STAGE } from './state/skillContracts';
import type { SkillDataSource } from './state/skillDataSource';

export interface SkillPageParams {
  readonly source: SkillDataSource;
  readonly views: ViewService;
  /** Hidden pages are shown by `setPageVisible`. */
  readonly initiallyVisible?: boolean;
}

/** The learnable skills: presets, the tree of the active ones, and the passives. */
@BindViewModel(SkillViewModel)
export class SkillView extends ViewBase<SkillViewModel, SkillPageParams> {
  points!: Node;
  spent!: Node;
  /** In the order of their ids. */
  presets!: readonly Node[];
  resetPassives!: Node;
  notice!: CampNotice;
  drawing!: SkillTreeDrawing;
  private drawn: SkillPageState['sections'] | null = null;
  /** The preset in which the tree has gone to where the player left off. */
  private focusedPage = 0;

  protected override onCreate(): void {
    const { viewModel, param, drawing } = this;
    this.node.active = param.initiallyVisible !== false;
    viewModel.setVisible(this.node.active);

    drawing.onSelect = (id) => {
      viewModel.selectSkill(id);
      this.guideAction(actionOf(id));
    };
    drawing.onReset = (stage) => viewModel.requestReset(stage);
    for (const [index, preset] of this.presets.entries())
      preset.on('click', () => viewModel.switchPage(SKILL_PAGE_IDS[index]!));
    this.resetPassives.on('click', () => viewModel.requestReset(PASSIVE_SKILL_RESET_STAGE));
    this.notice.refresh.on('click', () => viewModel.reload());

    const windows = new WindowPresenter<SkillPageState>(param.views, 'SkillWindowPresenter', [
      {
        view: ViewKeys.SkillDetailUI,
        subject: ({ detail }) => detail !== null,
        param: (): SkillWindowParameters => ({
          state: windows.state,
          ...windows.actions(viewModel, 'upgrade', 'closeDetail'),
        }),
      },
      confirmationWindow(
        ({ confirmation }): Confirmation | null => confirmation && { ...confirmation, showCancel: true },
        (sequence, sure) => {
          if (sure) viewModel.confirm(sequence);
          else viewModel.cancelConfirmation();
        },
      ),
    ]);
    viewModel.initialize(param.source);
    windows.attend(this, viewModel.state);
    followCalmly(
      this,
      viewModel.state,
      ({ busy }) => busy,
      (state) => this.render(state),
    );
  }

  setPageVisible(visible: boolean): void {
    if (visible === this.node.active) return;
    if (visible) this.focusedPage = 0;
    this.node.active = visible;
    this.viewModel.setVisible(visible);
  }

  override resolveGuideTarget(view: string, button: string): GuideTarget | null {
    if (view !== GuideViews.Skills || button !== GuideButtons.FirstSkill) return null;
    const cells = this.viewModel.state.value.sections.flatMap((section) => section.cells);
    const first = cells.find(({ kind }) => kind === 'active');
    const node = first && this.drawing.cellOf(first.id);
    if (!node) return null;
    this.drawing.tree.scrollToTop();
    return { node, action: actionOf(first.id) };
  }

  private render(state: SkillPageState): void {
    if (!this.node.activeInHierarchy) return;
    setText(this.points, state.points);
    setText(this.spent, state.spent);
    this.notice.show(state);
    this.resetPassives.active = state.showResetPassives;
    setAvailable(this.resetPassives, state.canResetPassives);
    for (const [index, { label, active }] of state.pages.entries()) {
      const preset = this.presets[index]!;
      setText(preset, label);
      setChosen(preset, active);
      textOf(preset)!.color = active ? '#ffd6aa' : '#ced5ef';
      setAvailable(preset, state.canSwitch);
    }
    if (state.sections !== this.drawn) {
      this.drawn = state.sections;
      this.drawing.render(state.sections);
    }
    const { activePage, focusSkillId } = state;
    if (activePage !== this.focusedPage && focusSkillId !== 0 && this.drawing.focus(focusSkillId))
      this.focusedPage = activePage;
  }
}

const actionOf = (skill: number) => `skill:${skill}`;
