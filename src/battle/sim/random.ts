const UINT32_RANGE = 2 ** 32;
/** xorshift never leaves the state 0, so a seed that would give it starts here. */
const STATE_FOR_ZERO = 0x6d2b79f5;

/** What is added to the battle's seed for each stream of its own. */
export const BATTLE_RANDOM_STREAMS = Object.freeze({
  Arcane: 0x41c4e,
  EntryFlight: 0x464c595f,
  WaveStagger: 0x53504157,
});

/** The only source of chance inside a battle (xorshift32). The order of draws is part of the outcome. */
export class SeededBattleRandom {
  private word: number;

  constructor(seed: number) {
    if (!Number.isSafeInteger(seed)) throw new Error('Battle seed must be a safe integer');
    this.word = seed >>> 0 || STATE_FOR_ZERO;
  }

  get state(): number {
    return this.word;
  }

  nextUint32(): number {
    let x = this.word;
    x ^= x << 13;
    x ^= x >>> 17;
    x ^= x << 5;
    this.word = x >>> 0;
    return this.word;
  }

  nextIntInclusive(min: number, max: number): number {
    if (!Number.isSafeInteger(min) || !Number.isSafeInteger(max) || max < min)
      throw new Error('nextIntInclusive requires safe integers with max >= min');
    const size = max - min + 1;
    if (size > UINT32_RANGE) throw new Error('nextIntInclusive range exceeds uint32 capacity');
    // The highest values would make the first results likelier than the rest.
    const limit = UINT32_RANGE - (UINT32_RANGE % size);
    let drawn = this.nextUint32();
    while (drawn >= limit) drawn = this.nextUint32();
    return min + (drawn % size);
  }

  /** Certain outcomes take no draw. */
  rollBasisPoints(chance: number): boolean {
    if (!Number.isSafeInteger(chance)) throw new Error('chanceBasisPoints must be a safe integer');
    if (chance <= 0) return false;
    return chance >= 10000 || this.nextIntInclusive(0, 9999) < chance;
  }
}
