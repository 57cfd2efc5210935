/*
 * Plays the equipment page in a real browser as one hero, while the tests reach into the server's
 * `role` to set up what the player will find. Each test begins with the equipment page in front
 * and gives the hero fresh pieces through `own`; their levels, shown as "+7", are how the taps
 * find them. Outcomes are checked on the screen and often in `role` too. The browser, the hero and
 * the resources last from test to test, so a test has to end back on the equipment page with its
 * windows closed.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { STRENGTH_ADVERTISEMENT } from '../../devserver/advertisements';
import { bagHasRoom } from '../../devserver/equipment';
import { heroAttributes } from '../../devserver/heroAttributes';
import { addPiece, type Piece, randomPiece, strengthRow } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { passStage } from '../../devserver/stageProgress';
import { ResourceId } from '../../src/core/config/constants';
import { text } from '../../src/core/text/text';
import { type RunningGame, startGame } from './game';
import { newHero } from './hero';
import type { Player } from './player';

/** Alone: the button beside it has it among its words. */
const COMPOSE = new RegExp(`^${text('equipment_synthesize')}$`);
/**
 * Slot numbers as `randomPiece` takes them.
 */
const [WEAPON, RING] = [2, 6];
const FREE_ORE = 30004;
/** Opens the strengthening. */
const GATE = 1004;
/**
 * Nearly the two ends of what a random function returns. With 0 a strengthening here succeeds;
 * with 0.9999 it fails unless the chance is 100%.
 */
const [LUCK, MISFORTUNE] = [0, 0.9999];

/**
 * Shared by all tests; filled once in `beforeAll`.
 */
let game: RunningGame;
let player: Player;
let role: Role;
let account: string;
let random: () => number;

beforeAll(async () => {
  game = await startGame();
  ({ player, role, account } = await newHero(game, (hero) => {
    hero.profile.level = 20;
    passStage(hero, GATE, 10_000);
  }));
  // Kept so that a test can replace the server's random function and the original can be put back.
  ({ random } = role.game);
  await openEquipment();
}, 240_000);
// A test may end with a misbehaviour still set, as the one with the lost answer does.
beforeEach(() => game.servers.switches.behave());
// Also after a test that failed while the luck was fixed.
afterEach(() => {
  role.game.random = random;
});
// `game` is still undefined if the start itself failed.
afterAll(() => game?.stop(), 60_000);

async function openEquipment(): Promise<void> {
  await player.tap('Equipment');
  await player.find('Synthesize');
}

/**
 * The anchor and the slash keep 1 from matching "11/100". Worn pieces are not in this count.
 */
const countIs = (count: number) => player.read(new RegExp(`^${count}/`));

/** All that the player has from now on. Pieces are told apart by their levels. */
async function own(
  ...pieces: (readonly [level: number, quality: number, slot?: number])[]
): Promise<Piece[]> {
  // `worn` holds ids of pieces, so both are emptied together; otherwise it would name pieces that
  // are gone.
  role.equipment.pieces.clear();
  role.equipment.worn = [];
  const added = pieces.map(([level, quality, slot = RING]) => {
    const piece = addPiece(role, randomPiece(role.game, quality, slot));
    piece.strength = level;
    return piece;
  });
  // The pieces changed on the server alone. Refresh fetches them, and waiting for the count keeps
  // the next tap from landing on a piece of the old set.
  await player.tap('Refresh');
  await countIs(pieces.length);
  return added;
}

const hold = (resource: ResourceId, amount: number) => role.goods.resources.set(resource, amount);

const leaveDetail = () => player.leave(text('equipment_detail_power'));

