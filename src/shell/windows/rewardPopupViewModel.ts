/*
 * Turns the params of a reward popup into what its view shows. The model publishes the items as
 * they came, looks up what they lack and, if no newer opening came in between, publishes them once
 * more. The view model projects each of these into title, hint and timer. The close callback is
 * left out of the state; the view takes it from its own params.
 */
import { Generation } from '../../base/generation';
import { BindModel, ModelBase, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { text } from '../../core/text/text';
import { readItemPresentation } from '../items/itemPresentation';
import type { RewardPopupItem, RewardPopupParams } from './rewardPopup';

type Shown = Omit<RewardPopupParams, 'close'>;

export interface RewardPopupState {
  readonly title: string;
  readonly subtitle: string;
  readonly hint: string;
  readonly items: readonly RewardPopupItem[];
  /** Stays until the player closes it. */
  readonly showClose: boolean;
  /** 0 for never. */
  readonly autoCloseSeconds: number;
}

/** A look at what can be won goes away by itself. */
const PREVIEW_SECONDS = 4;

/**
 * Quality 0 and an empty icon count as missing, and one gap is enough for a lookup.
 */
const isComplete = ({ icon, quality, kind }: RewardPopupItem) => !!icon && !!kind && quality > 0;

async function completed(item: RewardPopupItem): Promise<RewardPopupItem> {
  if (isComplete(item)) return item;
  // A failed lookup counts as an unknown item; otherwise it would fail the whole list and the
  // other items would stay incomplete too.
  const known = await readItemPresentation(item.baseId).catch(() => null);
  // What the item brings goes before the tables. With || a 0 or an empty text gives way as well:
  // quality 0 becomes the 4 of the tables, or 1 if they have none.
  return {
    ...item,
    icon: item.icon || known?.icon,
    quality: item.quality || known?.quality || 1,
    kind: item.kind ?? known?.kind,
  };
}

export class RewardPopupModel extends ModelBase {
  readonly state = new Observable<Shown>({ mode: 'obtained', items: [] });
  private readonly openings = new Generation();

  /** Shows the items at once and again when all that the tables say of them is known. */
  async initialize({ close, ...shown }: RewardPopupParams): Promise<void> {
    const isNewest = this.openings.next();
    this.state.value = shown;
    if (shown.items.every(isComplete)) return;
    const items = await Promise.all(shown.items.map(completed));
    // A lookup that ends after a newer opening or after dispose is dropped, or old items would
    // replace the new ones.
    if (isNewest()) this.state.value = { ...shown, items };
  }

  override dispose(): void {
    super.dispose();
    // Makes any lookup still running an outdated one.
    this.openings.next();
  }
}

@BindModel(RewardPopupModel)
export class RewardPopupViewModel extends ViewModelBase<RewardPopupModel> {
  readonly state = new Observable(project(this.model.state.value));

  constructor() {
    super();
    this.follow(this.model.state, (shown) => {
      this.state.value = project(shown);
    });
  }

  initialize(params: RewardPopupParams): void {
    void this.model.initialize(params);
  }
}

/**
 * A hint that was given stands, even an empty one. Without it, the words for an empty list appear
 * only when there are neither items nor a subtitle.
 */
function project({ mode, items, subtitle = '', hint }: Shown): RewardPopupState {
  const preview = mode === 'preview';
  return {
    title: text(preview ? 'reward_preview_title' : 'reward_obtained_title'),
    subtitle,
    hint: hint ?? (items.length > 0 || subtitle ? '' : text('reward_preview_empty')),
    items,
    showClose: !preview,
    autoCloseSeconds: preview ? PREVIEW_SECONDS : 0,
  };
}
