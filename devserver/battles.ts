import { type Long, longToNumber, numberToLong } from '../src/base/longValue';
import { ResourceId } from '../src/core/config/constants';
import type { t_battle_player, t_main_stage_monster, t_main_stage_wave } from '../src/net/schema/battle';
import type { t_reward } from '../src/net/schema/common';
import { bagHasRoom } from './equipment';
import { grant, pieceReward, sumRewards } from './goods';
import { heroAttributes } from './heroAttributes';
import { Lines } from './lines';
import { MailRow, sendMail } from './mail';
import { addPiece, attributeRecords, pieceRecord, randomPiece, SLOTS, wornPieces } from './pieces';
import { refuseIf, required } from './requests';
import { chance, type Role, randomOf, randomShare } from './role';
import { learnedSkills } from './skills';
import { type Goods, type QualityShare, TABLES, type WaveRow } from './tables';
import { countTask, TaskKind } from './tasks';

/** A battle that the server admitted and that was not settled yet. */
export interface Battle {
  readonly id: number;
  /** The row of the stage or dungeon. */
  readonly place: number;
  /** Monsters that still live, by id. */
  readonly monsters: Map<number, WaveRow>;
  readonly monsterCount: number;
  readonly dropQuality: readonly QualityShare[];
  /** What its monsters have left behind so far. */
  readonly spoils: t_reward[];
}

export interface BattleState {
  current: Battle | null;
  /** The last won stage battle, until its reward was doubled. */
  won: { readonly id: number; readonly reward: readonly Goods[] } | null;
}

export const newBattles = (): BattleState => ({ current: null, won: null });

export const Outcome = { Victory: 1, Defeat: 2, Quit: 3 } as const;

const MORE_EXPERIENCE = 35;
const MORE_GOLD = 36;
const MORE_EQUIPMENT = 37;
const HEALTH = 9;
/** Weapons and elements. */
const ATTACKS = [1, 2, 3, 4, 5, 6];

/** Rows that belong together, in order. */
function groups<R>(rows: readonly R[], key: (row: R) => number): (readonly [number, R[]])[] {
  const found = new Map<number, R[]>();
  for (const row of rows) found.set(key(row), [...(found.get(key(row)) ?? []), row]);
  return [...found].sort(([a], [b]) => a - b);
}

/** The monster as its table has it, with the health and attack that the road gives it here. */
function monsterAttributes(row: WaveRow, lines: Lines) {
  const { health, attack } = row;
  return [...lines.place(row)].map(([id, val]) => {
    const share = id === HEALTH ? health : ATTACKS.includes(id) ? attack : 100;
    return { id, val: Math.round((val * share) / 100) };
  });
}

export const waveRows = (stage: number) => [...TABLES.waves.values()].filter((row) => row.stage_id === stage);

const battlePlayer = (role: Role): t_battle_player => ({
  id: numberToLong(role.id),
  attr_list: attributeRecords([...heroAttributes(role)].map(([id, val]) => ({ id, val }))),
  skill_list: [...learnedSkills(role)].map(([id, lv]) => ({ id, lv })),
  equip_list: wornPieces(role).map(pieceRecord),
});

/** Opens a battle; one that was left without a settlement is forgotten. */
export function admit(
  role: Role,
  place: number,
  rows: readonly WaveRow[],
  dropQuality: readonly QualityShare[],
) {
  const monsters = new Map<number, WaveRow>();
  const lines = new Lines();
  const enlist = (row: WaveRow): t_main_stage_monster => {
    const id = role.game.newId();
    monsters.set(id, row);
    const { monster_id, type, move_type, enter_type, atk_strategy, lv } = row;
    return {
      id: numberToLong(id),
      base_id: monster_id,
      type,
      move_type,
      enter_type,
      atk_strategy,
      lv,
      attr_list: attributeRecords(monsterAttributes(row, lines)),
    };
  };
  const wave_list: t_main_stage_wave[] = groups(rows, (row) => row.wave_index).map(([wave_index, wave]) => ({
    wave_index,
    batch_list: groups(wave, (row) => row.batch_index).map(([batch_index, batch]) => ({
      batch_index,
      spawn_offset_seconds: batch[0]!.offset,
      monster_list: batch.flatMap((row) => Array.from({ length: row.count }, () => enlist(row))),
    })),
  }));
  const id = role.game.newId();
  role.battles.current = { id, place, monsters, monsterCount: monsters.size, dropQuality, spoils: [] };
  return {
    battle_id: numberToLong(id),
    monster_num: monsters.size,
    wave_list,
    player: battlePlayer(role),
  };
}

