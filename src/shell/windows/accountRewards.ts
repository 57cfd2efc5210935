/*
 * Turns grants announced by events into entries of a queue and shows them one by one in the reward
 * popup. An entry makes way for the next when its popup was closed or failed. While the views are
 * taken, the first entry waits in the queue, and the end of that state presents it again. Each
 * presentation starts a new generation, so the close function of an older one no longer moves the
 * queue.
 */
import { Generation } from '../../base/generation';
import { type Undo, undoAll } from '../../base/undo';
import { EventTrigger, GameEvent } from '../../core/events';
import { createApplicationLogger } from '../../core/logger';
import { showToast } from '../../core/servicePorts';
import { text } from '../../core/text/text';
import { onAccountSessionEnded } from '../../net/accountProtocol';
import type { t_reward } from '../../net/schema/common';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { readItemPresentation } from '../items/itemPresentation';
import { rewardItem } from '../items/rewardItem';
import type { RewardPopupItem, RewardPopupParams } from './rewardPopup';

interface RewardEntry {
  readonly subtitle: string;
  readonly rewards: readonly t_reward[];
}

const logger = createApplicationLogger('AccountRewardPresentation');

/**
 * Shows what the server grants outside of battles: one popup after another, each until the player closes it. What is
 * told during a battle waits for its end.
 */
export class AccountRewardPresentation {
  private readonly key = ViewKeys.RewardPopup.twin();
  /** The first is on the screen, or on its way there. */
  private readonly queue: RewardEntry[] = [];
  /** Each attempt to show the first one overtakes those before. */
  private readonly attempts = new Generation();
  private disposed = false;
  private readonly subscriptions: Undo[] = [
    EventTrigger.subscribe([GameEvent.ShopPurchaseResult], ({ advertisement, rewards }) => {
      // The shop finds out by itself what an advertisement brought, of which the server says nothing.
      if (advertisement && rewards.length === 0) return;
      this.enqueue({ rewards, subtitle: rewards.length > 0 ? '' : text('shop_success') });
    }),
    EventTrigger.subscribe([GameEvent.RedeemCodeResult], ({ info, reward_list = [] }) => {
      // An empty info counts as none.
      const subtitle = info || text('setting_redeem_success');
      if (reward_list.length > 0) this.enqueue({ rewards: reward_list, subtitle });
      else showToast(subtitle);
    }),
    EventTrigger.subscribe([GameEvent.ActivityRewardResult, 'OnUntoldRewards'], (rewards) =>
      this.enqueue({ rewards, subtitle: '' }),
    ),
    EventTrigger.subscribe([GameEvent.MailRewardResult], ({ reward: rewards = [] }) => {
      if (rewards.length > 0) this.enqueue({ rewards, subtitle: '' });
    }),
    onAccountSessionEnded(() => this.clear()),
  ];

  constructor(private readonly views: Pick<ViewService, 'openUI' | 'closeUI' | 'taken'>) {
    this.subscriptions.push(views.taken.on((taken) => !taken && void this.present()));
  }

  enqueue({ subtitle, rewards }: RewardEntry): void {
    if (this.disposed) return;
    // An entry can wait a long time, so it holds copies that later changes to the sender's reward
    // fields do not reach.
    this.queue.push({ subtitle, rewards: rewards.map((reward) => ({ ...reward })) });
    // With more than one entry, the one in front is being shown or waits, and its end presents the
    // next.
    if (this.queue.length === 1) void this.present();
  }

  /** Rewards of one session are never shown in the next. */
  clear(): void {
    // Comes before the close, so a popup that is still loading, or that the player is closing
    // right now, cannot move the queue on.
    this.attempts.next();
    this.queue.length = 0;
    this.views.closeUI(this.key).catch((error) => logger.error('Popup did not close.', error));
  }

  dispose(): void {
    if (this.disposed) return;
    // Set first, so nothing that runs during the teardown can enqueue or present.
    this.disposed = true;
    undoAll(this.subscriptions);
    this.clear();
  }

  private async present(): Promise<void> {
    const isNewest = this.attempts.next();
    const entry = this.queue[0];
    if (!entry || this.disposed) return;
    const isCurrent = () => !this.disposed && isNewest();
    const next = () => {
      this.queue.shift();
      void this.present();
    };
    const close = async () => {
      if (!isCurrent()) return false;
      const closed = await this.views.closeUI(this.key);
      // Asked again after the wait: if clear ran meanwhile, shifting could take an entry that came
      // later and was not shown yet.
      if (closed && isCurrent()) next();
      return closed;
    };
    try {
      const items = await Promise.all(entry.rewards.map(itemOf));
      // Returns without shifting, so a battle only delays the entry.
      if (!isCurrent() || this.views.taken.value) return;
      const params: RewardPopupParams = {
        mode: 'obtained',
        items,
        subtitle: entry.subtitle,
        hint: '',
        close,
      };
      await this.views.openUI(this.key, params);
    } catch (error) {
      logger.error('Popup failed.', error);
      // An entry that fails is skipped, or it would block those behind it.
      if (isCurrent()) next();
    }
  }
}

async function itemOf(reward: t_reward): Promise<RewardPopupItem> {
  // A failed lookup costs only the details: the reward is still shown, with its id as name and
  // quality 1 where the server gave neither.
  const known = await readItemPresentation(reward.base_id ?? 0).catch((error) => {
    logger.warn('reward catalog', error);
    return null;
  });
  return rewardItem(reward, known);
}
