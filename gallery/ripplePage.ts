/*
 * Lays out 40 still ripples, eight seeds down and five moments across, so that the shader can be
 * judged without animation.
 */
import { Node } from '../src/engine';
import { type ShaderEffect, SpriteFrame } from '../src/engine/assets';
import { Material, Sprite } from '../src/engine/ui';
import { colorField, colors, put } from '../src/ui/kit';

/** Touch ripples from their beginning to their end, each row another touch. */
export function ripplePage(effect: ShaderEffect): Node {
  const page = new Node('Page', { width: 720, height: 1602 });
  put(page, colorField(colors.page, { width: 720, height: 1602 }), 0, 0);
  const frame = SpriteFrame.fromPixels(1, 1, [255, 255, 255, 255]);
  for (let touch = 0; touch < 8; touch++) {
    for (let step = 0; step < 5; step++) {
      const node = new Node('Ripple', { width: 120, height: 120 });
      // Progress runs 0.02, 0.22, 0.42, 0.62, 0.82. Multiples of the golden ratio's fraction
      // spread the seeds: about 0.618, 0.236, 0.854 for the first three rows.
      const material = new Material(effect, {
        progress: step / 5 + 0.02,
        seed: (0.61803398875 * (touch + 1)) % 1,
      });
      node.addComponent(Sprite, { frame, material });
      put(page, node, 20 + step * 140, 20 + touch * 130);
    }
  }
  return page;
}
