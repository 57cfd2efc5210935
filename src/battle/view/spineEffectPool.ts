import { Node } from '../../engine';
import { Skeleton, type TrackEntry } from '../../engine/spine';
import type { SpineEffectPlacement, SpineEffectRecord } from './effectPrefabs';
import { flightTurn } from './vectorEffects';
import { discard, viewX, viewY } from './viewSpace';

const MAX_IDLE = 24;

export interface SpineEffectInstance {
  readonly node: Node;
  readonly skeleton: Skeleton;
  entry: TrackEntry | null;
  duration: number;
  // Of one-shot effects: seconds since the start, speed, and where in the art they started.
  age: number;
  speed: number;
  startTime: number;
  /** The moment of the art that is shown; `NaN` when none is. */
  sampledTime: number;
}

/** Effect keys and prefab paths carry the effect's name in their third part. */
const effectName = (key: string) => key.split('/')[2] ?? key;

function createInstance(root: Node): SpineEffectInstance {
  const node = root.addChild(new Node('BattleSpineEffect', { active: false }));
  // Its owner says which moment it shows.
  const skeleton = node.addComponent(Skeleton, { timeScale: 0 });
  const rest = { entry: null, duration: 0, age: 0, speed: 1, startTime: 0, sampledTime: Number.NaN };
  return { node, skeleton, ...rest };
}

/** Skeletons that show effects; those that are done wait here for the next. */
export class SpineEffectPool {
  /** Oldest first. */
  private idle: SpineEffectInstance[] = [];

  constructor(private readonly root: Node) {}

  take(key: string, record: SpineEffectRecord, loop: boolean): SpineEffectInstance {
    const { skeletonData, animation, duration } = record;
    let index = this.idle.findIndex(({ skeleton }) => skeleton.skeletonData === skeletonData);
    if (index < 0 && this.idle.length >= MAX_IDLE) index = 0;
    const view = index < 0 ? createInstance(this.root) : this.idle.splice(index, 1)[0]!;
    const { node, skeleton } = view;
    node.name = effectName(key);
    if (skeleton.skeletonData !== skeletonData) skeleton.skeletonData = skeletonData;
    skeleton.setToSetupPose();
    Object.assign(view, { age: 0, speed: 1, startTime: 0, sampledTime: Number.NaN, duration });
    view.entry = skeleton.setAnimation(0, animation, loop);
    node.active = true;
    return view;
  }

  giveBack(view: SpineEffectInstance): void {
    view.skeleton.clearTracks();
    view.entry = null;
    view.node.active = false;
    if (this.idle.length < MAX_IDLE) this.idle.push(view);
    else this.end(view);
  }

  end({ node, skeleton }: SpineEffectInstance): void {
    if (skeleton.isValid) {
      skeleton.clearTracks();
      skeleton.skeletonData = null;
    }
    discard(node);
  }

  clear(): void {
    for (const view of this.idle) this.end(view);
    this.idle = [];
  }
}

/** Shows one moment of the art; the same one again costs nothing. */
export function sampleEffect(view: SpineEffectInstance, time: number): void {
  if (time === view.sampledTime || !view.entry) return;
  view.sampledTime = time;
  view.skeleton.setToSetupPose();
  view.entry.trackTime = time;
  view.skeleton.apply();
}

/** `x` and `y` count in the world; the art's own offset turns and mirrors with it. */
export function placeEffect(
  { node }: SpineEffectInstance,
  x: number,
  y: number,
  facing: number,
  placement: SpineEffectPlacement,
  angle?: number,
  scale = 1,
): void {
  const turn = flightTurn(facing, angle);
  const radians = (turn * Math.PI) / 180;
  const cos = Math.cos(radians);
  const sin = Math.sin(radians);
  const ahead = facing * placement.x * scale;
  const up = placement.y * scale;
  node.setPosition(viewX(x) + ahead * cos - up * sin, viewY(y) + ahead * sin + up * cos);
  node.setScale(facing * placement.scaleX * scale, placement.scaleY * scale);
  node.angle = facing * placement.rotation + turn;
}
