/*
 * Checks a stage before it runs and gives back a version with frozen actor copies. The player, the
 * wave enemies and the monster templates all take the same path: their build is compiled and
 * checked, then the copy keeps the compiled build's sources. The first fault throws, so no
 * half-prepared stage is returned.
 */
import { compileBattleBuild } from '../../rules/loadout/buildCompiler';
import { validateBattleBuildSkillValues } from '../../rules/loadout/buildModifiers';
import { validateAttackProfile } from '../attackProfile';
import type { BattleDefinition, SideScrollStageConfig, StageActorConfig } from '../definition';
import { readSideScrollStageConfig } from '../definitionValidation';
import { BattleEffect } from '../vocabulary';

/**
 * The stage with a checked, frozen copy of every actor. Its builds are compiled here only to find their
 * faults before anything spawns.
 */
export function prepareStage(definition: BattleDefinition): SideScrollStageConfig {
  const stage = readSideScrollStageConfig(definition);
  // Keyed by the config object itself, so a config used in several places ends up as one shared
  // copy.
  const copies = new Map<StageActorConfig, StageActorConfig>();
  const prepare = (config: StageActorConfig) => {
    const sources = checkBuild(config, definition, stage);
    const copy = copies.get(config) ?? freezeActor(config, sources);
    copies.set(config, copy);
    return copy;
  };

  const player = prepare(stage.player);
  const waves = stage.waves.map((wave) => ({ ...wave, enemies: wave.enemies.map(prepare) }));
  // Templates are checked in numeric order, 2 before 10.
  const templates = Object.entries(stage.monsters ?? {}).sort(([a], [b]) => Number(a) - Number(b));
  const monsters = Object.fromEntries(templates.map(([id, config]) => [id, prepare(config)]));
  // The keys are the configs from all three places, so a template that nobody has summoned yet
  // counts as well.
  const usesSkills = [...copies.keys()].some(({ skills, arcaneLoadout }) => skills || arcaneLoadout);
  if (usesSkills && !definition.combatConfig) throw new Error('Learned skills require combatConfig');
  return {
    ...stage,
    player,
    waves,
    ...(stage.monsters && { monsters }),
    ...(stage.arcanePickup && { arcanePickup: Object.freeze({ ...stage.arcanePickup }) }),
  };
}

/**
 * Summon effects need a template of the same stage. Only its existence is looked up, so templates
 * may summon each other without endless checking. A stage without templates rejects every summon.
 */
function checkBuild(
  { attackProfile, attributes, buildSources = [] }: StageActorConfig,
  { combatConfig }: BattleDefinition,
  { monsters = {} }: SideScrollStageConfig,
): StageActorConfig['buildSources'] {
  if (attackProfile) validateAttackProfile(attackProfile);
  const build = compileBattleBuild(attributes, buildSources, combatConfig);
  if (combatConfig) validateBattleBuildSkillValues(build, combatConfig);
  for (const { rule } of build.triggers) {
    for (const effect of rule.effects) {
      if (effect.kind === BattleEffect.Summon && !Object.hasOwn(monsters, effect.monsterId))
        throw new Error(`召唤模板 ${effect.monsterId} 不存在`);
    }
  }
  return build.sources;
}

/**
 * The freeze is shallow: the attack profile gets its own frozen copy, while other nested values,
 * such as the attributes, stay shared with the config passed in.
 */
const freezeActor = (
  config: StageActorConfig,
  buildSources: StageActorConfig['buildSources'],
): StageActorConfig =>
  Object.freeze({
    ...config,
    buildSources,
    ...(config.attackProfile && { attackProfile: Object.freeze({ ...config.attackProfile }) }),
  });
