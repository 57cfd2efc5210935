import { isIntegerWithin } from '../../../base/checks';
import { text } from '../../../core/text/text';
import type { TalentDraw } from '../../../player/talentInventory';
import type { AdvancedTalent, TalentCommand, TalentDefinition, TalentSnapshot } from './talentContracts';

/** The gold for the next so many draws; nothing when there are not that many left. */
export function talentCost({ configured, times, costs }: TalentSnapshot, count: number): number | null {
  if (!configured || times + count > costs.length) return null;
  return costs.slice(times, times + count).reduce((sum, gold) => sum + gold, 0);
}

/** 0 for a talent that was never drawn, up to 8. */
export function talentQuality({ quality }: TalentDefinition, level: number): number {
  if (level <= 0) return 0;
  const rank = quality.findIndex((highest) => level <= highest);
  return rank < 0 ? quality.length : rank + 1;
}

export const nextAdvancedTalent = ({ advanced, advancedId }: TalentSnapshot): AdvancedTalent | null =>
  advanced.find(({ id }) => id > advancedId) ?? null;

/** The points that the draw level lacks for an advanced talent; each costs a diamond. */
export const missingLevels = ({ drawLevel }: TalentSnapshot, next: AdvancedTalent): number =>
  Math.max(0, next.level - drawLevel);

/** Why the command may not be sent, "" when it may. */
export function talentCommandError(snapshot: TalentSnapshot, command: TalentCommand): string {
  if (!snapshot.ready || !snapshot.configured) return text('talent_not_ready');
  switch (command.kind) {
    case 'draw':
      return drawError(snapshot, command.count);
    case 'reroll':
    case 'confirm': {
      const { draw } = snapshot;
      if (!isOpenDraw(draw)) return text('talent_no_draw');
      if (command.kind === 'confirm') return '';
      if (!isIntegerWithin(command.index, 1, draw.dice.length)) return text('talent_no_draw');
      return draw.rerollTimes === 0 ? text('talent_no_rerolls') : '';
    }
    case 'activate':
      return activationError(snapshot);
  }
}

function isOpenDraw(draw: TalentDraw | null): draw is TalentDraw {
  if (!draw || (draw.dice.length !== 1 && draw.dice.length !== 5)) return false;
  return draw.dice.every((face) => isIntegerWithin(face, 1, 6));
}

function drawError(snapshot: TalentSnapshot, count: number): string {
  if (snapshot.draw) return text('talent_finish_first');
  if (snapshot.times >= snapshot.costs.length) return text('talent_maxed');
  const cost = talentCost(snapshot, count);
  if (cost === null) return text('talent_five_short');
  if (snapshot.gold === null) return text('talent_not_ready');
  return snapshot.gold < cost ? text('talent_gold_short') : '';
}

function activationError(snapshot: TalentSnapshot): string {
  if (snapshot.draw) return text('talent_finish_first');
  const next = nextAdvancedTalent(snapshot);
  if (!next) return text('talent_advanced_maxed');
  if (snapshot.times < next.times) return text('talent_times_required', { times: next.times });
  const missing = missingLevels(snapshot, next);
  // The server activates it by itself; it has only not told so yet.
  if (missing === 0) return text('talent_activation_pending');
  if (snapshot.gems === null) return text('talent_not_ready');
  return snapshot.gems < missing ? text('talent_gems_short') : '';
}
