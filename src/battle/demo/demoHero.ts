/*
 * Table ids and levels of the hero that `DemoBattle` uses when it is given no other.
 */
import type { DemoHero } from './demoStage';

export const DEMO_HERO: DemoHero = {
  level: 12,
  equipment: [11051, 12051, 13051, 14051, 15051],
  skills: [
    [10100, 3],
    [10110, 1],
    [10300, 2],
    [10500, 2],
    [10700, 1],
    [10800, 2],
  ],
  arcanes: [101, 106, 107, 105, 102, 103, 108, 104],
};
