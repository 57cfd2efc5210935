import {
  BattleBuffBehavior,
  BattleBuffScope,
  BattleBuffStack,
  BattleBuffStrength,
} from '../../sim/vocabulary';
import type { BuffStackPolicy } from './buffComponents';

const policy = (
  scope: BattleBuffScope,
  stacking: BattleBuffStack,
  strength: BattleBuffStrength,
): BuffStackPolicy => Object.freeze({ scope, stacking, strength, maximumStacks: 1 });

const STRONGEST_ON_TARGET = policy(
  BattleBuffScope.Target,
  BattleBuffStack.Refresh,
  BattleBuffStrength.Strongest,
);
const ONE_PER_SOURCE = policy(BattleBuffScope.Source, BattleBuffStack.Replace, BattleBuffStrength.Latest);

/** A rule that applies its buff again renews it and leaves those of other sources alone. */
export const RENEWED_BY_SOURCE = policy(
  BattleBuffScope.Source,
  BattleBuffStack.Refresh,
  BattleBuffStrength.Latest,
);

/** How a buff stacks when its application does not say otherwise. */
export const BATTLE_BUFF_POLICIES: Readonly<Record<BattleBuffBehavior, BuffStackPolicy>> = Object.freeze({
  [BattleBuffBehavior.Dot]: policy(
    BattleBuffScope.Instance,
    BattleBuffStack.Ignore,
    BattleBuffStrength.Latest,
  ),
  [BattleBuffBehavior.Control]: STRONGEST_ON_TARGET,
  [BattleBuffBehavior.Vulnerability]: STRONGEST_ON_TARGET,
  [BattleBuffBehavior.Slow]: STRONGEST_ON_TARGET,
  [BattleBuffBehavior.HealingProhibition]: STRONGEST_ON_TARGET,
  [BattleBuffBehavior.Invincible]: STRONGEST_ON_TARGET,
  [BattleBuffBehavior.Attribute]: ONE_PER_SOURCE,
  [BattleBuffBehavior.Weapon]: ONE_PER_SOURCE,
  [BattleBuffBehavior.NegativeImmunity]: ONE_PER_SOURCE,
});

/** While a caster's damage over time runs, the same arcane adds nothing to it. */
export const ARCANE_DOT_POLICY: BuffStackPolicy = policy(
  BattleBuffScope.Source,
  BattleBuffStack.Ignore,
  BattleBuffStrength.Latest,
);
