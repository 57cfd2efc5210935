import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { amountOf } from '../../devserver/goods';
import { HANDLERS } from '../../devserver/handlers';
import { FIRST_ACCOUNT } from '../../devserver/loginGateway';
import { addPiece, randomPiece } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { passStage } from '../../devserver/stageProgress';
import { ResourceId } from '../../src/core/config/constants';
import { numberToLong } from '../../src/core/longValue';
import { text } from '../../src/core/text/text';
import stages from '../../src/data/base_main_stage.json';
import { type RunningGame, startGame } from './game';
import type { Player, Words } from './player';

const BATTLE_MS = 300_000;
const WON = text('battle_victory');
const LOST = text('battle_defeat');
const nameOf = (stage: number) => stages[String(stage) as keyof typeof stages].name;

let game: RunningGame;
let accounts = 0;
let complaints: string[];
beforeAll(async () => {
  game = await startGame();
}, 300_000);
beforeEach(() => {
  complaints = [];
});
afterAll(() => game?.stop(), 60_000);

/** Logs in as somebody who has come as far as `prepare` says. */
async function newHero(prepare: (role: Role) => void = () => {}): Promise<{ player: Player; role: Role }> {
  const role = game.servers.game.roleOf(String(FIRST_ACCOUNT + accounts++), 1001);
  // Its hand would hold the player back from everything else.
  for (let group = 1; group <= 5; group++) role.guide.add(group);
  prepare(role);
  const player = await game.newPlayer();
  player.page.on('console', (line) => {
    if (line.type() === 'warning' || line.type() === 'error') complaints.push(line.text());
  });
  await player.write('Account', `hero ${accounts}`);
  await player.tap(text('login_enter_game'));
  await player.tap('长明灯');
  await player.find('StartBattle');
  return { player, role };
}

const travelTo = (role: Role, frontier: number, health = 10000) => {
  for (let stage = 1001; stage < frontier; stage++) passStage(role, stage, health);
};

function armWell(role: Role): void {
  role.profile.level = 20;
  for (let slot = 1; slot <= 7; slot++) {
    const { id } = addPiece(role, randomPiece(role.game, 5, slot));
    HANDLERS.equip_wear_or_take_off(role, { id: numberToLong(id), action_type: 1 });
  }
}

/** Fights until one side has won. By hand, every skill is tapped that can be reached. */
async function fight(player: Player, byHand = false): Promise<string> {
  const end = Date.now() + BATTLE_MS;
  while (Date.now() < end) {
    const { texts, touchables } = await player.look();
    const result = texts.find((words) => words === WON || words === LOST);
    if (result) return result;
    const skills = byHand ? touchables.filter(({ name }) => /^Skill\d$/.test(name)) : [];
    for (const { x, y } of skills) await player.page.touchscreen.tap(x, y);
    await new Promise((resolve) => setTimeout(resolve, 500));
  }
  await player.photograph('endless battle');
  throw new Error('The battle did not end.');
}

/** The button works once the server has settled the battle. */
async function goBack(player: Player): Promise<void> {
  for (;;) {
    const { texts, touchables } = await player.look();
    if (!texts.includes(text('battle_mode'))) return;
    const exit = touchables.find(({ name }) => name === 'Exit');
    if (exit) await player.page.touchscreen.tap(exit.x, exit.y);
    await new Promise((resolve) => setTimeout(resolve, 1500));
  }
}

async function hurry(player: Player): Promise<void> {
  for (const speed of ['1.5', '2', '3']) {
    await player.tap('Speed');
    await player.read(text('battle_speed', { speed }));
  }
}

/** Taps beside a window until these words are gone. */
async function dismiss(player: Player, words: Words): Promise<void> {
  await player.read(words);
  await player.page.touchscreen.tap(120, 500);
  await player.miss(words);
}

