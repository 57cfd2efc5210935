/*
 * Checks the skill tree layout against the shipped skill data and against small made-up trees. The
 * first group pins exact coordinates for each stage shape, so a change to the data or to the
 * layout constants shows up here. The rest covers the general tree placement and the colouring of
 * lines.
 */
import { describe, expect, it } from 'vitest';
import buffs from '../../data/base_buff.json';
import skills from '../../data/base_skill.json';
import { layoutSkillTree, type SkillTreeCell } from './skillTreeLayout';
import { buildSkillTree } from './state/skillTree';

const TREE = buildSkillTree(Object.values(skills), Object.values(buffs));
const cellsOf = (stage: number): SkillTreeCell[] =>
  TREE.filter((node) => node.stage === stage).map(({ id, parentId }) => ({ id, parentId, learned: false }));
/**
 * Each argument is the parent of the next id, counted from 1: `cells(0, 1, 1)` is root 1 with
 * children 2 and 3.
 */
const cells = (...parents: number[]): SkillTreeCell[] =>
  parents.map((parentId, index) => ({ id: index + 1, parentId, learned: false }));
/**
 * Sorted from top to bottom and left to right, so expectations do not depend on the order in which
 * cells were placed.
 */
const places = (layout: ReturnType<typeof layoutSkillTree>) =>
  layout.positions
    .toSorted((a, b) => b.y - a.y || a.x - b.x)
    .map(({ x, y }) => [Math.round(x), Math.round(y)]);

describe('a stage as shipped', () => {
  it('fans out below one root with five branches', () => {
    const layout = layoutSkillTree(cellsOf(1), false);
    expect(places(layout)).toEqual([
      [0, -74],
      [-140, -96],
      [140, -96],
      [-260, -138],
      [260, -138],
      [0, -212],
      [-120, -222],
      [120, -222],
      [-200, -348],
      [0, -348],
      [200, -348],
    ]);
    expect(layout).toMatchObject({ entry: null, exit: { x: 0, y: -480 }, height: 480, lockY: -270 });
    // Ten points mark a way out with a bend. The leaf at x 0 goes straight down with four points
    // and drops out, which leaves four of five.
    const floors = layout.routes
      .filter(({ points }) => points.length === 10)
      .map(({ points }) => points[9]!.y);
    // The leaves at 200 lie inside the outermost 260 and run 8 deeper, so their lines stay apart
    // from the outer ones.
    expect(floors.toSorted()).toEqual([-480, -480, -488, -488]);
  });

  it.each([2, 3, 4])('stands in two columns below the two roots of stage %d', (stage) => {
    const layout = layoutSkillTree(cellsOf(stage), false, { first: false, last: false });
    expect(places(layout)).toEqual([
      [-150, -74],
      [150, -74],
      ...[-220, -80, 80, 220].map((x) => [x, -216]),
      ...[-220, -80, 80, 220].map((x) => [x, -348]),
    ]);
    // The lowest cell at -348 puts the exit 92 below it, at -440; 84 + 348 is only 432, so the
    // minimum height of 480 holds.
    expect(layout).toMatchObject({
      entry: { x: 0, y: -30 },
      exit: { x: 0, y: -440 },
      height: 480,
      lockY: -264,
    });
    const bend = layout.routes.find(({ points }) => points[0]!.x === 220 && points.length === 10)!;
    // Down to where the quarter circle of radius 56 begins, around it, and across.
    expect(bend.points[2]).toEqual({ x: 220, y: -392 });
    // The leaf line starts 44 below the cell, at -392, and the floor is the exit less 8, at -448.
    // Their distance gives the radius of 56, and 220 - 56 = 164.
    expect(bend.points[6]).toEqual({ x: 164, y: -448 });
    expect(bend.points[9]).toEqual({ x: 0, y: -448 });
  });

  it('ends in a fan of three without a way out', () => {
    const layout = layoutSkillTree(cellsOf(5), false, { first: false, last: true });
    expect(places(layout)).toEqual([
      [0, -74],
      [-160, -206],
      [160, -206],
      [0, -246],
      [-160, -338],
      [160, -338],
      [0, -378],
    ]);
    // The last stage has a minimum height of 460, but the lowest cell at -378 needs 84 + 378 =
    // 462.
    expect(layout).toMatchObject({ exit: null, height: 462, lockY: -294 });
  });

  it('has its passives in two rows', () => {
    const layout = layoutSkillTree(cellsOf(-1), true);
    expect(layout.height).toBe(220);
    // Columns are 82 apart around x 1. The last cell at 288 fills the eighth column of the second
    // row, so 16 passives are expected.
    expect(layout.positions.at(0)).toMatchObject({ x: -286, y: -55 });
    expect(layout.positions.at(-1)).toMatchObject({ x: 288, y: -165 });
  });
});

it.each<[string, SkillTreeCell[], number[][]]>([
  ['a single skill', cells(0), [[0, -74]]],
  ['a skill whose parent stands elsewhere', cells(99), [[0, -74]]],
  [
    'skills that are each other’s parents',
    cells(2, 1),
    [
      [0, -74],
      [0, -214],
    ],
  ],
  [
    'leaves side by side, squeezed into the width',
    cells(0, 1, 1, 1, 1, 1, 2, 7),
    [[0, -74], ...[-260, -130, 0, 130, 260].map((x) => [x, -214]), [-260, -354], [-260, -494]],
  ],
])('any other tree: %s', (_, tree, expected) => {
  // Default options apply, so no entry is drawn. In the squeezed case five leaves would span 560,
  // and scaling to 520 brings their step from 140 to 130.
  expect(places(layoutSkillTree(tree, false))).toEqual(expected);
});

it('marks the lines to and from what was learned', () => {
  const [root, child] = cells(0, 1);
  const { routes } = layoutSkillTree([{ ...root!, learned: true }, child!], false, {
    first: false,
    last: false,
  });
  // A line takes the state of the lower cell it leads to, and a way out that of its leaf. Entry to
  // root is therefore lit, while root to child and the child's way out are not.
  expect(routes.map(({ learned }) => learned)).toEqual([true, false, false]);
});
