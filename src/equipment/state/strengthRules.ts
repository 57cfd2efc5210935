import { clamp } from '../../base/clamp';
import { isDigits } from '../../base/decimals';
import { text } from '../../core/text/text';
import type {
  AttributeEntry,
  EquipmentDisplayItem,
  EquipmentSnapshot,
  ResourceCost,
} from './equipmentContracts';

const HIGHEST_RATE = 10000000;

/** What an attribute is worth with so many ten-thousandths more; nothing for values that cannot grow. */
export function strengthenedAttribute(value: string, rate: number, percent: boolean): string | undefined {
  if (!isDigits(value) || !Number.isSafeInteger(rate) || rate < 0 || rate > HIGHEST_RATE) return;
  const base = BigInt(value);
  let increase = (base * BigInt(rate)) / 10000n;
  // A level always shows, except in shares, where one point would be too much.
  if (rate > 0 && increase === 0n && !percent) increase = 1n;
  return String(base + increase);
}

/** In ten-thousandths, with what boosts have added. */
export function strengthProbability({ strength, extraStrengthProbability }: EquipmentDisplayItem): number {
  return clamp((strength?.probability ?? 0) + (extraStrengthProbability || 0), 0, 10000);
}

/** "" when the piece can be strengthened. */
export function strengthBlockReason(
  item: EquipmentDisplayItem | undefined,
  { ready, configured, strength }: EquipmentSnapshot,
): string {
  if (!ready || !configured) return text('equipment_not_ready');
  if (!item) return text('equipment_missing');
  if (strength?.lockedReason) return strength.lockedReason;
  if (!item.strength) return text('strength_config_missing');
  return item.strength.nextRate === null ? text('strength_max_toast') : '';
}

export function canPayStrengthCost({ balance, amount }: Pick<ResourceCost, 'balance' | 'amount'>): boolean {
  return isDigits(balance) && isDigits(amount) && BigInt(balance) >= BigInt(amount);
}

/** With the level the piece has; what is fixed on it never grows. */
export function equipmentMainAttributes({
  attributes,
  strength,
}: EquipmentDisplayItem): readonly AttributeEntry[] {
  const rate = strength?.rate;
  if (!rate) return attributes;
  return attributes.map((attribute) => ({
    ...attribute,
    value: strengthenedAttribute(attribute.value, rate, attribute.percent) ?? attribute.value,
  }));
}
