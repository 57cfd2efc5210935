/*
 * Builds the settings popup: two volume rows, a field for redeem codes with its buttons, and a row
 * of entries at the bottom. The nodes are made first and then handed to SettingView, which holds
 * the behaviour. The tap handlers refer to that view before it exists, which works because they
 * read it only when tapped.
 */
import type { TextKey } from '../../core/text/builtInTexts';
import { Node } from '../../engine';
import { EditBox, Slider } from '../../engine/ui';
import {
  button,
  heading,
  iconPicture,
  input,
  label,
  line,
  listRow,
  put,
  row,
  slider,
  windowPanel,
} from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { SettingView } from './settingView';

export default function setting(): Node {
  const root = new Node('Setting', { width: 720, height: 1602 });
  const size = { width: 704, height: 808 } as const;
  const title = { key: 'setting_title' } as const;
  const panel = root.addChild(windowPanel({ ...size, title, onClose: () => view.onClickClose() }));
  // The rows are 130 apart and 116 high, which leaves 14 between them.
  const music = put(panel, volumeRow('music', 'setting_music'), 36, 66);
  const sound = put(panel, volumeRow('sound', 'setting_sound'), 36, 196);

  put(panel, heading({ key: 'setting_code' }, 600), 52, 333);
  const hint = { key: 'setting_code_placeholder' } as const;
  const code = put(panel, input({ width: 632, hint, endRoom: 124 }), 36, 394);
  const paste = {
    text: { key: 'setting_paste' },
    size: 26,
    onClick: () => void view.onClickPaste(),
  } as const;
  // Lies inside the field, in the end room kept clear of text: 632 - 124 = 508.
  const pasteButton = put(code, button('small', { name: 'Paste', ...paste }), 508, 5);
  const redeem = { text: { key: 'setting_redeem' }, width: 300, height: 100, size: 34 } as const;
  const onClick = () => void view.onClickExchange();
  // Centred in the panel: 202 + 300 + 202 = 704.
  const redeemButton = put(panel, button('primary', { name: 'Redeem', ...redeem, onClick }), 202, 498);

  put(panel, line(632), 36, 624);
  // Two or three, in the middle.
  const entries = put(panel, row({ name: 'Entries', width: 632, height: 112, gap: 10 }), 36, 650);
  // Three buttons of 204 and two gaps of 10 fill the 632 of the row exactly, so a wider button or
  // gap would no longer fit.
  const small = { width: 204, height: 112, size: 30, iconSize: 52, gap: 12 } as const;
  const announcement = {
    name: 'Announcement',
    icon: 'announcement',
    text: { key: 'common_announcement' },
  } as const;
  entries.addChild(button('secondary', { ...small, ...announcement, onClick: () => view.onClickAnn() }));
  const rename = { name: 'Rename', icon: 'pen', text: { key: 'setting_rename' } } as const;
  entries.addChild(button('secondary', { ...small, ...rename, onClick: () => view.onClickChangeName() }));
  const group = {
    size: 26,
    iconSize: 48,
    gap: 6,
    icon: 'group',
    text: { key: 'setting_join_group' },
  } as const;
  // The group values are spread after the small ones, so 26, 48 and 6 replace 30, 52 and 12 while
  // width and height stay the same.
  const join = button('secondary', {
    ...small,
    ...group,
    name: 'JoinGroup',
    onClick: () => void view.onClickJoinGroup(),
  });
  // Added in every case; the view hides it where no group can be joined.
  entries.addChild(join);

  // The rows and the code field are containers, so the slider and the edit box are looked up
  // inside them. The view relies on each being there.
  const view = root.addComponent(SettingView, {
    music: music.getComponentInChildren(Slider)!,
    sound: sound.getComponentInChildren(Slider)!,
    codeInput: code.getComponentInChildren(EditBox)!,
    redeemButton,
    pasteButton,
    btnJoinGroup: join,
    type: ViewType.POPUP,
  });
  root.addComponent(PopupLayout, { panel, extentHeight: size.height });
  return root;
}

/**
 * The kind serves both as the name of the node and as the name of its icon.
 */
function volumeRow(kind: 'music' | 'sound', key: TextKey): Node {
  const ground = listRow({ name: kind, width: 632, height: 116 });
  put(ground, iconPicture(kind, 60), 18, 26);
  // The label ends at 84 + 90 = 174, just before the slider at 178, which in turn ends at 598 of
  // 632.
  const words = { width: 90, height: 112, align: 'left', size: 28 } as const;
  put(ground, label('strong', { key }, words), 84, 0);
  put(ground, slider({ width: 420 }), 178, 18);
  return ground;
}
