import type { Role } from '../../devserver/role';
import { passStage } from '../../devserver/stageProgress';
import { openDungeonUI } from '../../src/modes/dungeon/dungeonEntry';
import type { DungeonView } from '../../src/modes/dungeon/dungeonView';
import { openFightUI } from '../../src/modes/stage/fightUIEntry';
import type { MainTab } from '../../src/shell/main/mainTabs';
import type { MainUIView } from '../../src/shell/main/mainUIView';
import type { ViewBase } from '../../src/ui/views/viewBase';
import { ViewType } from '../../src/ui/views/viewTypes';
import type { States } from '../states';

/** Has been in the dungeons, and used up the mine's attempts. */
function adventurer(role: Role): void {
  traveller(role);
  role.dungeons.set(1, { passedId: 10002, attempts: 2 });
  role.dungeons.set(2, { passedId: 20001, attempts: 0 });
}

/** Won the stages up to the twelfth, the last ones with little health left. */
function traveller(role: Role): void {
  for (let stage = 1001; stage <= 1012; stage++) passStage(role, stage, stage < 1010 ? 10000 : 6250);
}

/** Opens a page of the main screen. */
const openTab = (tab: MainTab) => (view: ViewBase) => {
  (view as MainUIView).viewModel.selectTab(tab);
};

export const states: States = {
  dungeons: { screen: 'MainUI', role: adventurer, opened: openTab('Challenge') },
  'dungeons-locked': { screen: 'MainUI', opened: openTab('Challenge') },
  'main-stage': { screen: 'MainUI', role: traveller },
  'dungeon-page': {
    screen: 'DungeonUI',
    role: adventurer,
    open: (views) => openDungeonUI(views, views.getLayerNode(ViewType.FULL)),
    opened: (view) => (view as DungeonView).setPageVisible(true),
  },
  'stage-page': { screen: 'FightUI', role: traveller, open: (views) => openFightUI(views) },
};
