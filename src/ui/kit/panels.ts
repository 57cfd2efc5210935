import { Node, type NodeProps } from '../../engine';
import { ColorField } from '../widgets/colorField';
import { closeButton } from './buttons';
import { pin, put } from './layout';
import { type PieceName, picture, piece } from './pictures';
import { fitWidth, label, type Words } from './text';
import { colors } from './theme';

export type PanelKind = 'window' | 'plate' | 'inner';

/**
 * A ground for other parts: `window` for windows, `plate` for what stands on a page, `inner` for the sunken fields
 * of lists and figures.
 */
export function panel(kind: PanelKind, props: NodeProps & { name?: string }): Node {
  return picture(piece(`panel-${kind}`), { name: 'Panel', ...props });
}

/** Any piece of the kit, stretched to a size. */
export function plate(name: PieceName, props: NodeProps & { name?: string } = {}): Node {
  return picture(piece(name), { name: 'Plate', ...props });
}

export interface WindowOptions {
  name?: string;
  width: number;
  height: number;
  title?: Words;
  /** With it there is a close button. */
  onClose?: () => void;
}

interface TitleOptions {
  /** For results. */
  large?: boolean;
  color?: string;
  width?: number;
}

/**
 * A window with its title on the upper edge and its close button in the corner. The parts are the children "Title"
 * and "Close".
 */
export function windowPanel({ name = 'Panel', width, height, title, ...options }: WindowOptions): Node {
  const ground = panel('window', { name, width, height });
  // Touches between the controls must not reach the mask, which would close the window.
  ground.blocksTouches = true;
  if (title !== undefined) {
    const bar = titleBar(title);
    pin(ground, bar, { centerX: 0, top: -bar.height / 2 });
  }
  if (options.onClose) pin(ground, closeButton(options.onClose), { right: 0, top: -22 });
  return ground;
}

/** Of the bar: longer ones would reach the close button. */
const LONGEST_TITLE = 480;

/** Grows with its words as far as there is room; after that they shrink. */
export function titleBar(
  words: Words,
  { large = false, color, width: least = large ? 528 : 340 }: TitleOptions = {},
): Node {
  const bar = plate(large ? 'title-bar-large' : 'title-bar', { name: 'Title', width: least });
  const text = bar.addChild(label(large ? 'display' : 'title', words, { color }));
  text.y = 2;
  const ends = large ? 120 : 170;
  const adjust = () => {
    bar.width = Math.max(least, Math.min(LONGEST_TITLE, text.width + ends));
    fitWidth(text, bar.width - ends);
  };
  text.on('size-changed', adjust);
  adjust();
  return bar;
}

/** A heading between two lines that end in lamplight. */
export function heading(words: Words, width: number, { gap = 220, name = 'Heading' } = {}): Node {
  const row = new Node(name, { width, height: 48 });
  const side = (width - gap) / 2;
  put(row, label('heading', words, { width: gap - 20, height: 48 }), side + 10, 0);
  put(row, plate('divider', { width: side }), 0, 12);
  put(row, plate('divider', { width: side }), width - side, 12).scaleX = -1;
  return row;
}

/** One colour over the whole node, such as the dimmed ground below a result. */
export function colorField(
  color: string,
  { name = 'Ground', ...props }: NodeProps & { name?: string } = {},
): Node {
  const node = new Node(name, props);
  node.addComponent(ColorField, { fillColor: color });
  return node;
}

/** A thin line between sections. */
export function line(width: number, color: string = colors.plate): Node {
  return colorField(color, { name: 'Line', width, height: 3 });
}
