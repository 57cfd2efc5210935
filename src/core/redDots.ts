/*
 * Keeps the badges the server reports and answers whether any shown one fits a query. Points are
 * checked and turned into records, stored under type and arguments, and after each change the
 * bindings are told to ask again. A refresh carries no data, so a binding has to query for itself.
 */
import { isPositiveDecimal } from '../base/decimals';
import { longToDecimalString } from '../base/longValue';
import type { t_red_point } from '../net/schema/player';

export enum RedDotType {
  None = 0,
  Mail = 1,
  Skill = 2,
  Talent = 3,
  EquipmentCompose = 4,
  /** With the shop row's id. */
  ShopFree = 5,
  /** With the stage's id and the number of the chest, 1 to 3. */
  StageReward = 6,
  SevenDaySign = 7,
  BattlePass = 8,
  BattlePassReward = 9,
  BattlePassDailyTask = 10,
  BattlePassWeeklyTask = 11,
}

export interface RedDotRecord {
  readonly type: RedDotType;
  /** Positive decimal texts. */
  readonly args: readonly string[];
  /**
   * False for a badge that the server has reported but does not want shown.
   */
  readonly show: boolean;
}

/** Matches the records of its type whose arguments begin with these. */
export interface RedDotQuery {
  readonly type: RedDotType;
  readonly args?: readonly string[];
}

interface RedDotBinding {
  refresh(): void;
}

/**
 * How many arguments a badge of each type must have, no more and no fewer. A type without an entry
 * is ignored, so a new one has to be added here too.
 */
const ARGUMENTS: ReadonlyMap<number, number> = new Map([
  [RedDotType.Mail, 0],
  [RedDotType.Skill, 0],
  [RedDotType.Talent, 0],
  [RedDotType.EquipmentCompose, 0],
  [RedDotType.ShopFree, 1],
  [RedDotType.StageReward, 2],
  [RedDotType.SevenDaySign, 0],
  [RedDotType.BattlePass, 0],
  [RedDotType.BattlePassReward, 0],
  [RedDotType.BattlePassDailyTask, 0],
  [RedDotType.BattlePassWeeklyTask, 0],
]);

/**
 * A point with any other status is still stored, which is how an update hides a badge shown
 * before.
 */
const SHOWN = 2;
const CHESTS: readonly string[] = ['1', '2', '3'];

/** The badges that the server wants shown. Whoever shows one binds itself and is told to look again. */
export class RedDotService {
  private readonly records = new Map<string, RedDotRecord>();
  private readonly bindings = new Set<RedDotBinding>();
  private disposed = false;

  replace(list: readonly t_red_point[] = []): void {
    if (this.disposed) return;
    // No refresh here: `update` does one at the end, so bindings do not see the emptied state in
    // between.
    this.records.clear();
    this.update(list);
  }

  update(list: readonly t_red_point[] = []): void {
    if (this.disposed) return;
    for (const point of list) {
      const record = readRecord(point);
      // Stage 1001 with chest 2 gets the key [6,["1001","2"]]; a later point with the same key
      // takes its place.
      if (record) this.records.set(JSON.stringify([record.type, record.args]), record);
    }
    this.refresh();
  }

  matches(queries: readonly RedDotQuery[]): boolean {
    for (const record of this.records.values()) {
      // Any one query is enough, and an empty list of queries matches nothing.
      if (record.show && queries.some((query) => matchesRecord(query, record))) return true;
    }
    return false;
  }

  redDotState(types: readonly RedDotType[]): boolean {
    return this.matches(types.map((type) => ({ type })));
  }

  on(binding: RedDotBinding): void {
    if (this.disposed) return;
    this.bindings.add(binding);
    // Gives the new binding its first state; an error here goes to the caller, unlike in later
    // rounds.
    binding.refresh();
  }

  off(binding: RedDotBinding): void {
    this.bindings.delete(binding);
  }

  reset(): void {
    this.records.clear();
    this.refresh();
  }

  dispose(): void {
    this.disposed = true;
    // Still tells the bindings, so that they can take their badges down before they are let go.
    this.reset();
    this.bindings.clear();
  }

  private refresh(): void {
    // A copy, so that a binding may add or remove one while it refreshes.
    for (const binding of [...this.bindings]) {
      try {
        binding.refresh();
      } catch (error) {
        console.warn('[RedDotService] Refresh failed', error);
      }
    }
  }
}

/** Nothing for a badge of an unknown kind or with arguments that cannot be. */
function readRecord(point: t_red_point): RedDotRecord | null {
  const type: RedDotType = point.base_id ?? RedDotType.None;
  const args = (point.args ?? []).map((argument) => longToDecimalString(argument, ''));
  // An unknown type yields undefined here, which equals no length.
  if (ARGUMENTS.get(type) !== args.length || !args.every(isPositiveDecimal)) return null;
  if (type === RedDotType.StageReward && !CHESTS.includes(args[1]!)) return null;
  return { type, args, show: point.status === SHOWN };
}

/**
 * The record may have more arguments than the query. With fewer, the comparison meets undefined
 * and fails.
 */
function matchesRecord(query: RedDotQuery, record: RedDotRecord): boolean {
  return (
    query.type === record.type &&
    (query.args ?? []).every((argument, index) => argument === record.args[index])
  );
}
