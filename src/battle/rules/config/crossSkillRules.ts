/*
 * Checks and completes operations whose args depend on levelled parameters or on other skills. An
 * operation type can have a completion, which throws on a fault, returns args to merge into the
 * operation, or returns nothing when it has only checked. Completions read from the skills passed
 * in and not from those already completed, so the order of processing does not affect the result.
 * The input is left unchanged; altered skills and operations are new objects.
 */
import { COMBAT_PERCENT_SCALE } from '../../sim/vocabulary';
import type { CombatBuffConfig, CombatSkillConfig, ConfigArgs, SkillOperationConfig } from './combatConfig';
import { configError } from './configIssues';
import { requirePositiveId } from './designRow';
import { resolveSkillParameterValue } from './skillTable';

type Skills = Readonly<Record<number, CombatSkillConfig>>;

/** What an operation's args take from the skills that it builds on; nothing when they stay as they are. */
type Completion = (skill: CombatSkillConfig, args: ConfigArgs, skills: Skills) => ConfigArgs | undefined;

/** Checks the operations that lean on other skills, and fills in what follows from those. */
export function applyCrossSkillRules(
  skills: Skills,
  buffs: Readonly<Record<number, CombatBuffConfig>>,
  mode: 'all' | 'selected',
): Record<number, CombatSkillConfig> {
  const completed: Record<number, CombatSkillConfig> = {};
  // With ascending ids, the fault of the lowest faulty skill is the one thrown.
  for (const skill of Object.values(skills).sort((a, b) => a.id - b.id)) {
    const operations = skill.operations.map((operation) => {
      const added = COMPLETIONS[operation.type]?.(skill, operation.args, skills);
      // Any skill may provide the status, so its absence proves a fault only when the whole table
      // is given.
      if (mode === 'all') checkRequiredStatus(skill, operation.args, skills, buffs);
      // The derived args are spread last and win over args of the same name.
      return added ? { ...operation, args: { ...operation.args, ...added } } : operation;
    });
    completed[skill.id] = { ...skill, operations };
  }
  return completed;
}

const COMPLETIONS: Readonly<Partial<Record<string, Completion>>> = {
  'modify-hit-pattern': (skill, args, skills) => {
    if (args.slot !== 'fissure' || args.field !== 'width') return;
    // The width to enlarge comes from an earlier skill under the same root. With no such skill
    // there is no base, and with two it would be ambiguous, so both cases throw.
    const areas = prerequisitesOf(skill, skills).filter(
      (earlier) =>
        earlier.rootSkillId === skill.rootSkillId &&
        hasOperation(earlier, ({ type, args }) => type === 'add-area-damage' && args.slot === 'fissure'),
    );
    const [area] = areas;
    if (!area || areas.length > 1)
      throw configError(`技能 ${skill.id} 的范围强化需要前置链中唯一的裂隙范围类型`);
    // The base is read at level 1 of the area skill; what varies below is the level of the skill
    // that widens it.
    const width = valueAt(area, 'width', 1);
    return {
      expectedWidthsByLevel: levelsOf(skill).map((level) => {
        // If the scale is 10000, a width of 250 and a bonus of 1500 give 250 × 11500 = 2875000,
        // then 287.5, floored to 287. Checking the product before dividing matters, because past
        // the safe range the floor could be off.
        const factor = COMBAT_PERCENT_SCALE + valueAt(skill, 'fissureWidthBonusBasisPoints', level);
        const product = width * factor;
        if (!Number.isSafeInteger(factor) || !Number.isSafeInteger(product))
          throw configError(`技能 ${skill.id} 派生宽度的中间计算超出安全整数范围`);
        const widened = Math.floor(product / COMBAT_PERCENT_SCALE);
        if (widened <= 0) throw configError(`技能 ${skill.id} 派生宽度超出安全整数范围`);
        return widened;
      }),
      heightUnchanged: valueAt(area, 'height', 1),
    };
  },

  'modify-cast': (skill, args, skills) => {
    if (args.slot !== 'extra-charge-hits') return;
    const providers = prerequisitesOf(skill, skills);
    // Unlike the fissure case, the provider may have another root and there may be several.
    if (!providers.some((earlier) => hasOperation(earlier, ({ type }) => type === 'add-charge-hits')))
      throw configError(`技能 ${skill.id} 的追加冲撞强化需要前置链提供追加冲撞`);
    return;
  },

  pull: (_skill, args) => {
    const kept = args.minimumFinalCenterDistance;
    // Both formulas are written with one distance, so the two args must agree. Keeping 100, with
    // an original distance of 250 and a limit of 200, the move is min(150, 200) = 150 and max(100,
    // 50) = 100 remains.
    if (args.skipWhenCenterDistanceLessThan !== kept)
      throw configError('牵引的不牵引距离必须与最终保留距离一致');
    return {
      actualMoveFormula: `min(originalDistance-${kept},pullLimit)`,
      finalDistanceFormula: `max(${kept},originalDistance-pullLimit)`,
    };
  },

  'apply-buff': (skill, args) => {
    if (args.rawDamageRatioParameter === undefined) return;
    const interval = requirePositiveId(args.tickIntervalMs, `技能 ${skill.id} tickIntervalMs`);
    const firstTick = requirePositiveId(args.firstTickDelayMs, `技能 ${skill.id} firstTickDelayMs`);
    // Every level is checked because the duration may change with it. At an interval of 1000, a
    // duration of 3000 passes and 3500 fails with 500 left over. A first tick exactly at the end
    // is accepted.
    for (const level of levelsOf(skill)) {
      const duration = valueAt(skill, 'durationMs', level);
      if (duration <= 0 || duration % interval !== 0)
        throw configError(`技能 ${skill.id} 在 ${level} 级的持续时间必须包含整数次跳伤`);
      if (firstTick > duration)
        throw configError(`技能 ${skill.id} 在 ${level} 级的首跳必须发生在持续时间内`);
    }
    return;
  },
};

