/*
 * Checks a server admission and converts it into the BattleDefinition that the simulation runs.
 * mainStageDefinition first settles whose battle and which stage it is, then reads the hero's
 * attributes, which the loadout needs, and then lets a WavePlan walk the waves, batches and
 * monsters while it counts them. Hero and monsters share readAttributes, and requireInteger guards
 * most plain numbers. The finished definition passes through readSideScrollStageConfig before it
 * is returned. battleSeed stands apart and needs nothing but the id.
 */
import { GameError } from '../../base/gameError';
import {
  attacksPerSecondToScaled,
  CombatAttributeId,
  type CombatAttributeRecord,
  createCombatAttributes,
  isCombatAttributeId,
} from '../../battle/sim/attributes';
import type { BattleDefinition, StageActorConfig } from '../../battle/sim/definition';
import { readSideScrollStageConfig } from '../../battle/sim/definitionValidation';
import { BattleAttackStrategy, BattleEntryKind, BattleMoveKind } from '../../battle/sim/vocabulary';
import type { TextKey } from '../../core/text/builtInTexts';
import { text } from '../../core/text/text';
import { rankOf } from './affixDefinition';
import {
  isModelName,
  type MonsterAttackRow,
  type MonsterRow,
  monsterBattleBuild,
  monsterSkeletonKey,
} from './buildSources';
import { type AdmittedLoadout, type CombatTableRows, prepareMainStageCombat } from './combatPreparation';
import type { EquipmentTableRows } from './equipmentBattleTables';
import {
  exactNumber,
  HIGHEST_HEALTH,
  type ProtocolNumber,
  positiveIdText,
  protocolPositiveId,
} from './protocolNumbers';

/**
 * A missing val counts as 0, but a missing id is refused.
 */
interface AdmittedAttribute {
  readonly id?: number;
  readonly val?: ProtocolNumber;
}

/**
 * Fields are optional because the answer may lack them, not because a battle can do without:
 * enemy() refuses a monster that lacks any of its codes, its level or its ids.
 */
interface AdmittedMonster {
  readonly id?: ProtocolNumber;
  readonly base_id?: number;
  readonly type?: number;
  readonly move_type?: number;
  readonly enter_type?: number;
  readonly atk_strategy?: number;
  readonly lv?: number;
  readonly attr_list?: readonly AdmittedAttribute[];
}

/**
 * A missing wave_index is read as 0 and a missing offset as 0, whereas batch_index has to be given
 * and starts at 1.
 */
interface AdmittedWave {
  readonly wave_index?: number;
  readonly batch_list?: readonly {
    readonly batch_index?: number;
    readonly spawn_offset_seconds?: number;
    readonly monster_list?: readonly AdmittedMonster[];
  }[];
}

/** The server's answer to entering a stage. A dungeon's comes with its id as `stage_id`. */
export interface StageAdmission {
  /**
   * Checked for its range here, but not copied into the definition.
   */
  readonly battle_id?: ProtocolNumber;
  readonly stage_id?: number;
  /**
   * Has to equal the number of monsters in all waves together.
   */
  readonly monster_num?: number;
  readonly wave_list?: readonly AdmittedWave[];
  readonly player?: AdmittedLoadout & {
    readonly id?: ProtocolNumber;
    readonly attr_list?: readonly AdmittedAttribute[];
  };
}

/**
 * The id is compared with the admitted player's; name and level are shown for the hero in the
 * battle, as the admission's own player fields supply neither here.
 */
export interface StageAccount {
  readonly id: ProtocolNumber;
  readonly nickName: string;
  readonly lv: number;
}

/** An admission without attributes; its message is for the player. */
export class MainStageAttributeError extends GameError {
  constructor(
    readonly fieldPath: string,
    message: TextKey,
  ) {
    super(text(message));
    this.name = 'MainStageAttributeError';
  }
}

/**
 * Spread into the top level of each definition. The simulation advances 30 steps per second.
 */
const STAGE = {
  worldWidth: 6480,
  worldHeight: 1280,
  infiniteHorizontal: true,
  fixedStepSeconds: 1 / 30,
};
const LANE_Y = 560;
const HERO = { prefabKey: 'spine/role/juese001/skeleton', spawnX: 2400 };
/**
 * Highest spawn offset of a batch; exactly 86400 is still accepted.
 */
const DAY_SECONDS = 86400;

// The server's codes count from 1.
const ENTRIES = [
  undefined,
  BattleEntryKind.Ground,
  BattleEntryKind.Descend,
  BattleEntryKind.Burrow,
  BattleEntryKind.Fly,
];
/**
 * As with the entries, slot 0 is undefined, so code 0 and codes past the end both find nothing and
 * are refused by the caller.
 */
