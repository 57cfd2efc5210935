/*
 * Runs HttpService against the browser adapter and the wx adapter without a network. FakeXhr
 * replaces XMLHttpRequest, and a stubbed wx object plays the mini-game host. A test sets
 * FakeXhr.answer to decide how a request ends and reads FakeXhr.last to see what went out. The
 * hooks renew the stub and the default answer around each test, so a replaced answer does not
 * reach the next one.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { silenceConsole } from '../../core/testing/silenceConsole';
import { HttpService } from './httpService';
import type { HttpRequestConfig } from './httpTypes';
import { WxRequestAdapter } from './miniGameRequest';
import { readHeaders } from './requestBody';
import { XhrRequestAdapter } from './xhrRequest';

/** The browser's request object, answering at once with whatever the test says. */
class FakeXhr {
  /**
   * The adapter creates the request object itself, so the tests reach the latest one that was sent
   * through this static field.
   */
  static last: FakeXhr;
  static answer: (request: FakeXhr) => void;
  status = 200;
  response: unknown = '';
  responseType = '';
  timeout = 0;
  headers: Record<string, string> = {};
  /**
   * A marker that differs from null, so that sending null can be told apart from not sending at
   * all.
   */
  sent: unknown = 'nothing';
  url = '';
  onload?: () => void;
  onerror?: () => void;
  ontimeout?: () => void;
  onloadend?: () => void;

  get responseText(): string {
    return this.response as string;
  }

  open(method: string, url: string): void {
    this.url = `${method} ${url}`;
  }

  setRequestHeader(name: string, value: string): void {
    this.headers[name] = value;
  }

  getAllResponseHeaders(): string {
    // Holds a padded value, an empty line, a line without a colon and a repeated name whose value
    // contains a colon itself.
    return 'Server: a:b \r\n\r\nnonsense\r\nServer: c: d\r\n';
  }

  send(body: unknown): void {
    this.sent = body;
    FakeXhr.last = this;
    // The answer arrives inside send, so the handlers must be set before send is called. onloadend
    // follows however the request ended.
    FakeXhr.answer(this);
    this.onloadend?.();
  }
}

/**
 * Built before beforeEach installs the stub, so the tests rely on XMLHttpRequest being looked up
 * for each request and not when the adapter is created.
 */
const http = new HttpService(new XhrRequestAdapter());
const answer = (response: unknown, status = 200) => {
  FakeXhr.answer = (request) => {
    Object.assign(request, { response, status });
    // onload fires for every status, as in a browser, so turning a 404 into a failure is left to
    // the code under test.
    request.onload!();
  };
};

beforeEach(() => {
  vi.stubGlobal('XMLHttpRequest', FakeXhr);
  silenceConsole();
  answer('{}');
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

describe('in a browser', () => {
  const form = { header: { 'content-type': 'application/x-www-form-urlencoded' } };

  // Each row gives the data, the extra config and the body expected in send. 2n ** 63n is too
  // large for an exact JSON number and goes out as text. In a form, null becomes an empty value
  // and an array becomes its JSON text.
  test.each<[unknown, Partial<HttpRequestConfig>, unknown]>([
    [undefined, {}, null],
    ['plain', {}, 'plain'],
    [{ id: 2n ** 63n, at: new Date(0) }, {}, '{"id":"9223372036854775808","at":"1970-01-01T00:00:00.000Z"}'],
    [{ a: 'ä&', b: null, c: [1], d: 5n }, form, 'a=%C3%A4%26&b=&c=%5B1%5D&d=5'],
  ])('%o goes out as it should', async (data, config, sent) => {
    await http.post('http://a', data, config);
    expect(FakeXhr.last.sent).toBe(sent);
    // Exactly one header shows that the lower-case content-type of the form row replaced the
    // default instead of joining it.
    expect(Object.keys(FakeXhr.last.headers)).toHaveLength(1);
    expect(FakeXhr.last).toMatchObject({ url: 'POST http://a', timeout: 60000 });
  });

  test('data without a JSON form send nothing and fail', async () => {
    const circle: { self?: object } = {};
    circle.self = circle;
    const calls: string[] = [];
    const callbacks = { fail: () => void calls.push('fail'), complete: () => void calls.push('complete') };
    // If the request went out after all, 'sent' would appear in calls and the comparison below
    // would fail.
    FakeXhr.answer = () => void calls.push('sent');
    await expect(http.post('http://a', circle, callbacks)).rejects.toMatchObject({ errCode: -1 });
    expect(calls).toEqual(['fail', 'complete']);
  });

  // Empty text reads as an empty record, and text that is not JSON comes back unchanged. Bytes are
  // parsed when they hold JSON and otherwise stay a buffer, while a dataType other than json turns
  // parsing off.
  test.each<[unknown, Partial<HttpRequestConfig>, unknown]>([
    ['', {}, {}],
    ['not json', {}, 'not json'],
    ['[1]', { dataType: 'other' }, '[1]'],
    [new TextEncoder().encode('{"a":1}').buffer, { responseType: 'arraybuffer' }, { a: 1 }],
    [new Uint8Array([1, 2]).buffer, { responseType: 'arraybuffer' }, new Uint8Array([1, 2]).buffer],
  ])('an answer of %o is read', async (response, config, data) => {
    answer(response);
    expect((await http.get('http://a', config)).data).toEqual(data);
  });

  test('every failure has its text and number', async () => {
    // A status failure carries the status as its number; a network error and a timeout have none
    // and carry -1.
    answer('', 404);
    await expect(http.get('http://a')).rejects.toMatchObject({
      errCode: 404,
      errMsg: '网络请求失败（状态码 404）',
    });
    FakeXhr.answer = (request) => request.onerror!();
    await expect(http.get('http://a')).rejects.toMatchObject({ errCode: -1, errMsg: '网络错误，请稍后重试' });
    FakeXhr.answer = (request) => request.ontimeout!();
    await expect(http.get('http://a')).rejects.toMatchObject({ errCode: -1, errMsg: '网络请求超时，请重试' });
  });

  test('of equal header names the last one counts', () => {
    expect(readHeaders(new FakeXhr().getAllResponseHeaders())).toEqual({ Server: 'c: d' });
  });
});

test('a mini-game host answers whatever the status, or not at all', async () => {
  const mini = new HttpService(new WxRequestAdapter());
  // wx is not stubbed yet at this point, so this covers the missing host.
  await expect(mini.get('http://a')).rejects.toMatchObject({ errCode: -1, errMsg: '微信网络服务不可用' });
  const request = vi.fn((options) => options.success({ statusCode: 404, data: 'x', header: {} }));
  vi.stubGlobal('wx', { request });
  // The same 404 that rejects in the browser resolves here, because this adapter leaves the status
  // to the caller.
  await expect(mini.get('http://a', { enableCache: true })).resolves.toMatchObject({ statusCode: 404 });
  expect(request.mock.calls[0]![0]).toMatchObject({ url: 'http://a', method: 'GET', enableCache: true });
  // The failure has no errMsg, so the general text is expected, while errno becomes the errCode.
  request.mockImplementation((options) => options.fail({ errno: 600 }));
  await expect(mini.get('http://a')).rejects.toMatchObject({ errCode: 600, errMsg: '微信请求失败' });
});
