import type { Long } from '../../core/longValue';
import { ByteReader, ByteWriter, WireType } from './wire';

type Kind = 'int32' | 'int64' | 'bool' | 'text' | 'bytes' | 'record';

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

export const int32 = (number: number): Field<number> => ({ number, kind: 'int32', list: false });
export const int64 = (number: number): Field<Long> => ({ number, kind: 'int64', list: false });
export const bool = (number: number): Field<boolean> => ({ number, kind: 'bool', list: false });
export const text = (number: number): Field<string> => ({ number, kind: 'text', list: false });
export const bytes = (number: number): Field<Uint8Array> => ({ number, kind: 'bytes', list: false });
export const record = <R extends object>(number: number, nested: MessageType<R>): Field<R> => ({
  number,
  kind: 'record',
  list: false,
  nested: nested as MessageType,
});

export const int32List = (number: number): Field<number[]> => ({ number, kind: 'int32', list: true });
export const int64List = (number: number): Field<Long[]> => ({ number, kind: 'int64', list: true });
export const textList = (number: number): Field<string[]> => ({ number, kind: 'text', list: true });
export const recordList = <R extends object>(number: number, nested: MessageType<R>): Field<R[]> => ({
  number,
  kind: 'record',
  list: true,
  nested: nested as MessageType,
});

/** Encodes and decodes one kind of record. */
export interface MessageType<R extends object = object> {
  encode(record: R): Uint8Array<ArrayBuffer>;
  decode(data: Uint8Array): R;
  readonly plan: Plan;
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
        writeRecord(writer, plan, body as Values);
        return writer.finish();
      } finally {
        idleWriter = writer;
      }
    },
    decode: (data) => readRecord(new ByteReader(data), plan) as RecordOf<F>,
  };
}

let idleWriter: ByteWriter | undefined;

// biome-ignore lint/suspicious/noExplicitAny: the plan, not the compiler, says what a member holds here.
type Values = Record<string, any>;

interface Step {
  readonly index: number;
  readonly name: string;
  readonly kind: Kind;
  readonly list: boolean;
  readonly packed: boolean;
  readonly tag: number;
  readonly nested: Plan;
}

interface Plan {
  /** In ascending order of their numbers, as they are written. */
  readonly steps: readonly Step[];
  readonly byTag: readonly (Step | undefined)[];
}

const NOTHING: Plan = { steps: [], byTag: [] };

function planOf(fields: Fields): Plan {
  const steps: Step[] = [];
  const byTag: (Step | undefined)[] = [];
  const entries = Object.entries(fields).sort(([, left], [, right]) => left.number - right.number);
  for (const [name, field] of entries) {
    const scalar = field.kind === 'int32' || field.kind === 'int64' || field.kind === 'bool';
    const packed = scalar && field.list;
    const tag = (field.number << 3) | (scalar && !packed ? WireType.Varint : WireType.Run);
    const index = steps.length;
    const step = {
      index,
      name,
      kind: field.kind,
      list: field.list,
      packed,
      tag,
      nested: field.nested?.plan ?? NOTHING,
    };
    steps.push(step);
    byTag[tag] = step;
  }
  return { steps, byTag };
}

function writeRecord(writer: ByteWriter, plan: Plan, body: Values): void {
  for (const step of plan.steps) {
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
    case 'int32':
      writer.int32(value);
      break;
    case 'int64':
      writer.int64(value);
      break;
    case 'record': {
      const start = writer.open();
      writeRecord(writer, step.nested, value);
      writer.close(start);
      break;
    }
    case 'bool':
      writer.byte(value ? 1 : 0);
      break;
    case 'text':
      writer.text(value);
      break;
    case 'bytes':
      writer.run(value);
      break;
  }
}

function readRecord(reader: ByteReader, plan: Plan): Values {
  const body: Values = {};
  const { steps, byTag } = plan;
  let next = 0;
  while (reader.offset < reader.limit) {
    const tag = reader.varint32();
    // Members mostly arrive in order, each once: the one after the last is the first guess.
    let step: Step | undefined = steps[next];
    if (step === undefined || step.tag !== tag) {
      if (tag >>> 3 === 0) break;
      step = byTag[tag];
      if (step === undefined) {
        readLoose(reader, plan, body, tag);
        continue;
      }
    }
    if (step.packed) {
      let list = body[step.name];
      if (list === undefined) body[step.name] = list = [];
      const limit = reader.limit;
      reader.limit = reader.end();
      while (reader.offset < reader.limit) list.push(readValue(reader, step));
      reader.limit = limit;
    } else if (step.list) {
      const value = readValue(reader, step);
      const list = body[step.name];
      if (list === undefined) body[step.name] = [value];
      else list.push(value);
      next = step.index;
    } else {
      body[step.name] = readValue(reader, step);
      next = step.index + 1;
    }
  }
  return body;
}

/** A packed list may also come as one entry a value; everything else here is unknown and passed over. */
function readLoose(reader: ByteReader, plan: Plan, body: Values, tag: number): void {
  const wireType = tag & 7;
  const step = wireType === WireType.Varint ? plan.byTag[tag | WireType.Run] : undefined;
  if (!step?.packed) {
    reader.skip(wireType);
    return;
  }
  body[step.name] ??= [];
  body[step.name].push(readValue(reader, step));
}

function readValue(reader: ByteReader, step: Step): unknown {
  switch (step.kind) {
    case 'int32':
      return reader.varint32();
    case 'int64':
      return reader.varint64();
    case 'record': {
      const limit = reader.limit;
      const end = reader.end();
      reader.limit = end;
      const value = readRecord(reader, step.nested);
      // A record may stop early; what follows it starts behind its length all the same.
      reader.offset = end;
      reader.limit = limit;
      return value;
    }
    case 'bool':
      return reader.varint32() !== 0;
    case 'text':
      return reader.text();
    case 'bytes':
      return reader.run();
  }
}
