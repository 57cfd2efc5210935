import { clamp } from '../../base/clamp';
import { isDigits } from '../../base/decimals';
import { NumberUnitConverter } from '../../core/numberUnits';

/** The hero's combat power before and after, as decimal texts. */
export interface PowerChange {
  readonly previous: string;
  readonly current: string;
}

export interface PowerChangeSummary {
  readonly rising: boolean;
  /** With its sign. */
  readonly delta: string;
}

/** Nothing when there is no change to speak of. */
export function describePowerChange({ previous, current }: PowerChange): PowerChangeSummary | null {
  if (!isDigits(previous) || !isDigits(current)) return null;
  const difference = BigInt(current) - BigInt(previous);
  if (difference === 0n) return null;
  const rising = difference > 0n;
  return { rising, delta: (rising ? '+' : '-') + formatPower(String(rising ? difference : -difference)) };
}

export const formatPower = (power: string): string => NumberUnitConverter.formatGeneral(Number(power));

/** A value on the way between two that may be too large for a number. */
export function interpolatePower(from: string, to: string, progress: number): string {
  const steps = BigInt(Math.round(clamp(progress, 0, 1) * 1000));
  return String((BigInt(from) * (1000n - steps) + BigInt(to) * steps) / 1000n);
}
