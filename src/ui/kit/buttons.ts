import { undoAll } from '../../base/undo';
import { Component, Node, type Undo } from '../../engine';
import type { SpriteFrame } from '../../engine/assets';
import { Button, Layout, Sprite, TextDrawing } from '../../engine/ui';
import { QBButton } from '../widgets/qbButton';
import { type IconName, iconPicture, type PieceName, picture, piece } from './pictures';
import { fitWidth, label, type Words } from './text';
import { colors, motion, type TextStyleName, textStyles } from './theme';

/**
 * - `primary`: the one thing to touch next, one in sight,
 * - `free`: claims without a price and advertisements,
 * - `danger`: gives something away for good,
 * - `secondary`: everything else.
 *
 * The small ones are for prices, single icons and actions inside rows.
 */
export type ButtonKind = keyof typeof KINDS;

interface ButtonLook {
  readonly piece: PieceName;
  readonly pressed: PieceName;
  readonly text: TextStyleName;
  readonly width: number;
  readonly height: number;
  /** How far texts and icons go down with the button. */
  readonly drop: number;
}

const look = (name: PieceName, text: TextStyleName, small = false): ButtonLook => ({
  piece: name,
  pressed: `${name}-pressed` as PieceName,
  text,
  width: small ? 116 : 240,
  height: small ? 74 : 92,
  drop: small ? 5 : 7,
});

const KINDS = {
  primary: look('button-primary', 'buttonAccent'),
  secondary: look('button-secondary', 'button'),
  danger: look('button-danger', 'button'),
  free: look('button-free', 'button'),
  small: look('button-small', 'button', true),
  smallPrimary: look('button-small-primary', 'buttonAccent', true),
  smallFree: look('button-small-free', 'button', true),
} satisfies Record<string, ButtonLook>;

/** The caption stands above the middle, because the button has a lip below. */
const LIFT = 0.06;

interface ButtonFace {
  readonly up: SpriteFrame;
  readonly down: SpriteFrame;
}

const faceOf = (look: ButtonLook): ButtonFace => ({ up: piece(look.piece), down: piece(look.pressed) });

type TextInk = Pick<TextDrawing, 'color' | 'outlineWidth'>;

const GREY_INK: TextInk = { color: colors.textSoft, outlineWidth: textStyles.button.outline / 2 };

/**
 * Shows a button held down by another frame and a lower content. While it is unavailable it is dark grey stone,
 * whatever it is made of, and its words stay readable.
 */
class ButtonDress extends Component {
  #face: ButtonFace | null = null;
  greyFace: ButtonFace | null = null;
  content: Node | null = null;
  drop = 0;
  #undos: Undo[] = [];
  #isDown = false;
  #isAvailable = true;
  /** What the texts were written with before they turned grey. */
  readonly #inks = new Map<TextDrawing, TextInk>();

