/*
 * Ties the shared stage transport to the 'main_stage' mode and adds a wait for a settlement that
 * no battle request asked for. One instance is built on import and shared by its users, while
 * initializing it is a separate step.
 */
import { GameError } from '../../../base/gameError';
import type { Undo } from '../../../base/undo';
import { text } from '../../../core/text/text';
import type { s2c_main_stage_settle } from '../../../net/schema/battle';
import { gameConnection, type ModeConnection, StageTransport } from '../../entry/stageGateway';

export interface AdvertisementSettlementHandle {
  readonly result: Promise<s2c_main_stage_settle>;
  /** Stops waiting. */
  readonly cancel: Undo;
}

export class MainStageTransport extends StageTransport<'main_stage'> {
  constructor(...connection: ModeConnection) {
    super('main_stage', ...connection);
  }

  /** The rewards of a victory come a second time as a settlement that was not asked for. */
  expectAdvertisementSettlement(): AdvertisementSettlementHandle {
    // Passing a factory instead of a ready error leaves the text lookup to the moment the factory
    // is called.
    return this.expectSettlement(() => new GameError(text('battle_ad_unavailable')));
  }
}

export const mainStageTransport = new MainStageTransport(...gameConnection('main_stage'));

export const initializeMainStageTransport = (): MainStageTransport => mainStageTransport.initialize();
