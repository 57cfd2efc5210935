/*
 * Combines the model's snapshot, its running operation and the player's own choices into the one
 * state that the page and its windows show. Methods change private fields and then call project,
 * the only place that writes the state. A purchase that costs something takes two steps:
 * requestPurchase validates it and keeps a quote, and confirmPurchase validates again and goes on
 * only if the quote is still the same. Failures found on the spot pass through attempt, later ones
 * arrive with the model's operation.
 */
import { GameError } from '../../base/gameError';
import { remembered } from '../../base/remembered';
import { ResourceId } from '../../core/config/constants';
import { BindModel, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { sentenceOf } from '../../core/sentenceOf';
import { text } from '../../core/text/text';
import { BagCapacityError } from '../../shell/items/bagCapacity';
import { shopCards } from './shopCardState';
import { shopChest } from './shopChestState';
import { EMPTY_SHOP_PAGE, type ShopFocus, type ShopPageState, type ShopPanel } from './shopPageState';
import { type ShopSelection, shopPanel } from './shopPanel';
import {
  EMPTY_SHOP,
  ShopBuyType,
  ShopGroup,
  type ShopSnapshot,
  shopIsFreeClaim,
} from './state/shopContracts';
import type { ShopDataSource } from './state/shopDataSource';
import { ShopModel, type ShopOperationState } from './state/shopModel';
import { ShopValidationError } from './state/shopRules';
import { shopExpansionQuote, shopPurchaseQuote } from './state/shopTexts';

/** Everything that the shop page and its windows show, as one record, and what the player can answer. */
@BindModel(ShopModel)
export class ShopViewModel extends ViewModelBase<ShopModel> {
  readonly state = new Observable<ShopPageState>(EMPTY_SHOP_PAGE);
  private snapshot: ShopSnapshot = EMPTY_SHOP;
  private visible = true;
  /** The product whose chest window is open. */
  private chestId: number | null = null;
  private selection: ShopSelection | null = null;
  private panelSequence = 0;
  private focus: ShopFocus | null = null;
  private focusSequence = 0;
  /** To be scrolled to as soon as there are products. */
  private wantedResource: number | null = null;
  private lastOperation: ShopOperationState = this.model.operation.value;
  /** The page leaves its cards alone as long as it is given the same list. */
  private readonly cards = remembered(shopCards);

  initialize(parameters: { readonly source: ShopDataSource }): void {
    this.follow(this.model.state, (snapshot) => {
      // Choices and wishes made in one epoch do not carry over into the next.
      if (snapshot.epoch !== this.snapshot.epoch) {
        this.deselect();
        this.focus = null;
        this.wantedResource = null;
      }
      this.snapshot = snapshot;
      this.project();
    });
    this.follow(this.model.operation, (operation) => this.tellFailure(operation));
    // Comes after both follow calls, so that what the model reports while it starts is not missed.
    this.model.initialize(parameters);
  }

  setVisible(visible: boolean): void {
    this.visible = visible;
    // A hidden page keeps no window open, and tellFailure opens no capacity question on it.
    if (!visible) this.deselect();
    this.project();
  }

  reload(): void {
    void this.model.reload();
  }

  /** Leads the player to something that brings this resource. */
  focusResource(resource: number): void {
    this.wantedResource = resource;
    // The wish has to be set first: closing the chest projects, and that projection already looks
    // for the product.
    this.closeChest();
  }

  closePanel(): void {
    this.selection = null;
    this.project();
  }

  closeChest(): void {
    this.deselect();
    this.project();
  }

  /** Chests open their window; everything else is bought as it stands. */
  detail(productId: number): void {
    const product = this.productOf(productId);
    // An id without a product goes this way too and is left to the model's validate.
    if (product?.group !== ShopGroup.Chest) {
      this.requestPurchase(productId);
      return;
    }
    this.chestId = productId;
    this.selection = null;
    this.project();
  }

  /** Buys at once what costs nothing, and asks before anything else. */
  requestPurchase(productId: number, count = 1): void {
    if (this.refuseWhileBusy()) return;
    this.attempt(() => {
      const product = this.model.validate(productId, count);
      if (product.buyType === ShopBuyType.Advertisement || shopIsFreeClaim(product)) {
        this.closePanel();
        void this.model.purchase(productId, count);
        return;
      }
      // The quote records what the player is about to agree to; confirmPurchase compares it with
      // the terms of that moment.
      const quote = shopPurchaseQuote(product, count);
      this.select({ kind: 'confirm', id: productId, count, quote });
    });
  }

  /** The player's answer to a question: its last action, or its first. An answer to an older one counts for nothing. */
  answer(sequence: number, sure: boolean): 'equipment' | undefined {
    const { panel } = this.state.value;
    // The sequence changes with the content of a question, so an answer given to an older text or
    // price is dropped here.
    if (panel?.sequence !== sequence) return undefined;
    const possible = panel.actions.filter(({ enabled }) => enabled);
    // For an idle expansion question, sure gives 'confirm-expand' and the other answer 'close'.
    // While the shop is busy only 'close' is enabled, and both answers lead to it.
    const leadsTo = this.action(possible.at(sure ? -1 : 0)?.id ?? 'close');
    // The dialog is gone with the answer, so that its question may not stay either.
    if (this.state.value.panel?.sequence === sequence) this.closePanel();
    return leadsTo;
  }

  /** Gives "equipment" when the player wants to go there. */
  action(id: string): 'equipment' | undefined {
    // An id is a name with optional numbers behind it: 'buy:7:10' asks for product 7 ten times,
    // while 'close' has no numbers.
    const [name, ...numbers] = id.split(':');
    switch (name) {
      // A draw of a chest that is not for sale has an empty id.
      case '':
        this.showToast(text('shop_unavailable'));
        break;
      case 'close':
        this.closePanel();
        break;
      case 'equipment':
        this.closeChest();
        return 'equipment';
      case 'probability':
        this.toggleProbabilities();
        break;
      case 'buy':
        // Buying by this way belongs to the chest window and counts for nothing once that is
        // closed.
        if (this.chestId !== null) this.requestPurchase(Number(numbers[0]), Number(numbers[1]));
        break;
      case 'expand':
        this.askForExpansion();
        break;
      case 'confirm-expand':
        this.confirmExpansion();
        break;
      case 'confirm':
        this.confirmPurchase();
    }
    return undefined;
  }

  private toggleProbabilities(): void {
    if (this.chestId === null) return;
    // There is one selection at a time, so the drop table takes the place of an open question, and
    // a question that of the drop table.
    this.select(this.selection?.kind === 'probability' ? null : { kind: 'probability', id: this.chestId });
  }

  private askForExpansion(): void {
    if (this.refuseWhileBusy()) return;
    this.attempt(() =>
      this.select({ kind: 'expand', quote: shopExpansionQuote(this.model.validateExpansion()) }),
    );
  }

  private confirmExpansion(): void {
    const { selection } = this;
    if (this.refuseWhileBusy() || selection?.kind !== 'expand') return;
    this.attempt(() => {
      // Checked before the question closes: if the price has changed, the error becomes a toast
      // and nothing is bought.
      requireSameQuote(shopExpansionQuote(this.model.validateExpansion()), selection.quote);
      this.closePanel();
      void this.model.expand();
    });
  }

  private confirmPurchase(): void {
    const { selection } = this;
    if (this.refuseWhileBusy() || selection?.kind !== 'confirm') return;
    // Taken out of the selection first, because closePanel clears it before the purchase starts.
    const { id, count, quote } = selection;
    this.attempt(() => {
      requireSameQuote(shopPurchaseQuote(this.model.validate(id, count), count), quote);
      this.closePanel();
      void this.model.purchase(id, count);
    });
  }

  private productOf(productId: number | null) {
    return this.snapshot.products.find(({ id }) => id === productId);
  }

  private refuseWhileBusy(): boolean {
    const { busyReason } = this.model;
    this.showToast(busyReason);
    return busyReason !== '';
  }

  private select(selection: ShopSelection | null): void {
    this.selection = selection;
    this.project();
  }

  /**
   * Does not project, so the caller has to do so afterwards.
   */
  private deselect(): void {
    this.chestId = null;
    this.selection = null;
  }

  /**
   * Catches only what is thrown during the step itself. The purchases and expansions started
   * inside are not awaited; their failures come through tellFailure.
   */
  private attempt(step: () => void): void {
    try {
      step();
    } catch (error) {
      this.validationFailed(error);
    }
  }

  private validationFailed(error: unknown): void {
    // A full bag becomes a question with ways out instead of a toast.
    if (error instanceof BagCapacityError) {
      this.select({ kind: 'capacity' });
      return;
    }
    this.showToast(sentenceOf(error));
    // Too little of a currency also closes the chest and leads to a product that brings it.
    if (error instanceof ShopValidationError && error.reason === 'currency')
      this.focusResource(error.currencyId);
  }

  private tellFailure(operation: ShopOperationState): void {
    const { error, capacity } = this.lastOperation;
    // Replaced at once, so that the same error or capacity is not told again by a later operation.
    // A capacity failure that arrives while the page is hidden is therefore dropped, not put off.
    this.lastOperation = operation;
    if (operation.capacity && operation.capacity !== capacity && this.visible)
      this.validationFailed(operation.capacity);
    // What became of an uncertain purchase is still to be told.
    if (operation.error !== error && !this.snapshot.uncertain) this.showToast(operation.error);
    this.project();
  }

  private project(): void {
    const { snapshot, model, selection } = this;
    const busy = model.busyReason !== '';
    // Without an open chest, or when its product has left the snapshot, nothing is found and the
    // chest window has no subject.
    const chest = this.productOf(this.chestId);
    const cards = this.cards(snapshot, busy);
    // Has to run before the state is put together, since it may set the focus that goes into it.
    this.findFocus();
    this.state.value = {
      cards,
      chest: chest
        ? shopChest(snapshot, chest, { busy, probabilityVisible: selection?.kind === 'probability' })
        : null,
      panel: this.panel(busy),
      busy,
      hint: this.hint(busy, cards.length === 0),
      retry: !busy && (model.operation.value.refreshFailed || !snapshot.ready),
      focus: this.focus,
    };
  }

  private hint(busy: boolean, empty: boolean): string {
    // The first match wins: an uncertain purchase is named even during loading, loading itself
    // stays silent although it may count as busy, and an empty shop is mentioned only once it is
    // ready.
    const { uncertain, ready } = this.snapshot;
    if (uncertain) return text('shop_confirming');
    if (this.model.operation.value.loading) return '';
    if (busy) return text('shop_processing');
    if (!ready) return text('shop_not_ready');
    return empty ? text('shop_empty') : '';
  }

  private panel(busy: boolean): ShopPanel | null {
    const content = shopPanel(this.selection, this.snapshot, busy);
    if (!content) return null;
    const { panel: shown } = this.state.value;
    // An unchanged question keeps its object and sequence, because a new number at every
    // projection would make the answer to the open dialog count for nothing. If question 3 has its
    // actions disabled by a purchase, it becomes question 4. The comparison depends on the order
    // of keys, so sequence has to come last in both places.
    const same = shown && JSON.stringify({ ...content, sequence: shown.sequence }) === JSON.stringify(shown);
    return same ? shown : { ...content, sequence: ++this.panelSequence };
  }

  private findFocus(): void {
    const { wantedResource: resource } = this;
    const { configured, products } = this.snapshot;
    // Until the shop is configured the wish simply waits for a later projection.
    if (resource === null || !configured) return;
    const group = resource === ResourceId.Gold ? ShopGroup.Coins : ShopGroup.Resources;
    const goods = products.filter((product) => product.group !== ShopGroup.Chest);
    const bringing = goods.filter(({ rewards }) => rewards.some(({ id }) => id === resource));
    // Prefers a product of the fitting section that brings the resource, then one of another
    // section, and at last just the first of the fitting section. For gold that section is Coins.
    // Chests are left out even when their rewards contain it.
    const found =
      bringing.find((product) => product.group === group) ??
      bringing[0] ??
      goods.find((product) => product.group === group);
    if (!found) return;
    // Fulfilled once only; otherwise each projection would ask the page to scroll again.
    this.wantedResource = null;
    this.focus = { sequence: ++this.focusSequence, productId: found.id };
  }
}

function requireSameQuote(now: string, agreed: string): void {
  // Called inside attempt, which turns this error into a toast.
  if (now !== agreed) throw new GameError(text('shop_quote_changed'));
}
