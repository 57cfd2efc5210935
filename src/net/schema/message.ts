import type { Long } from '../../base/longValue';
import { ByteReader, ByteWriter, WireType } from './wire';

export const Kind = { Int32: 0, Int64: 1, Record: 2, Bool: 3, Text: 4, Bytes: 5 } as const;
type Kind = (typeof Kind)[keyof typeof Kind];

/** One member of a message: its number on the wire and its kind. `T` is the type it has in the record. */
export interface Field<T = unknown> {
  readonly number: number;
  readonly kind: Kind;
  readonly list: boolean;
  readonly nested?: MessageType;
  readonly type?: T;
}

type Fields = Record<string, Field>;

/** Absent members stay absent: every reader has its own default. */
type RecordOf<F extends Fields> = { [K in keyof F]?: F[K] extends Field<infer T> ? T : never };

/** The record that a message type describes. */
export type Body<M> = M extends MessageType<infer R> ? R : never;

export const int32 = (number: number): Field<number> => ({ number, kind: Kind.Int32, list: false });
export const int64 = (number: number): Field<Long> => ({ number, kind: Kind.Int64, list: false });
export const bool = (number: number): Field<boolean> => ({ number, kind: Kind.Bool, list: false });
export const text = (number: number): Field<string> => ({ number, kind: Kind.Text, list: false });
export const bytes = (number: number): Field<Uint8Array> => ({ number, kind: Kind.Bytes, list: false });
export const record = <R extends object>(number: number, nested: MessageType<R>): Field<R> => ({
  number,
  kind: Kind.Record,
  list: false,
  nested: nested as MessageType,
});

export const int32List = (number: number): Field<number[]> => ({ number, kind: Kind.Int32, list: true });
export const int64List = (number: number): Field<Long[]> => ({ number, kind: Kind.Int64, list: true });
export const textList = (number: number): Field<string[]> => ({ number, kind: Kind.Text, list: true });
export const recordList = <R extends object>(number: number, nested: MessageType<R>): Field<R[]> => ({
  number,
  kind: Kind.Record,
  list: true,
  nested: nested as MessageType,
});

/** Encodes and decodes one kind of record. */
export interface MessageType<R extends object = object> {
  encode(record: R): Uint8Array<ArrayBuffer>;
  decode(data: Uint8Array): R;
  readonly plan: Plan;
}

/** How the members of one kind of record are written and read. */
export interface Codec<R> {
  /** Writes all members, in the order of their numbers. */
  put(writer: ByteWriter, body: R): void;
  /** Reads members up to the reader's limit. */
  read(reader: ByteReader): R;
}

export function message<F extends Fields>(fields: F): MessageType<RecordOf<F>> {
  const plan = planOf(fields);
  return {
    plan,
    encode(body) {
      const writer = idleWriter ?? new ByteWriter();
      idleWriter = undefined;
      writer.clear();
      try {
        plan.put(writer, body as Values);
        return writer.finish();
      } finally {
        idleWriter = writer;
      }
    },
    decode: (data) => plan.read(new ByteReader(data)) as RecordOf<F>,
  };
}

let idleWriter: ByteWriter | undefined;

// biome-ignore lint/suspicious/noExplicitAny: the plan, not the compiler, says what a member holds here.
type Values = Record<string, any>;

interface Step {
  readonly name: string;
  readonly kind: Kind;
  readonly list: boolean;
  readonly packed: boolean;
  readonly tag: number;
  readonly nested?: Plan;
}

interface Plan extends Codec<Values> {
  /** In ascending order of their numbers, as they are written. */
  readonly steps: readonly Step[];
  readonly byTag: readonly (Step | undefined)[];
}

function planOf(fields: Fields): Plan {
  const steps: Step[] = [];
  const byTag: (Step | undefined)[] = [];
  const entries = Object.entries(fields).sort(([, left], [, right]) => left.number - right.number);
  for (const [name, field] of entries) {
    const scalar = field.kind === Kind.Int32 || field.kind === Kind.Int64 || field.kind === Kind.Bool;
    const packed = scalar && field.list;
    const tag = (field.number << 3) | (scalar && !packed ? WireType.Varint : WireType.Run);
    const step = {
      name,
      kind: field.kind,
      list: field.list,
      packed,
      tag,
      nested: field.nested?.plan,
    };
    steps.push(step);
    byTag[tag] = step;
  }
  return { steps, byTag, ...generalCodec({ steps, byTag }) };
}

