/*
 * Drives the error service through a fake page: errors are raised by calling `onerror` or
 * dispatching an event, and what comes out is read from two lists, the reports and the toasts.
 * Both are fed by services registered in `Context` before each test. Fake time lets the limits be
 * checked to the millisecond.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ErrorService } from './errorCapture';
import { Context } from './serviceContainer';
import { ErrorReportPort } from './servicePorts';
import { HeardToasts } from './testing/heardToasts';

let page: { onerror: OnErrorEventHandler } & EventTarget;
let service: ErrorService;
let toasts: string[];
let reported: string[][];

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  page = Object.assign(new EventTarget(), { onerror: null });
  // Must come before `initGlobalCapture`, which does nothing without a `window`.
  vi.stubGlobal('window', page);
  reported = [];
  class Reports extends ErrorReportPort {
    override reportCaughtError(tag: string, message: string): void {
      reported.push([tag, message]);
    }
  }
  const heard = new HeardToasts();
  toasts = heard.shown;
  Context.getContainer().register(heard);
  Context.getContainer().register(new Reports());
  service = new ErrorService();
  service.initGlobalCapture();
  service.initGlobalCapture();
});
afterEach(() => {
  Context.beginSceneScope();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * The base of 1e9 puts the first error far more than a second after the initial window start of 0,
 * so it opens a window of its own.
 */
const raise = (message: string, at: number) => {
  vi.setSystemTime(1e9 + at);
  page.onerror!(message, '', undefined, undefined, new Error(message));
};
const messages = () => reported.splice(0).map(([, message]) => message);

it('reports at most five errors of a window', () => {
  // The fifth error, at 1000, still belongs to the window opened at 0, so the sixth is dropped;
  // 1001 is the first moment of a new one.
  for (const [index, at] of [0, 100, 200, 300, 1000, 1000].entries()) raise(`${index}`, at);
  expect(messages()).toEqual(['0', '1', '2', '3', '4']);
  raise('next', 1001);
  expect(messages()).toEqual(['next']);
});

it('drops repeats of the last reported error for three seconds', () => {
  // The drop at 2999 does not restart the three seconds, so 3000 gets through.
  for (const at of [0, 2999, 3000]) raise('same', at);
  expect(messages()).toEqual(['same', 'same']);
});

it('names where an error came from', () => {
  page.onerror!('Script error.');
  page.onerror!('boom', 'game.js', 12);
  page.onerror!({} as Event);
  // Has to be cancelable, since otherwise `preventDefault` would leave `defaultPrevented` false.
  const event = Object.assign(new Event('unhandledrejection', { cancelable: true }), {
    reason: { code: 5 },
  });
  page.dispatchEvent(event);
  expect(reported).toEqual([
    ['Uncaught game.js:12:?', 'boom'],
    ['Uncaught', 'unknown'],
    ['UnhandledRejection', '{"code":5}'],
  ]);
  expect(event.defaultPrevented).toBe(true);
  service.disposeGlobalCapture();
  service.disposeGlobalCapture();
  page.dispatchEvent(event);
  expect([page.onerror, reported.length]).toEqual([null, 3]);
});

it('shows what the server refused', () => {
  service.handleServerError(12011, 0, 'fine');
  service.handleServerError(12011, 37, '  ');
  service.handleServerError(12011, 38, ' 金币不足 ');
  expect(toasts).toEqual(['[errorCode]37', '金币不足']);
  expect(console.warn).toHaveBeenLastCalledWith(
    '[ErrorService] 服务端错误 protoId=12011 errorCode=38 errMsg=金币不足',
  );
  service.handleExceptionWithToast('Shop', new Error('refused'));
  // This is reported, but its text is empty, so no toast follows.
  service.handleExceptionWithToast('Shop', 0);
  expect(toasts.slice(2)).toEqual(['refused']);
});

it('writes any value as text', () => {
  // `JSON.stringify` throws on an object that holds itself, and `String` takes over.
  const circle: { self?: unknown } = {};
  circle.self = circle;
  const values = [0, null, 'text', new Error('error'), { a: 1 }, circle];
  expect(values.map((value) => service.stringifyError(value))).toEqual([
    '',
    '',
    'text',
    'error',
    '{"a":1}',
    '[object Object]',
  ]);
});
