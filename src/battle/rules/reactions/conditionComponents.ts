import { componentSlot } from '../../../engine/entities';
import type { CombatAttributeId } from '../../sim/attributes';
import type { BattleAttributeMode } from '../../sim/vocabulary';
import type { BoundCondition } from '../loadout/build';
import type { SkillLoadoutEntry } from '../skills/skillPlans';

/** What one conditional rule remembers on its actor. */
export interface ConditionState {
  readonly bound: BoundCondition;
  stacks: number;
  /** Qualifying hits in a row without a critical one. */
  consecutive: number;
  /** Tick at which the rule's window closes. */
  expiresAt: number;
  /** Whether a low-health rule applies now. */
  active: boolean;
}

export interface ConditionalAttributeModifier {
  readonly attributeId: CombatAttributeId;
  readonly mode: BattleAttributeMode;
  readonly value: number;
}

/** The conditional rules that are active for an actor, in build order. */
export class BattleConditionsComponent {
  static readonly slot = componentSlot('tavik.combat.conditions');

  readonly states: readonly ConditionState[];
  /** The attribute changes that the rules grant at present. */
  attributes: readonly ConditionalAttributeModifier[] = [];
  nextHealthCheckMs = 0;

  /** Only the loadout activates a rule; levels from equipment do not. */
  constructor(conditions: readonly BoundCondition[], loadout: readonly SkillLoadoutEntry[]) {
    const learned = new Set(loadout.filter(({ level }) => level > 0).map(({ id }) => id));
    this.states = conditions
      .filter(({ rule }) => rule.requiredSkillId === undefined || learned.has(rule.requiredSkillId))
      .map((bound) => ({ bound, stacks: 0, consecutive: 0, expiresAt: 0, active: false }));
  }
}