test.each([
  ['by himself', false],
  ['by the skills that are tapped', true],
])(
  'the hero fights from stage 1 to stage 5 %s',
  async (_how, byHand) => {
    const { player, role } = await newHero();
    for (let stage = 1001; stage <= 1005; stage++) {
      await player.read(nameOf(stage));
      await player.tap('StartBattle');
      if (stage === 1001) {
        await hurry(player);
        if (!byHand) await player.tap('Auto');
      }
      expect(await fight(player, byHand), nameOf(stage)).toBe(WON);
      await goBack(player);
    }
    await player.read(nameOf(1006));
    expect(role.stages.frontier).toBe(1006);
    expect(complaints).toEqual([]);
  },
  1_800_000,
);

test('a lost battle can be tried again, and one can be left', async () => {
  const { player, role } = await newHero((hero) => travelTo(hero, 1020));
  await player.tap('StartBattle');
  await hurry(player);
  expect(await fight(player)).toBe(LOST);
  await goBack(player);
  await player.tap('StartBattle');
  await player.tap('Settings');
  await player.tap(text('fight_return'));
  await player.find('StartBattle');
  await player.read(nameOf(1020));
  expect([role.battles.current, role.stages.frontier]).toEqual([null, 1020]);
  expect(complaints).toEqual([]);
}, 900_000);

test('a victory is doubled, chests open, a stage is swept', async () => {
  const { player, role } = await newHero(armWell);
  await player.tap('StartBattle');
  await hurry(player);
  expect(await fight(player)).toBe(WON);
  const gold = amountOf(role, ResourceId.Gold);
  await player.tap(text('battle_extra_rewards'));
  await dismiss(player, text('reward_dismiss_hint'));
  expect(amountOf(role, ResourceId.Gold)).toBeGreaterThan(gold);
  await goBack(player);
  await player.tap('PreviousStage');
  for (const chest of ['Reward0', 'Reward40', 'Reward80']) {
    await player.tap(chest);
    await dismiss(player, text('reward_dismiss_hint'));
  }
  expect(role.stages.progress.get(1001)!.claimed).toBe(7);
  await player.tap('Sweep');
  await dismiss(player, text('reward_dismiss_hint'));
  await player.read(text('stage_sweep_remaining_value', { count: 4 }));
  expect(complaints).toEqual([]);
}, 900_000);

/**
 * Taps a button of a card until something comes of it: the page may still be asking the server. The buttons of all cards
 * have the same names; these are theirs from top to bottom.
 */
async function tapOnCard(player: Player, card: number, name: string, words: string, times = 1) {
  for (;;) {
    const { texts, touchables } = await player.look();
    if (texts.filter((shown) => shown === words).length >= times) return;
    const button = touchables.filter((one) => one.name === name).sort((a, b) => a.y - b.y)[card];
    if (button) await player.page.touchscreen.tap(button.x, button.y);
    await new Promise((resolve) => setTimeout(resolve, 2000));
  }
}

test('both dungeons are fought, swept and refilled', async () => {
  const { player, role } = await newHero((hero) => {
    travelTo(hero, 1011);
    armWell(hero);
    hero.dungeons.get(1)!.attempts = 1;
  });
  await player.tap('Challenge');
  await player.read(text('dungeon_gold'));
  // The mine first: a card without attempts has another button.
  for (const card of [1, 0]) {
    await tapOnCard(player, card, 'Challenge', text('battle_mode'));
    if (card === 1) await hurry(player);
    expect(await fight(player)).toBe(WON);
    await goBack(player);
    await player.read(text('dungeon_gold'));
  }
  expect([...role.dungeons.values()].every(({ passedId }) => passedId > 0)).toBe(true);
  // The gold is used up: an advertisement brings new attempts, and the next difficulty waits.
  await player.tap('Advertisement');
  await player.read(text('dungeon_attempts', { remaining: 3, total: 3 }));
  // As the mine's card says already.
  await tapOnCard(player, 0, 'Previous', text('dungeon_difficulty', { value: 1 }), 2);
  await tapOnCard(player, 0, 'Sweep', text('reward_dismiss_hint'));
  await dismiss(player, text('reward_dismiss_hint'));
  expect(role.dungeons.get(1)!.attempts).toBe(2);
  expect(complaints).toEqual([]);
}, 900_000);
