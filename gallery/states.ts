import { Observable } from '../src/core/observable';
import type { ScreenName } from '../src/startup/screens';
import type { UIKey } from '../src/ui/views/viewTypes';
import { Lamps } from './example';
import type { ScreenState } from './openScreen';

export interface NamedState extends ScreenState {
  readonly screen: ScreenName | UIKey;
}

const rewards = [
  { baseId: 101, name: '金币', count: '2500', quality: 2 },
  { baseId: 102, name: '钻石', count: '50', quality: 4 },
  { baseId: 106, name: '铁矿', count: '1200', quality: 3 },
  { baseId: 12051, name: '长剑', count: '1', quality: 5 },
];
const stay = async () => false;

/**
 * Screens in states worth looking at: `gallery.html#reward`, or `node tools/screenshot.mjs reward`. A screen
 * without a row here opens under its own name, as a new player finds it.
 */
export const STATES: Readonly<Record<string, NamedState>> = {
  example: { screen: Lamps },
  reward: { screen: 'RewardPopup', param: { mode: 'obtained', items: rewards, close: stay } },
  settlement: {
    screen: 'BattleSettlementUI',
    param: {
      state: new Observable({
        title: '战斗胜利',
        canExit: true,
        victory: true,
        stage: '幽暗墓道',
        settled: true,
        progress: '波次 5/5',
        duration: '用时 00:43',
        rewards: rewards.map((reward) => ({ ...reward, level: 0 })),
        message: '',
      }),
      showRewards: () => {},
      exit: () => {},
    },
  },
  'reward-preview': { screen: 'RewardPopup', param: { mode: 'preview', items: rewards, close: stay } },
};
