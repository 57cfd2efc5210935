import type { Node } from '../engine';
import { art, colorField, picture, pin } from '../ui/kit';

const EDGES = { left: 0, right: 0, top: 0, bottom: 0 } as const;

/** The vault behind a page of the main screen, dimmed so that what lies on it stands out. */
export function pageGround(page: Node): void {
  const vault = pin(page, picture(art('vault'), { name: 'Background' }), { centerX: 0, centerY: 0 });
  const cover = () => vault.setScale(Math.max(1, page.height / vault.height));
  page.on('size-changed', cover);
  cover();
  pin(page, colorField('rgba(13,15,26,0.45)', { name: 'Shade' }), EDGES);
}
