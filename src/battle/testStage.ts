import { CombatAttributeId, type CombatAttributeRecord, createCombatAttributes } from './sim/attributes';
import type { BattleDefinition, SideScrollStageConfig, StageActorConfig } from './sim/definition';

// Small stages for tests: a hero and whatever enemies a test wants.

type AttributeName = keyof typeof CombatAttributeId;

const BASE: Partial<Record<AttributeName, number>> = {
  MinimumAttack: 100,
  MaximumAttack: 100,
  Health: 1000,
  AttackSpeed: 10000,
  MovementSpeed: 300,
  AttackRange: 60,
};

export const testAttributes = (values: Partial<Record<AttributeName, number>> = {}): CombatAttributeRecord =>
  createCombatAttributes(
    Object.entries({ ...BASE, ...values }).map(([name, value]) => ({
      id: CombatAttributeId[name as AttributeName],
      value,
    })),
  );

export const testActor = (more: Partial<StageActorConfig> = {}): StageActorConfig => ({
  displayName: 'Ghoul',
  prefabKey: 'ghoul',
  level: 10,
  spawnX: 1200,
  attributes: testAttributes(),
  ...more,
});

export const testDefinition = (
  stage: Partial<SideScrollStageConfig> = {},
  more: Partial<BattleDefinition> = {},
): BattleDefinition => ({
  stageId: 7,
  worldWidth: 6480,
  worldHeight: 1280,
  ...more,
  payload: {
    kind: 'side-scroll-v1',
    stageTitle: 'Crypt',
    laneY: 560,
    interWaveDelayTicks: 0,
    player: testActor({ displayName: 'Hero', prefabKey: 'hero', spawnX: 1000 }),
    waves: [{ enemies: [testActor()] }],
    ...stage,
  },
});
