/*
 * Builds the node tree of the shop page: a scrolling list with the shelves and, over its lower
 * end, a notice with a hint and a retry button. The parts are handed to ShopView, which fills them
 * from the state later. List and notice are pinned to the root, and each fit of the layout sets
 * their distances again by the scale of the content.
 */
import { Context } from '../../core/serviceContainer';
import { prepareTables } from '../../core/tableReader';
import { Node } from '../../engine';
import { Alignment } from '../../engine/ui';
import { PlayerPrefService } from '../../player/playerPref';
import { pageGround } from '../../shell/pageGround';
import { button, label, panel, piece, pin, put, scroller } from '../../ui/kit';
import { MENU_CONTENT_TOP, MENU_NAVIGATION_VISIBLE_HEIGHT } from '../../ui/widgets/menuLayout';
import { PageLayout } from '../../ui/widgets/pageLayout';
import { CHEST_GROUNDS } from './shopCard';
import { shopCards } from './shopCardState';
import type { ShopCard } from './shopPageState';
import { ShopShelves } from './shopShelves';
import { ShopView } from './shopView';
import { EMPTY_SHOP } from './state/shopContracts';
import { shopProducts } from './state/shopProducts';
import { loadShopTables, type ShopTables } from './state/shopTables';

export const prepare = () => prepareTables(loadShopTables);

/** The cards as the player's purchases leave them at this moment. */
function expectedCards(tables: ShopTables | null): readonly ShopCard[] {
  // Without tables or the service for preferences nothing can be foretold, and the shelves then
  // prepare only their headings.
  const store = Context.getService(PlayerPrefService);
  return tables && store ? shopCards({ ...EMPTY_SHOP, products: shopProducts(tables, store) }, false) : [];
}

const NAVIGATION = MENU_NAVIGATION_VISIBLE_HEIGHT + 12;

export default function shop(tables: ShopTables | null): Node {
  const root = new Node('ShopUI', { width: 720, height: 1602 });
  pageGround(root);
  const { node: list } = scroller('List', 720, 1282);
  // The cards come with their data; their pictures come with the page.
  for (const ground of CHEST_GROUNDS) piece(ground);
  // Passed as a function, so that the purchases are read when the shelves ask for the cards and
  // not when the page is built.
  const shelves = list.addComponent(ShopShelves, { expected: () => expectedCards(tables) });
  pin(root, list, { centerX: 0, top: MENU_CONTENT_TOP, bottom: NAVIGATION });

  const notice = panel('plate', { name: 'Notice', width: 680, height: 96, active: false });
  notice.blocksTouches = true;
  const hint = put(
    notice,
    label('body', '', { name: 'Hint', width: 450, height: 60, align: 'left' }),
    28,
    16,
  );
  const retry = button('small', { name: 'Retry', text: { key: 'shop_retry' }, width: 150 });
  put(notice, retry, 510, 10);
  pin(root, notice, { centerX: 0, bottom: NAVIGATION + 8 });

  // Header and navigation of the main screen get lower on short screens.
  const onFit = ({ contentScale }: { readonly contentScale: number }) => {
    // With a contentScale of 0.8 these distances shrink to 0.8 of their size, while the extra 8
    // below the notice stay 8. The align() calls come last because they need the new distances.
    list.getComponent(Alignment)!.assign({
      top: MENU_CONTENT_TOP * contentScale,
      bottom: NAVIGATION * contentScale,
    });
    notice.getComponent(Alignment)!.bottom = NAVIGATION * contentScale + 8;
    for (const node of [list, notice]) node.getComponent(Alignment)!.align();
  };
  root.addComponent(PageLayout, { onFit });
  root.addComponent(ShopView, { shelves, notice, hint, retry });
  return root;
}
