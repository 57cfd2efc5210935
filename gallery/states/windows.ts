import type { BattleSettlementSummary } from '../../src/battle/view/hudState';
import { Observable } from '../../src/core/observable';
import { Context } from '../../src/core/serviceContainer';
import { showToast } from '../../src/core/servicePorts';
import { text } from '../../src/core/text/text';
import { BagCapacityError } from '../../src/shell/items/bagCapacity';
import { BagCapacityPresenter } from '../../src/shell/items/bagCapacityPresenter';
import { ViewService } from '../../src/ui/views/viewService';
import type { NamedState, States } from '../states';

const rewards = [
  { baseId: 101, name: '金币', icon: 'icon/res/icon_jinbi', count: '2500', quality: 2, level: 0 },
  { baseId: 102, name: '钻石', icon: 'icon/res/icon_zuanshi', count: '50', quality: 4, level: 0 },
  { baseId: 106, name: '铁矿石', icon: 'icon/res/icon_tiekuang', count: '1200', quality: 3, level: 0 },
  { baseId: 12051, name: '长剑', icon: 'icon/equipment/sword_1', count: '1', quality: 5, level: 0 },
];
const many = [...rewards, ...rewards, ...rewards].map((reward, i) => ({ ...reward, quality: 1 + (i % 8) }));
const stay = async () => false;
const advertisement = {
  load: async () => {},
  remaining: () => 3,
  claim: async () => null,
  subscribe: () => () => {},
};

const settlement = (summary: Partial<BattleSettlementSummary>, ad?: object): NamedState => ({
  screen: 'BattleSettlementUI',
  param: {
    state: new Observable({
      title: '挑战成功',
      canExit: true,
      victory: true,
      stage: '幽暗墓道',
      settled: true,
      progress: '关卡进度：100%',
      duration: '战斗耗时：01:15',
      rewards: [],
      message: '',
      ...summary,
    }),
    advertisement: ad,
    showRewards: () => {},
    exit: () => {},
  },
});

export const states: States = {
  reward: { screen: 'RewardPopup', param: { mode: 'obtained', items: rewards, close: stay } },
  'reward-many': { screen: 'RewardPopup', param: { mode: 'obtained', items: many, close: stay } },
  settlement: settlement({ rewards }),
  'settlement-many': settlement({ rewards: many }, advertisement),
  'settlement-lost': settlement({
    title: '挑战失败',
    victory: false,
    progress: '关卡进度：63%',
    message: '强化装备或学习新的技能后，再来挑战吧。',
  }),
  confirm: {
    screen: 'CommonTipView',
    param: { title: '确认购买', tip: '购买：豪华装备宝箱 × 10\n总消耗：钻石×650\n是否确认？', close: stay },
  },
  'bag-full': {
    screen: 'MainUI',
    shows: 'CommonTipView',
    opened: () => {
      new BagCapacityPresenter(Context.getService(ViewService)!).report(new BagCapacityError(100, 100));
    },
  },
  toast: {
    screen: 'MainUI',
    opened: () => {
      for (const message of ['stage_stamina_insufficient', 'stage_no_more'] as const)
        showToast(text(message));
    },
  },
  'reward-preview': { screen: 'RewardPopup', param: { mode: 'preview', items: rewards, close: stay } },
  'item-detail': {
    screen: 'ItemDetail',
    param: {
      item: { ...rewards[0], icon: 'icon/res/icon_jinbi', desc: '通用货币，用于学习天赋' },
      close: stay,
    },
  },
};
