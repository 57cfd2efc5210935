/*
 * Holds the design tables against each other, against the drawn art and against the formulas that
 * generate some of them. The base_*.json files beside this test are read once, when the module
 * loads, into a map from table name to rows, which most checks then share. Checks collect the
 * offenders into a list and expect it to be empty, so one run shows the faulty rows together. Two
 * checks read the files again, because they need the exact text and not the parsed rows.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { shownBy } from '../../tools/assets/references.mjs';
import { tables as formulas, writeTable } from '../../tools/tables.mjs';

type Row = Record<string, unknown> & { id: number };

const folder = import.meta.dirname;
/**
 * Names lose their ".json", so "base_item.json" is found as "base_item". Object.values gives
 * whole-number keys in ascending order, so rows stand by id whatever their order in the file.
 */
const tables = new Map<string, Row[]>(
  readdirSync(folder)
    .filter((file) => file.startsWith('base_') && file.endsWith('.json'))
    .map((file) => [
      file.slice(0, -5),
      Object.values(JSON.parse(readFileSync(join(folder, file), 'utf8')) as Record<string, Row>),
    ]),
);

const EQUIPMENT = [1, 2, 3, 4, 5, 6, 7].map((slot) => `base_equip_${slot}`);
const GOODS = ['base_resource', 'base_item'];
/**
 * For lists of objects: [{ id: 3 }, { id: 4 }] gives 3 and 4, an absent column gives nothing.
 */
const entries = (value: unknown) => ((value as Row[]) ?? []).map((entry) => entry.id);
/**
 * For a single id in the column; 0 is falsy and so names no row.
 */
const one = (value: unknown) => (value ? [value as number] : []);
const many = (value: unknown) => (value as number[]) ?? [];
/**
 * For columns that hold either a flat list of numbers or a list of objects. Of [7, 20] just the 7
 * is an id, while [{ id: 7 }, { id: 8 }] gives 7 and 8.
 */
const pairOrList = (value: unknown) =>
  typeof many(value)[0] === 'number' ? [many(value)[0]!] : entries(value);

/** Column, where its ids must be rows, and how the ids stand in it. 0 and an absent column name nothing. */
const REFERENCES: [table: string, column: string, targets: string[], ids: (value: unknown) => number[]][] = [
  ['base_skill', 'parent_skill_id', ['base_skill'], one],
  ['base_skill', 'buff_ids', ['base_buff'], many],
  ['base_skill', 'attr_id', ['base_attr'], one],
  ['base_buff', 'magic_attribute_ids', ['base_attr'], many],
  ['base_main_stage', 'boss_id', ['base_monster'], one],
  ['base_main_stage', 'pass_reward', GOODS, entries],
  ['base_main_stage', 'pass_reward_40', GOODS, entries],
  ['base_main_stage', 'pass_reward_80', GOODS, entries],
  ['base_main_stage', 'victory_reward', GOODS, entries],
  ['base_main_stage_wave', 'stage_id', ['base_main_stage'], one],
  ['base_main_stage_wave', 'monster_id', ['base_monster'], one],
  ['base_monster', 'atk_effect', ['base_monster_attack'], one],
  ['base_monster', 'attr', ['base_attr'], entries],
  ['base_dungeon', 'boss_id', ['base_monster'], one],
  ['base_dungeon', 'limit', ['base_main_stage'], one],
  ['base_dungeon', 'pass_reward', GOODS, entries],
  ['base_dungeon', 'sweep_cost', GOODS, entries],
  ['base_equip_affix', 'effect_id', ['base_equip_affix_effect'], one],
  ['base_equip_appearance', 'attachment_ids', ['base_equip_appearance_attachment'], many],
  ...EQUIPMENT.map((table): (typeof REFERENCES)[number] => [
    table,
    'appearance_id',
    ['base_equip_appearance'],
    one,
  ]),
  ...EQUIPMENT.map((table): (typeof REFERENCES)[number] => [table, 'quality', ['base_quality'], one]),
  ...EQUIPMENT.map((table): (typeof REFERENCES)[number] => [table, 'main_attr', ['base_attr'], entries]),
  ['base_equip_strength', 'cost', GOODS, entries],
  ['base_expand_capacity', 'cost', GOODS, entries],
  ['base_talent_draw', 'attr_id', ['base_attr'], one],
  ['base_talent_draw_cost', 'cost', GOODS, entries],
  ['base_talent_advanced', 'attr', ['base_attr'], entries],
  ['base_shop', 'cost', GOODS, pairOrList],
  ['base_shop', 'reward', GOODS, pairOrList],
  ['base_shop', 'ad_id', ['base_advertisement'], one],
  ['base_shop', 'guarantee_id', ['base_guarantee'], one],
  ['base_advertisement_reward', 'id', ['base_advertisement'], one],
  ['base_seven_day_sign', 'reward', GOODS, entries],
  ['base_seven_day_sign', 'ad_reward', GOODS, entries],
  ['base_battle_pass', 'reward', GOODS, entries],
  ['base_battle_pass', 'more_reward', GOODS, entries],
  ['base_hero_lv_up', 'reward', GOODS, entries],
  ['base_hero', 'attr', ['base_attr'], entries],
  ['base_hero', 'skills', ['base_skill'], many],
  ['base_hero', 'equips', EQUIPMENT, many],
  ['base_quality', 'decompose', GOODS, entries],
  ['base_mail', 'reward', GOODS, entries],
];

