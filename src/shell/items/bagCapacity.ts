/** The bag cannot take another piece. Callers know it by its type; its message is for developers. */
export class BagCapacityError extends Error {
  constructor(
    readonly size: number,
    readonly capacity: number,
  ) {
    super('Equipment bag is full');
    this.name = 'BagCapacityError';
  }
}

export function requireBagSpace({
  size,
  capacity,
}: {
  readonly size: number;
  readonly capacity: number;
}): void {
  if (size >= capacity) throw new BagCapacityError(size, capacity);
}
