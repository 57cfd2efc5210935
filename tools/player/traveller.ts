import { setTimeout } from 'node:timers/promises';
import { TABLES } from '../../devserver/tables';
import { HABITS } from '../../devserver/testPlayer';
import { text } from '../../src/core/text/text';
import type { Player, Words } from './player';
import type { Sight, Touchable } from './sight';

/** For a page to move and for the server to answer. */
const PAUSE_MS = 700;
const BATTLE_MS = 400_000;
const HAND_MS = 2500;
/** Touches without any success. */
const PATIENCE = 60;
const PHONE = { width: 720, height: 1602 } as const;

const HAND = [...TABLES.guideSteps.values()].map(({ content }) => content);
const FIGHTING = text('battle_mode');
const WON = text('battle_victory');
const LOST = text('battle_defeat');
const REWARD = text('reward_dismiss_hint');
const POWER = text('equipment_detail_power');
const PASSED = text('stage_health_value', { rate: '' }).split('%')[0]!;
/** Alone: other buttons have it among their words. */
const CLAIM = new RegExp(`^${text('activity_claim')}$`);
const CHEST = new RegExp(text('stage_chest_claimable'));

const STRENGTH = text('strength_level', { level: '' });
const TOO_LITTLE = text('equipment_insufficient', { name: '' });

const FREE = text('shop_button_free');

/** The pages of the main screen, each with words that only it has. */
const PAGES = {
  Shop: text('shop_chests'),
  Equipment: text('equipment_synthesize'),
  Stage: text('stage_unlock_sweep'),
  Camp: text('skill_camp_pet'),
  Challenge: text('dungeon_mine'),
} as const;
export type Page = keyof typeof PAGES;
/** What leads away from that which lies over a page. */
const WAYS_OUT = ['Close', 'Confirm', 'Cancel'];

const { skills: SKILLS } = HABITS.diligent;
const SLOTS = ['weapon', 'clothes', 'shield', 'helmet', 'shoes', 'ring', 'necklace'];
/** From here on equipment is strengthened only after a defeat, and up to there at most. */
const STRONG = { usually: 5, most: 10 } as const;
/** With so much more power. */
const WORTH_ANOTHER_TRY = 1.03;
/** The hero is looked after whenever so many battles were fought, and after every defeat. */
const CARE = 3;
/** A day in each dungeon. */
const VISITS = 2;
/** Of a fine chest, in diamonds. */
const CHEST_PRICE = 65;

export interface Fight {
  readonly place: string;
  readonly won: boolean;
  readonly seconds: number;
  readonly power: number;
}

const pause = (ms = PAUSE_MS) => setTimeout(ms);
const has = ({ texts }: Sight, words: string) => texts.includes(words);
const called = ({ touchables }: Sight, name: string) => touchables.findLast((one) => one.name === name);
const isGuided = (sight: Sight) => HAND.some((words) => has(sight, words));
/** A red dot on it, or a flag that says that something is new. */
const calls = (place: Touchable | undefined) =>
  place !== undefined && (place.dotted || place.text.includes(text('stage_new')));

/** What stands in the header, in front of the navigation. */
function readHeader({ texts }: Sight) {
  const end = texts.lastIndexOf(text('stage_shop'));
  const figures = texts.slice(end - 5, end).filter((words) => /^\d+$/.test(words));
  const [power = 0, gold = 0, diamonds = 0, stamina = 0] = figures.slice(-4).map(Number);
  return { power, gold, diamonds, stamina };
}

/**
 * Goes the whole road as a person would: follows the hand of the guide, then the red dots, wears what is stronger,
 * spends what was earned, and comes back tomorrow when the hero is tired. Knows only what stands on the screen.
 */
export class Traveller {
  readonly fights: Fight[] = [];
  days = 1;
  private readonly photographed = new Set<string>();
  private hasBegunDay = false;

  constructor(
    private readonly player: Player,
    private readonly sleepUntilTomorrow: () => void,
  ) {}

  async travelTo(stage: string): Promise<void> {
    await this.awaitHand();
    while (!this.fights.some(({ place, won }) => won && place === stage)) await this.goOn();
  }

