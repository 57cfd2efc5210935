/*
 * Measures the safe area by letting the browser resolve its `env()` values as the padding of a
 * hidden, short-lived element.
 */
import { game } from '../core/game';

export interface Insets {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
}

/** How far the device's notch, round corners and system bars reach into the drawing, in design units. */
export function safeAreaInsets(): Insets {
  const probe = document.createElement('div');
  probe.style.cssText =
    'position:fixed;visibility:hidden;padding:env(safe-area-inset-top,0px) env(safe-area-inset-right,0px) ' +
    'env(safe-area-inset-bottom,0px) env(safe-area-inset-left,0px)';
  document.body.appendChild(probe);
  const style = getComputedStyle(probe);
  const { scale } = game.screen;
  // A padding of "44px" at a scale of 0.5 gives 88; text without a number counts as 0.
  const inset = (side: 'Top' | 'Bottom' | 'Left' | 'Right') =>
    (Number.parseFloat(style[`padding${side}`]) || 0) / scale;
  // Read before the probe goes: computed styles are live and turn empty once the element is
  // removed.
  const insets = { top: inset('Top'), bottom: inset('Bottom'), left: inset('Left'), right: inset('Right') };
  probe.remove();
  return insets;
}
