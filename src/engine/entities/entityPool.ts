/** Keeps objects for reuse; the last one released is the first to be taken again. */
export class EntityPool<T> {
  private readonly kept: T[] = [];

  constructor(
    private readonly create: () => T,
    private readonly reset: (item: T) => void = () => {},
  ) {}

  acquire(): T {
    return this.kept.length > 0 ? this.kept.pop()! : this.create();
  }

  release(item: T): void {
    this.reset(item);
    this.kept.push(item);
  }

  clear(): void {
    this.kept.length = 0;
  }
}
