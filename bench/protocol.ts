/*
 * Races our message codecs against protobufjs on two sample records, a long equipment list and a
 * battle admission. The types for protobufjs are built at run time from the same plans that
 * describe our messages, so no second schema has to be kept. Before any timing, both sides must
 * encode the record to the same bytes; after that, encoding and decoding are each timed by turns.
 * A result is our best time divided by theirs, and anything above 1 is over the limit.
 */
import protobuf from 'protobufjs/light.js';
import { numberToLong } from '../src/base/longValue';
import { s2c_main_stage_enter } from '../src/net/schema/battle';
import type { t_equip } from '../src/net/schema/common';
import { s2c_equip_info } from '../src/net/schema/item';
import type { MessageType } from '../src/net/schema/message';
import type { Result } from './shared/figures';
import '../src/net/schema/quickCodecs';

/** Our messages against the same ones in protobufjs, whose generated code is the yardstick. */
export async function run(): Promise<Result[]> {
  return [
    ...compare('equipment list of 500 pieces', s2c_equip_info, equipment(500), 20),
    ...compare('battle admission', s2c_main_stage_enter, admission(), 200),
  ];
}

function compare(name: string, type: MessageType, record: object, rounds: number): Result[] {
  const theirs = new Yardstick().type(type.plan);
  const data = type.encode(record);
  // A difference stops the whole run, because times of codecs that write different bytes could not
  // be compared. The same data then serves both decoders.
  if (Buffer.compare(data, theirs.encode(record).finish()) !== 0)
    throw new Error(`${name}: the bytes differ`);
  const measure = (what: string, ours: () => unknown, reference: () => unknown): Result => {
    const [own, other] = race(ours, reference, rounds);
    const note = `${own.toFixed(3)} ms against ${other.toFixed(3)} ms`;
    return {
      name: `${what} of the ${name}`,
      value: own / other,
      limit: 1,
      unit: "of protobufjs' time",
      note,
    };
  };
  return [
    measure(
      'encoding',
      () => type.encode(record),
      () => theirs.encode(record).finish(),
    ),
    measure(
      'decoding',
      () => type.decode(data),
      () => theirs.decode(data),
    ),
  ];
}

/**
 * The best turn of each, taken alternately for two seconds: a busy machine then slows both alike, and has the
 * time to compile them, which it does beside its other work.
 */
function race(ours: () => unknown, theirs: () => unknown, rounds: number): [number, number] {
  const end = performance.now() + 2000;
  // Infinity lets the first turn win whatever it takes; the least time of each side remains.
  let own = Number.POSITIVE_INFINITY;
  let other = Number.POSITIVE_INFINITY;
  while (performance.now() < end) {
    own = Math.min(own, time(ours, rounds));
    other = Math.min(other, time(theirs, rounds));
  }
  return [own, other];
}

function time(action: () => unknown, rounds: number): number {
  const start = performance.now();
  for (let round = 0; round < rounds; round++) action();
  // The mean of one call in milliseconds: 20 rounds in 3 ms give 0.15.
  return (performance.now() - start) / rounds;
}

/**
 * Indexed by the kind of a step. Place 2 stays empty because that kind is a nested message, whose
 * name comes from its own type.
 */
const SCALARS = ['int32', 'int64', '', 'bool', 'string', 'bytes'];

/**
 * Turns our plans into protobufjs types. They all live in one root, since a field names its nested
 * type and protobufjs looks that name up from there.
 */
class Yardstick {
  private readonly types = new Map<MessageType['plan'], protobuf.Type>();
  private readonly root = new protobuf.Root();

  type(plan: MessageType['plan']): protobuf.Type {
    const known = this.types.get(plan);
    if (known) return known;
    const type = new protobuf.Type(`T${this.types.size}`);
    // Stored before its fields are read, so a plan that contains itself finds this type instead of
    // recursing without end. It also raises the size that numbers the next name: T0, then T1.
    this.types.set(plan, type);
    this.root.add(type);
    for (const step of plan.steps) {
      const kind = step.kind === 2 ? this.type(step.nested!).name : SCALARS[step.kind]!;
      const options = step.packed ? { packed: true } : undefined;
      type.add(
        new protobuf.Field(
          step.name,
          step.tag >>> 3,
          kind,
          step.list ? 'repeated' : undefined,
          undefined,
          options,
        ),
      );
    }
    return type;
  }
}

function equipment(count: number): s2c_equip_info {
  // The values follow from the first id: attributes(20, 2) gives 3400 for id 20 and 3401 for id
  // 21.
  const attributes = (from: number, number: number) =>
    Array.from({ length: number }, (_, index) => ({
      id: from + index,
      val: numberToLong(170 * from + index),
    }));
  // The remainders vary the pieces without chance, so all runs encode the same bytes. The ids lie
  // above 32 bits, and the lists of affixes hold from none to four.
  const list = Array.from(
    { length: count },
    (_, index): t_equip => ({
      id: numberToLong(7_000_000_000_000 + index * 4099),
      base_id: 10001 + (index % 40),
      main_attr: attributes(1, 2),
      fight: numberToLong(1200 + index * 37),
      quality: 1 + (index % 6),
      is_locked: index % 9 === 0,
      affix_list: Array.from({ length: index % 5 }, (_, affix) => ({
        base_id: 300 + affix,
        args: [numberToLong(120 + affix), numberToLong(3)],
      })),
      fixed_attr: attributes(20, 2),
      strength_lv: index % 30,
      extra_prob: 0,
    }),
  );
  // The first seven pieces are also worn, so the size leaves them out: 493 of 500.
  const worn = list.slice(0, 7).map(({ id, base_id }, index) => ({ pos: index + 1, id, base_id }));
  return { list, equip_list: worn, capacity: 600, size: count - 7, times: 4, diamond_times: 3 };
}

function admission(): s2c_main_stage_enter {
  let next = 1;
  const attr_list = [1, 2, 3, 9, 11, 13, 15, 16].map((id) => ({ id, val: numberToLong(id * 1000) }));
  // The id is taken before the counter rises and the base after it, so the first monster has id 1
  // and base 1001 + 2 = 1003.
  const monster = () => ({
    id: numberToLong(next++),
    base_id: 1001 + (next % 12),
    type: 1,
    move_type: 1,
    enter_type: 1,
    atk_strategy: 1,
    lv: 12,
    attr_list,
  });
  const wave_list = [0, 1, 2].map((wave_index) => ({
    wave_index,
    batch_list: [1, 2, 3, 4].map((batch_index) => ({
      batch_index,
      spawn_offset_seconds: batch_index * 3,
      monster_list: Array.from({ length: 5 }, monster),
    })),
  }));
  const skill_list = [101, 102, 103, 104, 201, 202].map((id) => ({ id, lv: 3 }));
  const player = { id: numberToLong(900_000_001), attr_list, skill_list, equip_list: equipment(7).list };
  // Three waves of four batches with five monsters have moved the counter to 61, so the number is
  // 60. It is right only because the waves are built above. The battle's id is just over 32 bits.
  return { battle_id: numberToLong(4_294_967_300), stage_id: 12, monster_num: next - 1, wave_list, player };
}
