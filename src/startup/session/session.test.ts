/*
 * Checks how a session ends through GameLifecycleService and the reset behind it. Each test gets a
 * fresh test session and a faked program, and sends its requests through the relogin event or by
 * direct call. The faked `loadScene` keeps its callback in `done`, so a test decides when and how
 * loading finishes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EventTrigger, GameEvent } from '../../core/events';
import { RuntimeSession } from '../../core/sessionEpoch';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { pass, stopTime } from '../../net/testing/fakeTime';
import { startTestSession, type TestSession } from '../../net/testing/testSession';
import { LoginModel } from '../login/loginModel';
import { GameLifecycleService } from './gameLifecycle';

let session: TestSession;
let lifecycle: GameLifecycleService;
let done: ((error?: unknown) => void) | undefined;
const program = { loadScene: vi.fn(), restart: vi.fn(), end: vi.fn() };
const relogin = (reason?: string) =>
  EventTrigger.dispatch(GameEvent.ReloginRequested, reason === undefined ? undefined : { reason });

beforeEach(() => {
  stopTime();
  silenceConsole();
  session = startTestSession();
  // The program is shared by the tests, so calls and behaviour are reset before each one.
  // Returning true means that the request was accepted.
  program.loadScene.mockReset().mockImplementation((_name, callback) => {
    done = callback;
    return true;
  });
  program.restart.mockReset();
  program.end.mockReset();
  lifecycle = new GameLifecycleService({ launchSceneName: 'game' }, program);
});

afterEach(() => {
  // Unsubscribes, so that this instance does not answer the next test's relogin event.
  lifecycle.dispose();
  session.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('a relogin ends the whole session at once, whatever fails, and loads the launch scene', async () => {
  void session.login();
  await pass(100);
  const { currentEpoch } = RuntimeSession;
  const attempt = LoginModel.captureLoginAttempt();
  // The heartbeat is the first reset step; when it throws, the checks below show that the later
  // steps still ran.
  vi.spyOn(session.heartbeat, 'stop').mockImplementation(() => {
    throw new Error('broken');
  });
  relogin('kicked');
  expect(RuntimeSession.currentEpoch).toBe(currentEpoch + 1);
  expect(session.connection.isConnected()).toBe(false);
  expect(session.events).toContain(GameEvent.SessionReset);
  expect(session.store.isPlayerInfoReady).toBe(false);
  expect(LoginModel.isLoginCurrent(attempt)).toBe(false);
  expect(program.loadScene).toHaveBeenCalledExactlyOnceWith('game', expect.any(Function));
  expect(vi.mocked(console.warn).mock.calls.flat()).toContain('重置步骤失败: heartbeat');
});

test('only the first request of a burst acts, until the scene has loaded', () => {
  relogin();
  relogin();
  lifecycle.exitGame();
  expect(program.loadScene).toHaveBeenCalledOnce();
  expect(program.end).not.toHaveBeenCalled();
  // Loading without an error lifts the block. The exit then sets it again, so the relogin after it
  // is ignored and `loadScene` stays at one call.
  done!();
  lifecycle.exitGame();
  lifecycle.relogin();
  expect(program.end).toHaveBeenCalledOnce();
  expect(program.loadScene).toHaveBeenCalledOnce();
});

test('a scene that does not load leads to a restart, and a restart that fails back to the game', () => {
  // Refused load, first restart, which throws and lifts the block; accepted load that fails,
  // second restart; then a third load. That makes three loads and two restarts.
  program.loadScene.mockReturnValueOnce(false);
  program.restart.mockImplementation(() => {
    throw new Error('refused');
  });
  relogin();
  expect(program.restart).toHaveBeenCalledOnce();
  relogin();
  done!(new Error('gone'));
  expect(program.restart).toHaveBeenCalledTimes(2);
  relogin();
  expect(program.loadScene).toHaveBeenCalledTimes(3);
});
