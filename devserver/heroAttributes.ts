import { EquipmentAffixEffect } from '../src/modes/admission/affixCatalogue';
import { strengthenedAttributes, wornPieces } from './pieces';
import type { Role } from './role';
import { isPassive, learnedSkills } from './skills';
import { type Attribute, TABLES } from './tables';

const [ATTACK, HEALTH, RECOVERY] = [2, 9, 21];
const ELEMENTS = [3, 4, 5, 6];
/** Bonuses in per cent of another attribute, which "base_attr" cannot name. */
const RATIO_OF: Readonly<Record<number, readonly number[]>> = { 201: [1, 2], 203: [11], 204: [13] };
/** Critical hits and blocks never pass certainty. */
const CAPPED = [15, 16, 19, 20];

const isPercentage = (id: number) => TABLES.attributes.get(id)?.type === 1;

/** Sums what the hero has from everywhere. */
class AttributeSum {
  private readonly values = new Map<number, number>();
  private readonly ratios = new Map<number, number>();

  add(id: number, value: number): void {
    const raised = RATIO_OF[id];
    const sums = raised ? this.ratios : this.values;
    const named = TABLES.attributes.get(id)?.target_ids ?? [];
    for (const target of raised ?? (named.length > 1 ? named : [id]))
      sums.set(target, (sums.get(target) ?? 0) + value);
  }

  addAll(attributes: readonly Attribute[], times = 1): void {
    for (const { id, val } of attributes) this.add(id, val * times);
  }

  /** By a share of the attribute; percentages grow by the share itself. */
  addRatio(id: number, basisPoints: number): void {
    if (isPercentage(id)) this.add(id, basisPoints);
    else this.ratios.set(id, (this.ratios.get(id) ?? 0) + basisPoints);
  }

  finish(): Map<number, number> {
    const result = new Map<number, number>();
    for (const [id, value] of this.values) {
      const raised = Math.floor((value * (10000 + (this.ratios.get(id) ?? 0))) / 10000);
      result.set(id, CAPPED.includes(id) ? Math.min(10000, raised) : raised);
    }
    result.set(2, Math.max(result.get(1) ?? 0, result.get(2) ?? 0));
    return result;
  }
}

/** The final attributes, as battles and the attribute window have them. */
export function heroAttributes(role: Role): Map<number, number> {
  const sum = new AttributeSum();
  const { attr, grow } = TABLES.heroes.get(role.heroId)!;
  sum.addAll(attr);
  sum.addAll(grow, role.profile.level - 1);

  const own = (id: number) => {
    const valueIn = (list: readonly Attribute[]) => list.find((attribute) => attribute.id === id)?.val ?? 0;
    return valueIn(attr) + valueIn(grow) * (role.profile.level - 1);
  };

  const { levels, advancedId } = role.talents;
  for (const [id, level] of levels) {
    const { attr_id, value } = TABLES.talents.get(id)!;
    sum.add(attr_id, value * level);
  }
  for (const talent of TABLES.advancedTalents.values()) if (talent.id <= advancedId) sum.addAll(talent.attr);

  const worn = wornPieces(role);
  const weapon = worn.map(({ baseId }) => TABLES.equipment.get(baseId)!.type).find(Boolean);
  const learned = learnedSkills(role);
  for (const [id, level] of learned) {
    const { attr_id, skill_group, base_values, growth_values } = TABLES.skills.get(id)!;
    // The group of a weapon mastery is the weapon that it is for.
    if (!isPassive(id) || (skill_group !== 0 && skill_group !== weapon)) continue;
    const points = base_values[0]! + growth_values[0]! * (level - 1);
    // A share of what the hero does not have by itself would be nothing: elements are measured by its own attack,
    // recovery by a hundredth of its own health.
    if (ELEMENTS.includes(attr_id)) sum.add(attr_id, Math.floor((own(ATTACK) * points) / 100));
    else if (attr_id === RECOVERY) sum.add(attr_id, Math.floor((own(HEALTH) * points) / 10000));
    else sum.addRatio(attr_id, 100 * points);
  }

  const { Attribute, EquipmentAttributeRatio, LearnedSkillAttribute } = EquipmentAffixEffect;
  const main = worn.flatMap(strengthenedAttributes);
  sum.addAll(main);
  for (const { baseId, args } of worn.flatMap(({ affixes }) => affixes)) {
    const effect = TABLES.affixes.get(baseId)!.effect_id;
    if (effect === Attribute) sum.add(args[0]!, args[1]!);
    // Of all that is worn: a weapon has no health of its own to raise.
    if (effect === EquipmentAttributeRatio)
      for (const { id, val } of main) if (id === args[0]) sum.add(id, Math.floor((val * args[1]!) / 10000));
    if (effect === LearnedSkillAttribute && learned.has(args[0]!)) sum.addRatio(args[1]!, args[2]!);
  }
  return sum.finish();
}
