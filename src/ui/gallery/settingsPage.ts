/*
 * Builds the gallery's settings window out of kit parts: two volume rows, a code field with its
 * buttons, and a row of three small buttons. Stage page, dark field and window are added in that
 * order, so that each lies over the one before. Nothing here is wired to real settings.
 */
import { Node } from '../../engine';
import {
  button,
  colorField,
  heading,
  iconPicture,
  input,
  label,
  line,
  listRow,
  put,
  slider,
  windowPanel,
} from '../kit';
import { stagePage } from './stagePage';

const nothing = () => {};

/** A window over a page that the mask has darkened. */
export function settingsPage(): Node {
  const page = new Node('Page', { width: 720, height: 1602 });
  put(page, stagePage(), 0, 0);
  put(page, colorField('rgba(9,10,18,0.7)', { width: 720, height: 1602 }), 0, 0);

  const title = { key: 'setting_title' } as const;
  // Centred across the page: (720 - 704) / 2 = 8. Content 632 wide at 36 leaves the same margin on
  // both sides.
  const panel = put(page, windowPanel({ width: 704, height: 808, title, onClose: nothing }), 8, 400);
  put(panel, volumeRow('music', 0.72), 36, 66);
  put(panel, volumeRow('sound', 0.45), 36, 196);
  put(panel, heading({ key: 'setting_code' }, 600), 52, 333);
  const code = put(
    panel,
    input({ width: 632, hint: { key: 'setting_code_placeholder' }, endRoom: 124 }),
    36,
    394,
  );
  // Starts at 632 - 124 = 508, just where the room kept free at the field's end begins.
  put(code, button('small', { name: 'Paste', text: { key: 'setting_paste' }, size: 26 }), 508, 5);
  const redeem = { text: { key: 'setting_redeem' }, width: 300, height: 100, size: 34 } as const;
  put(panel, button('primary', { name: 'Redeem', ...redeem }), 202, 498);
  put(panel, line(632), 36, 624);

  // Three buttons of 204 with gaps of 10 fill the 632: they start at 36, 250 and 464, and the last
  // ends at 668.
  const small = { width: 204, height: 112, size: 30, iconSize: 52, gap: 12 } as const;
  put(
    panel,
    button('secondary', { ...small, icon: 'announcement', text: { key: 'stage_announcement' } }),
    36,
    650,
  );
  put(panel, button('secondary', { ...small, icon: 'pen', text: { key: 'setting_rename' } }), 250, 650);
  const group = { ...small, size: 26, iconSize: 48, gap: 6 } as const;
  put(panel, button('secondary', { ...group, icon: 'group', text: { key: 'setting_join_group' } }), 464, 650);
  return page;
}

/**
 * `kind` picks both the icon and the text key, so a further kind needs one of each.
 */
function volumeRow(kind: 'music' | 'sound', progress: number): Node {
  const row = listRow({ width: 632, height: 116 });
  put(row, iconPicture(kind, 60), 18, 26);
  put(
    row,
    label('strong', { key: `setting_${kind}` }, { width: 90, height: 112, align: 'left', size: 28 }),
    84,
    0,
  );
  put(row, slider({ width: 420, progress }), 178, 18);
  return row;
}
