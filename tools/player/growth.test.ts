/*
 * Plays the talents and the skills of one hero, whose gold, level and points are just scarce
 * enough that both success and refusal come up in turn. The amounts set in `beforeAll` are used up
 * step by step, so adding, removing or moving a step changes which answer the later ones get. The
 * second test goes on from the page where the first one stops.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Role } from '../../devserver/role';
import { travelTo } from '../../devserver/stageProgress';
import { text } from '../../src/core/text/text';
import { type RunningGame, startGame } from './game';
import { newHero } from './hero';
import type { Player, Words } from './player';

/**
 * Keys in the role's resources.
 */
const [GOLD, SKILL_POINTS] = [101, 999];

let game: RunningGame;
let role: Role;
let player: Player;

beforeAll(async () => {
  game = await startGame();
  ({ player, role } = await newHero(game, (hero) => {
    travelTo(hero);
    // One level short of what skill 10200 asks for.
    hero.profile.level = 9;
    // The gold pays for eight draws, 1 + 5 + 1 + 1, but not for five more. Of the four points one
    // counts as spent from the start, which leaves three.
    hero.goods.resources.set(SKILL_POINTS, 4).set(GOLD, 600);
  }));
  await player.tap('Camp');
}, 180_000);
afterAll(() => game?.stop(), 60_000);

test('draws talents, throws dice again, and goes on after the connection was lost', async () => {
  // Ends a draw and waits until the next can begin. The plus sign has to be read first, because
  // `press` stops as soon as its condition holds, and before the result is there it might hold too
  // early.
  const finish = async () => {
    await player.read('+');
    // Only once the points have arrived.
    await player.press('Confirm', ({ texts }) => !texts.includes(text('talent_finish')));
    await player.find('Single');
  };
  await player.tap('Single');
  // Too early: the dice are still moving.
  await player.tap('Confirm');
  await player.isTold(text('ui_animation_pending'));
  await player.read('1/1');
  // Uses the one new throw of a single draw, so the count falls from 1/1 to 0/1.
  await player.press('Die1', ({ texts }) => texts.includes('0/1'));
  await finish();

  await player.tap('Five');
  await player.read('3/3');
  await finish();

  await player.tap('Single');
  await player.read('1/1');
  // Cuts the connection in the middle of a draw.
  game.servers.game.closeSockets();
  await player.miss(text('talent_finish'));
  // Without the server no page is open but that of the stages.
  await player.press('Camp', ({ texts }) => texts.includes(text('talent_learn_one')));
  // 1 + 5 + 1 draws: the interrupted one counts, and none is left open.
  expect(role.talents).toMatchObject({ times: 7, draw: null });
  await player.tap('Single');
  await player.read('1/1');
  await finish();

  await player.tap('Five');
  await player.isTold(text('talent_gold_short'));
}, 300_000);

test('learns, meets every refusal, gives back, and has the skill in the next battle', async () => {
  const { switches } = game.servers;
  // Tries a skill that cannot be learned and expects this refusal. It waits until the window is
  // gone, so the next skill can be reached.
  const learn = async (skill: number, answer: Words) => {
    await player.tap(`Skill${skill}`);
    await player.tap('Upgrade');
    await player.isTold(answer);
    await player.tap('Close');
    await player.miss(text('skill_kind_upgrade'));
  };
  await player.tap('Skills');
  await player.read(text('skill_spent', { used: 1, total: 4 }));

  await learn(10200, text('skill_need_level', { level: 10, current: 9 }));
  await learn(10111, text('skill_need_parent', { name: '烈焰重击' }));
  await player.tap('Skill10110');
  // Slows the answer so that the second tap meets a request that is still pending.
  switches.misbehaviours.set('skill_upgrade', { delayMs: 1500 });
  await player.tap('Upgrade');
  await player.tap('Upgrade');
  await player.isTold(text('skill_pending'));
  await player.read('(1/3)');
  switches.behave();
  await player.tap('Close');
  // Refused because 10110 has been learned just before, so it cannot come earlier.
  await learn(10120, text('skill_exclusive', { name: '烈焰重击' }));

  role.profile.level = 10;
  await player.tap('Skill20100');
  // These two take the last points. Each level is read before the next tap, which would otherwise
  // find the request pending.
  for (const level of [1, 2]) {
    await player.tap('Upgrade');
    await player.read(`(${level}/5)`);
  }
  await player.tap('Upgrade');
  await player.isTold(text('skill_no_points'));
  await player.tap('Close');

  // Another preset has all its points, and gives them back by itself.
  await player.tap('Page2');
  await player.read(text('skill_spent', { used: 1, total: 4 }));
  await player.tap('Skill10200');
  await player.tap('Upgrade');
  await player.read('(1/5)');
  await player.tap('Close');
  await player.tap('Reset');
  await player.tap('Sure');
  // Back to 1, the point that counted as spent from the start. It cannot be given back, hence the
  // refusal of the next reset.
  await player.read(text('skill_spent', { used: 1, total: 4 }));
  await player.tap('Reset');
  await player.isTold(text('skill_nothing_reset'));
  // Learned again after the reset, so that the battle below has something to show.
  await player.tap('Skill10200');
  await player.tap('Upgrade');
  await player.read('(1/5)');
  await player.tap('Close');

  await player.tap('Stage');
  await player.tap('StartBattle');
  await player.read('跳斩');
}, 300_000);
