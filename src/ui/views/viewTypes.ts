/** The identity of a screen. Two keys with equal texts are two screens that share one prefab load. */
export class UIKey {
  readonly path: string;
  readonly bundle: string;

  constructor(path: string, bundle: string) {
    this.path = path;
    this.bundle = bundle;
  }

  get Path(): string {
    return this.path;
  }

  /** For someone who opens a screen of this kind that nobody else can close. */
  twin(): UIKey {
    return new UIKey(this.path, this.bundle);
  }
}

/** The layer on which a screen is mounted; later ones lie above earlier ones. */
export enum ViewType {
  FULL,
  POPUP,
  DIALOG,
  GUIDE,
  LOADING,
  RECONNECT,
}

/** In the order of life: from `EXIT_ANIMATION_ING` on a view is on its way out. */
export enum ViewState {
  NONE,
  CREATE_BEGIN,
  CREATE_END,
  VISIBLE,
  ENTER_ANIMATION_ING,
  READY,
  EXIT_ANIMATION_ING,
  INVISIBLE,
  DISMISS_BEGIN,
  DISMISS_END,
}

export enum ViewMotionStyle {
  /** `Window` for popups and dialogs, `None` for everything else. */
  Auto = 'Auto',
  None = 'None',
  Window = 'Window',
  Detail = 'Detail',
  Reward = 'Reward',
  Sheet = 'Sheet',
}

/** How a view enters or leaves. Each registered callback serves one play. */
export interface IAnimation {
  onStart(callback: () => void): void;
  onEnd(callback: () => void): void;
  play(): void;
}
