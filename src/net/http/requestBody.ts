import { decodeUtf8 } from '../../base/utf8';
import { HttpDataType, type HttpRequestConfig, HttpResponseType } from './httpTypes';

/** What goes on the wire for the data of a request. Throws when a record cannot be written as JSON. */
export function formatBody({
  data,
  header,
}: Pick<HttpRequestConfig, 'data' | 'header'>): XMLHttpRequestBodyInit | null {
  if (data === undefined || data === null) return null;
  if (typeof data !== 'object') return data as string;
  if (isRaw(data)) return data as XMLHttpRequestBodyInit;
  const type = Object.entries(header).find(([name]) => name.toLowerCase() === 'content-type')?.[1];
  const form = String(type ?? '')
    .toLowerCase()
    .includes('application/x-www-form-urlencoded');
  return form && !Array.isArray(data) ? formText(data) : toJson(data);
}

function isRaw(data: object): boolean {
  if (data instanceof ArrayBuffer || ArrayBuffer.isView(data)) return true;
  if (typeof FormData !== 'undefined' && data instanceof FormData) return true;
  return typeof Blob !== 'undefined' && data instanceof Blob;
}

function formText(data: object): string {
  return Object.entries(data)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(formValue(value))}`)
    .join('&');
}

function formValue(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (typeof value !== 'object') return String(value);
  try {
    return toJson(value);
  } catch {
    return '';
  }
}

/** Big integers travel as texts: a JSON number would lose their digits. */
function toJson(data: object): string {
  const json = JSON.stringify(data, (_, value) => (typeof value === 'bigint' ? String(value) : value));
  if (json === undefined) throw new TypeError('The data have no JSON form');
  return json;
}

/** The data of an answer, as the request asked for them. What is no JSON is handed on as it came. */
export function readBody(
  { responseType, dataType }: Pick<HttpRequestConfig, 'responseType' | 'dataType'>,
  answer: Pick<XMLHttpRequest, 'response' | 'responseText' | 'responseType'>,
): unknown {
  const json = dataType === HttpDataType.JSON;
  if (responseType === HttpResponseType.ARRAY_BUFFER) {
    const bytes = answer.response as ArrayBuffer;
    return json ? parseJson(() => decodeUtf8(new Uint8Array(bytes)), bytes) : bytes;
  }
  const plain = answer.responseType === '' || answer.responseType === 'text';
  const body = plain ? answer.responseText : String(answer.response ?? '');
  if (!json) return body;
  return body === '' ? {} : parseJson(() => body, body);
}

function parseJson(read: () => string, otherwise: unknown): unknown {
  try {
    return JSON.parse(read());
  } catch {
    return otherwise;
  }
}

/** The header block of an answer; of equal names the last one counts. */
export function readHeaders(block: string | null): Record<string, string> {
  const headers: Record<string, string> = {};
  for (const line of (block ?? '').split(/\r?\n/)) {
    const colon = line.indexOf(':');
    if (colon >= 0) headers[line.slice(0, colon).trim()] = line.slice(colon + 1).trim();
  }
  return headers;
}
