/*
 * Builds one admission that holds together, passes it through mainStageDefinition with the game's
 * own data tables, and then changes single parts of it. The first group checks the whole battle,
 * the refusals and the seed; the second checks which skills and equipment affixes survive. Parts
 * of a loadout that do not fit raise no error but are reported through console.warn, so defineWith
 * captures those warnings and hands them back beside the hero. Since the fixtures are shared, a
 * change to HERO, SWORD or ADMISSION moves the expected values of several tests.
 */
import { describe, expect, it, vi } from 'vitest';
import { decimalStringToLong } from '../../base/longValue';
import { StageRun } from '../../battle/testStage';
import attributeRows from '../../data/base_attr.json';
import buffRows from '../../data/base_buff.json';
import weaponRows from '../../data/base_equip_2.json';
import monsterRows from '../../data/base_monster.json';
import attackRows from '../../data/base_monster_attack.json';
import skillRows from '../../data/base_skill.json';
import { EQUIPMENT_AFFIX_DEFINITIONS } from './affixCatalogue';
import type { CombatPreparationSkip } from './combatPreparation';
import type { AdmittedEquipment } from './equipmentBattleTables';
import { battleSeed, mainStageDefinition, type StageAdmission } from './stageAdmission';

/**
 * The map is keyed by the numeric id inside the row. The keys of the JSON object are strings, and
 * a lookup by number would miss them.
 */
const byId = <R extends { id: number }>(table: Record<string, R>) =>
  new Map(Object.values(table).map((row) => [row.id, row]));
const COMBAT_ROWS = { skillRows: Object.values(skillRows), buffRows: Object.values(buffRows) };
/** Each effect has an affix with its own id. */
const EQUIPMENT_ROWS = {
  affixes: Object.keys(EQUIPMENT_AFFIX_DEFINITIONS).map((id) => ({ id: Number(id), effect_id: Number(id) })),
  attributes: Object.values(attributeRows),
  weapons: Object.values(weaponRows),
};
/**
 * The id has to equal HERO.id, or every definition here would be refused as another player's
 * battle.
 */
const ACCOUNT = { id: '5001', nickName: '守灯人', lv: 3 };

/**
 * Object keys come back as strings, so they are turned into numbers again. An object cannot hold
 * one id twice, which is why the duplicate case below appends an entry by hand.
 */
const attributes = (values: Record<number, number>) =>
  Object.entries(values).map(([id, val]) => ({ id: Number(id), val }));
const SOLDIER = attributes({ 1: 12, 2: 16, 7: 5, 9: 300, 11: 800, 13: 120, 14: 0 });
/**
 * Overrides are spread last, so a test names just the fields that differ from a plain soldier.
 */
const monster = (id: number, more = {}) => ({
  id,
  base_id: 2001,
  type: 1,
  move_type: 1,
  enter_type: 1,
  atk_strategy: 1,
  lv: 3,
  attr_list: SOLDIER,
  ...more,
});

/**
 * The order of the affixes matters: their positions 0 and 1 appear in the instance ids that the
 * first test expects.
 */
const SWORD: AdmittedEquipment = {
  id: 7000000001,
  base_id: 12011,
  affix_list: [
    { base_id: 50, args: [9, 120] },
    { base_id: 101, args: [10100, 1] },
  ],
};
const COAT: AdmittedEquipment = {
  id: 7000000002,
  base_id: 11011,
  affix_list: [{ base_id: 146, args: [10] }],
};
/**
 * Attribute 11 arrives in thousandths: 1200 means 1.2 attacks per second and becomes 12000 in the
 * battle.
 */
const HERO = {
  id: decimalStringToLong('5001'),
  attr_list: attributes({
    1: 90,
    2: 110,
    7: 30,
    9: 5000,
    11: 1200,
    13: 300,
    14: 0,
    15: 1000,
    17: 5000,
    36: 500,
  }),
  skill_list: [
    { id: 10100, lv: 2 },
    { id: 10130, lv: 1 },
    { id: 20900, lv: 1 },
  ],
  equip_list: [SWORD, COAT],
};
/**
 * monster_num has to match the lists: two monsters and one in the first wave, one in the second, 4
 * together. The batch of the second wave gives no spawn offset, which is read as 0.
 */
