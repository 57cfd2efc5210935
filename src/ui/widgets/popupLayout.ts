import { clamp } from '../../base/clamp';
import { isValid, type Node } from '../../engine';
import type { MenuViewport } from './menuLayout';
import { PageLayout } from './pageLayout';

/** Room above and below a popup's panel. */
const MARGINS = 100;

/** Fits a popup to the width of the screen and shrinks its panel on short ones. */
export class PopupLayout extends PageLayout {
  panel: Node | null = null;
  /** How much of the panel must fit, in design units. */
  extentHeight = 600;

  protected override arrange({ virtualHeight }: MenuViewport): void {
    if (isValid(this.panel))
      this.panel.setScale(clamp((virtualHeight - MARGINS) / this.extentHeight, 0.1, 1));
  }
}
