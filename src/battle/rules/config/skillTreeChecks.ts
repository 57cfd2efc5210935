/*
 * Judges skill rows by how they relate to each other, and reports each fault through a callback
 * instead of throwing, so that one pass can list them together. checkSkillTrees sends a row to the
 * checks for its nodeType and hands along two maps, in which the branch check notes exclusive
 * groups and branch roots. Groups and cycles are judged after the loop, because they need the
 * notes of all rows or walk across them. Fields are unknown at this point, hence the strict
 * comparisons and type guards before any use.
 */
import { isPositiveInteger, isRecord } from '../../../base/checks';
import type { CombatSkillConfig } from './combatConfig';
import type { ReportIssue } from './configIssues';
import type { SkillConfigIssueCode } from './skillRowChecks';

/** A row whose id is sound; every other field may hold anything. */
export type IndexedSkillRow = { readonly [Field in keyof CombatSkillConfig]?: unknown } & {
  readonly id: number;
};
/**
 * Keys are unknown so that an unchecked field can be looked up as it is: an undefined or
 * misspelled id finds no row and ends as a "missing" report.
 */
type SkillRowIndex = ReadonlyMap<unknown, IndexedSkillRow>;

type Report = ReportIssue<SkillConfigIssueCode>;
/** Reports a fault at a field of one row, or at the row itself for an empty field. */
type ReportAt = (code: SkillConfigIssueCode, field: string, message: string) => void;

/**
 * A prerequisiteIds that is no array counts as empty here; its shape is not reported by these
 * checks.
 */
const idsOf = (row: IndexedSkillRow): readonly unknown[] =>
  Array.isArray(row.prerequisiteIds) ? row.prerequisiteIds : [];
/**
 * A value that is no number is not above anything, so a cooldown of "5" is reported just like one
 * of 0.
 */
const isAbove = (value: unknown, limit: number) => typeof value === 'number' && value > limit;
const standsAlone = (row: IndexedSkillRow) =>
  row.parentSkillId === 0 && row.rootSkillId === row.id && idsOf(row).length === 0;
/**
 * Only undefined counts as undeclared: an empty string or null is still a declaration on a passive
 * or arcane row.
 */
const hasBranch = (row: IndexedSkillRow) => row.branchId !== undefined || row.exclusiveGroup !== undefined;

/** How the rows stand to each other: roots, branches, exclusive groups and prerequisites. */
export function checkSkillTrees(index: SkillRowIndex, report: Report): void {
  // Collects, per rootSkillId, the groups that its branch rows name. It is complete only when the
  // loop has ended.
  const groupsByRoot = new Map<unknown, Set<string>>();
  // Maps "root:branch" to the id of the first branch root met, so that a second one can name the
  // first in its report.
  const branchRoots = new Map<string, number>();
  for (const row of index.values()) {
    // Row 10101 with field branchId gives the path combat_skill.10101.branchId; an empty field
    // leaves out the dot as well and gives combat_skill.10101.
    const at: ReportAt = (code, field, message) =>
      report(code, `combat_skill.${row.id}${field && `.${field}`}`, message);
    // Passive and arcane rows skip checkRoot, because their own checks already demand that they be
    // their own root.
    if (row.nodeType === 'passive') checkPassive(row, at);
    else if (row.nodeType === 'arcane') checkArcane(row, at);
    else {
      checkRoot(row, index, at);
      // A nodeType that is none of the known ones also lands in checkBranch, and there meets the
      // rules common to branch nodes.
      if (row.nodeType === 'active') checkActive(row, at);
      else checkBranch(row, index, groupsByRoot, branchRoots, at);
    }
    checkStages(row, at);
    checkPrerequisites(row, index, at);
  }
  checkExclusiveGroups(index, groupsByRoot, report);
  checkCycles(index, report);
}

function checkPassive(row: IndexedSkillRow, at: ReportAt): void {
  if (row.parentSkillId !== 0) at('invalid-root', 'parentSkillId', '独立被动的parentSkillId必须为0');
  if (row.rootSkillId !== row.id) at('invalid-root', 'rootSkillId', '独立被动必须以自身ID作为rootSkillId');
  if (hasBranch(row)) at('invalid-branch', '', '独立被动不能声明分支或互斥组');
  if (idsOf(row).length > 0) at('invalid-root', 'prerequisiteIds', '独立被动不能有前置节点');
  if (row.cooldownMs !== 0) at('invalid-field', 'cooldownMs', '独立被动冷却必须为0');
}

