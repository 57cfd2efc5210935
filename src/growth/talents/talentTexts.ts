/*
 * Turns talent numbers into the short texts and keys shown on the page and in its windows.
 * talentCell joins a definition with a level, and the other functions format a value, a price or a
 * throw of dice.
 */
import type { TextKey } from '../../core/text/builtInTexts';
import type { TalentDefinition } from './state/talentContracts';
import { talentQuality } from './state/talentRules';
import type { TalentCellView } from './talentPageState';

/**
 * Percentages are stored in hundredths: 250 reads "2.5%".
 */
export const formatTalentValue = (value: number, percent: boolean): string =>
  percent ? `${Math.round(value) / 100}%` : String(value);

export function formatTalentCost(gold: number | null): string {
  if (gold === null) return '--';
  // Cuts off after one decimal instead of rounding: 82215 becomes 822, then "82.2k".
  return gold >= 10000 ? `${Math.floor(gold / 100) / 10}k` : String(gold);
}

export function talentCell(definition: TalentDefinition, level: number): TalentCellView {
  const { id, name, icon, value, percent } = definition;
  return {
    id,
    name,
    icon,
    level: `Lv.${level}`,
    value: `+${formatTalentValue(level * value, percent)}`,
    quality: talentQuality(definition, level),
    learned: level > 0,
  };
}

/** How often each face lies there, most often first. */
const COMBINATIONS: Readonly<Record<string, TextKey | undefined>> = {
  '1': 'talent_single_dice',
  '5': 'talent_five_kind',
  '4 1': 'talent_four_kind',
  '3 2': 'talent_full_house',
  '3 1 1': 'talent_three_kind',
  '2 2 1': 'talent_two_pairs',
};

export function talentCombinationKey(dice: readonly number[]): TextKey {
  const counts = new Map<number, number>();
  for (const face of dice) counts.set(face, (counts.get(face) ?? 0) + 1);
  // Only the sizes of the groups matter, not the faces: 2, 2, 5, 5, 5 gives "3 2".
  const pattern = [...counts.values()].sort((left, right) => right - left).join(' ');
  // Five different faces are consecutive exactly when the highest is 4 above the lowest: 2 to 6 is
  // a straight, while 1, 2, 3, 4, 6 spans 5.
  if (pattern === '1 1 1 1 1')
    return Math.max(...dice) - Math.min(...dice) === 4 ? 'talent_straight' : 'talent_scattered';
  // Of the patterns that five dice can form, only "2 1 1 1" is left for the fallback.
  return COMBINATIONS[pattern] ?? 'talent_pair';
}
