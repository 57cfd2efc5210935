/*
 * Decides from a snapshot and a page whether skill points can be spent or given back, and changes
 * neither. A command enters through skillCommandError, which finds its page and then asks
 * skillRequirements or resetSkillCount. Both read levels through levelOn, where a skill the page
 * does not list counts as level 0. Refusals come back as display texts, so an empty string or an
 * empty list means allowed.
 */
import { text } from '../../../core/text/text';
import type { SkillPage } from '../../../player/skillInventory';
import {
  PASSIVE_SKILL_RESET_STAGE,
  type SkillCommand,
  type SkillSnapshot,
  type SkillTreeNode,
} from './skillContracts';

const WHOLE_PAGE = 0;

export const pageOf = ({ pages }: SkillSnapshot, id: number): SkillPage | undefined =>
  pages.find((page) => page.id === id);

export const levelOn = (page: SkillPage | undefined, skill: number): number => page?.levels.get(skill) ?? 0;

/** Nothing as long as it is not known. */
export function remainingSkillPoints(
  { totalPoints }: SkillSnapshot,
  page: SkillPage | undefined,
): number | null {
  // Null and 0 differ for skillRequirements: null ends as "not ready", 0 as "no points". With 10
  // points in total and 12 used, the result is 0, not -2.
  return totalPoints === null || !page ? null : Math.max(0, totalPoints - page.used);
}

/** How many points a reset would give back: of the whole page (0), the passives (-1), or a stage and all above it. */
export function resetSkillCount(snapshot: SkillSnapshot, page: SkillPage | undefined, stage: number): number {
  if (!page || !Number.isSafeInteger(stage) || stage < PASSIVE_SKILL_RESET_STAGE) return 0;
  // Has to come before the stage comparison: passives carry a negative stage, so `node.stage >= 0`
  // would leave their points out.
  if (stage === WHOLE_PAGE) return page.used;
  const isReset = (node: SkillTreeNode) =>
    stage === PASSIVE_SKILL_RESET_STAGE ? node.kind === 'passive' : node.stage >= stage;
  // Each level gives back one point. With levels 5, 3 and 1 at stages 1, 2 and 3, a reset from
  // stage 2 returns 4.
  return snapshot.definitions.filter(isReset).reduce((points, { id }) => points + levelOn(page, id), 0);
}

/** Every reason why the skill cannot be learned or raised now, the most important first. */
export function skillRequirements(
  snapshot: SkillSnapshot,
  page: SkillPage | undefined,
  node: SkillTreeNode,
): string[] {
  const { ready, configured, playerLevel, definitions } = snapshot;
  const points = remainingSkillPoints(snapshot, page);
  if (!ready || !configured || points === null || playerLevel === null) return [text('skill_not_ready')];
  if (levelOn(page, node.id) >= node.maxLevel) return [text('skill_maxed')];

  const reasons: string[] = [];
  if (playerLevel < node.unlockLevel)
    reasons.push(text('skill_need_level', { level: node.unlockLevel, current: playerLevel }));
  if (node.parentId !== 0 && levelOn(page, node.parentId) === 0) {
    const parent = definitions.find(({ id }) => id === node.parentId);
    reasons.push(text('skill_need_parent', { name: parent?.name ?? node.parentId }));
  }
  // Group 0 means no group; without that test, ungrouped skills would exclude one another.
  // Skipping the node's own id lets a learned skill still be raised.
  const rival = definitions.find(
    ({ id, exclusiveGroup }) =>
      node.exclusiveGroup > 0 &&
      exclusiveGroup === node.exclusiveGroup &&
      id !== node.id &&
      levelOn(page, id) > 0,
  );
  if (rival) reasons.push(text('skill_exclusive', { name: rival.name }));
  if (points < 1) reasons.push(text('skill_no_points'));
  return reasons;
}

/** Why the command may not be sent, "" when it may. */
export function skillCommandError(snapshot: SkillSnapshot, command: SkillCommand): string {
  const page = pageOf(snapshot, command.page);
  if (!snapshot.ready || !snapshot.configured || !page) return text('skill_not_ready');
  switch (command.kind) {
    case 'upgrade': {
      const node = snapshot.definitions.find(({ id }) => id === command.skill);
      // Only the first reason is reported, so the order of the pushes in skillRequirements decides
      // what the player reads.
      return node ? (skillRequirements(snapshot, page, node)[0] ?? '') : text('skill_config_invalid');
    }
    case 'reset':
      return resetSkillCount(snapshot, page, command.stage) === 0 ? text('skill_nothing_reset') : '';
    case 'switch':
      return '';
  }
}
