import type { MenuViewport } from '../../ui/widgets/menuLayout';

export interface EquipmentLayoutMetrics {
  /** Scale of everything that is touched. */
  readonly controls: number;
  /** The hero gives way first when the screen is short. */
  readonly portraitHeight: number;
  /** Where the ground begins on which the hero stands, from above. */
  readonly ground: number;
  /** What the tabs above leave for hero and worn pieces. */
  readonly stageHeight: number;
}

/** Height of the portrait on a screen of the design's size. */
const PORTRAIT_HEIGHT = 530;
const SMALLEST_PORTRAIT = 250;
/** What the other parts of the page need at least. */
const REST = 1072;
/** Lower edge of header and tabs. */
const TABS_END = 250;

export function equipmentLayout({
  virtualHeight,
  contentScale: controls,
}: Pick<MenuViewport, 'virtualHeight' | 'contentScale'>): EquipmentLayoutMetrics {
  const room = Math.max(SMALLEST_PORTRAIT * controls, virtualHeight - REST * controls);
  const portraitHeight = Math.min(PORTRAIT_HEIGHT * controls, room);
  const ground = 175 * controls + portraitHeight;
  return { controls, portraitHeight, ground, stageHeight: ground - TABS_END * controls };
}
