import { clamp } from '../../base/clamp';
import type { MenuViewport } from '../../ui/widgets/menuLayout';

export interface EquipmentLayoutMetrics {
  /** Scale of everything that is touched. */
  readonly controls: number;
  /** What the hero has for himself, however much the bag could fill. */
  readonly portraitHeight: number;
  /** Where the ground begins on which the hero stands, from above. */
  readonly ground: number;
  /** What the tabs above leave for hero and worn pieces. */
  readonly stageHeight: number;
  /** From 0 to 1: how far the parts below the ground stand from one another. */
  readonly gaps: number;
}

/** Height of the portrait on a screen of the design's size. */
const PORTRAIT_HEIGHT = 530;
const SMALLEST_PORTRAIT = 250;
/** What the other parts of the page need at least. */
const REST = 1072;
/** Lower edge of header and tabs. */
const TABS_END = 250;
/** Of the hero on a screen where the bag shows its fourth row. */
const GOOD_STAGE = 270;
const ROW = 111;
/** Below the ground, without the rows of the bag: as close as it may be, and what the gaps add to that. */
const CLOSE = 423;
const GAPS = 22;

export function equipmentLayout({
  virtualHeight,
  contentScale: controls,
}: Pick<MenuViewport, 'virtualHeight' | 'contentScale'>): EquipmentLayoutMetrics {
  const room = Math.max(SMALLEST_PORTRAIT * controls, virtualHeight - REST * controls);
  const portraitHeight = Math.min(PORTRAIT_HEIGHT * controls, room);
  const end = 175 * controls + portraitHeight;
  // A short screen gives up gaps and rows that are cut or rarely full before the hero becomes small.
  const groundAbove = (rows: number) => virtualHeight - (CLOSE + rows * ROW) * controls;
  const rows = groundAbove(4) < (TABS_END + GOOD_STAGE) * controls ? 3 : 4;
  const ground = clamp(groundAbove(rows), end, (175 + PORTRAIT_HEIGHT) * controls);
  return {
    controls,
    portraitHeight,
    ground,
    stageHeight: ground - TABS_END * controls,
    gaps: clamp((groundAbove(4) - ground) / (GAPS * controls), 0, 1),
  };
}
