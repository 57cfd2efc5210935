import { BattleTeamId, isStrong } from '../sim/vocabulary';
import type { BattleActorView } from './actorView';
import type { TextBox } from './combatText';

/** Room that name and health take, from the lower edge of the bar. */
const HEIGHT = 36;
const NARROWEST = 88;
// What shows goes only when it is covered by more than this, and comes back only with some room around it, so
// that nothing flickers.
const TOLERATED = 6;
const ROOM = 16;
/** The opponent stands at arm's length, where there is no more. */
const OPPONENT_ROOM = 0;

/** The hero's head, which no name of a smaller figure may hide; it ends below the hero's own bar. */
const HEAD = { half: 14, height: 60, gap: 12 } as const;

const BAR = { half: NARROWEST / 2, height: 14 } as const;

interface Box {
  readonly left: number;
  readonly right: number;
  readonly bottom: number;
  readonly top: number;
}

const overlaps = (a: Box, b: Box, slack: number) =>
  Math.min(a.right, b.right) - Math.max(a.left, b.left) > slack &&
  Math.min(a.top, b.top) - Math.max(a.bottom, b.bottom) > slack;

const HERO_WEIGHT = 2;
const OPPONENT_WEIGHT = 1.5;

/** Who is read first: the hero, then whoever leads the enemies, then those who stand in front; clones last. */
function weight({ team, targetRank, summonColor }: BattleActorView): number {
  if (summonColor) return -1;
  if (team === BattleTeamId.Player) return HERO_WEIGHT;
  return isStrong(targetRank) ? 1 : 0;
}

/**
 * Where actors stand in a heap, their names and health bars would lie on one another and none could be read. Of
 * each heap only the first shows them. But how the hero's opponent fares is always seen: its name may give way, its
 * bar never. True when the order changed.
 */
export function uncoverNames(actors: Iterable<BattleActorView>, opponent?: BattleActorView): boolean {
  const shown: BattleActorView[] = [];
  const taken: Box[] = [];
  const order = [...actors].filter(({ dying }) => !dying).reverse();
  const rank = (view: BattleActorView) => (view === opponent ? OPPONENT_WEIGHT : weight(view));
  order.sort((a, b) => rank(b) - rank(a));
  let changed = false;
  for (const view of order) {
    const { root, annotationRoot, annotationY, nameLabel } = view;
    const half = Math.max(NARROWEST, nameLabel.textWidth) / 2;
    const { x } = root;
    const bottom = root.y + annotationY;
    const named = annotationRoot.active && nameLabel.node.active;
    const box = { left: x - half, right: x + half, bottom, top: bottom + HEIGHT };
    const slack = named ? TOLERATED : -(view === opponent ? OPPONENT_ROOM : ROOM);
    const covered = taken.some((other) => overlaps(box, other, slack));
    const visible = !covered || view === opponent;
    if (visible) {
      shown.push(view);
      taken.push(
        covered ? { left: x - BAR.half, right: x + BAR.half, bottom, top: bottom + BAR.height } : box,
      );
    }
    if (weight(view) === HERO_WEIGHT) {
      const top = bottom - HEAD.gap;
      taken.push({ left: x - HEAD.half, right: x + HEAD.half, bottom: top - HEAD.height, top });
    }
    nameLabel.node.active = !covered;
    if (annotationRoot.active === visible) continue;
    annotationRoot.setPosition(x, root.y);
    annotationRoot.active = visible;
    changed = true;
  }
  if (changed) for (const view of shown.reverse()) view.annotationRoot.moveToFront();
  return changed;
}

/** Where names can be read now. */
export function namesOf(actors: Iterable<BattleActorView>): TextBox[] {
  return [...actors]
    .filter(({ annotationRoot, nameLabel }) => annotationRoot.active && nameLabel.node.active)
    .map(({ root, annotationY, nameLabel }) => {
      const half = Math.max(NARROWEST, nameLabel.textWidth) / 2;
      return { x: root.x, y: root.y + annotationY + HEIGHT / 2, half, tall: HEIGHT / 2 };
    });
}
