import { clamp } from '../../base/clamp';
import type { Node } from '../../engine';
import { Alignment } from '../../engine/ui';

/** Between the header and the navigation of the main screen. */
export const CONTENT = { width: 720, height: 1320 } as const;
/** Short screens first lose the room above the boss and between the parts, and then all becomes smaller. */
const SHORTEST = 1012;
/** The room below parts, up to this height above the foot, and how much of it can go. */
const GAPS = [
  { top: 58, spare: 20 },
  { top: 210, spare: 20 },
  { top: 368, spare: 12 },
] as const;
/** Where the sides are full, the steps to the next stages stand beside those that go farther, not above them. */
const STEPS = { column: 1240, right: 112, down: 92 } as const;
const STAMP_RAISED = 92;
/**
 * So far the boss comes up before the picture follows him, for its lamps to stay clear of the steps below them; and
 * from where on it goes all the way, because the chests would cover them.
 */
const LAMPS = { free: 111, covered: 200 } as const;

/** The parts of the stage page that stand on its foot, one above the other; on short screens they close ranks. */
export class StageRanks {
  /** With the places that they have when there is room. */
  private readonly parts: readonly { readonly part: Node; readonly x: number; readonly y: number }[];

  constructor(private readonly content: Node) {
    this.parts = content.children
      .filter((part) => !part.getComponent(Alignment))
      .map((part) => ({ part, x: part.x, y: part.y }));
  }

  /** Tells how far the picture behind them goes up. */
  fit(room: number): number {
    const { content } = this;
    content.height = clamp(room, SHORTEST, CONTENT.height);
    const missing = CONTENT.height - content.height;
    const share = missing / (CONTENT.height - SHORTEST);
    const given = (y: number) =>
      GAPS.reduce((sum, { top, spare }) => (y > top ? sum + spare * share : sum), 0);
    for (const { part, x, y } of this.parts) part.setPosition(x, y - given(y));
    if (content.height < STEPS.column) this.moveSteps();
    /** Of the boss. */
    const raised = missing - given(CONTENT.height);
    return raised > LAMPS.covered ? raised : Math.max(0, raised - LAMPS.free);
  }

  private moveSteps(): void {
    const [back, next, stamp] = ['PreviousStage', 'NextStage', 'PassedStamp'].map(
      (name) => this.content.child(name)!,
    );
    back!.setPosition(back!.x + STEPS.right, back!.y - STEPS.down);
    next!.setPosition(next!.x - STEPS.right, next!.y - STEPS.down);
    stamp!.y += STAMP_RAISED;
  }
}
