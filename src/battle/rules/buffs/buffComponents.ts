import { componentSlot } from '../../../engine/entities';
import type { CombatAttributeRecord } from '../../sim/attributes';
import type { CombatantState } from '../../sim/damage/damageTypes';
import {
  type BattleAction,
  type BattleBuffScope,
  type BattleBuffStack,
  type BattleBuffStrength,
  type BattleDamage,
  BattleWeapon,
} from '../../sim/vocabulary';
import type { CombatBuffConfig } from '../config/combatConfig';

/** How a new buff meets those of the same id that the actor already has. */
export interface BuffStackPolicy {
  readonly scope: BattleBuffScope;
  readonly stacking: BattleBuffStack;
  readonly strength: BattleBuffStrength;
  /** Counts under "independent" only. */
  readonly maximumStacks: number;
}

/** What an arcane's buff gives its holder besides its own behaviour, in basis points. */
export interface ArcaneLinkedEffects {
  readonly incomingDamageBonus?: number;
  readonly immunityReflection?: number;
  readonly negativeImmunityChance?: number;
}

export interface BattleBuffInstance {
  readonly config: CombatBuffConfig;
  readonly runtimeName: string;
  readonly sourceId: number;
  /** The skill node, arcane or rule that applied it; 0 for none. */
  readonly nodeId: number;
  /** Identity for the scope "source" when it is not source and node. */
  readonly sourceKey?: string;
  readonly appliedTick: number;
  /** Absent: permanent. */
  readonly expiresAt?: number;
  /** The duration before it was rounded up to whole ticks. */
  readonly unroundedDurationTicks?: number;
  /** Basis points, or an amount for flat attribute buffs; 0 where it means nothing. */
  readonly strength: number;
  readonly blockedActions: readonly BattleAction[];
  readonly weaponType?: BattleWeapon;
  /** In place of the behaviour's own. */
  readonly policy?: BuffStackPolicy;
  readonly arcaneLinkedEffects?: ArcaneLinkedEffects;

  // Damage over time.
  nextTick?: number;
  readonly intervalTicks?: number;
  /** Last tick at which damage may still fall due; set when the buff is applied. */
  readonly periodicUntilTick?: number;
  readonly sourceSnapshot?: CombatantState;
  readonly damageType?: BattleDamage;
  readonly rawDamage?: number;
}

export class BattleBuffsComponent {
  static readonly slot = componentSlot('tavik.combat.buffs');

  /** In the order of application; a change of the set makes a new list. */
  instances: readonly BattleBuffInstance[] = [];

  constructor(
    /** The actor's attributes without any buff. */
    readonly baseAttributes: CombatAttributeRecord,
    readonly weaponType: BattleWeapon = BattleWeapon.None,
  ) {}
}
