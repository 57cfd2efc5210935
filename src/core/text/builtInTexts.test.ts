/*
 * Checks the built-in Chinese texts as one set: keys in lower snake case, no text empty or padded,
 * and the rule table's texts among them.
 */
import { expect, it } from 'vitest';
import rules from '../../data/base_rule.json';
import { builtinZh } from './builtInTexts';
import { ruleTextTable } from './ruleTexts';

it('has a text for every key', () => {
  const unfit = Object.entries(builtinZh).filter(
    ([key, text]) => !/^[a-z][a-z0-9_]*$/.test(key) || text.trim() !== text || text === '',
  );
  expect(unfit).toEqual([]);
});

it('holds the texts of the rule table', () => {
  const table = ruleTextTable(Object.values(rules));
  expect(builtinZh).toMatchObject(table);
});
