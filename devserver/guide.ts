import { intToLong, numberToLong } from '../src/base/longValue';
import { FeatureId } from '../src/core/featureGates';
import { RedDotType } from '../src/core/redDots';
import type { t_red_point } from '../src/net/schema/player';
import { activityDots } from './activities';
import { bagPieces, canCompose } from './equipment';
import { hasNewMail } from './mail';
import { type Handlers, type Mirror, mirror } from './requests';
import type { Role } from './role';
import { freeProducts } from './shop';
import { canLearnSkill } from './skills';
import { claimableChests, isPassed } from './stageProgress';
import { TABLES } from './tables';
import { canLearnTalent } from './talents';

/** The finished groups. */
export type GuideState = Set<number>;

const FIRST_BATTLE = 1;
/** With which the hand teaches skills: a player who has mastered it already needs no lesson. */
const FIRST_SKILL = 10100;

/** Groups that begin where a battle ends, each with what its steps need. */
const AFTER_BATTLE: readonly (readonly [group: number, holds: (role: Role) => boolean])[] = [
  [2, (role) => bagPieces(role).length > 0],
  [3, (role) => bagPieces(role).length > 0],
  [4, (role) => isOpen(role, FeatureId.Talent) && canLearnTalent(role)],
  [5, (role) => isOpen(role, FeatureId.Skill) && canLearnSkill(role, [FIRST_SKILL])],
];

function trigger(role: Role, group: number): void {
  role.offeredGuides.add(group);
  role.followUps.push({ name: 'guide_trigger', body: { group } });
}

export function guideIntoGame(role: Role): void {
  if (!role.guide.has(FIRST_BATTLE)) trigger(role, FIRST_BATTLE);
}

/** At most one group a battle. What the player lets pass comes again in the next session, which alone takes it up. */
export function guideAfterBattle(role: Role): void {
  const next = AFTER_BATTLE.find(([group]) => !role.guide.has(group) && !role.offeredGuides.has(group));
  if (next?.[1](role)) trigger(role, next[0]);
}

const Condition = { Stage: 1, Level: 2 } as const;

function openFeatures(role: Role): number[] {
  const holds = (type: number, [value = 0]: readonly number[]) => {
    if (type === Condition.Stage) return isPassed(role, value);
    return type !== Condition.Level || role.profile.level >= value;
  };
  return [...TABLES.features.values()]
    .filter(({ id, open_type, open_args }) => holds(open_type, open_args) && !role.closedFeatures.has(id))
    .map(({ id }) => id);
}

export const isOpen = (role: Role, feature: FeatureId) => openFeatures(role).includes(feature);

const SHOWN = 2;
const HIDDEN = 1;

/** All dots that are on, by what they stand for. */
function shownDots(role: Role): Map<string, t_red_point> {
  const dots: (readonly [type: RedDotType, on: boolean, ...args: number[]])[] = [
    [RedDotType.Mail, hasNewMail(role)],
    [RedDotType.Skill, isOpen(role, FeatureId.Skill) && canLearnSkill(role)],
    [RedDotType.Talent, isOpen(role, FeatureId.Talent) && canLearnTalent(role)],
    [RedDotType.EquipmentCompose, canCompose(role)],
    ...freeProducts(role).map((id) => [RedDotType.ShopFree, true, id] as const),
    ...claimableChests(role).map(([stage, tier]) => [RedDotType.StageReward, true, stage, tier] as const),
    ...activityDots(role),
  ];
  return new Map(
    dots
      .filter(([, on]) => on)
      .map(([base_id, , ...args]) => [
        [base_id, ...args].join(':'),
        { base_id, args: args.map(numberToLong), status: SHOWN },
      ]),
  );
}

export const guideMirrors: readonly Mirror[] = [
  mirror(
    (role) => new Map(openFeatures(role).map((id) => [id, id])),
    ({ added, removed }, push) =>
      push('func_open_update', { update_list: added, close_list: removed.map(Number) }),
  ),
  mirror(shownDots, ({ added, removed }, push) => {
    const hidden = removed.map((key) => {
      const [base_id, ...args] = String(key).split(':').map(Number);
      return { base_id, args: args.map(intToLong), status: HIDDEN };
    });
    push('red_point_update', { update_list: [...added, ...hidden] });
  }),
];

export const guideHandlers = {
  func_open_info: (role) => ({ open_list: openFeatures(role) }),
  red_point_info: (role) => ({ list: [...shownDots(role).values()] }),
  guide_info: ({ guide }) => ({ group_list: [...guide] }),

  /** A group is finished with its last step. */
  guide_step_finish({ guide }, { group = 0, step = 0 }) {
    const steps = [...TABLES.guideSteps.values()].filter((row) => row.group === group);
    if (steps.length > 0 && steps.every((row) => row.step <= step)) guide.add(group);
    return { ret: 1 };
  },
} satisfies Handlers;
