/*
 * Checks the way from equipment IDs to a dressed skeleton. The first group resolves IDs to
 * attachments and hidden slots, partly with the shipped tables and partly with tiny made-up ones,
 * and feeds the result to the skeleton builder. The second group tests mesh extension alone on a
 * square whose numbers can be worked out by hand. Meshes and deform keys are changed in place, so
 * these tests build a fresh square for each case.
 */
import { describe, expect, test } from 'vitest';
import heroJson from '../../../assets/battle/spine/role/juese001/skeleton.json';
import { shippedTables } from '../../core/testing/shippedTables';
import type { JsonAttachment, SpineJson } from '../../engine/spine/spineJson';
import {
  EquipmentAppearanceResolver,
  loadEquipmentAppearanceResolver,
  resolveEquipmentAppearanceTexturePath,
} from '../../shell/items/appearanceResolver';
import { DEFAULT_CHARACTER_APPEARANCE } from '../sim/heroAppearance';
import { type AppearanceTexture, buildSpineAppearanceData } from './appearanceData';
import { extendAppearanceMesh } from './meshExtension';

describe('what the hero wears', () => {
  test('dresses every slot of the suits that the game ships', async () => {
    const resolver = await loadEquipmentAppearanceResolver(shippedTables());
    // Identity, not equality: with nothing worn the shared default object itself comes back.
    expect(resolver.resolve([])).toBe(DEFAULT_CHARACTER_APPEARANCE);
    const body = resolver.resolve([11011]);
    expect(body.hiddenSlots).toEqual([]);
    expect(body.attachments).toHaveLength(12);
    const hands = body.attachments.filter(({ slotName }) => slotName === 'hand_right');
    // One slot can hold several attachments, and the builder throws unless all of them are
    // dressed.
    expect(hands.map(({ attachmentName }) => attachmentName)).toEqual(['1-hand_left2', '1-hand_right']);
    // The same IDs must give the same object again, not an equal one built anew.
    expect(resolver.resolve([11011])).toBe(body);

    const { attachments } = body;
    // One made-up picture per attachment, found by bundle and path; the index keeps page and
    // region names apart.
    const textures = attachments.map(
      ({ bundle, texturePath: path }, i): AppearanceTexture => ({
        bundle,
        path,
        page: `page-${i}.png`,
        region: `region-${i}`,
        width: 100,
        height: 80,
      }),
    );
    // Taken before the build to prove that the imported skeleton is not written to, since the
    // builder edits its copy in place.
    const before = JSON.stringify(heroJson);
    const { json, atlas } = buildSpineAppearanceData(
      heroJson as SpineJson,
      'a.png\n\n',
      body,
      textures,
      'new',
    );
    expect(JSON.stringify(heroJson)).toBe(before);
    expect(json.skeleton.hash).toBe('new');
    // The trailing blank lines of the base atlas are trimmed, one blank line parts the pages, and
    // the text ends in exactly one newline.
    expect(atlas).toMatch(/^a\.png\n\npage-0\.png\nsize: 100,80\n[\s\S]+[^\n]\n$/);
    const slots = json.skins![0]!.attachments!;
    for (const { slotName, attachmentName } of attachments)
      expect(slots[slotName]![attachmentName]!.path).toMatch(/^region-/);
  });

  // The default part is the body. A null part takes no place on the figure, and an appearance ID
  // of 0 brings no pictures.
  const equipment = (id: number, appearanceId: number, part: 'body' | 'weapon' | null = 'body') => ({
    id,
    part,
    appearanceId,
  });
  const look = { id: 1, modelId: 'juese001', part: 'body' as const, bundle: 'battle', attachmentIds: [1] };
  const shirt = { id: 1, slotName: 'body', attachmentName: 'body', texturePath: 'shirt' };

  test('hides what the equipment covers, and names what does not fit', () => {
    const resolver = new EquipmentAppearanceResolver(
      [equipment(1, 1), equipment(2, 0), equipment(3, 1, 'weapon'), equipment(4, 1, null), equipment(5, -1)],
      [look],
      [shirt],
    );
    // Only the slot `body` gets a picture here, so the other ten slots of that part are hidden.
    expect(resolver.resolve([1]).hiddenSlots).toHaveLength(10);
    // Item 4 has no part, so wearing it twice neither clashes nor adds anything.
    expect(resolver.resolve([4, 1, 4]).attachments).toHaveLength(1);
    expect(resolver.resolve([4, 2, 4])).toBe(DEFAULT_CHARACTER_APPEARANCE);
    // In the second case item 2 has no pictures, yet it still occupies the body and clashes with
    // item 1. In the third a weapon points at an appearance made for the body.
    const wrong: [number[], string][] = [
      [[9], 'Unknown appearance equipment 9'],
      [[1, 2], 'Multiple equipment for appearance part body'],
      [[3], 'Appearance 1 does not match 3'],
      [[5], 'Invalid appearance ID on 5'],
    ];
    for (const [ids, message] of wrong) expect(() => resolver.resolve(ids)).toThrow(message);
    expect(() => new EquipmentAppearanceResolver([], [look, look], [])).toThrow(
      'appearance: invalid/duplicate ID 1',
    );
  });

  test('finds pictures by plain names only', () => {
    expect(resolveEquipmentAppearanceTexturePath('suit01', 'head')).toBe('spineTexture/suit01/head/texture');
    // The name becomes one folder of a path, so separators, dots, outer blanks, line ends and
    // emptiness are refused.
    for (const name of ['a/b', ' a', '..', '', 'a\n'])
      expect(() => resolveEquipmentAppearanceTexturePath('suit01', name)).toThrow(`不能包含路径：${name}`);
  });

  test('refuses half-dressed slots and slots both dressed and hidden', () => {
    // `body` has two attachments and `head` one, so dressing a single attachment is enough for the
    // head but not for the body.
    const attachments = { body: { body: {}, other: {} }, head: { head: {} } };
    const json = {
      skeleton: {},
      slots: [{ name: 'body' }, { name: 'head' }],
      skins: [{ name: 'default', attachments }],
    };
    const texture = { bundle: 'b', path: 'p', page: 'p', region: 'r', width: 1, height: 1 };
    const build = (slotName: string, name: string, hiddenSlots: string[] = []) =>
      buildSpineAppearanceData(
        json as object as SpineJson,
        '',
        {
          ...DEFAULT_CHARACTER_APPEARANCE,
          attachments: [{ slotName, attachmentName: name, bundle: 'b', texturePath: 'p' }],
          hiddenSlots,
        },
        [texture],
        'h',
      ).json;
    expect(() => build('body', 'body')).toThrow('Appearance omits animated attachment body/other');
    expect(() => build('head', 'head', ['head'])).toThrow('Invalid hidden appearance slot head');
    // Hiding removes the slot from the skin altogether, rather than leaving an empty entry.
    expect(build('head', 'head', ['body']).skins![0]!.attachments).not.toHaveProperty('body');
  });
});

