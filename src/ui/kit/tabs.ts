import { Component, Node } from '../../engine';
import { Label, Sprite } from '../../engine/ui';
import { QBButton } from '../widgets/qbButton';
import { put } from './layout';
import { picture, piece } from './pictures';
import { label, type Words } from './text';
import { colors } from './theme';

export interface Tab<Name extends string = string> {
  /** Also the name of the tab's node. */
  readonly name: Name;
  readonly text: Words;
  /** Its page does not exist yet; it can still be tapped. */
  readonly toCome?: boolean;
}

/** Shows which tab is chosen; choosing is the screen's decision. */
export class TabBar<Name extends string = string> extends Component {
  tabs: readonly Node[] = [];
  #selected: Name | null = null;

  get selected(): Name | null {
    return this.#selected;
  }
  set selected(name: Name | null) {
    this.#selected = name;
    for (const tab of this.tabs) {
      const chosen = tab.name === name;
      const face = tab.child('Face')!;
      face.getComponent(Sprite)!.frame = piece(chosen ? 'tab-selected' : 'tab');
      // The chosen tab is higher and closes the line on which all stand.
      face.set({ height: chosen ? 86 : 74, y: chosen ? 3 : 1 });
      const words = tab.child('Label')!;
      words.y = chosen ? 3 : 2;
      const text = words.getComponent(Label)!;
      text.color = chosen ? colors.textTitle : colors.textSoft;
      text.fontSize = chosen ? 28 : 26;
      if (chosen) tab.moveToFront();
    }
  }
}

export interface TabsOptions<Name extends string> {
  name?: string;
  tabs: readonly Tab<Name>[];
  selected?: Name;
  /** Of the whole bar with its line. */
  width: number;
  tabWidth?: number;
  /** Where the first tab begins. */
  start?: number;
  gap?: number;
  /** The player tapped a tab. Set `selected` of the node's `TabBar` when the page follows. */
  onSelect: (name: Name) => void;
}

const TAB_BAR_HEIGHT = 92;

/** Tabs on a line. Each is a child with the name of its tab. */
export function tabs<Name extends string>(options: TabsOptions<Name>): Node {
  const {
    name = 'Tabs',
    width,
    tabWidth = 160,
    start = 20,
    gap = 8,
    selected = options.tabs[0]?.name,
  } = options;
  const bar = new Node(name, { width, height: TAB_BAR_HEIGHT });
  put(bar, picture(piece('tab-rail'), { name: 'Rail', width }), 0, 78);
  const nodes = options.tabs.map((tab, place) => {
    const node = new Node(tab.name, { width: tabWidth, height: 80 });
    node.addChild(picture(piece('tab'), { name: 'Face', width: tabWidth }));
    const words = node.addChild(label('strong', tab.text, { width: tabWidth - 24, height: 66 }));
    if (tab.toCome) words.opacity = 150;
    node.addComponent(QBButton, { transition: 'none' });
    node.on('click', () => options.onSelect(tab.name));
    return put(bar, node, start + place * (tabWidth + gap), 4);
  });
  const component = bar.addComponent(TabBar, { tabs: nodes });
  component.selected = selected ?? null;
  return bar;
}

export interface ChoiceOptions {
  name?: string;
  width: number;
  height?: number;
  chosen?: boolean;
  onClick?: () => void;
}

/** One of several choices side by side; `setChosen` marks the one that holds. */
export function choice(
  text: Words,
  { name = 'Choice', width, height = 72, chosen, onClick }: ChoiceOptions,
): Node {
  const node = picture(piece('choice'), { name, width, height });
  node.addChild(label('strong', text, { width: width - 24, height: height - 8 }));
  node.addComponent(QBButton);
  if (onClick) node.on('click', onClick);
  setChosen(node, chosen === true);
  return node;
}

export function setChosen(node: Node, chosen: boolean): void {
  node.getComponent(Sprite)!.frame = piece(chosen ? 'choice-on' : 'choice');
  node.child('Label')!.getComponent(Label)!.color = chosen ? colors.textTitle : colors.textSoft;
}
