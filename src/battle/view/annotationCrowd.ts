import { BattleRank, BattleTeamId } from '../sim/vocabulary';
import type { BattleActorView } from './actorView';

/** Room that name and health take, from the lower edge of the bar. */
const HEIGHT = 36;
const NARROWEST = 88;
/** What shows goes only when it is covered by more than this, so that nothing flickers. */
const TOLERATED = 14;

interface Box {
  readonly view: BattleActorView;
  readonly left: number;
  readonly right: number;
  readonly bottom: number;
}

/** Who is read first: the hero, then whoever leads the enemies, then those who stand in front; clones last. */
function weight({ team, targetRank, summonColor }: BattleActorView): number {
  if (summonColor) return -1;
  if (team === BattleTeamId.Player) return 2;
  return targetRank === BattleRank.Boss || targetRank === BattleRank.Leader ? 1 : 0;
}

/**
 * Where actors stand in a heap, their names and health bars would lie on one another and none could be read. Of
 * each heap only the first shows them. True when the order changed.
 */
export function uncoverNames(actors: Iterable<BattleActorView>): boolean {
  const shown: Box[] = [];
  const order = [...actors].filter(({ dying }) => !dying).reverse();
  order.sort((a, b) => weight(b) - weight(a));
  let changed = false;
  for (const view of order) {
    const { root, annotationRoot, annotationY, nameLabel } = view;
    const half = Math.max(NARROWEST, nameLabel.textWidth) / 2;
    const { x } = root;
    const bottom = root.y + annotationY;
    const slack = annotationRoot.active ? TOLERATED : 0;
    const covered = shown.some(
      (box) =>
        Math.min(box.right, x + half) - Math.max(box.left, x - half) > slack &&
        Math.abs(box.bottom - bottom) < HEIGHT - slack,
    );
    if (!covered) shown.push({ view, left: x - half, right: x + half, bottom });
    if (annotationRoot.active === !covered) continue;
    annotationRoot.setPosition(x, root.y);
    annotationRoot.active = !covered;
    changed = true;
  }
  if (changed) for (const { view } of shown.reverse()) view.annotationRoot.moveToFront();
  return changed;
}
