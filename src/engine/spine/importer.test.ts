/*
 * Checks what importSkeleton makes of small skeletons: curves, angles, colours, attachments,
 * deformations and refused constraints. Most cases go through importAnimation, which wraps one
 * animation in an otherwise empty skeleton under the name clip and hands back its rewritten form.
 */
import { describe, expect, it } from 'vitest';
import { importSkeleton } from './importer';
import type { JsonAnimation, SpineJson } from './spineJson';

// biome-ignore lint/suspicious/noExplicitAny: the runtime reads the result as plain data
const importAnimation = (animation: JsonAnimation): any =>
  // biome-ignore lint/suspicious/noExplicitAny: as above
  (importSkeleton({ skeleton: {}, animations: { clip: animation } }) as any).animations.clip;

describe('a skeleton of version 3.8', () => {
  it('gets control points in times and values instead of fractions', () => {
    const { translate } = importAnimation({
      bones: {
        hip: {
          translate: [
            { x: 10, y: 100, curve: 0.25, c2: 0.1, c3: 0.75, c4: 0.9 },
            { time: 2, x: 30, curve: 'stepped' },
            { time: 3, x: 40 },
          ],
        },
      },
    }).bones.hip;
    // Over 2 seconds x goes from 10 to 30, so 0.25 and 0.1 give time 0.5 and value 12. The second
    // key has no y, which counts as 0, so y falls from 100.
    expect(translate[0]).toEqual({
      time: 0,
      x: 10,
      y: 100,
      curve: [0.5, 12, 1.5, 28, 0.5, 90, 1.5, 10].map((value) => expect.closeTo(value, 9)),
    });
    expect(translate[1]).toMatchObject({ time: 2, x: 30, y: 0, curve: 'stepped' });
    expect(translate[2].curve).toBeUndefined();
  });

  it('fills in the control numbers that the file leaves out', () => {
    const { scale } = importAnimation({
      bones: { hip: { scale: [{ curve: 0.5 }, { time: 1, x: 2, y: 3 }] } },
    }).bones.hip;
    // Here c2, c3 and c4 count as 0, 1 and 1, and the absent scales of the first key as 1.
    expect(scale[0].curve).toEqual([0.5, 1, 1, 2, 0.5, 1, 1, 3]);
  });

  it('turns the shorter way round', () => {
    const { rotate } = importAnimation({
      bones: { hip: { rotate: [{ angle: 170 }, { time: 1, angle: -170 }, { time: 2, angle: 20 }] } },
    }).bones.hip;
    // From -170 up to 20 would be 190, so the bone goes back by 170 instead: 190 - 170 = 20.
    expect(rotate.map((key: { value: number }) => key.value)).toEqual([170, 190, 20]);
  });

  it('keeps colours, attachments and deformations', () => {
    const { slots, attachments } = importAnimation({
      slots: {
        head: {
          attachment: [{ name: null }, { time: 1, name: 'head' }],
          color: [
            { color: 'ffffffff', curve: 0 },
            { time: 1, color: 'ffffff00' },
          ],
        },
      },
      deform: { default: { head: { head: [{ curve: 0.5 }, { time: 1, offset: 2, vertices: [5, 0] }] } } },
    });
    expect(slots.head.attachment[0]).toEqual({ name: null });
    // Each colour channel takes four numbers, so opacity starts at 12. A curve of 0 is a control
    // number, not an absent curve.
    expect(slots.head.rgba[0].curve.slice(12)).toEqual([0, 1, 1, 0]);
    expect(attachments.default.head.head.deform).toEqual([
      { curve: [0.5, 0, 1, 1] },
      { time: 1, offset: 2, vertices: [5, 0], curve: undefined },
    ]);
  });

  it('is refused with constraints', () => {
    expect(() => importSkeleton({ skeleton: {}, ik: [{ name: 'leg' }] } as unknown as SpineJson)).toThrow(
      'ik',
    );
  });
});