function checkArcane(row: IndexedSkillRow, at: ReportAt): void {
  // Five conditions share one report at the row itself, so the message does not tell which of them
  // failed.
  if (!standsAlone(row) || hasBranch(row) || !isAbove(row.cooldownMs, 0) || row.maxLevel !== 10)
    at('invalid-root', '', '奥术必须是无前置独立根、无互斥组、正冷却且最高10级');
}

function checkRoot(row: IndexedSkillRow, index: SkillRowIndex, at: ReportAt): void {
  const { rootSkillId } = row;
  const root = index.get(rootSkillId);
  // Without a root row the comparisons below have nothing to read, so this is the sole report of
  // this check.
  if (!root) {
    at('missing-root', 'rootSkillId', `主动根节点 ${rootSkillId} 不存在`);
    return;
  }
  if (root.nodeType !== 'active' || root.rootSkillId !== root.id)
    at('invalid-root', 'rootSkillId', `${rootSkillId} 不是合法主动根节点`);
  if (root.heroId !== row.heroId) at('invalid-root', 'rootSkillId', '节点与主动根节点不属于同一角色');
}

function checkActive(row: IndexedSkillRow, at: ReportAt): void {
  if (row.parentSkillId !== 0) at('invalid-root', 'parentSkillId', '主动根的parentSkillId必须为0');
  if (row.rootSkillId !== row.id) at('invalid-root', 'rootSkillId', '主动节点必须以自身ID作为rootSkillId');
  if (row.branchId !== undefined) at('invalid-branch', '', '主动根节点不能声明branchId');
  if (idsOf(row).length > 0) at('invalid-root', 'prerequisiteIds', '主动根节点不能有前置节点');
  if (!isAbove(row.cooldownMs, 0)) at('invalid-field', 'cooldownMs', '主动根技能冷却必须大于0');
}

function checkBranch(
  row: IndexedSkillRow,
  index: SkillRowIndex,
  groupsByRoot: Map<unknown, Set<string>>,
  branchRoots: Map<string, number>,
  at: ReportAt,
): void {
  const { parentSkillId, rootSkillId, branchId, exclusiveGroup } = row;
  const prerequisites = idsOf(row);
  // The length counts too: [7, 7] does not depend only on 7.
  const dependsOnlyOn = (id: unknown) => prerequisites.length === 1 && prerequisites[0] === id;

  // The integer test comes first so that a parent of 0 fails even where the prerequisites are [0].
  if (!isPositiveInteger(parentSkillId) || !dependsOnlyOn(parentSkillId))
    at('invalid-branch', 'parentSkillId', '分支必须且只能以前置数组中唯一的parentSkillId为直接父节点');
  if (!branchId || !exclusiveGroup) at('invalid-branch', '', '分支节点必须同时声明branchId和exclusiveGroup');
  if (row.cooldownMs !== 0) at('invalid-field', 'cooldownMs', '分支节点自身冷却必须为0');
  // Names are compared as strings, so a group 1 and a group "1" are the same. The group is noted
  // even when the row has other faults.
  if (exclusiveGroup) {
    const groups = groupsByRoot.get(rootSkillId);
    if (groups) groups.add(String(exclusiveGroup));
    else groupsByRoot.set(rootSkillId, new Set([String(exclusiveGroup)]));
  }

  if (row.nodeType === 'branch-root') {
    // Together with the parent rule above, this makes the parent the root: root 10100 needs parent
    // 10100 and prerequisites [10100].
    if (!dependsOnlyOn(rootSkillId))
      at('invalid-branch', 'prerequisiteIds', '分支根节点必须且只能依赖主动根节点');
    if (branchId) {
      const branch = `${rootSkillId}:${branchId}`;
      const taken = branchRoots.get(branch);
      if (taken === undefined) branchRoots.set(branch, row.id);
      else at('invalid-branch', 'branchId', `同一分支已有根节点 ${taken}`);
    }
  } else if (row.nodeType === 'branch-upgrade') {
    // Active rows are left out because they have no branchId: an upgrade that lacks one too would
    // otherwise match, undefined being equal to undefined.
    const continuesBranch = prerequisites.some((id) => {
      const earlier = index.get(id);
      return earlier && earlier.nodeType !== 'active' && earlier.branchId === branchId;
    });
    if (!continuesBranch) at('invalid-branch', 'prerequisiteIds', '分支强化节点必须依赖同分支的前置节点');
  }
}

