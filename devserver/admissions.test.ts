/*
 * Fights one battle after another until every collected piece, affix and skill has taken part in
 * at least one. A News set holds the names still missing: a collector role fills it, wearNews and
 * learnNews read it to equip and train each new hero, and the test strikes off what the hero
 * brought once the fight has ended. Striking off comes last, so both choices of a round rest on
 * the same set.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { numberToLong } from '../src/base/longValue';
import { addResource, SKILL_POINT } from './goods';
import { HANDLERS } from './handlers';
import { fight } from './headlessBattle';
import { addPiece, type Piece, pieceOf, SLOTS, wornPieces } from './pieces';
import { Refusal } from './requests';
import { type Role, randomOf } from './role';
import { learnedSkills } from './skills';
import { TABLES } from './tables';
import { newTestRole } from './testRole';

// Only records the calls, which still reach the console; the test reads them at its end.
beforeEach(() => {
  vi.spyOn(console, 'warn');
});
afterEach(() => vi.restoreAllMocks());

/** Pieces for a slot, of which the one with most news is worn. */
const CHOICE = 40;
const STAGE = 1010;

/** What no battle has had so far. */
class News {
  readonly left = new Set<string>();

  add(...things: string[]): void {
    for (const thing of things) this.left.add(thing);
  }

  see(...things: string[]): void {
    for (const thing of things) this.left.delete(thing);
  }

  countIn(things: readonly string[]): number {
    return things.filter((thing) => this.left.has(thing)).length;
  }
}

/**
 * The prefixes keep apart ids from different tables that may share a number.
 */
const thingsOf = ({ baseId, affixes }: Piece) => [
  `piece ${baseId}`,
  ...affixes.map((affix) => `affix ${affix.baseId}`),
];

function newHero(seed: number): Role {
  const role = newTestRole(seed);
  role.profile.level = 60;
  role.stages.frontier = STAGE;
  addResource(role, SKILL_POINT, 1000);
  for (const { id, max_lv } of TABLES.talents.values()) role.talents.levels.set(id, max_lv);
  return role;
}

const piecesFor = ({ game }: Role, slot: number) => {
  const rows = [...TABLES.equipment.values()].filter((row) => row.slot === slot);
  return Array.from({ length: CHOICE }, () => pieceOf(game, randomOf(game, rows).id));
};

function wearNews(role: Role, news: News): void {
  for (const slot of SLOTS) {
    const worth = (piece: Piece) => news.countIn(thingsOf(piece));
    // The strict comparison keeps the first piece on a tie, so a random piece is worn when none
    // brings news.
    const piece = addPiece(
      role,
      piecesFor(role, slot).reduce((a, b) => (worth(b) > worth(a) ? b : a)),
    );
    HANDLERS.equip_wear_or_take_off(role, { id: numberToLong(piece.id), action_type: 1 });
  }
}

function learnNews(role: Role, news: News): void {
  const learn = (skill_id: number) => {
    // A refusal only means that this skill cannot be learned now; other errors must still fail the
    // test.
    try {
      return HANDLERS.skill_upgrade(role, { page_id: 1, skill_id }).ret === 1;
    } catch (error) {
      if (error instanceof Refusal) return false;
      throw error;
    }
  };
  HANDLERS.skill_reset(role, { page_id: 1 });
  /** With all that leads to it, before others exclude it. */
  const reach = (id: number): void => {
    const parent = TABLES.skills.get(id)!.parent_skill_id;
    if (parent) reach(parent);
    learn(id);
  };
  const skills = [...TABLES.skills.keys()];
  for (const id of skills) if (news.countIn([`skill ${id}`])) reach(id);
  // Spends what is left: some stops at the first success and the loop starts over from the first
  // skill, until a whole pass learns nothing.
  while (skills.some(learn));
}

test('every battle that the server can admit begins with all that belongs to it, and ends', () => {
  const news = new News();
  const collector = newHero(1);
  // 40 rounds of 40 pieces make 1600 draws for each slot; only what was drawn here is asked for
  // later.
  for (let round = 0; round < 40; round++)
    for (const slot of SLOTS) news.add(...piecesFor(collector, slot).flatMap(thingsOf));
  // The tree's arcanes come with weapons.
  for (const { id, skill_type } of TABLES.skills.values()) if (skill_type < 401) news.add(`skill ${id}`);
  // A tiny collection would let the loop below pass without proving much.
  expect(news.left.size).toBeGreaterThan(200);

  let battles = 0;
  while (news.left.size > 0 && battles < 80) {
    // Heroes get seeds from 2 on, since the collector has 1.
    const role = newHero(++battles + 1);
    wearNews(role, news);
    learnNews(role, news);
    const admission = HANDLERS.main_stage_enter(role, { stage_id: STAGE });
    const { result } = fight(role, admission, TABLES.stages.get(STAGE)!);
    expect(['victory', 'defeat']).toContain(result.outcome);
    news.see(...wornPieces(role).flatMap(thingsOf));
    news.see(...[...learnedSkills(role).keys()].map((id) => `skill ${id}`));
  }
  expect([...news.left]).toEqual([]);
  // Whatever does not fit the client's tables is left out with a warning.
  expect(vi.mocked(console.warn).mock.calls).toEqual([]);
});
