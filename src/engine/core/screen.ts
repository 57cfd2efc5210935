/** All screens are drawn for a width of 720; the height follows the device. */
export const DESIGN_WIDTH = 720;

/** The broadest phone that still fills its screen. */
const BROADEST = 9 / 16;

export interface ScreenFit {
  /** Size of the drawing on the page, in page pixels. */
  readonly pageWidth: number;
  readonly pageHeight: number;
  /** Visible area in design units. */
  readonly width: number;
  readonly height: number;
  /** Page pixels for one design unit. */
  readonly scale: number;
}

/** Pixels drawn for one page pixel: more than two cost more than they show. */
export const screenResolution = () => Math.min(2, globalThis.devicePixelRatio || 1);

/**
 * Phones have about one pixel for a design unit. Pictures with two would take four times the memory there, which ends
 * the game on a weak one, and look the same.
 */
export function takesSmallPictures(): boolean {
  return fitScreen(innerWidth, innerHeight).scale * screenResolution() <= 1.25;
}

/**
 * A phone is filled. On anything broader, such as a tablet or a phone whose browser takes some of the height, the
 * broadest phone stands in the middle.
 */
export function fitScreen(pageWidth: number, pageHeight: number): ScreenFit {
  const w = Math.max(1, pageWidth);
  const h = Math.max(1, pageHeight);
  const width = Math.min(w, Math.round(h * BROADEST));
  const scale = width / DESIGN_WIDTH;
  return { pageWidth: width, pageHeight: h, width: DESIGN_WIDTH, height: h / scale, scale };
}
