import type { Role } from '../../devserver/role';
import { travelTo } from '../../devserver/stageProgress';
import { text } from '../../src/core/text/text';
import type { MainUIView } from '../../src/home/mainUIView';
import { openDungeonUI } from '../../src/modes/dungeon/dungeonEntry';
import type { DungeonView } from '../../src/modes/dungeon/dungeonView';
import { openFightUI } from '../../src/modes/stage/fightUIEntry';
import { FightUIView } from '../../src/modes/stage/fightUIView';
import type { MainTab } from '../../src/shell/mainTabs';
import type { ViewBase } from '../../src/ui/views/viewBase';
import { ViewType } from '../../src/ui/views/viewTypes';
import type { States } from '../states';
import { pageIn } from '../until';

/** Has been in the dungeons, and used up the mine's attempts. */
function adventurer(role: Role): void {
  traveller(role);
  role.dungeons.set(1, { passedId: 10002, attempts: 2 });
  role.dungeons.set(2, { passedId: 20001, attempts: 0 });
}

/** Won the stages up to the twelfth, the last ones with little health left. */
function traveller(role: Role): void {
  role.profile.level = 16;
  role.goods.resources.set(101, 126400).set(102, 1380).set(200, 900);
  travelTo(role, 1010);
  travelTo(role, 1013, 6250);
}

/** Opens a page of the main screen. */
const openTab = (tab: MainTab) => (view: ViewBase) => {
  (view as MainUIView).viewModel.selectTab(tab);
};

/** The main screen's own page, one step back on the road. */
async function stepBack(view: ViewBase) {
  const page = await pageIn(view, FightUIView, ({ state }) => state.value.home?.canPrevious);
  page.homeAction('previous-stage');
  return page;
}

export const states: States = {
  'stage-passed': { screen: 'MainUI', role: traveller, opened: async (view) => void (await stepBack(view)) },
  /** Nothing is left of the advertisements for the gift. */
  'stage-no-gift': {
    screen: 'MainUI',
    role(role) {
      traveller(role);
      role.advertisements.watched.set(1, 2);
    },
  },
  'stage-reward': {
    screen: 'MainUI',
    role: traveller,
    async opened(view) {
      (await stepBack(view)).homeAction('reward', 1);
    },
  },
  /** As a server shows it that lets players look ahead. */
  'stage-locked': {
    screen: 'MainUI',
    role: traveller,
    async opened(view) {
      const { state } = await stepBack(view);
      const home = {
        ...state.value.home!,
        locked: true,
        unlockCondition: text('stage_unlock_condition', { stage: '低语圣坛' }),
      };
      state.value = { ...state.value, home };
    },
  },
  dungeons: { screen: 'MainUI', shows: 'DungeonUI', role: adventurer, opened: openTab('Challenge') },
  'dungeons-locked': { screen: 'MainUI', shows: 'DungeonUI', opened: openTab('Challenge') },
  'stage-loading': {
    screen: 'MainUI',
    shows: 'FightUI',
    role: traveller,
    answers: { main_stage_info: { silent: true } },
  },
  'main-stage': { screen: 'MainUI', shows: 'FightUI', role: traveller },
  'dungeon-page': {
    screen: 'DungeonUI',
    role: adventurer,
    open: (views) => openDungeonUI(views, views.getLayerNode(ViewType.FULL)),
    opened: (view) => (view as DungeonView).setPageVisible(true),
  },
  'stage-page': { screen: 'FightUI', role: traveller, open: (views) => openFightUI(views) },
};
