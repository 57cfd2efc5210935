import type { Point } from '../../../engine';
import type { DrawClip } from './drawEffects';
import { FLIGHT } from './drawTimeline';

const path = (text: string): readonly Point[] =>
  text.split(' ').map((pixel) => {
    const [x, y] = pixel.split(',').map(Number);
    // The clips were drawn in pixels, y downwards, around this one.
    return { x: x! - 100.38, y: 98.62 - y! };
  });

/** Where the head of the trail is in each frame of its clip. */
const TO_THE_RIGHT = path(
  '74,23 75,24 75,24 75,23 75,23 74,23 74,23 74,23 73,23 74,24 54,29 48,41 48,41 46,50 46,59 47,68 54,87 54,87 59,97 65,106 73,116 87,133 87,133 96,141 106,149 116,157 133,170 133,170 138,175',
);
const TO_THE_LEFT = path(
  '154,21 155,23 156,25 159,28 159,28 165,33 170,46 169,54 167,62 167,62 163,70 150,86 142,94 134,102 134,102 125,109 105,124 96,130 85,137 85,137 76,143 57,153 48,158 40,163 40,163 36,168 35,169',
);

const trail = (name: string, seconds: number): DrawClip => ({ skeleton: 'trail', name, seconds });
const CLIPS = {
  left: { clip: trail('xian01', 1.6), path: TO_THE_RIGHT },
  middle: { clip: trail('xian02', 47 / 30), path: TO_THE_RIGHT },
  right: { clip: trail('xian03', 1.6), path: TO_THE_LEFT },
} as const;

export interface PointTrail {
  readonly clip: DrawClip;
  /** Place, size and turn of the trail's node. */
  readonly x: number;
  readonly y: number;
  readonly scale: number;
  /** Degrees, counter-clockwise. */
  readonly angle: number;
  /** How far into the clip a flight is after so many seconds. */
  clipTime(flightSeconds: number): number;
  /** Where the head is in a frame of the clip. */
  head(frame: number): Point;
}

/** Lays the trail of a clip so that its head flies from one point to the other. */
export function pointTrail(from: Point, to: Point): PointTrail {
  const { clip, path: way } = CLIPS[from.x > to.x ? 'right' : from.x < to.x ? 'left' : 'middle'];
  const first = way[0]!;
  const last = way.at(-1)!;
  const drawn = { x: last.x - first.x, y: last.y - first.y };
  const wanted = { x: to.x - from.x, y: to.y - from.y };
  const scale = Math.hypot(wanted.x, wanted.y) / Math.hypot(drawn.x, drawn.y);
  const turn = Math.atan2(wanted.y, wanted.x) - Math.atan2(drawn.y, drawn.x);
  const [cos, sin] = [scale * Math.cos(turn), scale * Math.sin(turn)];
  const moved = ({ x, y }: Point): Point => ({ x: x * cos - y * sin, y: x * sin + y * cos });
  const start = moved(first);
  const place = { x: from.x - start.x, y: from.y - start.y };
  return {
    clip,
    ...place,
    scale,
    angle: (turn * 180) / Math.PI,
    clipTime: (flightSeconds) => ((flightSeconds / FLIGHT) * (way.length - 1)) / 30,
    head(frame) {
      const point = moved(way[Math.min(way.length - 1, Math.max(0, frame))]!);
      return { x: place.x + point.x, y: place.y + point.y };
    },
  };
}
