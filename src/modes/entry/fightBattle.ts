import { BattleScreen } from '../../battle/view/battleScreen';
import type { BattleScreenContext } from '../../battle/view/battleScreenContext';
import { discard } from '../../battle/view/viewSpace';
import { BundleName } from '../../core/config/constants';
import { isValid, type Node } from '../../engine';
import { assets, Prefab, uploadPictures } from '../../engine/assets';
import type { ViewService } from '../../ui/views/viewService';
import { ViewType } from '../../ui/views/viewTypes';
import { ScreenTransition } from '../../ui/widgets/screenTransition';
import type { FightBattleHandle } from './fightBattleFlow';
import type { StageBattleEntry } from './stageBattleEntry';

export interface FightBattleParams extends StageBattleEntry {
  readonly views: ViewService;
  readonly battleParent: Node;
  readonly context: Omit<BattleScreenContext, 'onExit'>;
}

const closed = () => new Error('Fight entry was closed');

async function loadScreen(): Promise<Prefab> {
  const [bundle] = await Promise.all([
    assets.loadBundle(BundleName.Battle),
    import('../../battle/view/battleScreenPrefab'),
  ]);
  return bundle.load('prefab/BattleScreen', Prefab);
}

/** Begins with what every battle needs, while the server is asked for one. Who waits for it hears of a failure. */
export const preloadBattleScreen = (): void => void loadScreen().catch(() => {});

/** Loads what the battle screen is made of; the handle then opens it behind a cover, and closes it behind one. */
export async function loadFightBattle(
  params: FightBattleParams,
  onExit: () => void,
  isCurrent: () => boolean = () => true,
): Promise<FightBattleHandle> {
  const requireWanted = () => {
    if (!isCurrent() || !isValid(params.battleParent)) throw closed();
  };
  requireWanted();
  const prefab = await loadScreen();
  requireWanted();
  return new OpenBattle(params, prefab.addRef(), onExit, requireWanted);
}

class OpenBattle implements FightBattleHandle {
  private disposed = false;
  private exiting = false;
  private cover: ScreenTransition | null = null;
  private screen: Node | null = null;

  constructor(
    private readonly params: FightBattleParams,
    private readonly prefab: Prefab,
    private readonly onExit: () => void,
    private readonly requireWanted: () => void,
  ) {}

  async start(): Promise<void> {
    this.requireAlive();
    const cover = this.createCover();
    if (!(await cover.cover())) throw closed();
    // Else the first frame with the battle's ground in it would take them all.
    await uploadPictures();
    this.requireAlive();
    const { battleParent, views, config, request, context, playerAppearance } = this.params;
    this.screen = battleParent.addChild(this.prefab.instantiate());
    const battle = this.screen.getComponent(BattleScreen);
    if (!battle) throw new Error('BattleScreen is missing from its prefab');
    const screenContext = { ...context, onExit: () => void this.exit() };
    if (!(await battle.open(config, request, screenContext, views, playerAppearance)))
      throw new Error('Battle preparation failed');
    this.requireAlive();
    if (!(await cover.reveal())) throw closed();
    if (this.cover === cover) this.cover = null;
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.cover?.dispose();
    this.cover = null;
    if (this.screen) discard(this.screen);
    this.prefab.decRef();
    const { reporter, rewardAdvertisement } = this.params.context;
    reporter.dispose();
    rewardAdvertisement?.dispose();
  }

  /** The player leaves: the page comes back from behind the cover that went over the battle. */
  private async exit(): Promise<void> {
    if (this.disposed || this.exiting) return;
    this.exiting = true;
    this.cover?.dispose();
    const cover = this.createCover();
    if (!(await cover.cover()) || this.disposed) return;
    // The cover has to outlive this handle, which the next call ends.
    this.cover = null;
    this.onExit();
    await cover.reveal();
  }

  private createCover(): ScreenTransition {
    const cover = ScreenTransition.create(this.params.views.getLayerNode(ViewType.LOADING));
    this.cover = cover;
    return cover;
  }

  private requireAlive(): void {
    if (this.disposed) throw closed();
    this.requireWanted();
  }
}
