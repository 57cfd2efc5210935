/*
 * Plays battles in the finished game while the server misbehaves, and checks that the player
 * always gets back to a working start page. Both tests share one running game, but each begins
 * with a new hero. As the servers' tables, handlers and roles are objects within this process, the
 * tests change them directly and compare what the page shows with the role's own state.
 */
import { setTimeout } from 'node:timers/promises';
import { afterAll, beforeAll, beforeEach, test } from 'vitest';
import { bagHasRoom, bagPieces } from '../../devserver/equipment';
import { amountOf } from '../../devserver/goods';
import { HANDLERS } from '../../devserver/handlers';
import { addPiece, randomPiece } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { TABLES, type WaveRow } from '../../devserver/tables';
import { ResourceId } from '../../src/core/config/constants';
import { text } from '../../src/core/text/text';
import { seededRandom } from '../../src/net/testing/fakeTime';
import { type RunningGame, startGame } from './game';
import { armWell, fight, goBack, hurry, newHero } from './hero';
import type { Player } from './player';
import type { Sight } from './sight';

const CUTS = 50;

let game: RunningGame;
beforeAll(async () => {
  // Before the game starts, so that it never sees the longer table.
  shortenBattles();
  game = await startGame();
}, 120_000);
beforeEach(() => game.servers.switches.behave());
afterAll(() => game?.stop(), 60_000);

/** One group of monsters on each stage. */
function shortenBattles(): void {
  const waves = TABLES.waves as Map<number, WaveRow>;
  const stages = new Set<number>();
  // Keeps the first wave of each stage in the map's order: of waves 1, 2 and 3 for stages 7, 7 and
  // 8, wave 2 goes. A Map may lose entries while it is walked.
  for (const [id, { stage_id }] of waves) {
    if (stages.has(stage_id)) waves.delete(id);
    stages.add(stage_id);
  }
}

/** The page works, and says what the server says. */
const returnTo = (player: Player, role: Role): Promise<void> =>
  player.press('Exit', ({ texts, touchables }) => {
    const stage = TABLES.stages.get(role.stages.frontier)!.name;
    const amounts = [ResourceId.Gold, ResourceId.Stamina].map((id) => String(amountOf(role, id)));
    const start = touchables.find(({ name }) => name === 'StartBattle');
    return (
      start?.text.includes(text('fight_start')) === true &&
      [stage, ...amounts].every((words) => texts.includes(words))
    );
  });

test(`the connection may break at any of ${CUTS} moments of a battle`, async () => {
  const { player, role } = await newHero(game, (hero) => {
    armWell(hero);
    hero.goods.resources.set(ResourceId.Stamina, 900);
  });
  // One whole battle first, in which the speed is set, so that the one timed below is like those
  // that are cut.
  await player.tap('StartBattle');
  await hurry(player);
  await fight(player);
  await goBack(player);

  const begin = Date.now();
  await player.tap('StartBattle');
  await fight(player);
  const duration = Date.now() - begin;
  await returnTo(player, role);

  const random = seededRandom(20);
  const hasBegun = ({ texts }: Sight) =>
    [text('fight_entering'), text('battle_mode')].some((words) => texts.includes(words));
  for (let cut = 1; cut <= CUTS; cut++) {
    await player.press('StartBattle', hasBegun);
    // The seed gives the same fractions of a battle in each run. If a battle took 8000 ms, 0.25
    // cuts it after 2000 ms.
    await setTimeout(random() * duration);
    game.servers.game.closeSockets();
    await returnTo(player, role);
  }
}, 1_200_000);

test('whatever keeps the player from a battle, or ends it, is told in its own words', async () => {
  const { switches } = game.servers;
  const { player, role } = await newHero(game, armWell);
  const told = async (words: string) => {
    // Looks among `passed` as well as the texts now on the page, for words that may already be
    // gone.
    await player.press('StartBattle', ({ texts, passed }) => [...texts, ...passed].includes(words));
    await returnTo(player, role);
  };

  switches.misbehaviours.set('main_stage_enter', { refusal: '此关暂时封闭' });
  await told('此关暂时封闭');
  switches.behave();

  // Lets the stage be entered, but with a player who has no attributes. The answer is copied, not
  // changed, and the handler is put back afterwards because the table is shared.
  const admit = HANDLERS.main_stage_enter;
  HANDLERS.main_stage_enter = (...request) => {
    const admission = admit(...request);
    return { ...admission, player: { ...admission.player, attr_list: [] } };
  };
  await told(text('stage_player_attributes_missing'));
  HANDLERS.main_stage_enter = admit;

  // Here the battle has been admitted, and the page shows its own message in place of the server's
  // words.
  switches.misbehaviours.set('main_stage_kill_monster', { refusal: '不认识这只怪物' });
  await told(text('battle_load_failed'));
  switches.behave();

  // The page hears of the bag and of the stamina at once.
  const setStamina = async (amount: number) => {
    // Changes the role on the server, then waits until the page shows the new amount. By then it
    // knows of a changed bag too.
    role.goods.resources.set(ResourceId.Stamina, amount);
    await returnTo(player, role);
  };
  // Filled to the last place, so that the start is met by the question about room in the bag.
  while (bagHasRoom(role)) addPiece(role, randomPiece(role.game, 1));
  await setStamina(41);
  await player.press('StartBattle', ({ texts }) => texts.includes(text('shop_capacity_title')));
  await player.tap('Cancel');
  // Room again before stamina runs low, so that the next refusal can only be about stamina.
  for (const { id } of bagPieces(role)) role.equipment.pieces.delete(id);
  await setStamina(4);
  await told(text('stage_stamina_insufficient'));
}, 300_000);
