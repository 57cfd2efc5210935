/*
 * Runs whole sessions against a fake server in fake time and breaks them, to see that the player
 * store is either complete or not marked ready. The first test lets play send requests while cut
 * damages the line, then waits for the recovery to end and sorts the run into one of three
 * outcomes. The second feeds damaged frames to a live socket and compares the store before and
 * after. Randomness comes from fixed seeds, so a failure can be repeated.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { decimalStringToLong } from '../base/longValue';
import { GameEvent } from '../core/events';
import type { PlayerPrefService } from '../player/playerPref';
import { accountProtocol } from './accountProtocol';
import { TIMEOUT_MS } from './heartbeatService';
import { ProtoRegistry } from './protocolTable';
import { PB_MESSAGE } from './schema/common';
import { serverFrame } from './testing/fakeGameServer';
import { pass, seededRandom, stopTime } from './testing/fakeTime';
import { startTestSession, type TestSession } from './testing/testSession';

/**
 * Everything written to the console ends here, so that a test can search it for secrets.
 */
const lines: string[] = [];
/**
 * JSON.stringify turns an Error into an empty object, which would hide a secret in its message;
 * the stack keeps the text.
 */
const inWords = (part: unknown) => (part instanceof Error ? String(part.stack) : JSON.stringify(part));

