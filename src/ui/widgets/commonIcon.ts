import { Generation } from '../../base/generation';
import { BundleName } from '../../core/config/constants';
import { assets, keepAtHand, SpriteFrame } from '../../engine/assets';
import { loadBundleRes } from './resUtil';

/** One picture of the "common" bundle, held for as long as it is wanted. The newest request wins. */
export class CommonIcon {
  /** Null while nothing is wanted, still loading or failed. */
  frame: SpriteFrame | null = null;
  loading = false;
  private path = '';
  private readonly generation = new Generation();
  private settled: Promise<void> = Promise.resolve();

  /** `changed` runs when a picture has come late, or will not come. */
  constructor(private readonly changed: () => void) {}

  /** Settles when the picture is there, or will not come. One that is at hand is there at once. */
  want(path: string): Promise<void> {
    if (path === this.path && (!path || this.loading || this.frame)) return this.settled;
    this.drop();
    this.path = path;
    this.frame = assets.getBundle(BundleName.Common)?.get(path, SpriteFrame)?.addRef() ?? null;
    this.loading = path !== '' && !this.frame;
    this.settled = this.loading ? this.load(path) : Promise.resolve();
    return this.settled;
  }

  /** Gives everything back; whatever is still loading comes too late. */
  drop(): void {
    this.generation.next();
    this.path = '';
    this.loading = false;
    this.frame?.decRef();
    this.frame = null;
  }

  private async load(path: string): Promise<void> {
    const isNewest = this.generation.current();
    // A picture that is missing leaves the place to what its owner shows instead.
    const frame = await loadBundleRes(BundleName.Common, `${path}/spriteFrame`, SpriteFrame).catch(
      () => null,
    );
    if (!isNewest()) return;
    this.frame = frame?.addRef() ?? null;
    this.loading = false;
    this.changed();
  }
}

/**
 * Has all icons of a folder at hand from now on, so that a screen shows them as it opens. Without a connection they
 * come one by one, when they are wanted.
 */
export async function keepIcons(folder: string): Promise<void> {
  try {
    const common = await assets.loadBundle(BundleName.Common);
    const paths = common.list(folder, SpriteFrame);
    keepAtHand(folder, await Promise.all(paths.map((path) => common.load(path, SpriteFrame))));
  } catch {}
}
