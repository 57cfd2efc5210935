import { clamp } from '../../base/clamp';
import { Component, isValid, type Node, type Undo } from '../../engine';
import { MENU_UI_DESIGN } from './menuLayout';

/** Room above and below a popup's panel. */
const MARGINS = 100;

/** Fits a popup to the width of the screen and shrinks its panel on short ones. */
export class PopupLayout extends Component {
  panel: Node | null = null;
  /** How much of the panel must fit, in design units. */
  extentHeight = 600;
  private stopFollowing: Undo = () => {};

  override onEnable(): void {
    this.stopFollowing = this.node.parent?.on('size-changed', () => this.fit()) ?? (() => {});
    this.fit();
  }

  override onDisable(): void {
    this.stopFollowing();
  }

  private fit(): void {
    const host = this.node.parent;
    if (!isValid(this.node) || !isValid(this.panel) || !host || host.width <= 0 || host.height <= 0) return;
    const scale = host.width / MENU_UI_DESIGN.width;
    const virtualHeight = host.height / scale;
    this.node.setScale(scale);
    this.node.setSize(MENU_UI_DESIGN.width, virtualHeight);
    this.panel.setScale(clamp((virtualHeight - MARGINS) / this.extentHeight, 0.1, 1));
  }
}
