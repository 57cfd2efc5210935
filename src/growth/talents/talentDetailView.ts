/*
 * Fills the detail window from the same state record that the talent page renders. It keeps no
 * copy of the talent: closing calls closeDetail, and the window empties when a state without
 * detail comes back.
 */
import { BindViewModel } from '../../core/models';
import type { Observable } from '../../core/observable';
import type { Node } from '../../engine';
import { setText } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import type { TalentCard } from './talentCard';
import type { TalentPageState } from './talentPageState';

export interface TalentDetailParams {
  readonly state: Observable<TalentPageState | null>;
  readonly closeDetail: () => void;
}

/** What one learned talent gives. */
@BindViewModel(PresentedViewModel)
export class TalentDetailView extends ViewBase<PresentedViewModel, TalentDetailParams> {
  panel!: Node;
  card!: TalentCard;
  title!: Node;
  description!: Node;
  status!: Node;

  protected override onCreate(): void {
    this.follow(this.param.state, (state) => {
      const detail = state?.detail;
      // Without a detail the panel is hidden and the old texts stay in it; the next detail
      // overwrites them all.
      this.panel.active = !!detail;
      if (!detail) return;
      this.card.show(detail.cell, true);
      // Set here because the card's show only colours the glow.
      this.card.glow.active = detail.cell.learned;
      setText(this.title, detail.title);
      setText(this.description, detail.description);
      setText(this.status, detail.status);
    });
  }

  override onMaskClick(): boolean {
    this.param.closeDetail();
    return true;
  }
}
