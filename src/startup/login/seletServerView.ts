/*
 * Shows the servers as a column of rows and passes a tap on one to the view model. Each published
 * list rebuilds the rows, fits the window and the panel to their number and marks the selected
 * one. The rows keep the order of the list, because highlight pairs the two by index.
 */
import { BindViewModel } from '../../core/models';
import type { Node } from '../../engine';
import { Label, type ScrollView } from '../../engine/ui';
import { highlightRow, label, listRow } from '../../ui/kit';
import { ViewBase } from '../../ui/views/viewBase';
import type { LoginServerEntry } from './seletServerModel';
import { SeletServerViewModel } from './seletServerViewModel';

export const ROW = { width: 468, height: 104, gap: 12 } as const;
/** More scroll. */
const MOST_ROWS = 7;
/** Between the list and the edges of the window. */
export const TOP = 72;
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
    // Followed first and loaded after, so that the list published by the load reaches render.
    this.follow(this.viewModel.serverList, (servers) => this.render(servers));
    this.viewModel.loadServerList();
  }

  private render(servers: readonly LoginServerEntry[]): void {
    for (const row of this.rows) row.destroy();
    this.rows = servers.map((server) => this.addRow(server));
    // Half a row at the end shows that there are more.
    const shown = servers.length > MOST_ROWS ? MOST_ROWS - 0.5 : Math.max(1, servers.length);
    // Each row brings a gap and the last one is taken off: 3 rows give 3 * 116 - 12 = 336, and 8
    // rows count as 6.5 and give 742.
    const height = shown * (ROW.height + ROW.gap) - ROW.gap;
    this.scroll.node.height = height;
    this.panel.height = TOP + height + BOTTOM;
    this.highlight();
  }

  private addRow({ id, name, serverUrl }: LoginServerEntry): Node {
    const { width, height } = ROW;
    const onClick = () => {
      // Not awaited: the selection is made before the first wait inside, so the highlight that
      // follows already shows it.
      void this.viewModel.seletServer(id, serverUrl);
      this.highlight();
    };
    const row = this.scroll.content!.addChild(listRow({ name, width, height, onClick }));
    row.addChild(label('strong', name, { width: width - 40, height: 96, size: 32 })).y = 2;
    return row;
  }

  private highlight(): void {
    const { serverList, selectedServer } = this.viewModel;
    for (const [i, server] of serverList.value.entries()) {
      // By identity, as the selection is an entry of this list: of two servers with one id only
      // the tapped one is marked.
      const selected = server === selectedServer;
      highlightRow(this.rows[i]!, selected);
      this.rows[i]!.getComponentInChildren(Label)!.color = selected ? SELECTED : NORMAL;
    }
  }
}
