import type { TextKey } from '../../core/text/builtInTexts';
import { Node } from '../../engine';
import { Label, type LabelFit, RichText } from '../../engine/ui';
import { LocalizedLabel } from '../widgets/localizedLabel';
import { colors, type TextStyle, type TextStyleName, textStyles } from './theme';

/** What is written on a part: a text as it stands, or the key of one, which then follows the language. */
export type Words = string | { readonly key: TextKey; readonly params?: string };

export interface LabelOptions {
  name?: string;
  /** Without a size the node takes the text's. */
  width?: number;
  height?: number;
  align?: 'left' | 'center' | 'right';
  vertical?: 'top' | 'middle' | 'bottom';
  color?: string;
  /** Another letter size in the same style. */
  size?: number;
  /** Lines end at the width. */
  wrap?: boolean;
  /** With a size given, letters shrink until the text fits, unless told otherwise. */
  fit?: LabelFit;
}

/** Text in one of the project's styles. */
export function label(style: TextStyleName, words: Words = '', options: LabelOptions = {}): Node {
  const { name = 'Label', width, height, align = 'center', vertical = 'middle', wrap = false } = options;
  const node = new Node(name, { width: width ?? 0, height: height ?? 0 });
  const fit = options.fit ?? (width === undefined ? 'text' : height === undefined ? 'height' : 'shrink');
  const look = textLook(textStyles[style], options.color, options.size);
  // A row of text may be told to be lower than its line: the letters themselves still fit.
  if (height && !wrap) look.lineHeight = Math.min(look.lineHeight, height);
  node.addComponent(Label, { ...look, fit, wrap, alignX: align, alignY: vertical });
  setText(node, words);
  return node;
}

/** Text with colours and sizes of its own inside; see `RichText` for the tags. */
export function richLabel(
  style: TextStyleName,
  words: Words = '',
  options: Omit<LabelOptions, 'fit' | 'wrap' | 'height'> = {},
): Node {
  const { name = 'Label', width = 0, align = 'center', vertical = 'middle' } = options;
  const node = new Node(name);
  const look = textLook(textStyles[style], options.color, options.size);
  node.addComponent(RichText, { ...look, maxWidth: width, alignX: align, alignY: vertical });
  setText(node, words);
  return node;
}

/** A style as the members of a text component. */
export function textLook(style: TextStyle, color: string = style.color, size = style.size) {
  return {
    font: style.font,
    fontSize: size,
    lineHeight: Math.round((style.line * size) / style.size),
    weight: style.weight,
    color,
    outlineColor: colors.outline,
    // Half of the stroke lies under the letters.
    outlineWidth: style.outline / 2,
  };
}

/** Changes what a label says, or the caption of a button, tab or badge. */
export function setText(node: Node, words: Words): void {
  const target = textOf(node);
  if (!target) throw new Error(`"${node.name}" shows no text.`);
  const localized = target.node.getComponent(LocalizedLabel);
  if (typeof words === 'string') {
    // A text set by hand holds: the language must not bring the old one back.
    if (localized) localized.key = '';
    target.text = words;
  } else {
    // Written at once, so that whoever builds the screen can measure it.
    (localized ?? target.node.addComponent(LocalizedLabel)).assign({ params: '', ...words }).refresh();
  }
}

/** Words of any length in a narrow place: letters keep their height and stand closer together. */
export function narrowLabel(
  style: TextStyleName,
  room: number,
  options: Omit<LabelOptions, 'width'> = {},
): Node {
  const node = label(style, '', options);
  node.on('size-changed', () => {
    node.scaleX = Math.min(1, room / Math.max(1, node.width));
  });
  return node;
}

/** Makes words smaller that are wider than their room. */
export function fitWidth(node: Node, room: number): void {
  node.setScale(Math.min(1, room / Math.max(1, node.width)));
}

export function textOf(node: Node): Label | RichText | null {
  return node.getComponentInChildren(Label) ?? node.getComponentInChildren(RichText);
}