const STRATEGIES = [
  undefined,
  BattleAttackStrategy.Approach,
  BattleAttackStrategy.Stationary,
  BattleAttackStrategy.Kite,
];
const MOVES = [undefined, BattleMoveKind.Ground, BattleMoveKind.Flying];

/** Turns an admission into the battle that it describes; throws at the first thing that does not fit. */
export function mainStageDefinition(
  admission: StageAdmission,
  stageRow: { readonly id: number; readonly name: string },
  monsters: ReadonlyMap<number, MonsterRow>,
  account: StageAccount,
  combatRows: CombatTableRows,
  equipmentRows: EquipmentTableRows,
  attacks: ReadonlyMap<number, MonsterAttackRow>,
): BattleDefinition {
  // Called for its check alone; the text it returns is not needed.
  protocolPositiveId(admission.battle_id, 'battle');
  const { player } = admission;
  if (admission.stage_id !== stageRow.id || !player) throw new Error('Invalid main stage admission');
  // Both ids are brought to text first, because one may be a number and the other a string or a
  // Long, which would never compare equal directly.
  if (protocolPositiveId(player.id, 'player') !== positiveIdText(account.id))
    throw new Error('Battle belongs to a different player');
  const attributes = readAttributes(player.attr_list, 'player.attr_list', 'stage_player_attributes_missing');
  if (attributes[CombatAttributeId.Health] > HIGHEST_HEALTH)
    throw new Error('Player health exceeds settlement protocol int32 range');
  const combat = prepareMainStageCombat(player, attributes, combatRows, equipmentRows);
  const plan = new WavePlan(monsters, attacks);
  // read() has to finish before monsterCount is compared, since it does the counting.
  const waves = plan.read(admission.wave_list ?? []);
  // The least value of 1 also refuses an admission without monsters that honestly claims 0.
  if (requireInteger(admission.monster_num, 'monster count', 1) !== plan.monsterCount)
    throw new Error('Server monster count does not match wave plan');

  // With no skills the spread adds neither skills nor startSkillsOnCooldown, so both keys are
  // absent rather than empty.
  const definition: BattleDefinition = {
    ...STAGE,
    stageId: stageRow.id,
    combatConfig: combat.combatConfig,
    payload: {
      kind: 'side-scroll-v1',
      stageTitle: stageRow.name,
      laneY: LANE_Y,
      interWaveDelayTicks: 0,
      player: {
        ...HERO,
        displayName: account.nickName,
        level: account.lv,
        attributes,
        zeroRangeIsMelee: true,
        buildSources: combat.buildSources,
        weaponType: combat.weaponType,
        ...(combat.skills.length > 0 && { skills: combat.skills, startSkillsOnCooldown: true }),
      },
      waves,
    },
  };
  // Runs over the complete definition before any caller gets it; the result is not used.
  readSideScrollStageConfig(definition);
  return definition;
}

/**
 * Holds the count and the ids of one admission across all its waves. Use a new one for each
 * admission: a second read() would go on counting and refuse ids it has already seen.
 */
class WavePlan {
  monsterCount = 0;
  private readonly ids = new Set<string>();

  constructor(
    private readonly monsters: ReadonlyMap<number, MonsterRow>,
    private readonly attacks: ReadonlyMap<number, MonsterAttackRow>,
  ) {}

  /**
   * Keeps the order of the server's lists. The batches of a wave are flattened into one list of
   * enemies, each of which carries its batch index and its offset in milliseconds.
   */
  read(waves: readonly AdmittedWave[]): { enemies: StageActorConfig[] }[] {
    // Starts below 0 so that a first wave with index 0, or with none, is accepted. Gaps between
    // indexes are allowed, repeats are not.
    let previousWave = -1;
    return waves.map(({ wave_index = 0, batch_list = [] }, w) => {
      if (requireInteger(wave_index, 'wave index') <= previousWave)
        throw new Error('Wave indexes must increase');
      previousWave = wave_index;
      // Begins anew in each wave, so batch indexes and offsets are compared only within their
      // wave.
      let previous = { index: 0, offset: 0 };
      const enemies = batch_list.flatMap((batch, b) => {
        const index = requireInteger(batch.batch_index, 'batch index', 1);
        const offset = requireInteger(batch.spawn_offset_seconds ?? 0, 'spawn offset');
        // Indexes must rise, but offsets may stay equal: 5 then 5 passes, 5 then 4 is refused.
        if (index <= previous.index || offset < previous.offset || offset > DAY_SECONDS)
          throw new Error('Invalid batch timing/order');
        previous = { index, offset };
        const { monster_list = [] } = batch;
        if (monster_list.length === 0) throw new Error('Empty monster batch');
        return monster_list.map((monster, m) => ({
          ...this.enemy(monster, `wave_list[${w}].batch_list[${b}].monster_list[${m}]`),
          spawnBatchIndex: index,
          spawnOffsetMs: offset * 1000,
        }));
      });
      return { enemies };
    });
  }

