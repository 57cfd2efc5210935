/*
 * Gathers the skill and buff rows that a battle refers to out of the full design tables and
 * assembles a configuration from just those. Ids, such as those collected from build
 * contributions, are looked up in one index per table, and parent skills and bound buffs are
 * followed from there. The selection holds the raw rows found so far beside the last assembled
 * result. Both are replaced together, after the assembly of the enlarged set has succeeded.
 */
import { append } from '../../../base/append';
import { isPositiveInteger, isRecord } from '../../../base/checks';
import type { BuildContribution } from '../loadout/build';
import type { CombatConfig } from './combatConfig';
import { assembleCombatConfigTables } from './combatConfigAssembler';
import { type CombatDesignConfig, decodeCombatDesignTables } from './combatTableFields';
import { configError } from './configIssues';

type RawTableRow = Readonly<Record<string, unknown>>;

/** Finds raw table rows by id. A fault of a row shows only when that row is asked for. */
export class CombatTableIndex {
  private readonly rows = new Map<number, RawTableRow[]>();

  constructor(
    rows: readonly unknown[],
    private readonly label: string,
  ) {
    if (!Array.isArray(rows)) throw configError(`${label} 必须是数组`);
    // Rows that are no records or have no positive integer id are skipped without an error, so
    // they surface as a missing id once something refers to them. Rows with the same id share one
    // list, which is how get notices duplicates.
    for (const row of rows) if (isRecord(row) && isPositiveInteger(row.id)) append(this.rows, row.id, row);
  }

  get(id: number): RawTableRow;
  get(id: number, optional: boolean): RawTableRow | undefined;
  get(id: number, optional = false): RawTableRow | undefined {
    if (!isPositiveInteger(id)) throw configError(`${this.label} 引用 ID 必须是正安全整数`);
    // The optional flag excuses a missing row and nothing else: an invalid id or a duplicate still
    // throws.
    const [row, duplicate] = this.rows.get(id) ?? [];
    if (duplicate) throw configError(`${this.label} 存在重复 ID ${id}`);
    if (!row && !optional) throw configError(`${this.label} 缺少本场引用的 ID ${id}`);
    return row;
  }
}

export interface CombatConfigReferences {
  readonly skillIds?: readonly number[];
  readonly buffIds?: readonly number[];
}

type SelectedRows = ReadonlyMap<number, RawTableRow>;

/** The configuration of what one battle refers to. It only grows; to try something, try it on a fork. */
export class BattleCombatConfigSelection {
  readonly skills: CombatTableIndex;
  readonly buffs: CombatTableIndex;
  private skillRows: SelectedRows = new Map();
  private buffRows: SelectedRows = new Map();
  private current: CombatConfig = { skills: {}, buffs: {} };

  constructor(readonly input: CombatDesignConfig) {
    this.skills = new CombatTableIndex(input.skillRows, '技能表');
    this.buffs = new CombatTableIndex(input.buffRows, 'Buff表');
  }

  get config(): CombatConfig {
    return this.current;
  }

  /** Adds these rows, the parents of the skills and the buffs they bind. On failure nothing changes. */
  require({ skillIds = [], buffIds = [] }: CombatConfigReferences = {}): CombatConfig {
    // Lookups below can throw halfway and forks share the current maps, so new rows go into
    // copies.
    const skillRows = new Map(this.skillRows);
    const buffRows = new Map(this.buffRows);
    const openSkills = [...skillIds];
    const openBuffs = [...buffIds];
    while (openSkills.length > 0) {
      const id = openSkills.pop()!;
      // Also ends parent cycles: if 5 names 6 and 6 names 5, the second visit to 5 stops here.
      if (skillRows.has(id)) continue;
      const row = this.skills.get(id);
      skillRows.set(id, row);
      // An absent column and 0 both mean no parent. Another value, even null, is pushed and then
      // refused by the index if it is no valid id.
      if (row.parent_skill_id !== undefined && row.parent_skill_id !== 0)
        openSkills.push(row.parent_skill_id as number);
      if (Array.isArray(row.buff_ids)) openBuffs.push(...row.buff_ids);
    }
    for (const id of openBuffs) if (!buffRows.has(id)) buffRows.set(id, this.buffs.get(id));
    // The copies can only gain entries, so equal sizes mean that nothing is new and the same
    // config object can be returned without assembling.
    if (skillRows.size === this.skillRows.size && buffRows.size === this.buffRows.size) return this.current;

    const selected = { skillRows: [...skillRows.values()], buffRows: [...buffRows.values()] };
    // Takes all rows gathered so far, not just the new ones. It must stay ahead of the assignments
    // below, because a throw here has to leave the earlier state in force.
    this.current = assembleCombatConfigTables(decodeCombatDesignTables(selected), 'selected');
    this.skillRows = skillRows;
    this.buffRows = buffRows;
    return this.current;
  }

  fork(): BattleCombatConfigSelection {
    const fork = new BattleCombatConfigSelection(this.input);
    // Sharing the maps works because require replaces them and never writes into them; a change
    // that adds to them in place would leak between forks.
    fork.skillRows = this.skillRows;
    fork.buffRows = this.buffRows;
    fork.current = this.current;
    return fork;
  }
}

/** The skills and buffs that build contributions refer to, in the order of first mention. */
export function battleBuildConfigSelection(
  contributions: readonly BuildContribution[],
): Required<CombatConfigReferences> {
  // Sets drop repeats and keep insertion order: mentions of 3, 1, 3 give [3, 1].
  const skillIds = new Set<number>();
  const buffIds = new Set<number>();
  const mention = (ids: Set<number>, id: number | undefined) => {
    if (id !== undefined) ids.add(id);
  };
  for (const contribution of contributions) {
    if ('skillId' in contribution) mention(skillIds, contribution.skillId);
    switch (contribution.kind) {
      case 'skill-mechanic':
        if (contribution.mechanic.kind === 'hammer-volley') mention(buffIds, contribution.mechanic.buffId);
        break;
      case 'received-buff-duration':
        // The value is a buff id under this selector alone, so it is ignored under others.
        if (contribution.reduction.selector === 'buff-id') mention(buffIds, contribution.reduction.value);
        break;
      case 'conditional': {
        const { rule } = contribution;
        mention(skillIds, rule.requiredSkillId);
        mention(skillIds, rule.hitSkillId);
        if ('buffId' in rule) mention(buffIds, rule.buffId);
        if ('targetBuffId' in rule) mention(buffIds, rule.targetBuffId);
        break;
      }
      case 'trigger':
        for (const effect of contribution.rule.effects)
          if (effect.kind === 'buff') mention(buffIds, effect.buffId);
        break;
    }
  }
  return { skillIds: [...skillIds], buffIds: [...buffIds] };
}
