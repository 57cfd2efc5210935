/*
 * Works out where each skill row stands in its tree: its root, its branch and what must come
 * before it. Rows are resolved recursively through their parents, and each result is remembered so
 * that later children reuse it. A broken parent relation throws, so a returned map holds a
 * consistent node for each row.
 */
import { isNonNegativeInteger } from '../../../base/checks';
import { configError } from './configIssues';
import type { DesignRow } from './designRow';
import type { SkillNode } from './skillParts';
import {
  getSkillTypeDefinition,
  isActiveSkillType,
  isArcaneSkillType,
  isPassiveSkillType,
} from './skillTypes';

/** The one hero that the skill table describes. */
export const SKILL_HERO_ID = 1;

/**
 * Keeps the two types beside the node because the node itself records only ids and its kind, and a
 * child needs the root's type from its parent.
 */
export interface TypedSkillNode {
  readonly node: SkillNode;
  readonly skillType: number;
  readonly rootSkillType: number;
}

/** Finds each row's place in its tree. Parents come before their children. */
export function resolveSkillNodes(rows: ReadonlyMap<number, DesignRow>): Map<number, TypedSkillNode> {
  // Insertion order gives the promised order: a row is stored only after its parent has been
  // resolved, even when the child is listed first.
  const resolved = new Map<number, TypedSkillNode>();
  const chain: number[] = [];

  const resolve = (id: number): TypedSkillNode => {
    const known = resolved.get(id);
    if (known) return known;
    // The chain holds the rows still being resolved, so meeting one again means a loop. If 5 has
    // parent 7 and 7 has parent 5, the error shows 5 -> 7 -> 5.
    if (chain.includes(id)) throw configError(`技能父关系存在循环：${[...chain, id].join(' -> ')}`);
    const row = rows.get(id);
    if (!row) throw configError(`父技能 ${id} 不存在`);
    // The id must be on the chain before typeNode runs, because typeNode resolves the parent
    // through this same function.
    chain.push(id);
    const typed = typeNode(id, row, resolve);
    chain.pop();
    resolved.set(id, typed);
    return typed;
  };

  for (const id of rows.keys()) resolve(id);
  return resolved;
}

function typeNode(id: number, row: DesignRow, resolve: (id: number) => TypedSkillNode): TypedSkillNode {
  const skillType = row.number('skillType');
  getSkillTypeDefinition(skillType);
  const parentSkillId = row.number('parentSkillId');
  if (!isNonNegativeInteger(parentSkillId)) throw configError(`技能 ${id}.parentSkillId 必须是非负安全整数`);
  if (parentSkillId === id) throw configError(`技能 ${id} 不能以自身为父技能`);

  const isActive = isActiveSkillType(skillType);
  const isPassive = isPassiveSkillType(skillType);
  // These types start a tree of their own, so they must have no parent. Only active ones get an
  // exclusive group.
  if (isActive || isPassive || isArcaneSkillType(skillType)) {
    if (parentSkillId !== 0) throw configError(`技能 ${id} 的主动根或独立被动 parentSkillId 必须为0`);
    const node: SkillNode = {
      id,
      parentSkillId,
      heroId: SKILL_HERO_ID,
      rootSkillId: id,
      nodeType: isActive ? 'active' : isPassive ? 'passive' : 'arcane',
      ...(isActive && { exclusiveGroup: exclusiveGroupOf(id) }),
      prerequisiteIds: [],
    };
    return { node, skillType, rootSkillType: skillType };
  }

  if (parentSkillId === 0) throw configError(`分支技能 ${id} 必须填写大于0的 parentSkillId`);
  // Resolving the parent first makes its root and branch available to copy, whatever the depth of
  // the tree.
  const { node: parent, rootSkillType } = resolve(parentSkillId);
  if (parent.nodeType === 'arcane') throw configError(`分支技能 ${id} 不能以奥术为父节点`);
  if (parent.nodeType === 'passive')
    throw configError(`分支技能 ${id} 不能以独立被动 ${parentSkillId} 为父技能`);
  const { rootSkillId } = parent;
  // A child of the root opens a branch and deeper nodes stay in it. With root 10, child 11 and
  // grandchild 12, both get branch '10.11' and group 'character-1:10', but 12 requires 11 and 11
  // requires 10.
  const node: SkillNode = {
    id,
    parentSkillId,
    heroId: SKILL_HERO_ID,
    rootSkillId,
    ...(parent.nodeType === 'active'
      ? { nodeType: 'branch-root', branchId: `${rootSkillId}.${id}` }
      : { nodeType: 'branch-upgrade', branchId: parent.branchId }),
    exclusiveGroup: exclusiveGroupOf(rootSkillId),
    prerequisiteIds: [parentSkillId],
  };
  return { node, skillType, rootSkillType };
}

const exclusiveGroupOf = (rootSkillId: number) => `character-${SKILL_HERO_ID}:${rootSkillId}`;
