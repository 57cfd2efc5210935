/*
 * Makes a complete battle definition for one stage out of the tables, without a server.
 * `readDemoStage` loads the rows, sums up the hero's attributes, nests the stage's wave rows into
 * waves, batches and single monsters, and passes this admission to `mainStageDefinition`.
 * Enlisting a monster also numbers it and notes its gold under that number, so the gold map and
 * the admission have to come from the same pass. `withArcanes` then adds the arcanes to the
 * finished definition.
 */
import type { TableReaderService } from '../../core/tableReader';
import type { MonsterAttackRow, MonsterRow } from '../../modes/admission/buildSources';
import {
  type AdmittedMonster,
  mainStageDefinition,
  type StageAdmission,
} from '../../modes/admission/stageAdmission';
import { BattleCombatConfigSelection } from '../rules/config/combatConfigSelection';
import type { BuildSource } from '../rules/loadout/build';
import type { BattleDefinition } from '../sim/definition';

/** How the hero of a demonstration is made. */
export interface DemoHero {
  readonly level: number;
  /** Base ids of what it wears. */
  readonly equipment: readonly number[];
  readonly skills: readonly (readonly [id: number, level: number])[];
  /** The first four are there from the beginning, the others are found between the waves. */
  readonly arcanes: readonly number[];
}

interface Attribute {
  readonly id: number;
  readonly val: number;
}

interface Goods {
  readonly id: number;
  readonly num: number;
}

export interface DemoStageRow {
  readonly id: number;
  readonly name: string;
  readonly pass_reward: readonly Goods[];
  readonly pass_reward_40: readonly Goods[];
  readonly pass_reward_80: readonly Goods[];
}

/**
 * One kind of monster within a batch: `count` single monsters are enlisted from it. The batch's
 * delay is taken from the `offset` of its first row alone.
 */
interface WaveRow {
  readonly id: number;
  readonly stage_id: number;
  readonly wave_index: number;
  readonly batch_index: number;
  readonly offset: number;
  readonly monster_id: number;
  readonly type: number;
  readonly count: number;
  readonly lv: number;
  readonly enter_type: number;
  readonly move_type: number;
  readonly atk_strategy: number;
  /** In per cent of the monster's own. */
  readonly health?: number;
  /**
   * In per cent as well; like `health` it counts as 100 when left out.
   */
  readonly attack?: number;
  /**
   * For each single monster; 5 when the row names none.
   */
  readonly gold?: number;
}

export interface DemoStage {
  readonly row: DemoStageRow;
  readonly definition: BattleDefinition;
  /** Gold that each monster carries, by its id. */
  readonly gold: ReadonlyMap<string, number>;
  readonly combatPower: string;
}

/**
 * With this one method as the only demand, any object that has it can supply the tables.
 */
type Tables = Pick<TableReaderService, 'read'>;

const HERO = 1001;
const ACCOUNT = { id: '1', nickName: '守灯人' };
const MINIMUM_ATTACK = 1;
const MAXIMUM_ATTACK = 2;
const HEALTH = 9;
/** Type of the monsters without a title. */
const COMMON = 1;

/**
 * Of several rows with the same id the last one stays.
 */
const byId = <R extends { readonly id: number }>(rows: readonly R[]) =>
  new Map(rows.map((row) => [row.id, row]));

/** Makes of the tables what a server would admit: the hero, and the waves of a stage. */
export async function readDemoStage(tables: Tables, stageId: number, hero: DemoHero): Promise<DemoStage> {
  const [stages, waves, monsters, attacks, skillRows, buffRows, affixes, attributes, weapons] =
    await Promise.all([
      tables.read<DemoStageRow>('base_main_stage'),
      tables.read<WaveRow>('base_main_stage_wave'),
      tables.read<MonsterRow & { attr: readonly Attribute[] }>('base_monster'),
      tables.read<MonsterAttackRow & { id: number }>('base_monster_attack'),
      tables.read('base_skill'),
      tables.read('base_buff'),
      tables.read<{ id: number; effect_id: number }>('base_equip_affix'),
      tables.read<{ id: number }>('base_attr'),
      tables.read<{ id: number; type: number }>('base_equip_2'),
    ]);
  // The stage id has to exist in the table; the `!` tells that to the compiler and checks nothing
  // at run time.
  const row = byId(stages).get(stageId)!;
  const heroAttributes = await attributesOf(tables, hero);
  const monsterRows = byId(monsters);
  const gold = new Map<string, number>();
  // Runs once for each single monster. The size of the gold map is the counter: the first monster
  // gets '1', and noting its gold makes the next one '2'.
  const enlist = (wave: WaveRow): AdmittedMonster => {
    const id = String(gold.size + 1);
    gold.set(id, wave.gold ?? 5);
    const attr_list = monsterRows.get(wave.monster_id)!.attr.map((attribute) => raised(attribute, wave));
    // The new id has to follow the spread; otherwise the wave row's id would win and all monsters
    // of that row would share it.
    return { ...wave, id, base_id: wave.monster_id, attr_list };
  };
  const rows = waves.filter(({ stage_id }) => stage_id === stageId);
  const admission: StageAdmission = {
    battle_id: String(Date.now()),
    stage_id: stageId,
    wave_list: groups(rows, 'wave_index').map(([wave_index, wave]) => ({
      wave_index,
      batch_list: groups(wave, 'batch_index').map(([batch_index, batch]) => ({
        batch_index,
        spawn_offset_seconds: batch[0]!.offset,
        monster_list: batch.flatMap((one) => Array.from({ length: one.count }, () => enlist(one))),
      })),
    })),
    monster_num: rows.reduce((sum, { count }) => sum + count, 0),
    player: {
      id: ACCOUNT.id,
      attr_list: [...heroAttributes].map(([id, val]) => ({ id, val })),
      skill_list: hero.skills.map(([id, lv]) => ({ id, lv })),
      equip_list: hero.equipment.map((base_id, i) => ({ id: i + 1, base_id, affix_list: [] })),
    },
  };
  // Used for the stage definition and again for the selection that covers the arcanes, so both
  // rest on the same rows.
  const combatRows = { skillRows, buffRows };
  const definition = mainStageDefinition(
    admission,
    row,
    monsterRows,
    { ...ACCOUNT, lv: hero.level },
    combatRows,
    { affixes, attributes, weapons },
    byId(attacks),
  );
  return {
    row,
    gold,
    definition: withArcanes(definition, hero, new BattleCombatConfigSelection(combatRows)),
    combatPower: String(powerOf(heroAttributes)),
  };
}

