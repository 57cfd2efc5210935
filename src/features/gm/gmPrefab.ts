/*
 * Builds the node tree of the GM panel and hands the parts that take input or show output to
 * `GmUIView` on the root. Everything visible is placed on one window panel by left and top
 * offsets, so moving a row means moving its caption along with it.
 */
import type { TextKey } from '../../core/text/builtInTexts';
import { Node } from '../../engine';
import { EditBox } from '../../engine/ui';
import { button, colors, panel as ground, input, label, put, scrollText, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { GmUIView } from './gmView';

export default function gm(): Node {
  const root = new Node('GmUI', { width: 720, height: 1602 });
  const size = { width: 680, height: 874 } as const;
  const panel = root.addChild(windowPanel({ ...size, title: { key: 'gm_title' } }));
  const caption = (key: TextKey, top: number) =>
    put(panel, label('strong', { key }, { width: 560, height: 40, align: 'left' }), 36, top);

  caption('gm_command', 58);
  const command = input({ name: 'Command', width: 616, height: 80, hint: { key: 'gm_command_placeholder' } });
  put(panel, command, 32, 102);
  caption('gm_arguments', 198);
  const lines = {
    name: 'Arguments',
    width: 616,
    height: 160,
    hint: { key: 'gm_arguments_placeholder' },
  } as const;
  // The edit box itself is kept, not just its node, because `multiline` is set on it and the view
  // reads its text.
  const argumentLines = put(panel, input(lines), 32, 242).getComponentInChildren(EditBox)!;
  argumentLines.multiline = true;
  argumentLines.node.height -= 16;
  caption('gm_response', 418);
  put(panel, ground('inner', { name: 'Response', width: 616, height: 220 }), 32, 462);
  const response = scrollText('body', { width: 560, height: 192, color: colors.textSoft });
  // The text lies inside its ground with a margin of 28 at the sides and 14 above and below: the
  // ground spans 462 to 682, the text 476 to 668.
  put(panel, response, 60, 476);

  const look = { width: 260, height: 96, size: 30 } as const;
  const closeButton = button('secondary', { ...look, name: 'Close', text: { key: 'gm_close' } });
  const send = button('primary', { ...look, name: 'Send', text: { key: 'gm_send' } });
  put(panel, closeButton, 72, 702);
  // Both buttons together are centred: 72 + 260 leaves a gap of 16 before 348, and 348 + 260
  // leaves 72 at the right of the 680 wide panel.
  put(panel, send, 348, 702);
  put(panel, label('caption', { key: 'gm_shortcut_hint' }, { width: 600, height: 36 }), 40, 810);

  root.addComponent(GmUIView, {
    command: command.getComponentInChildren(EditBox)!,
    argumentLines,
    send,
    closeButton,
    response,
    type: ViewType.POPUP,
  });
  root.addComponent(PopupLayout, { panel, extentHeight: size.height });
  return root;
}
