/*
 * Runs readSideScrollStageConfig on definitions built from the stock test stage. One rich
 * definition must come through untouched, one pair shows what an infinite world changes, and a
 * table pairs broken definitions with the exact message each must raise. The small builders below
 * replace fields in one place, so the rest of the definition stays sound and the expected rule is
 * the first to fail.
 */
import { describe, expect, test } from 'vitest';
import { testActor, testAttributes, testDefinition } from '../testStage';
import { readSideScrollStageConfig } from './definitionValidation';

/**
 * The hits sit on both ends of the 800 ms, and the sound definition below uses this swing, so 0
 * and the full duration are legal hit times.
 */
const swing = { animation: 'slash', durationMs: 800, hitTimesMs: [0, 800] };
/**
 * Has no hit times, which a skill action may lack but a basic attack may not. It also serves as
 * the nested landing action.
 */
const landing = { animation: 'land', durationMs: 100 };

/** A definition whose hero has these fields. */
const hero = (fields: object) => testDefinition({ player: testActor(fields) });
/**
 * The fields are spread last, so a row can replace the single stock enemy with its own list.
 */
const wave = (fields: object) => testDefinition({ waves: [{ enemies: [testActor()], ...fields }] });
/**
 * Puts the action under skill id 5, which is why the messages for it read skillActions[5]. The 800
 * ms is the length that the clips of a row must fill.
 */
const skillAction = (fields: object) =>
  hero({ skillActions: { 5: { animation: 'leap', durationMs: 800, ...fields } } });

