import { createRole } from './newRole';
import type { Game, Role } from './role';

/** What outlives the server: all but the business of the moment. */
export function lastingParts({ game, battles, offeredGuides, followUps, repeats, ...lasting }: Role) {
  return lasting;
}

export type StoredRole = ReturnType<typeof lastingParts>;

const isPlain = (value: unknown) => Object.getPrototypeOf(value) === Object.prototype;

/** What a role did not have when it was stored, because the rules have grown since, it gets like a new one. */
export function restoreRole(game: Game, stored: StoredRole): Role {
  const fresh = createRole(game, stored.accountId, stored.heroId);
  const parts = Object.entries(stored).map(([name, part]) => {
    const before = fresh[name as keyof StoredRole];
    return [name, isPlain(part) ? { ...(before as object), ...(part as object) } : part];
  });
  return { ...fresh, ...Object.fromEntries(parts) };
}
