import { Observable } from '../../src/core/observable';
import type { States } from '../states';

const rewards = [
  { baseId: 101, name: '金币', count: '2500', quality: 2 },
  { baseId: 102, name: '钻石', count: '50', quality: 4 },
  { baseId: 106, name: '铁矿', count: '1200', quality: 3 },
  { baseId: 12051, name: '长剑', count: '1', quality: 5 },
];
const stay = async () => false;

export const states: States = {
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
  'item-detail': {
    screen: 'ItemDetail',
    param: {
      item: { ...rewards[0], icon: 'icon/res/icon_jinbi', desc: '打开宝箱、强化装备都用得上。' },
      close: stay,
    },
  },
};
