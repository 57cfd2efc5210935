/*
 * Turns an actor's config into an entity of the battle scene. The build is compiled first and
 * folded into a copy of the config, so that components, skills and entry all work with the
 * attributes and body size after bonuses. Components come next, then the steps that configure the
 * finished entity, and the spawn event goes out last, with the position as those steps left it.
 */
import type { Entity } from '../../../engine/entities';
import { BattleBuffsComponent } from '../../rules/buffs/buffComponents';
import { type BattleBuild, BattleBuildComponent } from '../../rules/loadout/build';
import { compileBattleBuild } from '../../rules/loadout/buildCompiler';
import { BattleConditionsComponent } from '../../rules/reactions/conditionComponents';
import { configureBattleWeapon } from '../attack/weaponSpecials';
import { CombatAttributeId } from '../attributes';
import { arcaneDropContext, type BattleState, heroX } from '../battleState';
import {
  BattleActorComponent,
  BattleBasicAttackComponent,
  BattleBodyComponent,
  BattleControlImmunityComponent,
  BattleDamageStatusComponent,
  BattleHealthComponent,
  BattleMovementComponent,
  BattlePlayerControlComponent,
  BattlePositionComponent,
  BattleTargetComponent,
  BattleWaveMemberComponent,
  COMBAT_POSITION_SCALE,
  type Facing,
} from '../components';
import type { StageActorConfig } from '../definition';
import { shareOf } from '../exactMath';
import { pointAt } from '../geometry';
import { BattleDisplacement, BattleTeamId, COMBAT_PERCENT_SCALE } from '../vocabulary';
import { startBattleEntry } from './entryMotion';

const DEFAULT_BODY_WIDTH = 60;
const DEFAULT_BODY_HEIGHT = 100;

/** An actor's config after its build has had its say. */
type BuiltConfig = StageActorConfig &
  Required<Pick<StageActorConfig, 'bodyWidth' | 'bodyHeight' | 'modelSize'>>;

/** Makes the hero, an enemy of a wave (numbered from 1) or a summoned actor (wave 0) from its config. */
export function spawnActor(
  battle: BattleState,
  given: StageActorConfig,
  team: BattleTeamId,
  waveNumber: number,
  isPlayer = team === BattleTeamId.Player,
): Entity {
  // Unless the caller says otherwise, isPlayer holds for everyone on the player's team. An ally
  // that is not to get player control and arcanes needs an explicit false.
  const { scene, definition, skills } = battle;
  const build = compileBattleBuild(given.attributes, given.buildSources ?? [], definition.combatConfig);
  const config = withBuild(given, build);
  const entity = scene.createEntity(`${team}-${config.displayName}`);
  addComponents(battle, entity, config, build, team);
  // A summoned actor on wave 0 gets neither component, so it does not count as a member of any
  // wave.
  if (isPlayer) entity.add(new BattlePlayerControlComponent());
  else if (waveNumber > 0) entity.add(new BattleWaveMemberComponent(waveNumber));

  skills?.configureActor(entity, config, battle.events, true, battle.tick);
  // The config is in world units and the entry works in thousandths, hence the scaling. The hero
  // serves as the anchor, by id and by current x.
  if (config.entry) {
    startBattleEntry(scene, entity, config.entry, {
      tick: battle.tick,
      worldWidthMilli: definition.worldWidth * COMBAT_POSITION_SCALE,
      infiniteHorizontal: definition.infiniteHorizontal ?? false,
      anchorEntityId: battle.playerId,
      anchorX: heroX(battle) * COMBAT_POSITION_SCALE,
      flightRandom: battle.flightRandom,
    });
  }
  // Has to follow the skills step: a component that is already there is kept, and without skills
  // in the battle this adds it.
  if (!entity.has(BattleBuffsComponent))
    entity.add(new BattleBuffsComponent(config.attributes, config.weaponType));
  configureBattleWeapon(entity);
  // Arcanes are set up for the player only, and the loadout is configured before the starting
  // drops are granted.
  if (isPlayer && battle.arcanes) {
    battle.arcanes.configureActor(entity, config.arcaneLoadout ?? [], build);
    battle.arcanes.grantStarting(entity, battle.tick, battle.events, arcaneDropContext(battle));
  }
  announce(battle, entity);
  return entity;
}

