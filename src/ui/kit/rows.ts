import { Node, type NodeProps } from '../../engine';
import { Sprite } from '../../engine/ui';
import { QBButton } from '../widgets/qbButton';
import { put } from './layout';
import { type IconName, iconPicture, picture, piece } from './pictures';
import { label } from './text';

/** A row of a list; `highlightRow` marks one that is chosen or has something to claim. */
export function listRow(
  props: NodeProps & { name?: string; highlighted?: boolean; onClick?: () => void },
): Node {
  const { name = 'Row', highlighted = false, onClick, ...rest } = props;
  const node = picture(piece('list-row'), { name, ...rest });
  highlightRow(node, highlighted);
  if (onClick) {
    node.addComponent(QBButton, { zoom: 0.98 });
    node.on('click', onClick);
  }
  return node;
}

export function highlightRow(node: Node, highlighted: boolean): void {
  node.getComponent(Sprite)!.frame = piece(highlighted ? 'list-row-selected' : 'list-row');
}

export interface PillOptions {
  name?: string;
  width: number;
  text?: string;
  /** Shows a plus at the end; the whole pill is then the button. */
  onAdd?: () => void;
}

/** An amount with its icon over the left end. `setText` changes the amount. */
export function pill(icon: IconName, options: PillOptions): Node {
  const { name = 'Pill', width, text = '', onAdd } = options;
  const iconSize = 52;
  // The icon hangs over the pill; the node spans both, and enough height for a finger.
  const hang = Math.round(iconSize * 0.42);
  const node = new Node(name, { width: width + hang, height: onAdd ? 72 : iconSize });
  const middle = node.height / 2;
  put(node, picture(piece('pill'), { name: 'Ground', width }), hang, middle - 25);
  put(node, iconPicture(icon, iconSize), 0, middle - iconSize / 2);
  const textLeft = iconSize + 2;
  const textWidth = node.width - textLeft - (onAdd ? 50 : 12);
  put(node, label('number', text, { width: textWidth, height: 50 }), textLeft, middle - 25);
  if (onAdd) {
    put(node, picture(piece('pill-plus'), { name: 'Plus' }), node.width - 44, middle - 23);
    node.addComponent(QBButton, { zoom: 0.97 });
    node.on('click', onAdd);
  }
  return node;
}

/** The soft lower end of a scrolling list. */
export function listFade(width: number): Node {
  return picture(piece('fade'), { name: 'Fade', width });
}
