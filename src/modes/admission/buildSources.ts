/*
 * Turns the equipment of a player and the attack row of a monster into build sources for a battle.
 * Equipment goes affix by affix through one `AffixReader`, which checks the arguments, builds the
 * contributions and remembers which affixes compete; only `finish` empties the losers, because a
 * later affix can still beat an earlier one. Monsters take a shorter way: one row becomes one
 * attack profile or nothing.
 */
import { isPositiveInteger } from '../../base/checks';
import { deepFreeze } from '../../base/deepFreeze';
import type { CombatConfig } from '../../battle/rules/config/combatConfig';
import {
  battleBuildConfigSelection,
  type CombatConfigReferences,
} from '../../battle/rules/config/combatConfigSelection';
import type { BuildContribution, BuildSource } from '../../battle/rules/loadout/build';
import { type AttackProfile, validateAttackProfile } from '../../battle/sim/attackProfile';
import { BattleContribution, BattleOrigin } from '../../battle/sim/vocabulary';
import { EquipmentAffixEffect, getEquipmentAffixDefinition } from './affixCatalogue';
import type { EquipmentAffixDefinition } from './affixDefinition';
import { affixArgumentFault } from './affixParameters';
import {
  type AdmittedAffix,
  type AdmittedEquipment,
  affixArgument,
  affixPath,
  EquipmentBattleConfigError,
  type EquipmentBattleTables,
  equipmentPath,
  requirePositiveId,
} from './equipmentBattleTables';
import { positiveIdText } from './protocolNumbers';

/**
 * Returns a config that covers the given references. When it is supplied, its result replaces the
 * reader's config and serves the checks and builds that follow.
 */
type RequireConfig = (references: CombatConfigReferences) => CombatConfig;

/** One source for each affix, in order; those that lose against another of their kind contribute nothing. */
export function equipmentBattleSources(
  equipList: readonly AdmittedEquipment[],
  tables: EquipmentBattleTables,
  combatConfig: CombatConfig,
  require?: RequireConfig,
): readonly BuildSource[] {
  // One reader for the whole list, since exclusive effects and competing affixes are judged across
  // all pieces of equipment.
  const reader = new AffixReader(tables, combatConfig, require);
  const seen = new Set<string>();
  equipList.forEach((equipment, i) => {
    const path = equipmentPath(i);
    const id = positiveIdText(equipment.id);
    if (id === undefined) throw new EquipmentBattleConfigError(`${path}.id`, '无效装备实例 ID');
    if (seen.has(id)) throw new EquipmentBattleConfigError(`${path}.id`, '装备实例重复');
    seen.add(id);
    requirePositiveId(equipment.base_id, `${path}.base_id`);
    equipment.affix_list?.forEach((affix, j) => {
      reader.add(affix, id, j, affixPath(i, j));
    });
  });
  return reader.finish();
}

class AffixReader {
  private readonly sources: BuildSource[] = [];
  private readonly effects = new Set<number>();
  /** By effect: which source counts, and the value that made it win. */
  private readonly winners = new Map<number, { index: number; value: number }>();
  /**
   * Indexes into `sources`, like those in `winners`.
   */
  private readonly losers = new Set<number>();

  constructor(
    private readonly tables: EquipmentBattleTables,
    private config: CombatConfig,
    private readonly require?: RequireConfig,
  ) {}

  /**
   * The order matters: arguments are checked before the build uses them, and `compare` runs before
   * the source is pushed. Any fault throws, and the whole list is refused with it.
   */
  add(affix: AdmittedAffix, equipmentId: string, index: number, path: string): void {
    const baseId = requirePositiveId(affix.base_id, `${path}.base_id`);
    const row = this.tables.affixes.get(baseId);
    if (!row) throw new EquipmentBattleConfigError(path, `找不到词条配置 base_id=${baseId}`);
    const effectId = row.effect_id;
    // Recorded before the test below, so the excluded pair is found in either order and also on
    // different pieces.
    this.effects.add(effectId);
    const { BasicConversion, LightningConversion } = EquipmentAffixEffect;
    if (this.effects.has(BasicConversion) && this.effects.has(LightningConversion))
      throw new EquipmentBattleConfigError(path, '210 与 471 按协议互斥，不能同时出现在本次装备构筑');

    // Errors from definitions and builds know only their own numbers; this adds the path, the
    // equipment and the affix.
    const wrapped = <T>(action: () => T): T => {
      try {
        return action();
      } catch (error) {
        const place = `装备 ${equipmentId}, base_id=${baseId}, effect_id=${effectId}`;
        throw new EquipmentBattleConfigError(path, `${place}: ${error}`);
      }
    };
    const definition = wrapped(() => getEquipmentAffixDefinition(effectId));
    const args = this.readArguments(affix, definition, path, `base_id=${baseId}, effect_id=${effectId}`);
    const effects: readonly BuildContribution[] = wrapped(() => definition.build(args, this.config));
    // Contributions can refer to more than the arguments named, so the config is asked for again
    // once they are known.
    if (this.require) this.config = this.require(battleBuildConfigSelection(effects));
    this.compare(definition, args);
    // The instance id joins equipment and position, as in ["12",0], so two equal affixes on one
    // piece remain distinct.
    this.sources.push(
      deepFreeze({
        source: {
          kind: BattleOrigin.Equipment,
          instanceId: JSON.stringify([equipmentId, index]),
          definitionId: baseId,
          level: 1,
        },
        effects,
      }),
    );
  }

