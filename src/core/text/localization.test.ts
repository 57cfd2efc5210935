/*
 * Exercises the text functions, the rule table's parsing and the service that joins them, with
 * loaders that answer from memory. Constructing a service already makes it the provider behind
 * `text`, while registering it lets the static `t` find it. The spy on console.warn and the list
 * of announced languages are made anew before a test, so counts and orders in the expectations
 * start from nothing. Afterwards the scene scope, the event listeners and the mocks are reset, as
 * they outlive a single test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { EventTrigger, GameEvent } from '../events';
import { Context } from '../serviceContainer';
import { type LocalizationOptions, LocalizationService } from './localization';
import { ruleTextTable } from './ruleTexts';
import { bindTextProvider, formatText, text } from './text';

let warn: ReturnType<typeof vi.spyOn>;
let languages: string[];

beforeEach(() => {
  warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  languages = [];
  EventTrigger.subscribe([GameEvent.LanguageChanged], (language: string) => languages.push(language));
});
afterEach(() => {
  Context.beginSceneScope();
  EventTrigger.offAll();
  vi.restoreAllMocks();
});

/**
 * The blank title adds no "skill_help_title", so the built-in title must remain visible beside the
 * new content.
 */
const RULES = [{ id: 1, key: 'skill_help', content: '新说明', title: ' ' }];
const start = (options: LocalizationOptions = {}) => {
  const service = new LocalizationService(options);
  Context.getContainer().register(service);
  return service;
};
/**
 * The cast lets a key through that the type of `text` would refuse.
 */
const missing = (key: string) => text(key as never);

// Zero counts as a value. In the third row {a} becomes "{b}", which stays, because inserted values
// are not searched for placeholders again. "constructor" must not be found on the prototype of the
// parameters.
it.each([
  ['HP: {hp}/{max}', { hp: 0 }, 'HP: 0/{max}'],
  ['{1st} {a-b} {c d}', { '1st': 1, 'a-b': 1, 'c d': 1 }, '{1st} {a-b} {c d}'],
  ['{{a}} {b}', { a: '{b}', b: 1.5 }, '{{b}} 1.5'],
  ['{constructor}', {}, '{constructor}'],
  ['{a}', undefined, '{a}'],
])('fills %s with %o', (template, parameters, expected) => {
  expect(formatText(template, parameters as Record<string, string>)).toBe(expected);
});

it('answers from the built-in texts before any service is there, without a warning', () => {
  expect([text('common_confirm'), missing('no_such'), LocalizationService.t('constructor')]).toEqual([
    '确认',
    'no_such',
    'constructor',
  ]);
  expect(warn).not.toHaveBeenCalled();
});

// Chinese counts as initialized before init, which here has just the rules to load. Two
// simultaneous calls share one load, hence a single "zh" event.
it('puts rule texts first in Chinese, warns once of a missing key, and steps back when disposed', async () => {
  const service = start({ loadRules: async () => RULES });
  expect([service.initialized, text('skill_help')]).toEqual([true, expect.stringContaining('角色升级')]);
  await Promise.all([service.init(), service.init()]);
  expect([text('skill_help'), text('skill_help_title')]).toEqual(['新说明', '技能说明']);
  expect(service.getTable()).toMatchObject({ skill_help: '新说明', common_confirm: '确认' });
  expect(languages).toEqual(['zh']);

  expect([missing('no_such'), missing('no_such')]).toEqual(['no_such', 'no_such']);
  expect(warn.mock.calls).toEqual([['[LocalizationService] Missing text key: no_such']]);

  // The newer service takes over the binding and has no rules, so the built-in text returns.
  // Disposing the older one leaves that binding alone: the next missing key still warns. Once both
  // are gone, nobody is left to warn and the count stays at 2.
  const next = start();
  expect(text('skill_help')).toContain('角色升级');
  service.dispose();
  expect(missing('other')).toBe('other');
  expect(warn).toHaveBeenCalledTimes(2);
  next.dispose();
  expect(missing('third')).toBe('third');
  expect(warn).toHaveBeenCalledTimes(2);
});

