import { Generation } from '../../base/generation';
import type { ItemKind } from '../../core/items';
import { createApplicationLogger } from '../../core/logger';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { readItemPresentation } from '../items/itemPresentation';

export interface RewardPopupItem {
  readonly baseId: number;
  readonly name: string;
  /** Decimal text. */
  readonly count: string;
  /** Least and most, in the place of the count. */
  readonly countRange?: readonly [min: number | string, max: number | string];
  /** 0 when only the tables say it. */
  readonly quality: number;
  readonly level?: number;
  /** Looked up when there is none. */
  readonly icon?: string;
  readonly kind?: ItemKind;
}

export interface RewardPopupRequest {
  /** Received just now, or to be won. */
  readonly mode: 'obtained' | 'preview';
  readonly items: readonly RewardPopupItem[];
  readonly subtitle?: string;
  readonly hint?: string;
  /** After the popup has gone by itself or by a tap. */
  readonly onClose?: () => void;
}

/** What the popup is opened with. */
export interface RewardPopupParams extends Omit<RewardPopupRequest, 'onClose'> {
  /** Resolves true when the popup is gone. */
  readonly close: () => Promise<boolean>;
}

/** The path of an item's icon, "" without one. */
export async function readRewardIcon(baseId: number): Promise<string> {
  return (await readItemPresentation(baseId))?.icon ?? '';
}

/** "" for a single thing when that goes without saying. */
export function rewardCountText(
  { count, countRange }: Pick<RewardPopupItem, 'count' | 'countRange'>,
  hideSingle = false,
): string {
  if (countRange) return countRange.join('~');
  return hideSingle && count === '1' ? '' : `×${count}`;
}

const logger = createApplicationLogger('RewardPopupPresenter');

/** One feature's reward popups: a newer one takes the place of an older one, and none of them overlap. */
export class RewardPopupPresenter {
  private readonly key = ViewKeys.RewardPopup.twin();
  private chain: Promise<unknown> = Promise.resolve();
  private readonly requests = new Generation();
  private disposed = false;

  constructor(private readonly views: Pick<ViewService, 'openUI' | 'closeUI'>) {}

  /** Null only closes. */
  show(request: RewardPopupRequest | null): void {
    if (this.disposed) return;
    const isNewest = this.requests.next();
    const isCurrent = () => !this.disposed && isNewest();
    const closing = this.close();
    const step = async () => {
      await closing;
      if (!request || !isCurrent()) return;
      const { onClose, ...rest } = request;
      const close = async () => {
        if (!isCurrent()) return false;
        const closed = await this.views.closeUI(this.key);
        if (closed && isCurrent()) onClose?.();
        return closed;
      };
      await this.views.openUI(this.key, { ...rest, close } satisfies RewardPopupParams);
      if (!isCurrent()) await this.close();
    };
    this.chain = this.chain.then(step).catch((error) => logger.error('Popup failed.', error));
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.requests.next();
    void this.close();
  }

  private close(): Promise<unknown> {
    return this.views.closeUI(this.key).catch((error) => logger.warn('Popup did not close.', error));
  }
}
