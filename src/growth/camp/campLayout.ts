import type { Node } from '../../engine';
import { Alignment } from '../../engine/ui';
import { pin } from '../../ui/kit';
import { MENU_NAVIGATION_VISIBLE_HEIGHT, type MenuViewport } from '../../ui/widgets/menuLayout';
import { PageLayout } from '../../ui/widgets/pageLayout';

/** Room that the pages of the camp leave to the main screen's navigation. */
export const CAMP_NAVIGATION_BOTTOM = MENU_NAVIGATION_VISIBLE_HEIGHT + 16;
/** Room for the main screen's header and the camp's tabs. */
const CAMP_TABS_BOTTOM = 252;

const FULL_CONTROL_HEIGHT = 1320;

/** How large headers, tabs and buttons are on short screens. */
export const campControlScale = (virtualHeight: number): number =>
  Math.min(1, virtualHeight / FULL_CONTROL_HEIGHT);

/** From which edges of the screen a part stands how far, on a screen of full height. */
type CampEdges =
  | { readonly top: number; readonly bottom?: undefined }
  | { readonly bottom: number; readonly top?: undefined }
  /** Fills what is left between the others. */
  | { readonly top: number; readonly bottom: number };

/** Fits a page of the camp: on short screens its controls shrink, and what scrolls between them gets lower. */
export class CampPageLayout extends PageLayout {
  private readonly parts: (CampEdges & { readonly node: Node })[] = [];

  add<T extends Node>(node: T, edges: CampEdges): T {
    this.parts.push({ node, ...edges });
    return pin(this.node, node, { centerX: 0, ...edges });
  }

  protected override arrange({ virtualHeight, contentScale }: MenuViewport): void {
    const scale = campControlScale(virtualHeight);
    // Header, tabs and navigation belong to the screens around and shrink in their own way.
    const margin = (given: number, around: number) => around * contentScale + (given - around) * scale;
    for (const { node, top, bottom } of this.parts) {
      const edges = node.getComponent(Alignment)!;
      if (top === undefined || bottom === undefined) node.setScale(scale);
      if (top !== undefined) edges.top = margin(top, CAMP_TABS_BOTTOM);
      if (bottom !== undefined) edges.bottom = margin(bottom, CAMP_NAVIGATION_BOTTOM);
      edges.align();
    }
  }
}
