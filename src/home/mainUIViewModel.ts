/*
 * Turns the state of the main screen's model into display text and decides which tab is shown.
 * What the model publishes goes through `headerOf`, which builds a fresh header object for
 * `state`. A tab choice has to pass its feature gate before it reaches `selectedTab`, and the same
 * gates are looked at again when the features change, so a page that closes sends the player back
 * to 'Stage'.
 */
import { clamp } from '../base/clamp';
import { clockText } from '../core/dateUtil';
import { BindModel, ViewModelBase } from '../core/models';
import { Observable } from '../core/observable';
import { featureBlockReason, progression } from '../core/progression';
import { text } from '../core/text/text';
import { showAccountError, watchAdvertisement } from '../net/accountProtocol';
import { GIFT_ADVERTISEMENT, MAIN_TABS, type MainTab, PAGE_FAILURES, TAB_GATES } from '../shell/mainTabs';
import { MainUIModel, type MainUIState } from './mainUIModel';

export interface MainHeaderState {
  readonly nickName: string;
  readonly level: string;
  readonly power: string;
  readonly coins: string;
  readonly gems: string;
  readonly stamina: string;
  /** 0 to 1; null for no bar. */
  readonly experienceProgress: number | null;
  /** "" when nothing has to recover. */
  readonly staminaRecovery: string;
  readonly hasNewEquipment: boolean;
}

@BindModel(MainUIModel)
export class MainUIViewModel extends ViewModelBase<MainUIModel> {
  readonly selectedTab = new Observable<MainTab>('Stage');
  /**
   * The initial value reads the model at once, so `this.model` has to be usable as soon as the
   * base constructor returns.
   */
  readonly state = new Observable(headerOf(this.model.state.value));

  initialize(): void {
    this.follow(this.model.state, (state) => {
      this.state.value = headerOf(state);
    });
    // Not awaited: the feature gates below are watched without waiting for it. The model is
    // followed first, so that what it publishes meanwhile reaches the header.
    void this.model.initialize();
    const features = progression()?.features;
    if (!features) return;
    // The server may close a page while the player looks at it.
    this.follow(features.changed, () => {
      // A tab without a gate stays selected whatever the features do.
      const gate = TAB_GATES[this.selectedTab.value];
      if (gate && !features.isOpen(gate)) this.selectedTab.value = 'Stage';
    });
  }

  /** False with a word about it when the page cannot be shown now. */
  selectTab(tab: MainTab): boolean {
    const gate = TAB_GATES[tab];
    // The gate comes before the list of tabs: a tab that fails both tests gets the specific
    // reason, not the general word.
    const reason = gate ? featureBlockReason(gate) : '';
    if (reason) {
      this.showToast(reason);
      return false;
    }
    if (!MAIN_TABS.includes(tab)) {
      this.unavailable();
      return false;
    }
    this.selectedTab.value = tab;
    return true;
  }

  refreshAll(): void {
    this.model.refreshAll();
  }

  refreshStaminaRecovery(): void {
    this.model.refreshStaminaRecovery();
  }

  async claimAdvertisementReward(): Promise<void> {
    try {
      // Without a claim and without an error the player sees no message from here.
      const claimed = await watchAdvertisement(GIFT_ADVERTISEMENT, 'main-ad-reward');
      if (claimed) this.showToast(text('common_claim_success'));
    } catch (error) {
      showAccountError(error);
    }
  }

  unavailable(): void {
    this.showToast(text('stage_unavailable'));
  }

  pageFailed(tab: MainTab): void {
    this.showToast(text(PAGE_FAILURES[tab]));
  }
}

function headerOf(state: MainUIState): MainHeaderState {
  const { nickName, level, power, coins, gems, stamina, hasNewEquipment } = state;
  const seconds = state.staminaRemainingSeconds;
  return {
    nickName: nickName || text('stage_player'),
    level: String(level),
    power,
    coins,
    gems,
    stamina,
    experienceProgress: progressOf(state),
    staminaRecovery: seconds > 0 ? text('stage_stamina_recovery', { time: clockText(seconds) }) : '',
    hasNewEquipment,
  };
}

/**
 * Null when either number is unknown. 30 of 120 gives 0.25, 150 of 120 stops at 1, and a
 * requirement of 0 counts as a full bar instead of a division by zero.
 */
function progressOf({ experience, experienceRequired }: MainUIState): number | null {
  if (experience === null || experienceRequired === null) return null;
  return experienceRequired === 0 ? 1 : clamp(Number(experience) / experienceRequired, 0, 1);
}
