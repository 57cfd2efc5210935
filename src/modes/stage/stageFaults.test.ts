/*
 * Plays the stage page against the development server in one process, on a fake clock, and breaks
 * things on the way. Frames run from the page through a wrapped socket to the server and back, so
 * a test can lose a chosen message or let the server refuse a request. Afterwards the page's
 * state, the server's role and the toasts are compared. The tests share the session, role,
 * scissors and switches, which are built anew before each one. Nothing moves unless time is
 * passed, so actions are started without awaiting them and then given time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { amountOf } from '../../../devserver/goods';
import { HANDLERS } from '../../../devserver/handlers';
import type { Role } from '../../../devserver/role';
import { passStage } from '../../../devserver/stageProgress';
import { Switches } from '../../../devserver/switches';
import { startPageServer } from '../../../gallery/pageServer';
import { numberToLong } from '../../base/longValue';
import { ResourceId } from '../../core/config/constants';
import { Observable } from '../../core/observable';
import { shippedTables } from '../../core/testing/shippedTables';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { text } from '../../core/text/text';
import type { ClientSocket } from '../../net/clientSocket';
import { PB_MESSAGE } from '../../net/schema/common';
import { pass, stopTime } from '../../net/testing/fakeTime';
import { startTestSession, type TestSession } from '../../net/testing/testSession';
import { BagCapacityError } from '../../shell/items/bagCapacity';
import { AccountRewardPresentation } from '../../shell/windows/accountRewards';
import type { FightEntry } from '../entry/fightBattleFlow';
import type { StageBattleEntry } from '../entry/stageBattleEntry';
import { FightUIViewModel } from './fightUIViewModel';
import { MainStageClient } from './state/mainStageClient';
import { initializeMainStageTransport } from './state/mainStageTransport';
import { mainStageDependencies } from './state/stageDependencies';

/**
 * Frames with a lower command number pass without being counted.
 */
const MODE_MESSAGES = 14000;

/** Loses the connection with the chosen message between page and server, on its way there or back. */
class Scissors {
  /**
   * Infinity means that no message is lost until cutAt is called.
   */
  private left = Number.POSITIVE_INFINITY;
  private way: 'request' | 'answer' = 'request';

  /**
   * Counts from one: cutAt(3, 'request') lets two requests through and loses the third.
   */
  cutAt(message: number, way: 'request' | 'answer'): void {
    this.left = message;
    this.way = way;
  }

  /**
   * Stays true until the next cutAt, which is how a test learns whether its message was ever
   * reached.
   */
  get cut(): boolean {
    return this.left <= 0;
  }

  wrap(inner: ClientSocket): ClientSocket {
    const passes = (way: 'request' | 'answer', frame: Uint8Array) => {
      // After the cut everything passes again, so that a new connection can work without a second
      // loss.
      if (way !== this.way || PB_MESSAGE.decode(frame).cmd! < MODE_MESSAGES || this.cut) return true;
      this.left--;
      // With the cut the server also refuses new sockets, so the line stays down until the test
      // opens it again.
      switches.refusesSockets = this.cut;
      return !this.cut;
    };
    const outer: ClientSocket = {
      // Read through at the time of asking; a copied value would stay at the state the socket had
      // when it was wrapped.
      get readyState() {
        return inner.readyState;
      },
      binaryType: 'arraybuffer',
      onopen: null,
      onmessage: null,
      onerror: null,
      onclose: null,
      // A lost request never reaches the server; the closing socket is what the page notices.
      send: (frame) => (passes('request', frame) ? inner.send(frame) : inner.close()),
      close: () => inner.close(),
    };
    // The handlers of the outer socket are looked up when an event comes, because the session can
    // set them only after wrap has returned.
    inner.onopen = (event) => outer.onopen?.(event);
    inner.onclose = (event) => outer.onclose?.(event);
    inner.onmessage = (event: { readonly data: ArrayBuffer }) => {
      // The server has already acted on a request whose answer is lost here, so both sides have to
      // find together again.
      if (passes('answer', new Uint8Array(event.data))) outer.onmessage?.(event as never);
      else inner.close();
    };
    return outer;
  }
}

