import type { Role } from '../../devserver/role';
import { passStage } from '../../devserver/stageProgress';
import { openFightUI } from '../../src/modes/stage/fightUIEntry';
import type { States } from '../states';

/** Won the stages up to the twelfth, the last ones with little health left. */
function traveller(role: Role): void {
  for (let stage = 1001; stage <= 1012; stage++) passStage(role, stage, stage < 1010 ? 10000 : 6250);
}

export const states: States = {
  'main-stage': { screen: 'MainUI', role: traveller },
  'stage-page': { screen: 'FightUI', role: traveller, open: (views) => openFightUI(views) },
};
