import type { BuildContribution } from '../rules/loadout/build';
import type { BattleDefinition, StageActorConfig } from '../sim/definition';
import { readSideScrollStageConfig } from '../sim/definitionValidation';
import { BattleContribution } from '../sim/vocabulary';

// An effect is named by the skeleton that draws it, or by its prefab, as monsters' attacks do.

/** For the hero's side, when an attack names no effect of its own. */
export const SPINE_ATTACK_EFFECT = 'spine/effect/skill_atk/skeleton';
export const SPINE_SHIELD_EFFECT = 'spine/effect/buff_9998/skeleton';

const PREFAB_FOLDER = 'prefab/effects/';

/** Of a skill, or of one node of its tree. */
export const spineSkillEffectKey = (id: number): string => `spine/effect/skill_${id}/skeleton`;
export const spineWindupEffectKey = (key: string): string => key.replace('/skeleton', '_xuli/skeleton');
export const spineBuffEffectKey = (buffEffect: string): string => `spine/effect/${buffEffect}/skeleton`;
/** The prefab that says how an effect is placed. */
export const spineEffectPrefabKey = (key: string): string =>
  key.startsWith(PREFAB_FOLDER) ? key : PREFAB_FOLDER + key.split('/')[2];

/** Prefabs store the number. */
export enum SpineEffectChannel {
  /** The action itself. */
  Primary = 0,
  /** The cracked ground where a leap lands, in addition to the strike. */
  Fissure = 1,
}

/** Where on an actor a buff stands; prefabs store the number. */
export enum SpineBuffAnchor {
  Feet = 0,
  Body = 1,
  Head = 2,
}

/** The effect of the deepest learned node that has one, the skill's own last. */
export function resolveSpineEffectKey(
  skillId: number | undefined,
  nodeIds: readonly number[] | undefined,
  accept: (key: string) => boolean,
): string | undefined {
  if (skillId === undefined) return accept(SPINE_ATTACK_EFFECT) ? SPINE_ATTACK_EFFECT : undefined;
  return [skillId, ...(nodeIds ?? [])].map(spineSkillEffectKey).findLast(accept);
}

/** The player, all enemies and all monsters that may be called. */
export function actorsOf(definition: BattleDefinition): StageActorConfig[] {
  const { player, waves, monsters = {} } = readSideScrollStageConfig(definition);
  return [player, ...waves.flatMap(({ enemies }) => enemies), ...Object.values(monsters)];
}

/** Everything that a battle may show, whether or not it has been drawn. */
export function spineBattleEffectCandidates(definition: BattleDefinition): string[] {
  const keys = new Set([SPINE_ATTACK_EFFECT, SPINE_SHIELD_EFFECT]);
  for (const { buffEffect } of Object.values(definition.combatConfig?.buffs ?? {}))
    if (buffEffect) keys.add(spineBuffEffectKey(buffEffect));
  for (const key of actorsOf(definition).flatMap(actorEffectKeys)) keys.add(key);
  return [...keys];
}

const isAttackProfile = (effect: BuildContribution): effect is BuildContribution<'attack-profile'> =>
  effect.kind === BattleContribution.AttackProfile;

function actorEffectKeys({ attackProfile, buildSources = [], skills = [] }: StageActorConfig): string[] {
  const profiles = buildSources.flatMap(({ effects }) => effects.filter(isAttackProfile));
  const attacks = [attackProfile, ...profiles.map(({ profile }) => profile)];
  const ownSkills = skills.filter(({ level }) => level > 0).map(({ id }) => spineSkillEffectKey(id));
  return [
    ...attacks.flatMap((profile) => (profile?.effectKey ? [profile.effectKey] : [])),
    ...ownSkills.flatMap((key) => [key, spineWindupEffectKey(key)]),
  ];
}
