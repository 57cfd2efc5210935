import { sameContent } from '../../base/sameContent';
import { Node } from '../../engine';
import { Prefab } from '../../engine/assets';
import { ClipMask, ScrollView } from '../../engine/ui';
import { Item, QBScrollView } from '../widgets/qbScrollView';
import { type LabelOptions, richLabel, setText } from './text';
import type { TextStyleName } from './theme';

/** A row of a list: its node, made once and used for many elements, and how it shows one. */
export interface Row<T> {
  readonly node: Node;
  show(element: T): void;
}

export interface ListOptions<T> {
  name?: string;
  width: number;
  height: number;
  /** Rows in a line, scaled to fill the width; as many as fit when not given. */
  columns?: number;
  row: () => Row<T>;
}

/** A node that scrolls elements of one type; `showList` fills it. */
export type ListNode<T> = Node & { readonly elementType?: T };

class ListRow<T> extends Item<T> {
  row!: Row<T>;

  override init(element: T): void {
    this.row.show(element);
  }
}

/** A scrolling list of equal rows, with nodes only for those in sight. */
export function list<T>({ name = 'List', width, height, columns = 0, row }: ListOptions<T>): ListNode<T> {
  const node = new Node(name, { width, height });
  node.addComponent(ClipMask);
  const content = node.addChild(new Node('Content', { width, anchorY: 1, y: height / 2 }));
  const itemPrefab = new Prefab(() => {
    const made = row();
    made.node.addComponent(ListRow<T>, { row: made });
    return made.node;
  });
  node.addComponent(QBScrollView<T>, { content, window: node, itemPrefab, columns });
  return node;
}

/** Rows whose element says what it said before stay as they are: replace elements, never change them. */
export function showList<T>(node: ListNode<T>, elements: readonly T[], fromTop = false): void {
  const view = listOf(node);
  const { data } = view;
  const kept = elements.map((element, at) => (sameContent(element, data[at]) ? data[at]! : element));
  view.updateData(kept, false, fromTop);
}

/** For scrolling to an element and for the guide. */
export function listOf<T>(node: ListNode<T>): QBScrollView<T> {
  return node.getComponent(QBScrollView<T>)!;
}

/**
 * Shows each element with a child of its own. Children are made once and serve whatever comes later; those that are
 * not needed are hidden.
 */
export function showEach<T>(
  parent: Node,
  elements: readonly T[],
  make: () => Node,
  show: (child: Node, element: T, at: number) => void,
): void {
  for (const [at, element] of elements.entries()) {
    const child = parent.children[at] ?? parent.addChild(make());
    child.active = true;
    show(child, element, at);
  }
  for (const child of parent.children.slice(elements.length)) child.active = false;
}

/** A window onto parts of any height: they belong into its `content`, which hangs from the window's upper edge. */
export function scroller(name: string, width: number, height: number): ScrollView {
  const node = new Node(name, { width, height });
  node.addComponent(ClipMask);
  const content = node.addChild(new Node('Content', { width, height, anchorY: 1, y: height / 2 }));
  return node.addComponent(ScrollView, { content });
}

export interface ScrollTextOptions extends Pick<LabelOptions, 'align' | 'color' | 'size'> {
  name?: string;
  width: number;
  height: number;
}

/** A window onto text of any length, which scrolls when it is too long; `showScrollText` fills it. */
export function scrollText(style: TextStyleName, options: ScrollTextOptions): Node {
  const { name = 'Text', width, height, align = 'left', ...look } = options;
  const { node, content } = scroller(name, width, height);
  const words = richLabel(style, '', { ...look, width, align, vertical: 'top' });
  content!.addChild(words);
  const adjust = () => {
    content!.height = Math.max(node.height, words.height);
    words.y = (words.anchorY - 1) * words.height;
  };
  words.on('size-changed', adjust);
  node.on('size-changed', adjust);
  adjust();
  return node;
}

/** Marked-up text, from its beginning. */
export function showScrollText(node: Node, markup: string): void {
  setText(node, markup);
  node.getComponent(ScrollView)!.scrollToTop();
}
