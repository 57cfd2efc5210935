import { createApplicationLogger } from '../../core/logger';
import { observe } from '../../core/observable';
import { Component, game, type Node } from '../../engine';
import type { FontAsset, SpriteFrame } from '../../engine/assets';
import { Sprite } from '../../engine/ui';
import { showAccountError } from '../../net/accountProtocol';
import { readRewardIcon } from '../../shell/windows/rewardPopup';
import { ViewKeys } from '../../ui/views/viewKeys';
import type { ViewService } from '../../ui/views/viewService';
import { BattleApplication } from '../sim/application';
import type { BattleConfigLoader, BattleRequest, CharacterAppearance } from '../sim/ports';
import { LocalBattlePreferences } from './battlePreferences';
import { createEngineBattleRuntime } from './battleRuntime';
import type { BattleScreenContext } from './battleScreenContext';
import { BattleUIViewModel } from './battleUiViewModel';
import { BattleHudView } from './hudView';
import { battleMapTiles } from './mapTiles';
import { battleScreenLayout } from './screenLayout';
import { BattleSettlementPresenter } from './settlementPresenter';

const TILE_NAMES = ['Crypt1', 'Crypt2', 'Crypt3'];
/** Below the screen's upper edge. */
const WARNING_Y = 430;

/** The root of a battle: a game mode puts it on the screen, opens a battle in it and destroys it afterwards. */
export class BattleScreen extends Component {
  /** The battle is drawn into it, over the three map tiles; the camera moves it. */
  worldRoot!: Node;
  worldOrigin!: Node;
  viewport!: Node;
  popupFont: FontAsset | null = null;

  private viewModel!: BattleUIViewModel;
  private settlement: BattleSettlementPresenter | null = null;
  private views: ViewService | null = null;
  private inBackground = false;
  private exit: (() => void) | null = null;
  private tiles: readonly { readonly sprite: Sprite; readonly frame: SpriteFrame | null }[] = [];
  private tileCell: number | null = null;

  override onLoad(): void {
    const hud = this.node.getComponent(BattleHudView)!;
    this.tiles = TILE_NAMES.map((name) => {
      const sprite = this.worldRoot.child(name)!.getComponent(Sprite)!;
      return { sprite, frame: sprite.frame };
    });
    const viewModel = new BattleUIViewModel(readRewardIcon);
    this.viewModel = viewModel;
    const runtime = createEngineBattleRuntime(this.worldRoot, this.popupFont);
    const { skillIds, arcaneIds, waveMarkers } = hud;
    viewModel.attach(
      new BattleApplication(runtime, createApplicationLogger('Battle')),
      { skillIds, arcaneIds, markerCount: waveMarkers.length },
      new LocalBattlePreferences(),
    );
    hud.bind(viewModel);
    this.own(() => this.settlement?.dispose());
    this.own(() => viewModel.dispose());
    observe(viewModel.state, ({ settlement }) => this.settlement?.sync(settlement));
    observe(viewModel.exitRequests, (count) => {
      if (count > 0) this.exit?.();
    });
    observe(viewModel.toastRequests, (request) => {
      if (request) showAccountError(request.message);
    });
    this.own(game.events.on('hide', () => this.setBackground(true)));
    this.own(game.events.on('show', () => this.setBackground(false)));
    if (this.node.parent) this.own(this.node.parent.on('size-changed', () => this.fit()));
    this.fit();
  }

  /** Resolves true once the battle runs, false when it could not be prepared or another one took its place. */
  open(
    config: BattleConfigLoader,
    request: BattleRequest,
    context: BattleScreenContext,
    views: ViewService,
    playerAppearance?: CharacterAppearance,
  ): Promise<boolean> {
    this.settlement?.dispose();
    const { combatPower, reporter, rewardAdvertisement, onExit } = context;
    this.exit = onExit ?? null;
    this.views = views;
    const { viewModel } = this;
    // The screen has not loaded yet.
    if (!viewModel) return Promise.resolve(false);
    const opened = viewModel.open(
      { config, request, reporter, playerAppearance },
      { combatPower, canExit: onExit !== undefined },
    );
    const exit = () => void viewModel.exit();
    this.settlement = new BattleSettlementPresenter(views, exit, rewardAdvertisement);
    // The joy over a victory ends in the settlement, not in front of a loading bar.
    void opened.then((runs) => (runs ? views.preloadUI([ViewKeys.BattleSettlementUI]) : undefined));
    return opened;
  }

  override update(frameSeconds: number): void {
    this.hideWhileUnseen();
    this.viewModel.update(frameSeconds);
    this.scrollMap();
  }

  private setBackground(inBackground: boolean): void {
    this.inBackground = inBackground;
    this.hideWhileUnseen();
  }

  /** Nobody fights behind a window, wherever that comes from. Once there is a settlement, the windows are its own. */
  private hideWhileUnseen(): void {
    const { viewModel, views, inBackground } = this;
    const isCovered = views?.hasWindow === true && viewModel.state.value.settlement === null;
    viewModel.setHidden(inBackground || isCovered);
  }

  private fit(): void {
    const { node, viewport, worldOrigin } = this;
    const layout = node.parent && battleScreenLayout(node.parent.width, node.parent.height);
    if (!layout) return;
    const { scale, virtualHeight, contentScale, headerY, bottomY } = layout;
    node.set({ scale, width: 720, height: virtualHeight });
    node.child('Header')?.set({ x: 0, y: headerY, scale: contentScale });
    node.child('Bottom')?.set({ x: 0, y: bottomY, scale: contentScale });
    node.child('StrongEnemy')?.setPosition(0, headerY - WARNING_Y);
    viewport.set({ x: 0, y: layout.viewportBottom, width: 720, height: layout.viewportHeight });
    worldOrigin.setPosition(0, layout.worldOriginY);
    for (const { sprite } of this.tiles) sprite.node.set({ y: layout.mapCenterY, scaleY: layout.mapScaleY });
    node.child('Background')?.setSize(720, virtualHeight);
    const modal = node.child('Modal');
    modal?.setSize(720, virtualHeight);
    modal?.child('Panel')?.setScale(contentScale);
  }

  /** The map has no end: the tile that leaves on one side comes back on the other. */
  private scrollMap(): void {
    const { x } = this.worldRoot;
    const cell = Math.floor(-x / 720 + 0.5);
    if (cell === this.tileCell) return;
    this.tileCell = cell;
    for (const [i, place] of battleMapTiles(x).entries()) {
      const { sprite } = this.tiles[i]!;
      sprite.node.x = place.x;
      sprite.frame = this.tiles[place.frame]!.frame;
    }
  }
}
