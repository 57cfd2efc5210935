/*
 * Shows one boss's idle animation at a time on a skeleton that it is given. `render` may be called
 * as often as the page likes: it starts a load only when the path changes, and otherwise just
 * passes on the pause. A newer path or `dispose` makes a running load outdated, and its result is
 * then released and not shown. While `data` is set, this class holds one reference to it, which
 * `clear` gives back.
 */
import { Generation } from '../../base/generation';
import { SpinePreviewShadow } from '../../battle/view/footShadow';
import { BundleName } from '../../core/config/constants';
import { createApplicationLogger } from '../../core/logger';
import { isValid, type Node } from '../../engine';
import { assets, keepAtHand } from '../../engine/assets';
import { type Skeleton, SkeletonData } from '../../engine/spine';
import { monsterSkeletonKey } from '../admission/buildSources';
import type { BossPreview } from './state/mainStageState';

/** Room for the figure, whatever its file's measures are. */
const ROOM = { width: 460, height: 350 } as const;

const logger = createApplicationLogger('FightBossPreview');

/** Shows who waits at the end of a stage. */
export class FightBossPreview {
  private readonly loads = new Generation();
  private readonly shadow: SpinePreviewShadow;
  /**
   * What was asked for last, loaded or still loading; empty stands for no boss, after a failure
   * too.
   */
  private path = '';
  private data: SkeletonData | null = null;
  private paused = false;

  constructor(
    private readonly owner: Node,
    private readonly skeleton: Skeleton,
  ) {
    this.shadow = new SpinePreviewShadow(skeleton, 'BossPreviewShadow');
    this.clear();
  }

  render(preview: BossPreview | null, paused: boolean): void {
    const { owner, skeleton } = this;
    if (!isValid(owner) || !isValid(skeleton)) return;
    // Kept for `show`, since the pause may change while the figure is still loading.
    this.paused = paused;
    skeleton.paused = paused;
    const path = preview ? monsterSkeletonKey(preview.model) : '';
    if (path === this.path) return;
    this.path = path;
    const isNewest = this.loads.next();
    this.clear();
    if (path) void this.load(path, isNewest);
  }

  dispose(): void {
    // Outdates a running load, which would otherwise show its figure after the end.
    this.loads.next();
    this.clear();
    this.shadow.dispose();
    this.path = '';
  }

  private async load(path: string, isNewest: () => boolean): Promise<void> {
    try {
      const bundle = await assets.loadBundle(BundleName.Battle);
      if (!isNewest()) return;
      // The reference is taken as soon as the data arrives; from here on either `clear` or the
      // `decRef` below must give it back.
      const data = (await bundle.load(path, SkeletonData)).addRef();
      // Most often the page shows him again when it comes back.
      keepAtHand('boss', [data]);
      if (isNewest()) this.show(data);
      else data.decRef();
    } catch (error) {
      // An outdated load must not reset the path or the figure of the one that replaced it.
      if (!isNewest()) return;
      // The next render tries again.
      this.path = '';
      this.clear();
      logger.warn(`Unavailable preview: ${path}`, error);
    }
  }

  private show(data: SkeletonData): void {
    const { skeleton } = this;
    this.data = data;
    const { width, height } = data.bounds;
    // The smaller ratio fits both sides and keeps the proportions: bounds of 920 by 700 give 0.5
    // and 0.5, bounds of 920 by 350 give 0.5 and 1, so 0.5 is taken. Empty bounds leave the scale
    // alone, as they would divide by zero.
    if (width > 0 && height > 0) skeleton.node.setScale(Math.min(ROOM.width / width, ROOM.height / height));
    skeleton.skeletonData = data;
    skeleton.timeScale = 1;
    skeleton.setAnimation(0, 'idle', true);
    // The pose is applied at once, so that a paused figure also stands in its idle pose.
    skeleton.apply();
    skeleton.paused = this.paused;
    skeleton.enabled = true;
    this.shadow.sync();
  }

  private clear(): void {
    this.shadow.hide();
    if (isValid(this.skeleton)) {
      // The skeleton lets go of the data before the reference is given back.
      this.skeleton.enabled = false;
      this.skeleton.skeletonData = null;
    }
    this.data?.decRef();
    this.data = null;
  }
}
