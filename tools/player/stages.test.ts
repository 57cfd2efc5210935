/*
 * Plays stages and dungeons by tapping through the game's page, then checks the outcome in the
 * server's own records. One running game is shared by these tests, but each test gets a hero of
 * its own, prepared by the callback given to newHero. Taps and reads go through player, while role
 * is the same hero as the server holds him, so an assertion on role shows that what the page did
 * has reached the server.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { amountOf } from '../../devserver/goods';
import { travelTo } from '../../devserver/stageProgress';
import { TABLES } from '../../devserver/tables';
import { ResourceId } from '../../src/core/config/constants';
import { text } from '../../src/core/text/text';
import { type RunningGame, startGame } from './game';
import { armWell, fight, goBack, hurry, LOST, newHero, WON, wearPieces } from './hero';
import type { Sight } from './sight';

const SWEEP_TICKET = 202;
const nameOf = (stage: number) => TABLES.stages.get(stage)!.name;

let game: RunningGame;
beforeAll(async () => {
  game = await startGame();
}, 120_000);
afterAll(() => game?.stop(), 60_000);

test.each([
  ['by himself', false],
  ['by the skills that are tapped', true],
])(
  'the hero fights from stage 1 to stage 5 %s',
  async (_how, byHand) => {
    // What a player finds in the first battles.
    const { player, role } = await newHero(game, (hero) => wearPieces(hero, 2));
    for (let stage = 1001; stage <= 1005; stage++) {
      // The name must already stand on the page before the tap: after a victory, goBack has to end
      // at the next stage, not at the one just won.
      await player.read(nameOf(stage));
      await player.tap('StartBattle');
      // Done in the first battle only. The four battles after it get neither tap, so they depend
      // on the game keeping these choices.
      if (stage === 1001) {
        await hurry(player);
        if (!byHand) await player.tap('Auto');
      }
      expect(await fight(player, byHand), nameOf(stage)).toBe(WON);
      await goBack(player);
    }
    await player.read(nameOf(1006));
    expect(role.stages.frontier).toBe(1006);
    expect(player.complaints).toEqual([]);
  },
  900_000,
);

test('a lost battle can be tried again, and one can be left', async () => {
  const { player, role } = await newHero(game, (hero) => travelTo(hero, 1020));
  await player.tap('StartBattle');
  // The page has settings as well.
  await player.read(text('battle_mode'));
  await player.tap('Settings');
  await player.tap(text('fight_return'));
  await player.tap('StartBattle');
  await hurry(player);
  expect(await fight(player)).toBe(LOST);
  await goBack(player);
  await player.tap('StartBattle');
  expect(await fight(player)).toBe(LOST);
  await goBack(player);
  await player.read(nameOf(1020));
  // Neither the battle that was left nor the two lost ones may stay open at the server, and none
  // of them may move the frontier beyond 1020.
  expect([role.battles.current, role.stages.frontier]).toEqual([null, 1020]);
  expect(player.complaints).toEqual([]);
}, 300_000);

test('a victory is doubled, chests open, a stage is swept', async () => {
  const { player, role } = await newHero(game, armWell);
  await player.tap('StartBattle');
  await hurry(player);
  expect(await fight(player)).toBe(WON);
  // Read after the victory but before the extra reward, so only gold that comes from here on can
  // satisfy the comparison below.
  const gold = amountOf(role, ResourceId.Gold);
  await player.tap(text('battle_extra_rewards'));
  await player.takeReward();
  expect(amountOf(role, ResourceId.Gold)).toBeGreaterThan(gold);
  await goBack(player);
  // The victory has moved the page on to the next stage; the chests and the sweep checked here
  // belong to 1001.
  await player.tap('PreviousStage');
  for (const chest of ['Reward0', 'Reward40', 'Reward80']) {
    await player.tap(chest);
    await player.takeReward();
  }
  // One bit for each of the three chests: 1 + 2 + 4 = 7.
  expect(role.stages.progress.get(1001)!.claimed).toBe(7);
  await player.tap('Sweep');
  await player.takeReward();
  await player.read(text('stage_sweep_remaining_value', { count: 4 }));
  expect(player.complaints).toEqual([]);
}, 300_000);

test('both dungeons are fought, swept and refilled', async () => {
  const { player, role } = await newHero(game, (hero) => {
    travelTo(hero, 1011);
    armWell(hero);
    // A single attempt, so that the one fight uses it up and the advertisement is offered.
    hero.dungeons.get(1)!.attempts = 1;
    hero.goods.resources.set(SWEEP_TICKET, 1);
  });
  // Both cards have buttons of the same names, so press is told by position which one is meant.
  const [GOLD, MINE] = [0, 1];
  const inBattle = ({ texts }: Sight) => texts.includes(text('battle_mode'));
  await player.tap('Challenge');
  await player.read(text('dungeon_gold'));
  // The mine first: a card without attempts has another button.
  for (const card of [MINE, GOLD]) {
    await player.press('Challenge', inBattle, card);
    if (card === MINE) await hurry(player);
    expect(await fight(player)).toBe(WON);
    await goBack(player);
    await player.read(text('dungeon_gold'));
  }
  expect([...role.dungeons.values()].every(({ passedId }) => passedId > 0)).toBe(true);
  // The gold is used up: an advertisement brings new attempts. The easiest difficulty has been won.
  await player.tap('Advertisement');
  await player.read(text('dungeon_attempts', { remaining: 3, total: 3 }));
  const isEasiest = ({ texts }: Sight) => texts.includes(text('dungeon_first_difficulty'));
  await player.press('Previous', isEasiest, GOLD);
  await player.press('Sweep', ({ texts }) => texts.includes(text('reward_dismiss_hint')), GOLD);
  await player.takeReward();
  // The count goes from 1 to 0 by the fight, to 3 by the advertisement, and to 2 by the sweep.
  expect(role.dungeons.get(1)!.attempts).toBe(2);
  expect(player.complaints).toEqual([]);
}, 300_000);
