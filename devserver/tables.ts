/*
 * Loads the JSON tables when first imported and offers each as a read-only map from id to row,
 * gathered in `TABLES`. The row types are put on by casts, with no check at run time, so a column
 * that changes in the data has to change here too. Two sources are shaped differently: the seven
 * equipment files become one table with a slot added, and the constants are looked up by key
 * through `constant`, which throws when the key is missing.
 */
import type { Goods } from '../src/core/tableRows';
import advertisements from '../src/data/base_advertisement.json';
import advertisementRewards from '../src/data/base_advertisement_reward.json';
import attributes from '../src/data/base_attr.json';
import passLevels from '../src/data/base_battle_pass.json';
import passTasks from '../src/data/base_battle_pass_task.json';
import constants from '../src/data/base_const.json';
import dungeons from '../src/data/base_dungeon.json';
import clothes from '../src/data/base_equip_1.json';
import weapons from '../src/data/base_equip_2.json';
import shields from '../src/data/base_equip_3.json';
import helmets from '../src/data/base_equip_4.json';
import shoes from '../src/data/base_equip_5.json';
import rings from '../src/data/base_equip_6.json';
import necklaces from '../src/data/base_equip_7.json';
import affixes from '../src/data/base_equip_affix.json';
import affixEffects from '../src/data/base_equip_affix_effect.json';
import strengths from '../src/data/base_equip_strength.json';
import expansions from '../src/data/base_expand_capacity.json';
import features from '../src/data/base_func_open.json';
import guarantees from '../src/data/base_guarantee.json';
import guideSteps from '../src/data/base_guide.json';
import heroes from '../src/data/base_hero.json';
import heroLevels from '../src/data/base_hero_lv_up.json';
import items from '../src/data/base_item.json';
import mails from '../src/data/base_mail.json';
import stages from '../src/data/base_main_stage.json';
import waves from '../src/data/base_main_stage_wave.json';
import monsters from '../src/data/base_monster.json';
import qualities from '../src/data/base_quality.json';
import resources from '../src/data/base_resource.json';
import signDays from '../src/data/base_seven_day_sign.json';
import products from '../src/data/base_shop.json';
import skills from '../src/data/base_skill.json';
import advancedTalents from '../src/data/base_talent_advanced.json';
import talents from '../src/data/base_talent_draw.json';
import talentCosts from '../src/data/base_talent_draw_cost.json';
import diceRates from '../src/data/base_talent_draw_lv_rate.json';

export type { Goods };

export interface Attribute {
  readonly id: number;
  readonly val: number;
}
/** A quality and its share in ten-thousandths. */
export type QualityShare = readonly [quality: number, share: number];

/**
 * The least a row needs for `table`, which takes `id` as the key. Of two rows with the same id the
 * later one would win.
 */
interface Row {
  readonly id: number;
}
interface NamedRow extends Row {
  readonly name: string;
}

export interface EquipmentRow extends NamedRow {
  readonly quality: number;
  readonly main_attr: readonly Attribute[];
  /** Weapons only: 1 sword, 2 hammer, 3 axe. */
  readonly type?: number;
  /** The number of its table. */
  readonly slot: number;
}
export interface AffixRow extends Row {
  readonly effect_id: number;
  /** 1 plain, 2 a fighting style, 3 of a set. */
  readonly type: number;
  readonly args: readonly number[];
}
export interface StageRow extends NamedRow {
  /**
   * Paid on entry and again for each sweep; given back only when an untouched battle is quit.
   */
  readonly cost_stamina: number;
  /**
   * This column and the next two are the three chests, claimed once each. `CHESTS` in
   * `stageProgress.ts` names them as strings and ties them to 0, 4000 and 8000 basis points of
   * health left.
   */
  readonly pass_reward: readonly Goods[];
  readonly pass_reward_40: readonly Goods[];
  readonly pass_reward_80: readonly Goods[];
  /**
   * Granted for every victory and every sweep, not just the first, unlike the chests above.
   */
  readonly victory_reward: readonly Goods[];
  readonly drop_quality: readonly QualityShare[];
}
export interface WaveRow extends Row {
  readonly stage_id: number;
  readonly wave_index: number;
  readonly batch_index: number;
  /** Seconds after the wave's start. */
  readonly offset: number;
  readonly monster_id: number;
  readonly enter_type: number;
  readonly move_type: number;
  readonly atk_strategy: number;
  readonly type: number;
  /**
   * How many monsters the row stands for; a sweep rolls for drops this many times.
   */
  readonly count: number;
  readonly lv: number;
  /** In per cent of what the monster's own row says. */
  readonly health: number;
  readonly attack: number;
  readonly gold: number;
  /** To drop a piece of equipment, in basis points. */
  readonly equip_chance: number;
}
export interface DungeonRow extends NamedRow {
  readonly type: number;
  readonly difficulty: number;
  readonly limit: number;
  readonly pass_reward: readonly Goods[];
  readonly sweep_cost: readonly Goods[];
  readonly coin: readonly number[];
}
export interface ProductRow extends NamedRow {
  /**
   * 1 is free, 2 for an advertisement, 3 for currency, as `BuyType` in `shop.ts` has it. Type 2 is
   * refused on a plain purchase.
   */
  readonly buy_type: number;
  /**
   * One flat pair of id and amount, not a list of `Goods` as in other tables: [7, 50] means 50 of
   * id 7. An empty list costs nothing.
   */
  readonly cost: readonly number[];
  /**
   * A pair like the cost. If the first number is an item with `args`, the product is a chest: that
   * item's shares are used for opening it and the amount here is not read.
   */
  readonly reward: readonly number[];
  /**
   * The highest number bought in a day. Ten chests at once count as ten, so with a limit of 15 and
   * 6 bought they are refused, as 16 is too many.
   */
  readonly limit_num: number;
  readonly ad_id?: number;
  /**
   * Opened chests are counted by this id and not by product, so products that share it also share
   * the count.
   */
  readonly guarantee_id?: number;
}

