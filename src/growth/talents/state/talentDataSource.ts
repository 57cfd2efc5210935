/*
 * Loads the talent tables, reads the player's talents and resources from the store, and joins both
 * into a snapshot. `prepare` has to succeed once before `read` reports `configured`; until then
 * the lists are empty. Commands go out as requests and return nothing of the answer: a caller
 * learns of changes through `subscribe` and then reads again.
 */
import { GameError } from '../../../base/gameError';
import { shared } from '../../../base/shared';
import { ResourceId } from '../../../core/config/constants';
import { EventTrigger, GameEvent } from '../../../core/events';
import { Context } from '../../../core/serviceContainer';
import { TableReaderService } from '../../../core/tableReader';
import { text } from '../../../core/text/text';
import { accountProtocol } from '../../../net/accountProtocol';
import { PlayerPrefService } from '../../../player/playerPref';
import { resourceCount } from '../../resourceCount';
import type { TalentCommand, TalentSnapshot } from './talentContracts';
import { loadTalentTables, type TalentTables } from './talentTables';

const CHANGES = [
  GameEvent.TalentInfoUpdate,
  GameEvent.ResourceInfoUpdate,
  GameEvent.LanguageChanged,
] as const;
/**
 * Fills the lists of a snapshot until the tables are loaded, so readers need no check for missing
 * ones.
 */
const NO_TABLES: TalentTables = { definitions: [], costs: [], advanced: [] };

export type TalentDataSource = ReturnType<typeof createTalentDataSource>;

/** Joins the tables of talents with what the server says about the player's, and sends the commands. */
export function createTalentDataSource() {
  const store = Context.getService(PlayerPrefService)!;
  const tables = Context.getService(TableReaderService)!;
  // Stays null when loading fails, so the next `prepare` tries again.
  let configuration: TalentTables | null = null;

  async function configure(): Promise<void> {
    try {
      configuration = await loadTalentTables(tables);
    } catch (error) {
      console.warn('[TalentDataSource]', error);
      // The cause goes to the console; the caller gets a sentence fit for the player.
      throw new GameError(text('talent_config_invalid'));
    }
    // Sent after the assignment, so that a listener who reads at once already finds the tables.
    EventTrigger.dispatch(GameEvent.TalentInfoUpdate);
  }

  return {
    // A getter, so that it gives the session of the moment and not the one in which the source was
    // made.
    get epoch(): number {
      return accountProtocol.sessionEpoch;
    },

    /** Loads the tables once, and asks for the talents when the server has not told them, or always by `force`. */
    prepare: shared(async (force = false): Promise<void> => {
      // Tables come first: if they fail, the error ends the call and the server is not asked.
      if (!configuration) await configure();
      // Offline, this ends without an error and `ready` stays false. Online with the talents
      // known, only `force` leads to a request.
      if (accountProtocol.connected && (force || !store.talents.ready))
        await accountProtocol.request('talent_info', {});
    }),

    read(): TalentSnapshot {
      const { talents } = store;
      // Without a connection the snapshot is not ready and has no draw, whatever the store still
      // holds.
      const { connected, sessionEpoch } = accountProtocol;
      return {
        epoch: sessionEpoch,
        ready: connected && talents.ready,
        configured: configuration !== null,
        ...(configuration ?? NO_TABLES),
        times: talents.times,
        drawLevel: talents.drawLevel,
        advancedId: talents.advancedBaseId,
        levels: new Map(talents.list.map(({ baseId, level }) => [baseId, level])),
        order: talents.order,
        gold: resourceCount(store, ResourceId.Gold),
        gems: resourceCount(store, ResourceId.Diamond),
        drawnIds: talents.drawnBaseIds,
        draw: connected ? talents.draw : null,
        drawSequence: talents.drawSequence,
      };
    },

    // Sends without checking; the model asks the rules beforehand.
    async execute(command: TalentCommand): Promise<void> {
      switch (command.kind) {
        case 'draw':
          await accountProtocol.request('talent_draw', { num: command.count });
          break;
        case 'reroll':
          await accountProtocol.request('talent_reroll', { index: command.index });
          break;
        case 'confirm':
          await accountProtocol.request('talent_confirm', {});
          break;
        case 'activate':
          await accountProtocol.request('talent_activate', {});
      }
    },

    subscribe: (listener: () => void) => EventTrigger.subscribe(CHANGES, listener),
  };
}