beforeEach(() => {
  stopTime();
  lines.length = 0;
  for (const level of ['debug', 'info', 'log', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation((...line) => void lines.push(line.map(inWords).join(' ')));
  }
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const mirrorsReady = ({ equipment, skills, talents, activities, shop }: PlayerPrefService) => [
  equipment.ready,
  skills.ready,
  talents.ready,
  activities.signReady,
  activities.passReady,
  shop.purchases.ready,
  shop.guarantees.ready,
];

/** Whatever counts as ready must be there completely. */
function expectWholeStore(store: PlayerPrefService): void {
  // A part that is not ready is passed over, since a cut may have come before its answer.
  if (store.equipment.ready)
    expect([store.equipment.list.length, store.equipment.capacity]).toEqual([1, 100]);
  if (store.skills.ready) expect(store.skills.pages).toHaveLength(3);
  if (store.activities.signReady) expect(store.activities.sign.list).toHaveLength(1);
  if (store.activities.passReady) expect(store.activities.pass.reward_list).toHaveLength(1);
  if (store.isPlayerInfoReady)
    expect([store.playerModel.nickName, store.playerModel.lv]).toEqual(['Ilse', 9]);
}

/** Asks for something every 100 ms, reads and writes by turns. */
function play(open: Set<Promise<unknown>>): () => void {
  const id = decimalStringToLong('5');
  // The three inventory writes among these exclude one another, so some are refused while an
  // earlier one is still open.
  const asks = [
    () => accountProtocol.request('equip_info', {}),
    () => accountProtocol.request('equip_decompose', { id }),
    () => accountProtocol.request('skill_upgrade', { page_id: 1, skill_id: 3 }),
    () => accountProtocol.request('shop_buy', { base_id: 1, num: 1 }),
    () => accountProtocol.request('talent_draw', { num: 1 }),
  ];
  let turn = 0;
  const timer = setInterval(() => {
    const asked = asks[turn++ % asks.length]!();
    open.add(asked);
    // A request leaves the set once it is answered or refused; what stays behind was forgotten by
    // the client. The catch keeps expected refusals from counting as unhandled rejections.
    asked.catch(() => {}).finally(() => open.delete(asked));
  }, 100);
  return () => clearInterval(timer);
}

/**
 * One thing that goes wrong with the line, and what the server makes of the next attempts. True when they
 * cannot succeed.
 */
function cut({ server, network }: TestSession, random: () => number): boolean {
  // Six in ten cuts drop the socket and two in ten silence it without closing it. The rest, and a
  // silencing that finds no socket, take the device offline for up to 9 seconds.
  const kind = random();
  if (kind < 0.6) server.socket?.drop();
  else if (kind < 0.8 && server.socket) server.socket.mute = true;
  else {
    network.set(false);
    setTimeout(() => network.set(true), random() * 9000);
  }
  const forgotten = random() < 0.15;
  if (forgotten) server.tokens.clear();
  // About 12% of the cuts (0.4 times 0.3) keep the server away for 300 seconds, the others for
  // less than 12; the 30000 below tells the two apart.
  const down = random() < 0.4 && random() < 0.3 ? 300000 : random() * 12000;
  server.refuses = true;
  setTimeout(() => {
    server.refuses = false;
  }, down);
  return forgotten || down > 30000;
}

test('a session survives the loss of its connection at any moment, or ends cleanly', async () => {
  const random = seededRandom(20261225);
  const outcomes = { resumed: 0, gaveUp: 0, loginFailed: 0 };
  for (let run = 0; run < 200; run++) {
    const session = startTestSession();
    const { server, connection, store, events } = session;
    server.latency = 10 + random() * 70;
    const open = new Set<Promise<unknown>>();
    const stopPlaying = play(open);
    session.login().catch(() => {});
    let hopeless = false;
    // The call to cut stands before the old value, so a second cut still happens when the first
    // was already hopeless.
    const cutAt = (moment: number) =>
      setTimeout(() => {
        hopeless = cut(session, random) || hopeless;
      }, moment);
    const first = random() * 2500;
    cutAt(first);
    // Half of the runs are cut again within 4 seconds, which can hit the recovery itself. The
    // latest cut comes at 6.5 seconds, while play is still asking.
    if (random() < 0.5) cutAt(first + random() * 4000);
    await pass(8000);
    expectWholeStore(store);
    stopPlaying();
    // Long enough for a short outage to end and the line to recover, but not for one of 300
    // seconds.
    await pass(90000);
    // A line that died before the first answers shows only in the silence of the heartbeat.
    if (server.socket?.mute) await pass(TIMEOUT_MS);

    // Whatever the outcome, each promise has been settled and no write is left marked as pending.
    expect(open.size).toBe(0);
    expect(accountProtocol.inventoryWritePending).toBe(false);
    expectWholeStore(store);
    const ready = mirrorsReady(store);
    if (connection.getStateSnapshot().canRetry) {
      outcomes.gaveUp++;
      // Giving up needs a cut that could not be survived. The reverse is not asked: the timer of a
      // second cut can bring the server back before the first one's 300 seconds are over.
      expect(hopeless).toBe(true);
      expect(ready).not.toContain(true);
    } else if (accountProtocol.connected) {
      outcomes.resumed++;
      expect(ready).not.toContain(false);
      await expect(
        Promise.race([accountProtocol.request('equip_info', {}), pass(1000)]),
      ).resolves.toBeDefined();
    } else {
      // Neither connected nor able to retry means that the login itself failed, so the session
      // must not have been announced as ready.
      outcomes.loginFailed++;
      expect(events).not.toContain(GameEvent.PlayerSessionReady);
      expect([connection.isConnected(), connection.isRecovering, ...ready]).not.toContain(true);
    }
    // The runs share one accountProtocol, so each session ends before the next begins.
    session.end();
  }
  // These bounds keep the test from passing idly: each outcome must really occur, and there must
  // be enough log lines for the search for secrets to mean something.
  expect(Math.min(...Object.values(outcomes))).toBeGreaterThan(10);
  expect(outcomes.resumed).toBeGreaterThan(100);
  expect(lines.length).toBeGreaterThan(1000);
  expect(lines.filter((line) => /secret-sign|token-\d/.test(line))).toEqual([]);
});

test('frames that are none leave the store as it is', async () => {
  const random = seededRandom(7);
  const session = startTestSession();
  void session.login();
  await pass(1000);
  const { socket } = session.server;
  // A deep copy, because comparing the live store with itself would find no change.
  const before = structuredClone(session.store);
  const genuine = [
    serverFrame('equip_info', { list: [{ id: decimalStringToLong('9'), main_attr: [{ id: 1 }] }], size: 4 }),
    serverFrame('player_info', { id: decimalStringToLong('3'), name: '灯', attr_list: [{ id: 2 }] }),
    serverFrame('talent_info', { times: 3, list: [{ base_id: 1, lv: 2 }], order_list: [3, 2, 1] }),
    serverFrame('player_mail_info', { mail_list: [{ title: 'x', reward: [{ base_id: 101 }] }] }),
  ];
  let damaged = 0;
  // Frames that still decode are skipped without being counted, so the full 10000 bad ones reach
  // the socket.
  while (damaged < 10000) {
    const frame = damage(genuine[Math.floor(random() * genuine.length)]!, random);
    // A changed digit can make another message that is just as good; nobody could tell.
    if (isMessage(frame)) continue;
    damaged++;
    socket!.onmessage!({ data: frame.buffer } as never);
  }
  expect(structuredClone(session.store)).toEqual(before);
  expect(session.connection.isConnected()).toBe(true);
  session.end();
});

/**
 * Gives random bytes in 30% of the cases, a frame cut short by at least one byte in 20%, and
 * otherwise a frame with one to five bytes overwritten.
 */
function damage(genuine: Uint8Array, random: () => number): Uint8Array<ArrayBuffer> {
  const kind = random();
  if (kind < 0.3) return Uint8Array.from({ length: Math.floor(random() * 80) }, () => random() * 256);
  if (kind < 0.5) return genuine.slice(0, Math.floor(random() * genuine.length));
  // A copy, since the genuine frames are used again in later rounds.
  const frame = genuine.slice();
  for (let changes = 1 + random() * 4; changes > 0; changes--) {
    frame[Math.floor(random() * frame.length)] = random() * 256;
  }
  return frame;
}

/**
 * Counts a frame as good when the envelope and the reply inside it both decode, the command is
 * known and no error is reported.
 */
function isMessage(frame: Uint8Array): boolean {
  try {
    const { cmd, data = new Uint8Array(), error_code = 0 } = PB_MESSAGE.decode(frame);
    const entry = ProtoRegistry.entries.find(({ id }) => id === cmd);
    entry?.reply.decode(data);
    return entry !== undefined && error_code <= 0;
  } catch {
    return false;
  }
}
