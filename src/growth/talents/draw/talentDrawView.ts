/*
 * Shows a draw that is waiting and passes the player's clicks on to `confirm` and `reroll`. Each
 * new state goes through `render`, which places cards and dice, sets the texts and tells the
 * motion whether a new batch, a rethrown die or a mere refresh has come. While the motion plays, a
 * click brings only a toast, and `update` watches for the end to free the button.
 */
import { BindViewModel } from '../../../core/models';
import type { Observable } from '../../../core/observable';
import { text } from '../../../core/text/text';
import type { Node } from '../../../engine';
import { setAvailable, setText } from '../../../ui/kit';
import { ViewBase } from '../../../ui/views/viewBase';
import { PresentedViewModel } from '../../../ui/views/windowPresenter';
import type { TalentDrawView as DrawState, TalentPageState } from '../talentPageState';
import type { TalentDrawMotion } from './talentDrawMotion';

export interface TalentDrawParams {
  readonly state: Observable<TalentPageState | null>;
  readonly confirm: () => void;
  readonly reroll: (index: number) => void;
}

/**
 * Distance between neighbouring centres: five lie at -240, -120, 0, 120 and 240, a single one at
 * 0.
 */
const PITCH = 120;

/** A draw that waits for the player: what was learned, and dice that may be thrown again before they count. */
@BindViewModel(PresentedViewModel)
export class TalentDrawView extends ViewBase<PresentedViewModel, TalentDrawParams> {
  motion!: TalentDrawMotion;
  diceGlow!: Node;
  gain!: Node;
  combination!: Node;
  remaining!: Node;
  confirm!: Node;
  private shown: DrawState | null = null;
  private busy = false;
  /** The die that the player threw again, from 1; 0 for none. */
  private thrownDie = 0;
  /**
   * The motion's state as the button last saw it; `update` compares the two, so the button is set
   * only on a change.
   */
  private animating = false;

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    this.confirm.on('click', () => {
      if (this.mayAct()) this.param.confirm();
    });
    for (const [index, { node }] of this.motion.parts.dice.entries())
      node.on('click', () => {
        if (!this.mayAct()) return;
        // Remembered only when a throw is left; the request is passed on either way.
        if (this.shown?.canReroll) this.thrownDie = index + 1;
        this.param.reroll(index + 1);
      });
    this.follow(this.param.state, (state) => {
      this.busy = state?.busy ?? false;
      this.render(state?.draw ?? null);
    });
  }

  /** Only the answer of the server, or a hidden page, ends a draw. */
  override onMaskClick(): boolean {
    return true;
  }

  override update(): void {
    if (this.animating !== this.motion.isPlaying) this.updateButtons();
  }

  private mayAct(): boolean {
    if (this.animating) this.viewModel.showToast(text('ui_animation_pending'));
    return !this.animating;
  }

  private render(draw: DrawState | null): void {
    const before = this.shown;
    this.shown = draw;
    this.motion.parts.panel.active = draw !== null;
    if (!draw) {
      this.thrownDie = 0;
      this.motion.cancel();
      // Follows `cancel`, because it reads `isPlaying`.
      this.updateButtons();
      return;
    }
    // Without a draw before it, a draw counts as new and is revealed from the start.
    const isNew = draw.key !== before?.key;
    if (isNew) this.thrownDie = 0;
    // Places the dice before `present` paints, since the flight of the points starts from where
    // they lie.
    this.place(draw);
    setText(this.gain, draw.gain);
    setText(this.combination, draw.combination);
    setText(this.remaining, draw.remaining);
    setText(this.confirm, draw.action);

    // Same key but another revision is taken as the answer to a rethrow. After a click on die 3, a
    // state that only changes `busy` passes 0 and keeps the 3; the next revision passes 3 and
    // clears it.
    const answered = !isNew && draw.revision !== before?.revision;
    this.motion.present(draw, isNew, answered ? this.thrownDie : 0);
    if (answered) this.thrownDie = 0;
    this.updateButtons();
  }

  private place({ cells, dice }: DrawState): void {
    const { parts } = this.motion;
    for (const [index, { node, show }] of parts.cards.entries()) {
      const cell = cells[index];
      node.active = cell !== undefined;
      if (!cell) continue;
      node.x = PITCH * (index - (cells.length - 1) / 2);
      show(cell, true);
    }
    for (const [index, { node, shadow, show }] of parts.dice.entries()) {
      const face = dice[index];
      node.active = face !== undefined;
      shadow.active = node.active;
      if (face === undefined) continue;
      node.x = PITCH * (index - (dice.length - 1) / 2);
      shadow.x = node.x;
      show(face);
    }
    // It lies on its side: its height is what runs along the dice.
    this.diceGlow.scaleY = dice.length === 1 ? 0.36 : 1;
  }

  private updateButtons(): void {
    this.animating = this.motion.isPlaying;
    setAvailable(this.confirm, this.shown !== null && !this.busy && !this.animating);
  }
}
