/*
 * Registers a prefab for each effect in the JSON list as soon as the module is imported, so an
 * import for its side effect is enough. Loading such a prefab first loads the skeleton that its
 * entry names, then hands the data to `build`, which makes the node tree that
 * `readBattleEffectPrefab` later reads.
 */
import art from '../../../assets/battle/spine/effect/prefabs.json';
import { BundleName } from '../../core/config/constants';
import { Node } from '../../engine';
import { registerPrefab } from '../../engine/assets';
import { Skeleton, SkeletonData } from '../../engine/spine';
import { rgba } from '../../engine/ui';
import { SpineBuffAnchor, SpineEffectChannel } from './effectKeys';
import { BattleEffectPrefab, CLONE_COLOR } from './effectPrefabs';

/** One effect in the list from which the art is built as well. */
interface EffectEntry {
  readonly skeleton: string;
  /** Height above the point where the battle has the effect. */
  readonly y?: number;
  readonly buffAnchor?: keyof typeof SpineBuffAnchor;
  readonly buffFitWidth?: boolean;
  readonly impactTime?: number;
  readonly channel?: keyof typeof SpineEffectChannel;
  readonly followAction?: boolean;
  readonly loopWithAction?: boolean;
  readonly summonColor?: readonly [r: number, g: number, b: number, a: number];
  readonly startTime?: number;
}

/**
 * The visual has to hang directly under the facing node, or `readBattleEffectPrefab` throws.
 * Settings that the entry leaves out get defaults here: an empty entry stands at the feet, on the
 * primary channel, with both times 0. `hold` adds a reference to the art, which the component
 * gives back when it is destroyed.
 */
function build(entry: EffectEntry, data: SkeletonData): Node {
  const root = new Node('Effect');
  const facingRoot = root.addChild(new Node('Facing'));
  const visual = facingRoot.addChild(new Node('Visual', { y: entry.y ?? 0 })).addComponent(Skeleton);
  visual.skeletonData = data;
  root
    .addComponent(BattleEffectPrefab, {
      facingRoot,
      visual,
      buffAnchor: SpineBuffAnchor[entry.buffAnchor ?? 'Feet'],
      buffFitWidth: entry.buffFitWidth ?? false,
      impactTime: entry.impactTime ?? 0,
      channel: SpineEffectChannel[entry.channel ?? 'Primary'],
      followAction: entry.followAction ?? false,
      loopWithAction: entry.loopWithAction ?? false,
      summonColor: entry.summonColor ? rgba(...entry.summonColor) : CLONE_COLOR,
      startTime: entry.startTime ?? 0,
    })
    .hold(data);
  return root;
}

for (const [name, entry] of Object.entries(art.prefabs as object as Record<string, EffectEntry>)) {
  registerPrefab(
    BundleName.Battle,
    `prefab/effects/${name}`,
    (data: SkeletonData) => build(entry, data),
    (bundle) => bundle.load(`spine/effect/${entry.skeleton}/skeleton`, SkeletonData),
  );
}