describe('readSideScrollStageConfig', () => {
  // Gathers optional parts that depend on each other: an edge entry together with an enemy that
  // names its side, and a skill action with a landing of its own. A spacing of 0 is allowed, a
  // margin of 0 is not.
  test('hands back the very stage of a sound definition', () => {
    const definition = testDefinition({
      player: testActor({
        externalId: '12',
        entry: { kind: 'fly', side: -1, ranged: false },
        basicAttackActions: [swing],
        skillActions: { 5: { ...landing, landingAction: landing } },
      }),
      waves: [
        {
          enemies: [testActor({ spawnSide: 'left' })],
          edgeEntry: { viewportWidth: 720, margin: 60, spacing: 0 },
        },
      ],
    });
    // toBe compares identity, so a copy with equal content would fail here.
    expect(readSideScrollStageConfig(definition)).toBe(definition.payload);
  });

  test('an infinite world has no bounds', () => {
    // The same actor is used twice, so only the infiniteHorizontal flag can explain the different
    // outcomes.
    const player = testActor({ spawnX: -500 });
    expect(() =>
      readSideScrollStageConfig(testDefinition({ player }, { infiniteHorizontal: true })),
    ).not.toThrow();
    // Without the flag the lowest x is 0, and -500 is refused with that bound in the message.
    expect(() => readSideScrollStageConfig(testDefinition({ player }))).toThrow(
      'player.spawnX must be a safe integer >= 0',
    );
  });

  // Some rows break two rules to pin down the order. The first also has a laneY of -1, yet
  // infiniteHorizontal is reported; the row with spawnX 6481 has empty attributes, yet the width
  // is reported. Others show a valid neighbour passing first, such as the sound swing before null.
  // In the contiguity row the first clip ends at 0 + 300 = 300 while the next starts at 350; in
  // the mismatch row one clip covers 700 of 800 ms. The attributes row expects both problems in
  // one message.
  test.each<[string, object]>([
    [
      'infiniteHorizontal must be boolean',
      testDefinition({ laneY: -1 }, { infiniteHorizontal: 'yes' as never }),
    ],
    [
      'BattleDefinition.payload must be a side-scroll-v1 stage config',
      { ...testDefinition(), payload: undefined },
    ],
    ['stageTitle is required', testDefinition({ stageTitle: '' })],
    ['laneY must be a safe integer >= 0', testDefinition({ laneY: -1 })],
    ['interWaveDelayTicks must be a safe integer >= 0', testDefinition({ interWaveDelayTicks: 0.5 })],
    ['laneY exceeds worldHeight', testDefinition({ laneY: 1281 })],
    ['player must be an object', testDefinition({ player: null as never })],
    ['player.displayName is required', hero({ displayName: '' })],
    ['player.prefabKey is required', hero({ prefabKey: undefined })],
    ['player.modelSize must be a safe integer >= 1', hero({ modelSize: 0 })],
    ['player.spawnOffsetMs must be a safe integer >= 0', hero({ spawnOffsetMs: -1 })],
    ['player.spawnBatchIndex must be a safe integer >= 1', hero({ spawnBatchIndex: 0 })],
    ['player.zeroRangeIsMelee is invalid', hero({ zeroRangeIsMelee: 1 })],
    ['player.weaponType is invalid', hero({ weaponType: 'spoon' })],
    ['player.attackStrategy is invalid', hero({ attackStrategy: 'flee' })],
    ['player.externalId must be a positive decimal ID', hero({ externalId: '0012' })],
    ['player.moveKind is invalid', hero({ moveKind: 'swimming' })],
    ['player.entry is invalid', hero({ entry: { kind: 'fly', side: 0, ranged: false } })],
    ['player.initialShield must be a safe integer >= 0', hero({ initialShield: -1 })],
    ['player.bodyWidth must be a safe integer >= 1', hero({ bodyWidth: 0 })],
    ['player.bodyHeight must be a safe integer >= 1', hero({ bodyHeight: 0 })],
    ['player.immuneKnockback must be boolean', hero({ immuneKnockUp: true, immuneKnockback: 1 })],
    ['player.startSkillsOnCooldown must be boolean', hero({ startSkillsOnCooldown: 'no' })],
    ['player.arcaneLoadout must contain unique IDs', hero({ arcaneLoadout: [7, 7] })],
    ['player.arcaneLoadout 7 is not an arcane', hero({ arcaneLoadout: [7] })],
    ['player.skillActions must be a map', hero({ skillActions: [] })],
    ['player.skillActions id must be a safe integer >= 1', hero({ skillActions: { leap: landing } })],
    ['player.skillActions[5].animation is required', skillAction({ animation: ' ' })],
    ['player.skillActions[5].hitTimesMs must not be empty', skillAction({ hitTimesMs: [] })],
    ['player.skillActions[5].clips must not be empty', skillAction({ clips: [] })],
    [
      'player.skillActions[5].clips must be contiguous',
      skillAction({
        clips: [
          { animation: 'a', startMs: 0, durationMs: 300 },
          { animation: 'b', startMs: 350, durationMs: 450 },
        ],
      }),
    ],
    [
      'player.skillActions[5].clips duration mismatch',
      skillAction({ clips: [{ animation: 'a', startMs: 0, durationMs: 700 }] }),
    ],
    [
      'player.skillActions[5].landingAction.landingAction cannot be nested',
      skillAction({ landingAction: { ...landing, landingAction: landing } }),
    ],
    ['player.basicAttackActions must not be empty', hero({ basicAttackActions: [] })],
    ['player.basicAttackActions.animation is required', hero({ basicAttackActions: [swing, null] })],
    [
      'player.basicAttackActions.hitTimesMs must not be empty',
      hero({ basicAttackActions: [{ ...swing, hitTimesMs: undefined }] }),
    ],
    [
      'player.basicAttackActions.hitTimesMs must increase within the animation',
      hero({ basicAttackActions: [{ ...swing, hitTimesMs: [100, 100] }] }),
    ],
    ['player.targetRank is invalid', hero({ targetRank: 'king' })],
    ['player.spawnX exceeds worldWidth', hero({ spawnX: 6481, attributes: {} })],
    [
      'player.attributes: 防御力(7) must be non-negative; 暴击率(15) must not exceed 100%',
      hero({ attributes: { ...testAttributes(), 7: -1, 15: 10001 } }),
    ],
    [
      'arcanePickup.collectDelayMs must be a safe integer >= 0',
      testDefinition({ arcanePickup: { distanceAhead: 0, collectDelayMs: -1 } }),
    ],
    ['monster template ID must be a safe integer >= 1', testDefinition({ monsters: { bat: testActor() } })],
    [
      'monsters[3].level must be a safe integer >= 1',
      testDefinition({ monsters: { 3: testActor({ level: 0 }) } }),
    ],
    ['At least one wave is required', testDefinition({ waves: [] })],
    ['waves[0] must contain at least one enemy', wave({ enemies: [] })],
    [
      'waves[0].enemies[2].level must be a safe integer >= 1',
      wave({ enemies: [testActor(), testActor(), testActor({ level: 0 })] }),
    ],
    ['waves[0].advanceToX must be a safe integer >= 0', wave({ advanceToX: -1 })],
    ['advanceToX exceeds worldWidth', wave({ advanceToX: 6481 })],
    [
      'edgeEntry.margin must be a safe integer >= 1',
      wave({ edgeEntry: { viewportWidth: 720, margin: 0, spacing: 0 } }),
    ],
    [
      'edgeEntry.viewportWidth exceeds worldWidth',
      wave({ edgeEntry: { viewportWidth: 6481, margin: 1, spacing: 0 } }),
    ],
    [
      'edgeEntry enemies require spawnSide',
      wave({ edgeEntry: { viewportWidth: 720, margin: 1, spacing: 0 } }),
    ],
    ['spawnSide requires wave.edgeEntry', wave({ enemies: [testActor({ spawnSide: 'left' })] })],
  ])('%s', (text, definition) => {
    // An Error object makes toThrow compare the whole message, while a plain string would pass on
    // a mere part of it. The cast lets rows hold values that the types forbid.
    expect(() => readSideScrollStageConfig(definition as never)).toThrow(new Error(text));
  });
});
