import { wholeTicks } from '../../sim/battleClock';
import type { CombatantState } from '../../sim/damage/damageTypes';
import type { BattleTickContext } from '../../sim/tickContext';
import { type BattleAction, BattleBuffBehavior, type BattleDamage } from '../../sim/vocabulary';
import type { CombatBuffConfig } from '../config/combatConfig';
import type { BattleBuffInstance } from './buffComponents';
import { getBuffSkillBinding } from './buffRegistry';

// What the skills, arcanes and rules that apply buffs fill in alike.

type Timing = Pick<BattleBuffInstance, 'appliedTick' | 'expiresAt' | 'unroundedDurationTicks'>;

/** From now on for this long. */
export const lastingFor = ({ frame, ticksPerSecond }: BattleTickContext, durationMs: number): Timing => ({
  appliedTick: frame.tick,
  expiresAt: frame.tick + wholeTicks(durationMs, ticksPerSecond),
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

/** What a control keeps its holder from; nothing for any other buff. */
export function blockedActionsOf(config: CombatBuffConfig): readonly BattleAction[] {
  const binding = getBuffSkillBinding(config);
  return binding.behavior === BattleBuffBehavior.Control ? binding.blockedActions : [];
}
