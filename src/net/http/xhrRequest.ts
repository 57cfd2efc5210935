/*
 * Sends one HTTP request through XMLHttpRequest and tells its end twice: to the callbacks of the
 * config and to the caller's resolve or reject. The body is written before the request is opened,
 * so data that cannot be formatted fail without touching the network. A bad status, a network
 * error and a timeout share one failing path.
 */
import { text } from '../../core/text/text';
import type { HttpRequestConfig, HttpRequestError, HttpResponse, IRequestAdapter } from './httpTypes';
import { formatBody, readBody, readHeaders } from './requestBody';

const LOG = '[XhrRequestAdapter] [XHR HTTP Error]';

/** Requests of the native app and the browser. Only a status from 200 to 299 is a success. */
export class XhrRequestAdapter implements IRequestAdapter {
  request(
    config: HttpRequestConfig,
    resolve: (response: HttpResponse) => void,
    reject: (error: HttpRequestError) => void,
  ): void {
    const request = new XMLHttpRequest();
    // Without an HTTP status the code is -1; an answer of 404 fails with 404.
    const fail = (errMsg: string, errCode = -1) => {
      const error = { errMsg, errCode, exception: request };
      console.warn(LOG, error);
      config.fail?.(error);
      reject(error);
    };
    let body: XMLHttpRequestBodyInit | null;
    try {
      body = formatBody(config);
    } catch {
      // Without its data the request would ask for something else, and its answer look like a success.
      console.error(LOG, '请求数据无法转换为 JSON 字符串');
      // The request was not sent, so no loadend will follow and complete has to be called here.
      fail(text('common_network_error'));
      config.complete?.();
      return;
    }
    request.open(config.method, config.url, true);
    request.responseType = config.responseType;
    request.timeout = config.timeout;
    // Headers are accepted only between open and send; before open this call throws.
    for (const [name, value] of Object.entries(config.header)) request.setRequestHeader(name, String(value));
    request.onload = () => {
      if (request.status < 200 || request.status >= 300) {
        fail(text('network_request_failed_status', { status: request.status }), request.status);
        return;
      }
      const response = {
        statusCode: request.status,
        data: readBody(config, request),
        header: readHeaders(request.getAllResponseHeaders()),
      };
      config.success?.(response);
      resolve(response);
    };
    request.onerror = () => fail(text('common_network_error'));
    request.ontimeout = () => fail(text('network_request_timeout'));
    // The loadend event follows load, error and timeout alike, so complete comes after success or
    // fail.
    request.onloadend = () => config.complete?.();
    request.send(body);
  }
}
