// Writes the design tables that follow a formula into src/data; all others are kept by hand.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

const GOLD = 101;
const DIAMOND = 102;
const ORE = 106;
const EXPERIENCE = 200;
const STAMINA = 201;
const TICKET = 202;
const SKILL_POINT = 999;

const range = (from, to) => Array.from({ length: to - from + 1 }, (_, i) => from + i);
const item = (id, num) => ({ id, num });

/** Straight lines between marks [x, y]. */
function between(marks, x) {
  const next = Math.max(
    1,
    marks.findIndex(([mark]) => mark >= x),
  );
  const [x0, y0] = marks[next - 1];
  const [x1, y1] = marks[next];
  return y0 + ((y1 - y0) * (x - x0)) / (x1 - x0);
}

/** Success falls and the price rises with the level; from level 6 on a failure costs one level. */
function equipStrength() {
  const last = 30;
  return range(1, 8).flatMap((quality) =>
    range(0, last).map((level) => ({
      id: 100 * quality + level,
      quality,
      strength_lv: level,
      prob: level === last ? 0 : 10000 - 200 * level,
      fail_lv: level > 5 && level < last ? level - 1 : 0,
      rate: 330 * level,
      advertisement_prob: level === last ? 0 : 500,
      diamond_prob: level === last ? 0 : 1000,
      diamond_cost: level === last ? 0 : 10 + 5 * quality,
      cost: level === last ? [] : [item(ORE, 20 * quality * (level + 1))],
    })),
  );
}

function expandCapacity() {
  return range(0, 30).map((times) => ({
    id: times + 1,
    type: 1,
    times,
    capacity: 100 + 5 * times,
    cost: [item(DIAMOND, 50)],
  }));
}

/** Gold for the n-th talent draw: straight lines between these marks, then 7 more each time. */
const DRAW_MARKS = [
  [1, 60],
  [2, 62],
  [3, 64],
  [4, 67],
  [5, 70],
  [8, 78],
  [62, 280],
  [197, 919],
  [502, 2658],
  [884, 5150],
  [935, 5502],
];
const DRAW_STAGES = [1, 8, 62, 197, 502, 884];

function drawCost(times) {
  const [last, gold] = DRAW_MARKS.at(-1);
  return times > last ? gold + 7 * (times - last) : Math.round(between(DRAW_MARKS, times));
}

function talentDrawCost() {
  return range(1, 5000).map((times) => ({
    id: times,
    stage: DRAW_STAGES.filter((from) => from <= times).length,
    times,
    cost: [item(GOLD, drawCost(times))],
  }));
}

/** What the ladder of advanced talents gives in turn; the game server reads the attributes. */
const ADVANCED = [
  { desc: '战斗获取的经验增加5%', attr: [[35, 500]] },
  {
    desc: '最小攻击力和最大攻击力增加30',
    attr: [
      [1, 30],
      [2, 30],
    ],
  },
  { desc: '生命值增加800', attr: [[9, 800]] },
  { desc: '防御力增加30', attr: [[7, 30]] },
  { desc: '战斗获取的金币增加5%', attr: [[36, 500]] },
  { desc: '火焰攻击增加60', attr: [[3, 60]] },
  { desc: '冰霜攻击增加60', attr: [[4, 60]] },
  { desc: '闪电攻击增加60', attr: [[5, 60]] },
  { desc: '毒性攻击增加60', attr: [[6, 60]] },
  { desc: '暴击伤害增加5%', attr: [[17, 500]] },
  { desc: '移动速度增加1%', attr: [[204, 100]] },
  { desc: '对首领和头目的伤害增加3%', attr: [[39, 300]] },
];

function talentAdvanced() {
  return range(1, 500).map((id) => {
    const { desc, attr } = ADVANCED[(id - 1) % ADVANCED.length];
    return {
      id,
      desc,
      times: 10 * id,
      draw_lv: 100 * id,
      attr: attr.map(([key, val]) => ({ id: key, val })),
    };
  });
}

/** A combination of five dice by the sizes of its groups of equal faces, in basis points. */
const DICE_RATES = { 5: 100000, 41: 40000, 32: 25000, 311: 15000, 221: 13000, 2111: 12000, 11111: 10000 };
const STRAIGHT_RATE = 20000;

function talentRates() {
  const rows = [];
  const fill = (dice) => {
    if (dice.length < 5) {
      for (const face of range(dice.at(-1) ?? 1, 6)) fill([...dice, face]);
      return;
    }
    const groups = range(1, 6).map((face) => dice.filter((die) => die === face).length);
    const pattern = groups
      .filter((count) => count > 0)
      .sort((a, b) => b - a)
      .join('');
    const straight = pattern === '11111' && dice[4] - dice[0] === 4;
    rows.push({ id: rows.length + 1, dice, rate: straight ? STRAIGHT_RATE : DICE_RATES[pattern] });
  };
  fill([]);
  return rows;
}

