import { Node } from '../../engine';
import { BATTLE_VIEW, discard } from './viewSpace';

/** Everything that a battle draws lies on one of these, the first at the back. */
export class BattleDisplayLayers {
  readonly shadows: Node;
  readonly monsters: Node;
  /** The hero and its clones. */
  readonly characters: Node;
  readonly effects: Node;
  readonly drops: Node;
  /** Names, health bars and combat text. */
  readonly text: Node;

  constructor(parent: Node) {
    const add = (name: string) => parent.addChild(new Node(name, BATTLE_VIEW));
    this.shadows = add('Shadows');
    this.monsters = add('Monsters');
    this.characters = add('Characters');
    this.effects = add('Effects');
    this.drops = add('Drops');
    this.text = add('Text');
    // Kept apart for the renderer: a spark that appears does not make it list all monsters anew, and the camera
    // moves each as a whole. Texts are not, so that they stand on whole pixels.
    for (const { view } of [this.shadows, this.monsters, this.characters, this.effects])
      view.enableRenderGroup();
  }

  /** Empties the layers for the next battle; they themselves stay. */
  clear(): void {
    const { shadows, monsters, characters, effects, drops, text } = this;
    for (const layer of [shadows, monsters, characters, effects, drops, text]) {
      if (layer.isValid) for (const child of [...layer.children]) discard(child);
    }
  }
}