  /** After a battle and between two steps the hand takes its time, and would then be in the way of everything else. */
  private async awaitHand(): Promise<void> {
    const end = Date.now() + HAND_MS;
    const isOccupied = (sight: Sight) => isGuided(sight) || has(sight, FIGHTING);
    do await pause();
    while (Date.now() < end && !isOccupied(await this.player.look()));
  }

  /** Nothing but what the hand points at can be touched. */
  private async follow(sight: Sight): Promise<void> {
    const place = sight.touchables.at(-1);
    if (place) {
      await this.see(`guide ${place.name}`);
      await this.player.touch(place);
    }
    await this.awaitHand();
  }

  /** What a player does between two battles, and the way into the next one. */
  private async goOn(): Promise<void> {
    const hasLost = this.fights.at(-1)?.won === false;
    if (hasLost || !this.hasBegunDay || this.fights.length % CARE === 0) {
      await this.answerCalls();
      await this.strengthen(hasLost ? STRONG.most : STRONG.usually);
    }
    if (!this.hasBegunDay) await this.visitDungeons();
    this.hasBegunDay = true;
    const sight = await this.open('Stage');
    const defeat = this.fights.findLast(({ place }) => place === sight.texts[0]);
    if (defeat && readHeader(sight).power < WORTH_ANOTHER_TRY * defeat.power) await this.earn();
    else await this.start();
  }

  /** Where there is nothing to sweep any more, the last victory is won again. */
  private async earn(): Promise<void> {
    await this.tap('Sweep');
    if (has(await this.player.look(), REWARD)) return this.collect(CLAIM);
    await this.tap('PreviousStage');
    await this.start();
  }

  private async start(): Promise<void> {
    await this.tap('StartBattle');
    const { texts, passed } = await this.player.look();
    if (![...texts, ...passed].includes(text('stage_stamina_insufficient'))) return;
    this.sleepUntilTomorrow();
    this.days++;
    this.hasBegunDay = false;
  }

  private async fight(): Promise<boolean> {
    const { player } = this;
    const begun = Date.now();
    const isOver = (sight: Sight) => has(sight, WON) || has(sight, LOST);
    const speed = text('battle_speed', { speed: 3 });
    await player.press('Speed', (sight) => has(sight, speed) || isOver(sight));
    await player.press(
      'Auto',
      (sight) => called(sight, 'Auto')?.text === text('battle_auto') || isOver(sight),
    );
    let sight = await player.look();
    for (let looks = 0; !isOver(sight); looks++) {
      if (Date.now() - begun > BATTLE_MS) throw new Error(`An endless battle: ${sight.texts.join(' | ')}`);
      if (looks === 8) await this.see(`battle ${this.placeOf(sight)}`);
      await pause();
      sight = await player.look();
    }
    const won = has(sight, WON);
    const power = Number(sight.texts.find((words) => words.startsWith('战力值: '))?.slice(5));
    const place = this.placeOf(sight);
    const seconds = Math.round((Date.now() - begun) / 1000);
    this.fights.push({ place, won, seconds, power });
    // The road is long: whoever waits wants to know how it goes.
    console.log(
      `Day ${this.days}: ${place} ${won ? 'won' : 'lost'} in ${seconds} s with a power of ${power}`,
    );
    await this.see(won ? 'victory' : 'defeat');
    await player.press('Exit', (now) => !has(now, FIGHTING));
    await this.awaitHand();
    return won;
  }

  /** After the waves stands the name of the place. */
  private placeOf = ({ texts }: Sight) => texts[texts.indexOf(FIGHTING) + 2]!;

  /** Goes wherever a red dot or something new calls. */
  private async answerCalls(): Promise<void> {
    const visits: Record<string, () => Promise<void>> = {
      PreviousStage: () => this.openChests(),
      Mail: () => this.readMail(),
      SevenDay: () => this.collect(CLAIM),
      BattlePass: () => this.climbPass(),
      Shop: () => this.buy(),
      Equipment: () => this.dress(),
      Camp: () => this.learn(),
    };
    for (const [name, visit] of Object.entries(visits)) {
      if (!calls(called(await this.open('Stage'), name))) continue;
      await this.tap(name);
      await this.see(name);
      await visit();
    }
  }

  private async openChests(): Promise<void> {
    await this.collect(CHEST);
    while (calls(called(await this.player.look(), 'PreviousStage'))) {
      await this.tap('PreviousStage');
      await this.collect(CHEST);
    }
    await this.player.press('NextStage', ({ texts }) => !texts.some((words) => words.startsWith(PASSED)));
  }