let session: TestSession;
let role: Role;
let scissors: Scissors;
let switches: Switches;

beforeEach(async () => {
  stopTime();
  silenceConsole();
  switches = new Switches();
  const server = startPageServer(switches);
  scissors = new Scissors();
  const transports = [initializeMainStageTransport];
  session = startTestSession({ transports }, () => scissors.wrap(server.openSocket()));
  session.registry.register(shippedTables());
  // Not awaited: the answers need the time that the next line lets pass.
  void session.login();
  await pass(1000);
  role = server.game.roleOf('42', 1001);
});

afterEach(() => {
  session.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/** The page without its screens: battles are won as fast as the server answers, where the screen opens. */
function openPage(beforeEnter?: () => Promise<void>, openScreen = async () => {}) {
  const { gateway, tables, account, readStamina, rewardAvailability } = mainStageDependencies();
  const client = new MainStageClient(gateway, tables, account, readStamina, beforeEnter, rewardAvailability);
  const page = new FightUIViewModel();
  // Loads the battle, reports its monsters as killed side by side and settles with half the health
  // left, which is a victory with 50 of 100.
  const fight = async ({ config, request, reporter }: StageBattleEntry) => {
    const { payload } = await config.load(request);
    const monsters = payload.waves.flatMap(({ enemies }) => enemies.map(({ externalId }) => externalId!));
    await Promise.all(monsters.map((id) => reporter.killed(id)));
    return reporter.settle({ outcome: 'victory', hp: 50, maxHp: 100 });
  };
  const entry: FightEntry = {
    takeScreen: () => () => {},
    cancel: () => client.cancelEntry(),
    onInterrupted: (callback) => gateway.onConnection((connected) => !connected && callback()),
    async load(onExit, stageId, isCurrent) {
      const battle = await client.enter(stageId, isCurrent);
      return {
        // The player goes back, whether the battle was won or broke off.
        async start() {
          // A screen that fails to open rejects start before any fight begins.
          await openScreen();
          // Left running: start is done as soon as the screen is open, and the end of the fight
          // calls onExit later.
          void fight(battle).then(onExit, onExit);
        },
        dispose: () => battle.reporter.dispose(),
      };
    },
  };
  page.initialize({ stageId: 1, mainStage: client, entry });
  return page;
}

test.each(['request', 'answer'] as const)(
  'whichever %s is lost with the connection, the page is usable again and says what the server says',
  async (way) => {
    const page = openPage();
    await pass(100);
    let battles = 0;
    // Round 1 loses the first message, round 2 the second, and so on, until a battle gets through
    // with fewer messages than the number to cut.
    for (let message = 1; ; message++) {
      scissors.cutAt(message, way);
      // Filled up for each round, so that stamina spent on earlier battles does not stop a later
      // one.
      role.goods.resources.set(ResourceId.Stamina, 60);
      void page.start();
      // Five seconds with the line down, then the rest of a minute to connect again and recover.
      await pass(5000);
      switches.refusesSockets = false;
      await pass(55000);
      const { phase, mainStage } = page.model.state.value;
      expect([phase, mainStage!.ready, mainStage!.busy], `message ${message}`).toEqual(['idle', true, false]);
      expect(mainStage!.stageId).toBe(role.stages.frontier);
      // The page has no entry for a stage that was not passed, so a false from the server is
      // compared as undefined.
      expect(mainStage!.progress[1001]?.passed).toBe(role.stages.progress.has(1001) || undefined);
      const stamina = session.store.resourceAmount(ResourceId.Stamina);
      expect(stamina).toBe(String(amountOf(role, ResourceId.Stamina)));
      battles++;
      // The message was never reached, so this battle ran whole and later rounds would lose
      // nothing either.
      if (!scissors.cut) break;
    }
    // Keeps the loop honest: if no message were counted, it would end after its first round with
    // the other checks met.
    expect(battles).toBeGreaterThan(15);
    // As long as the line is down, the page asks for nothing.
    expect(session.toasts).not.toContain('连接尚未就绪，请稍后重试');
    expect(role.stages.progress.has(1001)).toBe(true);
    page.dispose();
  },
);

test('whatever keeps the player from a battle is told in its own words', async () => {
  let bagIsFull = false;
  const page = openPage(async () => {
    if (bagIsFull) throw new BagCapacityError(100, 100);
  });
  await pass(100);
  const toldAtStart = async () => {
    // Emptied in place, since the session goes on writing into the same array; what is returned
    // belongs to this start alone.
    session.toasts.length = 0;
    void page.start();
    await pass(1000);
    expect(page.model.state.value).toMatchObject({ phase: 'idle', mainStage: { ready: true, busy: false } });
    return session.toasts;
  };

  switches.misbehaviours.set('main_stage_enter', { refusal: '服务器拒绝进入' });
  expect(await toldAtStart()).toEqual(['服务器拒绝进入']);
  switches.behave();

  // The bag has a window of its own for it.
  bagIsFull = true;
  expect(await toldAtStart()).toEqual([]);
  bagIsFull = false;

  // A genuine admission from the server's own handler, taken before the spy is set, to be spoiled
  // in one place at a time.
  const admission = HANDLERS.main_stage_enter(role, { stage_id: 1001 });
  const enter = vi.spyOn(HANDLERS, 'main_stage_enter');
  enter.mockReturnValueOnce({ ...admission, player: { ...admission.player, attr_list: [] } });
  expect(await toldAtStart()).toEqual(['服务端未返回玩家战斗属性，暂时无法进入战斗']);
  // Nobody reads why exactly; the battle is given back to the server.
  enter.mockReturnValueOnce({ ...admission, monster_num: 99 });
  expect(await toldAtStart()).toEqual(['关卡请求失败，请刷新后重试']);
  expect(role.battles.current).toBe(null);

  // The role on the server and the store of the client get the same amount, since the page judges
  // stamina by its own reading before it enters.
  role.goods.resources.set(ResourceId.Stamina, 4);
  role.profile.staminaAt = 0;
  session.store.updateResources([{ id: ResourceId.Stamina, num: numberToLong(4) }]);
  expect(await toldAtStart()).toEqual(['体力不足']);
  page.dispose();
});

test('a battle that failed is told once, whatever else fails later', async () => {
  passStage(role, 1001, 9000);
  // The battle is admitted, but its screen rejects, which the page shows as a failed entry.
  const page = openPage(undefined, () => Promise.reject(new Error('no screen')));
  await pass(100);
  void page.start();
  await pass(1000);
  // The refused sweep and the good one after it both change the state while the failure may still
  // stand in it; neither may tell the failure again.
  switches.misbehaviours.set('main_stage_sweep', { refusal: '今日不宜扫荡' });
  page.homeAction('sweep');
  await pass(1000);
  switches.behave();
  page.homeAction('sweep');
  await pass(1000);
  expect(page.model.state.value.rewardNotice?.mode).toBe('obtained');
  expect(session.toasts).toEqual([text('fight_entry_failed'), '今日不宜扫荡']);
  page.dispose();
});

test('rewards that come when the player has left the page are shown all the same', async () => {
  passStage(role, 1001, 9000);
  const openUI = vi.fn(async () => null);
  const closeUI = async () => true;
  const rewards = new AccountRewardPresentation({ openUI, closeUI, taken: new Observable(false) });
  const page = openPage();
  await pass(100);
  page.homeAction('sweep');
  // No time has passed since the sweep was asked for, so its answer finds the page gone.
  page.dispose();
  await pass(1000);
  const items = expect.arrayContaining([expect.objectContaining({ name: '金币' })]);
  expect(openUI).toHaveBeenCalledExactlyOnceWith(expect.anything(), expect.objectContaining({ items }));
  rewards.dispose();
});
