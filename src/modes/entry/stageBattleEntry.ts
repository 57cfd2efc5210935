/*
 * Turns an admission into what the battle screen starts from: the definition of the battle, the
 * request, the reporter and the player's look. The definition is worked out before the entry is
 * returned, so an error in building it comes out of `createBattleEntry` and not later out of
 * `config.load()`, which only hands over the finished object.
 */
import type { BattleConfigLoader, BattleRequest, CharacterAppearance } from '../../battle/sim/ports';
import type { BattleReporter } from '../../battle/sim/settlement';
import type { MonsterAttackRow, MonsterRow } from '../admission/buildSources';
import { protocolPositiveId } from '../admission/protocolNumbers';
import {
  battleSeed,
  mainStageDefinition,
  type StageAccount,
  type StageAdmission,
} from '../admission/stageAdmission';
import type { HeroTables } from './battleTables';

/** An admitted battle, ready for the battle screen. */
export interface StageBattleEntry<R extends BattleReporter = BattleReporter> {
  readonly config: BattleConfigLoader;
  readonly request: BattleRequest;
  readonly reporter: R;
  readonly playerAppearance: CharacterAppearance;
}

interface BattleTables extends HeroTables {
  readonly monsters: ReadonlyMap<number, MonsterRow>;
  readonly attacks: ReadonlyMap<number, MonsterAttackRow>;
}

/** `row` is the stage's or the dungeon's, and a dungeon's id stands in the admission's `stage_id`. */
export function createBattleEntry<R extends BattleReporter>(
  admission: StageAdmission,
  row: { readonly id: number; readonly name: string },
  account: StageAccount,
  { monsters, attacks, combat, equipment, looks }: BattleTables,
  createReporter: (battleId: string) => R,
): StageBattleEntry<R> {
  // The id is read first because the seed, the request and the reporter depend on it. The reporter
  // is created after the other steps, so an error in one of them leaves no reporter to dispose of.
  const battleId = protocolPositiveId(admission.battle_id, 'battle');
  const definition = mainStageDefinition(admission, row, monsters, account, combat, equipment, attacks);
  // Without a player or an equipment list the look is resolved from an empty list, and an item
  // without `base_id` counts as 0.
  const worn = admission.player?.equip_list ?? [];
  const playerAppearance = looks.resolve(worn.map(({ base_id = 0 }) => base_id));
  return {
    config: { load: async () => definition },
    request: {
      battleId,
      stageId: row.id,
      seed: battleSeed(battleId),
      localPlayerId: protocolPositiveId(account.id, 'account'),
    },
    reporter: createReporter(battleId),
    playerAppearance,
  };
}
