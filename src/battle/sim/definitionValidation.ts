/*
 * Walks a stage definition from the outside in: the stage's own fields, the hero, the summonable
 * monsters, then each wave with its enemies. Hero, monsters and enemies share validateActor, and a
 * path handed down the calls tells the message where the fault sits. Checks throw instead of
 * returning a result, so later lines may rely on what earlier ones have established. Fallback
 * values serve the checks alone and are never written into the definition.
 */
import { isRecord } from '../../base/checks';
import { isPositiveDecimal } from '../../base/decimals';
import { validateCombatAttributes } from './attributes';
import type {
  AttackTimeline,
  BattleDefinition,
  SideScrollStageConfig,
  StageActorConfig,
  StageWave,
} from './definition';
import { validateTimeline } from './timelineValidation';
import {
  fail,
  isNonEmptyText,
  requireBoolean,
  requireInteger,
  requireOneOf,
  UNBOUNDED,
} from './validationRules';
import {
  BattleAttackStrategy,
  BattleEntryKind,
  BattleMoveKind,
  BattleNodeType,
  BattleRank,
  BattleWeapon,
} from './vocabulary';

/**
 * Checks a definition from outside and hands back its stage, the very record given. The types say what a
 * sound definition holds; nothing here relies on them. The first broken rule is thrown.
 */
export function readSideScrollStageConfig(definition: BattleDefinition): SideScrollStageConfig {
  const { infiniteHorizontal, worldHeight, payload: stage } = definition;
  requireBoolean(infiniteHorizontal, 'infiniteHorizontal must be boolean');
  // The optional chaining lets a missing payload fail with this message instead of a TypeError on
  // reading kind.
  if (stage?.kind !== 'side-scroll-v1')
    fail('BattleDefinition.payload must be a side-scroll-v1 stage config');
  if (!isNonEmptyText(stage.stageTitle)) fail('stageTitle is required');
  requireInteger(stage.laneY, 'laneY');
  requireInteger(stage.interWaveDelayTicks, 'interWaveDelayTicks');
  // Compared only once laneY is known to be an integer. A lane exactly at worldHeight passes.
  if (stage.laneY > worldHeight) fail('laneY exceeds worldHeight');
  validateActor(definition, stage.player, 'player');
  if (stage.arcanePickup !== undefined) {
    // A null pickup gets past the test against undefined, so the optional chaining is what keeps
    // this read from raising a TypeError.
    requireInteger(stage.arcanePickup?.distanceAhead, 'arcanePickup.distanceAhead');
    requireInteger(stage.arcanePickup?.collectDelayMs, 'arcanePickup.collectDelayMs');
  }
  for (const [id, template] of Object.entries(stage.monsters ?? {})) {
    // Keys of a record are strings. Number turns a key such as bat into NaN, which is no integer
    // and fails.
    requireInteger(Number(id), 'monster template ID', 1);
    validateActor(definition, template, `monsters[${id}]`);
  }
  if (!Array.isArray(stage.waves) || stage.waves.length === 0) fail('At least one wave is required');
  stage.waves.forEach((wave, index) => {
    validateWave(definition, wave, `waves[${index}]`);
  });
  return stage;
}

/**
 * Gives the lower bound for spawnX and advanceToX. In an infinite world -500 is a legal x;
 * otherwise x starts at 0. The upper bounds are tested apart, where each value is read.
 */
const lowestX = ({ infiniteHorizontal }: BattleDefinition) => (infiniteHorizontal ? UNBOUNDED : 0);

/**
 * Ties edgeEntry and spawnSide together: with an edge entry every enemy must name its side, and
 * without one none may.
 */
function validateWave(definition: BattleDefinition, wave: StageWave, path: string): void {
  const { worldWidth, infiniteHorizontal } = definition;
  if (!Array.isArray(wave?.enemies) || wave.enemies.length === 0)
    fail(`${path} must contain at least one enemy`);
  const { advanceToX, edgeEntry } = wave;
  if (advanceToX !== undefined) {
    requireInteger(advanceToX, `${path}.advanceToX`, lowestX(definition));
    if (!infiniteHorizontal && advanceToX > worldWidth) fail('advanceToX exceeds worldWidth');
  }
  if (edgeEntry !== undefined) {
    requireInteger(edgeEntry?.viewportWidth, 'edgeEntry.viewportWidth', 1);
    requireInteger(edgeEntry.margin, 'edgeEntry.margin', 1);
    requireInteger(edgeEntry.spacing, 'edgeEntry.spacing');
    // Holds in an infinite world too, since this test does not ask for infiniteHorizontal as the
    // one for advanceToX does.
    if (edgeEntry.viewportWidth > worldWidth) fail('edgeEntry.viewportWidth exceeds worldWidth');
  }
  wave.enemies.forEach((enemy, index) => {
    // Must come before spawnSide is read, because it rejects an enemy that is null.
    validateActor(definition, enemy, `${path}.enemies[${index}]`);
    if (edgeEntry && enemy.spawnSide !== 'left' && enemy.spawnSide !== 'right')
      fail('edgeEntry enemies require spawnSide');
    if (!edgeEntry && enemy.spawnSide !== undefined) fail('spawnSide requires wave.edgeEntry');
  });
}

/**
 * The order of the checks decides which message a doubly broken actor gives, and the tests rely on
 * it: the width of the world is compared before the attributes are looked at.
 */
