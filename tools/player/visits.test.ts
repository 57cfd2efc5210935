import { setTimeout } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { addPiece, randomPiece, SLOTS } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { TABLES } from '../../devserver/tables';
import { type RunningGame, startGame, TINY } from './game';
import { comeFar, newHero } from './hero';
import type { Player } from './player';
import { type Page, Traveller } from './traveller';

// Whoever looks at a screen again and again must leave the game as the first look did.

const VISITS = 10;
/**
 * Pools of the renderer fill up over dozens of battles, by a few objects at a time, before they level off, and now and
 * then some letters are drawn in another size, fifty objects at once. A screen that stays behind has hundreds.
 */
const POOLED = 10 * VISITS;

let game: RunningGame;
let player: Player;
let traveller: Traveller;

function prepare(role: Role): void {
  comeFar(role);
  for (const slot of SLOTS) addPiece(role, randomPiece(role.game, 3, slot));
}

beforeAll(async () => {
  game = await startGame();
  ({ player } = await newHero(game, prepare, TINY));
  await player.awaitSupplies();
  traveller = new Traveller(player, () => {});
}, 300_000);
afterAll(() => game?.stop(), 60_000);

/** A page of the main screen, and what is touched there one after the other to come to a window. */
const SCREENS: readonly (readonly [Page, ...string[]])[] = [
  ['Shop'],
  ['Shop', 'Art'],
  ['Equipment'],
  ['Equipment', 'Details'],
  ['Equipment', 'EquipmentCell'],
  ['Equipment', 'weapon', 'Strengthen'],
  ['Equipment', 'Synthesize'],
  ['Equipment', 'Synthesize', 'Help'],
  ['Stage', 'Settings'],
  ['Stage', 'Settings', 'Rename'],
  ['Stage', 'Announcement'],
  ['Stage', 'Mail'],
  ['Stage', 'Mail', TABLES.mails.get(1)!.title],
  ['Stage', 'SevenDay'],
  ['Stage', 'BattlePass', 'daily', 'weekly', 'rewards'],
  ['Stage', 'Reward80'],
  // The page has settings of its own: the speed is there only once the battle is.
  ['Stage', 'StartBattle', 'Speed', 'Settings', 'Exit'],
  ['Camp', 'Talent'],
  ['Camp', 'Talent', 'Talent_1'],
  ['Camp', 'Skills'],
  ['Camp', 'Skills', 'Skill20100'],
  ['Challenge'],
  ['Challenge', 'Reward'],
];

for (const [page, ...way] of SCREENS) {
  test(`${[page, ...way].join(', ')}: ten visits leave what the first one did`, async () => {
    const elsewhere = page === 'Stage' ? 'Challenge' : 'Stage';
    const visit = async () => {
      await traveller.open(page);
      for (const target of way) {
        await player.tap(target);
        await setTimeout(700);
      }
      await traveller.open(elsewhere);
    };
    await visit();
    await visit();
    const first = await player.countLeftovers();
    const objects = await player.countObjects();
    for (let time = 2; time < VISITS; time++) await visit();
    // Textures that nobody shows any more may go at any time.
    const { textures, ...last } = await player.countLeftovers();
    expect(first).toMatchObject(last);
    expect(textures).toBeLessThanOrEqual(first.textures!);
    expect(await player.countObjects()).toBeLessThan(objects + POOLED);
  }, 600_000);
}
