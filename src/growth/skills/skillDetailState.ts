/*
 * Turns a skill's definition, the player's page and the levels from equipment into the texts and
 * flags that the detail window shows. It changes nothing and keeps nothing, so the same input in
 * the same language gives the same state. Texts named rich carry markup.
 */
import { escapeMarkup } from '../../base/escapeMarkup';
import { colored, colorNumbers } from '../../core/text/markup';
import { text } from '../../core/text/text';
import type { SkillPage } from '../../player/skillInventory';
import type { SkillDetailState, SkillLevelLine } from './skillPageState';
import type { SkillSnapshot, SkillTreeNode } from './state/skillContracts';
import { skillEffectText } from './state/skillEffectText';
import { levelOn, skillRequirements } from './state/skillRules';

const GOOD = '#6AE67C';
const EQUIPMENT = '#5A83F5';
const KINDS = {
  active: 'skill_kind_core',
  passive: 'skill_kind_passive',
  upgrade: 'skill_kind_upgrade',
} as const;

/**
 * Of the action texts, busy goes before maxed, and maxed before upgrade or learn. The button can
 * be used only when nothing is under way and skillRequirements returns an empty list.
 */
export function skillDetail(
  snapshot: SkillSnapshot,
  page: SkillPage | undefined,
  node: SkillTreeNode,
  busy: boolean,
): SkillDetailState {
  const { id, icon, name, maxLevel, kind, description } = node;
  const level = levelOn(page, id);
  // Equipment raises only what has been learned.
  const extra = level > 0 ? (snapshot.equipmentLevels[id] ?? 0) : 0;
  const effectiveLevel = level + extra;
  // SkillDetailView cuts the name off at the two spaces and the parenthesis, so both must stay.
  const title = `${name}  (${level}/${maxLevel})`;
  return {
    id,
    icon,
    title: extra > 0 ? `${title} +${extra}` : title,
    titleRichText: escapeMarkup(title) + (extra > 0 ? ` ${colored(EQUIPMENT, `+${extra}`)}` : ''),
    kind: text(KINDS[kind]),
    descriptionRichText: colorNumbers(description, GOOD),
    cooldownRichText: cooldownText(node.cooldown),
    level,
    effectiveLevel,
    levels: levelLines(node, effectiveLevel),
    action: text(
      busy
        ? 'skill_pending'
        : level >= maxLevel
          ? 'skill_maxed'
          : level > 0
            ? 'skill_upgrade'
            : 'skill_learn',
    ),
    canUpgrade: !busy && skillRequirements(snapshot, page, node).length === 0,
  };
}

function cooldownText(seconds: number): string {
  // An empty text makes the view hide the whole cooldown row.
  if (seconds <= 0) return '';
  const value = escapeMarkup(text('skill_seconds', { value: seconds }));
  // Both texts are escaped alike, so that the shorter can be found in the longer; if it is not,
  // the line stays uncoloured. The replacement is a function because a "$" in a plain string would
  // have a special meaning.
  return escapeMarkup(text('skill_cooldown', { seconds })).replace(value, () => colored('#FFFFFF', value));
}

/** From the second level on: the description tells of the first. */
function levelLines(node: SkillTreeNode, effectiveLevel: number): SkillLevelLine[] {
  // With a maximum of 5 and an effective level of 7, the lines run from 2 to 7, and 6 and 7 are
  // marked as above the cap. A skill with one level and nothing extra has no lines.
  const highest = Math.max(node.maxLevel, effectiveLevel);
  return Array.from({ length: Math.max(0, highest - 1) }, (_, index) => {
    const level = index + 2;
    const learned = level <= effectiveLevel;
    const words = skillEffectText(node, level);
    const effect = learned ? colorNumbers(words, GOOD) : escapeMarkup(words);
    return {
      level,
      learned,
      aboveCap: level > node.maxLevel,
      richText: text('skill_level_effect', { level, effect }),
    };
  });
}