describe('a mesh that is smaller than its picture', () => {
  // A square 100 units wide that shows the middle half of its picture, from 0.25 to 0.75 each way.
  // The whole picture would therefore be 200 units wide, centred on the origin.
  const square = (weighted: boolean): JsonAttachment => {
    const corners = [-50, -50, 50, -50, 50, 50, -50, 50];
    // Nine numbers per weighted vertex: the bone count 2, then bone index, x, y and weight for
    // each of the two bones.
    const vertices = [0, 2, 4, 6].flatMap((i) => [
      2,
      0,
      corners[i]!,
      corners[i + 1]!,
      0.25,
      1,
      corners[i]!,
      corners[i + 1]!,
      0.75,
    ]);
    return {
      type: 'mesh',
      uvs: [0.25, 0.25, 0.75, 0.25, 0.75, 0.75, 0.25, 0.75],
      triangles: [0, 1, 2, 0, 2, 3],
      vertices: weighted ? vertices : corners,
      hull: 4,
      edges: [0, 2],
    };
  };
  const bones = [{ name: 'root' }, { name: 'arm', parent: 'root' }];

  test('grows along its own lines and moves with its old edge', () => {
    const mesh = square(false);
    // The offset counts single numbers, not vertices: 2 is the x of the second corner, which this
    // key moves by 5.
    const key = { offset: 2, vertices: [5, 0] };
    extendAppearanceMesh(mesh, [], [key]);
    expect(mesh).toMatchObject({ hull: 0 });
    // Twelve vertices of two numbers each: the four old ones and eight new.
    expect(mesh.uvs).toHaveLength(24);
    // Six old indices and eight new triangles, two for each side of the square.
    expect(mesh.triangles).toHaveLength(6 + 24);
    for (let i = 0; i < 12; i++) {
      // Texture position and place must stay on one line: u = 0.75 gives (0.75 - 0.5) * 200 = 50,
      // the old right edge.
      expect(mesh.vertices![2 * i]).toBeCloseTo((mesh.uvs![2 * i]! - 0.5) * 200);
      expect(mesh.vertices![2 * i + 1]).toBeCloseTo((mesh.uvs![2 * i + 1]! - 0.5) * 200);
    }
    // The key is rewritten to cover the vertices from the first on, so its offset drops from 2 to
    // 0.
    expect(key).toMatchObject({ offset: 0 });
    expect(key.vertices).toHaveLength(24);
    // Only the second corner moves, and with it what was added next to it.
    const moved = key.vertices.flatMap((value, i) => (value === 5 ? [i / 2] : []));
    for (const i of moved) expect(mesh.uvs![2 * i]).toBeGreaterThanOrEqual(0.75);
    expect(moved.length).toBeGreaterThan(1);
  });

  test('keeps the weights of its bones', () => {
    const mesh = square(true);
    extendAppearanceMesh(mesh, bones, []);
    // Skips the four old vertices, nine numbers each, to look at the added ones alone.
    const added = mesh.vertices!.slice(4 * 9);
    expect(added).toHaveLength(8 * 9);
    for (let at = 0; at < added.length; at += 9) {
      expect(added.slice(at, at + 2)).toEqual([2, 0]);
      expect(added[at + 4]).toBeCloseTo(0.25);
      expect(added[at + 8]).toBeCloseTo(0.75);
    }
  });

  test('is left alone when it covers everything', () => {
    // The texture coordinates already reach all four corners of the picture, so hull and edges
    // stay as they were.
    const mesh = { ...square(false), uvs: [0, 0, 1, 0, 1, 1, 0, 1] };
    extendAppearanceMesh(mesh, [], []);
    expect(mesh).toMatchObject({ hull: 4, edges: [0, 2] });
    // New triangles are attached along the hull, so a mesh that falls short of its picture cannot
    // do without one.
    expect(() => extendAppearanceMesh({ ...square(false), hull: 0 }, [], [])).toThrow(
      'Appearance mesh requires an outer contour',
    );
  });
});