  private async readMail(): Promise<void> {
    await this.tap('ClaimAll');
    await this.collect(CLAIM);
    await this.tap('DeleteRead');
  }

  private async climbPass(): Promise<void> {
    for (const tab of ['daily', 'weekly', 'rewards']) {
      await this.tap(tab);
      await this.see(`BattlePass ${tab}`);
      await this.collect(CLAIM);
    }
  }

  /** Takes everything that costs nothing or an advertisement, and fine chests for the diamonds. */
  private async buy(): Promise<void> {
    const isFree = ({ name, text: words }: Touchable) => /^Buy/.test(name) && words === FREE;
    for (const scrolls of [false, true]) {
      if (scrolls) await this.player.swipe(0.8, 0.2);
      await pause();
      for (let touches = 0; touches < PATIENCE; touches++) {
        const sight = await this.player.look();
        const free = sight.touchables.find(isFree);
        if (has(sight, REWARD)) await this.player.touchBeside();
        else if (free) await this.player.touch(free);
        else break;
        await pause();
      }
    }
    await this.player.swipe(0.2, 0.8);
    await pause();
    if (readHeader(await this.player.look()).diamonds < CHEST_PRICE) return;
    await this.tap('Buy10004');
    await this.see('chest');
    while (readHeader(await this.player.look()).diamonds >= CHEST_PRICE) {
      await this.tap('Draw0');
      await this.tap('Sure');
      await this.see('chest opened');
      await this.collect(CLAIM);
    }
  }

  /** Looks at everything new and wears what is stronger; the rest is composed. */
  private async dress(): Promise<void> {
    for (;;) {
      const { touchables } = await this.player.look();
      const cell = touchables.find((one) => one.name === 'EquipmentCell' && calls(one));
      if (!cell) break;
      await this.player.touch(cell);
      await this.player.read(POWER);
      await this.see('equipment detail');
      const { texts } = await this.player.look();
      const powers = texts.flatMap((words, at) => (words === POWER ? [Number(texts[at + 1])] : []));
      const isStronger = powers.length === 1 || powers[1]! > powers[0]!;
      const isClosed = (sight: Sight) => !has(sight, POWER);
      const wear = new RegExp(`^(${text('equipment_wear')}|${text('equipment_detail_replace')})$`);
      if (isStronger) await this.player.press(wear, isClosed);
      else while (!isClosed(await this.player.look())) await this.touchBeside();
    }
    await this.tap('Synthesize');
    await this.see('compose');
    await this.tap('Compose');
    if (called(await this.player.look(), 'Sure')) {
      await this.tap('Sure');
      await this.collect(CLAIM);
    }
  }

  private async learn(): Promise<void> {
    if (calls(called(await this.player.look(), 'Talent'))) {
      await this.tap('Talent');
      await this.drawTalents();
    }
    if (!calls(called(await this.player.look(), 'Skills'))) return;
    await this.tap('Skills');
    await this.see('skills');
    for (const [id, level] of SKILLS) if (!(await this.learnSkill(`Skill${id}`, level))) break;
  }

  private async drawTalents(): Promise<void> {
    const isDone = (sight: Sight) => !has(sight, text('talent_finish'));
    for (;;) {
      const sight = await this.player.look();
      const { gold } = readHeader(sight);
      const costs = (name: string) => Number(called(sight, name)?.text.split(' ').at(-1));
      const name = ['Five', 'Single'].find((way) => gold >= costs(way));
      if (!name) return;
      await this.tap(name);
      await this.see('talent draw');
      await this.player.press('Confirm', isDone);
      await pause();
    }
  }

  /** False when the points are spent. */
  private async learnSkill(name: string, level: number): Promise<boolean> {
    const learned = ({ text: words }: Touchable) => Number(/(\d+)\/\d+/.exec(words)![1]);
    for (;;) {
      const sight = await this.player.look();
      const skill = called(sight, name);
      if (sight.texts[sight.texts.indexOf(text('skill_points')) + 1] === '0') return false;
      // What has no place yet or lies further down is left for later.
      if (!skill || learned(skill) >= level) return true;
      await this.player.touch(skill);
      await pause();
      await this.see('skill detail');
      await this.tap('Upgrade');
      await this.player.press('Close', (now) => !called(now, 'Upgrade'));
      await pause();
      if (learned(called(await this.player.look(), name)!) === learned(skill)) return true;
    }
  }