test('wears, compares, takes off, locks and decomposes', async () => {
  await own([7, 2], [9, 3]);
  await player.tap('Forge');
  await player.isTold(text('stage_unavailable'));
  await player.tap('ring');
  await player.isTold(text('equipment_slot_empty', { slot: text('equip_ring') }));

  await player.tap('+7');
  await player.tap(text('equipment_wear'));
  await player.isTold(text('equipment_success'));
  // Two pieces less the worn one.
  await countIs(1);
  await player.tap('+9');
  await player.read(text('equipment_detail_worn'));
  await player.tap(text('equipment_detail_replace'));
  await player.isTold(text('equipment_success'));

  // The slot now holds the +9. Its detail is opened first, and the bag is filled behind it.
  await player.tap('ring');
  while (bagHasRoom(role)) addPiece(role, randomPiece(role.game, 1));
  await player.tap('Lock');
  // The new pieces were never announced to the page, so the full count is awaited before the ring
  // is taken off and refused.
  await player.read('100/100');
  await player.tap(text('equipment_take_off'));
  await player.isTold(text('equipment_full'));
  await leaveDetail();

  const [ring] = await own([6, 2]);
  await player.tap('+6');
  // The answer to the lock takes 1.5 seconds, which leaves time to tap another action while the
  // first is pending.
  game.servers.switches.misbehaviours.set('equip_lock_or_unlock', { delayMs: 1500 });
  await player.tap('Lock');
  await player.tap(text('equipment_decompose'));
  await player.isTold(text('equipment_busy'));
  await player.read(text('equipment_locked'));
  // From here on answers come at once, and the refusal is about the lock and no longer about the
  // pending request.
  game.servers.switches.behave();
  await player.tap(text('equipment_decompose'));
  await player.isTold(text('equipment_decompose_locked'));
  // The same button unlocks a locked piece.
  await player.tap('Lock');
  await player.miss(text('equipment_locked'));
  await player.tap(text('equipment_decompose'));
  await player.tap(text('common_confirm'));
  await player.takeReward();
  await player.read(text('equipment_bag_empty'));
  expect(role.equipment.pieces.has(ring!.id)).toBe(false);
}, 600_000);

test('composes piece by piece, with those that are filled in, and everything at once', async () => {
  // Seven pieces of quality 2, one of 3 and one of 8. The +9 is locked below, so six of quality 2
  // can be used.
  const pieces = await own([1, 2], [2, 2], [3, 2], [4, 2], [5, 2], [6, 2], [7, 3], [8, 8], [9, 2]);
  pieces[8]!.locked = true;
  await player.tap('Refresh');
  await player.read(text('equipment_locked'));
  // `sort` without a comparer orders numbers as text, which is right as long as qualities have one
  // digit.
  const qualities = () => [...role.equipment.pieces.values()].map(({ quality }) => quality).sort();

  await player.tap('Synthesize');
  await player.tap('Clear');
  await player.isTold(text('equipment_no_materials'));
  await player.tap('+8');
  await player.isTold(text('equipment_compose_max_quality'));
  await player.tap('+9');
  await player.isTold(text('equipment_protected'));
  // The first piece decides the quality: with a 2 chosen, the +7 of quality 3 is refused.
  await player.tap('+1');
  await player.tap('+7');
  await player.isTold(text('equipment_compose_quality'));
  // Holding opens the detail instead of choosing the piece, and there the lock is refused while a
  // composition is under way.
  await player.hold('+2');
  await player.tap('Lock');
  await player.isTold(text('equipment_finish_compose'));
  await leaveDetail();
  // With the +1 chosen before, these make five; the +6 is one too many.
  for (const level of [2, 3, 4, 5]) await player.tap(`+${level}`);
  await player.tap('+6');
  await player.isTold(text('equipment_compose_five'));
  await player.tap(COMPOSE);
  await player.takeReward();
  // Five of quality 2 became one of 3. The +6 and the locked +9 remain as the two of quality 2.
  expect(qualities()).toEqual([2, 2, 3, 3, 8]);
  // One unlocked piece of quality 2 and two of 3 are left, so neither button finds five alike.
  for (const button of ['Fill', 'Compose']) {
    await player.tap(button);
    await player.isTold(text('equipment_compose_five'));
  }
  await player.tap('Close');

  // All have level 0, since no single piece has to be found here.
  await own(...Array.from({ length: 15 }, () => [0, 1] as const));
  await player.tap('Synthesize');
  await player.tap(text('equipment_fill'));
  await player.tap(COMPOSE);
  await player.takeReward();
  // 15 less the five used leaves 10, and one of quality 2 is new.
  expect(qualities()).toEqual([...Array(10).fill(1), 2]);
  // This is the name of the button for everything at once, while `COMPOSE` matches the words on
  // the one for the chosen five. Ten pieces give two more of quality 2, and three of those are too
  // few to go on.
  await player.tap('Compose');
  await player.tap(text('common_confirm'));
  await player.takeReward();
  expect(qualities()).toEqual([2, 2, 2]);
  await player.tap('Close');
}, 600_000);