/** Columns that a row may leave out. */
const OPTIONAL: Readonly<Record<string, readonly string[]>> = {
  base_equip_affix_effect: ['grade_param'],
  base_guide: ['content_offset'],
  base_rule: ['title'],
  base_shop: ['ad_id', 'guarantee_id'],
};

describe('design tables', () => {
  it('are all there, each row under its own id', () => {
    // Adding or removing a table file means changing this count. It also keeps the loop below from
    // passing over an empty folder.
    expect(tables.size).toBe(42);
    for (const file of tables.keys()) {
      const text = readFileSync(join(folder, `${file}.json`), 'utf8');
      const table = JSON.parse(text) as Record<string, Row>;
      // Compares the key in the file with the row's own id; a pair that differs is listed with its
      // row.
      expect(
        Object.entries(table).filter(([key, row]) => key !== String(row.id)),
        file,
      ).toEqual([]);
      // Of two rows with one id, JSON keeps the second and says nothing.
      const ids = [...text.matchAll(/"(\d+)":\s*\{/g)].map(([, id]) => id);
      // Keeps an id whose first place is an earlier one: of "1", "2", "1" the last is reported.
      expect(
        ids.filter((id, at) => ids.indexOf(id) !== at),
        `${file}: ids that stand there twice`,
      ).toEqual([]);
    }
  });

  it('have the columns of their first row in every row', () => {
    // A column is written with the kind of its value, such as "cost (list)". A change of kind
    // therefore counts as a difference: a number where the first row has a list is reported both
    // as lacking and as unknown. Optional columns are left out on both sides.
    const columnsOf = (table: string, row: Row) =>
      Object.entries(row)
        .filter(([column]) => !OPTIONAL[table]?.includes(column))
        .map(([column, value]) => `${column} (${Array.isArray(value) ? 'list' : typeof value})`);
    const differing = [...tables].flatMap(([table, rows]) => {
      // The first row is the one with the lowest id and sets the pattern for its table. A table
      // without rows would throw here.
      const usual = columnsOf(table, rows[0]!);
      return rows.flatMap((row) => {
        const columns = columnsOf(table, row);
        const lacking = usual.filter((column) => !columns.includes(column));
        const unknown = columns.filter((column) => !usual.includes(column));
        return [
          ...lacking.map((column) => `${table} ${row.id} lacks ${column}`),
          ...unknown.map((column) => `${table} ${row.id} alone has ${column}`),
        ];
      });
    });
    expect(differing).toEqual([]);
  });

  it('name only rows that exist', () => {
    const missing = REFERENCES.flatMap(([table, column, targets, ids]) => {
      // The ids of the target tables are pooled, so a reward may name a resource or an item. A
      // table name that has no file throws instead of passing unnoticed.
      const known = new Set(targets.flatMap((target) => tables.get(target)!.map((row) => row.id)));
      return tables.get(table)!.flatMap((row) =>
        ids(row[column])
          .filter((id) => !known.has(id))
          .map((id) => `${table} ${row.id}: ${column} ${id}`),
      );
    });
    expect(missing).toEqual([]);
  });

  it('name only effects that are drawn', () => {
    const art = join(folder, '../../assets/battle/spine/effect');
    const { prefabs } = JSON.parse(readFileSync(join(art, 'prefabs.json'), 'utf8')) as {
      prefabs: Record<string, { skeleton: string; art?: string }>;
    };
    // Pairs a label with the effect's name, so that a failure tells which row asked for it.
    // Attacks give a path, of which the last part counts: "a/b/hit" looks for "hit".
    const wanted = [
      ...tables.get('base_buff')!.map((row) => [`buff ${row.id}`, row.buff_effect]),
      ...tables
        .get('base_monster_attack')!
        .map((row) => [`attack ${row.id}`, (row.effect_prefab as string).split('/').at(-1)]),
    ];
    // First the names must be known to prefabs.json, then the files behind its entries must exist.
    // The second check covers entries that no row uses as well.
    expect(wanted.filter(([, effect]) => !prefabs[effect as string])).toEqual([]);
    // An entry without `art` is drawn under its skeleton's name. Either way a .json and an .svg
    // file are needed.
    const files = Object.values(prefabs).flatMap(({ skeleton, art: drawing = skeleton }) =>
      ['json', 'svg'].map((type) => `${drawing}.${type}`),
    );
    expect(files.filter((file) => !existsSync(join(art, file)))).toEqual([]);
  });

  it('name only icons and monsters that are drawn', () => {
    const art = join(folder, '../../assets');
    const files = [...tables].flatMap(([table, rows]) =>
      rows.flatMap((row) => {
        // Rows for which shownBy gives nothing add no file, as flatMap drops the empty list.
        // Monsters are looked up as .json, the other tables' pictures as .svg.
        const shown = shownBy(table, row);
        return shown ? `${shown.join('/')}.${table === 'base_monster' ? 'json' : 'svg'}` : [];
      }),
    );
    // Guards the next check, which would pass without looking at anything if shownBy stopped
    // finding pictures.
    expect(files.length).toBeGreaterThan(100);
    expect(files.filter((file) => !existsSync(join(art, file)))).toEqual([]);
  });

  it('announce for each stage and dungeon the leader who comes last of all', () => {
    // A Map keeps the last value set for a key. As rows come in ascending id order, what remains
    // for a stage is its wave row with the highest id.
    const last = new Map(tables.get('base_main_stage_wave')!.map((row) => [row.stage_id, row]));
    const places = [...tables.get('base_main_stage')!, ...tables.get('base_dungeon')!];
    // A dungeon's `limit` names the main stage whose waves are looked up; a row without that
    // column stands for itself through its own id. The last wave must have the announced boss as
    // its monster and be of type 5 or 6. A place whose stage has no wave rows throws.
    const wrong = places.filter(({ id, limit = id, boss_id }) => {
      const { monster_id, type } = last.get(limit)!;
      return monster_id !== boss_id || (type !== 5 && type !== 6);
    });
    expect(wrong).toEqual([]);
  });

  it('give no id to two kinds of goods', () => {
    // Resources, items and the seven equipment tables share one range of ids, so an id alone tells
    // which table it belongs to. A repeated id makes the set smaller than the list.
    const ids = [...GOODS, ...EQUIPMENT].flatMap((table) => tables.get(table)!.map((row) => row.id));
    expect(new Set(ids).size).toBe(ids.length);
  });

  it('follow their formulas: run "node tools/tables.mjs" after a change there', () => {
    for (const [name, rows] of Object.entries(formulas)) {
      // The file must equal the generated text character for character, spacing included.
      // Comparing first and expecting true makes a failure show the table's name rather than two
      // whole files.
      expect(readFileSync(join(folder, `${name}.json`), 'utf8') === writeTable(rows()), name).toBe(true);
    }
  });
});
