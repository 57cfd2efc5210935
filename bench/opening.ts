import { FIRST_ACCOUNT } from '../devserver/loginGateway';
import { addPiece, randomPiece } from '../devserver/pieces';
import type { Role } from '../devserver/role';
import { TABLES } from '../devserver/tables';
import { startGame } from '../tools/player/game';
import { comeFar } from '../tools/player/hero';
import { buildSite } from '../tools/player/site';
import { type Page as MainPage, Traveller } from '../tools/player/traveller';
import type { Result } from './shared/figures';
import { SLOWNESS, smoothness } from './shared/onPhone';
import { type TraceEvent, trace } from './shared/trace';

/** Half a phone's pixels each way have all of its texts in other sizes; so these are as many as it has. */
const PHONE = { width: 720, height: 1602 } as const;
const FRAMES = 60;

/** What is opened: from which page, past what, by a touch of what. */
const VISITS: readonly (readonly [name: string, from: MainPage, way: readonly string[], target: string])[] = [
  ['settings', 'Stage', [], 'Settings'],
  ['shop', 'Stage', [], 'Shop'],
  ['chest', 'Shop', [], 'Buy10004'],
  ['equipment', 'Stage', [], 'Equipment'],
  ['piece', 'Equipment', [], 'EquipmentCell'],
  ['composition', 'Equipment', [], 'Synthesize'],
  ['attributes', 'Equipment', [], 'Details'],
  ['talents', 'Stage', [], 'Camp'],
  ['skills', 'Camp', ['Talent'], 'Skills'],
  ['skill', 'Camp', ['Skills'], 'Skill20100'],
  ['dungeons', 'Stage', [], 'Challenge'],
  ['stage', 'Challenge', [], 'Stage'],
  ['mail', 'Stage', [], 'Mail'],
  ['sign-in', 'Stage', [], 'SevenDay'],
  ['battle pass', 'Stage', [], 'BattlePass'],
];

/** Everything can be opened, and there is something in it. */
function furnish(role: Role): void {
  for (const { group } of TABLES.guideSteps.values()) role.guide.add(group);
  comeFar(role);
  for (let piece = 0; piece < 42; piece++)
    addPiece(role, randomPiece(role.game, 1 + (piece % 4), 1 + (piece % 7)));
}

/**
 * All commands still go to the drawing process, but it fills no pixels: in software that takes all cores. And nobody
 * reads the log, which takes longer than what it tells of.
 */
const FILL_NOTHING = `
  const getContext = HTMLCanvasElement.prototype.getContext;
  HTMLCanvasElement.prototype.getContext = function (...args) {
    const context = getContext.apply(this, args);
    if (args[0] === 'webgl2') context?.enable(context.RASTERIZER_DISCARD);
    return context;
  };
  for (const level of ['debug', 'info', 'log']) console[level] = () => {};
  window.framesPass = (count) => new Promise((resolve) => {
    const next = () => (count-- > 0 ? requestAnimationFrame(next) : resolve());
    next();
  });`;

/**
 * For how long the scripts of each frame work while the player opens one screen after another, each for the first time,
 * and what memory that takes.
 */
export async function run(): Promise<Result[]> {
  await buildSite({ minify: true });
  const game = await startGame();
  try {
    furnish(game.servers.game.roleOf(String(FIRST_ACCOUNT), 1001));
    const player = await game.newPlayer(PHONE, async (page) => {
      await page.addInitScript(FILL_NOTHING);
    });
    const { page } = player;
    await player.enterGame('curious');
    await player.find('StartBattle');
    await player.blink();
    await player.awaitSupplies();
    const traveller = new Traveller(player, () => {});
    const tools = await page.context().newCDPSession(page);
    const visits: { name: string; frames: readonly number[] }[] = [];
    for (const [name, from, way, target] of VISITS) {
      await traveller.open(from);
      for (const step of way) await player.tap(step);
      const place = await player.find(target);
      await tools.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS });
      const stop = await trace(page, ['toplevel', 'devtools.timeline', 'blink.user_timing']);
      await page.evaluate("framesPass(5).then(() => performance.mark('tap'))");
      await player.touch(place);
      await page.evaluate(`framesPass(${FRAMES}).then(() => performance.mark('end'))`);
      visits.push({ name, frames: scriptTimes(await stop()) });
      await tools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
    }
    const memory = Object.values(await player.weighPictures()).reduce((sum, bytes) => sum + bytes, 0);
    const worst = visits.map(({ name, frames }) => ({ name, time: Math.max(...frames) }));
    worst.sort((a, b) => b.time - a.time);
    return [
      smoothness(
        'the first visits to all screens',
        visits.flatMap(({ frames }) => frames),
      ),
      {
        name: 'the longest of them',
        value: worst[0]!.time,
        limit: 100,
        unit: 'ms',
        note: worst.map(({ name, time }) => `${name} ${time.toFixed(0)}`).join(', '),
      },
      { name: 'graphics memory that their pictures take', value: memory / 1e6, limit: 130, unit: 'MB' },
    ];
  } finally {
    await game.stop();
  }
}

const SCRIPT =
  /^(FunctionCall|EvaluateScript|v8\.|RunMicrotasks|EventDispatch|FireAnimationFrame|FireIdleCallback|TimerFire|M(in|aj)orGC)/;

/** Milliseconds of script from each frame to the next, between the two marks. */
function scriptTimes(events: readonly TraceEvent[]): number[] {
  const tap = events.find(({ name }) => name === 'tap')!;
  const end = events.find(({ name }) => name === 'end')!;
  const own = events
    .filter(({ pid, tid, ts }) => pid === tap.pid && tid === tap.tid && ts >= tap.ts && ts < end.ts)
    .sort((a, b) => a.ts - b.ts);
  const frames = [0];
  let until = 0;
  let taskUntil = 0;
  let begins = true;
  for (const { name, ts, dur = 0, tdur = 0 } of own) {
    if (name.endsWith('RunTask') && ts >= taskUntil) {
      taskUntil = ts + dur;
      begins = true;
    }
    // All callbacks of a frame run in one task.
    if (name === 'FireAnimationFrame' && begins) {
      frames.push(0);
      begins = false;
    }
    // What runs inside of something else is counted with it.
    if (!SCRIPT.test(name) || ts < until) continue;
    until = ts + dur;
    frames[frames.length - 1]! += tdur / 1000;
  }
  return frames;
}
