import { Component, Node, type Undo } from '../../engine';
import type { SpriteFrame } from '../../engine/assets';
import { Button, Layout, Sprite } from '../../engine/ui';
import { QBButton } from '../widgets/qbButton';
import { type IconName, iconPicture, type PieceName, picture, piece } from './pictures';
import { label, textOf, type Words } from './text';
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

/** Shows a button held down: another frame, and its content a little lower. */
class PressedLook extends Component {
  up: SpriteFrame | null = null;
  down: SpriteFrame | null = null;
  content: Node | null = null;
  drop = 0;
  #stop: Undo = () => {};
  #isDown = false;

  override onEnable(): void {
    this.#stop = this.node.on('pressed', (down) => this.#show(down));
  }

  override onDisable(): void {
    this.#stop();
    this.#show(false);
  }

  #show(down: boolean): void {
    if (down === this.#isDown) return;
    this.#isDown = down;
    const sprite = this.node.getComponent(Sprite);
    if (sprite) sprite.frame = down ? this.down : this.up;
    if (this.content) this.content.y += down ? -this.drop : this.drop;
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
  if (options.icon) content.addChild(iconPicture(options.icon, options.iconSize ?? 44));
  if (options.text !== undefined) content.addChild(caption(look.text, options.text, width, size));
  for (const part of options.more ?? []) content.addChild(part);
  node.addChild(content);
  node.addComponent(QBButton, { transition: 'none' });
  node.addComponent(PressedLook, {
    up: piece(look.piece),
    down: piece(look.pressed),
    content,
    drop: look.drop,
  });
  if (options.onClick) node.on('click', options.onClick);
  return node;
}

function caption(style: TextStyleName, words: Words, width: number, size?: number): Node {
  const text = label(style, words, { size });
  // Longer words of another language shrink instead of leaving the button.
  const room = width - 32;
  if (text.width > room) text.setScale(room / text.width);
  return text;
}

interface RowOptions {
  name?: string;
  width: number;
  height: number;
  y?: number;
  gap?: number;
  justify?: 'start' | 'center' | 'end';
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
  node.addComponent(Layout, { kind: 'horizontal', spacingX: gap, justify, cross: 'center' });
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
  node.addChild(typeof shown === 'string' ? iconPicture(shown, size, props) : picture(shown, props));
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
export function closeButton(onClick: () => void, name = 'Close'): Node {
  const node = picture(piece('button-close'), { name });
  node.addComponent(QBButton, { transition: 'none' });
  node.addComponent(PressedLook, { up: piece('button-close'), down: piece('button-close-pressed') });
  node.on('click', onClick);
  return node;
}

/** The question mark that opens a rules window. */
export function helpButton(onClick: () => void, name = 'Help'): Node {
  return plainButton('help', { name, size: 60, width: 72, onClick });
}

/** An unavailable button looks grey and still clicks, so that its handler can say why it does nothing. */
export function setAvailable(node: Node, available: boolean): void {
  const pressable = node.getComponent(Button);
  if (!pressable) throw new Error(`"${node.name}" is no button.`);
  QBButton.setAvailable(pressable, available);
  for (const sprite of node.getComponentsInChildren(Sprite)) sprite.grey = !available;
  const text = textOf(node);
  if (!text) return;
  const kind = Object.values(KINDS).find((one) => piece(one.piece) === node.getComponent(PressedLook)?.up);
  text.color = available && kind ? textStyles[kind.text].color : colors.textSoft;
  text.outlineWidth = available && kind ? textStyles[kind.text].outline / 2 : textStyles.button.outline / 2;
}
