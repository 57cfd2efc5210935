import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { GameEvent } from '../core/events';
import { silenceConsole } from '../core/testing/silenceConsole';
import { text } from '../core/text/text';
import { openSocket } from './openSocket';
import { c2s_proto_id } from './protocolTable';
import { pass, stopTime } from './testing/fakeTime';
import { startTestSession, type TestSession } from './testing/testSession';
import { MAX_AUTO_RECONNECT_ATTEMPTS, ReconnectTrigger } from './webSocketService';

let session: TestSession;

beforeEach(() => {
  stopTime();
  silenceConsole();
  session = startTestSession();
});

afterEach(() => {
  session.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const reasonOf = (promise: Promise<unknown>) =>
  promise.then(
    () => 'open',
    (error: Error) => error.message,
  );

const closings = () => session.events.filter((event) => event === GameEvent.SocketClosed).length;

async function enterGame() {
  void session.login();
  await pass(100);
  expect(session.connection.canSendProtocol(c2s_proto_id.c2s_player_info)).toBe(true);
  session.events.length = 0;
}

describe('opening a socket', () => {
  test('a newer connection, silence, an error and a reset each end it with their reason', async () => {
    const { connection, server, network } = session;
    const first = reasonOf(connection.authConnect('ws://a'));
    const second = reasonOf(connection.authConnect('ws://b'));
    server.socket!.mute = true;
    await pass(8001);
    expect([await first, await second]).toEqual(['WebSocket connection superseded', 'WebSocket 连接超时']);

    const failing = reasonOf(connection.authConnect('ws://c'));
    server.socket!.onerror!({ message: 'no route' } as never);
    const ended = reasonOf(connection.authConnect('ws://d'));
    connection.resetSession('over');
    expect([await failing, await ended]).toEqual(['no route', 'over']);

    network.set(false);
    expect(await reasonOf(connection.authConnect('ws://e'))).toBe('网络连接已断开');
    expect(closings()).toBe(0);
  });

  test('a socket that closes before the game has started is reported and not restored', async () => {
    const { connection, server } = session;
    await Promise.all([connection.authConnect('ws://a'), pass(10)]);
    server.socket!.drop();
    expect(closings()).toBe(1);
    expect(connection.notifyConnectionLost(ReconnectTrigger.Manual, 'x')).toBe(false);
    expect(connection.isRecovering).toBe(false);
  });
});

test('where there is no browser, the host’s socket serves as well', async () => {
  const heard: Record<string, (event: unknown) => void> = {};
  const listen = (name: string) => (listener: (event: never) => void) => {
    heard[name] = listener as (event: unknown) => void;
  };
  const [onOpen, onMessage, onError, onClose] = ['open', 'message', 'error', 'close'].map(listen);
  const task = { onOpen, onMessage, onError, onClose, send: vi.fn(), close: vi.fn() };
  vi.stubGlobal('WebSocket', undefined);
  vi.stubGlobal('wx', { connectSocket: () => task });
  const socket = openSocket('ws://a');
  vi.unstubAllGlobals();
  const events: unknown[] = [];
  socket.onopen = () => events.push(socket.readyState);
  socket.onmessage = (frame: { data: string }) => events.push(frame.data);
  socket.onclose = () => events.push(socket.readyState);
  heard.open!(undefined);
  heard.message!({ data: 'frame' });
  socket.send(new Uint8Array([1, 2]));
  heard.close!(undefined);
  expect(events).toEqual([1, 'frame', 3]);
  expect(task.send).toHaveBeenCalledWith({ data: new Uint8Array([1, 2]).buffer });
});

test('what may be sent depends on how far the session has come', async () => {
  const { connection, server } = session;
  const allowed = () =>
    (
      ['c2s_user_login', 'c2s_start_game', 'c2s_heartbeat', 'c2s_reconnect', 'c2s_player_info'] as const
    ).filter((name) => connection.canSendProtocol(c2s_proto_id[name]));
  expect(allowed()).toEqual([]);
  await Promise.all([connection.authConnect('ws://a'), pass(10)]);
  expect(allowed()).toEqual(['c2s_user_login', 'c2s_start_game']);
  await enterGame();
  expect(allowed()).toHaveLength(5);
  server.answers.reconnect = () => 'silence';
  server.socket!.drop();
  await pass(100);
  expect(allowed()).toEqual(['c2s_reconnect']);
});

describe('a lost connection', () => {
  test('is restored at once, and everything is asked again', async () => {
    await enterGame();
    const view = session.view();
    session.server.received.length = 0;
    session.server.socket!.drop();
    expect(view.visible).toBe(true);
    expect(view.texts.at(-1)).toBe('WebSocket 连接已关闭，正在尝试第1次重连...');
    await pass(100);
    expect(view.visible).toBe(false);
    expect(closings()).toBe(1);
    expect(session.events).toContain(GameEvent.PlayerSessionReady);
    expect(session.server.namesReceived().slice(0, 2)).toEqual(['reconnect', 'func_open_info']);
    expect(session.connection.getStateSnapshot()).toMatchObject({ attempt: 0, isRecovering: false });
  });

  test('ten vain attempts end it, and the network brings it back', async () => {
    await enterGame();
    const { connection, server, network } = session;
    const view = session.view();
    server.refuses = true;
    server.socket!.drop();
    await pass(100);
    expect(view.texts.at(-1)).toBe('3秒后重试...');
    await pass(3000);
    expect(view.texts).toContain('网络连接已断开，正在尝试第2次重连...');
    await pass(60000);
    const exhausted = {
      statusText: text('reconnect_failed'),
      attempt: 10,
      isRecovering: false,
      canRetry: true,
    };
    expect(MAX_AUTO_RECONNECT_ATTEMPTS).toBe(10);
    expect(connection.getStateSnapshot()).toEqual(exhausted);
    expect(view.visible).toBe(true);

    server.refuses = false;
    network.set(false);
    network.set(true);
    expect(connection.getStateSnapshot()).toMatchObject({ attempt: 1, isRecovering: true, canRetry: false });
    await pass(100);
    expect(connection.canSendProtocol(c2s_proto_id.c2s_player_info)).toBe(true);
  });

  test('without a network it waits for the device', async () => {
    await enterGame();
    const { connection, server, network } = session;
    network.set(false);
    await pass(60000);
    expect(connection.getStateSnapshot()).toMatchObject({ statusText: '网络连接已断开', isRecovering: true });
    expect(server.namesReceived()).not.toContain('reconnect');
    network.set(true);
    await pass(100);
    expect(connection.isRecovering).toBe(false);
  });

  test('an answer that never comes counts as a failed attempt, a refusal is final', async () => {
    await enterGame();
    const { connection, server } = session;
    server.answers.reconnect = () => 'silence';
    server.socket!.drop();
    await pass(8100);
    expect(connection.getStateSnapshot().statusText).toBe('3秒后重试...');
    server.answers.reconnect = () => ({ error: 9, message: ' 请重新进入 ' });
    await pass(3100);
    expect(connection.getStateSnapshot()).toMatchObject({ statusText: '请重新进入', canRetry: true });
  });

  test('there is nothing to restore without a token, and nothing left after a reset', async () => {
    session.server.answers.start_game = () => ({ ret: 1 });
    await enterGame();
    const { connection, server } = session;
    server.socket!.drop();
    expect(connection.getStateSnapshot().canRetry).toBe(true);

    server.answers.start_game = (_, { nextToken }) => ({ ret: 1, reconnect_token: nextToken.call(server) });
    connection.resetSession();
    await enterGame();
    const view = session.view();
    server.socket!.drop();
    connection.resetSession();
    const sockets = server.socket;
    await pass(60000);
    expect(server.socket).toBe(sockets);
    expect([view.visible, connection.isRecovering, connection.canReconnect()]).toEqual([false, false, false]);
  });
});

test('the heartbeat beats every five seconds, rests in the background and notices silence', async () => {
  await enterGame();
  const { server, app, connection, heartbeat } = session;
  const beats = () => server.namesReceived().filter((name) => name === 'heartbeat').length;
  const before = beats();
  await pass(10000);
  expect(beats()).toBe(before + 2);
  heartbeat.start();
  app.set(false);
  await pass(600000);
  expect(beats()).toBe(before + 2);
  app.set(true);
  await pass(10);
  expect(beats()).toBe(before + 3);

  server.answers.heartbeat = () => 'silence';
  await pass(290000);
  expect(connection.isRecovering || session.events.includes(GameEvent.SocketClosed)).toBe(false);
  await pass(16000);
  expect(server.namesReceived()).toContain('reconnect');
  expect(heartbeat.isRunning).toBe(true);
});
