import { Component, Node } from '../../engine';
import { frame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';
import { ColorField } from './colorField';
import { coverNode } from './coverNode';

/** Where the keeper holds his lamp in the picture of the login's place, counted from its middle. */
const LAMP = { x: -71, y: -283 } as const;
/** So high that the keeper stands in the middle of the screen, with room for a bar below him. */
const RAISED = 372;
/** What the picture ends in below. */
const FLOOR = '#0d0f1a';
const GLOW = { size: 500, seconds: 1.6, weakest: 0.1, strongest: 0.6 } as const;

/** Burns higher and lower, as the page's own lamp does before the game is there. */
class LampLight extends Component {
  private seconds = 0;

  override update(dt: number): void {
    this.seconds += dt;
    const share = (1 - Math.cos((Math.PI * this.seconds) / GLOW.seconds)) / 2;
    this.node.opacity = 255 * (GLOW.weakest + (GLOW.strongest - GLOW.weakest) * share);
  }
}

/** Shows that work goes on; for the picture of the login's place. */
export function lampLight(): Node {
  const node = new Node('LampLight', { ...LAMP, width: GLOW.size, height: GLOW.size, opacity: 0 });
  node.addComponent(Sprite, { frame: frame('resources', 'ui/art/lamp-glow') });
  node.addComponent(LampLight);
  return node;
}

/** What the player sees whenever the game loads: the login's place, where the keeper waits with his lamp. */
export function loadingPlace(parent: Node): Node {
  const node = coverNode('Place', parent);
  node.addComponent(ColorField, { fillColor: FLOOR });
  const place = frame('resources', 'places/login');
  const picture = node.addChild(new Node('Picture', { width: place.width, height: place.height, y: RAISED }));
  picture.addComponent(Sprite, { frame: place });
  picture.addChild(lampLight());
  return node;
}
