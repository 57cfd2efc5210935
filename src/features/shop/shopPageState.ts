import type { ShopGroup, ShopReward } from './state/shopContracts';

export interface ShopCardButton {
  /** Of the product. */
  readonly id: number;
  /** In full: the price with its name, or why it cannot be bought. */
  readonly label: string;
  /** Short enough for a button. */
  readonly caption: string;
  /** Of the price, "" without one. */
  readonly icon: string;
  readonly remaining: string;
  readonly affordable: boolean;
  readonly enabled: boolean;
  readonly advertisement: boolean;
  /** Costs something. */
  readonly currency: boolean;
}

/** One thing on sale, with every way to get it. */
export interface ShopCard {
  readonly key: string;
  readonly group: ShopGroup;
  readonly title: string;
  readonly pity: string;
  readonly pityRichText: string;
  readonly art: string;
  readonly quality: number;
  readonly rewards: readonly ShopReward[];
  /** Of its first product. */
  readonly id: number;
  readonly buttons: readonly ShopCardButton[];
}

export interface ShopDrawCost {
  readonly id: number;
  readonly name: string;
  readonly icon: string;
  readonly caption: string;
  readonly affordable: boolean;
}

export interface ShopChestDraw {
  /** The action behind the button, "" when the chest is not for sale. */
  readonly id: string;
  readonly label: string;
  readonly price: string;
  readonly costs: readonly ShopDrawCost[];
  readonly affordable: boolean;
  readonly enabled: boolean;
}

export interface ShopChestState {
  readonly title: string;
  readonly art: string;
  readonly quality: number;
  readonly pity: string;
  readonly pityRichText: string;
  readonly probabilityVisible: boolean;
  readonly probabilities: readonly {
    readonly name: string;
    readonly quality: number;
    readonly chance: string;
  }[];
  readonly remaining: string;
  /** For one chest and for ten. */
  readonly draws: readonly ShopChestDraw[];
}

export interface ShopPanelAction {
  readonly id: string;
  readonly label: string;
  readonly enabled: boolean;
}

/** A question to the player. */
export interface ShopPanel {
  readonly kind: 'confirm' | 'expand' | 'capacity';
  readonly title: string;
  readonly description: string;
  readonly actions: readonly ShopPanelAction[];
  /** Another one for every question and every change of one. */
  readonly sequence: number;
}

/** A product to scroll to; a new sequence is a new request. */
export interface ShopFocus {
  readonly sequence: number;
  readonly productId: number;
}

/** All that the shop page and its windows show. Whatever is null has no window. */
export interface ShopPageState {
  readonly cards: readonly ShopCard[];
  readonly chest: ShopChestState | null;
  readonly panel: ShopPanel | null;
  readonly busy: boolean;
  readonly hint: string;
  readonly retry: boolean;
  readonly focus: ShopFocus | null;
}

export const EMPTY_SHOP_PAGE: ShopPageState = Object.freeze({
  cards: [],
  chest: null,
  panel: null,
  busy: false,
  hint: '',
  retry: false,
  focus: null,
});