/** Rows by id, in ascending id. The files hold what these types say; `src/data/tables.test.ts` checks it. */
const table = <R extends Row>(rows: object): ReadonlyMap<number, R> =>
  new Map((Object.values(rows) as R[]).map((row) => [row.id, row]));

/**
 * The order of this list gives the slot: clothes 1, weapons 2, up to necklaces 7. Moving an entry
 * would renumber the equipment. All seven end up in one map, so their ids must not overlap.
 */
const equipment = [clothes, weapons, shields, helmets, shoes, rings, necklaces].flatMap((rows, index) =>
  Object.values(rows as object).map((row) => ({ ...(row as EquipmentRow), slot: index + 1 })),
);

/**
 * The order of rows matters as well as their content: `stageProgress.ts` takes the first key of
 * `stages` as the start of the road and each following key as the next stage.
 */
export const TABLES = {
  advertisements: table<Row & { times: number }>(advertisements),
  advertisementRewards: table<Row & { reward: readonly Goods[] }>(advertisementRewards),
  attributes: table<NamedRow & { type: number; target_ids: readonly number[] }>(attributes),
  passLevels: table<
    Row & {
      period: number;
      lv: number;
      lv_up_exp: number;
      reward: readonly Goods[];
      more_reward: readonly Goods[];
      ad_times_limit: number;
    }
  >(passLevels),
  passTasks: table<Row & { task_type: number; exp: number; args: readonly [kind: number, target: number] }>(
    passTasks,
  ),
  dungeons: table<DungeonRow>(dungeons),
  equipment: table<EquipmentRow>(equipment),
  affixes: table<AffixRow>(affixes),
  affixEffects: table<Row & { grade_max_path: readonly number[] }>(affixEffects),
  /** By 100 × quality + level. */
  strengths: table<
    Row & {
      prob: number;
      fail_lv: number;
      rate: number;
      advertisement_prob: number;
      diamond_prob: number;
      diamond_cost: number;
      cost: readonly Goods[];
    }
  >(strengths),
  expansions: table<Row & { type: number; times: number; capacity: number; cost: readonly Goods[] }>(
    expansions,
  ),
  features: table<Row & { open_type: number; open_args: readonly number[] }>(features),
  guarantees: table<Row & { times: number; args: readonly [quality: number, count: number] }>(guarantees),
  guideSteps: table<Row & { group: number; step: number; content: string }>(guideSteps),
  heroes: table<
    NamedRow & {
      attr: readonly Attribute[];
      grow: readonly Attribute[];
      skills: readonly number[];
      equips: readonly number[];
    }
  >(heroes),
  heroLevels: table<Row & { cost: number; stamina_max: number; reward: readonly Goods[] }>(heroLevels),
  items: table<NamedRow & { quality: number; args: readonly QualityShare[] }>(items),
  mails: table<Row & { title: string; content: string; reward: readonly Goods[] }>(mails),
  stages: table<StageRow>(stages),
  waves: table<WaveRow>(waves),
  monsters: table<NamedRow & { attr: readonly Attribute[] }>(monsters),
  qualities: table<NamedRow & { decompose: readonly Goods[] }>(qualities),
  resources: table<NamedRow & { quality: number }>(resources),
  signDays: table<
    Row & { sign_phase: number; day: number; reward: readonly Goods[]; ad_reward: readonly Goods[] }
  >(signDays),
  products: table<ProductRow>(products),
  skills: table<
    NamedRow & {
      /**
       * 0 for none. Otherwise that skill must already be on the same page, at whatever level.
       */
      parent_skill_id: number;
      /**
       * 303 marks the passives, and from 401 on a skill cannot be learned with points.
       */
      skill_type: number;
      /**
       * A skill that has reached this level is refused any further one.
       */
      max_level: number;
      base_values: readonly number[];
      growth_values: readonly number[];
      /**
       * Compared with the level in the role's profile, not with points: at 10, a role of level 9
       * is refused and one of level 10 is not.
       */
      unlock_points: number;
      skill_group: number;
      /**
       * Of the skills that share a number above 0, a page can take only one. 0 binds nothing.
       */
      exclusive_group_id: number;
      /**
       * What `skill_reset` goes by: a positive stage also clears the higher ones, while -1 stands
       * apart from that order.
       */
      stage: number;
      attr_id: number;
    }
  >(skills),
  advancedTalents: table<Row & { times: number; draw_lv: number; attr: readonly Attribute[] }>(
    advancedTalents,
  ),
  talents: table<Row & { attr_id: number; max_lv: number; value: number }>(talents),
  talentCosts: table<Row & { cost: readonly Goods[] }>(talentCosts),
  diceRates: table<Row & { dice: readonly number[]; rate: number }>(diceRates),
} as const;

/**
 * Keyed by name instead of id, which is why `table` is not used here.
 */
const values = new Map(
  (Object.values(constants) as { key: string; value: number }[]).map((row) => [row.key, row.value]),
);

/** A single number of "base_const". */
export function constant(key: string): number {
  // Compared with undefined because 0 is a valid constant. A misspelt key throws at the call
  // instead of letting undefined slip into later sums.
  const value = values.get(key);
  if (value === undefined) throw new Error(`base_const has no "${key}"`);
  return value;
}