  /** The weakest piece first, as long as there is ore. */
  private async strengthen(most: number): Promise<void> {
    const levelOf = (words = '') => Number(/\d+/.exec(words)?.[0] ?? 0);
    const page = await this.open('Equipment');
    const levels = SLOTS.map((slot) => ({ slot, level: levelOf(called(page, slot)?.text) }));
    for (const { slot } of levels.filter(({ level }) => level < most).sort((a, b) => a.level - b.level)) {
      await this.open('Equipment');
      await this.tap(slot);
      // An empty place opens nothing.
      if (!called(await this.player.look(), 'Strengthen')) continue;
      await this.tap('Strengthen');
      await this.see('strengthen');
      for (let level = 0; level < most; ) {
        const { texts, passed } = await this.player.look();
        const title = texts.find((words) => words.startsWith(STRENGTH));
        if (!title || [...texts, ...passed].some((words) => words.endsWith(TOO_LITTLE))) return;
        level = levelOf(title);
        if (level < most) await this.tap('Strengthen');
      }
    }
  }

  /** Each dungeon some times, at the highest difficulty that is open. */
  private async visitDungeons(): Promise<void> {
    for (const card of [0, 1]) {
      for (let visit = 0; visit < VISITS; visit++) if (!(await this.visitDungeon(card))) break;
    }
  }

  /** False when there is nothing to win today. */
  private async visitDungeon(card: number): Promise<boolean> {
    const { player } = this;
    const find = async (name: string) => {
      const sight = await this.open('Challenge');
      const [top = 0, bottom] = sight.touchables
        .filter((one) => one.name === 'Previous')
        .map(({ y }) => y + 1)
        .sort((a, b) => a - b)
        .slice(0, card + 1)
        .slice(-2);
      const [from, to] = bottom === undefined ? [0, top] : [top, bottom];
      return sight.touchables.find((one) => one.name === name && one.y > from && one.y <= to);
    };
    const touch = async (name: string) => {
      const place = await find(name);
      if (place) await player.touch(place);
      await pause();
      return place !== undefined;
    };
    await touch('Next');
    await this.see('dungeons');
    await touch('Sweep');
    if (has(await player.look(), REWARD)) {
      await this.collect(CLAIM);
      return true;
    }
    for (const way of ['Challenge', 'Previous', 'Challenge']) {
      if (!(await touch(way))) return false;
      await pause(3 * PAUSE_MS);
      if (has(await player.look(), FIGHTING)) return this.fight();
    }
    return false;
  }

  // ---- small steps ----

  private async touchBeside(): Promise<void> {
    await this.player.touchBeside();
    await pause();
  }

  private async tap(target: Words): Promise<void> {
    await this.player.tap(target);
    await pause();
  }

  /** Takes everything that can be claimed here, and puts away what shows it. */
  private async collect(target: RegExp): Promise<void> {
    for (let idle = 0; idle < 2; idle++, await pause()) {
      const sight = await this.player.look();
      const place = sight.touchables.find(({ text: words }) => target.test(words));
      if (has(sight, REWARD)) await this.player.touchBeside();
      else if (place) await this.player.touch(place);
      else continue;
      idle = -1;
    }
  }

  /** Goes to this page, past whatever is in the way: a window, the hand and where it leads, a battle. */
  async open(page: Page): Promise<Sight> {
    for (let touches = 0; ; await pause()) {
      const sight = await this.player.look();
      const tab = called(sight, page);
      if (isGuided(sight)) await this.follow(sight);
      else if (has(sight, FIGHTING)) await this.fight();
      else if (tab && has(sight, PAGES[page])) return sight;
      else if (touches++ < PATIENCE) {
        const way = tab ?? WAYS_OUT.map((name) => called(sight, name)).find(Boolean);
        await (way ? this.player.touch(way) : this.player.touchBeside());
      } else throw new Error(`No way to ${page} from here: ${sight.texts.join(' | ')}`);
    }
  }

  /** Keeps one picture of each screen. */
  private async see(name: string): Promise<void> {
    if (this.photographed.has(name)) return;
    this.photographed.add(name);
    await this.player.photograph(`road/${name}`, PHONE);
  }
}
