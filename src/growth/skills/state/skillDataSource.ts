/*
 * Builds the snapshot of the player's skills from the configuration tables and the player store,
 * and turns commands into server requests. `prepare` has to succeed once before `configured` is
 * true; it loads the tables and asks the server for whatever is lacking. `read` can be called at
 * any time and gives empty or null values for what is not known yet. Whoever subscribes is told of
 * changes through game events and then reads again, so no method hands out new data itself. One
 * command runs at a time, guarded by the pending flag in the store.
 */
import { isPositiveInteger } from '../../../base/checks';
import { GameError } from '../../../base/gameError';
import { shared } from '../../../base/shared';
import { EventTrigger, GameEvent } from '../../../core/events';
import { Context } from '../../../core/serviceContainer';
import { TableReaderService } from '../../../core/tableReader';
import { text } from '../../../core/text/text';
import { EquipmentAffixEffect } from '../../../modes/admission/affixCatalogue';
import { accountProtocol } from '../../../net/accountProtocol';
import { PlayerPrefService } from '../../../player/playerPref';
import { resourceCount } from '../../resourceCount';
import { equipmentSkillLevels } from './equipmentSkillLevels';
import {
  SKILL_POINT_RESOURCE_ID,
  type SkillCommand,
  type SkillSnapshot,
  type SkillTreeNode,
} from './skillContracts';
import { loadSkillTree } from './skillTree';

const LEVEL_EFFECTS: readonly number[] = [
  EquipmentAffixEffect.SkillLevel,
  EquipmentAffixEffect.FixedSkillLevel,
];

const CHANGES = [
  GameEvent.SkillInfoUpdate,
  GameEvent.EquipmentInfoUpdate,
  GameEvent.ResourceInfoUpdate,
  GameEvent.PlayerInfoUpdate,
  GameEvent.PlayerLvUpdate,
  GameEvent.LanguageChanged,
] as const;

export type SkillDataSource = ReturnType<typeof createSkillDataSource>;

/** Joins the table of skills with what the server says about the player's, and sends the changes. */
export function createSkillDataSource() {
  const store = Context.getService(PlayerPrefService)!;
  const tables = Context.getService(TableReaderService)!;
  // Null until both tables are loaded and valid; `configured` is derived from it.
  let definitions: readonly SkillTreeNode[] | null = null;
  let levelAffixes: ReadonlySet<number> = new Set();
  // Uses the event that stands for a change of the skills, so subscribers need not tell a table
  // load or a pending flag from new server data.
  const announce = () => EventTrigger.dispatch(GameEvent.SkillInfoUpdate);

  async function configure(): Promise<void> {
    try {
      // Both loads have to succeed. If either fails, `definitions` stays null and the next
      // `prepare` tries again.
      const [tree, affixes] = await Promise.all([
        loadSkillTree(tables),
        tables.read<{ id: number; effect_id: number }>('base_equip_affix'),
      ]);
      levelAffixes = new Set(
        affixes.filter(({ effect_id }) => LEVEL_EFFECTS.includes(effect_id)).map(({ id }) => id),
      );
      // Set last, because it marks the configuration as complete.
      definitions = tree;
    } catch (error) {
      console.warn('[SkillDataSource] Invalid skill configuration', error);
      // The cause goes to the console; the player gets a readable sentence in its place.
      throw new GameError(text('skill_config_invalid'));
    }
    announce();
  }

  async function send(command: SkillCommand): Promise<void> {
    const { page, kind } = command;
    // Leaves early: no list of skills is asked for after a switch.
    if (kind === 'switch') {
      await accountProtocol.request('skill_switch', { page_id: page });
      return;
    }
    // Taken before the first await, so that it stands for the session in which the command began.
    const isSession = accountProtocol.currentSession();
    // Looks the page up anew at each call. The comparison below is by identity: a push for this
    // page puts another object there, while a push for another page leaves it alone.
    const recordOf = () => store.skills.pages.find(({ id }) => id === page);
    const before = recordOf();
    if (kind === 'upgrade')
      await accountProtocol.request('skill_upgrade', { page_id: page, skill_id: command.skill });
    else await accountProtocol.request('skill_reset', { page_id: page, stage: command.stage });
    // The server may have pushed the changed page already.
    if (isSession() && recordOf() === before) await accountProtocol.request('skill_info', {});
  }

  return {
    get epoch(): number {
      return accountProtocol.sessionEpoch;
    },

    /** Loads the tables once, and asks for what the server has not told; `force` asks for all of it again. */
    prepare: shared(async (force = false): Promise<void> => {
      if (!definitions) await configure();
      // Offline, the tables are loaded all the same, and only the requests are left out.
      if (!accountProtocol.connected) return;
      const { skills, equipment } = store;
      // A condition that fails leaves `false` in the array, which `Promise.all` takes as already
      // done.
      await Promise.all([
        !skills.pending && (force || !skills.ready) && accountProtocol.request('skill_info', {}),
        (force || !equipment.ready) && accountProtocol.request('equip_info', {}),
      ]);
    }),

    // Makes a new object at each call. While the tables are missing, the empty tree also yields no
    // equipment levels, since a skill without a definition is passed over there.
    read(): SkillSnapshot {
      const { skills, equipment, isPlayerInfoReady, playerModel } = store;
      const { connected, sessionEpoch } = accountProtocol;
      return {
        epoch: sessionEpoch,
        ready: connected && skills.ready,
        configured: definitions !== null,
        pending: skills.pending,
        activePage: skills.activePage,
        pages: skills.pages,
        definitions: definitions ?? [],
        equipmentLevels: connected ? equipmentSkillLevels(equipment, levelAffixes, definitions ?? []) : {},
        playerLevel: isPlayerInfoReady && isPositiveInteger(playerModel.lv) ? playerModel.lv : null,
        totalPoints: resourceCount(store, SKILL_POINT_RESOURCE_ID),
      };
    },

    async execute(command: SkillCommand): Promise<void> {
      if (store.skills.pending) throw new GameError(text('account_request_waiting'));
      const isSession = accountProtocol.currentSession();
      // Announces each change of the flag, so that snapshots show a pending command at its start
      // and at its end.
      const setPending = (pending: boolean) => {
        store.skills.pending = pending;
        announce();
      };
      setPending(true);
      // A request that fails must clear the flag too, or every later command would be refused as
      // waiting.
      try {
        await send(command);
      } finally {
        // The end of a session has cleared it already.
        if (isSession()) setPending(false);
      }
    },

    subscribe: (listener: () => void) => EventTrigger.subscribe(CHANGES, listener),
  };
}
