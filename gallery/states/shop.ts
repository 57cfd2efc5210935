/*
 * Builds the states of the shop page. `shop` combines a prepared role with an act on the page's
 * view model, which runs once `shopIn` has switched to the tab and found cards there. Purchases,
 * panels and refusals then follow from the act and the given `answers`.
 */
import { bagHasRoom } from '../../devserver/equipment';
import { addPiece, randomPiece } from '../../devserver/pieces';
import type { Role } from '../../devserver/role';
import { ShopView } from '../../src/features/shop/shopView';
import type { ShopViewModel } from '../../src/features/shop/shopViewModel';
import type { MainUIView } from '../../src/home/mainUIView';
import type { ViewBase } from '../../src/ui/views/viewBase';
import type { NamedState, States } from '../states';
import { pageIn } from '../until';

/** The shop page in the main screen, once it has something to sell. */
function shopIn(main: ViewBase): Promise<ShopViewModel> {
  // The tab comes first, because the page is then searched for among the nodes of the main screen.
  (main as MainUIView).viewModel.selectTab('Shop');
  return pageIn(main, ShopView, ({ state }) => state.value.cards.length > 0 && !state.value.busy);
}

function customer(role: Role): void {
  role.goods.resources.set(101, 126400);
  role.goods.resources.set(102, 1380);
  role.shop.guarantees.set(1, 7);
  role.shop.guarantees.set(2, 3);
}

const shop = (
  act: (page: ShopViewModel) => void = () => {},
  { role = customer, shows = 'ShopUI', ...rest }: Partial<NamedState> = {},
): NamedState => ({
  screen: 'MainUI',
  shows,
  role,
  ...rest,
  opened: async (main) => act(await shopIn(main)),
});

const [CHEST, DELUXE_CHEST, FREE_GOLD, GOLD] = [10002, 10004, 20001, 20003];

export const states: States = {
  shop: shop(),
  'shop-chest': shop((page) => page.detail(CHEST), { shows: 'ShopChestUI' }),
  'shop-chest-drops': shop(
    (page) => {
      page.detail(DELUXE_CHEST);
      page.action('probability');
    },
    { shows: 'ShopChestUI' },
  ),
  'shop-confirm': shop((page) => page.requestPurchase(GOLD), { shows: 'CommonTipView' }),
  'shop-poor': shop(() => {}, {
    // Takes the place of `customer` rather than adding to it, so neither its money nor its
    // guarantees are set.
    role(role) {
      role.goods.resources.set(102, 20);
      role.shop.bought.set(20001, 1);
      role.shop.bought.set(20002, 3);
    },
  }),
  'shop-busy': shop((page) => page.requestPurchase(FREE_GOLD), { answers: { shop_buy: { silent: true } } }),
  'shop-failed': shop((page) => page.reload(), { answers: { shop_info: { refusal: '商城正在维护' } } }),
  'shop-full': shop((page) => page.requestPurchase(CHEST), {
    shows: 'CommonTipView',
    role(role) {
      customer(role);
      // Ends only because each added piece uses up room in the bag.
      while (bagHasRoom(role)) addPiece(role, randomPiece(role.game, 1));
    },
  }),
  'shop-expand': shop((page) => page.action('expand'), { shows: 'CommonTipView' }),
  'shop-bought': shop(
    (page) => {
      page.detail(CHEST);
      // With the chest's id this reads `buy:10002:10`.
      page.action(`buy:${CHEST}:10`);
      // The sequence is read after the action, so that the answer carries the number the panel
      // holds by then.
      page.answer(page.state.value.panel!.sequence, true);
    },
    { shows: 'ShopChestUI' },
  ),
};
