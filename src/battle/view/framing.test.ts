/*
 * Pins down the arithmetic that decides where the battle is drawn: positions between two
 * simulation steps, the camera's offset, the map tiles and the screen layouts. Everything is
 * called with plain numbers and bare snapshots, without a running game. The camera alone keeps
 * state between calls, so the order of its updates matters within a test.
 */
import { describe, expect, test } from 'vitest';
import type { BattleEntitySnapshot } from '../sim/snapshot';
import { BattleCameraFollow } from './cameraFollow';
import { battleMapTiles } from './mapTiles';
import { interpolateBattleEntities } from './renderInterpolation';
import { battleScreenLayout, fightScreenLayout, stageHomeLayout } from './screenLayout';

/**
 * Only the fields these functions need are filled in; the cast hides the rest.
 */
const at = (x: number, more: object = {}) =>
  ({ id: 1, team: 'player', position: { x, y: 0 }, ...more }) as BattleEntitySnapshot;

describe('interpolation', () => {
  const walking = at(110, { moving: true, previousPosition: { x: 100, y: 0 } });
  const draw = (entity: BattleEntitySnapshot, alpha: number) =>
    interpolateBattleEntities([entity], alpha)[0]!.position.x;

  // Alpha is held between 0 and 1, and one that is not a number draws the current position.
  test.each([
    [0.5, 105],
    [-1, 100],
    [2, 110],
    [Number.NaN, 110],
  ])('alpha %f draws at %f', (alpha, x) => expect(draw(walking, alpha)).toBe(x));

  test('what stands or strikes is drawn where it is; what is pushed is not', () => {
    const descent = { skillAction: { phaseIndex: 1 } } as object;
    for (const still of [{ moving: false }, { basicAttack: {} }, descent]) {
      const list = [{ ...walking, ...still } as BattleEntitySnapshot];
      // `toBe` asks for the very same list: with nothing to move, no copy is made.
      expect(interpolateBattleEntities(list, 0.5)).toBe(list);
    }
    const pushed = { ...walking, moving: false, motionKind: 'knockback' } as BattleEntitySnapshot;
    expect(draw(pushed, 0.5)).toBe(105);
    // A push wins over the skill action that would otherwise pin the figure.
    expect(draw({ ...pushed, ...descent } as BattleEntitySnapshot, 0.5)).toBe(105);
    // Not walking and not marked as pushed, but a change in height is enough to be drawn in
    // between.
    expect(draw({ ...walking, moving: false, previousPosition: { x: 100, y: 40 } }, 0.5)).toBe(105);
  });
});

describe('camera', () => {
  test('stays within the world and keeps the hero it has found', () => {
    const camera = new BattleCameraFollow(2000, 720, 0);
    // An entity with an owner is not taken for the hero, so the camera stays put.
    expect(camera.update([at(500, { ownerId: 9 })], 1)).toBe(0);
    // Centring would give 360 - 100 = 260, but the offset may not rise above 0.
    expect(camera.update([at(100)], 0)).toBe(0);
    // The hero found before has id 1, so another id is not followed until `reset`.
    expect(camera.update([at(1900, { id: 2 })], 1)).toBe(0);
    camera.reset();
    // 360 - 1900 = -1540 is held at 720 - 2000 = -1280, the far end of the world.
    expect(camera.update([at(1900)], 0)).toBe(-1280);
    expect(camera.update([], 1)).toBe(-1280);
    expect(new BattleCameraFollow(720, 720, 0).update([at(700)], 0)).toBe(0);
    // The last argument lifts the limits: 360 - 5000 = -4640.
    expect(new BattleCameraFollow(720, 720, 0, true).update([at(5000)], 0)).toBe(-4640);
  });

  test('follows softly but never lags far behind', () => {
    const camera = new BattleCameraFollow(9000, 720, 0);
    camera.update([at(1000)], 0);
    // One frame closes 1 - exp(-1/6), about 15 %, of the 100 that the hero has moved.
    expect(camera.update([at(1100)], 1 / 60)).toBeCloseTo(360 - 1000 - 100 * (1 - Math.exp(-1 / 6)));
    // After a leap the camera trails by 180 at most.
    expect(camera.update([at(2100)], 1 / 60)).toBe(360 - 2100 + 180);
  });
});

test('the map goes on in both directions', () => {
  const tiles = (offset: number) => battleMapTiles(offset).map(({ x, frame }) => [x, frame]);
  // Pairs of position and picture; three pictures repeat, each 720 wide.
  const about0 = [[-720, 0], [0, 1], [720, 2]]; // biome-ignore format: one row
  const about1 = [[0, 1], [720, 2], [1440, 0]]; // biome-ignore format: one row
  expect(tiles(0)).toEqual(about0);
  expect(tiles(360)).toEqual(about0);
  // Exactly half a tile is enough to move the row on by one.
  expect(tiles(-360)).toEqual(about1);
  expect(tiles(-1000)).toEqual(about1);
  expect(tiles(1440).map(([, frame]) => frame)).toEqual([1, 2, 0]);
});

test('the ground stands above the controls on every screen', () => {
  expect(battleScreenLayout(1080, 2400)).toMatchObject({ scale: 1.5, worldOriginY: 640 });
  expect(battleScreenLayout(720, 1280)).toMatchObject({ worldOriginY: 640, headerY: 640, bottomY: -640 });
  expect(battleScreenLayout(720, 3000)!.mapScaleY).toBeCloseTo(2456 / 1089);
  const tablet = battleScreenLayout(1536, 2048)!;
  expect(tablet).toMatchObject({ mapScaleY: 1, mapCenterY: 208 });
  expect(tablet.worldOriginY).toBeCloseTo(800 / 3 + 288);
  for (const layout of [battleScreenLayout, fightScreenLayout, stageHomeLayout]) {
    // A screen without a usable size has no layout at all.
    expect(layout(0, 100)).toBeNull();
    expect(layout(100, Number.NaN)).toBeNull();
  }
});
