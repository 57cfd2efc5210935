import { activityHandlers, activityMirrors } from './activities';
import { advertisementHandlers } from './advertisementRewards';
import { codeHandlers } from './codes';
import { dungeonHandlers, dungeonMirrors } from './dungeons';
import { equipmentHandlers, equipmentMirrors } from './equipment';
import { goodsHandlers, goodsMirrors } from './goods';
import { guideHandlers, guideMirrors } from './guide';
import { mailHandlers, mailMirrors } from './mail';
import { profileHandlers, profileMirrors } from './profile';
import type { Handlers, Mirror } from './requests';
import { shopHandlers, shopMirrors } from './shop';
import { skillHandlers, skillMirrors } from './skills';
import { stageHandlers, stageMirrors } from './stages';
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
