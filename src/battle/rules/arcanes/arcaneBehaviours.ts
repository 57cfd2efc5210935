/*
 * Turns the parsed parts of an arcane's row into a skill behaviour for the 'arcane' executor, or
 * throws a configuration error. Constant tables state what a skill type demands and translate the
 * row's numeric codes; the factory checks the row against them before it builds anything. The
 * non-null assertions in the result rest on those checks, so the checks must stay ahead of it.
 */
import {
  ArcaneDeliveryType,
  ArcaneSelectionType,
  BattleArcaneMode,
  type BattleBuffBehavior,
  type BattleDamage,
  BattleDelivery,
  BattleSelection,
} from '../../sim/vocabulary';
import { configError } from '../config/configIssues';
import type { SkillBehavior, SkillBehaviorInput } from '../config/skillParts';
import { getSkillParameterSchema } from '../config/skillSchemas';
import { isArcaneSkillType, resolveDamageTypeCode, SkillType } from '../config/skillTypes';

/**
 * Both demands are exact: a buff or channel that the type does not expect is refused just like a
 * missing one.
 */
interface ArcaneType {
  readonly mode: BattleArcaneMode;
  /** The behaviour of the one buff that the type binds; absent for none. */
  readonly buff?: BattleBuffBehavior;
  readonly hasChannel: boolean;
}

const ARCANE_TYPES: Readonly<Partial<Record<number, ArcaneType>>> = {
  [SkillType.ArcaneProjectile]: { mode: BattleArcaneMode.Projectile, hasChannel: true },
  [SkillType.ArcaneOnHitDot]: { mode: BattleArcaneMode.OnHitDot, buff: 'periodic-damage', hasChannel: true },
  [SkillType.ArcaneTargetBuff]: {
    mode: BattleArcaneMode.TargetBuff,
    buff: 'action-restriction',
    hasChannel: false,
  },
  [SkillType.ArcaneSelfBuff]: { mode: BattleArcaneMode.SelfBuff, buff: 'damage-immunity', hasChannel: false },
  [SkillType.ArcaneHeal]: { mode: BattleArcaneMode.Heal, hasChannel: false },
};

/**
 * A code absent from this table is refused when a row names it. The factory tests the looked-up
 * value for truth, so an entry must map to a truthy value.
 */
const DELIVERIES: Readonly<Partial<Record<number, BattleDelivery>>> = {
  [ArcaneDeliveryType.Homing]: BattleDelivery.Homing,
  [ArcaneDeliveryType.Instant]: BattleDelivery.Instant,
};

const SELECTIONS: Readonly<Partial<Record<number, BattleSelection>>> = {
  [ArcaneSelectionType.CurrentThenNearest]: BattleSelection.CurrentThenNearest,
  [ArcaneSelectionType.Random]: BattleSelection.Random,
};

interface ArcaneFlight {
  readonly delivery: BattleDelivery;
  readonly selection: BattleSelection;
}

/** How projectiles of each channel fly when their row does not say. */
export const ARCANE_DEFAULT_DELIVERY: Readonly<Record<BattleDamage, ArcaneFlight>> = {
  physical: { delivery: BattleDelivery.Homing, selection: BattleSelection.CurrentThenNearest },
  fire: { delivery: BattleDelivery.Homing, selection: BattleSelection.Random },
  frost: { delivery: BattleDelivery.Homing, selection: BattleSelection.Random },
  lightning: { delivery: BattleDelivery.Instant, selection: BattleSelection.Random },
  poison: { delivery: BattleDelivery.Homing, selection: BattleSelection.Random },
};

/** The status that a damage-over-time arcane of each channel must leave behind. */
const DOT_STATUS: Readonly<Partial<Record<BattleDamage, string>>> = { fire: 'burning', poison: 'poisoned' };

export function createArcaneSkillBehavior(input: SkillBehaviorInput): SkillBehavior {
  const { node, skillType, buffs, deliveryType, selectionType } = input;
  // TypeScript does not end control flow at a call to an unannotated const like this one, which is
  // why the first check below returns its result to narrow `type`, and later lines assert with
  // `!`.
  const fail = (reason: string): never => {
    throw configError(`奥术 ${node.id}: ${reason}`);
  };

  const type = isArcaneSkillType(skillType) ? ARCANE_TYPES[skillType] : undefined;
  // The arcane must be its own root: a node that hangs under a root of another skill type is
  // refused.
  if (!type || node.nodeType !== 'arcane' || input.rootSkillType !== skillType)
    return fail('类型与独立奥术根不匹配');
  const isProjectile = skillType === SkillType.ArcaneProjectile;
  const channel = resolveDamageTypeCode(input.damageType);
  const [buff] = buffs;
  // For a type without a buff, an empty list passes because both sides of the second comparison
  // are undefined. One buff on a heal fails on the count, 1 against 0.
  if (buffs.length !== (type.buff ? 1 : 0) || buff?.behavior !== type.buff)
    fail('关联 Buff 与奥术机制不匹配');
  if (deliveryType !== undefined && !(isProjectile && DELIVERIES[deliveryType]))
    fail('发射类型无效或不属于投射物奥术');
  if (selectionType !== undefined && !(isProjectile && SELECTIONS[selectionType]))
    fail('选敌类型无效或不属于投射物奥术');
  if (type.hasChannel !== (channel !== undefined)) fail('伤害通道与机制不匹配');
  // The earlier checks guarantee a channel and one buff here. Fire needs a buff tagged 'burning';
  // frost has no entry in the table and fails.
  if (type.mode === BattleArcaneMode.OnHitDot) {
    const status = DOT_STATUS[channel!];
    if (!status || !buff!.tags.includes(status)) fail('持续伤害通道与 Buff 不匹配');
  }

  // Delivery and selection fall back separately. A lightning projectile with neither code becomes
  // Instant and Random; if its row says just Homing, it keeps Random from the defaults.
  return {
    ...node,
    parameterSchema: getSkillParameterSchema(skillType, buffs, input),
    executor: {
      key: 'arcane',
      args: {
        mode: type.mode,
        ...(channel && { damageType: channel }),
        ...(isProjectile && {
          delivery: DELIVERIES[deliveryType!] ?? ARCANE_DEFAULT_DELIVERY[channel!].delivery,
          selection: SELECTIONS[selectionType!] ?? ARCANE_DEFAULT_DELIVERY[channel!].selection,
        }),
        ...(buff && { buffId: buff.id }),
        requiresAnimation: false,
      },
    },
    operations: [{ stage: 'build-cast', type: 'arcane', args: {} }],
  };
}
