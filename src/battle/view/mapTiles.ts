interface MapTile {
  /** In the world's own place. */
  readonly x: number;
  /** Which of the three drawings. */
  readonly frame: number;
}

const FRAMES = 3;

/** The three tiles about the screen's middle, for a world that stands at `offsetX`. */
export function battleMapTiles(offsetX: number, width = 720): readonly [MapTile, MapTile, MapTile] {
  const middle = Math.floor(-offsetX / width + 0.5);
  const tile = (cell: number): MapTile => ({
    x: cell * width,
    frame: (((cell + 1) % FRAMES) + FRAMES) % FRAMES,
  });
  return [tile(middle - 1), tile(middle), tile(middle + 1)];
}