function battlePass() {
  const last = 30;
  return range(1, 2).flatMap((period) =>
    range(1, last).map((lv) => {
      const tenth = lv % 10 === 0;
      const plain = [item(GOLD, 300 + 50 * lv), item(ORE, 100 + 20 * lv), item(TICKET, 1)][lv % 3];
      return {
        id: 100 * period + lv,
        period,
        lv,
        lv_up_exp: lv === last ? 0 : 100 + 10 * Math.floor(lv / 5),
        reward: [tenth ? item(DIAMOND, 10 * lv) : plain],
        more_reward: [tenth ? item(DIAMOND, 20 * lv) : item(DIAMOND, 30 + lv)],
        ad_times_limit: 2 * (lv - 1),
      };
    }),
  );
}

/** The experience that leads to a level from the one before. */
const levelCost = (level) => 40 * (level - 1) + 12 * (level - 1) ** 2;

/** The game server reads `stamina_max` and `reward`; that of the first level is what a role begins with. */
function heroLevels() {
  return range(1, 100).map((id) => ({
    id,
    cost: id === 1 ? 0 : levelCost(id),
    stamina_max: 60 + 2 * Math.floor(id / 5),
    reward: [item(SKILL_POINT, 1), item(DIAMOND, id % 10 === 0 ? 100 : 10), item(STAMINA, id === 1 ? 0 : 5)],
  }));
}

/** Difficulties open along the road: the next one every five stages. */
function dungeons() {
  const bosses = [2009, 2010];
  return range(1, 6).flatMap((difficulty) => {
    const shared = { difficulty, boss_id: bosses[difficulty % 2], desc: '', sweep_cost: [item(TICKET, 1)] };
    const base = 1200 * difficulty;
    return [
      {
        id: 10000 + difficulty,
        type: 1,
        name: `金币夺宝·难度${difficulty}`,
        limit: 1000 + 5 * difficulty,
        pass_reward: [],
        coin: [base, base / 60, base / 10],
        ...shared,
      },
      {
        id: 20000 + difficulty,
        type: 2,
        name: `神秘矿洞·难度${difficulty}`,
        limit: 999 + 5 * difficulty,
        pass_reward: [item(ORE, 300 * difficulty)],
        coin: [],
        ...shared,
      },
    ];
  });
}

const STAGE_NAMES = [
  '幽暗墓道',
  '滴水石廊',
  '鼠群地窖',
  '断烛礼堂',
  '骸骨长阶',
  '湿冷墓穴',
  '蛛网回廊',
  '沉默祭坛',
  '锈门哨所',
  '骨王前厅',
  '灯灭之路',
  '低语圣坛',
  '浸水墓室',
  '石像庭院',
  '瘟疫药房',
  '倒悬钟楼',
  '无名棺库',
  '腐土深坑',
  '熄火熔炉',
  '怨灵灯阁',
  '赤烛甬道',
  '裂隙石桥',
  '铁棺军械库',
  '女巫巢穴',
  '坍塌圣堂',
  '万骨之井',
  '暗潮水牢',
  '守夜人之冢',
  '长明灯台',
  '骨王王座',
];

/**
 * What falls on the way: mostly one quality, a tenth of it better, and slowly more of the better. The game
 * server reads this and the reward of a victory, whose experience is about one level.
 */
function dropQuality(stage) {
  const ahead = 1 + (stage - 1) / 14;
  const usual = Math.floor(ahead);
  const better = Math.round(900 + 8000 * (ahead - usual));
  const best = Math.round(better / 12);
  return [
    [usual, 10000 - better - best],
    [usual + 1, better],
    [usual + 2, best],
  ];
}

function mainStages() {
  return STAGE_NAMES.map((name, index) => {
    const stage = index + 1;
    return {
      id: 1000 + stage,
      name,
      boss_id: bossOf(stage),
      cost_stamina: 5,
      pass_reward: [item(GOLD, 440 + 60 * stage)],
      pass_reward_40: [item(ORE, 80 + 20 * stage)],
      pass_reward_80: [item(DIAMOND, 20 + 5 * Math.floor(index / 10))],
      victory_reward: [item(EXPERIENCE, levelCost(stage + 1)), item(GOLD, 100 + 20 * stage)],
      drop_quality: dropQuality(stage),
    };
  });
}

