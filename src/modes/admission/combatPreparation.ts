/*
 * Turns an admitted loadout into the skills, build sources, weapon and combat config of one
 * battle, reporting rejected entries through a callback. Skills are settled first, because affixes
 * are compiled against the accepted ones. Equipment then goes on in list order, and its outcome
 * depends on what was accepted earlier. Trials run on a fork of the config selection, and the fork
 * replaces the current selection only after the checks have passed. The final config must
 * therefore be read after the last piece has been added.
 */
import { isPositiveInteger } from '../../base/checks';
import { messageOf } from '../../base/messageOf';
import type { CombatConfig } from '../../battle/rules/config/combatConfig';
import { BattleCombatConfigSelection } from '../../battle/rules/config/combatConfigSelection';
import type { CombatDesignConfig } from '../../battle/rules/config/combatTableFields';
import type { BuildSource } from '../../battle/rules/loadout/build';
import { compileBattleBuild } from '../../battle/rules/loadout/buildCompiler';
import { validateBattleBuildSkillValues } from '../../battle/rules/loadout/buildModifiers';
import { compileBattleSkills, type SkillLoadoutEntry } from '../../battle/rules/skills/skillPlans';
import type { CombatAttributeRecord } from '../../battle/sim/attributes';
import { BATTLE_LIMITS, BattleNodeType, BattleWeapon } from '../../battle/sim/vocabulary';
import { equipmentBattleSources } from './buildSources';
import {
  type AdmittedAffix,
  type AdmittedEquipment,
  affixPath,
  EquipmentBattleConfigError,
  type EquipmentTableRows,
  equipmentBattleWeapon,
  equipmentPath,
  selectEquipmentBattleTables,
} from './equipmentBattleTables';
import { positiveIdText } from './protocolNumbers';

/** Rows of "base_skill" and "base_buff". */
export type CombatTableRows = CombatDesignConfig;

export interface AdmittedLoadout {
  /**
   * Entries are untrusted in shape: id and level may be missing, and prepareSkills even accepts an
   * empty entry and reports it as skipped.
   */
  readonly skill_list?: readonly { readonly id?: number; readonly lv?: number }[];
  readonly equip_list?: readonly AdmittedEquipment[];
}

export interface PreparedCombat {
  readonly skills: readonly SkillLoadoutEntry[];
  readonly buildSources: readonly BuildSource[];
  readonly weaponType: BattleWeapon;
  readonly combatConfig: CombatConfig;
}

/** Something of the loadout that does not fit the client's tables and is left out of the battle. */
export interface CombatPreparationSkip {
  /**
   * Points into the player's list by index, counted from zero, except for skills removed after the
   * first pass, which are named as skill.<id>.
   */
  readonly path: string;
  readonly id?: number;
  readonly detail: string;
}

type OnSkip = (skip: CombatPreparationSkip) => void;

const warnOfSkip: OnSkip = (skip) =>
  console.warn('[MainStageCombat] skipped configuration', JSON.stringify(skip));

/** The hero's skills, weapon and affixes for one battle. What does not fit is skipped, never the whole battle. */
export function prepareMainStageCombat(
  player: AdmittedLoadout,
  attributes: CombatAttributeRecord,
  combatRows: CombatTableRows,
  equipmentRows: EquipmentTableRows,
  onSkip: OnSkip = warnOfSkip,
): PreparedCombat {
  const skills = prepareSkills(player.skill_list ?? [], combatRows, onSkip);
  // Starts afresh from the surviving ids. The selection inside prepareSkills may still hold skills
  // that were removed later for the slot limit or a lacking prerequisite.
  const selection = new BattleCombatConfigSelection(combatRows);
  const config = selection.require({ skillIds: skills.map(({ id }) => id) });
  // The result is not kept. The bare skills are compiled as a check before any affix is tried on
  // them.
  compileBattleSkills(config.skills, skills);
  const fitting = new EquipmentFitting(selection, skills, attributes, equipmentRows, onSkip);
  player.equip_list?.forEach((equipment, index) => {
    fitting.add(equipment, index);
  });
  return {
    skills,
    buildSources: fitting.sources,
    weaponType: fitting.weapon,
    combatConfig: fitting.selection.config,
  };
}

function prepareSkills(
  list: NonNullable<AdmittedLoadout['skill_list']>,
  combatRows: CombatTableRows,
  onSkip: OnSkip,
): SkillLoadoutEntry[] {
  let selection = new BattleCombatConfigSelection(combatRows);
  const accepted = new Map<number, SkillLoadoutEntry>();
  list.forEach((entry, index) => {
    const { id, lv: level } = entry ?? {};
    try {
      // Only accepted ids count as repeated. If id 5 is refused for its level, a later entry with
      // id 5 and a valid level is still taken; after an accepted one, the later entry is skipped.
      if (!isPositiveInteger(id) || accepted.has(id)) throw new Error('技能 ID 无效或重复');
      const fork = selection.fork();
      const node = fork.require({ skillIds: [id] }).skills[id]!;
      if (!isPositiveInteger(level) || level > node.maxLevel) throw new Error('技能等级超出配置范围');
      if (node.nodeType === BattleNodeType.Arcane) throw new Error('奥术不能作为普通携带技能');
      accepted.set(id, { id, level });
      // Reached only when all checks above have passed, so a refused skill leaves the running
      // selection as it was.
      selection = fork;
    } catch (error) {
      onSkip({ path: `player.skill_list[${index}]`, id, detail: detailOf(error) });
    }
  });

  const { skills } = selection.config;
  const remove = (id: number, detail: string) => {
    accepted.delete(id);
    onSkip({ path: `skill.${id}`, id, detail });
  };
  // A Map keeps insertion order, so the slice removes the active skills listed last. This runs
  // before the prerequisite check, so that skills depending on a removed one go as well.
  const active = [...accepted.keys()].filter((id) => skills[id]!.nodeType === BattleNodeType.Active);
  for (const id of active.slice(BATTLE_LIMITS.MaxActiveSkills)) remove(id, '主动技能数量超过栏位上限');
  const orphans = () =>
    [...accepted.keys()].filter((id) => skills[id]!.prerequisiteIds.some((needed) => !accepted.has(needed)));
  // Repeats because a removal can orphan further skills. If B needs a missing A and C needs B, the
  // first pass drops B, the second drops C and the third finds nothing. A pass that continues the
  // loop removes at least one skill, so it ends.
  for (let found = orphans(); found.length > 0; found = orphans())
    for (const id of found) remove(id, '前置技能缺失或已被跳过');
  return [...accepted.values()];
}

