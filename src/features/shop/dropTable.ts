/*
 * Shows the chances of a chest in two columns inside a bubble, whose pointer can be moved along
 * its upper edge. `render` comes first, because it sets the height by the number of drops, and
 * `place` computes the position and the parts of the bubble from that height. `dropTable` cuts the
 * parts from one drawing and ties the cuts to the component.
 */
import { clamp } from '../../base/clamp';
import { Component, Node } from '../../engine';
import type { SpriteFrame } from '../../engine/assets';
import { label, picture, piece, setText, textOf } from '../../ui/kit';
import type { ShopChestState } from './shopPageState';
import { shopQualityColor } from './state/shopTexts';

const WIDTH = 620;
const ROW = 32;
/** Height of the bubble's upper edge with its pointer. */
const EDGE = 26;
const POINTER = 35;
/** From the right end of the bubble to its pointer, as it was drawn. */
const POINTER_FROM_RIGHT = 40.5;
const SCREEN = { half: 360, margin: 16 } as const;

type Drop = ShopChestState['probabilities'][number];

/** What can be in a chest, in a bubble that points at the question mark. */
export class DropTable extends Component {
  body!: Node;
  topLeft!: Node;
  pointer!: Node;
  topRight!: Node;
  /**
   * Row `at` belongs to drop `at`; rows are kept from one render to the next.
   */
  private readonly rows: Node[] = [];

  render(drops: readonly Drop[]): void {
    // An empty list still gets the height of one line. Five drops make three lines and a height of
    // 104 + 96 = 200.
    const lines = Math.max(1, Math.ceil(drops.length / 2));
    this.node.height = 104 + ROW * lines;
    // `splice` takes the surplus rows off the end of the list and returns them, so that no
    // destroyed row is used again below.
    for (const row of this.rows.splice(drops.length)) row.destroy();
    for (const [at, { name, quality, chance }] of drops.entries()) {
      const row = this.rows[at] ?? this.node.addChild(dropRow());
      this.rows[at] = row;
      // Even places go left, odd ones right. Three lines stand at 27, -5 and -37, evenly about -5.
      row.set({ x: at % 2 === 0 ? -145 : 145, y: (ROW / 2) * (lines - 1) - 5 - ROW * Math.floor(at / 2) });
      setText(row.child('Name')!, name);
      textOf(row.child('Name')!)!.color = shopQualityColor(quality);
      setText(row.child('Chance')!, chance);
    }
  }

  /** Below a point of the window, and within its edges. */
  place(pointerX: number, top: number): void {
    const { node } = this;
    // 360 - 16 - 310 = 34, so the bubble's middle moves at most 34 to either side.
    const edge = SCREEN.half - SCREEN.margin - WIDTH / 2;
    node.set({
      x: clamp(pointerX - (WIDTH / 2 - POINTER_FROM_RIGHT), -edge, edge),
      y: top - node.height / 2,
    });
    // Taken after the clamp, so the pointer stays at the asked point even when the bubble could
    // not follow.
    const x = pointerX - node.x;
    const y = (node.height - EDGE) / 2;
    this.body.set({ height: node.height - EDGE, y: -EDGE / 2 });
    const left = x - POINTER / 2;
    const right = x + POINTER / 2;
    // The three upper parts together are as wide as the bubble. With the pointer at 269.5, the
    // left one is 562 wide, the pointer 35 and the right one 23, which makes 620.
    this.topLeft.set({ width: left + WIDTH / 2, x: (left - WIDTH / 2) / 2, y });
    this.pointer.set({ x, y });
    this.topRight.set({ width: WIDTH / 2 - right, x: (right + WIDTH / 2) / 2, y });
  }
}

function dropRow(): Node {
  const row = new Node('Row', { width: 250, height: ROW });
  const look = { width: 150, height: 36, size: 25 } as const;
  row.addChild(label('strong', '', { ...look, name: 'Name', align: 'left' })).x = -50;
  row.addChild(label('strong', '', { ...look, name: 'Chance', align: 'right' })).x = 50;
  return row;
}

/** The bubble is one drawing, cut so that its pointer can stand anywhere on its edge. */
export function dropTable(): DropTable {
  const node = new Node('Probability', { width: WIDTH, height: 200 });
  const bubble = piece('tooltip');
  const borders = { left: 0, right: 0, top: 0, bottom: 0 };
  const cuts: SpriteFrame[] = [];
  const part = (name: string, cut: SpriteFrame) => {
    cuts.push(cut);
    return node.addChild(picture(cut, { name }));
  };
  // The body is as wide as the three upper cuts together: 126 + 35 + 23 = 184.
  const body = bubble.cut(0, EDGE, 184, 206, { ...borders, left: 18, right: 58, bottom: 24 });
  const table = node.addComponent(DropTable, {
    body: part('Body', body).set({ width: WIDTH }),
    topLeft: part('TopLeft', bubble.cut(0, 0, 126, EDGE, { ...borders, left: 18 })),
    pointer: part('Pointer', bubble.cut(126, 0, POINTER, EDGE)),
    topRight: part('TopRight', bubble.cut(161, 0, 23, EDGE, { ...borders, right: 18 })),
  });
  // The cuts are made for this table alone, so the component that uses them also has to release
  // them.
  table.own(() => {
    for (const cut of cuts) cut.destroy();
  });
  return table;
}
