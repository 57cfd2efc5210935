/** A queue of bytes in one array that is used round and round. */
export class RingBuffer {
  private bytes: Uint8Array;
  private readPosition = 0;
  private writePosition = 0;
  /**
   * Kept apart from the positions, because equal positions can mean an empty buffer as well as a
   * full one.
   */
  private stored = 0;

  constructor(capacity = 65536) {
    this.bytes = new Uint8Array(capacity);
  }

  get length(): number {
    return this.stored;
  }

  get capacity(): number {
    return this.bytes.length;
  }

  get available(): number {
    return this.capacity - this.stored;
  }

  /** All the bytes or none; gives the number stored. */
  write(bytes: Uint8Array): number {
    if (bytes.length > this.available) {
      console.warn(`[RingBuffer] 环形缓冲区空间不足: 需要 ${bytes.length} 字节, 可用 ${this.available} 字节`);
      return 0;
    }
    // With capacity 8, write position 6 and five bytes, two go to the end and three to the start.
    // When everything fits before the end, the second piece is empty.
    const untilEnd = Math.min(bytes.length, this.capacity - this.writePosition);
    this.bytes.set(bytes.subarray(0, untilEnd), this.writePosition);
    this.bytes.set(bytes.subarray(untilEnd), 0);
    this.writePosition = this.wrap(this.writePosition + bytes.length);
    this.stored += bytes.length;
    return bytes.length;
  }

  /** A copy of the first bytes, which stay stored; nothing when there are fewer. */
  peek(count: number): Uint8Array | null {
    if (count > this.stored) return null;
    const copy = new Uint8Array(count);
    const untilEnd = Math.min(count, this.capacity - this.readPosition);
    copy.set(this.bytes.subarray(this.readPosition, this.readPosition + untilEnd));
    copy.set(this.bytes.subarray(0, count - untilEnd), untilEnd);
    return copy;
  }

  consume(count: number): Uint8Array | null {
    const bytes = this.peek(count);
    if (bytes) this.skip(count);
    return bytes;
  }

  skip(count: number): void {
    if (count > this.stored) throw new Error(`跳过长度超出数据范围: ${count} > ${this.stored}`);
    this.readPosition = this.wrap(this.readPosition + count);
    this.stored -= count;
    // An emptied buffer starts over at index 0, so the next write that fits is stored in one
    // piece.
    if (this.stored === 0) this.clear();
  }

  peekByte(offset = 0): number | null {
    return offset < this.stored ? this.bytes[this.wrap(this.readPosition + offset)]! : null;
  }

  clear(): void {
    this.readPosition = 0;
    this.writePosition = 0;
    this.stored = 0;
  }

  getInfo(): string {
    return `RingBuffer [容量: ${this.capacity}, 数据: ${this.length}, 可用: ${this.available}, 读位置: ${this.readPosition}, 写位置: ${this.writePosition}]`;
  }

  /** Doubles the capacity until it reaches the minimum. */
  expand(minimumCapacity: number): void {
    const old = this.capacity;
    if (minimumCapacity <= old) return;
    // A capacity of 0 would stay 0 however often it doubles. From 8, a minimum of 9 gives 16.
    let capacity = Math.max(old, 1);
    while (capacity < minimumCapacity) capacity *= 2;
    const bytes = new Uint8Array(capacity);
    // Must come before the arrays are exchanged: peek reads the old array from the old read
    // position, and so lays the bytes out in order from index 0.
    bytes.set(this.peek(this.stored)!);
    this.bytes = bytes;
    this.readPosition = 0;
    // Needs no wrapping, because the new capacity exceeds the old one and therefore the stored
    // count.
    this.writePosition = this.stored;
    console.log(`[RingBuffer] 环形缓冲区扩容: ${old} -> ${capacity}`);
  }

  private wrap(position: number): number {
    // A remainder by zero is NaN, which would spoil the positions of a buffer without capacity.
    return this.capacity === 0 ? 0 : position % this.capacity;
  }
}
