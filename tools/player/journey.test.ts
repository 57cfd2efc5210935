/*
 * Walks one strong and rich hero through the main pages of the game, opening windows and doing one
 * main action in many of them. `visit` does the opening, checking and closing, and can be nested
 * for windows that open from others. All tests share one page, and each starts where the one
 * before has ended. The last line then looks back over the whole session for warnings and errors.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { addPiece, randomPiece, SLOTS } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { travelTo } from '../../devserver/stageProgress';
import { TABLES } from '../../devserver/tables';
import { MAIL_DAYS, ResourceId } from '../../src/core/config/constants';
import { text } from '../../src/core/text/text';
import { type RunningGame, startGame } from './game';
import { hurry, newHero, wearPieces } from './hero';
import type { Player, Words } from './player';

// Past every screen and every main action once. What can go wrong on each is played by the other files.

let game: RunningGame;
let player: Player;

/** Somebody for whom everything is open, and no battle is long. */
function prepare(role: Role): void {
  // Progress, level and pieces of quality 6 together make the battle short enough for `read`,
  // which waits a minute at most.
  travelTo(role, 1006);
  role.profile.level = 20;
  wearPieces(role, 6);
  // Spare pieces for the bag, one for each slot.
  for (const slot of SLOTS) addPiece(role, randomPiece(role.game, 1, slot));
  const { Gold, Diamond, IronOre } = ResourceId;
  for (const resource of [Gold, Diamond, IronOre]) role.goods.resources.set(resource, 100000);
  // The points that learning a skill spends.
  role.goods.resources.set(999, 20);
}

beforeAll(async () => {
  game = await startGame();
  ({ player } = await newHero(game, prepare));
}, 120_000);
afterAll(() => game?.stop(), 60_000);

/** Opens a window, reads what only it shows, does something there, and closes it. */
async function visit(
  entry: Words,
  shown: Words,
  act: () => Promise<void> = async () => {},
  close: Words = 'Close',
): Promise<void> {
  await player.tap(entry);
  await player.read(shown);
  await act();
  await player.tap(close);
  // Proves that the window has closed. `shown` must therefore not stand on the page beneath, or
  // this would wait in vain.
  await player.miss(shown);
}

test('wins a battle, and takes its rewards twice', async () => {
  await player.tap('StartBattle');
  // Goes through the speeds up to 3.
  await hurry(player);
  await player.tap('Auto');
  await player.read(text('battle_victory'));
  await player.tap('Advertisement');
  await player.takeReward();
  await player.tap('Exit');
  // The stage just won can now be swept from its page.
  await player.tap('Sweep');
  await player.takeReward();
}, 180_000);

test('passes every window of the stage page', async () => {
  await visit('Settings', text('setting_code'), async () => {
    await visit('Rename', text('rename_title'));
    // `undefined` keeps the default of doing nothing, so that another closing button can be named.
    await visit('Announcement', /^欢迎来到/, undefined, 'Confirm');
  });
  await visit('Mail', text('mail_expiration', { days: MAIL_DAYS }), async () => {
    // Nothing clears the mail of this hero, so the letter from the table is in the box.
    await visit(TABLES.mails.get(1)!.title, text('mail_attachments'), async () => {
      await player.tap('Claim');
      await player.takeReward();
    });
  });
  await visit('SevenDay', text('activity_claim'), async () => {
    // The whole text has to match; other buttons contain these words as well.
    await player.tap(new RegExp(`^${text('activity_claim')}$`));
    await player.takeReward();
  });
  await visit('BattlePass', text('activity_level', { level: 1 }));
}, 120_000);

test('buys, wears, strengthens, learns and sweeps', async () => {
  await player.tap('Shop');
  await visit('Art', /^抽1次/, async () => {
    await player.tap('Draw0');
    await player.tap('Sure');
    await player.takeReward();
  });

  await player.tap('Equipment');
  await visit('Details', text('equipment_attribute_details'));
  await visit('Synthesize', text('equipment_compose_title'));
  await player.tap('weapon');
  // The window has a button of the same name as the one that opened it. `visit` has read the
  // window's words before this tap, so the tap reaches the upper one.
  await visit('Strengthen', /^强化等级/, async () => {
    await player.tap('Strengthen');
    // The roll is left to chance here, so either outcome will do.
    await player.read(/^强化(成功|失败)/);
  });
  // Puts away the detail of the weapon, which is still open.
  await player.touchBeside();

  await player.tap('Camp');
  await player.tap('Single');
  // Without this wait, the condition below would hold before the draw has even appeared, and
  // nothing would be confirmed.
  await player.read(text('talent_finish'));
  // The dice have to come to rest first.
  await player.press('Confirm', ({ texts }) => !texts.includes(text('talent_finish')));
  await player.tap('Skills');
  // The same words show that the window is open and are the button to tap.
  await visit('Skill20100', text('skill_learn'), () => player.tap(text('skill_learn')));

  await player.tap('Challenge');
  await player.tap('Sweep');
  await player.read(text('dungeon_sweep_locked'));
  // Collected since the page was created, so this covers all tests above and has to stay last.
  expect(player.complaints).toEqual([]);
}, 120_000);