  /**
   * Checks come before the count, so monsterCount covers only monsters that were accepted. The
   * path is used just to name the attribute list in an error.
   */
  private enemy(monster: AdmittedMonster, path: string): StageActorConfig {
    const externalId = protocolPositiveId(monster.id, 'monster');
    if (this.ids.has(externalId)) throw new Error('Duplicate battle monster ID');
    this.ids.add(externalId);
    const baseId = requireInteger(monster.base_id, 'monster base ID', 1);
    const row = this.monsters.get(baseId);
    if (!row || !isModelName(row.model)) throw new Error(`Missing monster model ${baseId}`);
    const targetRank = rankOf(requireInteger(monster.type, 'monster rank', 1));
    const entryKind = ENTRIES[requireInteger(monster.enter_type, 'monster entry', 1)];
    if (!targetRank || !entryKind)
      throw new Error('Unsupported monster rank/entry (summon entry requires summoner context)');
    const attackStrategy = STRATEGIES[requireInteger(monster.atk_strategy, 'monster attack strategy', 1)];
    if (!attackStrategy) throw new Error('Unsupported monster attack strategy');
    // Needs no integer check: a fraction or an unknown code finds no element and is refused below.
    const moveKind = MOVES[monster.move_type ?? 0];
    if (!moveKind) throw new Error('Invalid monster movement type');
    const attributes = readAttributes(
      monster.attr_list,
      `${path}.attr_list`,
      'stage_monster_attributes_missing',
    );
    // Has to come before the entry is built, as the side depends on it: the first monster makes it
    // 1 and gets side 1, the second makes it 2 and gets -1.
    this.monsterCount++;
    return {
      externalId,
      displayName: row.name,
      prefabKey: monsterSkeletonKey(row.model),
      modelSize: requireInteger(row.model_size, `monster ${baseId} model_size`, 1),
      level: requireInteger(monster.lv, 'monster level', 1),
      attributes,
      targetRank,
      attackStrategy,
      moveKind,
      buildSources: monsterBattleBuild(row, externalId, this.attacks),
      zeroRangeIsMelee: true,
      spawnX: 0,
      entry: {
        kind: entryKind,
        side: this.monsterCount % 2 === 1 ? 1 : -1,
        ranged: attributes[CombatAttributeId.AttackRange] > 0,
      },
    };
  }
}

function readAttributes(
  list: readonly AdmittedAttribute[] | undefined,
  path: string,
  missing: TextKey,
): CombatAttributeRecord {
  if (!list?.length) throw new MainStageAttributeError(path, missing);
  // Holds ids that take no part in battles too, so that their duplicates are refused as well.
  const seen = new Set<number>();
  const entries: { id: number; value: number }[] = [];
  for (const entry of list) {
    // The optional chaining lets a null entry fail with this label instead of a TypeError.
    const id = requireInteger(entry?.id, 'attribute ID', 1);
    const value = exactNumber(entry.val ?? 0);
    if (seen.has(id) || !Number.isSafeInteger(value))
      throw new Error(`Invalid or duplicated attribute ${id}`);
    seen.add(id);
    // Comes after the checks above, so an unused attribute must still be well formed.
    if (!isCombatAttributeId(id)) continue;
    if (id !== CombatAttributeId.AttackSpeed) {
      entries.push({ id, value });
      continue;
    }
    if (value < 0) throw new Error('Battle attack speed must be non-negative');
    // The server sends thousandths of attacks per second: 1200 becomes 1.2 and is then scaled to
    // 12000.
    entries.push({ id, value: attacksPerSecondToScaled(value / 1000) });
  }
  const attributes = createCombatAttributes(entries);
  if (attributes[CombatAttributeId.Health] <= 0) throw new Error('Battle health must be positive');
  return attributes;
}

/**
 * Accepts only safe integers from `least` upwards, so undefined, strings, fractions and NaN all
 * fail. The label opens the message.
 */
function requireInteger(value: unknown, label: string, least = 0): number {
  if (!Number.isSafeInteger(value) || (value as number) < least) throw new Error(`${label}: invalid integer`);
  return value as number;
}

/** Both sides of a battle can derive its seed from its id, a decimal text. */
export function battleSeed(battleId: string): number {
  let hash = 17;
  // Math.imul and `| 0` wrap each step to 32 bits, which any other implementation has to repeat.
  // "12" gives 17 * 31 + 49 = 576, then 576 * 31 + 50 = 17906.
  for (let index = 0; index < battleId.length; index++)
    hash = (Math.imul(hash, 31) + battleId.charCodeAt(index)) | 0;
  // Makes a negative hash unsigned, so the seed lies between 0 and 4294967295.
  return hash >>> 0;
}
