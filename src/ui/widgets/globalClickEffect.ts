/*
 * Replays a fixed pool of ripple nodes at the places touched, so that a touch creates no nodes.
 * `initialize` lays a layer over the canvas and starts loading the shader; until the pool is
 * filled, `playAt` returns without drawing. From then on `update` carries each active ripple to
 * its end and hides it, which frees it for another touch. `dispose` also outdates a load that is
 * still under way, so its late result is dropped.
 */
import { Generation } from '../../base/generation';
import { Component, isValid, Node, type Point } from '../../engine';
import { ShaderEffect, SpriteFrame } from '../../engine/assets';
import { Material, Sprite } from '../../engine/ui';
import { coverNode } from './coverNode';
import { loadResource } from './resUtil';
import './inkEffect';

const POOL = 8;
const SIZE = 120;
const SECONDS = 0.34;
/** Multiples of the golden ratio never come close to each other. */
const GOLDEN = 0.61803398875;

/**
 * Each ripple has a material of its own, because `progress` and `seed` differ between ripples that
 * run at the same time.
 */
interface Ripple {
  readonly node: Node;
  readonly material: Material;
  elapsedSec: number;
}

/** Draws a short ripple where the player touches, above everything else on the canvas. */
export class GlobalClickEffect extends Component {
  private effectLayer: Node | null = null;
  private whiteSpriteFrame: SpriteFrame | null = null;
  private items: Ripple[] = [];
  private readonly loadGeneration = new Generation();
  private clickSerial = 0;

  initialize(canvasNode: Node | null): void {
    if (!isValid(canvasNode)) return;
    // Calling again with the same canvas keeps the layer and its ripples; another canvas starts
    // afresh.
    if (isValid(this.effectLayer) && this.effectLayer.parent === canvasNode) return;
    this.dispose();
    this.effectLayer = coverNode('__GlobalClickEffectLayer', canvasNode);
    void this.load(this.effectLayer);
  }

  /** Shows a ripple at a place in world coordinates, as touches have them. */
  playAt(uiLocation: Readonly<Point>): void {
    if (!isValid(this.effectLayer) || this.items.length === 0) return;
    this.effectLayer.moveToFront();
    const place = this.effectLayer.toLocal(uiLocation.x, uiLocation.y);
    // A hidden ripple is taken first. When all eight are running, the one that has run longest is
    // cut short and starts again at the new place.
    const ripple =
      this.items.find(({ node }) => !node.active) ??
      this.items.reduce((oldest, one) => (one.elapsedSec > oldest.elapsedSec ? one : oldest));
    this.clickSerial++;
    ripple.elapsedSec = 0;
    ripple.node.setPosition(place.x, place.y);
    ripple.material.set('progress', 0);
    // Only the fraction is kept, so touches 1, 2 and 3 get about 0.618, 0.236 and 0.854, and
    // neighbours in time look clearly different.
    ripple.material.set('seed', (GOLDEN * this.clickSerial) % 1);
    ripple.node.active = true;
  }

  override update(dt: number): void {
    for (const ripple of this.items) {
      if (!ripple.node.active) continue;
      ripple.elapsedSec += dt;
      // After 0.17 seconds this is 0.5. The limit of 1 keeps a long frame from pushing the shader
      // past its range.
      const progress = Math.min(1, ripple.elapsedSec / SECONDS);
      ripple.material.set('progress', progress);
      if (progress >= 1) ripple.node.active = false;
    }
  }

  /** Ends everything; `initialize` begins anew. */
  dispose(): void {
    this.loadGeneration.next();
    if (isValid(this.effectLayer)) this.effectLayer.destroy();
    for (const { material } of this.items) material.destroy();
    this.whiteSpriteFrame?.destroy();
    this.items = [];
    this.whiteSpriteFrame = null;
    this.effectLayer = null;
  }

  override onDestroy(): void {
    this.dispose();
  }

  private async load(layer: Node): Promise<void> {
    const isNewest = this.loadGeneration.next();
    try {
      const effect = await loadResource('Shaders/global-click-ink', ShaderEffect);
      // The layer may have been destroyed during the wait, so nothing may be built on it unless
      // this load is still the newest.
      if (!isNewest()) return;
      const frame = SpriteFrame.fromPixels(1, 1, [255, 255, 255, 255]);
      this.whiteSpriteFrame = frame;
      this.items = Array.from({ length: POOL }, (_, place) => makeRipple(layer, effect, frame, place));
    } catch (error) {
      if (isNewest()) console.warn('[GlobalClickEffect] load effect failed:', error);
    }
  }
}

function makeRipple(parent: Node, effect: ShaderEffect, frame: SpriteFrame, place: number): Ripple {
  const material = new Material(effect, { progress: 1, seed: 0 });
  const node = new Node(`ClickInk_${place}`, {
    width: SIZE,
    height: SIZE,
    active: false,
    layer: parent.layer,
  });
  node.addComponent(Sprite, { frame, material });
  // Starts out as a finished ripple: hidden, with `progress` at 1 and its whole time spent.
  return { node: parent.addChild(node), material, elapsedSec: SECONDS };
}
