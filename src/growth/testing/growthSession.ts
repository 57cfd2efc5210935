import { TableReaderBase, TableReaderService } from '../../core/tableReader';
import { startTestSession } from '../../net/testing/testSession';

const TABLES = import.meta.glob<object>('../../data/base_*.json', { import: 'default', eager: true });

class ShippedTables extends TableReaderBase {
  async read(_bundle: string, path: string): Promise<unknown> {
    return TABLES[`../../${path}.json`];
  }
}

/** The client's side of the protocol with the tables as shipped, and a server in memory. */
export function startGrowthSession() {
  const session = startTestSession();
  session.registry.register(
    new TableReaderService({ TableReaderClass: ShippedTables, bundleName: 'config', pathPrefix: 'data' }),
  );
  return session;
}
