/*
 * Checks the table service against a reader that serves tables from memory and notes each path it
 * is asked for. From these notes the tests tell whether a table was loaded once, again after a
 * failure, or not at all. The tests of the service each build a new one, so that no loaded table
 * carries over. The last test needs only simple readers, because it counts the runs of the work
 * itself.
 */
import { expect, it, vi } from 'vitest';
import { onceForTables, TableReaderBase, TableReaderService } from './tableReader';

const files: Record<string, unknown> = {
  '/base_item': {
    '10': { id: 10, kind: 1, name: 'rope' },
    '9': { id: 9, kind: 2, name: 'lamp' },
    a: { id: -1, kind: 2, name: 'odd' },
    '101': { id: 101, kind: 2, name: 'oil' },
  },
  '/base_shop': { '1': { id: 1 } },
  '/base_list': [{ id: 1 }],
};

function setUp() {
  const reads: string[] = [];
  class Files extends TableReaderBase {
    override async read(bundle: string, path: string): Promise<unknown> {
      // Noted before the check below, so that failed loads count too.
      reads.push(bundle + path);
      if (!(path in files)) throw new Error(`no ${path}`);
      // The service freezes rows; a copy keeps that away from the shared tables above.
      return structuredClone(files[path]);
    }
  }
  const logger = { info: vi.fn(), warn: vi.fn() };
  const tables = new TableReaderService({
    TableReaderClass: Files,
    bundleName: 'config',
    pathPrefix: '',
    logger,
  });
  return { reads, logger, tables };
}

it('reads rows in ascending id order from one load', async () => {
  const { reads, tables } = setUp();
  // The second call comes before the table has arrived and must join the load under way.
  const [rows, again] = await Promise.all([tables.read('base_item'), tables.read('base_item')]);
  // JavaScript lists integer keys in ascending order and other keys after them, which is why the
  // row under "a" stands last in spite of its id of -1.
  expect(rows.map((row) => row.id)).toEqual([9, 10, 101, -1]);
  expect(again[0]).toBe(rows[0]);
  expect(Object.isFrozen(rows[0])).toBe(true);
  expect(reads).toEqual(['config/base_item']);
});

it('finds the first row that matches every pair, strictly', async () => {
  const { tables } = setUp();
  const find = async (...pairs: unknown[]) =>
    (await tables.readOne<{ name: string }>('base_item', ...pairs))?.name ?? null;
  expect(await find('id', 101)).toBe('oil');
  // The text equals a key of the table, but the row's id is a number, so there is no match.
  expect(await find('id', '101')).toBeNull();
  // Plain objects inherit a property of this name, which must not be taken for a row.
  expect(await find('id', 'constructor')).toBeNull();
  // Two rows are of kind 2. Both pairs together pick oil, while the kind alone gives lamp, the
  // first of them.
  expect(await find('kind', 2, 'name', 'oil')).toBe('oil');
  expect(await find('kind', 2)).toBe('lamp');
});

it('refuses bad arguments before it loads anything', async () => {
  const { reads, tables } = setUp();
  await expect(tables.readOne('base_item')).rejects.toThrow(
    '[TableReaderService] readOne 参数不能为空: tableName=base_item',
  );
  await expect(tables.readOne('base_item', 'id')).rejects.toThrow(
    '[TableReaderService] readOne 参数必须是字段名和值成对传入: tableName=base_item',
  );
  expect(reads).toEqual([]);
});

it('fails for a table that is missing or no object, and tries again when asked again', async () => {
  const { reads, tables } = setUp();
  await expect(tables.read('base_gone')).rejects.toThrow('no /base_gone');
  await expect(tables.read('base_gone')).rejects.toThrow('no /base_gone');
  await expect(tables.read('base_list')).rejects.toThrow('base_list');
  // The missing table appears twice, because a failed load is not kept.
  expect(reads).toEqual(['config/base_gone', 'config/base_gone', 'config/base_list']);
  expect(await tables.read('base_shop')).toHaveLength(1);
});

it('preloads each table once and past the failing ones', async () => {
  const { reads, logger, tables } = setUp();
  await tables.preload(['base_shop', '', 'base_gone', 'base_shop', 'base_item'], 2);
  // Five names lead to three loads: the empty one and the second base_shop drop out, and the
  // failure of base_gone does not stop base_item.
  expect(reads).toEqual(['config/base_shop', 'config/base_gone', 'config/base_item']);
  expect(logger.warn).toHaveBeenCalledWith(
    'TablePerf',
    'preload failed',
    { tableName: 'base_gone' },
    expect.any(Error),
  );
  expect(logger.info).toHaveBeenLastCalledWith(
    'TablePerf',
    'preload complete',
    expect.objectContaining({ loaded: 2, total: 3 }),
  );
});

it('works on tables once for each reader, unless that fails', async () => {
  let runs = 0;
  const work = onceForTables(async (tables) => {
    runs++;
    return (await tables.read('base_item')).length;
  });
  const broken = { read: () => Promise.reject(new Error('offline')) } as unknown as TableReaderService;
  await expect(work(broken)).rejects.toThrow('offline');
  // The same reader again: a failed run is not remembered, so the work starts anew and the count
  // reaches 2.
  await expect(work(broken)).rejects.toThrow('offline');
  expect(runs).toBe(2);
  const sound = { read: async () => [1, 2, 3] } as unknown as TableReaderService;
  // Both calls share one run, which takes the count from 2 to 3; each gets the length of the three
  // rows.
  expect(await Promise.all([work(sound), work(sound)])).toEqual([3, 3]);
  expect(runs).toBe(3);
});