const raisedBy = (role: Role, attribute: number, num: number) =>
  Math.floor((num * (10000 + (heroAttributes(role).get(attribute) ?? 0))) / 10000);

/** Battles bring more gold and experience to heroes who have the attributes for it. */
export const grantFromBattle = (role: Role, goods: readonly Goods[]): t_reward[] =>
  grant(
    role,
    goods.map(({ id, num }) => {
      if (id === ResourceId.Gold) return { id, num: raisedBy(role, MORE_GOLD, num) };
      return { id, num: id === ResourceId.PlayerExperience ? raisedBy(role, MORE_EXPERIENCE, num) : num };
    }),
  );

/** Those that a player has nothing for, if any: the guide asks him to wear the first finds, and they should help. */
function slotsToFill({ equipment }: Role): readonly number[] {
  const filled = [...equipment.pieces.values()].map(({ baseId }) => TABLES.equipment.get(baseId)!.slot);
  const empty = SLOTS.filter((slot) => !filled.includes(slot));
  return empty.length > 0 ? empty : SLOTS;
}

/** What a monster leaves behind. Equipment that finds no room in the bag comes by mail. */
export function dropsOf(role: Role, row: WaveRow, dropQuality: readonly QualityShare[]): t_reward[] {
  const rewards = grantFromBattle(role, [{ id: ResourceId.Gold, num: row.gold }]);
  if (!chance(role.game, raisedBy(role, MORE_EQUIPMENT, row.equip_chance))) return rewards;
  const quality = randomShare(role.game, dropQuality);
  const piece = randomPiece(role.game, quality, randomOf(role.game, slotsToFill(role)));
  if (bagHasRoom(role)) addPiece(role, piece);
  else sendMail(role, MailRow.BagFull, [{ id: piece.baseId, num: 1 }]);
  return [...rewards, pieceReward(piece)];
}

/** Never refuses: a report that fails would cost the player the battle. */
export function reportKill(role: Role, battleId: Long | undefined, monsterId: Long | undefined) {
  const battle = role.battles.current;
  const row = battle?.id === longToNumber(battleId) && battle.monsters.get(longToNumber(monsterId));
  if (!battle || !row) return { list: [] };
  battle.monsters.delete(longToNumber(monsterId));
  countTask(role, TaskKind.Kill);
  const list = dropsOf(role, row, battle.dropQuality);
  battle.spoils.push(...list);
  return { list };
}

/** Ends the running battle, which must have been for one of these places; nothing when it is another one. */
export function endBattle<R>(role: Role, battleId: Long | undefined, places: ReadonlyMap<number, R>) {
  const battle = role.battles.current;
  if (battle?.id !== longToNumber(battleId)) return null;
  const row = required(places.get(battle.place), '这场战斗不能在此结算');
  role.battles.current = null;
  return { battle, row };
}

export const isUntouched = ({ monsters, monsterCount }: Battle) => monsters.size === monsterCount;

/** The client expects the extra reward as a settlement right after the answer. */
export function doubleVictory(role: Role, battleId: Long | undefined): void {
  const { won } = role.battles;
  refuseIf(won?.id !== longToNumber(battleId), '本场奖励无法再次领取');
  const list = sumRewards(grantFromBattle(role, won!.reward));
  role.battles.won = null;
  role.followUps.push({ name: 'main_stage_settle', body: { list } });
}
