import type { ViewportSize } from 'playwright';
import { HANDLERS } from '../../devserver/handlers';
import { FIRST_ACCOUNT } from '../../devserver/loginGateway';
import { addPiece, randomPiece, SLOTS } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { travelTo } from '../../devserver/stageProgress';
import { TABLES } from '../../devserver/tables';
import { numberToLong } from '../../src/base/longValue';
import { ResourceId } from '../../src/core/config/constants';
import { text } from '../../src/core/text/text';
import type { RunningGame } from './game';
import type { Player } from './player';

const BATTLE_MS = 180_000;
export const WON = text('battle_victory');
export const LOST = text('battle_defeat');

let heroes = 0;

/** Logs in as somebody who has come as far as `prepare` says. */
export async function newHero(
  { servers, newPlayer }: RunningGame,
  prepare: (role: Role) => void = () => {},
  screen?: ViewportSize,
): Promise<{ player: Player; role: Role; account: string }> {
  const role = servers.game.roleOf(String(FIRST_ACCOUNT + heroes++), 1001);
  // Its hand would hold the player back from everything else.
  for (const { group } of TABLES.guideSteps.values()) role.guide.add(group);
  prepare(role);
  const player = await newPlayer(screen);
  const account = `hero ${heroes}`;
  await player.enterGame(account);
  await player.find('StartBattle');
  return { player, role, account };
}

/** Everything is open, and there is enough of everything that can be spent. */
export function comeFar(role: Role): void {
  travelTo(role, 1011);
  role.profile.level = 20;
  const { Gold, Diamond, IronOre, Stamina } = ResourceId;
  for (const resource of [Gold, Diamond, IronOre, Stamina]) role.goods.resources.set(resource, 100_000);
}

export function armWell(role: Role): void {
  role.profile.level = 20;
  wearPieces(role, 5);
}

/** One piece of this quality in every place. */
export function wearPieces(role: Role, quality: number): void {
  for (const slot of SLOTS) {
    const { id } = addPiece(role, randomPiece(role.game, quality, slot));
    HANDLERS.equip_wear_or_take_off(role, { id: numberToLong(id), action_type: 1 });
  }
}

export async function hurry(player: Player): Promise<void> {
  for (const speed of ['1.5', '2', '3']) {
    await player.tap('Speed');
    await player.read(text('battle_speed', { speed }));
  }
}

/** Fights until one side has won. By hand, every skill is tapped that can be reached. */
export const fight = (player: Player, byHand = false): Promise<string> =>
  player.until(
    'fight to the end',
    async ({ texts, touchables }) => {
      const result = texts.find((words) => words === WON || words === LOST);
      if (result || !byHand) return result;
      for (const { name, x, y } of touchables)
        if (/^Skill\d$/.test(name)) await player.page.touchscreen.tap(x, y);
      return undefined;
    },
    BATTLE_MS,
  );

/** From the settlement to the page. The button works once the server has settled the battle. */
export const goBack = (player: Player): Promise<void> =>
  player.press('Exit', ({ texts }) => !texts.includes(text('battle_mode')));
