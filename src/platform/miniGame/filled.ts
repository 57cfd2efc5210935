import { trimmedText } from '../hostCalls';

/** The fields that hold text, trimmed; hosts take an empty one for a wish. */
export function filled<K extends string>(fields: Readonly<Record<K, unknown>>): Partial<Record<K, string>> {
  const texts = Object.entries(fields).map(([name, value]) => [name, trimmedText(value)]);
  return Object.fromEntries(texts.filter(([, value]) => value !== ''));
}

/** The first that holds more than spaces. */
export const firstText = (...values: readonly unknown[]): string =>
  values.map(trimmedText).find(Boolean) ?? '';
