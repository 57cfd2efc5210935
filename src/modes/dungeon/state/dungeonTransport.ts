/*
 * Binds the stage transport to the 'dungeon' mode and keeps one shared instance, which
 * `initializeDungeonTransport` initializes before handing on the result.
 */
import { gameConnection, type ModeConnection, StageTransport } from '../../entry/stageGateway';

export class DungeonTransport extends StageTransport<'dungeon'> {
  constructor(...connection: ModeConnection) {
    super('dungeon', ...connection);
  }
}

export const dungeonTransport = new DungeonTransport(...gameConnection('dungeon'));

export const initializeDungeonTransport = (): DungeonTransport => dungeonTransport.initialize();