  constructor(node: Node) {
    super(node);
    // Pages are filled before they are shown.
    node.on('available', (available) => this.#setAvailable(available));
  }

  get face(): ButtonFace | null {
    return this.#face;
  }
  set face(face: ButtonFace | null) {
    this.#face = face;
    this.#dress();
  }

  override onEnable(): void {
    this.#undos = [this.node.on('pressed', (down) => this.#press(down))];
  }

  override onDisable(): void {
    undoAll(this.#undos);
    this.#press(false);
  }

  #press(down: boolean): void {
    if (down === this.#isDown) return;
    this.#isDown = down;
    if (this.content) this.content.y += down ? -this.drop : this.drop;
    this.#dress();
  }

  #setAvailable(available: boolean): void {
    if (available === this.#isAvailable) return;
    this.#isAvailable = available;
    this.#dress();
    for (const sprite of this.content?.getComponentsInChildren(Sprite) ?? []) sprite.grey = !available;
    for (const text of this.content?.getComponentsInChildren(TextDrawing) ?? []) {
      if (!available) this.#inks.set(text, { color: text.color, outlineWidth: text.outlineWidth });
      const ink = available ? this.#inks.get(text) : GREY_INK;
      if (ink) Object.assign(text, ink);
    }
    if (available) this.#inks.clear();
  }

  #dress(): void {
    const face = this.#isAvailable ? this.face : (this.greyFace ?? this.face);
    const sprite = this.node.getComponent(Sprite);
    if (sprite && face) sprite.frame = this.#isDown ? face.down : face.up;
  }
}

export interface ButtonOptions {
  name?: string;
  text?: Words;
  icon?: IconName;
  /** Other parts of the caption, in a row after icon and text. */
  more?: readonly Node[];
  width?: number;
  height?: number;
  /** Letter size where the usual one does not fit. */
  size?: number;
  iconSize?: number;
  gap?: number;
  onClick?: () => void;
}

/** A framed button. Its caption is the child "Content"; `setText` changes the words. */
export function button(kind: ButtonKind, options: ButtonOptions = {}): Node {
  const look: ButtonLook = KINDS[kind];
  const { name = 'Button', width = look.width, height = look.height, gap = 8, size } = options;
  const node = picture(piece(look.piece), { name, width, height });
  const content = row({ width, height, y: Math.round(height * LIFT), gap });
  const { iconSize = 44 } = options;
  if (options.icon) content.addChild(iconPicture(options.icon, iconSize));
  const room = width - 32 - (options.icon ? iconSize + gap : 0);
  if (options.text !== undefined) content.addChild(caption(look.text, options.text, room, size));
  for (const part of options.more ?? []) content.addChild(part);
  node.addChild(content);
  node.addComponent(QBButton, { transition: 'none' });
  const greyFace = faceOf(kind.startsWith('small') ? KINDS.small : KINDS.secondary);
  node.addComponent(ButtonDress, { face: faceOf(look), greyFace, content, drop: look.drop });
  if (options.onClick) node.on('click', options.onClick);
  return node;
}

function caption(style: TextStyleName, words: Words, room: number, size?: number): Node {
  const text = label(style, words, { size });
  // Longer words, and those of another language, shrink instead of leaving the button.
  const adjust = () => fitWidth(text, room);
  text.on('size-changed', adjust);
  adjust();
  return text;
}

interface RowOptions {
  name?: string;
  width: number;
  height: number;
  y?: number;
  gap?: number;
  justify?: 'start' | 'center';
}

/** A row of texts and icons that stays together when one of them changes its size. */
export function row({
  name = 'Content',
  width,
  height,
  y = 0,
  gap = 8,
  justify = 'center',
}: RowOptions): Node {
  const node = new Node(name, { width, height, y });
  node.addComponent(Layout, { kind: 'horizontal', spacing: gap, justify, cross: 'center' });
  return node;
}

/** A small square button with nothing but an icon. */
export function iconButton(name: IconName, options: Omit<ButtonOptions, 'icon' | 'text'> = {}): Node {
  return button('small', { width: 76, height: 76, iconSize: 44, ...options, icon: name });
}

/** An icon without a frame, perhaps with words below it, such as the entries beside a page. */
export function plainButton(
  shown: IconName | SpriteFrame,
  options: { name?: string; text?: Words; size?: number; width?: number; onClick?: () => void } = {},
): Node {
  const { name = 'Button', text, size = 76, width = Math.max(96, size) } = options;
  const node = new Node(name, { width, height: Math.max(72, size + (text === undefined ? 0 : 36)) });
  const props = { name: 'Icon', width: size, height: size, y: text === undefined ? 0 : 16 };
  const drawing = typeof shown === 'string' ? iconPicture(shown, size, props) : picture(shown, props);
  node.addChild(drawing);
  node.on('available', (available) => {
    drawing.getComponent(Sprite)!.grey = !available;
  });
  if (text !== undefined) {
    const words = label('label', text, { width: width + 20, height: 30 });
    words.y = 17 - node.height / 2;
    node.addChild(words);
  }
  node.addComponent(QBButton, { zoom: motion.press.scale, duration: motion.press.seconds });
  if (options.onClick) node.on('click', options.onClick);
  return node;
}

/** The cross in the corner of a window. */
export function closeButton(onClick?: () => void): Node {
  const node = picture(piece('button-close'), { name: 'Close' });
  node.addComponent(QBButton, { transition: 'none' });
  const face = { up: piece('button-close'), down: piece('button-close-pressed') };
  node.addComponent(ButtonDress, { face });
  if (onClick) node.on('click', onClick);
  return node;
}

/** The question mark that opens a rules window. */
export function helpButton(onClick?: () => void, name = 'Help'): Node {
  return plainButton('help', { name, size: 60, width: 72, onClick });
}

/** Another frame around the same caption, such as that of an offer which has a price from now on. */
export function setKind(node: Node, kind: ButtonKind): void {
  node.getComponent(ButtonDress)!.face = faceOf(KINDS[kind]);
}

/** An unavailable button looks grey and still clicks, so that its handler can say why it does nothing. */
export function setAvailable(node: Node, available: boolean): void {
  const component = node.getComponent(Button);
  if (!component) throw new Error(`"${node.name}" is no button.`);
  QBButton.setAvailable(component, available);
}
