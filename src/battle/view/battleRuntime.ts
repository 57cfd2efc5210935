/*
 * Builds the factory that gives each battle its assets and its presentation. The display layers
 * and the world root are shared by all battles, while the asset port, camera follow and shake are
 * made anew in every `create`. One asset port serves preloading, rehearsal and presentation, so
 * what was loaded is what gets drawn and released.
 */
import type { Node } from '../../engine';
import type { FontAsset } from '../../engine/assets';
import type { BattleRuntimeFactory } from '../sim/ports';
import { SpineBattleAssetPort } from './assetPreloading';
import { BattleScreenShake } from './battleFeel';
import { BattleCameraFollow } from './cameraFollow';
import { BattleDisplayLayers } from './displayLayers';
import { rehearseBattle } from './rehearsal';
import { type BattleCameraRig, SpineBattlePresentation, skillExecutors } from './spineBattlePresentation';
import { BATTLE_VIEW } from './viewSpace';

/** Draws every battle that it is asked for under `worldRoot`, one after the other. */
export function createEngineBattleRuntime(
  worldRoot: Node,
  popupFont: FontAsset | null,
): BattleRuntimeFactory {
  const layers = new BattleDisplayLayers(worldRoot);
  // The battles give their references back; the font has to last for the screens that come after them.
  popupFont?.addRef();
  const { width, height } = BATTLE_VIEW;
  return {
    create(definition, isCancelled, playerAppearance) {
      const { worldWidth, worldHeight, infiniteHorizontal } = definition;
      // A wider world is accepted, since the camera follows sideways; the height has to match the
      // view exactly.
      if (worldWidth < width || worldHeight !== height)
        throw new Error('BattleScreen expects worldWidth >= 720 and worldHeight = 1280');
      // Asked anew at each call, so it also notices a root destroyed or a battle cancelled during
      // loading.
      const isGone = () => !worldRoot.isValid || isCancelled();
      const assets = new SpineBattleAssetPort(isGone, popupFont, playerAppearance);
      const camera: BattleCameraRig = {
        root: worldRoot,
        follow: new BattleCameraFollow(worldWidth, width, 0, infiniteHorizontal),
        shake: new BattleScreenShake(skillExecutors(definition)),
      };
      return {
        assets: {
          // The rehearsal works with the loaded assets, so it has to wait for them.
          async preload() {
            await assets.preload(definition);
            await rehearseBattle(definition, assets, worldRoot, isGone);
          },
          release: () => assets.release(),
        },
        presentation: new SpineBattlePresentation(layers, assets, camera),
      };
    },
  };
}