/** Finds every member by its name, as the plan has it. */
export function generalCodec(plan: Pick<Plan, 'steps' | 'byTag'>): Codec<Values> {
  return {
    put: (writer, body) => writeRecord(writer, plan.steps, body),
    read(reader) {
      const body: Values = {};
      while (reader.offset < reader.limit) {
        if (!readMember(reader, plan.byTag, body, reader.varint32())) break;
      }
      return body;
    },
  };
}

function writeRecord(writer: ByteWriter, steps: readonly Step[], body: Values): void {
  for (const step of steps) {
    const value = body[step.name];
    if (value === undefined || value === null) continue;
    if (step.packed) {
      writer.varint32(step.tag);
      const start = writer.open();
      for (const item of value) writeValue(writer, step, item);
      writer.close(start);
    } else if (step.list) {
      for (const item of value) {
        writer.varint32(step.tag);
        writeValue(writer, step, item);
      }
    } else {
      writer.varint32(step.tag);
      writeValue(writer, step, value);
    }
  }
}

// biome-ignore lint/suspicious/noExplicitAny: as above.
function writeValue(writer: ByteWriter, step: Step, value: any): void {
  switch (step.kind) {
    case Kind.Int32:
      writer.int32(value);
      break;
    case Kind.Int64:
      writer.int64(value);
      break;
    case Kind.Record:
      writer.nested(value, step.nested!.put);
      break;
    case Kind.Bool:
      writer.byte(value ? 1 : 0);
      break;
    case Kind.Text:
      writer.text(value);
      break;
    case Kind.Bytes:
      writer.run(value);
      break;
  }
}

/** False at the mark that ends a message early. */
function readMember(reader: ByteReader, byTag: Plan['byTag'], body: Values, tag: number): boolean {
  if (tag >>> 3 === 0) return false;
  const step = byTag[tag];
  if (step === undefined) {
    readLoose(reader, byTag, body, tag);
  } else if (step.packed) {
    body[step.name] = readPacked(reader, step, body[step.name]);
  } else if (step.list) {
    const list = body[step.name];
    const value = readValue(reader, step);
    if (list === undefined) body[step.name] = [value];
    else list.push(value);
  } else {
    body[step.name] = readValue(reader, step);
  }
  return true;
}

function readPacked(reader: ByteReader, step: Step, list: unknown[] = []): unknown[] {
  const limit = reader.limit;
  reader.limit = reader.end();
  while (reader.offset < reader.limit) list.push(readValue(reader, step));
  reader.limit = limit;
  return list;
}

/** A packed list may also come as one entry a value; everything else here is unknown and passed over. */
function readLoose(reader: ByteReader, byTag: Plan['byTag'], body: Values, tag: number): void {
  const wireType = tag & 7;
  const step = wireType === WireType.Varint ? byTag[tag | WireType.Run] : undefined;
  if (!step?.packed) {
    reader.skip(wireType);
    return;
  }
  body[step.name] ??= [];
  body[step.name].push(readValue(reader, step));
}

function readValue(reader: ByteReader, step: Step): unknown {
  switch (step.kind) {
    case Kind.Int32:
      return reader.varint32();
    case Kind.Int64:
      return reader.varint64();
    case Kind.Record:
      return reader.nested(step.nested!.read);
    case Kind.Bool:
      return reader.varint32() !== 0;
    case Kind.Text:
      return reader.text();
    case Kind.Bytes:
      return reader.run();
  }
}

/**
 * Gives a record a codec of its own. Looking members up by name is what takes its time in lists of hundreds;
 * a codec that spells them out leaves to `takeMember` only the tags that it does not know.
 */
export function useCodec<R extends object>(type: MessageType<R>, codec: Codec<R>): void {
  Object.assign(type.plan, codec);
}

/** Reads a member the general way; false at the mark that ends a message early. */
export function takeMember<R extends object>(
  reader: ByteReader,
  type: MessageType<R>,
  body: R,
  tag: number,
): boolean {
  return readMember(reader, type.plan.byTag, body as Values, tag);
}
