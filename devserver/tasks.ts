/*
 * Adds what a player did to the battle pass tasks of that kind, and reads the progress back.
 */
import type { Role } from './role';
import { TABLES } from './tables';

/** What tasks of the battle pass count. */
export const TaskKind = {
  PassStage: 1,
  Kill: 2,
  Dungeon: 3,
  LearnTalent: 4,
  Strengthen: 5,
  SpendStamina: 6,
  Decompose: 7,
  Login: 8,
  OpenChest: 9,
  Compose: 10,
} as const;

export const taskProgress = ({ activities }: Pick<Role, 'activities'>, task: number) =>
  activities.progress.get(task) ?? 0;

export function countTask(role: Pick<Role, 'activities'>, kind: number, times = 1): void {
  // With args [4, 10] and a progress of 8, five more talents give 10, not 13.
  for (const { id, args } of TABLES.passTasks.values())
    if (args[0] === kind) role.activities.progress.set(id, Math.min(args[1], taskProgress(role, id) + times));
}
