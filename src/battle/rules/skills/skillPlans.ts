/*
 * Compiles a loadout of skill nodes into plans that the battle can execute. The loadout is checked
 * first, then each learned node is resolved at its final level with equipment included, and
 * finally the nodes are grouped under their active root into one ordered plan. Passive nodes end
 * up as a plain list of operations. Unsupported executors and operations throw here, before a plan
 * exists, so code that runs a plan can rely on known types.
 */
import {
  BATTLE_LIMITS,
  BattleNodeType,
  BattleSkillExecutor,
  BattleSkillMechanic,
  BattleSkillOperation,
  isWordOf,
} from '../../sim/vocabulary';
import type { ById, CombatSkillConfig, SkillOperationConfig } from '../config/combatConfig';
import { assertSkillBuild, resolveSkillLevelParameters } from '../config/skillTable';
import type { BattleBuild, SkillMechanic } from '../loadout/build';
import { buildSkillConfig, buildSkillValues } from '../loadout/buildModifiers';

/** A node of a skill tree and the level allocated to it; 0 is not learned. */
export interface SkillLoadoutEntry {
  readonly id: number;
  readonly level: number;
}

export interface SkillPlanOperation {
  /**
   * The node that brought the operation; skillValue uses it to find the values of the root.
   */
  readonly nodeId: number;
  readonly operation: SkillOperationConfig;
  /** The node's level values, shared by all its operations. */
  readonly values: Readonly<Record<string, number>>;
}

/** One learned active skill with everything that its tree adds to it. */
export interface SkillPlan {
  /**
   * The root's row after equipment has changed it.
   */
  readonly config: CombatSkillConfig;
  readonly level: number;
  readonly displayIcon: string;
  /**
   * The learned nodes of the tree, root first, in the same order as their operations.
   */
  readonly nodeIds: readonly number[];
  /**
   * Equipment mechanics for learned nodes of this tree.
   */
  readonly mechanics: readonly SkillMechanic[];
  readonly operations: readonly SkillPlanOperation[];
}

interface CompiledSkills {
  /** In the order in which they are cast automatically. */
  readonly active: readonly SkillPlan[];
  readonly passive: readonly SkillPlanOperation[];
}

interface LearnedNode {
  readonly row: CombatSkillConfig;
  /** Equipment included. */
  readonly level: number;
  readonly operations: readonly SkillPlanOperation[];
}

export function compileBattleSkills(
  rows: ById<CombatSkillConfig>,
  loadout: readonly SkillLoadoutEntry[],
  build?: BattleBuild,
): CompiledSkills {
  // Has to run first: a node without its prerequisite is refused here, before the tree is put
  // together from parent links.
  assertSkillBuild(
    rows,
    loadout.map(({ id, level }) => ({ nodeId: id, level })),
  );
  // Covers entries of level 0 too, so a wrong id is reported even if it is not learned. Afterwards
  // the lookups by id below can count on a row.
  for (const { id } of loadout) {
    const row = rows[id];
    if (!row) throw new Error(`技能节点 ${id} 不存在`);
    if (row.nodeType === BattleNodeType.Arcane)
      throw new Error('奥术应填写 arcaneLoadout，由波次获得，不能放入普通 skills');
  }
  // Filtering comes before equipment is applied, so bonus levels raise a learned node but cannot
  // teach one that has level 0.
  const learned = loadout
    .filter(({ level }) => level > 0)
    .map(({ id, level }) => learnNode(rows[id]!, level, build));
  const byRow = (a: LearnedNode, b: LearnedNode) => a.row.id - b.row.id;
  // The sorts work on fresh arrays from filter and map, so the learned list that each plan draws
  // from keeps its order.
  return {
    active: learned
      .filter(({ row }) => row.nodeType === BattleNodeType.Active)
      .map((root) => compilePlan(root, learned, rows, build))
      .sort((a, b) => b.config.id - a.config.id),
    passive: learned
      .filter(({ row }) => row.nodeType === BattleNodeType.Passive)
      .sort(byRow)
      .flatMap(({ operations }) => operations),
  };
}

function learnNode(row: CombatSkillConfig, allocated: number, build: BattleBuild | undefined): LearnedNode {
  const extra = build?.skillLevels[row.id] ?? 0;
  const level = allocated + extra;
  // The values are resolved at the raised level before equipment changes single parameters, so a
  // flat bonus is not scaled by level.
  const values = buildSkillValues(row, resolveSkillLevelParameters(row, level, extra).values, build);
  // All operations of the node point to the same values record.
  const operations = row.operations.map((operation) => {
    if (!isWordOf(BattleSkillOperation, operation.type))
      throw new Error(`尚未实现技能节点 ${row.id} 的 ${operation.type}`);
    return { nodeId: row.id, operation, values };
  });
  return { row, level, operations };
}

function compilePlan(
  root: LearnedNode,
  learned: readonly LearnedNode[],
  rows: ById<CombatSkillConfig>,
  build: BattleBuild | undefined,
): SkillPlan {
  const config = buildSkillConfig(root.row, build);
  // Checked on the changed config, since that is the executor the plan will carry.
  if (!isWordOf(BattleSkillExecutor, config.executor.key))
    throw new Error(`尚未实现 ${config.name} 的 ${config.executor.key}`);
  // Counts the steps up to the root, whose parent is 0. Each parent must have a row and the links
  // must not form a circle, or the recursion fails.
  const depthOf = ({ parentSkillId }: CombatSkillConfig): number =>
    parentSkillId === 0 ? 0 : 1 + depthOf(rows[parentSkillId]!);
  // Ordering by depth puts a parent's changes before those of its children, and the id settles
  // ties. Modifiers are applied in this order, so a different sort would change results wherever
  // additions, ratios and replacements meet.
  const tree = learned
    .filter(({ row }) => row.rootSkillId === config.id)
    .sort((a, b) => depthOf(a.row) - depthOf(b.row) || a.row.id - b.row.id);

  // Looked up for learned nodes alone, so a mechanic for an unlearned branch has no effect.
  const mechanics = tree.flatMap(({ row }) => build?.skillMechanics[row.id] ?? []);
  // The count starts at 1 for the hammer that the skill throws anyway; mechanics of other kinds
  // add 0.
  const hammers = mechanics.reduce(
    (count, mechanic) =>
      count + (mechanic.kind === BattleSkillMechanic.HammerVolley ? mechanic.extraCount : 0),
    1,
  );
  if (hammers > BATTLE_LIMITS.MaxProjectiles) throw new Error('同次落锤数量超过空间实体上限');

  // The last branch that changes the look of the skill.
  const branch = tree.findLast(({ row }) => row.parentSkillId === config.id && row.skillIcon !== '');
  return {
    config,
    level: root.level,
    displayIcon: branch?.row.skillIcon ?? config.skillIcon,
    nodeIds: Object.freeze(tree.map(({ row }) => row.id)),
    mechanics: Object.freeze(mechanics),
    operations: tree.flatMap(({ operations }) => operations),
  };
}

/** An argument's value: the number itself, or that of the level parameter which it names. */
export function skillOperationValue(
  { operation, values }: SkillPlanOperation,
  name: string,
  fallback = 0,
): number {
  // With args { duration: 'durationMs' } and values { durationMs: 3000 }, reading duration gives
  // 3000.
  const argument = operation.args[name];
  if (typeof argument === 'number') return argument;
  // Only a missing level value leads to the fallback; a stored 0 is kept.
  return typeof argument === 'string' ? (values[argument] ?? fallback) : fallback;
}
