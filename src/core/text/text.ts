import type { Undo } from '../../base/undo';
import { builtinZh, type ParamNames, type TextKey } from './builtInTexts';

export type TextTable = Readonly<Record<string, string>>;
export type TextParams = Readonly<Record<string, string | number>>;
type TextProvider = (key: string, params?: TextParams) => string;

const PLACEHOLDER = /\{([A-Za-z][A-Za-z0-9_]*)\}/g;

let provider: TextProvider | null = null;

type IsUnion<T, Whole = T> = T extends unknown ? ([Whole] extends [T] ? false : true) : never;
/** Exactly what the text needs, where it is known which text it is. */
type Told<K extends TextKey> =
  true extends IsUnion<K>
    ? [params?: TextParams]
    : [ParamNames<K>] extends [never]
      ? []
      : string extends ParamNames<K>
        ? [params?: TextParams]
        : [params: Readonly<Record<ParamNames<K>, string | number>>];

/** The text that the player sees for a key, its placeholders filled. Works from the first moment on. */
export function text<K extends TextKey>(key: K, ...[params]: Told<K>): string {
  return provider ? provider(key, params) : lookupText(builtinZh, key, params);
}

/** The returned function ends the binding, unless another provider has taken over meanwhile. */
export function bindTextProvider(next: TextProvider): Undo {
  provider = next;
  return () => {
    if (provider === next) provider = null;
  };
}

export function lookupText(table: TextTable, key: string, params?: TextParams): string {
  if (Object.hasOwn(table, key)) return formatText(table[key]!, params);
  return formatText(Object.hasOwn(builtinZh, key) ? builtinZh[key as TextKey] : key, params);
}

/** A placeholder without a value stays as it is written. */
export function formatText(template: string, params?: TextParams): string {
  if (!params) return template;
  return template.replace(PLACEHOLDER, (written, name: string) =>
    Object.hasOwn(params, name) ? String(params[name]) : written,
  );
}