test('strengthens to success, failure and a lost level, with the help of advertisements and diamonds', async () => {
  const [sword, ring] = await own([12, 5, WEAPON], [3, 5]);
  // Fixes the server's roll for one attempt. The original function returns only after the outcome
  // is shown, because the roll happens when the request has reached the server.
  const strengthen = async (luck: number, outcome: string) => {
    role.game.random = () => luck;
    await player.tap('Strengthen');
    await player.isTold(new RegExp(`^${outcome}$`));
    role.game.random = random;
  };
  hold(ResourceId.IronOre, 100_000);
  hold(ResourceId.Diamond, 40);
  // Without this progress strengthening is closed; passing the stage again below opens it.
  role.stages.progress.delete(GATE);
  await player.tap('Refresh');
  await player.tap('+12');
  await player.tap('Strengthen');
  await player.isTold('功能未开启');
  passStage(role, GATE, 10_000);
  await leaveDetail();
  await player.tap('Refresh');
  await player.tap('+12');
  await player.tap('Strengthen');

  // After three, the first boost leaves one and the second uses it up, so later boosts have to be
  // paid with diamonds.
  role.advertisements.watched.set(STRENGTH_ADVERTISEMENT, 3);
  await player.tap('Boost');
  await player.isTold(text('strength_boost_success'));
  await player.read(text('strength_remaining', { times: 1 }));
  // Raised on the server so that the next boost reaches 100%, where even the worst roll succeeds.
  sword!.extraChance = 2300;
  await player.tap('Boost');
  await player.read('100%');
  await player.tap('Boost');
  await player.isTold(text('strength_probability_full'));
  await strengthen(MISFORTUNE, text('strength_success'));
  await player.read(text('strength_level', { level: 13 }));
  // The same roll fails now: the full chance was good for one attempt. At level 13 a failure costs
  // a level.
  await strengthen(MISFORTUNE, text('strength_result_dropped', { level: 12 }));

  await player.tap('Boost');
  await player.read(text('strength_diamond_title'));
  await player.tap(text('common_confirm'));
  await player.isTold(text('strength_boost_success'));
  // Forty diamonds paid for one boost and do not pay for the next.
  await player.tap('Boost');
  await player.tap(text('common_confirm'));
  await player.isTold(text('equipment_insufficient', { name: '钻石' }));
  // From a count of one, one more boost for diamonds goes through, and the one after it meets the
  // limit.
  role.equipment.diamondBoosts = 1;
  hold(ResourceId.Diamond, 40);
  await strengthen(LUCK, text('strength_success'));
  await player.tap('Boost');
  await player.tap(text('common_confirm'));
  await player.isTold(text('strength_boost_success'));
  await player.tap('Boost');
  await player.isTold(text('strength_no_times'));
  await player.tap('Close');
  await leaveDetail();

  await player.tap('+3');
  await player.tap('Strengthen');
  // Until the window is there, "Strengthen" is the button that opens it.
  await player.read(text('strength_level', { level: 3 }));
  // At level 3 a failure takes no level, unlike at 13.
  await strengthen(MISFORTUNE, text('strength_result_unchanged', { level: 3 }));
  // The sword went from 12 to 13, back to 12 and up to 13 again.
  expect([sword!.strength, ring!.strength]).toEqual([13, 3]);
  // Exactly the price of one attempt, so the next one finds no ore.
  hold(ResourceId.IronOre, strengthRow(ring!).cost[0]!.num);
  await strengthen(LUCK, text('strength_success'));
  // Without ore the way leads to the shop.
  await player.tap('Strengthen');
  await player.isTold(text('equipment_insufficient', { name: '铁矿石' }));
  await player.find(`Buy${FREE_ORE}`);
  // The shop is open now, and the next test expects the equipment page.
  await player.tap('Equipment');
}, 600_000);

