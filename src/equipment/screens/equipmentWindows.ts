/*
 * Keeps the windows and the reward popup in step with the equipment page state. Each sync hands
 * the whole state to a shared window presenter, while rewards go to a popup of their own and are
 * matched by sequence. What the player does in a window goes back to the view model through the
 * listed actions, and the next state then decides what stays open.
 */
import type { Observable } from '../../core/observable';
import { confirmationWindow } from '../../shell/windows/confirmation';
import { RewardPopupPresenter } from '../../shell/windows/rewardPopup';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { type PresentedWindow, WindowPresenter } from '../../ui/views/windowPresenter';
import type { EquipmentViewModel } from './equipmentViewModel';
import type { EquipmentPageState } from './pageState';

/** What the windows may ask of the page. */
const ACTIONS = [
  'perform',
  'toggleLock',
  'showItem',
  'markItemSeen',
  'toggleMaterial',
  'setComposeFilter',
  'toggleQualityList',
  'showComposeHelp',
  'closeCompose',
  'closePanel',
  'showStrength',
  'closeStrength',
  'strengthen',
  'boostStrength',
  'showStrengthHelp',
  'openStrengthResourceShop',
  'closeAttributes',
  'closeRules',
] as const;

/** What each window of the page is opened with. */
export interface EquipmentWindowParameters extends Pick<EquipmentViewModel, (typeof ACTIONS)[number]> {
  readonly state: Observable<EquipmentPageState | null>;
}

/** Opens and closes the windows and popups of the equipment page as its state says. */
export class EquipmentWindowPresenter {
  private readonly windows: WindowPresenter<EquipmentPageState>;
  private readonly rewards: RewardPopupPresenter;
  private rewardSequence = 0;

  constructor(
    views: ViewService,
    private readonly owner: EquipmentViewModel,
  ) {
    // Reads parameters inside a function on purpose: it is built further down from this.windows,
    // and reading it here directly would throw.
    const window = (
      view: PresentedWindow<EquipmentPageState>['view'],
      subject: (state: EquipmentPageState) => unknown,
    ): PresentedWindow<EquipmentPageState> => ({ view, subject, param: () => parameters });
    this.windows = new WindowPresenter<EquipmentPageState>(views, 'EquipmentWindowPresenter', [
      window(ViewKeys.EquipmentComposeUI, ({ compose }) => compose !== null),
      window(ViewKeys.EquipmentDetailUI, ({ panel }) => panel !== null),
      window(ViewKeys.CharacterAttributesUI, ({ attributeDetails }) => attributeDetails !== null),
      window(ViewKeys.EquipmentStrengthUI, ({ strength }) => strength !== null),
      {
        view: ViewKeys.Rules,
        // The rules object itself is the subject, unlike the yes-or-no subjects above, because the
        // parameter is built from its content.
        subject: ({ rules }) => rules,
        param: ({ rules }) => ({ ...rules, close: () => parameters.closeRules() }),
      },
      confirmationWindow(
        ({ confirmation }) => confirmation,
        (sequence, sure) => owner.confirm(sequence, sure),
      ),
    ]);
    const parameters: EquipmentWindowParameters = {
      state: this.windows.state,
      ...this.windows.actions(owner, ...ACTIONS),
    };
    this.rewards = new RewardPopupPresenter(views);
  }

  sync(state: EquipmentPageState): void {
    this.windows.sync(state);
    const { reward } = state;
    // 0 stands for no reward. Going from reward 3 to none gives 0, which differs from 3, so show
    // receives null.
    const sequence = reward?.sequence ?? 0;
    if (sequence === this.rewardSequence) return;
    // Noted before show, so a sync with the same reward leaves the popup alone.
    this.rewardSequence = sequence;
    // The callback keeps its own sequence, which lets closeReward ignore a popup that is out of
    // date.
    this.rewards.show(reward && { ...reward.request, onClose: () => this.owner.closeReward(sequence) });
  }

  dispose(): void {
    this.windows.dispose();
    this.rewards.dispose();
  }
}
