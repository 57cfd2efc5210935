/*
 * Builds battle definitions from the monster tables and a fixed hero, so that a fight can be
 * staged with the game's models and attacks but with strength chosen here. Monsters made by one
 * function go into the waves given to the other, which adds the hero and the combat configuration
 * for the requested skills and arcanes. The font loader stands apart and has to be awaited before
 * its result goes to a view.
 */
import monsterRows from '../../data/base_monster.json';
import attackRows from '../../data/base_monster_attack.json';
import { assets, FontAsset } from '../../engine/assets';
import type { AttackProfile } from '../sim/attackProfile';
import type { BattleDefinition, SideScrollStageConfig, StageActorConfig } from '../sim/definition';
import { combatConfigFor } from '../testBattle';
import { testActor, testAttributes, testDefinition } from '../testStage';

// Fights with the game's own figures, for tests, measurements and for looking at.

export const HERO_SKELETON = 'spine/role/juese001/skeleton';

type MonsterId = keyof typeof monsterRows;

/** A monster of the table with strength for a short fight. */
export function testMonster(id: MonsterId, more: Partial<StageActorConfig> = {}): StageActorConfig {
  const { name, model, model_size, atk_effect } = monsterRows[id];
  // Matches the `id` field, not the key in the table. Without a match `attackProfile` stays
  // undefined, the range falls to 60 and the spread below adds no such field.
  const row = Object.values(attackRows).find((attack) => attack.id === atk_effect);
  const attackProfile = row && {
    delivery: row.delivery as AttackProfile['delivery'],
    damageType: row.damage_type as AttackProfile['damageType'],
    multiplierBasisPoints: row.multiplier,
    width: row.width,
    height: row.height,
    projectileSpeed: row.projectile_speed,
    groundOnly: row.ground_only,
    effectKey: row.effect_prefab,
  };
  const far = attackProfile?.delivery === 'projectile';
  return testActor({
    displayName: name,
    prefabKey: `spine/enemy/${model}/skeleton`,
    modelSize: model_size,
    level: 4,
    attributes: testAttributes({
      Health: 900,
      MinimumAttack: 30,
      MaximumAttack: 50,
      AttackSpeed: 8000,
      MovementSpeed: 180,
      AttackRange: far ? 320 : 60,
    }),
    entry: { kind: 'ground', side: 1, ranged: false },
    ...(attackProfile && { attackProfile }),
    ...more,
  });
}

interface TestFight {
  readonly waves: SideScrollStageConfig['waves'];
  readonly skillIds?: readonly number[];
  readonly arcanes?: readonly number[];
  /**
   * Spread last and one level deep: `attributes` given here replace the whole set, so Health 9000
   * and the attack of 120 to 180 are lost, not merged.
   */
  readonly hero?: Partial<StageActorConfig>;
}

export function fightDefinition({ waves, skillIds = [], arcanes = [], hero }: TestFight): BattleDefinition {
  const player = testActor({
    displayName: '守灯人',
    prefabKey: HERO_SKELETON,
    level: 12,
    spawnX: 2400,
    attributes: testAttributes({
      Health: 9000,
      MinimumAttack: 120,
      MaximumAttack: 180,
      AttackSpeed: 13000,
      CriticalChance: 2500,
      CriticalDamage: 8000,
      LifeSteal: 300,
    }),
    weaponType: 'sword',
    skills: skillIds.map((id) => ({ id, level: 1 })),
    arcaneLoadout: arcanes,
    ...hero,
  });
  return testDefinition(
    { stageTitle: '幽暗墓道', player, waves },
    { infiniteHorizontal: true, combatConfig: combatConfigFor([...skillIds, ...arcanes]) },
  );
}

/** The font of combat text, as the battle screen has it. */
export async function loadPopupFont(): Promise<FontAsset> {
  const bundle = await assets.loadBundle('resources');
  // These two are only waited for, not returned; if either fails to load, the whole call rejects.
  await Promise.all(['font/text-500', 'font/text-700'].map((path) => bundle.load(path, FontAsset)));
  return bundle.load('font/text-900', FontAsset);
}
