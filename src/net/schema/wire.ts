import type { Long } from '../../base/longValue';
import { readUtf8, writeUtf8 } from '../../base/utf8';

/** How a value lies in a message: a number of its own size, or a run of bytes behind its length. */
export const WireType = { Varint: 0, EightBytes: 1, Run: 2, FourBytes: 5 } as const;

/** Appends values to a growing block of bytes that is used again for the next message. */
export class ByteWriter {
  private bytes = new Uint8Array(4096);
  private offset = 0;

  clear(): void {
    this.offset = 0;
  }

  /** A copy of exactly what was written. */
  finish(): Uint8Array<ArrayBuffer> {
    return this.bytes.slice(0, this.offset);
  }

  byte(value: number): void {
    if (this.offset + 10 > this.bytes.length) this.grow(10);
    this.bytes[this.offset++] = value;
  }

  /** The unsigned form of lengths and tags. */
  varint32(value: number): void {
    if (this.offset + 10 > this.bytes.length) this.grow(10);
    const bytes = this.bytes;
    let offset = this.offset;
    let rest = value;
    while (rest > 127 || rest < 0) {
      bytes[offset++] = (rest & 127) | 128;
      rest >>>= 7;
    }
    bytes[offset++] = rest;
    this.offset = offset;
  }

  int32(value: number): void {
    const number = value | 0;
    if (number >= 0) this.varint32(number);
    else this.varint64(number, -1);
  }

  int64(value: Long): void {
    if (typeof value !== 'object' || typeof value.low !== 'number' || typeof value.high !== 'number') {
      throw new TypeError('A 64-bit field takes low and high words');
    }
    if (value.high === 0) this.varint32(value.low);
    else this.varint64(value.low, value.high);
  }

  int32Member(tag: number, value?: number): void {
    if (value === undefined || value === null) return;
    this.varint32(tag);
    this.int32(value);
  }

  int64Member(tag: number, value?: Long): void {
    if (value === undefined || value === null) return;
    this.varint32(tag);
    this.int64(value);
  }

  boolMember(tag: number, value?: boolean): void {
    if (value === undefined || value === null) return;
    this.varint32(tag);
    this.byte(value ? 1 : 0);
  }

  int64List(tag: number, list?: readonly Long[]): void {
    if (!list) return;
    this.varint32(tag);
    const start = this.open();
    for (const value of list) this.int64(value);
    this.close(start);
  }

  text(value: string): void {
    const mark = this.open();
    this.room(value.length * 3);
    this.offset = writeUtf8(value, this.bytes, this.offset);
    this.close(mark);
  }

  run(value: Uint8Array): void {
    this.varint32(value.length);
    this.room(value.length);
    this.bytes.set(value, this.offset);
    this.offset += value.length;
  }

  /** Starts a run whose length shows only at its end; `close` takes what this gives. */
  open(): number {
    this.byte(0);
    return this.offset;
  }

  close(start: number): void {
    const length = this.offset - start;
    if (length < 128) {
      this.bytes[start - 1] = length;
      return;
    }
    // Most runs are short: one byte was kept for the length, a longer one moves the run up.
    const extra = length < 16384 ? 1 : length < 2097152 ? 2 : length < 268435456 ? 3 : 4;
    this.room(extra);
    this.bytes.copyWithin(start + extra, start, this.offset);
    this.offset = start - 1;
    this.varint32(length);
    this.offset += length;
  }

  /** A record behind its length. */
  nested<R>(body: R, put: (writer: ByteWriter, body: R) => void): void {
    const start = this.open();
    put(this, body);
    this.close(start);
  }

  /** A list of records, one entry each. */
  records<R>(tag: number, list: readonly R[] | undefined, put: (writer: ByteWriter, body: R) => void): void {
    if (!list) return;
    for (const body of list) {
      this.varint32(tag);
      this.nested(body, put);
    }
  }

  private varint64(lowWord: number, highWord: number): void {
    if (this.offset + 10 > this.bytes.length) this.grow(10);
    const bytes = this.bytes;
    let offset = this.offset;
    let low = lowWord >>> 0;
    let high = highWord >>> 0;
    while (high !== 0 || low > 127) {
      bytes[offset++] = (low & 127) | 128;
      low = ((low >>> 7) | (high << 25)) >>> 0;
      high >>>= 7;
    }
    bytes[offset++] = low;
    this.offset = offset;
  }

