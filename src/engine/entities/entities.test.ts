/*
 * Checks that scenes keep ids and query results dependable while entities come and go, and that a
 * pool reuses its objects. Both component classes take their slots once, as the module loads, and
 * the scene tests share them. Each test builds its own scene or pool, so ids and counts start
 * afresh.
 */
import { describe, expect, test } from 'vitest';
import { componentSlot, EntityPool, EntityScene } from '.';

class Health {
  static readonly slot = componentSlot('test.health');
  constructor(public value = 1) {}
}

class Name {
  static readonly slot = componentSlot('test.name');
}

describe('EntityScene', () => {
  test('an id that was kept never comes to mean a newcomer', () => {
    const scene = new EntityScene('test');
    const first = scene.createEntity('first');
    const second = scene.createEntity('second');
    first.add(new Health(5));
    scene.destroyEntity(first);
    // Destroying twice must count once: the id expected next for this place is 0x20000, one step
    // up in the upper half, not 0x30000.
    scene.destroyEntity(first);

    const reused = scene.createEntity('reused');
    expect([first.id, second.id, reused.id]).toEqual([0x10000, 0x10001, 0x20000]);
    expect(scene.findEntityById(first.id)).toBeUndefined();
    expect(scene.findEntityById(reused.id)).toBe(reused);
    // The destroyed entity still holds its component, while the newcomer in its place starts
    // without any.
    expect(first.need(Health).value).toBe(5);
    expect(reused.has(Health)).toBe(false);
  });

  test('a query follows every change and keeps ascending ids, but never touches a list it gave out', () => {
    const scene = new EntityScene('test');
    const [a, b, c] = ['a', 'b', 'c'].map((name) => scene.createEntity(name));
    // Added out of order on purpose, since the result must follow the ids.
    for (const entity of [c!, a!, b!]) entity.add(new Health());
    b!.add(new Name());
    const before = scene.queryAll(Health);
    expect(before).toEqual([a, b, c]);
    expect(scene.queryAll(Name, Health)).toEqual([b]);

    b!.remove(Health);
    scene.destroyEntity(a!);
    // Takes over the place of `a` with a higher upper half, so it sorts after `c`.
    const late = scene.createEntity('late');
    late.add(new Health());
    late.add(new Name());
    expect(before).toEqual([a, b, c]);
    expect(scene.queryAll(Health)).toEqual([c, late]);
    expect(scene.queryAll(Name, Health)).toEqual([late]);

    scene.end();
    expect(scene.queryAll(Health)).toEqual([]);
  });

  test('a second component of a class replaces the first; a missing one is named', () => {
    const entity = new EntityScene('test').createEntity('knight');
    entity.add(new Health(1));
    entity.add(new Health(2));
    expect(entity.get(Health)?.value).toBe(2);
    expect(() => entity.need(Name)).toThrow('Entity "knight" has no test.name');
    expect(() => componentSlot('test.name')).toThrow('registered twice');
  });
});

test('a pool hands out the last released object first, reset', () => {
  let made = 0;
  const pool = new EntityPool(
    () => ({ id: ++made, used: true }),
    (item) => {
      item.used = false;
    },
  );
  const [first, second] = [pool.acquire(), pool.acquire()];
  pool.release(first);
  pool.release(second);
  expect(pool.acquire()).toBe(second);
  expect(second.used).toBe(false);
  pool.clear();
  // `first` was still waiting when the pool was cleared, so a third object has to be made.
  expect(pool.acquire().id).toBe(3);
});
