import type { Timers } from '../../../net/timers';
import { gameConnection, StageTransport } from '../../entry/stageGateway';

export class DungeonTransport extends StageTransport<'dungeon'> {
  constructor(
    send: (id: number, body: object) => boolean,
    ready: () => boolean,
    timeoutMs?: number,
    onTimeout?: () => void,
    timers?: Timers,
  ) {
    super('dungeon', send, ready, timeoutMs, onTimeout, timers);
  }
}

export const dungeonTransport = new DungeonTransport(...gameConnection('dungeon'));

export const initializeDungeonTransport = (): DungeonTransport => dungeonTransport.initialize();
