import { CombatAttributeId } from '../src/battle/sim/attributes';
import { BATTLE_MELEE_CONTACT_RANGE, isStrong } from '../src/battle/sim/vocabulary';
import { rankOf } from '../src/modes/admission/affixDefinition';
import { TABLES, type WaveRow } from './tables';

const { AttackRange, MovementSpeed } = CombatAttributeId;

/** Units between neighbours, so that both can be seen. */
const APART = 42;
/** So many stand behind one another; behind the last the first place is free again. */
const PLACES = 4;
/** Whoever stood further away would fight out of sight. */
const FARTHEST = 330;
/** By this share each place is slower than the one before it. */
const SLOWER = 0.06;

/**
 * Monsters stop where their reach begins. Each gets one of its own, and a pace that keeps it apart on the way, so that
 * those of one side line up rather than stand inside one another.
 */
export class Lines {
  private readonly sides: readonly number[][] = [[], []];
  private count = 0;

  /** The attributes of the next monster. They come from the right and the left in turn. */
  place(row: WaveRow): ReadonlyMap<number, number> {
    const line = this.sides[this.count++ % 2]!;
    const attributes = new Map(TABLES.monsters.get(row.monster_id)!.attr.map(({ id, val }) => [id, val]));
    const own = attributes.get(AttackRange) || BATTLE_MELEE_CONTACT_RANGE;
    // The hero goes up to the strong, who keep the reach of their row.
    const strong = isStrong(rankOf(row.type));
    const place = strong ? own : freePlace(line, own);
    line.push(place);
    if (line.length === PLACES) line.shift();
    // Who digs comes up beside the hero if it has no reach, and out of sight otherwise.
    if (strong || place === BATTLE_MELEE_CONTACT_RANGE) return attributes;
    const pace = 1 + SLOWER * ((PLACES - 1) / 2 - Math.abs(place - own) / APART);
    return attributes
      .set(AttackRange, place)
      .set(MovementSpeed, Math.round(attributes.get(MovementSpeed)! * pace));
  }
}

/** The next one behind the monster's own, or before it where it would be out of sight. */
function freePlace(line: readonly number[], own: number): number {
  const isFree = (place: number) => line.every((taken) => Math.abs(taken - place) >= APART);
  let place = own;
  while (!isFree(place) && place < FARTHEST) place++;
  if (isFree(place)) return place;
  while (!isFree(place)) place--;
  return place;
}
