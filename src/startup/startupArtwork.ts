import { Component, DESIGN_WIDTH, isValid, Node } from '../engine';
import type { SpriteFrame } from '../engine/assets';
import { art, picture } from '../ui/kit';
import { PageLayout } from '../ui/widgets/pageLayout';

/** Places background and logo as the screens before the game share them. */
export function fitStartupArtwork(root: Node, background: Node | null, logo: Node | null): void {
  if (!isValid(root)) return;
  const { width, height } = root;
  if (!(Number.isFinite(width) && Number.isFinite(height) && width > 0 && height > 0)) return;
  const scale = width / DESIGN_WIDTH;
  if (isValid(background) && background.width > 0 && background.height > 0) {
    // Covers the screen and loses what stands over.
    background.setScale(Math.max(width / background.width, height / background.height));
    background.setPosition(0, 0);
  }
  if (isValid(logo)) {
    logo.setScale(0.98 * Math.min(scale, height / 960));
    logo.setPosition(0, height / 2 - Math.min(354 * scale, 0.24 * height));
  }
}

class StartupArtwork extends Component {
  background: Node | null = null;
  logo: Node | null = null;

  override onLoad(): void {
    this.onResize();
  }

  override onResize(): void {
    const { node, background, logo } = this;
    fitStartupArtwork(node, background, logo);
    // Short screens lose the vault, not the keeper who stands above the buttons.
    if (background) background.y = (background.height * background.scaleY - node.height) / 2;
  }
}

/** A full screen with its background and the game's logo. */
export function startupPage(name: string, place: SpriteFrame): Node {
  const root = new Node(name, { width: 720, height: 1602 });
  const background = root.addChild(picture(place, { name: 'BG' }));
  const logo = root.addChild(picture(art('logo'), { name: 'Logo' }));
  root.addComponent(PageLayout);
  root.addComponent(StartupArtwork, { background, logo });
  return root;
}