  private room(count: number): void {
    if (this.offset + count > this.bytes.length) this.grow(count);
  }

  private grow(count: number): void {
    const larger = new Uint8Array(Math.max(this.bytes.length * 2, this.offset + count));
    larger.set(this.bytes);
    this.bytes = larger;
  }
}

/** Reads values up to a limit, which nested parts narrow; whatever would pass the limit fails. */
export class ByteReader {
  offset = 0;
  limit: number;
  private readonly bytes: Uint8Array;

  constructor(bytes: Uint8Array) {
    this.bytes = bytes;
    this.limit = bytes.length;
  }

  /** The low 32 bits of a varint, signed. */
  varint32(): number {
    const bytes = this.bytes;
    let offset = this.offset;
    if (offset < this.limit && bytes[offset]! < 128) {
      this.offset = offset + 1;
      return bytes[offset]!;
    }
    let value = 0;
    for (let shift = 0; shift < 70; shift += 7) {
      if (offset >= this.limit) throw endOfData();
      const byte = bytes[offset++]!;
      if (shift < 32) value |= (byte & 127) << shift;
      if (byte < 128) {
        this.offset = offset;
        return value;
      }
    }
    throw new RangeError('A number runs over ten bytes');
  }

  varint64(): Long {
    const bytes = this.bytes;
    let offset = this.offset;
    let low = 0;
    for (let shift = 0; shift < 28; shift += 7) {
      if (offset >= this.limit) throw endOfData();
      const byte = bytes[offset++]!;
      low |= (byte & 127) << shift;
      if (byte < 128) {
        this.offset = offset;
        return { low, high: 0, unsigned: false };
      }
    }
    let high = 0;
    for (let shift = -4; shift < 38; shift += 7) {
      if (offset >= this.limit) throw endOfData();
      const byte = bytes[offset++]!;
      const bits = byte & 127;
      if (shift < 0) {
        low |= bits << 28;
        high = bits >>> 4;
      } else {
        high |= bits << shift;
      }
      if (byte < 128) {
        this.offset = offset;
        return { low, high, unsigned: false };
      }
    }
    throw new RangeError('A number runs over ten bytes');
  }

  int64List(list: Long[] = []): Long[] {
    const end = this.end();
    const limit = this.limit;
    this.limit = end;
    while (this.offset < end) list.push(this.varint64());
    this.limit = limit;
    return list;
  }

  /** Reads a length and gives the offset at which its run ends. */
  end(): number {
    const length = this.varint32() >>> 0;
    const end = this.offset + length;
    if (end > this.limit) throw endOfData();
    return end;
  }

  /** One more entry of a list of records. */
  record<R>(read: (reader: ByteReader) => R, list: R[] = []): R[] {
    list.push(this.nested(read));
    return list;
  }

  /** A record behind its length. It may stop early; what follows it starts behind that length all the same. */
  nested<R>(read: (reader: ByteReader) => R): R {
    const limit = this.limit;
    const end = this.end();
    this.limit = end;
    const value = read(this);
    this.offset = end;
    this.limit = limit;
    return value;
  }

  text(): string {
    const end = this.end();
    const value = readUtf8(this.bytes, this.offset, end);
    this.offset = end;
    return value;
  }

  run(): Uint8Array {
    const end = this.end();
    const value = this.bytes.subarray(this.offset, end);
    this.offset = end;
    return value;
  }

  skip(wireType: number): void {
    if (wireType === WireType.Varint) this.varint32();
    else if (wireType === WireType.Run) this.offset = this.end();
    else if (wireType === WireType.EightBytes) this.pass(8);
    else if (wireType === WireType.FourBytes) this.pass(4);
    else throw new RangeError(`No value has the wire type ${wireType}`);
  }

  private pass(count: number): void {
    if (this.offset + count > this.limit) throw endOfData();
    this.offset += count;
  }
}

function endOfData(): RangeError {
  return new RangeError('The data end before the value does');
}