/** Puts the pieces on one by one, their affixes tried together with all that were accepted before them. */
class EquipmentFitting {
  /**
   * Stays empty until a takeAffixes call succeeds, then holds the sources of the latest accepted
   * build.
   */
  sources: readonly BuildSource[] = [];
  weapon: BattleWeapon = BattleWeapon.None;
  private accepted: readonly AdmittedEquipment[] = [];
  /**
   * Holds the canonical text of instance ids, so 42 as a number and "42" as text count as the same
   * piece.
   */
  private readonly ids = new Set<string>();

  constructor(
    public selection: BattleCombatConfigSelection,
    private readonly skills: readonly SkillLoadoutEntry[],
    private readonly attributes: CombatAttributeRecord,
    private readonly rows: EquipmentTableRows,
    private readonly onSkip: OnSkip,
  ) {}

  add(equipment: AdmittedEquipment, index: number): void {
    const path = equipmentPath(index);
    const baseId = equipment?.base_id;
    const id = positiveIdText(equipment?.id);
    if (id === undefined || this.ids.has(id) || !isPositiveInteger(baseId)) {
      this.onSkip({ path, id: baseId, detail: '装备实例或配置 ID 无效/重复' });
      return;
    }
    // The id is taken even if the weapon or the affixes fail later, so a second piece with it is
    // still refused.
    this.ids.add(id);
    const bare = { ...equipment, affix_list: [] };
    // Must come before takeAffixes, which extends the last accepted piece. The piece enters
    // without affixes and gains those that fit.
    this.accepted = [...this.accepted, bare];
    this.takeWeapon(bare, path);
    const affixes = equipment.affix_list ?? [];
    if (affixes.length === 0) return;
    // Compiling the build is what takes time. Nearly always everything fits; only if not, each is tried alone.
    this.takeAffixes(affixes, () => {
      // Affixes that pass stay on while the next are tried, so order matters. With three affixes
      // of which the second fails, four trials run and the first and third remain.
      affixes.forEach((affix, j) => {
        this.takeAffixes([affix], (error) => {
          this.onSkip({ path: affixPath(index, j), id: affix?.base_id, detail: detailOf(error) });
        });
      });
    });
  }

  private takeWeapon(equipment: AdmittedEquipment, path: string): void {
    const skip = (detail: string) => this.onSkip({ path: `${path}.weapon`, id: equipment.base_id, detail });
    try {
      // Just one piece is passed in, so the error for several weapons cannot arise there. The
      // comparison below settles that case instead, and the first weapon wins.
      const weapon = equipmentBattleWeapon([equipment], selectEquipmentBattleTables([equipment], this.rows));
      if (weapon === BattleWeapon.None) return;
      if (this.weapon === BattleWeapon.None) this.weapon = weapon;
      else skip('存在多件武器，忽略后续武器机制');
    } catch (error) {
      skip(detailOf(error));
    }
  }

  /** All of these affixes of the newest piece, or none of them. */
  private takeAffixes(affixes: readonly AdmittedAffix[], otherwise: (error: unknown) => void): void {
    const last = this.accepted.at(-1)!;
    const candidate = [
      ...this.accepted.slice(0, -1),
      { ...last, affix_list: [...(last.affix_list ?? []), ...affixes] },
    ];
    const fork = this.selection.fork();
    try {
      // Weapon rows are left out because takeWeapon has already judged them; a faulty one must not
      // cost the piece its affixes.
      const tables = selectEquipmentBattleTables(candidate, this.rows, false);
      const sources = equipmentBattleSources(candidate, tables, fork.config, (references) =>
        fork.require(references),
      );
      const build = compileBattleBuild(this.attributes, sources, fork.config);
      validateBattleBuildSkillValues(build, fork.config);
      compileBattleSkills(fork.config.skills, this.skills, build);
      // The three assignments follow the last call that can throw, so pieces, sources and
      // selection always belong to the same successful build.
      this.accepted = candidate;
      this.sources = build.sources;
      this.selection = fork;
    } catch (error) {
      otherwise(error);
    }
  }
}

function detailOf(error: unknown): string {
  // The message of this error is a general sentence for the player, so the place and the reason
  // are taken from its fields.
  if (error instanceof EquipmentBattleConfigError) return `${error.fieldPath}: ${error.detail}`;
  return messageOf(error);
}