test('finds out by itself what became of a strengthening whose answer was lost', async () => {
  hold(ResourceId.IronOre, 100_000);
  const [axe] = await own([7, 5, WEAPON]);
  await player.tap('+7');
  await player.tap('Strengthen');
  await player.read(text('strength_level', { level: 7 }));
  // The server does the work but its answer never comes, so the page has to learn the new level in
  // another way.
  game.servers.switches.misbehaviours.set('equip_strength', { silent: true });
  // A success is needed for certain, as the level after it is what the page is asked for.
  role.game.random = () => LUCK;
  await player.tap('Strengthen');
  await player.read(text('equipment_busy'));
  await player.miss(text('strength_level', { level: 7 }));
  role.game.random = random;
  // Repeats the touch until the +8 can be reached, since single touches may be lost while the page
  // recovers.
  await player.press('Equipment', ({ touchables }) =>
    touchables.some((touchable) => touchable.text === '+8'),
  );
  await player.tap('+8');
  await player.tap(text('equipment_wear'));
  await player.isTold(text('equipment_success'));
  expect(role.equipment.worn).toEqual([axe!.id]);
}, 600_000);

test('enlarges the bag as long as there are diamonds and room', async () => {
  // Enough for one enlargement and not for a second.
  hold(ResourceId.Diamond, 60);
  await own([7, 2]);
  await player.tap('Expand');
  await player.tap(text('common_confirm'));
  await player.read('1/105');
  await player.read(text('equipment_success'));
  await player.tap('Close');
  await player.tap('Expand');
  await player.tap(text('common_confirm'));
  await player.isTold(text('equipment_insufficient', { name: '钻石' }));
  // Each enlargement adds 5 to 100: one gives 105, and 30 give the 250 read below, where it ends.
  role.equipment.expansions = 30;
  await player.tap('Refresh');
  await player.read('1/250');
  await player.tap('Expand');
  await player.isTold(text('equipment_expand_max'));
}, 600_000);

test('begins each session without windows, and opens them with what is true now', async () => {
  hold(ResourceId.IronOre, 100_000);
  const [axe, ring] = await own([7, 5, WEAPON], [2, 3], [3, 3], [4, 3]);
  // The change is made after the kick and before the new login, so the page can know of it only
  // from what the new session loads.
  const loginAgain = async (change: () => void) => {
    game.servers.game.kick('换班了');
    await player.read('换班了');
    change();
    await player.tap(text('common_confirm'));
    await player.enterGame(account);
    await openEquipment();
  };

  await player.tap('+7');
  await player.tap('Strengthen');
  await player.read(text('strength_level', { level: 7 }));
  // The help lies over the strengthening and the detail, so three windows are open when the
  // session ends.
  await player.tap('Help');
  await player.read(text('strength_help_title'));
  await loginAgain(() => {
    axe!.strength = 9;
  });
  // This tap would not get through if one of the old windows were still in the way.
  await player.tap('+9');
  await player.tap('Strengthen');
  await player.read(text('strength_level', { level: 9 }));
  await player.tap('Close');
  await leaveDetail();

  await player.tap('Synthesize');
  // The +2 is chosen for composing and then deleted between the sessions, while the detail of
  // another piece is open.
  await player.tap('+2');
  await player.hold('+3');
  await player.read(text('equipment_detail_power'));
  await loginAgain(() => role.equipment.pieces.delete(ring!.id));
  await player.tap('Synthesize');
  // The +3 proves that the list has been filled; only then does the absence of "+2" mean anything.
  await player.find('+3');
  expect((await player.look()).texts).not.toContain('+2');
  // Nothing to clear: the earlier choice is gone too.
  await player.tap('Clear');
  await player.isTold(text('equipment_no_materials'));
  await player.tap('Close');

  // Worked out from the role at each call, so after ten more levels it expects the new number.
  const health = () => player.read(new RegExp(`^${heroAttributes(role).get(9)}$`));
  await player.tap('Details');
  await health();
  await loginAgain(() => {
    role.profile.level += 10;
  });
  await player.tap('Details');
  await health();
}, 600_000);
