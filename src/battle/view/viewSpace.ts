import type { Node } from '../../engine';

/** What a battle shows of its world at once; the drawing's origin lies in the middle of it. */
export const BATTLE_VIEW = { width: 720, height: 1280 } as const;

export const viewX = (worldX: number) => worldX - BATTLE_VIEW.width / 2;
export const viewY = (worldY: number) => worldY - BATTLE_VIEW.height / 2;

/** Hides a node at once; the engine takes it away at the end of the frame. */
export function discard(node: Node): void {
  if (!node.isValid) return;
  node.active = false;
  node.destroy();
}
