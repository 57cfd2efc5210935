import { isRecord } from '../base/checks';
import { deepFreeze } from '../base/deepFreeze';
import type { LoggerService } from './logger';
import { preload } from './preload';
import { Context } from './serviceContainer';

interface TableRow {
  readonly id: number;
}

/** A design table as it lies in its file: rows under their ids written as text. */
type TableObject = Readonly<Record<string, TableRow>>;

/** Where tables come from; asked once for each table and bundle. */
export abstract class TableReaderBase {
  abstract read(bundleName: string, path: string): Promise<unknown>;
}

interface TableReaderOptions {
  TableReaderClass: new () => TableReaderBase;
  bundleName: string;
  pathPrefix: string;
  logger?: Pick<LoggerService, 'info' | 'warn'>;
}

/** Loads that take this long are worth a line in the log. */
const SLOW_LOAD_MS = 50;

type Pairs = readonly unknown[];

/** Design tables by name, each loaded once. Rows are shared by all callers and frozen. */
export class TableReaderService {
  private readonly tableReader: TableReaderBase;
  private readonly tableCache = new Map<string, TableObject>();
  private readonly tableLoadPromises = new Map<string, Promise<TableObject>>();

  constructor(private readonly config: TableReaderOptions) {
    this.tableReader = new config.TableReaderClass();
  }

  /** All rows in ascending id order. */
  async read<R extends object = TableRow>(tableName: string): Promise<R[]> {
    return Object.values(await this.table(tableName)) as object[] as R[];
  }

  /** The first row in which every named field is strictly equal to its value: name, value, name, value. */
  async readOne<R extends object = TableRow>(tableName: string, ...pairs: Pairs): Promise<R | null> {
    if (pairs.length === 0) {
      throw new Error(`[TableReaderService] readOne 参数不能为空: tableName=${tableName}`);
    }
    if (pairs.length % 2 !== 0) {
      throw new Error(`[TableReaderService] readOne 参数必须是字段名和值成对传入: tableName=${tableName}`);
    }
    const table = await this.table(tableName);
    if (pairs.length === 2 && pairs[0] === 'id') {
      const key = String(pairs[1]);
      const row = Object.hasOwn(table, key) ? table[key] : undefined;
      if (row && row.id === pairs[1]) return row as object as R;
    }
    const row = Object.values(table).find((candidate) => matches(candidate, pairs));
    return (row as object as R | undefined) ?? null;
  }

  /** Loads tables ahead of their use, some at a time. */
  preload(tableNames: readonly string[], concurrency = 1): Promise<void> {
    const names = tableNames.filter((name) => name !== '');
    return preload(new Map(names.map((name) => [name, name])), (name) => this.table(name), {
      concurrency,
      tag: 'TablePerf',
      label: 'tableName',
      logger: this.config.logger,
    });
  }

  private table(tableName: string): Promise<TableObject> {
    const cached = this.tableCache.get(tableName);
    if (cached) return Promise.resolve(cached);
    let load = this.tableLoadPromises.get(tableName);
    if (!load) {
      load = this.load(tableName).finally(() => this.tableLoadPromises.delete(tableName));
      this.tableLoadPromises.set(tableName, load);
    }
    return load;
  }

  private async load(tableName: string): Promise<TableObject> {
    const startedAt = Date.now();
    const { bundleName, pathPrefix, logger } = this.config;
    const content = await this.tableReader.read(bundleName, `${pathPrefix}/${tableName}`);
    if (!isRecord(content)) {
      throw new Error(`[TableReaderService] Invalid table: ${tableName}`);
    }
    const table = deepFreeze(content as TableObject);
    this.tableCache.set(tableName, table);
    const elapsedMs = Date.now() - startedAt;
    if (elapsedMs >= SLOW_LOAD_MS) logger?.info('TablePerf', 'load', { tableName, elapsedMs });
    return table;
  }
}

/**
 * Work on tables that each opening of a screen asks for: done once for a reader, whose tables never change. After a
 * failure the next caller tries again.
 */
export function onceForTables<T>(
  work: (tables: TableReaderService) => Promise<T>,
): (tables: TableReaderService) => Promise<T> {
  const results = new WeakMap<TableReaderService, Promise<T>>();
  return (tables) => {
    const known = results.get(tables);
    if (known) return known;
    const result = work(tables);
    results.set(tables, result);
    result.catch(() => results.delete(tables));
    return result;
  };
}

/** Does such work before a screen is built. That has to do without it after a failure, of which the next caller hears. */
export async function prepareTables<T>(work: (tables: TableReaderService) => Promise<T>): Promise<T | null> {
  const tables = Context.getService(TableReaderService);
  return tables ? work(tables).catch(() => null) : null;
}

function matches(row: object, pairs: Pairs): boolean {
  for (let index = 0; index < pairs.length; index += 2) {
    if ((row as Record<string, unknown>)[pairs[index] as string] !== pairs[index + 1]) return false;
  }
  return true;
}
