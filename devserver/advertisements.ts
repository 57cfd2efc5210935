/*
 * Keeps a role's advertisement counts and works out what is left of each allowance.
 */
import type { Role } from './role';
import { TABLES } from './tables';

export interface AdvertisementState {
  /** Watched today, by advertisement. */
  readonly watched: Map<number, number>;
  total: number;
}

export const newAdvertisements = (): AdvertisementState => ({ watched: new Map(), total: 0 });

/** Makes the next strengthening likelier. */
export const STRENGTH_ADVERTISEMENT = 5;

/**
 * Unknown ids are allowed 0 times, so none are left.
 */
export const advertisementsLeft = ({ advertisements }: Role, id: number) =>
  (TABLES.advertisements.get(id)?.times ?? 0) - (advertisements.watched.get(id) ?? 0);