/** Who joins the road from which stage on: how it enters (1 walks in, 2 drops, 3 digs up, 4 flies) and fights. */
const HORDE = [
  { monster_id: 2001, from: 1, enter_type: 1, move_type: 1, atk_strategy: 1 },
  { monster_id: 2002, from: 1, enter_type: 1, move_type: 1, atk_strategy: 1 },
  { monster_id: 2003, from: 2, enter_type: 1, move_type: 1, atk_strategy: 3 },
  { monster_id: 2004, from: 4, enter_type: 1, move_type: 1, atk_strategy: 1 },
  { monster_id: 2005, from: 6, enter_type: 4, move_type: 2, atk_strategy: 1 },
  { monster_id: 2006, from: 8, enter_type: 3, move_type: 1, atk_strategy: 1 },
  { monster_id: 2007, from: 11, enter_type: 2, move_type: 1, atk_strategy: 1 },
  { monster_id: 2008, from: 14, enter_type: 1, move_type: 1, atk_strategy: 3 },
];
const BOSSES = [2009, 2010];
const bossOf = (stage) => BOSSES[Math.floor((stage - 1) / 10) % 2];

/** Health and attack in per cent of a normal monster's, gold in shares of its own, equipment in basis points. */
const RANKS = {
  normal: { type: 1, health: 100, attack: 100, gold: 1, equip_chance: 250 },
  elite: { type: 2, health: 350, attack: 130, gold: 5, equip_chance: 3000 },
  superElite: { type: 3, health: 500, attack: 150, gold: 8, equip_chance: 5000 },
  boss: { type: 5, health: 100, attack: 100, gold: 20, equip_chance: 10000 },
};

/** How strong monsters are on these stages, as shares of their own rows. The hero grows by leaps, so do they. */
const HEALTH = [
  [1, 0.28],
  [5, 0.36],
  [9, 0.75],
  [20, 0.9],
  [25, 1.3],
  [30, 2.1],
];
const ATTACK = [
  [1, 0.25],
  [4, 0.75],
  [10, 1.45],
  [13, 1.7],
  [16, 3],
  [21, 4.1],
  [30, 6.5],
];

/** Three waves a stage, each in batches a few seconds apart; an elite leads the second, the boss the third. */
function stageWaves() {
  return range(1, STAGE_NAMES.length).flatMap((stage) => {
    const rows = [];
    const known = HORDE.filter((one) => one.from <= stage);
    const size = 4 + Math.floor(stage / 4);
    const health = between(HEALTH, stage);
    const attack = between(ATTACK, stage);
    let turn = stage;
    for (const wave_index of range(1, 3)) {
      const add = (batch_index, { from, ...entry }, rank, count) =>
        rows.push({
          id: 100 * stage + rows.length + 1,
          stage_id: 1000 + stage,
          wave_index,
          batch_index,
          offset: 3 * (batch_index - 1),
          ...entry,
          type: rank.type,
          count,
          lv: stage + wave_index - 1,
          health: Math.round(health * rank.health),
          attack: Math.round(attack * rank.attack),
          gold: Math.round((4 + stage) * rank.gold),
          equip_chance: rank.equip_chance,
        });
      const batches = wave_index === 3 ? 1 : 2;
      for (const batch of range(1, batches)) {
        const first = known[turn++ % known.length];
        const second = known[turn++ % known.length];
        add(batch, first, RANKS.normal, Math.ceil(size / 2));
        add(batch, second, RANKS.normal, Math.floor(size / 2));
      }
      const leader = known[(stage + 1) % known.length];
      if (wave_index === 2) add(batches + 1, leader, stage > 15 ? RANKS.superElite : RANKS.elite, 1);
      const boss = { monster_id: bossOf(stage), enter_type: 1, move_type: 1, atk_strategy: 1 };
      if (wave_index === 3) add(batches + 1, boss, RANKS.boss, 1);
    }
    return rows;
  });
}

export const tables = {
  base_main_stage: mainStages,
  base_main_stage_wave: stageWaves,
  base_equip_strength: equipStrength,
  base_expand_capacity: expandCapacity,
  base_talent_draw_cost: talentDrawCost,
  base_talent_advanced: talentAdvanced,
  base_talent_draw_lv_rate: talentRates,
  base_battle_pass: battlePass,
  base_hero_lv_up: heroLevels,
  base_dungeon: dungeons,
};

/** One row a line, so that a change of balance reads well. */
export function writeTable(rows) {
  const sorted = [...rows].sort((a, b) => a.id - b.id);
  return `{\n${sorted.map((row) => `"${row.id}":${JSON.stringify(row)}`).join(',\n')}\n}\n`;
}

if (process.argv[1] && import.meta.url === pathToFileURL(process.argv[1]).href) {
  const data = join(fileURLToPath(new URL('.', import.meta.url)), '..', 'src', 'data');
  for (const [name, rows] of Object.entries(tables))
    writeFileSync(join(data, `${name}.json`), writeTable(rows()));
}
