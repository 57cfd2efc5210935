import { game, Node } from '../../engine';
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
    // The renderer keeps what belongs together: the camera moves the world as a whole, and what flares up among
    // the figures does not make it list all names and health bars again.
    parent.view.enableRenderGroup();
    this.effects.view.enableRenderGroup();
    this.text.view.enableRenderGroup();
  }

  private get all(): readonly Node[] {
    const { shadows, monsters, characters, effects, drops, text } = this;
    return [shadows, monsters, characters, effects, drops, text];
  }

  /** Call after the camera moved: texts are sharp only on whole pixels. */
  alignTexts(): void {
    const { parent } = this.text;
    if (!parent) return;
    const { x, y } = parent.worldPosition;
    const { pixelScale } = game;
    const rest = (place: number) => Math.round(place * pixelScale) / pixelScale - place;
    this.text.setPosition(rest(x), rest(y));
  }

  /** Empties the layers for the next battle; they themselves stay. */
  clear(): void {
    for (const layer of this.all) {
      if (layer.isValid) for (const child of [...layer.children]) discard(child);
    }
  }
}
