/*
 * Answers text keys from three layers: the current language's table, the rule texts and the
 * built-in Chinese. A service binds itself as text provider when constructed, init loads what is
 * still lacking, and setLanguage swaps the table. Loads may overlap, so a change of language takes
 * a ticket first and is applied just while that ticket is the newest. Listeners hear
 * LanguageChanged after the new texts are in place.
 */
import { isRecord } from '../../base/checks';
import { Generation } from '../../base/generation';
import { shared } from '../../base/shared';
import type { Undo } from '../../base/undo';
import { EventTrigger, GameEvent } from '../events';
import { Context } from '../serviceContainer';
import { builtinZh } from './builtInTexts';
import { ruleTextTable } from './ruleTexts';
import { bindTextProvider, formatText, lookupText, type TextParams, type TextTable } from './text';

const CHINESE = 'zh';
const TABLE_FOLDER = 'localization';
/**
 * The identifier becomes part of a path, so dots and slashes are kept out: "../en" fails here.
 */
const LANGUAGE = /^[A-Za-z0-9_-]+$/;
const NO_TEXTS: TextTable = Object.freeze({});

export interface LocalizationOptions {
  defaultLanguage?: string;
  /** Folder of the languages' tables in the "resources" bundle. */
  resourcePath?: string;
  /** All rows of base_rule. */
  loadRules?: () => Promise<readonly unknown[]>;
  /** Reads a table by its path; without it only the built-in language is there. */
  loadTable?: (path: string) => Promise<unknown>;
}

/** Keeps the current language's texts and answers every `text` while it is registered. */
export class LocalizationService {
  private language: string;
  private table: TextTable = builtinZh;
  /**
   * Kept apart from the table, because their rank depends on the language and they outlast a
   * change of it.
   */
  private rules: TextTable = NO_TEXTS;
  private rulesInitialized = false;
  /**
   * Whether the table belongs to the language. Until another default language is loaded, the table
   * is still the built-in Chinese.
   */
  private isInitialized: boolean;
  private readonly resourcePath: string;
  private readonly loadOnce = shared(() => this.loadMissing());
  /**
   * Taking a new ticket outdates the earlier ones, whose loads then end without effect.
   */
  private readonly requests = new Generation();
  private disposed = false;
  private readonly warnedKeys = new Set<string>();
  private readonly unbind: Undo;

  constructor(private readonly options: LocalizationOptions = {}) {
    this.language = options.defaultLanguage ?? CHINESE;
    this.resourcePath = options.resourcePath ?? TABLE_FOLDER;
    this.isInitialized = this.isBuiltIn(this.language);
    this.unbind = bindTextProvider((key, params) => this.t(key, params));
  }

  /** Also without a registered service, then from the built-in texts alone. */
  static t(key: string, params?: TextParams): string {
    const service = Context.getService(LocalizationService);
    return service ? service.t(key, params) : lookupText(builtinZh, key, params);
  }

  get currentLang(): string {
    return this.language;
  }

  get initialized(): boolean {
    return this.isInitialized;
  }

  /** Loads what is missing of the current language and the rule texts. */
  init(): Promise<void> {
    const rulesReady = this.rulesInitialized || !this.options.loadRules;
    return this.disposed || (this.isInitialized && rulesReady) ? Promise.resolve() : this.loadOnce();
  }

  /** True when the language is in place afterwards; the latest request wins. */
  async setLanguage(lang: string): Promise<boolean> {
    if (this.disposed) return false;
    if (lang === this.language && this.isInitialized) {
      // Staying with the current language is also a request: a load still under way for another
      // must not replace it later.
      this.requests.next();
      return true;
    }
    try {
      // The await keeps a rejected load inside this try; without it the caller would get the error
      // instead of false.
      return await this.applyLanguage(lang);
    } catch (error) {
      console.warn(`[LocalizationService] Cannot load language ${lang}`, error);
      return false;
    }
  }

  t(key: string, params?: TextParams): string {
    const inTable = Object.hasOwn(this.table, key);
    // In Chinese the rules outrank the table. Elsewhere the table's own translation comes first
    // and a rule text fills its gap, before lookupText would turn to the built-in Chinese.
    if (Object.hasOwn(this.rules, key) && (this.language === CHINESE || !inTable)) {
      return formatText(this.rules[key]!, params);
    }
    if (!inTable && !Object.hasOwn(builtinZh, key) && !this.warnedKeys.has(key)) {
      this.warnedKeys.add(key);
      console.warn(`[LocalizationService] Missing text key: ${key}`);
    }
    return lookupText(this.table, key, params);
  }

  tBatch(keys: readonly string[]): string[] {
    return keys.map((key) => this.t(key));
  }

  getTable(): TextTable {
    // Later layers overwrite earlier ones, which gives the same order of rank between table and
    // rules as in `t`.
    const layers = this.language === CHINESE ? [this.table, this.rules] : [this.rules, this.table];
    return Object.freeze(Object.assign({}, ...layers));
  }

  dispose(): void {
    this.disposed = true;
    this.unbind();
    // Outdates a language load still under way.
    this.requests.next();
    this.warnedKeys.clear();
    this.rules = NO_TEXTS;
  }

  private async loadMissing(): Promise<void> {
    await Promise.all([this.isInitialized ? null : this.applyLanguage(this.language), this.loadRules()]);
  }

  private async loadRules(): Promise<void> {
    if (!this.options.loadRules || this.rulesInitialized) return;
    const rows = await this.options.loadRules();
    // The service may have been disposed during the wait. A bad row throws in the next step,
    // before the rules or their flag change, so init can try again.
    if (this.disposed) return;
    this.rules = ruleTextTable(rows);
    this.rulesInitialized = true;
    // What shows a built-in text may now have a newer one from the rule table.
    EventTrigger.dispatch(GameEvent.LanguageChanged, this.language);
  }

  private async applyLanguage(lang: string): Promise<boolean> {
    // The ticket is taken before the wait, so the order of requests decides and not the order in
    // which loads finish.
    const isNewest = this.requests.next();
    const table = this.isBuiltIn(lang) ? builtinZh : await this.loadTable(lang);
    if (this.disposed || !isNewest()) return false;
    this.table = table;
    this.language = lang;
    this.isInitialized = true;
    this.warnedKeys.clear();
    EventTrigger.dispatch(GameEvent.LanguageChanged, lang);
    return true;
  }

  private async loadTable(lang: string): Promise<TextTable> {
    if (!LANGUAGE.test(lang)) throw new Error('Invalid language identifier');
    const path = `${this.resourcePath}/${lang}`;
    const content = await this.options.loadTable?.(path);
    // Without a loader the content is undefined and is refused here too.
    if (!isTextTable(content)) throw new Error(`Invalid text table: ${path}`);
    // Freezes a copy, so the loader's own object stays as it was.
    return Object.freeze({ ...content });
  }

  private isBuiltIn(lang: string): boolean {
    // With another folder even "zh" is read through the loader.
    return lang === CHINESE && this.resourcePath === TABLE_FOLDER;
  }
}

const isTextTable = (content: unknown): content is TextTable =>
  isRecord(content) && Object.values(content).every((entry) => typeof entry === 'string');
