/*
 * Shows the detail part of the skill page's state in a popup and passes taps back through the
 * functions in its parameters; it changes no skill itself. Each state that followCalmly lets
 * through goes to render, which writes the texts, fits the description and lays out the level
 * rows. The list scrolls only when the skill or one of its levels differs from the last time.
 */
import { GuideButtons, GuideViews } from '../../core/guide';
import { BindViewModel } from '../../core/models';
import type { Observable } from '../../core/observable';
import type { Node } from '../../engine';
import type { RichText, ScrollView } from '../../engine/ui';
import type { SkillIcon } from '../../shell/items/skillIcon';
import { setAvailable, setText, textOf } from '../../ui/kit';
import { followCalmly } from '../../ui/views/followCalmly';
import type { GuideTarget } from '../../ui/views/guideTarget';
import { ViewBase } from '../../ui/views/viewBase';
import { PresentedViewModel } from '../../ui/views/windowPresenter';
import { type SkillLevelRow, skillLevelRow } from './skillLevelRow';
import type { SkillDetailState, SkillLevelLine, SkillPageState } from './skillPageState';

export interface SkillWindowParameters {
  readonly state: Observable<SkillPageState | null>;
  readonly upgrade: () => void;
  readonly closeDetail: () => void;
}

const DESCRIPTION = { largest: 24, smallest: 18, height: 84 } as const;

/** What one skill does at each of its levels, and the button that learns it. */
@BindViewModel(PresentedViewModel)
export class SkillDetailView extends ViewBase<PresentedViewModel, SkillWindowParameters> {
  panel!: Node;
  title!: Node;
  kind!: Node;
  cooldown!: Node;
  description!: Node;
  icon!: SkillIcon;
  levels!: ScrollView;
  upgrade!: Node;
  /**
   * Grows to the longest list shown so far; rows are hidden and used again, not destroyed.
   */
  private readonly rows: SkillLevelRow[] = [];
  /** Of which skill and level the rows were last shown. */
  private subject = '';

  protected override onCreate(): void {
    this.upgrade.on('click', () => this.param.upgrade());
    followCalmly(
      this,
      this.param.state,
      (state) => state?.busy === true,
      (state) => this.render(state?.detail ?? null),
    );
  }

  override onMaskClick(): boolean {
    this.param.closeDetail();
    return true;
  }

  /** For what the skill does. */
  override get guideDelay(): number {
    return 1.2;
  }

  override resolveGuideTarget(view: string, button: string): GuideTarget | null {
    const detail = this.param.state.value?.detail;
    // Without a skill on show there is no button for the guide to point at.
    if (!detail || view !== GuideViews.SkillDetail || button !== GuideButtons.Learn) return null;
    return { node: this.upgrade, request: 'skill_upgrade', requestId: String(detail.id) };
  }

  private render(detail: SkillDetailState | null): void {
    // Without a detail the panel is hidden, but rows and `subject` stay. The same skill at the
    // same levels thus comes back where the list was left.
    this.panel.active = detail !== null;
    if (!detail) return;
    setText(this.title, detail.titleRichText);
    setText(this.kind, detail.kind);
    this.cooldown.active = detail.cooldownRichText !== '';
    setText(this.cooldown, detail.cooldownRichText);
    this.describe(detail.descriptionRichText);
    setText(this.upgrade, detail.action);
    setAvailable(this.upgrade, detail.canUpgrade);
    // "Name  (3/5)" gives "Name", from which the icon takes its fallback letters. The last
    // argument keeps the picture in colour even for a skill not yet learned.
    this.icon.render(detail.icon, detail.title.split('  (')[0]!, true);

    const tops = this.showLevels(detail.levels);
    const subject = [detail.id, detail.level, detail.effectiveLevel].join(':');
    // A change of busy alone ends here, so it does not pull the list away from where the player
    // scrolled.
    if (subject === this.subject) return;
    this.subject = subject;
    // Lines begin at level 2, so an effective level of 5 is found at index 3. Levels 0 and 1 have
    // no line: the index is -1, and the list goes to its top.
    const present = detail.levels.findIndex(({ level }) => level === detail.effectiveLevel);
    this.levels.scrollTo(0, tops[present] ?? 0);
  }

  /** Long descriptions are written smaller, down to what can still be read. */
  private describe(richText: string): void {
    const words = textOf(this.description) as RichText;
    words.text = richText;
    // The height is read right after each new size. Three lines at size 21 need 3 × 29 = 87 and
    // are too high, at size 20 they need 3 × 28 = 84 and fit. What does not fit at 18 either stays
    // at 18 and runs over.
    for (let size: number = DESCRIPTION.largest; size >= DESCRIPTION.smallest; size--) {
      words.assign({ fontSize: size, lineHeight: Math.round(size * 1.4) });
      if (this.description.height <= DESCRIPTION.height) return;
    }
  }

  /** Gives how far below the first row each begins. */
  private showLevels(lines: readonly SkillLevelLine[]): number[] {
    const content = this.levels.content!;
    // Hides all first, so that rows left from a skill with more levels do not remain below.
    for (const row of this.rows) row.node.active = false;
    const tops: number[] = [];
    let height = 0;
    for (const [index, line] of lines.entries()) {
      let row = this.rows[index];
      if (!row) {
        row = skillLevelRow(content.width);
        this.rows.push(row);
        content.addChild(row.node);
      }
      // Has to come before the height is read, since the row takes its height from its words. Rows
      // of 58 and 80 put the third at 138.
      row.show(line);
      row.node.set({ active: true, y: -height });
      tops.push(height);
      height += row.node.height;
    }
    // Never lower than the window, even with few rows or none.
    content.setSize(content.width, Math.max(height, this.levels.node.height));
    return tops;
  }
}
