/*
 * Keeps three separate skill pages per role and decides what may be learned on them. `obstacle`
 * holds the rules; an upgrade and the question whether any skill can be learned both go through
 * it, after `isLearnable` has sorted out ids it could not look up. Spent points are not stored but
 * summed from the levels, so deleting skills from a page is all a reset has to do. The mirror
 * sends changed pages whole.
 */
import { text } from '../src/core/text/text';
import type { t_skill_page } from '../src/net/schema/player';
import { amountOf, SKILL_POINT } from './goods';
import { type Handlers, type Mirror, mirror, refuseIf, required } from './requests';
import type { Role } from './role';
import { TABLES } from './tables';

export interface SkillState {
  activePage: number;
  /** For each of the three pages, levels by skill. */
  readonly pages: ReadonlyMap<number, Map<number, number>>;
}

const PAGES = [1, 2, 3];
const ALL = 0;

/**
 * Every page gets its own map with the given skills at level 1, so raising one on a page leaves
 * the others alone.
 */
export const newSkills = (learned: readonly number[]): SkillState => ({
  activePage: 1,
  pages: new Map(PAGES.map((page) => [page, new Map(learned.map((skill) => [skill, 1]))])),
});

export const learnedSkills = ({ skills }: Role): ReadonlyMap<number, number> =>
  skills.pages.get(skills.activePage)!;

/**
 * Each level costs one point, the first included. Levels 3 and 2 make 5 used points.
 */
const usedPoints = (page: ReadonlyMap<number, number>) =>
  [...page.values()].reduce((sum, level) => sum + level, 0);

const pageRecord = ([page_id, levels]: readonly [number, Map<number, number>]): t_skill_page => ({
  page_id,
  used_points: usedPoints(levels),
  skill_list: [...levels].map(([id, lv]) => ({ id, lv })),
});

/** Why the skill cannot be learned or raised; nothing when it can. */
function obstacle(role: Role, page: ReadonlyMap<number, number>, skillId: number): string | undefined {
  // The order of the checks decides which reason the player reads when several apply.
  const { max_level, unlock_points, parent_skill_id, exclusive_group_id } = TABLES.skills.get(skillId)!;
  const { level } = role.profile;
  if ((page.get(skillId) ?? 0) >= max_level) return text('skill_maxed');
  if (level < unlock_points) return text('skill_need_level', { level: unlock_points, current: level });
  if (parent_skill_id && !page.has(parent_skill_id))
    return text('skill_need_parent', { name: TABLES.skills.get(parent_skill_id)!.name });
  // Only groups above 0 exclude; otherwise all skills without a group would be each other's
  // rivals. The skill itself is left out, or it could never be raised past level 1.
  const rival = [...page.keys()].find(
    (id) =>
      id !== skillId &&
      exclusive_group_id > 0 &&
      TABLES.skills.get(id)!.exclusive_group_id === exclusive_group_id,
  );
  if (rival) return text('skill_exclusive', { name: TABLES.skills.get(rival)!.name });
  // The points owned are compared with those used on this page alone, so each page can spend the
  // full amount. With 5 owned and 5 used nothing more can be learned; with 6 owned one level can.
  return amountOf(role, SKILL_POINT) > usedPoints(page) ? undefined : text('skill_no_points');
}

const PASSIVE = 303;
/** Passive skills are attributes of the hero. */
export const isPassive = (id: number) => TABLES.skills.get(id)!.skill_type === PASSIVE;

const ARCANES = 401;
/**
 * An unknown id counts as 401 and so is not learnable, which spares `obstacle` a missing row.
 */
const isLearnable = (id: number) => (TABLES.skills.get(id)?.skill_type ?? ARCANES) < ARCANES;

/** Whether a point waits for a skill that can take it: any, or one of these. */
export const canLearnSkill = (role: Role, ids: Iterable<number> = TABLES.skills.keys()) =>
  [...ids].some((id) => isLearnable(id) && !obstacle(role, learnedSkills(role), id));

/**
 * Without a number page 0 is looked up, which does not exist.
 */
const pageOf = (role: Role, page: number | undefined) => required(role.skills.pages.get(page ?? 0));

export const skillMirrors: readonly Mirror[] = [
  mirror(
    ({ skills }) => new Map([...skills.pages].map((page) => [page[0], pageRecord(page)])),
    ({ updated }, push) => push('skill_update', { page_list: updated }),
  ),
];

export const skillHandlers = {
  skill_info: ({ skills }) => ({ page_id: skills.activePage, page_list: [...skills.pages].map(pageRecord) }),

  skill_upgrade(role, { page_id, skill_id = 0 }) {
    const page = pageOf(role, page_id);
    refuseIf(!isLearnable(skill_id), text('skill_config_invalid'));
    const reason = obstacle(role, page, skill_id);
    refuseIf(reason, reason!);
    page.set(skill_id, (page.get(skill_id) ?? 0) + 1);
    return { ret: 1 };
  },

  /** Stage 0 means everything, -1 the passives, any other that stage and all above it. */
  skill_reset(role, { page_id, stage = ALL }) {
    const page = pageOf(role, page_id);
    for (const id of [...page.keys()]) {
      const own = TABLES.skills.get(id)!.stage;
      // Resetting stage 2 deletes stages 2 and 3 but keeps 1 and -1; resetting -1 deletes only -1,
      // as the comparison with higher stages needs a positive one.
      if (stage === ALL || own === stage || (stage > 0 && own > stage)) page.delete(id);
    }
    return { ret: 1 };
  },

  skill_switch(role, { page_id = 0 }) {
    // Called for its check alone. `learnedSkills` relies on the active page being there, so the
    // number must not be stored before.
    pageOf(role, page_id);
    role.skills.activePage = page_id;
    return { ret: 1, page_id };
  },
} satisfies Handlers;
