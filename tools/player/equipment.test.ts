import { afterAll, beforeAll, expect, test } from 'vitest';
import { FIRST_ACCOUNT } from '../../devserver/loginGateway';
import { addPiece, randomPiece } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { TABLES } from '../../devserver/tables';
import { ResourceId } from '../../src/core/config/constants';
import { text } from '../../src/core/text/text';
import { type RunningGame, startGame } from './game';

let game: RunningGame;
beforeAll(async () => {
  game = await startGame();
}, 120_000);
afterAll(() => game?.stop(), 60_000);

test('a player dresses, locks, strengthens, composes and decomposes', async () => {
  const player = await game.newPlayer();
  const role = game.servers.game.roleOf(String(FIRST_ACCOUNT), 1001);
  furnish(role);
  await player.write('Account', 'smith');
  await player.tap(text('login_enter_game'));
  await player.tap('长明灯');
  await player.read(/^守灯人/);

  await player.tap('Equipment');
  await player.tap('+7');
  await player.tap(text('equipment_wear'));
  await player.read('5/100');

  await player.tap('ring');
  await player.tap('Strengthen');
  await player.tap('Boost');
  await player.read(text('strength_remaining', { times: 4 }));
  const { random } = role.game;
  role.game.random = () => 0;
  await player.tap('Strengthen');
  await player.read(text('strength_level', { level: 8 }));
  await player.miss(new RegExp(`^${text('strength_success')}$`));
  role.game.random = () => 0.9999;
  await player.tap('Strengthen');
  await player.read(text('strength_result_dropped', { level: 7 }));
  await player.miss(text('strength_result_dropped', { level: 7 }));
  role.game.random = random;
  await player.tap('Close');
  await player.tap(text('equipment_take_off'));
  await player.read('6/100');

  await player.tap('Lock');
  await player.read(text('equipment_locked'));
  await player.tap(text('equipment_decompose'));
  await player.read(text('equipment_decompose_locked'));
  await player.tap('Lock');
  await player.miss(text('equipment_locked'));
  await player.tap(text('equipment_decompose'));
  await player.tap(text('common_confirm'));
  await player.read('5/100');
  await player.read(text('reward_dismiss_hint'));
  await player.tap('Mask');
  await player.miss(text('reward_dismiss_hint'));

  await player.tap('Synthesize');
  await player.tap(text('equipment_fill'));
  await player.tap('Fill');
  await player.read('1/100');
  expect([...role.equipment.pieces.values()].map(({ quality }) => quality)).toEqual([3]);
}, 600_000);

/** Six rings, and all that it takes to work on them. */
function furnish(role: Role): void {
  role.equipment.pieces.clear();
  role.equipment.worn = [];
  for (let level = 2; level < 8; level++) addPiece(role, randomPiece(role.game, 2, 6)).strength = level;
  role.goods.resources.set(ResourceId.IronOre, 100000);
  // Nobody has to show this player around.
  for (const { group } of TABLES.guideSteps.values()) role.guide.add(group);
  role.stages.progress.set(1004, { best: 10000, claimed: 0 });
}
