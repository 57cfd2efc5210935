/*
 * Holds the talent state and the one draw that may be open. Server messages pass through the
 * readers at the bottom, which turn absent numbers into 0 and throw on bad ones, and their frozen
 * results replace the old fields. A draw is opened by `applyDraw`, changed by `reroll` and closed
 * by `confirm`, after which `ready` stays false until `applyInfo` brings a full state.
 */
import { isNonNegativeInteger } from '../base/checks';
import type {
  s2c_talent_activate,
  s2c_talent_confirm,
  s2c_talent_draw,
  s2c_talent_info,
  s2c_talent_reroll,
  t_talent,
  t_talent_draw,
} from '../net/schema/player';

export interface TalentLevel {
  readonly baseId: number;
  readonly level: number;
}

/** Dice that were thrown and not confirmed yet. */
export interface TalentDraw {
  readonly dice: readonly number[];
  readonly rerollTimes: number;
  /** What the points count, in ten-thousandths. */
  readonly rate: number;
}

const NONE: readonly never[] = Object.freeze([]);

/** The talents as the server holds them. Every message is read whole first, so a bad one changes nothing. */
export class TalentInventory {
  ready = false;
  /** Draws made so far. */
  times = 0;
  list: readonly TalentLevel[] = NONE;
  order: readonly number[] = NONE;
  drawLevel = 0;
  advancedBaseId = 0;
  /** The talents that the open draw raised, one entry a raise. */
  drawnBaseIds: readonly number[] = NONE;
  draw: TalentDraw | null = null;
  /** Tells one draw from the next; never goes back. */
  drawSequence = 0;

  applyInfo(info: s2c_talent_info): void {
    // The object literal is evaluated before `Object.assign` writes anything, so a reader that
    // throws leaves the fields as they were.
    Object.assign(this, {
      list: readLevels(info.list),
      times: readCount(info.times),
      drawLevel: readCount(info.draw_lv),
      advancedBaseId: readCount(info.advanced_base_id),
      order: readCounts(info.order_list),
      ready: true,
    } satisfies Partial<TalentInventory>);
  }

  applyDraw(reply: s2c_talent_draw): void {
    Object.assign(this, {
      list: readLevels(reply.list),
      times: readCount(reply.times),
      drawnBaseIds: readCounts(reply.base_ids),
      draw: readDraw(reply.draw),
      drawSequence: this.drawSequence + 1,
    } satisfies Partial<TalentInventory>);
  }

  /**
   * Still the same draw: `drawSequence` and `drawnBaseIds` stay. A reply without a draw sets it to
   * null.
   */
  reroll(reply: s2c_talent_reroll): void {
    this.draw = readDraw(reply.draw);
  }

  /**
   * `activate` goes first because it can throw; the open draw then survives a bad reply. The
   * reply's levels are not read into `list`, hence `ready` drops.
   */
  confirm(reply: s2c_talent_confirm): void {
    this.activate(reply);
    this.drawnBaseIds = NONE;
    this.draw = null;
    this.ready = false;
  }

  activate(reply: s2c_talent_activate): void {
    // Read into a local so that both values have passed before either field is written.
    const drawLevel = readCount(reply.draw_lv);
    this.advancedBaseId = readCount(reply.advanced_base_id);
    this.drawLevel = drawLevel;
  }

  invalidate(): void {
    this.ready = false;
    this.order = NONE;
    this.drawnBaseIds = NONE;
    this.draw = null;
  }

  /**
   * `drawSequence` is left alone, so a number from before the reset is not used again.
   */
  reset(): void {
    this.invalidate();
    this.times = 0;
    this.drawLevel = 0;
    this.advancedBaseId = 0;
    this.list = NONE;
  }
}

function readCount(value = 0): number {
  if (!isNonNegativeInteger(value)) throw new Error('Invalid talent value');
  return value;
}

const readCounts = (list: readonly number[] = []) => Object.freeze(list.map((value) => readCount(value)));

const readLevels = (list: readonly t_talent[] = []): readonly TalentLevel[] =>
  Object.freeze(
    list.map(({ base_id, lv }) => Object.freeze({ baseId: readCount(base_id), level: readCount(lv) })),
  );

const readDraw = (draw?: t_talent_draw): TalentDraw | null =>
  draw
    ? Object.freeze({
        dice: readCounts(draw.dice_list),
        rerollTimes: readCount(draw.reroll_times),
        rate: readCount(draw.rate),
      })
    : null;
