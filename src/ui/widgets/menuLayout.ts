/** Design size of a menu page. */
export const MENU_UI_DESIGN = Object.freeze({ width: 720, height: 1602 });
/** How much of a page the bottom navigation covers. */
export const MENU_NAVIGATION_VISIBLE_HEIGHT = 150;
export const MENU_CONTENT_TOP = 150;

/** Below this height pages shrink their insets and controls. */
const FULL_CONTENT_HEIGHT = 1080;

export interface MenuViewport {
  /** From design units to the parent's units. */
  readonly scale: number;
  /** The page's height in design units. */
  readonly virtualHeight: number;
  /** For insets and controls on short screens. */
  readonly contentScale: number;
}

export function fitMenuViewport(width: number, height: number): MenuViewport | null {
  if (!(Number.isFinite(width) && Number.isFinite(height) && width > 0 && height > 0)) return null;
  const scale = width / MENU_UI_DESIGN.width;
  const virtualHeight = height / scale;
  return { scale, virtualHeight, contentScale: Math.min(1, virtualHeight / FULL_CONTENT_HEIGHT) };
}
