import { BindViewModel } from '../../core/models';
import { Node } from '../../engine';
import { EditBox, type Label } from '../../engine/ui';
import { button, input, label, pin, put, setAvailable, textOf, windowPanel } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { MAX_PLAYER_NAME_LENGTH, ReNameViewModel } from './renameModel';

/** A new name for the player, or how long that has to wait. */
@BindViewModel(ReNameViewModel)
export class ReNameView extends ViewBase<ReNameViewModel> {
  nickNameEditBox!: EditBox;
  tip!: Label;
  btnSure!: Node;
  btnRandom!: Node;
  btnClose!: Node;

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    this.own(this.btnSure.on('click', () => this.rename()));
    this.own(this.btnRandom.on('click', () => this.suggest()));
    this.own(this.btnClose.on('click', () => void this.close()));
    this.refreshRenameState();
    this.schedule(() => this.refreshRenameState(), 1);
  }

  private rename(): void {
    if (!this.viewModel.requestRename(this.nickNameEditBox.text)) this.refreshRenameState();
  }

  private suggest(): void {
    const name = this.viewModel.getRandomName();
    if (name) this.nickNameEditBox.text = name;
  }

  /** The button answers a click in both states. */
  private refreshRenameState(): void {
    this.tip.text = this.viewModel.tipText;
    setAvailable(this.btnSure, this.viewModel.canRename);
  }
}

export default function buildReNameView(): Node {
  const root = new Node('ReName', { width: 720, height: 1602 });
  const ground = windowPanel({ width: 620, height: 420, title: { key: 'rename_title' }, closable: true });
  pin(root, ground, { centerX: 0, centerY: 15 });
  const name = input({
    name: 'Name',
    width: 548,
    height: 92,
    hint: { key: 'rename_placeholder' },
    size: 28,
    endRoom: 130,
    maxLength: MAX_PLAYER_NAME_LENGTH,
  });
  put(ground, name, 36, 70);
  const random = button('small', {
    name: 'Random',
    text: { key: 'rename_random' },
    icon: 'die-5',
    width: 136,
    height: 76,
    size: 26,
    iconSize: 36,
    gap: 6,
  });
  put(ground, random, 440, 78);
  const tip = put(ground, label('caption', '', { name: 'Tip', width: 580, height: 40 }), 20, 180);
  const sure = button('primary', {
    name: 'Sure',
    text: { key: 'common_confirm' },
    width: 300,
    height: 104,
    size: 38,
  });
  put(ground, sure, 160, 266);
  root.addComponent(PopupLayout, { panel: ground, extentHeight: 520 });
  root.addComponent(ReNameView, {
    type: ViewType.POPUP,
    nickNameEditBox: name.getComponentInChildren(EditBox)!,
    tip: textOf(tip) as Label,
    btnSure: sure,
    btnRandom: random,
    btnClose: ground.child('Close')!,
  });
  return root;
}