describe('another language', () => {
  const tables: Record<string, unknown> = {
    'localization/en': { common_confirm: 'OK', common_cancel: '' },
    'localization/fr': { common_confirm: 'Oui' },
    'localization/xx': { common_confirm: 1 },
  };

  it('takes the place of Chinese, whose texts fill its gaps', async () => {
    const service = start({ loadRules: async () => RULES, loadTable: async (path) => tables[path] });
    await service.init();
    expect(await service.setLanguage('en')).toBe(true);
    // An empty string in the table is a text of its own and is not filled from Chinese.
    // "skill_help" is absent from the English table and comes from the rules, ahead of the
    // built-in text.
    expect(service.tBatch(['common_confirm', 'common_cancel', 'common_close', 'skill_help'])).toEqual([
      'OK',
      '',
      '关闭',
      '新说明',
    ]);
    expect([service.currentLang, languages]).toEqual(['en', ['zh', 'en']]);
  });

  it('is what was asked for last', async () => {
    const loads: ((table: unknown) => void)[] = [];
    const service = start({ loadTable: () => new Promise((resolve) => loads.push(resolve)) });
    const first = service.setLanguage('en');
    const second = service.setLanguage('fr');
    // Both loaders have been called by now, since setLanguage runs up to its first wait at once.
    // They are answered in reverse, so the older request finishes last and must lose.
    loads[1]!(tables['localization/fr']);
    loads[0]!(tables['localization/en']);
    expect(await Promise.all([first, second])).toEqual([false, true]);
    // French is already in place, so asking for it again loads nothing, yet it still outdates the
    // pending English request.
    const third = service.setLanguage('en');
    expect(await service.setLanguage('fr')).toBe(true);
    loads[2]!(tables['localization/en']);
    expect([await third, text('common_confirm'), languages]).toEqual([false, 'Oui', ['fr']]);
  });

  // The first is refused by its name before anything is read, the second for a number among its
  // texts, the third because the loader gives undefined.
  it.each([
    ['../en', 'Invalid language identifier'],
    ['xx', 'Invalid text table: localization/xx'],
    ['yy', 'Invalid text table: localization/yy'],
  ])('%s is refused and the old one stays', async (language, reason) => {
    const service = start({ loadTable: async (path) => tables[path] });
    expect(await service.setLanguage(language)).toBe(false);
    expect(warn).toHaveBeenCalledWith(
      `[LocalizationService] Cannot load language ${language}`,
      expect.objectContaining({ message: reason }),
    );
    expect([service.currentLang, text('common_confirm')]).toEqual(['zh', '确认']);
  });

  it('fails the start when it is the default and cannot be loaded', async () => {
    // Unlike setLanguage, init passes the loader's failure on to its caller.
    const service = start({ defaultLanguage: 'yy', loadTable: async (path) => tables[path] });
    await expect(service.init()).rejects.toThrow('Invalid text table: localization/yy');
    expect(service.initialized).toBe(false);
  });
});

describe('rule table', () => {
  const row = { id: 1, key: 'a', content: 'text' };

  // The repeated id comes with a different key, so the check of ids has to catch it and not the
  // one for duplicate keys.
  it.each([
    ['nothing', null],
    ['id 0', { ...row, id: 0 }],
    ['a repeated id', { ...row, key: 'b' }, row],
    ['a bad key', { ...row, key: 'Bad-key' }],
    ['a blank content', { ...row, content: ' ' }],
    ['a numeric title', { ...row, title: 5 }],
  ])('is refused for a row with %s', (_fault, ...rows) => {
    expect(() => ruleTextTable(rows)).toThrow('Invalid base_rule row');
  });

  // The first row's title is stored as "a_title", the very key of the second row.
  it('is refused for a key that is another row’s title', () => {
    const rows = [
      { ...row, title: 'title' },
      { ...row, id: 2, key: 'a_title' },
    ];
    expect(() => ruleTextTable(rows)).toThrow('Duplicate rule text key: a_title');
  });

  it('that is bad leaves the built-in texts and is tried again', async () => {
    let rows: unknown[] = [{ ...row, key: 'Bad-key' }];
    const service = start({ loadRules: async () => rows });
    await expect(service.init()).rejects.toThrow('Invalid base_rule row');
    expect(text('skill_help_title')).toBe('技能说明');
    // A failed load leaves the rules marked as not loaded, so a second init asks the loader again.
    rows = RULES;
    await service.init();
    expect(text('skill_help')).toBe('新说明');
  });
});

it('never removes a newer provider', () => {
  const unbindOld = bindTextProvider(() => 'old');
  const unbindNew = bindTextProvider(() => 'new');
  unbindOld();
  expect(text('common_confirm')).toBe('new');
  unbindNew();
  expect(text('common_confirm')).toBe('确认');
});