const ADMISSION = {
  battle_id: decimalStringToLong('7000000001'),
  stage_id: 1001,
  monster_num: 4,
  wave_list: [
    {
      wave_index: 1,
      batch_list: [
        {
          batch_index: 1,
          spawn_offset_seconds: 0,
          monster_list: [monster(101), monster(102, { enter_type: 3 })],
        },
        {
          batch_index: 2,
          spawn_offset_seconds: 5,
          monster_list: [
            monster(103, {
              base_id: 2003,
              type: 2,
              move_type: 2,
              enter_type: 4,
              atk_strategy: 3,
              attr_list: attributes({ 1: 20, 2: 26, 9: 700, 11: 600, 13: 150, 14: 400 }),
            }),
          ],
        },
      ],
    },
    { wave_index: 2, batch_list: [{ batch_index: 1, monster_list: [monster(104, { type: 5 })] }] },
  ],
  player: HERO,
} satisfies StageAdmission;

const define = (admission: StageAdmission) =>
  mainStageDefinition(
    admission,
    { id: 1001, name: '幽暗墓道' },
    byId(monsterRows),
    ACCOUNT,
    COMBAT_ROWS,
    EQUIPMENT_ROWS,
    byId(attackRows),
  );

/** The definition, and what was left out of it. */
function defineWith(player: Partial<typeof HERO> & { equip_list?: readonly AdmittedEquipment[] }) {
  // Keeps expected warnings out of the test output while recording them.
  const warning = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const definition = define({ ...ADMISSION, player: { ...HERO, ...player } });
  // The second argument of each warning is the skip as JSON text; the first is ignored.
  const skips = warning.mock.calls.map(([, skip]) => JSON.parse(skip) as CombatPreparationSkip);
  warning.mockRestore();
  return { hero: definition.payload.player, skips };
}

/** Arguments that the server may send for each effect. */
const VALID_ARGUMENTS = `
50:[9,120] 51:[9,500] 101:[10100,1] 102:[10100,1000] 103:[10100,1101,1500] 111:[3000] 112:[10131,1202,1]
121:[11,2000,3] 122:[2000] 123:[5000] 124:[2000] 125:[10000,100] 126:[5000,300,160] 127:[1] 131:[2] 132:[5000]
133:[3000,300,200] 134:[20800,9,300] 138:[200] 141:[300] 142:[3000] 143:[1] 144:[1] 145:[7,2000] 146:[10]
147:[43,1500] 151:[10000,400,200] 152:[10800,9,3000] 154:[10] 155:[3] 156:[5] 157:[3000] 158:[10200,1500]
159:[3000] 160:[1000] 201:[1201,2000] 202:[3,1500] 203:[1,1000] 210:[2,5000] 253:[1000] 254:[3000] 255:[3000]
256:[300,20000] 257:[100,10000] 258:[2000,1500,3] 259:[500,1] 260:[1000,3] 261:[5,2] 263:[41,500,5,6]
266:[1500,3000] 267:[1500,7000] 268:[3000] 269:[1000] 270:[1000,5000] 271:[10,100] 272:[500]
273:[2000,1000,1500] 274:[17,3000,1000] 275:[100] 301:[101,1] 321:[102,1,5000] 351:[101,1] 352:[102,1] 353:[1500]
354:[2000] 355:[5000,1] 357:[1000] 380:[41,1000] 381:[200] 382:[41,300] 383:[1000] 384:[101,1,500]
385:[105,1,3000] 401:[10200,1] 471:[5000] 481:[3000] 491:[1500] 901:[2] 902:[5000,300,200] 903:[5000,300,200]
904:[5000,50,300,200] 905:[] 906:[1000] 907:[2,1] 908:[] 909:[2000] 910:[1500,3]`
  .trim()
  .split(/\s+/)
  .map((entry) => entry.split(':') as [string, string])
  .map(([id, args]) => ({ base_id: Number(id), args: JSON.parse(args) as number[] }));