/**
 * Returns a new object and leaves the given config as it was. A body scale bonus of 2000 makes
 * percent 12000 and scale 1.2, so the default body of 60 by 100 becomes 72 by 120. The model size
 * is scaled by the same percentage, but in basis points.
 */
function withBuild(config: StageActorConfig, build: BattleBuild): BuiltConfig {
  const percent = COMBAT_PERCENT_SCALE + build.bodyScaleBonusBasisPoints;
  const scale = percent / COMBAT_PERCENT_SCALE;
  return {
    ...config,
    attributes: build.attributes,
    bodyWidth: (config.bodyWidth ?? DEFAULT_BODY_WIDTH) * scale,
    bodyHeight: (config.bodyHeight ?? DEFAULT_BODY_HEIGHT) * scale,
    modelSize: shareOf(config.modelSize ?? COMBAT_PERCENT_SCALE, percent),
  };
}

function addComponents(
  battle: BattleState,
  entity: Entity,
  config: BuiltConfig,
  build: BattleBuild,
  team: BattleTeamId,
): void {
  const { attributes } = config;
  const xMilli = config.spawnX * COMBAT_POSITION_SCALE;
  const groundYMilli = battle.stage.laneY * COMBAT_POSITION_SCALE;
  // Players face right. Others face the hero: with the hero at 500, an enemy at 300 gets 1 and one
  // at 700 gets -1. An equal x gives -1.
  const facing: Facing = team === BattleTeamId.Player || config.spawnX < heroX(battle) ? 1 : -1;

  entity.add(new BattleBuildComponent(build));
  if (build.conditions.length > 0)
    entity.add(new BattleConditionsComponent(build.conditions, config.skills ?? []));
  entity.add(
    new BattleActorComponent(
      team,
      config.displayName,
      config.prefabKey,
      config.level,
      attributes,
      config.targetRank,
      config.externalId,
      config.moveKind,
      config.attackStrategy,
      config.modelSize,
    ),
  );
  entity.add(new BattlePositionComponent(xMilli, groundYMilli, facing));
  // The attributes already include the build, so the actor starts at full health with its bonuses
  // counted.
  const health = attributes[CombatAttributeId.Health];
  entity.add(new BattleHealthComponent(health, health, config.initialShield));
  entity.add(new BattleMovementComponent(attributes[CombatAttributeId.MovementSpeed]));
  entity.add(new BattleTargetComponent());
  // An attack profile from the build takes precedence over the one in the config.
  entity.add(
    new BattleBasicAttackComponent(
      attributes[CombatAttributeId.AttackRange] * COMBAT_POSITION_SCALE,
      config.canCritical,
      config.canBeBlocked,
      config.basicAttackActions,
      build.attackProfile ?? config.attackProfile,
      config.zeroRangeIsMelee,
    ),
  );
  // A copy, so that later changes to this list do not reach the build.
  entity.add(new BattleDamageStatusComponent()).immuneDamageTypes = [...build.damageImmunities];
  // Either source is enough: the config's flag or an immunity from the build.
  entity.add(
    new BattleControlImmunityComponent(
      config.immuneKnockUp || build.displacementImmunities.includes(BattleDisplacement.KnockUp),
      config.immuneKnockback || build.displacementImmunities.includes(BattleDisplacement.Knockback),
    ),
  );
  // Width is stored as a half, measured from the centre: 60 world units become 30000 thousandths.
  const body = entity.add(
    new BattleBodyComponent(
      groundYMilli,
      (config.bodyWidth * COMBAT_POSITION_SCALE) / 2,
      config.bodyHeight * COMBAT_POSITION_SCALE,
    ),
  );
  // The previous position starts equal to the current one, so the new actor shows no movement from
  // elsewhere.
  body.previousXMilli = xMilli;
  body.previousYMilli = groundYMilli;
}

/**
 * Reads the components, not the config, so they must all be in place before this runs. The ground
 * height is turned back into world units for the listeners.
 */
function announce({ events }: BattleState, entity: Entity): void {
  const { prefabKey, modelSize, team, displayName, level, targetRank } = entity.need(BattleActorComponent);
  const { xMilli, yMilli } = entity.need(BattlePositionComponent);
  events.emit('entity/spawned', {
    entityId: entity.id,
    position: pointAt(xMilli, yMilli),
    groundY: entity.need(BattleBodyComponent).groundYMilli / COMBAT_POSITION_SCALE,
    prefabKey,
    modelSize,
    team,
    displayName,
    level,
    targetRank,
  });
}
