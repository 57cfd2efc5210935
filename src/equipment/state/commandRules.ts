/*
 * Decides from the snapshot alone whether a command can be sent, and if not, which text the player
 * reads. General readiness is checked first; then composing and expanding have their own checks,
 * while commands about one piece find that piece and go through a table of rules. Within a rule
 * the order of checks sets which reason is shown when several apply. Nothing is changed here, and
 * the same material and group tests are exported for other callers.
 */
import { isDigits, isIdText } from '../../base/decimals';
import { text } from '../../core/text/text';
import {
  canComposeEquipmentQuality,
  type EquipmentCommand,
  type EquipmentDisplayItem,
  type EquipmentSnapshot,
} from './equipmentContracts';
import { canPayStrengthCost, strengthBlockReason, strengthProbability } from './strengthRules';

type Kind = EquipmentCommand['kind'];
type CommandOf<K extends Kind> = Extract<EquipmentCommand, { kind: K }>;
/**
 * The kinds that act on one piece and therefore carry its id; the rule table must have an entry
 * for each.
 */
type PieceKind = Exclude<Kind, 'compose' | 'quick-compose' | 'expand'>;
type PieceRule<K extends PieceKind> = (
  item: EquipmentDisplayItem,
  state: EquipmentSnapshot,
  command: CommandOf<K>,
) => string;

/** How many pieces make one of the next quality. */
export const COMPOSE_COUNT = 5;

/** Why the server would refuse a command, in the player's words; "" when it can be sent. */
export function equipmentRefusal(command: EquipmentCommand, state: EquipmentSnapshot): string {
  if (!state.ready || !state.configured) return text('equipment_not_ready');
  switch (command.kind) {
    case 'compose':
      return composeRefusal(command.ids, state);
    case 'quick-compose':
      // The command names no pieces, so one composable group anywhere in the bag is enough.
      return hasComposeGroup(state.items, state) ? '' : text('equipment_compose_five');
    case 'expand':
      return expansionRefusal(command.times, state);
    default: {
      // A malformed id gives false and an unknown one undefined; both end as a missing piece.
      const item = isIdText(command.id) && state.items.find(({ id }) => id === command.id);
      if (!item) return text('equipment_missing');
      // The compiler cannot link the looked up rule to the kind of this command, so the cast does.
      // It holds because both use the same kind.
      const rule = PIECE_RULES[command.kind] as PieceRule<PieceKind>;
      return rule(item, state, command);
    }
  }
}

const PIECE_RULES: { readonly [K in PieceKind]: PieceRule<K> } = {
  wear: ({ worn, slot }) => (worn || !slot ? text('equipment_changed') : ''),
  'take-off': ({ worn }, { capacity, size }) => {
    // Taking off needs a free place: with size 100 and capacity 100 it is refused. A capacity of
    // null skips that check.
    if (!worn) return text('equipment_changed');
    return capacity !== null && size >= capacity ? text('equipment_full') : '';
  },
  decompose: ({ worn, locked }) => {
    if (worn) return text('equipment_decompose_worn');
    return locked ? text('equipment_decompose_locked') : '';
  },
  'set-lock': () => '',
  strengthen: (item, state) => {
    // Only the first cost that cannot be paid is named, and a reason that blocks strengthening
    // itself comes before it.
    const unpaid = item.strength?.costs.find((cost) => !canPayStrengthCost(cost));
    return (
      strengthBlockReason(item, state) ||
      (unpaid ? text('equipment_insufficient', { name: unpaid.name }) : '')
    );
  },
  'strength-ad': (item, state) => {
    const refusal = boostRefusal(item, state);
    if (refusal) return refusal;
    // The assertion on adRemaining relies on boostRefusal, which has already turned away a missing
    // count.
    const left = state.strength!.adRemaining! > 0 && item.strength!.adIncrease > 0;
    return left ? '' : text('strength_no_times');
  },
  'strength-diamond': (item, state, command) => {
    const refusal = boostRefusal(item, state);
    if (refusal) return refusal;
    const { level, diamond, diamondIncrease } = item.strength!;
    const { adRemaining, diamondRemaining } = state.strength!;
    // The command carries the terms the player saw. If the chance was 3000 then and is 3500 now,
    // it is refused as changed, so diamonds are not spent on other terms.
    const agreed =
      command.level === level &&
      command.probability === strengthProbability(item) &&
      command.amount === diamond.amount;
    // As long as advertisements are left, nobody has to pay.
    if (adRemaining! > 0 || !agreed) return text('equipment_changed');
    if (diamondRemaining <= 0 || diamondIncrease <= 0) return text('strength_no_times');
    return canPayStrengthCost(diamond) ? '' : text('equipment_insufficient', { name: diamond.name });
  },
};

/**
 * Shared by both boosts. The count of advertisements must be known even for diamonds, because they
 * are accepted only when none are left.
 */
function boostRefusal(item: EquipmentDisplayItem, state: EquipmentSnapshot): string {
  const block = strengthBlockReason(item, state);
  if (block) return block;
  if (strengthProbability(item) >= 10000) return text('strength_probability_full');
  return (state.strength?.adRemaining ?? null) === null ? text('equipment_not_ready') : '';
}

function composeRefusal(ids: readonly string[], state: EquipmentSnapshot): string {
  // The set catches a piece chosen twice: five ids with one repeated leave a size of 4.
  if (ids.length !== COMPOSE_COUNT || new Set(ids).size !== COMPOSE_COUNT)
    return text('equipment_compose_five');
  const pieces = ids.map((wanted) => state.items.find(({ id }) => id === wanted));
  // The first piece sets the quality that the others must match, so a missing first piece ends the
  // check here.
  const quality = pieces[0]?.quality;
  if (quality === undefined) return text('equipment_missing');
  if (!canComposeEquipmentQuality(state, quality)) return text('equipment_compose_max_quality');
  // Pieces are judged in the order chosen, and the first one with a problem decides the text. For
  // each, being missing comes before being worn or locked, and that before a different quality.
  for (const piece of pieces) {
    if (!piece) return text('equipment_missing');
    if (!isMaterial(piece)) return text('equipment_protected');
    if (piece.quality !== quality) return text('equipment_compose_quality');
  }
  return '';
}

export const isMaterial = ({ worn, locked }: Pick<EquipmentDisplayItem, 'worn' | 'locked'>): boolean =>
  !worn && !locked;

/** Whether some quality can be composed at all. */
export function hasComposeGroup(items: readonly EquipmentDisplayItem[], state: EquipmentSnapshot): boolean {
  // Counts free pieces by quality. Four of quality 2 and five of quality 3 make one group, and it
  // counts only if quality 3 can be composed.
  const counts = new Map<number, number>();
  for (const { quality } of items.filter(isMaterial)) counts.set(quality, (counts.get(quality) ?? 0) + 1);
  return [...counts].some(
    ([quality, count]) => count >= COMPOSE_COUNT && canComposeEquipmentQuality(state, quality),
  );
}

function expansionRefusal(times: number, { expansion }: EquipmentSnapshot): string {
  if (!expansion) return text('equipment_expand_max');
  // A command prepared for an earlier expansion no longer matches the current times and is
  // refused, so its old price is not applied to the next step.
  if (expansion.times !== times) return text('equipment_changed');
  for (const cost of expansion.costs) {
    // An unknown balance is reported as not ready rather than as too little.
    if (cost.balance === null) return text('equipment_not_ready');
    if (!isDigits(cost.balance) || !canPayStrengthCost(cost)) {
      return text('equipment_insufficient', { name: cost.name });
    }
  }
  return '';
}
