import { Node } from '../../../engine';
import { assets, type Bundle } from '../../../engine/assets';
import { Skeleton, SkeletonData, type TrackEntry } from '../../../engine/spine';

const SKELETONS = ['card-border', 'card-flip', 'card-rainbow', 'die', 'impact', 'trail'] as const;
type SkeletonName = (typeof SKELETONS)[number];

const pathOf = (name: SkeletonName) => `spine/talent-draw/${name}/skeleton`;

/** Everything that the window of a draw plays; to be loaded before it opens. */
export const loadDrawEffects = (bundle: Bundle) =>
  Promise.all(SKELETONS.map((name) => bundle.load(pathOf(name), SkeletonData)));

/** One clip. Several come from the same skeleton and share its pictures. */
export interface DrawClip {
  readonly skeleton: SkeletonName;
  readonly name: string;
  readonly seconds: number;
  readonly loop?: boolean;
}

const twoDigits = (face: number) => String(face).padStart(2, '0');

const BORDERS = ['lv', 'lan', 'huang', 'zi', 'cheng', 'hong', 'caise'];
const BEST_QUALITY = 8;

export const CLIPS = {
  flip: { skeleton: 'card-flip', name: 'kapai', seconds: 1.467 },
  rainbow: { skeleton: 'card-rainbow', name: 'qiantiecai', seconds: 1.2 },
  roll: { skeleton: 'die', name: 'touzizhuandong', seconds: 1.533 },
  impact: { skeleton: 'impact', name: 'touzitx', seconds: 1 },
} as const satisfies Record<string, DrawClip>;

/** A die that leaves the table with this face up. */
export const liftOff = (face: number): DrawClip => ({
  skeleton: 'die',
  name: `qian${twoDigits(face)}`,
  seconds: 0.5,
});

export const landing = (face: number): DrawClip => ({
  skeleton: 'die',
  name: `hou${twoDigits(face)}`,
  seconds: 0.5,
});

/** Cards of the two lowest qualities have none. */
export function border(quality: number): DrawClip | null {
  const colour = BORDERS[quality - 2];
  return colour ? { skeleton: 'card-border', name: `kuang-${colour}`, seconds: 1, loop: true } : null;
}

export const pillar = (quality: number): DrawClip | null => (quality === BEST_QUALITY ? CLIPS.rainbow : null);

const FRAME_RATE = 30;

/** One place for clips. Its pose follows from the time alone, whatever the frame rate. */
export class DrawEffect {
  readonly node: Node;
  private readonly skeleton: Skeleton;
  private playing = '';
  private entry: TrackEntry | null = null;
  private posed = -1;

  constructor(parent: Node, name: string, place: { scale?: number; y?: number } = {}) {
    this.node = parent.addChild(new Node(name, { ...place, active: false }));
    this.node.layer = parent.layer;
    this.skeleton = this.node.addComponent(Skeleton, { timeScale: 0 });
  }

  /** The frame that is shown. */
  get frame(): number {
    return this.posed;
  }

  hide(): void {
    this.node.active = false;
  }

  /** Shows the clip as it is so many seconds after its beginning, and nothing before that or after its end. */
  sample(clip: DrawClip | null, time: number): void {
    const shown = clip !== null && time >= 0 && (clip.loop || time < clip.seconds);
    this.node.active = shown;
    if (!shown) return;
    if (clip.name !== this.playing) this.begin(clip);
    const frame = Math.floor(FRAME_RATE * (clip.loop ? time % clip.seconds : time) + 0.001);
    if (frame === this.posed || !this.entry) return;
    this.posed = frame;
    this.skeleton.setToSetupPose();
    // A moment into the frame, so that keys at its very beginning count.
    this.entry.trackTime = frame / FRAME_RATE + 0.0001;
    this.skeleton.apply(0);
  }

  private begin({ skeleton, name, loop = false }: DrawClip): void {
    const data = assets.getBundle('ui')!.get(pathOf(skeleton), SkeletonData);
    if (data !== this.skeleton.skeletonData) this.skeleton.skeletonData = data;
    this.playing = name;
    this.entry = this.skeleton.setAnimation(0, name, loop);
    this.posed = -1;
  }
}
