import { Generation } from '../../base/generation';
import { Component, isValid, Node, type Point } from '../../engine';
import { ShaderEffect, SpriteFrame } from '../../engine/assets';
import { Material, Sprite } from '../../engine/ui';
import { loadResource } from './resUtil';
import './inkEffect';

const POOL = 8;
const SIZE = 120;
const SECONDS = 0.34;
/** Multiples of the golden ratio never come close to each other. */
const GOLDEN = 0.61803398875;

interface Ripple {
  readonly node: Node;
  readonly material: Material;
  elapsedSec: number;
}

/** Draws a short ripple where the player touches, above everything else on the canvas. */
export class GlobalClickEffect extends Component {
  private canvasNode: Node | null = null;
  private effectLayer: Node | null = null;
  private effectAsset: ShaderEffect | null = null;
  private whiteSpriteFrame: SpriteFrame | null = null;
  private items: Ripple[] = [];
  private readonly loadGeneration = new Generation();
  private clickSerial = 0;
  private disposed = false;

  initialize(canvasNode: Node | null): void {
    if (!isValid(canvasNode)) return;
    if (canvasNode === this.canvasNode && isValid(this.effectLayer)) return;
    this.release();
    this.disposed = false;
    this.canvasNode = canvasNode;
    this.effectLayer = canvasNode.addChild(new Node('__GlobalClickEffectLayer', { layer: canvasNode.layer }));
    this.cover();
    void this.load();
  }

  /** Shows a ripple at a place in world coordinates, as touches have them. */
  playAt(uiLocation: Readonly<Point>): void {
    if (this.disposed || !isValid(this.canvasNode) || !isValid(this.effectLayer) || !this.effectAsset) return;
    this.cover();
    this.effectLayer.moveToFront();
    const place = this.canvasNode.toLocal(uiLocation.x, uiLocation.y);
    const ripple =
      this.items.find(({ node }) => !node.active) ??
      this.items.reduce((oldest, one) => (one.elapsedSec > oldest.elapsedSec ? one : oldest));
    this.clickSerial++;
    ripple.elapsedSec = 0;
    ripple.node.setPosition(place.x, place.y);
    ripple.material.set('progress', 0);
    ripple.material.set('seed', (GOLDEN * this.clickSerial) % 1);
    ripple.node.active = true;
  }

  override update(dt: number): void {
    if (this.disposed) return;
    for (const ripple of this.items) {
      if (!ripple.node.active) continue;
      ripple.elapsedSec += Math.max(0, dt);
      const progress = Math.min(1, ripple.elapsedSec / SECONDS);
      ripple.material.set('progress', progress);
      if (progress >= 1) ripple.node.active = false;
    }
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.loadGeneration.next();
    this.release();
  }

  override onDestroy(): void {
    this.dispose();
  }

  private cover(): void {
    const { width, height, anchorX, anchorY } = this.canvasNode!;
    this.effectLayer!.set({ width, height, anchorX, anchorY, x: 0, y: 0 });
  }

  private async load(): Promise<void> {
    const isNewest = this.loadGeneration.next();
    const current = () => !this.disposed && isNewest() && isValid(this.node);
    try {
      const effect = await loadResource('Shaders/global-click-ink', ShaderEffect);
      if (!current()) return;
      this.effectAsset = effect;
      this.whiteSpriteFrame ??= SpriteFrame.fromPixels(1, 1, [255, 255, 255, 255]);
      this.items = Array.from({ length: POOL }, (_, place) => this.makeRipple(effect, place));
    } catch (error) {
      if (current()) console.warn('[GlobalClickEffect] load effect failed:', error);
    }
  }

  private makeRipple(effect: ShaderEffect, place: number): Ripple {
    const layer = this.effectLayer!;
    const material = new Material(effect, { progress: 1, seed: 0 });
    const node = new Node(`ClickInk_${place}`, {
      width: SIZE,
      height: SIZE,
      active: false,
      layer: layer.layer,
    });
    node.addComponent(Sprite, { frame: this.whiteSpriteFrame, material });
    return { node: layer.addChild(node), material, elapsedSec: SECONDS };
  }

  private release(): void {
    if (isValid(this.effectLayer)) {
      this.effectLayer.active = false;
      this.effectLayer.destroy();
    }
    for (const { material } of this.items) material.destroy();
    this.items = [];
    this.whiteSpriteFrame?.destroy();
    this.whiteSpriteFrame = null;
    this.effectLayer = null;
    this.effectAsset = null;
    this.canvasNode = null;
  }
}