function validateActor(definition: BattleDefinition, actor: StageActorConfig, path: string): void {
  if (typeof actor !== 'object' || actor === null) fail(`${path} must be an object`);
  if (!isNonEmptyText(actor.displayName)) fail(`${path}.displayName is required`);
  if (!isNonEmptyText(actor.prefabKey)) fail(`${path}.prefabKey is required`);
  // An absent size is checked as 10000, which passes, so leaving the field out is fine while 0 is
  // refused. The other fallbacks below work alike.
  requireInteger(actor.modelSize ?? 10000, `${path}.modelSize`, 1);
  requireInteger(actor.level, `${path}.level`, 1);
  requireInteger(actor.spawnX, `${path}.spawnX`, lowestX(definition));
  requireInteger(actor.spawnOffsetMs ?? 0, `${path}.spawnOffsetMs`);
  requireInteger(actor.spawnBatchIndex ?? 1, `${path}.spawnBatchIndex`, 1);
  requireBoolean(actor.zeroRangeIsMelee, `${path}.zeroRangeIsMelee is invalid`);
  requireOneOf(BattleWeapon, actor.weaponType, `${path}.weaponType is invalid`);
  requireOneOf(BattleAttackStrategy, actor.attackStrategy, `${path}.attackStrategy is invalid`);
  if (actor.externalId !== undefined && !isPositiveDecimal(actor.externalId))
    fail(`${path}.externalId must be a positive decimal ID`);
  requireOneOf(BattleMoveKind, actor.moveKind, `${path}.moveKind is invalid`);
  validateEntry(actor.entry, `${path}.entry is invalid`);
  requireInteger(actor.initialShield ?? 0, `${path}.initialShield`);
  requireInteger(actor.bodyWidth ?? 60, `${path}.bodyWidth`, 1);
  requireInteger(actor.bodyHeight ?? 100, `${path}.bodyHeight`, 1);
  requireBoolean(actor.immuneKnockUp, `${path}.immuneKnockUp must be boolean`);
  requireBoolean(actor.immuneKnockback, `${path}.immuneKnockback must be boolean`);
  requireBoolean(actor.startSkillsOnCooldown, `${path}.startSkillsOnCooldown must be boolean`);
  validateArcaneLoadout(definition, actor.arcaneLoadout, `${path}.arcaneLoadout`);
  validateSkillActions(actor.skillActions, `${path}.skillActions`);
  validateBasicAttackActions(actor.basicAttackActions, `${path}.basicAttackActions`);
  requireOneOf(BattleRank, actor.targetRank, `${path}.targetRank is invalid`);
  if (!definition.infiniteHorizontal && actor.spawnX > definition.worldWidth)
    fail(`${path}.spawnX exceeds worldWidth`);
  // Unlike the checks above, this one gathers its problems, so a single error can name several bad
  // attributes, joined by semicolons.
  const problems = validateCombatAttributes(actor.attributes);
  if (problems.length > 0) fail(`${path}.attributes: ${problems.join('; ')}`);
}

/**
 * The entry may be absent, but once given it must be complete. All its failures share one text, so
 * the message does not tell which field was wrong.
 */
function validateEntry(entry: StageActorConfig['entry'], text: string): void {
  if (entry === undefined) return;
  if (typeof entry !== 'object' || entry === null || entry.kind === undefined) fail(text);
  requireOneOf(BattleEntryKind, entry.kind, text);
  if ((entry.side !== 1 && entry.side !== -1) || typeof entry.ranged !== 'boolean') fail(text);
}

function validateArcaneLoadout(
  { combatConfig }: BattleDefinition,
  loadout: StageActorConfig['arcaneLoadout'],
  path: string,
): void {
  if (loadout === undefined) return;
  // A set drops repeats: [7, 7] leaves one member against a length of 2. This runs before the ids
  // are looked up, so a repeated id is reported as such even if it is no arcane.
  if (!Array.isArray(loadout) || new Set(loadout).size !== loadout.length)
    fail(`${path} must contain unique IDs`);
  for (const id of loadout) {
    requireInteger(id, `${path} id`, 1);
    // Without a combatConfig the lookup gives undefined and any id fails, so a loadout with
    // entries needs a config that lists them. An empty loadout passes without one.
    if (combatConfig?.skills[id]?.nodeType !== BattleNodeType.Arcane) fail(`${path} ${id} is not an arcane`);
  }
}

/**
 * An empty map passes, unlike an empty list of basic attacks. An array is refused as no map.
 */
function validateSkillActions(actions: StageActorConfig['skillActions'], path: string): void {
  if (actions === undefined) return;
  if (!isRecord(actions)) fail(`${path} must be a map`);
  for (const [id, timeline] of Object.entries(actions)) {
    requireInteger(Number(id), `${path} id`, 1);
    validateTimeline(timeline, `${path}[${id}]`);
  }
}

function validateBasicAttackActions(actions: StageActorConfig['basicAttackActions'], path: string): void {
  if (actions === undefined) return;
  if (!Array.isArray(actions) || actions.length === 0) fail(`${path} must not be empty`);
  for (const action of actions) {
    // A null action becomes an empty object and fails for its missing animation, and absent hit
    // times become an empty list, which the timeline check refuses. Picking three fields keeps
    // clips and a landing action out of the check.
    const { animation, durationMs, hitTimesMs = [] }: AttackTimeline = action ?? {};
    // Skill actions may go without hits and play several clips; a swing does neither.
    validateTimeline({ animation, durationMs, hitTimesMs }, path);
  }
}