describe('an admission', () => {
  // Goes from the admission to a finished fight, so a definition that looks right but cannot be
  // simulated fails too.
  it('becomes the battle that the server described, and that battle can be fought', () => {
    const definition = define(ADMISSION);
    const { player, waves } = definition.payload;
    const enemies = waves.flatMap((wave) => wave.enemies);
    expect(player).toMatchObject({
      displayName: '守灯人',
      weaponType: 'sword',
      startSkillsOnCooldown: true,
      attributes: { 9: 5000, 11: 12000 },
    });
    // An instance id is the JSON text of the equipment id, as a string, and a number for the
    // affix. The sword gives two and the coat one.
    expect(player.buildSources!.map(({ source }) => source.instanceId)).toEqual([
      '["7000000001",0]',
      '["7000000001",1]',
      '["7000000002",0]',
    ]);
    // Sides alternate over the whole battle and do not start again with a batch or wave: the
    // fourth monster gets -1 although it is the first of its wave. Only the third is ranged,
    // because its attribute 14 is 400 while the soldiers have 0.
    expect(enemies.map(({ entry }) => entry)).toEqual([
      { kind: 'ground', side: 1, ranged: false },
      { kind: 'burrow', side: -1, ranged: false },
      { kind: 'fly', side: 1, ranged: true },
      { kind: 'ground', side: -1, ranged: false },
    ]);
    // Traces the codes of monster 103: type 2 is elite, strategy 3 is kite, and an offset of 5
    // seconds becomes 5000 ms.
    expect(enemies[2]).toMatchObject({
      externalId: '103',
      spawnBatchIndex: 2,
      spawnOffsetMs: 5000,
      targetRank: 'elite',
      attackStrategy: 'kite',
      prefabKey: 'spine/enemy/hooded_cultist/skeleton',
      buildSources: [{ effects: [{ profile: { delivery: 'projectile' } }] }],
    });
    expect(new StageRun(definition).runToEnd()).toMatchObject({ outcome: 'victory' });
  });

  it('says the same from a server that leaves zeros out', () => {
    // Drops val wherever it is 0, here for attribute 14. The definition must come out equal, since
    // a missing val is read as 0.
    const attr_list = HERO.attr_list.map(({ id, val }) => (val === 0 ? { id } : { id, val }));
    expect(define({ ...ADMISSION, player: { ...HERO, attr_list } })).toEqual(define(ADMISSION));
  });

  // Each case replaces top-level fields of the valid admission and must get past the checks that
  // run before its own. That is why the case without waves claims 1 monster: a claim of 0 would
  // already fail as an invalid integer, with another message. The first id is 2 to the power of
  // 63, one more than a signed 64-bit number can hold.
  it.each<[string, string, Partial<StageAdmission>]>([
    ['an id beyond 63 bits', 'battle: invalid 64-bit ID', { battle_id: '9223372036854775808' }],
    ['another stage', 'Invalid main stage admission', { stage_id: 1002 }],
    ['another player', 'Battle belongs to a different player', { player: { ...HERO, id: 5002 } }],
    ['a wrong count', 'Server monster count does not match wave plan', { monster_num: 5 }],
    ['no waves', 'Server monster count', { wave_list: [], monster_num: 1 }],
    ['waves out of order', 'Wave indexes must increase', { wave_list: ADMISSION.wave_list.toReversed() }],
    ['no attributes', '服务端未返回玩家战斗属性', { player: { ...HERO, attr_list: [] } }],
    [
      'an attribute given twice, though it takes no part in battles',
      'Invalid or duplicated attribute 35',
      { player: { ...HERO, attr_list: [...HERO.attr_list, ...attributes({ 35: 1 }), { id: 35, val: 1 }] } },
    ],
    [
      'two monsters of one id',
      'Duplicate battle monster ID',
      { wave_list: [{ batch_list: [{ batch_index: 1, monster_list: [monster(1), monster(1)] }] }] },
    ],
    [
      'batches that run backwards',
      'Invalid batch timing/order',
      {
        wave_list: [
          {
            batch_list: [
              { batch_index: 1, spawn_offset_seconds: 5, monster_list: [monster(1)] },
              { batch_index: 2, spawn_offset_seconds: 4, monster_list: [monster(2)] },
            ],
          },
        ],
      },
    ],
  ])('is refused for %s', (_, message, change) => {
    // A string given to toThrow needs to be only a part of the message, so the table can shorten
    // it.
    expect(() => define({ ...ADMISSION, ...change })).toThrow(message);
  });

  it('gives the same seed to everybody', () => {
    // The first value can be followed by hand: 17 * 31 + 49, the character code of "1", is 576.
    // The longer id overflows 32 bits and so pins down the wrapping and the unsigned result.
    expect([battleSeed('1'), battleSeed('123456789')]).toEqual([576, 3381826372]);
  });
});