  private readArguments(
    { args = [] }: AdmittedAffix,
    { parameters, variadic }: EquipmentAffixDefinition,
    path: string,
    place: string,
  ): number[] {
    // With a variadic kind at least one further argument is needed: for two fixed parameters, 2
    // arguments are refused and 3 accepted. Without it the number must match exactly.
    const fits = variadic ? args.length > parameters.length : args.length === parameters.length;
    if (!fits)
      throw new EquipmentBattleConfigError(
        `${path}.args`,
        `${place}: 需要 ${parameters.length} 项，收到 ${args.length} 项`,
      );
    return args.map((given, k) => {
      const argumentPath = `${path}.args[${k}]`;
      // Arguments beyond the fixed ones all take the variadic kind.
      const kind = parameters[k] ?? variadic!;
      const value = affixArgument(given, argumentPath);
      // Only a possible id is asked for; other values go straight to the check below, which
      // reports them.
      if (this.require && isPositiveInteger(value)) {
        if (kind === 'skill' || kind === 'arcane') this.config = this.require({ skillIds: [value] });
        if (kind === 'buff') this.config = this.require({ buffIds: [value] });
      }
      // Put together anew for each argument, because the lines above may just have replaced the
      // config.
      const references = { config: this.config, attributes: this.tables.attributes };
      const fault = affixArgumentFault(kind, value, references);
      if (fault) throw new EquipmentBattleConfigError(argumentPath, fault);
      return value;
    });
  }

  /** Remembers which of several affixes with one effect counts, before the newest becomes a source. */
  private compare(
    { id, aggregation, aggregationArgument = 0 }: EquipmentAffixDefinition,
    args: number[],
  ): void {
    if (!aggregation) return;
    // The index that the new source is about to get; it is right only as long as the push comes
    // after this call.
    const index = this.sources.length;
    const value = args[aggregationArgument]!;
    const winner = this.winners.get(id);
    // A tie stays with the earlier affix. Under `maximum`, the values 300, 500, 500 make index 1
    // the winner: it displaces 0, and 2 loses as an equal. Under `first` the values do not matter.
    if (winner && (aggregation === 'first' || value <= winner.value)) {
      this.losers.add(index);
      return;
    }
    if (winner) this.losers.add(winner.index);
    this.winners.set(id, { index, value });
  }

  /**
   * Losers keep their source and lose only their effects, so the result still has one entry for
   * each affix, in the order read.
   */
  finish(): readonly BuildSource[] {
    return Object.freeze(
      this.sources.map((source, index) =>
        this.losers.has(index) ? deepFreeze({ source: source.source, effects: [] }) : source,
      ),
    );
  }
}

/** A row of "base_monster". */
export interface MonsterRow {
  readonly id: number;
  readonly name: string;
  readonly model: string;
  readonly model_size: number;
  /**
   * Key into the attack rows; without a row for it the monster gets no build source.
   */
  readonly atk_effect: number;
}

/** Part of a path, out of which it must not lead. */
export const isModelName = (model: string): boolean => /^[A-Za-z0-9_-]+$/.test(model);
export const monsterSkeletonKey = (model: string): string => `spine/enemy/${model}/skeleton`;

/** A row of "base_monster_attack". */
export interface MonsterAttackRow {
  readonly id: number;
  readonly delivery: string;
  readonly damage_type: string;
  readonly multiplier: number;
  readonly width: number;
  readonly height: number;
  readonly projectile_speed: number;
  readonly ground_only: boolean;
  readonly effect_prefab: string;
}

/**
 * Exactly one name below the folder: "prefab/effects/fire" fits, "prefab/effects/fire/big" does
 * not.
 */
const EFFECT_PREFAB = /^prefab\/effects\/[A-Za-z0-9_-]+$/;

/** The monster's own way to attack; nothing for those that just strike. */
export function monsterBattleBuild(
  monster: Pick<MonsterRow, 'id' | 'atk_effect'>,
  externalId: string,
  attacks: ReadonlyMap<number, MonsterAttackRow>,
): readonly BuildSource[] {
  const row = attacks.get(monster.atk_effect);
  if (!row) return [];
  // A missing row is normal, but one that exists and is malformed stops the build.
  if (!isPositiveInteger(row.id) || !EFFECT_PREFAB.test(row.effect_prefab))
    throw new Error(`Invalid monster attack configuration: ${monster.atk_effect}`);
  const profile = {
    delivery: row.delivery,
    damageType: row.damage_type,
    multiplierBasisPoints: row.multiplier,
    width: row.width,
    height: row.height,
    projectileSpeed: row.projectile_speed,
    groundOnly: row.ground_only,
    effectKey: row.effect_prefab,
  } as AttackProfile;
  // The cast above checks nothing, and `delivery` and `damage_type` are plain strings in the row,
  // so this call has to come before the profile is handed on.
  validateAttackProfile(profile);
  return [
    {
      source: { kind: BattleOrigin.Monster, instanceId: externalId, definitionId: monster.id, level: 1 },
      effects: [{ kind: BattleContribution.AttackProfile, profile }],
    },
  ];
}
