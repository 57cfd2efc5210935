/*
 * Builds the popup frame that the activity windows share: panel, room for the pages, column names,
 * hint and retry button. The view component is added first, since the handlers and the head
 * callback refer to it. The finished nodes are then assigned to the view, together with whatever
 * the head callback has made for the particular window.
 */
import type { TextKey } from '../../core/text/builtInTexts';
import { Node } from '../../engine';
import { button, label, listFade, plate, put, windowPanel } from '../../ui/kit';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import { ActivityWindowView } from './activityWindowView';

const PANEL = { width: 704, height: 1336 } as const;

interface ActivityPanelOptions {
  readonly name: string;
  readonly title: TextKey;
  /** Name of the second column of rewards. */
  readonly extra: TextKey;
  /** Upper and lower edge of the pages. */
  readonly content: { readonly top: number; readonly bottom: number };
  /** What this window has above its pages. */
  readonly head: (
    panel: Node,
    view: ActivityWindowView,
  ) => Pick<ActivityWindowView, 'phase'> & Partial<ActivityWindowView>;
}

/** What the windows of both activities have in common. */
export function activityPanel({ name, title, extra, content, head }: ActivityPanelOptions): Node {
  const root = new Node(name, { width: 720, height: 1602 });
  const view = root.addComponent(ActivityWindowView, { type: ViewType.POPUP, _isMaskClickable: true });
  const onClose = () => void view.dismiss();
  const panel = root.addChild(windowPanel({ ...PANEL, title: { key: title }, onClose }));
  const { top, bottom } = content;
  // Spans the two edges: a top of 300 and a bottom of 1200 give a height of 900, with the fade
  // starting 70 above the lower edge, at 1130.
  const contentRoot = put(panel, new Node('Content', { width: 704, height: bottom - top }), 0, top);
  put(panel, listFade(652), 26, bottom - 70);
  const columnHeaders = put(panel, new Node('ColumnHeaders', { width: 704, height: 44 }), 0, top - 8);
  // Width 232 and the offsets 170 and 416 are those of the claim buttons in activityCardRow;
  // change them together or the names leave their columns.
  const column = { width: 232, height: 44 } as const;
  put(columnHeaders, label('strong', { key: 'activity_regular' }, { ...column, name: 'Regular' }), 170, 0);
  put(columnHeaders, label('strong', { key: extra }, { ...column, name: 'Extra' }), 416, 0);
  // Starts inactive and centred: (704 - 600) / 2 = 52.
  const hint = put(
    panel,
    plate('toast', { name: 'Hint', width: 600, height: 56, active: false }),
    52,
    bottom - 66,
  );
  hint.addChild(label('label', '', { width: 560, height: 48, size: 24 }));
  const retry = button('small', {
    name: 'Retry',
    icon: 'refresh',
    iconSize: 36,
    text: { key: 'activity_retry' },
    width: 200,
    // Looks up the view model when clicked, not while the panel is being built.
    onClick: () => view.viewModel.reload(),
  });
  put(panel, retry, 252, 1240);
  // The result of head is spread last, so it wins over a common node of the same name. Its type
  // requires at least phase.
  view.assign({ contentRoot, columnHeaders, hint, retry, ...head(panel, view) });
  root.addComponent(PopupLayout, { panel, extentHeight: PANEL.height });
  return root;
}
