/*
 * Shows how model, view model and view fit together in one popup. The model holds the lamps, the
 * view model turns them into texts for the rows, and the view shows those rows and sends the click
 * on the button back to the model. The prefab function builds the nodes and hands them to the
 * view, and the registration at the end makes it available under its key.
 */
import { BindModel, BindViewModel, ModelBase, ViewModelBase } from '../src/core/models';
import { Observable } from '../src/core/observable';
import { Node } from '../src/engine';
import { assets, registerPrefab } from '../src/engine/assets';
import {
  button,
  iconPicture,
  type ListNode,
  label,
  list,
  listRow,
  put,
  setText,
  showList,
  windowPanel,
} from '../src/ui/kit';
import { ViewBase } from '../src/ui/views/viewBase';
import { UIKey, ViewType } from '../src/ui/views/viewTypes';
import { PopupLayout } from '../src/ui/widgets/popupLayout';

// A small complete screen: a popup with a list and a button. In the game each of its three parts has a file of its
// own, and the prefab a row in `startup/screens.ts` in place of the last line here.

interface Lamp {
  readonly name: string;
  readonly lit: boolean;
}

class LampModel extends ModelBase {
  /**
   * Lamps 1, 4, 7 and so on up to 28 start lit, 10 of the 30.
   */
  readonly lamps = new Observable<readonly Lamp[]>(
    Array.from({ length: 30 }, (_, i) => ({ name: `灯 ${i + 1}`, lit: i % 3 === 0 })),
  );

  lightAll(): void {
    // Assigns a new array instead of changing lamps in place, since followers react to the new
    // value. Lamps already lit keep their object.
    this.lamps.value = this.lamps.value.map((lamp) => (lamp.lit ? lamp : { ...lamp, lit: true }));
  }
}

@BindModel(LampModel)
class LampViewModel extends ViewModelBase<LampModel> {
  readonly rows = new Observable<readonly { name: string; state: string }[]>([]);

  constructor() {
    super();
    this.follow(this.model.lamps, (lamps) => {
      this.rows.value = lamps.map(({ name, lit }) => ({ name, state: lit ? '亮' : '灭' }));
    });
  }
}

@BindViewModel(LampViewModel)
class LampView extends ViewBase<LampViewModel> {
  /**
   * Filled by the `addComponent` call in `lamps`, which passes nodes under these same names.
   */
  rows!: ListNode<{ name: string; state: string }>;
  light!: Node;

  protected override onCreate(): void {
    this.follow(this.viewModel.rows, (rows) => showList(this.rows, rows));
    this.own(this.light.on('click', () => this.viewModel.model.lightAll()));
  }
}

function lamps(): Node {
  const root = new Node('Lamps', { width: 720, height: 1602 });
  const panel = root.addChild(
    windowPanel({ width: 640, height: 900, title: '灯', onClose: () => void view.close() }),
  );
  const rows = put(panel, list({ width: 568, height: 640, row: lampRow }), 36, 90);
  const light = put(panel, button('primary', { text: '点亮' }), 200, 760);
  const view = root.addComponent(LampView, { type: ViewType.POPUP, rows, light });
  root.addComponent(PopupLayout, { panel, extentHeight: 900 });
  return root;
}

function lampRow() {
  const node = listRow({ width: 568, height: 96 });
  put(node, iconPicture('clock', 56), 24, 20);
  const name = put(node, label('strong', '', { width: 300, height: 40, align: 'left' }), 104, 28);
  const state = put(node, label('caption', '', { width: 80, height: 40, align: 'right' }), 460, 28);
  return {
    node,
    // Sets both texts on each call, so a row can be shown again with another lamp.
    show(lamp: { name: string; state: string }) {
      setText(name, lamp.name);
      setText(state, lamp.state);
    },
  };
}

export const Lamps = new UIKey('example', 'gallery');
assets.addBundle(Lamps.bundle);
registerPrefab(Lamps.bundle, Lamps.path, lamps);
