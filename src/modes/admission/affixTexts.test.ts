/*
 * Holds the affix descriptions in the data against what the affixes really build: a skill on which
 * a contribution depends has to be named in the text.
 */
import { expect, it } from 'vitest';
import type { CombatConfig } from '../../battle/rules/config/combatConfig';
import affixes from '../../data/base_equip_affix.json';
import effects from '../../data/base_equip_affix_effect.json';
import skills from '../../data/base_skill.json';
import { getEquipmentAffixDefinition } from './affixCatalogue';

const nameOf = (id: number) => skills[`${id}` as keyof typeof skills].name;

/** The skills without which an affix does nothing. */
function neededSkills(effectId: number, args: readonly number[]): string[] {
  // The config is empty, so this works only for builds that do not read it.
  const contributions = getEquipmentAffixDefinition(effectId).build(args, {} as CombatConfig);
  return contributions.flatMap((contribution) => {
    const { skillId, rule } = contribution as {
      skillId?: number;
      rule?: { requiredSkillId?: number; hitSkillId?: number };
    };
    // A contribution can name a skill directly, or its rule can do so as a requirement or as the
    // skill that hits.
    return [skillId, rule?.requiredSkillId, rule?.hitSkillId].filter((id) => id !== undefined).map(nameOf);
  });
}

it('tells players which skills an affix needs', () => {
  const silent = Object.values(affixes).flatMap(({ effect_id, args }) => {
    const { desc, grade_max_path } = effects[`${effect_id}` as keyof typeof effects];
    // Its arguments name the skill.
    if (desc.includes('{skill}')) return [];
    // Leaves out the argument at the index that `grade_max_path` starts with: with index 1, [7,
    // 20, 3] is built as [7, 3].
    const rolled = args.filter((_, index) => index !== grade_max_path[0]);
    return neededSkills(effect_id, rolled)
      .filter((name) => !desc.includes(`「${name}」`))
      .map((name) => `${desc}: ${name}`);
  });
  expect(silent).toEqual([]);
});
