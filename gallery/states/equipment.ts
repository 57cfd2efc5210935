import type { States } from '../states';

const ore = {
  baseId: 106,
  name: '铁矿石',
  kind: 'resource',
  icon: 'icon/res/icon_tiekuang',
  desc: '强化装备的材料，可由神秘矿洞和分解装备获得',
};

export const states: States = {
  'item-detail': { screen: 'ItemDetail', param: { item: ore, close: async () => false } },
};
