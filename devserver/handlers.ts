import { numberToLong } from '../src/base/longValue';
import { activityHandlers, activityMirrors } from './activities';
import { advertisementHandlers } from './advertisementRewards';
import { Outcome } from './battles';
import { codeHandlers } from './codes';
import { dungeonHandlers, dungeonMirrors } from './dungeons';
import { equipmentHandlers, equipmentMirrors } from './equipment';
import { goodsHandlers, goodsMirrors } from './goods';
import { guideHandlers, guideMirrors } from './guide';
import { mailHandlers, mailMirrors } from './mail';
import { profileHandlers, profileMirrors } from './profile';
import type { Handlers, Mirror } from './requests';
import type { Role } from './role';
import { shopHandlers, shopMirrors } from './shop';
import { skillHandlers, skillMirrors } from './skills';
import { stageHandlers, stageMirrors } from './stages';
import { TABLES } from './tables';
import { talentHandlers } from './talents';

/** Everything that a player in the game can ask, except the commands of developers. */
export const HANDLERS = {
  ...profileHandlers,
  ...mailHandlers,
  ...codeHandlers,
  ...skillHandlers,
  ...talentHandlers,
  ...guideHandlers,
  ...goodsHandlers,
  ...advertisementHandlers,
  ...equipmentHandlers,
  ...shopHandlers,
  ...activityHandlers,
  ...stageHandlers,
  ...dungeonHandlers,
  privilege_info: () => ({ list: [] }),
} satisfies Handlers;

/** The client gives up its battle with the line, and can no longer say so: one that has hardly begun costs nothing. */
export function leaveBattle(role: Role): void {
  const { current } = role.battles;
  if (!current) return;
  const settle = TABLES.stages.has(current.place) ? HANDLERS.main_stage_settle : HANDLERS.dungeon_settle;
  settle(role, { battle_id: numberToLong(current.id), type: Outcome.Quit });
}

/** What the client keeps copies of, in the order in which it hears of changes. */
export const MIRRORS: readonly Mirror[] = [
  ...stageMirrors,
  ...dungeonMirrors,
  ...goodsMirrors,
  ...equipmentMirrors,
  ...skillMirrors,
  ...profileMirrors,
  ...shopMirrors,
  ...activityMirrors,
  ...mailMirrors,
  ...guideMirrors,
];
