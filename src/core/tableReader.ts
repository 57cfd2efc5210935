import { deepFreeze } from './deepFreeze';
import type { LoggerService } from './logger';

export interface TableRow {
  readonly id: number;
}

/** A design table as it lies in its file: rows under their ids written as text. */
export type TableObject = Readonly<Record<string, TableRow>>;

/** Where tables come from; asked once for each table and bundle. */
export abstract class TableReaderBase {
  abstract read(bundleName: string, path: string): Promise<unknown>;
}

export interface TableReaderOptions {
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

  /** Loads tables ahead of their use, some at a time; a table that fails is logged and left for later. */
  async preload(tableNames: readonly string[], concurrency = 1): Promise<void> {
    const names = [...new Set(tableNames)].filter((name) => name !== '');
    if (names.length === 0) return;
    const startedAt = Date.now();
    const waiting = names.values();
    let loaded = 0;
    const work = async () => {
      for (const tableName of waiting) {
        try {
          await this.table(tableName);
          loaded += 1;
        } catch (error) {
          this.config.logger?.warn('TablePerf', 'preload failed', { tableName }, error);
        }
      }
    };
    const workers = Math.min(names.length, Math.max(1, Math.floor(concurrency) || 1));
    await Promise.all(Array.from({ length: workers }, work));
    this.config.logger?.info('TablePerf', 'preload complete', {
      loaded,
      total: names.length,
      elapsedMs: Date.now() - startedAt,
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
    if (typeof content !== 'object' || content === null || Array.isArray(content)) {
      throw new Error(`[TableReaderService] Invalid table: ${tableName}`);
    }
    const table = deepFreeze(content as TableObject);
    this.tableCache.set(tableName, table);
    const elapsedMs = Date.now() - startedAt;
    if (elapsedMs >= SLOW_LOAD_MS) logger?.info('TablePerf', 'load', { tableName, elapsedMs });
    return table;
  }
}

function matches(row: object, pairs: Pairs): boolean {
  for (let index = 0; index < pairs.length; index += 2) {
    if ((row as Record<string, unknown>)[pairs[index] as string] !== pairs[index + 1]) return false;
  }
  return true;
}