/** The hero's own at its level, and those of its equipment. */
async function attributesOf(tables: Tables, hero: DemoHero): Promise<ReadonlyMap<number, number>> {
  type Row = { readonly id: number; readonly main_attr: readonly Attribute[] };
  // The hero table comes first; the seven equipment tables are gathered in one list, as an item is
  // looked up by id, whatever its slot.
  const [heroes, ...equipment] = await Promise.all([
    tables.read<{ id: number; attr: readonly Attribute[]; grow: readonly Attribute[] }>('base_hero'),
    ...[1, 2, 3, 4, 5, 6, 7].map((slot) => tables.read<Row>(`base_equip_${slot}`)),
  ]);
  const { attr, grow } = byId(heroes).get(HERO)!;
  const sum = new Map<number, number>();
  const add = (list: readonly Attribute[], times = 1) => {
    for (const { id, val } of list) sum.set(id, (sum.get(id) ?? 0) + val * times);
  };
  add(attr);
  // Growth starts with the second level: level 12 adds it 11 times, level 1 not at all.
  add(grow, hero.level - 1);
  // Going through the table rows rather than the hero's list means that an id worn twice still
  // counts once per row.
  for (const { id, main_attr } of equipment.flat()) if (hero.equipment.includes(id)) add(main_attr);
  return sum;
}

/**
 * Both attack bounds weigh 4 and health weighs 0.3, with 0 for what is missing: attack 50 to 70
 * and 1000 health give 480 + 300 = 780.
 */
const powerOf = (attributes: ReadonlyMap<number, number>) =>
  Math.floor(
    4 * ((attributes.get(MINIMUM_ATTACK) ?? 0) + (attributes.get(MAXIMUM_ATTACK) ?? 0)) +
      0.3 * (attributes.get(HEALTH) ?? 0),
  );

/** A first battle lasts long enough for every skill, and forgives. */
const PACE = { health: 1.3, strongHealth: 2.8, attack: 0.9 } as const;

/**
 * The row's percentage is multiplied by the pace: for a common monster with `health` 150 it is 150
 * * 1.3 = 195 per cent, so 200 health becomes 390. Attributes other than health and attack stay at
 * 100 per cent and are merely rounded.
 */
function raised({ id, val }: Attribute, { type, health = 100, attack = 100 }: WaveRow): Attribute {
  const toughness = type === COMMON ? PACE.health : PACE.strongHealth;
  const isAttack = id === MINIMUM_ATTACK || id === MAXIMUM_ATTACK;
  const percent = id === HEALTH ? health * toughness : isAttack ? attack * PACE.attack : 100;
  return { id, val: Math.round((val * percent) / 100) };
}

/**
 * Groups come out in ascending key order whatever the order of the table, while rows within a
 * group keep theirs: keys 2, 1, 2 give group 1 with one row, then group 2 with two.
 */
function groups<K extends string, R extends Readonly<Record<K, number>>>(rows: readonly R[], key: K) {
  const found = new Map<number, R[]>();
  for (const row of rows) found.set(row[key], [...(found.get(row[key]) ?? []), row]);
  return [...found].sort(([a], [b]) => a - b);
}

/**
 * Works on copies, so the definition passed in stays as it was. All arcanes go into the loadout,
 * and the first four into a build source as well.
 */
function withArcanes(
  definition: BattleDefinition,
  { skills, arcanes }: DemoHero,
  selection: BattleCombatConfigSelection,
): BattleDefinition {
  const { payload } = definition;
  // An additional source beside those of the worn equipment. Each of the first four arcanes
  // becomes an effect of level 1; a shorter list simply gives fewer.
  const start: BuildSource = {
    source: { kind: 'equipment', instanceId: 'demo', definitionId: 1, level: 1 },
    effects: arcanes.slice(0, 4).map((skillId) => ({ kind: 'arcane-start', skillId, level: 1 })),
  };
  const player = {
    ...payload.player,
    arcaneLoadout: arcanes,
    buildSources: [...(payload.player.buildSources ?? []), start],
  };
  // The combat config is selected anew and replaces the one from the spread, because it now has to
  // cover the arcanes along with the hero's skills.
  return {
    ...definition,
    combatConfig: selection.require({ skillIds: [...skills.map(([id]) => id), ...arcanes] }),
    payload: { ...payload, player },
  };
}
