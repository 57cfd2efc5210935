import { Component, type Node } from '../../engine';
import type { Prefab } from '../../engine/assets';
import type { Skeleton, SkeletonData } from '../../engine/spine';
import { type Channels, type Color, channels, rgba } from '../../engine/ui';
import { SpineBuffAnchor, SpineEffectChannel } from './effectKeys';

/** Height and width of the figure for which effects are drawn, unless a prefab brings one of its own. */
const REFERENCE_SIZE = 117;

/** Of clones whose skill has none of its own. */
export const CLONE_COLOR = rgba(255, 235, 64, 115);

/** How an effect is placed and played. Battles read it from the loaded prefab and never make an instance. */
export class BattleEffectPrefab extends Component {
  /** Its place, scale and angle under `facingRoot` are those of the effect; +x is forward. */
  visual: Skeleton | null = null;
  facingRoot: Node | null = null;
  animation = 'animation';
  /** For marks on actors: from where the visual's place counts. */
  buffAnchor: SpineBuffAnchor = SpineBuffAnchor.Feet;
  /** For marks that have to cover wide models as well. */
  buffFitWidth = false;
  /** Seconds into the art at which something that falls touches the ground. */
  impactTime = 0;
  channel: SpineEffectChannel = SpineEffectChannel.Primary;
  /** Shown as long as the skill's action runs, and sampled from its progress. */
  followAction = false;
  loopWithAction = false;
  /** Tint and opacity of the clones that the skill calls. */
  summonColor: Color = CLONE_COLOR;
  /** Seconds of empty art that a burst skips. */
  startTime = 0;
  /** A figure for which the art was sized. */
  reference: Skeleton | null = null;

  private held: SkeletonData | null = null;

  /** Keeps the art as long as the prefab lives. */
  hold(data: SkeletonData): void {
    this.held = data.addRef();
  }

  override onDestroy(): void {
    this.held?.decRef();
    this.held = null;
  }
}

export interface SpineEffectPlacement {
  readonly x: number;
  readonly y: number;
  readonly scaleX: number;
  readonly scaleY: number;
  /** Degrees, counter-clockwise. */
  readonly rotation: number;
  readonly impactTime: number;
  readonly startTime: number;
}

export interface SpineEffectRecord {
  readonly skeletonData: SkeletonData;
  readonly animation: string;
  readonly duration: number;
  readonly channel: SpineEffectChannel;
  readonly buffAnchor: SpineBuffAnchor;
  readonly buffFitWidth: boolean;
  readonly referenceHeight: number;
  readonly referenceWidth: number;
  readonly summonColor: Readonly<Channels>;
  readonly followAction: boolean;
  readonly loopWithAction: boolean;
  readonly placement: SpineEffectPlacement;
}

function referenceSize(reference: Skeleton | null): { width: number; height: number } {
  const bounds = reference?.skeletonData?.bounds;
  if (!reference || !bounds) return { width: REFERENCE_SIZE, height: REFERENCE_SIZE };
  const height = (bounds.y + bounds.height) * Math.abs(reference.node.scaleY);
  const width = bounds.width * Math.abs(reference.node.scaleX);
  return { width: width > 0 ? width : REFERENCE_SIZE, height: height > 0 ? height : REFERENCE_SIZE };
}

/** Throws when a battle could not show the effect. */
export function readBattleEffectPrefab(prefab: Prefab): SpineEffectRecord {
  const settings = prefab.root.getComponent(BattleEffectPrefab);
  const visual = settings?.visual;
  const skeletonData = visual?.skeletonData;
  if (!settings?.facingRoot || !skeletonData || visual?.node.parent !== settings.facingRoot) {
    throw new Error(`Invalid battle effect prefab: ${prefab.name}; Visual must be a direct child of Facing`);
  }

  const { animation, impactTime, startTime } = settings;
  const { x, y, scaleX, scaleY, angle: rotation } = visual.node;
  const placement = { x, y, scaleX, scaleY, rotation, impactTime, startTime };
  const duration = skeletonData.findAnimation(animation)?.duration ?? 0;
  const within = (time: number) => time >= 0 && time < duration;
  const sound = Object.values(placement).every(Number.isFinite) && scaleX !== 0 && scaleY !== 0;
  if (!(duration > 0) || !sound || !within(impactTime) || !within(startTime))
    throw new Error(`Invalid battle effect placement/animation: ${prefab.name}`);

  const { width, height } = referenceSize(settings.reference);
  const { channel, buffAnchor, buffFitWidth, followAction, loopWithAction, summonColor } = settings;
  return Object.freeze({
    skeletonData,
    animation,
    duration,
    channel,
    buffAnchor,
    buffFitWidth,
    referenceHeight: height,
    referenceWidth: width,
    summonColor: Object.freeze({ ...channels(summonColor) }),
    followAction,
    loopWithAction,
    placement: Object.freeze(placement),
  });
}