/** A bonus against burning targets is worth nothing if no skill of its channel sets anybody on fire. */
function checkRequiredStatus(
  skill: CombatSkillConfig,
  { requiredTargetBuffTag: status, damageType }: ConfigArgs,
  skills: Skills,
  buffs: Readonly<Record<number, CombatBuffConfig>>,
): void {
  if (status === undefined) return;
  // The search covers all skills, the dependent one included. It relies on buffs holding each buff
  // that a matching operation names.
  const provides = ({ type, args }: SkillOperationConfig) =>
    type === 'apply-buff' &&
    args.damageType === damageType &&
    buffs[args.buffId as number]!.tags.includes(status as string);
  if (!Object.values(skills).some((other) => hasOperation(other, provides)))
    throw configError(`技能 ${skill.id} 依赖 ${status}，但没有同伤害类型 Buff 提供此标签`);
}

const hasOperation = (skill: CombatSkillConfig, test: (operation: SkillOperationConfig) => boolean) =>
  skill.operations.some(test);

const levelsOf = (skill: CombatSkillConfig) =>
  Array.from({ length: skill.maxLevel }, (_, index) => index + 1);

/** Every skill that has to be learned before this one. */
function prerequisitesOf(skill: CombatSkillConfig, skills: Skills): CombatSkillConfig[] {
  const found = new Set<CombatSkillConfig>();
  const visit = (ids: readonly number[]) => {
    for (const id of ids) {
      const earlier = skills[id];
      if (!earlier) throw configError(`技能 ${skill.id} 缺少前置技能 ${id}`);
      // Handles prerequisites shared by two branches and ends cycles. In a cycle the starting
      // skill itself can appear in the result.
      if (found.has(earlier)) continue;
      found.add(earlier);
      visit(earlier.prerequisiteIds);
    }
  };
  visit(skill.prerequisiteIds);
  return [...found];
}

/**
 * A missing parameter is a fault and is never read as 0.
 */
function valueAt(skill: CombatSkillConfig, key: string, level: number): number {
  const parameter = skill.parameters.find((candidate) => candidate.key === key);
  if (!parameter) throw configError(`技能 ${skill.id} 缺少 ${key}`);
  return resolveSkillParameterValue(parameter, level);
}
