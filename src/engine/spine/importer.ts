import type { JsonAnimation, JsonCurve, JsonKey, SpineJson } from './spineJson';

/** The way to the next key as the runtime reads it: absolute control points, four numbers for each value. */
type Curve = 'stepped' | number[] | undefined;

/**
 * Control points of version 3.8 are fractions of the way from key to key; the runtime wants times and values.
 * `pairs` are the values at both keys, one pair for each number that moves.
 */
function curveTo(key: JsonKey, next: JsonKey | undefined, pairs: [from: number, to: number][]): Curve {
  const { curve, c2 = 0, c3 = 1, c4 = 1 }: JsonCurve = key;
  if (curve === undefined || !next) return undefined;
  if (curve === 'stepped') return 'stepped';
  const start = key.time ?? 0;
  const length = (next.time ?? 0) - start;
  return pairs.flatMap(([from, to]) => {
    const way = to - from;
    return [start + curve * length, from + c2 * way, start + c3 * length, from + c4 * way];
  });
}

/** Turns keys into those of the runtime: `names` are the numbers they move, `rest` what an absent one means. */
function keysOf<K extends JsonKey>(keys: readonly K[], names: readonly (keyof K & string)[], rest: number) {
  const value = (key: K, name: keyof K) => (key[name] as number | undefined) ?? rest;
  return keys.map((key, i) => {
    const next = keys[i + 1];
    const pairs = names.map((name): [number, number] => [value(key, name), next ? value(next, name) : 0]);
    return {
      time: key.time ?? 0,
      ...Object.fromEntries(names.map((name) => [name, value(key, name)])),
      curve: curveTo(key, next, pairs),
    };
  });
}

/** Version 3.8 turns the shorter way round from key to key; the runtime goes where the numbers lead. */
function unwound(keys: readonly (JsonKey & { angle?: number })[]): (JsonKey & { value: number })[] {
  let before = 0;
  let turned = 0;
  return keys.map(({ angle = 0, ...key }, i) => {
    const way = angle - before;
    turned = i === 0 ? angle : turned + way - Math.floor(way / 360 + 0.5) * 360;
    before = angle;
    return { ...key, value: turned };
  });
}

function channelsOf(color: string): number[] {
  const full = color.length < 8 ? `${color}ff` : color;
  return [0, 2, 4, 6].map((i) => Number.parseInt(full.slice(i, i + 2), 16) / 255);
}

function colorKeys(keys: readonly (JsonKey & { color: string })[]) {
  return keys.map((key, i) => {
    const next = keys[i + 1];
    const to = next ? channelsOf(next.color) : [];
    const pairs = channelsOf(key.color).map((from, c): [number, number] => [from, to[c] ?? 0]);
    return { time: key.time ?? 0, color: key.color, curve: curveTo(key, next, pairs) };
  });
}

function mapValues<V, W>(record: Record<string, V> | undefined, change: (value: V) => W): Record<string, W> {
  return Object.fromEntries(Object.entries(record ?? {}).map(([name, value]) => [name, change(value)]));
}

/** Leaves out timelines without keys, which the runtime does not expect. */
function filled<T extends Record<string, readonly unknown[] | undefined>>(timelines: T): Partial<T> {
  const kept = Object.entries(timelines).filter(([, keys]) => keys && keys.length > 0);
  return Object.fromEntries(kept) as Partial<T>;
}

function importAnimation(animation: JsonAnimation) {
  return {
    bones: mapValues(animation.bones, ({ rotate = [], translate = [], scale = [], shear = [] }) =>
      filled({
        rotate: keysOf(unwound(rotate), ['value'], 0),
        translate: keysOf(translate, ['x', 'y'], 0),
        scale: keysOf(scale, ['x', 'y'], 1),
        shear: keysOf(shear, ['x', 'y'], 0),
      }),
    ),
    slots: mapValues(animation.slots, ({ attachment, color = [] }) =>
      filled({ attachment, rgba: colorKeys(color) }),
    ),
    attachments: mapValues(animation.deform, (slots) =>
      mapValues(slots, (attachments) =>
        mapValues(attachments, (keys) =>
          filled({
            // A deformation has one value of its own: how far it has gone to the next key.
            deform: keys.map((key, i) => ({ ...key, curve: curveTo(key, keys[i + 1], [[0, 1]]) })),
          }),
        ),
      ),
    ),
    ...filled({ drawOrder: animation.drawOrder, events: animation.events }),
  };
}

/**
 * Rewrites a skeleton of version 3.8 for the runtime, which reads version 4 alone. Constraints are refused
 * rather than dropped, since a figure without them would stand wrong.
 */
export function importSkeleton(json: SpineJson): object {
  for (const constraint of ['ik', 'transform', 'path'] as const) {
    const list = (json as unknown as Record<string, unknown[] | undefined>)[constraint];
    if (list && list.length > 0) throw new Error(`constraints (${constraint}) are not supported`);
  }
  return {
    skeleton: json.skeleton,
    bones: json.bones?.map(({ transform, ...bone }) => ({ ...bone, inherit: transform ?? 'normal' })),
    slots: json.slots,
    skins: json.skins,
    events: json.events,
    animations: mapValues(json.animations, importAnimation),
  };
}
