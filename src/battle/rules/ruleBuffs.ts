/*
 * Supplies the pieces from which rules put together a buff instance: how it stacks, how long it
 * lasts, when it deals damage and which actions it blocks. The helpers read the tick context
 * without changing it, and their partial results are meant to be spread into one instance.
 */
import type { CombatantState } from '../sim/damageTypes';
import type { BattleTickContext } from '../sim/tickContext';
import {
  type BattleAction,
  BattleBuffBehavior,
  BattleBuffScope,
  BattleBuffStack,
  BattleBuffStrength,
  type BattleDamage,
} from '../sim/vocabulary';
import type { BattleBuffInstance, BuffStackPolicy } from './buffComponents';
import { getBuffIdDefinition } from './buffRegistry';
import type { CombatBuffConfig } from './combatConfig';
import { skillTicks } from './skillTicks';

/** A rule that applies its buff again renews it and leaves those of other sources alone. */
export const RENEWED_BY_SOURCE: BuffStackPolicy = Object.freeze({
  scope: BattleBuffScope.Source,
  stacking: BattleBuffStack.Refresh,
  strength: BattleBuffStrength.Latest,
  maximumStacks: 1,
});

type Timing = Pick<BattleBuffInstance, 'appliedTick' | 'expiresAt' | 'unroundedDurationTicks'>;

/**
 * Keeps the exact length beside the tick of expiry, since whole ticks lose the fraction: 50 ms at
 * 30 ticks a second are 1.5 ticks.
 */
export const lastingFor = ({ frame, ticksPerSecond }: BattleTickContext, durationMs: number): Timing => ({
  appliedTick: frame.tick,
  expiresAt: frame.tick + skillTicks(durationMs, ticksPerSecond),
  unroundedDurationTicks: (durationMs * ticksPerSecond) / 1000,
});

/** Damage once a second, for the first time after one second. */
export const damagingEverySecond = (
  { frame, ticksPerSecond }: BattleTickContext,
  damage: {
    readonly damageType: BattleDamage;
    readonly rawDamage: number;
    readonly sourceSnapshot: CombatantState;
  },
): Partial<BattleBuffInstance> => ({
  ...damage,
  nextTick: frame.tick + ticksPerSecond,
  intervalTicks: ticksPerSecond,
});

/**
 * The blocked actions come from the registry entry for the id, not from the configured row, and
 * anything but a control buff blocks none.
 */
export function blockedActionsOf({ id }: CombatBuffConfig): readonly BattleAction[] {
  const definition = getBuffIdDefinition(id);
  return definition.behavior === BattleBuffBehavior.Control ? definition.blockedActions : [];
}
