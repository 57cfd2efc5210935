import type { DemoHero } from './demoStage';

export const DEMO_HERO: DemoHero = {
  level: 16,
  equipment: [11031, 12031, 13031, 14031, 15031],
  skills: [
    [10100, 3],
    [10110, 1],
    [10300, 2],
    [10500, 2],
    [10700, 2],
    [10720, 1],
    [10800, 2],
  ],
  arcanes: [101, 102, 103, 104, 105, 106, 107, 108],
};
