import { fitMenuViewport, MENU_UI_DESIGN, type MenuViewport } from '../../ui/widgets/menuLayout';

export const BATTLE_UI_DESIGN = MENU_UI_DESIGN;

/** All lengths in design units, from the screen's middle unless said otherwise. */
export interface BattleScreenLayout extends MenuViewport {
  readonly headerY: number;
  readonly bottomY: number;
  readonly viewportBottom: number;
  readonly viewportHeight: number;
  /** Above the screen's bottom edge. */
  readonly worldOriginY: number;
  readonly mapScaleY: number;
  /** The tiles' middle, from the world's origin. */
  readonly mapCenterY: number;
}

interface FightScreenLayout extends MenuViewport {
  readonly backgroundScale: number;
}

interface StageHomeLayout extends FightScreenLayout {
  readonly headerY: number;
  readonly bottomY: number;
  readonly stageY: number;
  readonly stageScale: number;
}

/** The band of the bottom controls. */
const CONTROLS = 300;
/** The lane lies this far below the world's origin. */
const LANE = 80;
/** The map's art: what it draws above and below its ground line, and where that line lies. */
const ART = { above: 1089, below: 513, ground: 288 } as const;
/** How far the art reaches past the screen's edges, for a shaking picture. */
const OVERLAP = 16;

const backgroundScale = (virtualHeight: number) => Math.max(1, virtualHeight / BATTLE_UI_DESIGN.height);

export function battleScreenLayout(width: number, height: number): BattleScreenLayout | null {
  const fit = fitMenuViewport(width, height);
  if (!fit) return null;
  const { virtualHeight, contentScale } = fit;
  const controls = CONTROLS * contentScale;
  const ground = controls + Math.min(260, 0.3 * (virtualHeight - controls));
  const mapScaleY = Math.max(
    1,
    (virtualHeight - ground + OVERLAP) / ART.above,
    (ground + OVERLAP) / ART.below,
  );
  return {
    ...fit,
    headerY: virtualHeight / 2,
    bottomY: -virtualHeight / 2,
    viewportBottom: -virtualHeight / 2,
    viewportHeight: virtualHeight,
    worldOriginY: ground + LANE,
    mapScaleY,
    mapCenterY: -LANE + ART.ground * mapScaleY,
  };
}

export function fightScreenLayout(width: number, height: number): FightScreenLayout | null {
  const fit = fitMenuViewport(width, height);
  return fit && { ...fit, backgroundScale: backgroundScale(fit.virtualHeight) };
}

export function stageHomeLayout(width: number, height: number): StageHomeLayout | null {
  const fit = fitMenuViewport(width, height);
  if (!fit) return null;
  const { virtualHeight, contentScale } = fit;
  return {
    ...fit,
    headerY: virtualHeight / 2,
    bottomY: -virtualHeight / 2,
    stageY: -25 * contentScale,
    stageScale: Math.min(1, (virtualHeight - 350 * contentScale) / 1252),
    backgroundScale: backgroundScale(virtualHeight),
  };
}
