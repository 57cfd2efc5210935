import { shippedTables } from '../../core/testing/shippedTables';
import { startTestSession } from '../../net/testing/testSession';

/** The client's side of the protocol with the tables as shipped, and a server in memory. */
export function startGrowthSession() {
  const session = startTestSession();
  session.registry.register(shippedTables());
  return session;
}
