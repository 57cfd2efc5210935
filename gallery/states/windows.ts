/*
 * Builds popup windows from made-up data: rewards, a battle's settlement, confirmations, toasts
 * and an item. No role is prepared for them. The settlement goes through the real HUD projection,
 * so it shows what the battle screen would derive from such a state, while its callbacks and the
 * advertisement are stubs that do nothing.
 */
import type { BattleSnapshot } from '../../src/battle/sim/snapshot';
import { BattleUIModel } from '../../src/battle/view/battleUiModel';
import { projectBattleHud } from '../../src/battle/view/hudState';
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
/**
 * Twelve entries whose quality runs from 1 to 8 and starts over: the ninth has 1 again, the last
 * has 4.
 */
const many = [...rewards, ...rewards, ...rewards].map((reward, i) => ({ ...reward, quality: 1 + (i % 8) }));
/**
 * Handed to windows as `close`; it does nothing but resolve to false.
 */
const stay = async () => false;
const advertisement = {
  load: async () => {},
  remaining: () => 3,
  claim: async () => null,
  // Subscribing has to give back a function for undoing it, here an empty one.
  subscribe: () => () => {},
};

const SLOTS = { skillIds: [], arcaneIds: [], markerCount: 0 };

/** What the battle screen says of a battle with this outcome. */
function settlement(outcome: 'victory' | 'defeat', won: typeof rewards, ad?: object): NamedState {
  const completionRatio = outcome === 'victory' ? 1 : 0.63;
  // Only the fields needed here are filled in. The cast hides the rest from the type check, so if
  // the projection comes to read another field, it will fail at run time and not when compiling.
  const snapshot = {
    entities: [],
    progress: { stageTitle: '幽暗墓道', completionRatio },
    result: { outcome, tick: 2250 },
  } as object as BattleSnapshot;
  // The model's initial value supplies the fields that are not replaced below.
  const { value } = new BattleUIModel().state;
  const battle = {
    ...value.battle,
    snapshot,
    settlement: { phase: 'done', rewards: won, error: '' },
  } as const;
  // The rewards go in at the top as well as in the settlement, both from `won`, so the two can't
  // differ.
  const state = { ...value, battle, resultShown: true, rewards: won, context: { canExit: true } };
  return {
    screen: 'BattleSettlementUI',
    param: {
      state: new Observable(projectBattleHud(state, SLOTS).settlement),
      advertisement: ad,
      showRewards: () => {},
      exit: () => {},
    },
  };
}

export const states: States = {
  reward: { screen: 'RewardPopup', param: { mode: 'obtained', items: rewards, close: stay } },
  'reward-many': { screen: 'RewardPopup', param: { mode: 'obtained', items: many, close: stay } },
  settlement: settlement('victory', rewards),
  'settlement-many': settlement('victory', many, advertisement),
  'settlement-lost': settlement('defeat', []),
  confirm: {
    screen: 'CommonTipView',
    param: { title: '确认购买', tip: '购买：豪华装备宝箱 × 10\n总消耗：钻石×650\n是否确认？', close: stay },
  },
  'bag-full': {
    screen: 'MainUI',
    shows: 'CommonTipView',
    opened: () => {
      // Reports the error through the presenter, so title and words of the window are its own and
      // not written here.
      new BagCapacityPresenter(Context.getService(ViewService)!).report(new BagCapacityError(100, 100));
    },
  },
  toast: {
    screen: 'MainUI',
    opened: () => {
      // `as const` keeps the keys literal, as `text` may take only known ones. Both toasts are
      // sent at once, without waiting in between.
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