describe('the loadout of a battle', () => {
  it('takes every affix effect of the catalogue', () => {
    // Fails when an effect joins the catalogue without sample arguments, which the loop below
    // would otherwise pass over unnoticed.
    expect(VALID_ARGUMENTS.length).toBe(Object.keys(EQUIPMENT_AFFIX_DEFINITIONS).length);
    // Each affix is tried on its own first, so that a skip can only come from its own arguments
    // and not from a neighbour.
    const alone = VALID_ARGUMENTS.flatMap(
      (affix) => defineWith({ equip_list: [{ ...SWORD, affix_list: [affix] }] }).skips,
    );
    expect(alone).toEqual([]);
    // One of the two conversions excludes the other; everything else goes together.
    const together = defineWith({ equip_list: [{ ...SWORD, affix_list: VALID_ARGUMENTS }] });
    expect(together.skips.map(({ id }) => id)).toEqual([471]);
  });

  // Mixes one example of many misfits: a sixth active skill, a repeated skill, an affix with an
  // argument too many, an equipment id that is the same as number and as text, a second weapon and
  // an affix id outside the catalogue.
  it('leaves out what does not fit, and what needed it', () => {
    const active = [10100, 10200, 10300, 10400, 10500, 10600].map((id) => ({ id, lv: 1 }));
    const { hero, skips } = defineWith({
      skill_list: [
        ...active,
        { id: 10610, lv: 1 },
        { id: 20900, lv: 1 },
        { id: 20900, lv: 1 },
        { id: 101, lv: 1 },
      ],
      equip_list: [
        { id: 1, base_id: 12011, affix_list: [{ base_id: 905, args: [1] }, SWORD.affix_list![1]!] },
        { id: '1', base_id: 11011 },
        { id: 2, base_id: 12012, affix_list: [{ base_id: 1, args: [] }] },
      ],
    });
    // Of the six active skills the first five stay. 10610 goes together with 10600, while 20900
    // stays once.
    expect(hero.skills!.map(({ id }) => id)).toEqual([10100, 10200, 10300, 10400, 10500, 20900]);
    expect(hero.weaponType).toBe('sword');
    // The sword lists two affixes, but one build source is left, because effect 905 takes no
    // arguments and was given one.
    expect(hero.buildSources!.map(({ source }) => source.instanceId)).toEqual(['["1",0]']);
    // The order is part of the expectation: unusable list entries come first, then skills dropped
    // by the later choice, then equipment.
    expect(skips.map(({ path }) => path)).toEqual([
      'player.skill_list[8]',
      'player.skill_list[9]',
      'skill.10600',
      'skill.10610',
      'player.equip_list[0].affix_list[0]',
      'player.equip_list[1]',
      'player.equip_list[2].weapon',
      'player.equip_list[2].affix_list[0]',
    ]);
  });

  it('lets only one of several affixes count where an effect does not add up', () => {
    const affixes = [
      { base_id: 210, args: [2, 3000] },
      { base_id: 210, args: [3, 5000] },
      { base_id: 210, args: [4, 5000] },
      { base_id: 146, args: [4] },
      { base_id: 146, args: [9] },
    ];
    const { hero } = defineWith({ equip_list: [{ ...SWORD, affix_list: affixes }] });
    // Affixes that do not count keep their build source with no effects, so positions still match
    // the list. Of the three 210s the second counts: 5000 beats 3000, and the equal one after it
    // loses. Of the two 146s it is the one with 4, not 9.
    expect(hero.buildSources!.map(({ effects }) => effects.length)).toEqual([0, 1, 0, 1, 0]);
  });
});
