/*
 * Sends requests through the global object of a mini-game host and reports the outcome both to the
 * callbacks in the config and to resolve or reject. The config's callback runs before the promise
 * is settled. One class serves both hosts, which differ in the global's name and the platform name
 * shown in errors.
 */
import { getGlobalMiniGameSdk } from '../../core/config/runtimePlatform';
import { text } from '../../core/text/text';
import {
  HOST_OPTIONS,
  type HttpRequestConfig,
  type HttpRequestError,
  type HttpResponse,
  type IRequestAdapter,
} from './httpTypes';

interface HostFailure {
  errMsg?: string;
  errno?: number;
  errCode?: number;
}

interface RequestHost {
  request?(options: object): unknown;
}

/** Requests through a mini-game host. It does not judge the status: a 404 is an answer like any other. */
export class WxRequestAdapter implements IRequestAdapter {
  constructor(
    private readonly globalName: 'wx' | 'tt' = 'wx',
    private readonly platform?: string,
  ) {}

  request(
    config: HttpRequestConfig,
    resolve: (response: HttpResponse) => void,
    reject: (error: HttpRequestError) => void,
  ): void {
    const platform = this.platform ?? text(this.globalName === 'tt' ? 'platform_douyin' : 'platform_wechat');
    // Looked up for each request, so the adapter can be created before the host object exists.
    const host = getGlobalMiniGameSdk<RequestHost>(this.globalName);
    if (typeof host?.request !== 'function') {
      const error = {
        errMsg: text('network_platform_unavailable', { platform }),
        errCode: -1,
        exception: {},
      };
      // No host is there to call complete, so it is called by hand, after fail as in an ordinary
      // failure.
      config.fail?.(error);
      config.complete?.();
      reject(error);
      return;
    }
    const { url, method, data, header, timeout, responseType, dataType } = config;
    // Host options are copied only when the config has the key, so those left out do not reach the
    // host as undefined.
    host.request({
      url,
      method,
      data,
      header,
      timeout,
      responseType,
      dataType,
      ...Object.fromEntries(
        HOST_OPTIONS.filter((name) => name in config).map((name) => [name, config[name]]),
      ),
      success: (answer: HttpResponse) => {
        // Copies just these three fields, so anything else the host adds to its answer does not
        // reach callers.
        const response = { statusCode: answer.statusCode, data: answer.data, header: answer.header };
        config.success?.(response);
        resolve(response);
      },
      fail: (failure: HostFailure = {}) => {
        // errno comes before errCode, and -1 stands in when both are missing. The ?? keeps a 0,
        // whereas || also replaces an empty errMsg with the general text.
        const error = {
          errMsg: failure.errMsg || text('network_platform_failed', { platform }),
          errCode: failure.errno ?? failure.errCode ?? -1,
          exception: failure,
        };
        console.warn('[WxRequestAdapter] [WX HTTP Error]', error);
        config.fail?.(error);
        reject(error);
      },
      complete: () => config.complete?.(),
    });
  }
}

export class DouyinRequestAdapter extends WxRequestAdapter {
  constructor() {
    // No platform name is passed, so request derives the text from 'tt' when it runs.
    super('tt');
  }
}
