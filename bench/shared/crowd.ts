import type { BattleDefinition } from '../../src/battle/sim/definition';
import { testAttributes } from '../../src/battle/testStage';
import { fightDefinition, testMonster } from '../../src/battle/view/testFight';

export const ENEMIES = 40;
const BATCH = 8;
export const MODELS = ['2001', '2002', '2003', '2005', '2007', '2008'] as const;

/** Nobody dies, so that each frame has as much to show as the one before. */
export const crowd = (): BattleDefinition =>
  fightDefinition({
    waves: [
      {
        enemies: Array.from({ length: ENEMIES }, (_, i) =>
          testMonster(MODELS[i % MODELS.length]!, {
            attributes: testAttributes({ Health: 90000, MinimumAttack: 1, MaximumAttack: 2 }),
            entry: { kind: 'ground', side: i % 2 ? -1 : 1, ranged: false },
            // Those of a batch come one after the other; so all are there after the first second.
            spawnBatchIndex: 1 + Math.floor(i / BATCH),
          }),
        ),
      },
    ],
    skillIds: [10100, 10300, 10500, 10600, 10700],
    arcanes: [101, 102, 103],
    hero: {
      attributes: testAttributes({
        Health: 90000,
        MinimumAttack: 5,
        MaximumAttack: 9,
        AttackSpeed: 15000,
        CriticalChance: 2000,
      }),
    },
  });
