import { isFilledText, isPositiveInteger, isRecord } from '../../base/checks';
import type { TextTable } from './text';

/** A row of base_rule. */
interface RuleRow {
  id: number;
  key: string;
  content: string;
  title?: string;
}

const RULE_KEY = /^[a-z][a-z0-9_]*$/;

/** The texts of the rule table: each content under its key, a title under the key with "_title" behind it. */
export function ruleTextTable(rows: readonly unknown[]): TextTable {
  const table = new Map<string, string>();
  const ids = new Set<number>();
  const add = (key: string, value: string) => {
    if (table.has(key)) throw new Error(`Duplicate rule text key: ${key}`);
    table.set(key, value);
  };
  for (const row of rows) {
    if (!isRuleRow(row) || ids.has(row.id)) throw new Error('Invalid base_rule row');
    ids.add(row.id);
    add(row.key, row.content);
    if (row.title?.trim()) add(`${row.key}_title`, row.title);
  }
  return Object.freeze(Object.fromEntries(table));
}

const isRuleRow = (value: unknown): value is RuleRow =>
  isRecord(value) &&
  isPositiveInteger(value.id) &&
  typeof value.key === 'string' &&
  RULE_KEY.test(value.key) &&
  isFilledText(value.content) &&
  (value.title === undefined || typeof value.title === 'string');
