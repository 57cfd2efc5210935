export const HttpMethod = { GET: 'GET', POST: 'POST' } as const;
export type HttpMethod = (typeof HttpMethod)[keyof typeof HttpMethod];

export const HttpResponseType = { TEXT: 'text', ARRAY_BUFFER: 'arraybuffer' } as const;
export type HttpResponseType = (typeof HttpResponseType)[keyof typeof HttpResponseType];

/** JSON asks for the body to be parsed; any other value leaves it as it came. */
export const HttpDataType = { JSON: 'json' } as const;

/** Settings that only mini-game hosts know; they get them unchanged. */
export const HOST_OPTIONS = [
  'useHighPerformanceMode',
  'enableHttp2',
  'enableProfile',
  'enableQuick',
  'enableCache',
  'enableHttpDNS',
  'httpDNSServiceId',
  'httpDNSTimeout',
  'enableChunked',
  'forceCellularNetwork',
  'redirect',
] as const;

type HostOptions = { [K in (typeof HOST_OPTIONS)[number]]?: unknown };

export interface HttpRequestConfig extends HostOptions {
  url: string;
  method: HttpMethod;
  data?: unknown;
  header: Record<string, unknown>;
  /** Milliseconds. */
  timeout: number;
  responseType: HttpResponseType;
  dataType: string;
  success?: (response: HttpResponse) => void;
  fail?: (error: HttpRequestError) => void;
  complete?: () => void;
}

export interface HttpResponse<T = unknown> {
  statusCode: number;
  data: T;
  header: Record<string, string>;
}

/** A plain record whose text can be shown. */
export interface HttpRequestError {
  errMsg: string;
  /** The HTTP status, the host's number, or -1. */
  errCode: number;
  exception: object;
}

export interface IRequestAdapter {
  /** Calls exactly one of the two, exactly once. */
  request(
    config: HttpRequestConfig,
    resolve: (response: HttpResponse) => void,
    reject: (error: HttpRequestError) => void,
  ): void;
}
