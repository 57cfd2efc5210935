import { settle } from '../../base/settle';
import { Node, RenderTexture } from '../../engine';
import type { BattleDefinition } from '../sim/definition';
import { BattleCompositionRoot } from '../sim/session';
import { SideScrollBattleWorld } from '../sim/world';
import type { SpineBattleAssetPort } from './assetPreloading';
import { BattleDisplayLayers } from './displayLayers';
import { SpineBattlePresentation } from './spineBattlePresentation';
import { discard } from './viewSpace';

const FRAMES = 250;
/** Each frame takes the battle as far on as four usual ones. */
const FRAME_SECONDS = 4 / 60;
/** Nobody waits longer for it, however slow the device. */
const LONGEST_MS = 600;
/** After so long the page may see to other things. */
const BREATH_MS = 30;
const OUT_OF_SIGHT = 100_000;
const REQUEST = { battleId: '1', stageId: 1, seed: 1, localPlayerId: 1 } as const;

let rehearsed = false;

/**
 * Browsers translate script only once it runs, and hold up frames for it: the first great blows of a page would take
 * several times as long as later ones. So its first battle is played a while, fast and out of sight, before it begins.
 */
export async function rehearseBattle(
  definition: BattleDefinition,
  assets: SpineBattleAssetPort,
  parent: Node,
  isCancelled: () => boolean,
): Promise<void> {
  if (rehearsed || isCancelled()) return;
  const home = parent.addChild(new Node('Rehearsal', { y: OUT_OF_SIGHT }));
  // Everything is prepared for drawing as if it were to be seen, but next to no pixels are filled.
  const speck = new RenderTexture(1, 1);
  const presentation = new SpineBattlePresentation(new BattleDisplayLayers(home), assets);
  const session = new BattleCompositionRoot({
    config: { load: async () => definition },
    assets: { preload: async () => {}, release() {} },
    presentation,
    createWorld: () => new SideScrollBattleWorld(),
    clock: {},
  }).createSession();
  try {
    await session.start(REQUEST);
    const end = performance.now() + LONGEST_MS;
    let breath = performance.now() + BREATH_MS;
    for (let i = 0; i < FRAMES && session.state === 'running' && performance.now() < end; i++) {
      session.update(presentation.advanceFrame(FRAME_SECONDS));
      speck.draw(home);
      if (performance.now() < breath) continue;
      await settle();
      breath = performance.now() + BREATH_MS;
      // Given up on the way, it is left to the next battle.
      if (isCancelled()) return;
    }
    rehearsed = true;
  } catch {
    // The battle itself is about to fail in the same way, and says why.
  } finally {
    session.dispose();
    discard(home);
    speck.destroy();
  }
}
