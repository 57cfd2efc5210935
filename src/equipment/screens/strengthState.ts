/*
 * Turns one piece and the snapshot into what the strengthen window shows, and words the reason
 * when an action is unavailable. Chances and increases are counted in basis points, so 10000 is
 * certainty. A refusal is a text and "" means none, which lets reasons be chained with || so that
 * the first one wins. Rules about the piece come first, then a server that is still busy, then the
 * limits of the boost itself.
 */
import { text } from '../../core/text/text';
import { formatEquipmentPercent } from '../state/affixText';
import type {
  EquipmentDisplayItem,
  EquipmentSnapshot,
  ResourceCost,
  ResourceView,
} from '../state/equipmentContracts';
import {
  canPayStrengthCost,
  strengthBlockReason,
  strengthenedAttribute,
  strengthProbability,
} from '../state/strengthRules';
import { attributeName, attributeValue } from './names';

export interface StrengthFeedback {
  readonly sequence: number;
  readonly success: boolean;
  /**
   * Compared with the level the piece has now to tell a drop from an unchanged level.
   */
  readonly previousLevel: number;
}

/** All that the strengthen window shows. */
export interface EquipmentStrengthWindowState {
  readonly item: EquipmentDisplayItem;
  readonly level: string;
  readonly attributes: readonly { readonly name: string; readonly current: string; readonly next: string }[];
  readonly probability: string;
  /** "" when nothing is lost by a failure. */
  readonly failureHint: string;
  /** What the next boost adds to the chance. */
  readonly increase: string;
  /**
   * Counts the uses left of the current boost mode only.
   */
  readonly remaining: string;
  readonly boostMode: 'ad' | 'diamond';
  readonly diamondCost: string;
  readonly diamondAffordable: boolean;
  readonly material: ResourceView | null;
  readonly costs: readonly (ResourceCost & { readonly affordable: boolean })[];
  readonly maxed: boolean;
  /** What the server is still busy with, "" when nothing. */
  readonly waiting: string;
  readonly canStrengthen: boolean;
  readonly canBoost: boolean;
  /**
   * "" exactly when canBoost is true.
   */
  readonly boostUnavailableReason: string;
  readonly feedback: (StrengthFeedback & { readonly message: string }) | null;
}

const UNKNOWN = '--';

export function equipmentStrengthState(
  item: EquipmentDisplayItem,
  snapshot: EquipmentSnapshot,
  busy: boolean,
  feedback: StrengthFeedback | null,
): EquipmentStrengthWindowState {
  const row = item.strength;
  const info = snapshot.strength;
  // Only null means that there is no next rate. A piece without strength data gives undefined and
  // does not count as maxed.
  const maxed = row?.nextRate === null;
  const probability = strengthProbability(item);
  const block = strengthBlockReason(item, snapshot);
  const waiting = waitingReason(info, busy);
  // Diamonds only help once the day's advertisements are used up.
  const boostMode = info?.adRemaining === 0 ? 'diamond' : 'ad';
  // While the advertisement count is unknown the mode stays 'ad', so the advertisement's increase
  // is used.
  const step = boostMode === 'ad' ? row?.adIncrease : row?.diamondIncrease;
  // Capped at what is missing to certainty: at 9800 a step of 500 shows as 200, that is 2%.
  const increase = Math.min(10000 - probability, step ?? 0);
  const remaining = boostMode === 'ad' ? info?.adRemaining : info?.diamondRemaining;
  // The order decides which reason is read when several hold; an unknown count is passed as null
  // so that it is not mistaken for none left.
  const boostUnavailableReason =
    block || waiting || boostRefusal({ probability, remaining: remaining ?? null, increase });
  // Without strength data the list is empty, and an empty list passes as affordable below. That is
  // why canStrengthen also asks for the row.
  const costs = (row?.costs ?? []).map((cost) => ({ ...cost, affordable: canPayStrengthCost(cost) }));
  // The warning needs a possible failure and a level to fall back to. At 8000 with a failLevel of
  // 3 it appears; at 10000 or with a failLevel of 0 it does not.
  const drops = !maxed && probability < 10000 && !!row && row.failLevel > 0;
  return {
    item,
    level: text('strength_level', { level: item.enhancement }),
    attributes: attributesOf(item),
    probability: row ? formatEquipmentPercent(String(probability)) : UNKNOWN,
    failureHint: drops ? text('strength_failure_hint', { level: row.failLevel }) : '',
    increase: formatEquipmentPercent(String(increase)),
    remaining: text('strength_remaining', { times: remaining ?? UNKNOWN }),
    boostMode,
    diamondCost: row?.diamond.amount ?? UNKNOWN,
    diamondAffordable: !!row && canPayStrengthCost(row.diamond),
    material: snapshot.strengthMaterial ?? null,
    costs,
    maxed,
    waiting,
    canStrengthen: !block && !waiting && !!row && costs.every(({ affordable }) => affordable),
    canBoost: boostUnavailableReason === '',
    boostUnavailableReason,
    // The level that the message speaks of is known once everything has arrived.
    feedback:
      feedback && !info?.syncing && !info?.uncertain
        ? { ...feedback, message: messageOf(feedback, item.enhancement) }
        : null,
  };
}

/** Why nothing about strengthening can be asked of the server now; "" when it can. */
export function waitingReason(info: EquipmentSnapshot['strength'], busy: boolean): string {
  // An unconfirmed result outranks syncing, and both outrank the general busy text, so the most
  // specific reason is shown.
  if (info?.uncertain) return text('strength_confirming');
  if (info?.syncing) return text('strength_syncing');
  return busy || info?.pending ? text('equipment_busy') : '';
}

interface BoostOffer {
  readonly probability: number;
  readonly remaining: number | null;
  readonly increase: number;
}

/**
 * A full chance is reported before an unknown count, since then the count no longer matters. An
 * increase of 0 reads the same as no uses left.
 */
function boostRefusal({ probability, remaining, increase }: BoostOffer): string {
  if (probability >= 10000) return text('strength_probability_full');
  if (remaining === null) return text('equipment_not_ready');
  return remaining <= 0 || increase <= 0 ? text('strength_no_times') : '';
}

function attributesOf({ attributes, strength }: EquipmentDisplayItem) {
  return attributes.map((attribute) => {
    // Gives the attribute at a strengthening rate, or '--' when the rate is missing or no value
    // can be worked out from it.
    const at = (rate: number | undefined) => {
      const value =
        rate === undefined ? undefined : strengthenedAttribute(attribute.value, rate, attribute.percent);
      return value === undefined ? UNKNOWN : attributeValue({ ...attribute, value });
    };
    // null leaves the next column blank because nothing follows, while undefined shows '--'
    // because it is not known.
    const next = strength?.nextRate;
    return {
      name: attributeName(attribute),
      current: strength ? at(strength.rate) : attributeValue(attribute),
      next: next === null ? '' : at(next),
    };
  });
}

/**
 * Success needs no words here. After a failure from level 7, a piece now at 5 reads as dropped and
 * one still at 7 as unchanged.
 */
function messageOf({ success, previousLevel }: StrengthFeedback, level: number): string {
  if (success) return '';
  return text(level < previousLevel ? 'strength_result_dropped' : 'strength_result_unchanged', { level });
}