function checkStages(row: IndexedSkillRow, at: ReportAt): void {
  if (!Array.isArray(row.operations)) return;
  // Compares two yes-or-no answers, so a report follows when just one of them holds: a passive
  // with another stage, or another node with the passive stage. Entries that are no records are
  // skipped.
  for (const [position, operation] of row.operations.entries())
    if (isRecord(operation) && (operation.stage === 'passive-lifecycle') !== (row.nodeType === 'passive'))
      at(
        'invalid-field',
        `operations[${position}].stage`,
        '独立被动只能使用passive-lifecycle阶段，主动与分支不能使用该阶段',
      );
}

function checkPrerequisites(row: IndexedSkillRow, index: SkillRowIndex, at: ReportAt): void {
  for (const id of idsOf(row)) {
    const earlier = index.get(id);
    if (!earlier) {
      at('missing-prerequisite', 'prerequisiteIds', `前置节点 ${id} 不存在`);
      continue;
    }
    if (earlier.rootSkillId !== row.rootSkillId || earlier.heroId !== row.heroId)
      at('cross-root-prerequisite', 'prerequisiteIds', `前置节点 ${id} 跨越角色或主动技能树`);
    // checkBranch asks for one prerequisite of the same branch; this names each one that belongs
    // to another.
    if (
      row.nodeType === 'branch-upgrade' &&
      earlier.nodeType !== 'active' &&
      earlier.branchId !== row.branchId
    )
      at('invalid-branch', 'prerequisiteIds', `强化节点不能依赖其他分支 ${id}`);
  }
}

function checkExclusiveGroups(
  index: SkillRowIndex,
  groupsByRoot: ReadonlyMap<unknown, ReadonlySet<string>>,
  report: Report,
): void {
  for (const [rootId, groups] of groupsByRoot) {
    const path = `combat_skill.${rootId}`;
    if (groups.size > 1)
      report(
        'invalid-exclusive-group',
        path,
        `同一主动技能的所有分支必须共用一个互斥组，实际为 ${[...groups].join(', ')}`,
      );
    // A group on the root is optional. If there is one, it need only be among those its branches
    // use; disagreement between the branches is reported above.
    const own = index.get(rootId)?.exclusiveGroup;
    if (own && !groups.has(String(own)))
      report('invalid-exclusive-group', `${path}.exclusiveGroup`, `主动根节点互斥组 ${own} 与分支不一致`);
  }
}

/**
 * Walks depth first along prerequisites. With 1 needing 2 and 2 needing 1, the path grows to [1,
 * 2], meets 1 again and reports "1 -> 2 -> 1" at row 1. Both rows are then finished, so starting
 * from 2 does not report the same cycle again.
 */
function checkCycles(index: SkillRowIndex, report: Report): void {
  const finished = new Set<number>();
  const path: number[] = [];
  const walk = (row: IndexedSkillRow) => {
    if (finished.has(row.id)) return;
    if (path.includes(row.id)) {
      report(
        'prerequisite-cycle',
        `combat_skill.${row.id}.prerequisiteIds`,
        `前置关系形成环：${[...path, row.id].join(' -> ')}`,
      );
      return;
    }
    path.push(row.id);
    for (const id of idsOf(row)) {
      // An id without a row is passed over, since checkPrerequisites has reported it.
      const earlier = index.get(id);
      if (earlier) walk(earlier);
    }
    // Leaving the path keeps later messages to the chain being walked, without rows from a side
    // already explored.
    path.pop();
    finished.add(row.id);
  };
  for (const row of index.values()) walk(row);
}
