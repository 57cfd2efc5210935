import { BindModel, ModelBase, ViewModelBase } from '../../core/models';
import { Observable } from '../../core/observable';
import { text } from '../../core/text/text';
import { type RewardPopupItem, type RewardPopupParams, readRewardIcon } from './rewardPopup';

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

export class RewardPopupModel extends ModelBase {
  readonly state = new Observable<Shown>({ mode: 'obtained', items: [] });
  private version = 0;

  /** Shows the items at once and again when their icons are known. */
  async initialize({ close, ...shown }: RewardPopupParams): Promise<void> {
    const version = ++this.version;
    const items = shown.items.map((item) => ({ ...item }));
    this.state.value = { ...shown, items };
    if (items.every(({ icon }) => icon)) return;
    const icons = await Promise.all(
      items.map(({ icon, baseId }) => icon || readRewardIcon(baseId).catch(() => '')),
    );
    if (version !== this.version) return;
    this.state.value = { ...shown, items: items.map((item, i) => ({ ...item, icon: icons[i] })) };
  }

  override dispose(): void {
    super.dispose();
    this.version++;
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
