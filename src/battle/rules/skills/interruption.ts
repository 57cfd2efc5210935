import type { Entity } from '../../../engine/entities';
import { BattleBasicAttackComponent } from '../../sim/components';
import { BattleSkillsComponent } from './skillComponents';

/** Ends whatever an actor was doing when something moved it; it may act again at once. */
export function interruptActions(actor: Entity, tick: number): void {
  const attack = actor.get(BattleBasicAttackComponent);
  if (attack) attack.active = null;
  const skills = actor.get(BattleSkillsComponent);
  if (!skills) return;
  skills.cast = null;
  skills.action = null;
  skills.repeatReleases = [];
  skills.lockedUntil = tick;
}
