import { Observable } from '../../../core/observable';
import { sentenceOf } from '../../../core/sentenceOf';
import { type Outcome, SourceModel } from '../../../core/sourceModel';
import { text } from '../../../core/text/text';
import { BagCapacityError } from '../../../shell/items/bagCapacity';
import { EMPTY_SHOP, type ShopExpansionOffer, type ShopProduct, type ShopSnapshot } from './shopContracts';
import type { ShopDataSource } from './shopDataSource';
import { validateExpansion, validatePurchase } from './shopRules';

export interface ShopOperationState {
  readonly loading: boolean;
  /** A purchase or an expansion is under way. */
  readonly busy: boolean;
  /** Why the last work failed, in words; a full bag stands in `capacity` instead. */
  readonly error: string;
  /** That work was to read the shop anew, which can be tried again. */
  readonly refreshFailed: boolean;
  readonly capacity: BagCapacityError | null;
}

const IDLE: ShopOperationState = Object.freeze({
  loading: false,
  busy: false,
  error: '',
  refreshFailed: false,
  capacity: null,
});

/** What is on sale, and one purchase at a time. */
export class ShopModel extends SourceModel<ShopSnapshot, ShopDataSource> {
  readonly operation = new Observable(IDLE);

  constructor() {
    super(EMPTY_SHOP);
  }

  initialize({ source }: { readonly source: ShopDataSource }): void {
    this.connect(source);
    void this.reload();
  }

  async reload(): Promise<void> {
    const { loading, busy } = this.operation.value;
    // What is bought just now brings the news as well.
    if (loading || busy) return;
    await this.perform({ loading: true }, () => this.load((source) => source.prepare()));
  }

  /** Gives the product, or throws why it cannot be bought. */
  validate(productId: number, count: number): ShopProduct {
    return validatePurchase(this.state.value, productId, count);
  }

  validateExpansion(): ShopExpansionOffer {
    return validateExpansion(this.state.value);
  }

  /** "" when nothing is under way that another purchase would have to wait for. */
  get busyReason(): string {
    const { loading, busy } = this.operation.value;
    const { uncertain, busy: waiting } = this.state.value;
    if (!loading && !busy && !waiting) return '';
    return text(uncertain ? 'shop_confirming' : loading ? 'shop_loading' : 'shop_processing');
  }

  purchase(productId: number, count: number): Promise<void> {
    return this.change((source) =>
      source.purchase(productId, count, () => void this.validate(productId, count)),
    );
  }

  expand(): Promise<void> {
    return this.change((source) => {
      this.validateExpansion();
      return source.expand();
    });
  }

  protected override overtaken(): void {
    this.operation.value = IDLE;
  }

  private async change(work: (source: ShopDataSource) => Promise<void>): Promise<void> {
    const { busyReason } = this;
    if (busyReason) this.showToast(busyReason);
    else await this.perform({ busy: true }, () => this.run(work));
  }

  private async perform(
    state: Partial<ShopOperationState>,
    work: () => Promise<Outcome<void>>,
  ): Promise<void> {
    if (!this.source) return;
    this.operation.value = { ...IDLE, ...state };
    const outcome = await work();
    if (!outcome) return;
    const error = 'error' in outcome ? outcome.error : null;
    const capacity = error instanceof BagCapacityError ? error : null;
    this.operation.value = {
      ...IDLE,
      capacity,
      error: error && !capacity ? sentenceOf(error) : '',
      refreshFailed: error !== null && state.loading === true,
    };
  }
}
