/** One fault of a configuration table. */
export interface ConfigIssue<Code extends string = string> {
  readonly code: Code;
  /** Where it is, such as `combat_buff.1101.tags[0]`. */
  readonly path: string;
  readonly message: string;
}

export interface ConfigValidation<Code extends string = string> {
  readonly valid: boolean;
  readonly issues: readonly ConfigIssue<Code>[];
}

export type ReportIssue<Code extends string> = (code: Code, path: string, message: string) => void;

/** Runs checks that report what they find, and gathers it in the order found. */
export function collectIssues<Code extends string>(
  check: (report: ReportIssue<Code>) => void,
): ConfigValidation<Code> {
  const issues: ConfigIssue<Code>[] = [];
  check((code, path, message) => issues.push({ code, path, message }));
  return { valid: issues.length === 0, issues };
}

/** Carries every fault of a table, one a line in its text. */
export class ConfigValidationError<Code extends string = string> extends Error {
  constructor(readonly issues: readonly ConfigIssue<Code>[]) {
    super(issues.map(({ path, message }) => `${path}: ${message}`).join('\n'));
  }
}

/** A fault in the design or in code that uses it; the first one ends the assembly. */
export const configError = (message: string): Error => new Error(`[CombatConfig] ${message}`);

const KEBAB_CASE = /^[a-z][a-z0-9]*(?:-[a-z0-9]+)*$/;
export const isKebabCase = (value: unknown): value is string =>
  typeof value === 'string' && KEBAB_CASE.test(value);

const DECIMAL = /^\d+$/;

/** The entries of a table in ascending id; keys that are no numbers come last. */
export function entriesById(table: Record<string, unknown>): [key: string, value: unknown][] {
  const rank = (key: string) => (DECIMAL.test(key) ? Number(key) : Number.POSITIVE_INFINITY);
  return Object.entries(table).sort(([a], [b]) => {
    const [first, second] = [rank(a), rank(b)];
    return first === second ? 0 : first - second;
  });
}
