/*
 * Builds the mailbox popup as a tree of nodes and joins it to MailListView, which fills it. The
 * list, the hint for an empty mailbox and the two buttons are made first, because the view takes
 * them as its parts. Rows come from mailRow, which keeps one set of nodes and repaints it whenever
 * show is given a letter.
 */
import { MAIL_DAYS } from '../../core/config/constants';
import { text } from '../../core/text/text';
import { Node } from '../../engine';
import { Label } from '../../engine/ui';
import {
  button,
  colors,
  iconPicture,
  label,
  list,
  listRow,
  picture,
  piece,
  put,
  type Row,
  setText,
  windowPanel,
} from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { MailListView } from './mailListView';
import type { MailListItemData } from './mailListViewModel';

const PANEL = { width: 696, height: 1240 } as const;
const INK = {
  unread: { title: '#ffffff', time: '#b2b2b2' },
  read: { title: '#b2b2b2', time: '#8b8b8b' },
} as const;

export default function mailList(): Node {
  const root = new Node('MailList', { width: 720, height: 1602 });
  const title = { key: 'mail_title_label' } as const;
  // The view is made further down; the arrow reads it only when the window is closed, and by then
  // it is set.
  const panel = root.addChild(windowPanel({ ...PANEL, title, onClose: () => void view.close() }));
  put(
    panel,
    label('caption', text('mail_expiration', { days: MAIL_DAYS }), { width: 600, height: 40 }),
    48,
    50,
  );
  const mails = put(panel, list({ name: 'Mails', width: 672, height: 994, row: mailRow }), 12, 92);
  // Starts hidden; the view shows it when a refresh finds no letters.
  const empty = put(panel, new Node('Empty', { width: 400, height: 200, active: false }), 148, 460);
  put(empty, iconPicture('mail-read', 130, { grey: true, opacity: 130 }), 135, 0);
  put(
    empty,
    label('strong', { key: 'mail_empty' }, { width: 400, height: 40, color: colors.textSoft }),
    0,
    150,
  );
  const size = { width: 286, height: 98, size: 32 } as const;
  const deleteRead = button('secondary', { ...size, name: 'DeleteRead', text: { key: 'mail_delete_read' } });
  const claimAll = button('primary', { ...size, name: 'ClaimAll', text: { key: 'mail_claim_all' } });
  // The two buttons sit evenly: 50 + 286 ends at 336, 24 before the second, and 360 + 286 leaves
  // 50 of the 696.
  put(panel, deleteRead, 50, 1108);
  put(panel, claimAll, 360, 1108);
  const parts = { mails, empty, claimAll, deleteRead };
  const view = root.addComponent(MailListView, { ...parts, type: ViewType.POPUP });
  root.addComponent(PopupLayout, { panel, extentHeight: PANEL.height });
  return root;
}

function mailRow(): Row<MailListItemData> {
  // The tap handler reads this at the moment of the tap, so a row that was given other data opens
  // the new letter. Before the first show a tap does nothing.
  let mail: MailListItemData | null = null;
  const node = new Node('Mail', { width: 672, height: 142 });
  const ground = put(node, listRow({ width: 648, height: 130, onClick: () => mail?.onClick() }), 12, 10);
  // Both envelopes share one place; read is the opposite of unread, so exactly one is visible.
  const unread = put(ground, iconPicture('mail', 82), 21, 20);
  const read = put(ground, iconPicture('mail-read', 82), 21, 20);
  const line = { width: 400, align: 'left' } as const;
  const title = put(ground, label('strong', '', { ...line, height: 40, size: 28 }), 128, 22);
  const time = put(ground, label('caption', '', { ...line, height: 32 }), 128, 68);
  // The two chests share a place as well. A letter without rewards shows neither, and no letter
  // shows both, because a claimed one is no longer claimable.
  const chest = put(ground, iconPicture('chest', 88), 530, 18);
  const claimed = put(ground, iconPicture('chest-claimed', 88, { color: '#9a9a9a' }), 530, 18);
  put(claimed, iconPicture('check', 44), 52, 46);
  const dot = put(ground, picture(piece('badge-dot'), { name: 'Dot' }), 624, -8);
  return {
    node,
    show(data) {
      mail = data;
      const ink = data.unread ? INK.unread : INK.read;
      setText(title, data.title || text('mail_untitled'));
      setText(time, data.startTime);
      // Set for both states on every show, so a row that turns from unread to read does not keep
      // its white title.
      title.getComponent(Label)!.color = ink.title;
      time.getComponent(Label)!.color = ink.time;
      unread.active = data.unread;
      read.active = data.read;
      chest.active = data.haveReward;
      claimed.active = data.rewarded;
      // A letter that was read keeps its dot while rewards wait in it.
      dot.active = data.unread || data.haveReward;
    },
  };
}
