import { BindViewModel } from '../../core/models';
import { Node } from '../../engine';
import { ClipMask, Label, Layout, ScrollView } from '../../engine/ui';
import { highlightRow, label, listRow, panel, pin, titleBar } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import { ViewType } from '../../ui/views/viewTypes';
import { PopupLayout } from '../../ui/widgets/popupLayout';
import type { LoginServerEntry } from './seletServerModel';
import { SeletServerViewModel } from './seletServerViewModel';

const ROW = { width: 468, height: 104, gap: 12 } as const;
/** More scroll. */
const MOST_ROWS = 7;
/** Between the list and the edges of the window. */
const TOP = 72;
const BOTTOM = 50;

const NORMAL = '#ffffff';
const SELECTED = '#ffdf60';

/** The servers of the game by their names. A tap enters one. */
@BindViewModel(SeletServerViewModel)
export class SeletServerView extends ViewBase<SeletServerViewModel> {
  panel!: Node;
  scroll!: ScrollView;

  private rows: readonly Node[] = [];

  override get MaskOpacity(): number {
    return 0.7;
  }

  protected override onCreate(): void {
    this.follow(this.viewModel.serverList, (servers) => this.render(servers));
    this.viewModel.loadServerList();
  }

  private render(servers: readonly LoginServerEntry[]): void {
    for (const row of this.rows) row.destroy();
    this.rows = servers.map((server) => this.addRow(server));
    const shown = Math.min(MOST_ROWS, Math.max(1, servers.length));
    const height = shown * (ROW.height + ROW.gap) - ROW.gap;
    this.scroll.node.height = height;
    this.panel.height = TOP + height + BOTTOM;
    this.highlight();
  }

  private addRow({ id, name }: LoginServerEntry): Node {
    const { width, height } = ROW;
    const onClick = () => {
      void this.viewModel.seletServer(id);
      this.highlight();
    };
    const row = this.scroll.content!.addChild(listRow({ name, width, height, onClick }));
    row.addChild(label('strong', name, { width: width - 40, height: 96, size: 32 })).y = 2;
    return row;
  }

  private highlight(): void {
    const { serverList, selectedServerId } = this.viewModel;
    for (const [i, { id }] of serverList.value.entries()) {
      const selected = id === selectedServerId;
      highlightRow(this.rows[i]!, selected);
      this.rows[i]!.getComponentInChildren(Label)!.color = selected ? SELECTED : NORMAL;
    }
  }
}

export default function buildSeletServerView(): Node {
  const root = new Node('SeletServerView', { width: 720, height: 1602 });
  const ground = root.addChild(panel('window', { width: 540, height: 342 }));
  ground.blocksTouches = true;
  pin(ground, titleBar({ key: 'login_server_current' }), { centerX: 0, top: -42 });
  const window = new Node('Servers', { width: ROW.width, height: 220 });
  pin(ground, window, { centerX: 0, top: TOP });
  window.addComponent(ClipMask);
  const content = window.addChild(new Node('Content', { width: ROW.width }));
  content.addComponent(Layout, { kind: 'vertical', spacingY: ROW.gap, fitNode: true });
  const scroll = window.addComponent(ScrollView, { content });
  root.addComponent(PopupLayout, { panel: ground, extentHeight: 940 });
  root.addComponent(SeletServerView, { type: ViewType.POPUP, panel: ground, scroll });
  return root;
}
