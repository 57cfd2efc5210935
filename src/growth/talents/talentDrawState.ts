/*
 * Translates a draw that awaits confirmation into the texts and cards that its window shows.
 * talentDraw works out the levels from the dice, and drawnCells works out the talent cards. Both
 * compute from their arguments alone and change nothing.
 */
import { text } from '../../core/text/text';
import type { TalentDraw } from '../../player/talentInventory';
import type { TalentDefinition, TalentSnapshot } from './state/talentContracts';
import { talentCommandError } from './state/talentRules';
import type { TalentCellView, TalentDrawView } from './talentPageState';
import { talentCell, talentCombinationKey } from './talentTexts';

/**
 * Rates count in ten-thousandths: 15000 multiplies the points by 1.5.
 */
const FULL_RATE = 10000;

export function talentDraw(
  snapshot: TalentSnapshot,
  draw: TalentDraw,
  definitions: ReadonlyMap<number, TalentDefinition>,
  revision: number,
  busy: boolean,
): TalentDrawView {
  const { epoch, drawSequence, drawLevel } = snapshot;
  const { dice, rate, rerollTimes } = draw;
  // Rounded down once for all dice so far, so that the last level is the one that the server will give.
  const levelAfter = (count: number) =>
    drawLevel + Math.floor((dice.slice(0, count).reduce((sum, face) => sum + face, 0) * rate) / FULL_RATE);
  // Dice 3, 5, 3, 3, 1 at rate 15000 add 4, 12, 16, 21 and 22 levels in turn. Rounding each die by
  // itself would end at 20.
  const finalLevel = levelAfter(dice.length);
  return {
    key: `${epoch}:${drawSequence}`,
    revision,
    cells: drawnCells(snapshot, definitions),
    dice,
    previewLevel: String(finalLevel),
    arrivalLevels: dice.map((_, index) => String(levelAfter(index + 1))),
    remaining: `${rerollTimes}/${dice.length === 5 ? 3 : 1}`,
    canReroll: !busy && talentCommandError(snapshot, { kind: 'reroll', index: 1 }) === '',
    gain: text('talent_gain', { level: finalLevel - drawLevel }),
    combination: text('talent_combination', {
      combination: text(talentCombinationKey(dice)),
      rate: rate / FULL_RATE,
    }),
    level: String(drawLevel),
    action: text(busy ? 'talent_pending' : 'talent_finish'),
  };
}

/** A talent that was drawn twice shows first the level in between, then the one it has now. */
function drawnCells(
  { drawnIds, levels }: TalentSnapshot,
  definitions: ReadonlyMap<number, TalentDefinition>,
): TalentCellView[] {
  // An id without a definition is dropped, so there can be fewer cells than drawn ids.
  return drawnIds.flatMap((id, index) => {
    const definition = definitions.get(id);
    if (!definition) return [];
    // The levels already include the whole batch, so the later copies of the same id are
    // subtracted. Drawn ids 4, 9, 4 with talent 4 at level 7 give 6 for the first card and 7 for
    // the third.
    const later = drawnIds.slice(index + 1).filter((other) => other === id).length;
    return talentCell(definition, Math.max(0, (levels.get(id) ?? 0) - later));
  });
}
