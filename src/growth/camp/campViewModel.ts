import { FeatureId } from '../../core/featureGates';
import { BindModel, NoModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { featureBlockReason, progression } from '../../core/progression';
import { text } from '../../core/text/text';

export type CampTab = 'Talent' | 'Skills';

/** The tab chosen last. One record lives as long as the main screen, through every opening of the camp. */
export interface CampNavigation {
  tab: CampTab;
}

const CAMP_FEATURES: Readonly<Record<CampTab, FeatureId>> = {
  Talent: FeatureId.Talent,
  Skills: FeatureId.Skill,
};

/** Which page of the camp is shown. The server decides what is open, the player chooses among that. */
@BindModel(NoModel)
export class CampViewModel extends ViewModelBase<NoModel> {
  readonly selected = new Observable<CampTab | null>(null);
  private navigation: CampNavigation | null = null;

  initialize(navigation: CampNavigation): void {
    this.navigation = navigation;
    const features = progression()?.features;
    if (!features) return;
    this.follow(features.changed, () => {
      const wanted = [this.selected.value ?? navigation.tab, 'Talent', 'Skills'] as const;
      this.selected.value = wanted.find((tab) => features.isOpen(CAMP_FEATURES[tab])) ?? null;
    });
  }

  /** False when the tab is closed; the player is told why. */
  select(tab: CampTab): boolean {
    if (!this.navigation) return false;
    const reason = featureBlockReason(FeatureId.Camp) || featureBlockReason(CAMP_FEATURES[tab]);
    if (reason) {
      this.showToast(reason);
      return false;
    }
    this.navigation.tab = tab;
    this.selected.value = tab;
    return true;
  }

  windowFailed(): void {
    this.showToast(text('common_load_fail'));
  }

  unavailable(): void {
    this.showToast(text('stage_unavailable'));
  }

  override dispose(): void {
    super.dispose();
    this.navigation = null;
  }
}
