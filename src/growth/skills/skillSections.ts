/*
 * Turns a skill snapshot into the section states that are drawn, and picks the skill to bring into
 * view. Each section takes its cells from the definitions of its stage and their levels from the
 * active page. `focusSkill` works on the finished sections and relies on their ascending order.
 */
import { colorNumbers } from '../../core/text/markup';
import { text } from '../../core/text/text';
import type { SkillCellState, SkillSectionState } from './skillPageState';
import { PASSIVE_SKILL_RESET_STAGE, type SkillSnapshot, type SkillTreeNode } from './state/skillContracts';
import { levelOn, pageOf, resetSkillCount } from './state/skillRules';

const NUMBERS = '#E75E5E';

/** The stages from the first on, and the passives last. */
export function skillSections(snapshot: SkillSnapshot, busy: boolean): readonly SkillSectionState[] {
  const stages = new Set(snapshot.definitions.map(({ stage }) => stage).filter((stage) => stage > 0));
  const ordered = [...stages].sort((left, right) => left - right);
  if (snapshot.definitions.some(({ kind }) => kind === 'passive')) ordered.push(PASSIVE_SKILL_RESET_STAGE);
  return ordered.map((stage) => section(snapshot, stage, busy));
}

function section(snapshot: SkillSnapshot, stage: number, busy: boolean): SkillSectionState {
  const { ready, configured, playerLevel, activePage } = snapshot;
  const page = pageOf(snapshot, activePage);
  const nodes = snapshot.definitions.filter((node) => node.stage === stage);
  // The lowest unlock level opens the whole stage: skills at 5 and 8 open it at 5. An unknown
  // player level counts as locked.
  const unlockLevel = Math.min(...nodes.map((node) => node.unlockLevel));
  const locked = !ready || playerLevel === null || playerLevel < unlockLevel;
  const isStage = stage > 0;
  const hint = locked
    ? text('skill_stage_locked', { level: unlockLevel })
    : isStage
      ? text('skill_reset_hint')
      : '';
  return {
    stage,
    title: isStage ? text('skill_stage', { stage }) : text('skill_passives'),
    hintRichText: colorNumbers(hint, NUMBERS),
    locked,
    canReset: !busy && ready && configured && resetSkillCount(snapshot, page, stage) > 0,
    cells: nodes.map((node) => cell(node, levelOn(page, node.id))),
  };
}

const cell = (
  { id, parentId, name, icon, kind, maxLevel }: SkillTreeNode,
  level: number,
): SkillCellState => ({
  id,
  parentId,
  name,
  icon,
  kind,
  level: `${level}/${maxLevel}`,
  learned: level > 0,
});

/** The skill at which the player left off: the deepest one learned in the highest stage that is open. */
export function focusSkill(sections: readonly SkillSectionState[]): number {
  // The search from the end finds the highest open stage because stages ascend; `stage > 0` skips
  // the passives behind them.
  const cells = sections.findLast(({ stage, locked }) => stage > 0 && !locked)?.cells ?? [];
  // The filter makes a new array, so sorting leaves the section's cells in order. At equal depth
  // the higher id wins.
  const learned = cells
    .filter((one) => one.learned)
    .sort((left, right) => depthOf(right, cells) - depthOf(left, cells) || right.id - left.id);
  // With nothing learned there, the first active skill is taken, then the first cell. 0 means no
  // skill, and the view then does not scroll.
  return (learned[0] ?? cells.find(({ kind }) => kind === 'active') ?? cells[0])?.id ?? 0;
}

function depthOf(start: SkillCellState, cells: readonly SkillCellState[]): number {
  const met = new Set<number>();
  let current: SkillCellState | undefined = start;
  // Counts the steps up to a cell without a parent or out of this stage: a grandchild of a root
  // with parent 0 gets 2. The set ends the walk when parents form a loop.
  while (current && current.parentId !== 0 && !met.has(current.id)) {
    met.add(current.id);
    const { parentId }: SkillCellState = current;
    current = cells.find(({ id }) => id === parentId);
  }
  return met.size;
}
