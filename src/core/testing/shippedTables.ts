import { TableReaderBase, TableReaderService } from '../tableReader';

const TABLES = import.meta.glob<object>('../../data/base_*.json', { import: 'default', eager: true });

class ShippedTables extends TableReaderBase {
  async read(_bundle: string, path: string): Promise<unknown> {
    return TABLES[`../../${path}.json`];
  }
}

/** The tables as the game ships them, for tests without bundles. */
export const shippedTables = () =>
  new TableReaderService({ TableReaderClass: ShippedTables, bundleName: 'config', pathPrefix: 'data' });
