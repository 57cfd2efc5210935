import { fitMenuViewport, type MenuViewport } from '../../ui/widgets/menuLayout';

export interface EquipmentLayoutMetrics {
  readonly scale: number;
  readonly virtualHeight: number;
  /** Scale of everything that is touched. */
  readonly controls: number;
  /** The hero gives way first when the screen is short. */
  readonly portraitHeight: number;
  readonly portraitScale: number;
  /** Where the ground begins on which the hero stands, from above. */
  readonly ground: number;
  /** What the tabs above leave for hero and worn pieces. */
  readonly stageHeight: number;
}

/** Height of the portrait on a screen of the design's size. */
const PORTRAIT_HEIGHT = 530;
/** Lower edge of header and tabs. */
const TABS_END = 250;
/** What the other parts of the page need at least. */
const REST = 1072;
const SMALLEST_PORTRAIT = 250;

export function equipmentLayout(width: number, height: number): EquipmentLayoutMetrics | null {
  const viewport = fitMenuViewport(width, height);
  return viewport && layoutOf(viewport);
}

export function layoutOf({ scale, virtualHeight, contentScale: c }: MenuViewport): EquipmentLayoutMetrics {
  const room = Math.max(SMALLEST_PORTRAIT * c, virtualHeight - REST * c);
  const portraitHeight = Math.min(PORTRAIT_HEIGHT * c, room);
  const ground = 175 * c + portraitHeight;
  return {
    scale,
    virtualHeight,
    controls: c,
    portraitHeight,
    portraitScale: Math.min(c, (portraitHeight - 54 * c) / 330),
    ground,
    stageHeight: ground - TABS_END * c,
  };
}
