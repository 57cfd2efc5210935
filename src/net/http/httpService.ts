/*
 * Fills in the defaults of a request, hands it to a platform adapter and turns the adapter's two
 * callbacks into a promise. get and post add method and address and go through request. The
 * adapter is chosen once, when the service is created, unless the caller passes one in.
 */
import { type MiniGamePlatform, miniGamePlatform } from '../../core/config/runtimePlatform';
import {
  HttpDataType,
  HttpMethod,
  type HttpRequestConfig,
  type HttpResponse,
  HttpResponseType,
  type IRequestAdapter,
} from './httpTypes';
import { DouyinRequestAdapter, WxRequestAdapter } from './miniGameRequest';
import { XhrRequestAdapter } from './xhrRequest';

type HttpRequestOptions = Partial<HttpRequestConfig>;

/** The game's one HTTP client: the same requests on every platform. */
export class HttpService {
  constructor(private readonly adapter: IRequestAdapter = adapterForPlatform()) {}

  /** Rejects with an `HttpRequestError`. */
  request<T = unknown>(config: HttpRequestOptions & { url: string }): Promise<HttpResponse<T>> {
    // The order matters: config overrides the defaults above it, and header comes last so that
    // config.header does not replace the merged headers. A key explicitly set to undefined still
    // overrides its default.
    const complete: HttpRequestConfig = {
      method: HttpMethod.GET,
      timeout: 60000,
      responseType: HttpResponseType.TEXT,
      dataType: HttpDataType.JSON,
      ...config,
      header: mergeHeaders({ 'Content-Type': 'application/json' }, config.header),
    };
    return new Promise((resolve, reject) => {
      // T is only the caller's expectation; the cast checks nothing at run time, so callers must
      // examine the data themselves.
      this.adapter.request(complete, resolve as (response: HttpResponse) => void, reject);
    });
  }

  get<T = unknown>(url: string, config: HttpRequestOptions = {}): Promise<HttpResponse<T>> {
    return this.request({ method: HttpMethod.GET, url, ...config });
  }

  post<T = unknown>(url: string, data?: unknown, config: HttpRequestOptions = {}): Promise<HttpResponse<T>> {
    // config is spread last, so a url, method or data in it would win over the arguments.
    return this.request({ method: HttpMethod.POST, url, data, ...config });
  }
}

/**
 * Keyed by the platform type, so a platform added there without an adapter here does not compile.
 */
const REQUESTS: Readonly<Record<MiniGamePlatform, new () => IRequestAdapter>> = {
  douyin: DouyinRequestAdapter,
  wechat: WxRequestAdapter,
};

function adapterForPlatform(): IRequestAdapter {
  const platform = miniGamePlatform();
  return platform ? new REQUESTS[platform]() : new XhrRequestAdapter();
}

/** Header names are the same in any case; the request's own spelling and value win. */
function mergeHeaders(
  defaults: Record<string, unknown>,
  own: Record<string, unknown> = {},
): Record<string, unknown> {
  // With an own 'content-type', the default 'Content-Type' is dropped, which leaves one header
  // instead of two spellings.
  const given = new Set(Object.keys(own).map((name) => name.toLowerCase()));
  const kept = Object.entries(defaults).filter(([name]) => !given.has(name.toLowerCase()));
  return { ...Object.fromEntries(kept), ...own };
}
