/*
 * Pins the wire format byte by byte and checks that decoding is lenient where it must be and fails
 * where data is broken. Most message tests feed hex text through `bytes` into a message type and
 * compare the record; the main table also encodes the record and compares the bytes. Further tests
 * hold the special codecs against the general one, the message table against fixed counts, and the
 * UTF-8 reader against malformed input.
 */
import { describe, expect, test } from 'vitest';
import { intToLong } from '../../base/longValue';
import { readUtf8 } from '../../base/utf8';
import { c2s_proto_id, ProtoRegistry, s2c_proto_id } from '../protocolTable';
import * as activity from './activity';
import * as battle from './battle';
import { PB_MESSAGE, t_attr, t_equip, t_equip_affix } from './common';
import * as item from './item';
import * as login from './login';
import { generalCodec, type MessageType } from './message';
import * as player from './player';
import { ByteReader, ByteWriter } from './wire';

const hex = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join(' ');
/**
 * Dropping empty parts lets `''` stand for no bytes; otherwise it would parse to NaN and be stored
 * as a single zero byte. One-digit parts such as `1` work as well.
 */
const bytes = (text: string) =>
  Uint8Array.from(text.split(' ').filter(Boolean), (byte) => Number.parseInt(byte, 16));
const long = intToLong;

/**
 * Title, type, record and expected bytes, used in both directions. A record here must survive
 * decoding unchanged, so an empty list of records or texts can't appear: it would come back
 * absent. As a guide to the bytes, 300 is `ac 02`, because 300 = 2 * 128 + 44 and the first byte
 * is 44 plus the continuation bit.
 */
const cases: [string, MessageType, object, string][] = [
  [
    'an empty request in its envelope',
    PB_MESSAGE,
    { cmd: 10005, data: new Uint8Array(), error_code: 0 },
    '08 95 4e 12 00 18 00',
  ],
  [
    'a false flag is written, an absent text is not',
    login.c2s_user_login,
    { timestamp: 300, is_white: false, account_id: long(42) },
    '08 ac 02 18 00 20 2a',
  ],
  ['zero is written', player.c2s_player_mail_reward, { id: long(0) }, '08 00'],
  [
    'texts are one entry each',
    player.c2s_gm_code,
    { code: 'add', arg_list: ['101', '5'] },
    '0a 03 61 64 64 12 03 31 30 31 12 01 35',
  ],
  [
    'a negative number takes ten bytes',
    player.c2s_skill_reset,
    { page_id: 1, stage: -1 },
    '08 01 10 ff ff ff ff ff ff ff ff ff 01',
  ],
  ['an empty list of numbers', player.t_red_point, { args: [] }, '12 00'],
  [
    'an empty record',
    item.c2s_advertisement_reward,
    { base_id: 9, type: 1, dungeon_times_info: {} },
    '08 09 10 01 82 01 00',
  ],
  [
    'a record behind a two-byte tag',
    item.c2s_advertisement_reward,
    { base_id: 11, type: 1, main_stage_double_reward_info: { battle_id: long(77) } },
    '08 0b 10 01 8a 01 02 08 4d',
  ],
  ['packed ids', item.c2s_equip_compose, { id_list: [long(1), long(2), long(300)] }, '0a 04 01 02 ac 02'],
  [
    'members in the order of their numbers',
    battle.c2s_main_stage_settle,
    { battle_id: long(300), type: 1, hp: 1234, max_hp: 5000 },
    '08 ac 02 10 01 18 88 27 20 d2 09',
  ],
  [
    'the battle pass',
    activity.s2c_battle_pass_info,
    {
      period: 1,
      lv: 2,
      exp: 30,
      reward_list: [{ base_id: 1, base_status: 3, more_status: 2 }],
      task_list: [{ base_id: 5, progress: 4, status: 1 }],
    },
    '08 01 10 02 18 1e 22 06 08 01 10 03 18 02 2a 06 08 05 10 04 18 01',
  ],
  [
    'a battle admission',
    battle.s2c_main_stage_enter,
    {
      battle_id: long(1),
      stage_id: 1,
      monster_num: 1,
      wave_list: [
        {
          wave_index: 0,
          batch_list: [
            {
              batch_index: 1,
              spawn_offset_seconds: 0,
              monster_list: [
                {
                  id: long(2),
                  base_id: 3,
                  type: 1,
                  move_type: 1,
                  enter_type: 1,
                  atk_strategy: 1,
                  lv: 1,
                  attr_list: [{ id: 9, val: long(100) }],
                },
              ],
            },
          ],
        },
      ],
      player: { id: long(5), attr_list: [{ id: 9, val: long(1000) }] },
    },
    '08 01 10 01 18 01 22 1e 08 00 12 1a 08 01 10 00 1a 14 08 02 10 03 18 01 20 01 28 01 30 01 38 01 42 04 08 09 10 64 2a 09 08 05 12 05 08 09 10 e8 07',
  ],
];

describe('messages', () => {
  test.each(cases)('%s', (_, type, record, encoded) => {
    expect(hex(type.encode(record))).toBe(encoded);
    // `toEqual` passes over keys that hold undefined, so it compares the values without telling an
    // undefined member from a missing one.
    expect(type.decode(bytes(encoded))).toEqual(record);
  });

  test('long runs and every width of a 64-bit value come back unchanged', () => {
    // Five UTF-16 units, but 3 + 3 + 4 + 2 = 12 bytes, so the run is 36000 bytes long and its
    // length takes three bytes. The content of 127 characters is the longest run whose length
    // still fits in one byte.
    const title = '灯火🏮é'.repeat(3000);
    // One value for each bit. Bit 31 gives a negative `low` with `high` 0, which must stay a
    // positive number; bit 63 gives a negative `high`, the full ten-byte case. From bit 32 on,
    // `low` is 5, so a lost lower half shows.
    const values = Array.from({ length: 64 }, (_, bit) => ({
      low: bit < 32 ? 1 << bit : 5,
      high: bit < 32 ? 0 : 1 << (bit - 32),
      unsigned: false,
    }));
    const update = {
      update_list: [{ title, content: 'x'.repeat(127), reward: [{ name: title }] }],
      del_list: values,
    };
    expect(player.s2c_player_mail_update.decode(player.s2c_player_mail_update.encode(update))).toEqual(
      update,
    );
  });

  // One direction only, since encoding these records would give other bytes. In `98 06 07 08 03`
  // the tag is 6 * 128 + 24 = 792, member 99 as a number; its value 7 is skipped and `08 03` sets
  // the id. In the wire type case, `0a` announces member 1 as a run, so that run is skipped and
  // the id stays absent.
  test.each<[string, MessageType, string, object]>([
    ['nothing', item.s2c_equip_update, '', {}],
    ['unpacked ids', item.s2c_equip_update, '18 05 18 06 20 0a', { del_list: [long(5), long(6)], size: 10 }],
    ['a number of no member', t_attr, '98 06 07 08 03', { id: 3 }],
    [
      'a run, eight and four bytes of no member',
      t_attr,
      '9a 06 01 ff 19 1 2 3 4 5 6 7 8 25 1 2 3 4 08 03',
      { id: 3 },
    ],
    ['a member of another wire type', t_attr, '0a 01 05 10 07', { val: long(7) }],
    ['an end mark', t_attr, '08 03 00 10 07', { id: 3 }],
    ['the last of several', t_attr, '08 03 08 04', { id: 4 }],
    // The inner record stops at its end mark, and the outer one goes on behind it.
    ['an end mark inside', item.s2c_equip_update, '0a 04 00 20 63 63 20 0a', { add_list: [{}], size: 10 }],
  ])('decoding %s', (_, type, encoded, record) => {
    expect(type.decode(bytes(encoded))).toEqual(record);
  });

  // Each input must raise an error, not a partial record. `ff ff ff ff 0f` is 4294967295, which
  // would be -1 as a signed number and slip under a plain upper bound. In `1a 01 85 01` the list
  // is one byte long, yet `85` asks for another; the `01` behind it belongs to the outer record
  // and must not be borrowed.
  test.each([
    ['a number without its end', '08 80'],
    ['a length beyond the data', '0a 05 08 01'],
    ['a length above 2^31', '0a ff ff ff ff 0f 08'],
    ['an inner length that overruns its record', '0a 04 1a 7f 08 01 20 0a'],
    ['a packed number cut by its list', '1a 01 85 01'],
    ['an unknown wire type', '0b'],
    ['a number of eleven bytes', '20 ff ff ff ff ff ff ff ff ff ff 01'],
  ])('%s fails', (_, encoded) => {
    expect(() => item.s2c_equip_update.decode(bytes(encoded))).toThrow(RangeError);
  });

  // The cast gets the text past the type check, so that the writer's own check at run time is what
  // is tested.
  test('a decimal text is no 64-bit value', () => {
    expect(() => item.c2s_equip_strength.encode({ id: '7' as never })).toThrow(TypeError);
  });
});

test('the records with a codec of their own are the same bytes the general way', () => {
  // The negative value takes the ten-byte path, and the empty record checks that absent members
  // are skipped while the record itself keeps its place in the list.
  const attr_list = [{ id: 9, val: long(-100) }, {}];
  const affix_list = [{ base_id: 3, args: [long(4)] }, { args: [] }];
  // False and zero are there on purpose: a codec that tested for truth instead of absence would
  // drop them and differ in its bytes.
  const flags = { quality: 5, is_locked: false, strength_lv: 8, extra_prob: 0 };
  const equip = { id: long(7), base_id: 2, main_attr: attr_list, fight: long(1), fixed_attr: attr_list };
  const ways = { type: 1, move_type: 2, enter_type: 3, atk_strategy: 1, lv: 5 };
  // Attributes and affixes need samples of their own: inside equipment, the general way calls the
  // codec registered on the nested plan, so only the outer record is compared there.
  const samples: [MessageType, object][] = [
    [t_attr, attr_list[0]!],
    [t_equip_affix, affix_list[0]!],
    [t_equip, { ...equip, ...flags, affix_list }],
    [battle.t_main_stage_monster, { id: long(3), base_id: 4, ...ways, attr_list }],
  ];
  for (const [type, record] of samples) {
    // Rebuilds the general codec from `steps` and `byTag`, which `useCodec` leaves untouched on
    // the plan.
    const { put, read } = generalCodec(type.plan);
    expect(put).not.toBe(type.plan.put);
    const writer = new ByteWriter();
    put(writer, record);
    const encoded = writer.finish();
    expect(type.encode(record)).toEqual(encoded);
    // Both readers get the same bytes, so a tag mistaken in `read` shows even when `put` is right.
    expect([type.decode(encoded), read(new ByteReader(encoded))]).toEqual([record, record]);
  }
});

test('the table holds every message once, in order', () => {
  const ids = ProtoRegistry.entries.map((row) => row.id);
  expect(ids).toHaveLength(84);
  // Checks both rules at once: a duplicate would make the set shorter, and a wrong place would
  // differ from the sorted copy. The comparator is needed because the default sort compares
  // numbers as text.
  expect(ids).toEqual([...new Set(ids)].sort((left, right) => left - right));
  // Not every message has a request: 84 ids for the server's side against 61 for the client's,
  // with `c2s_kick_player` as an example of one that must not exist. Adding a message means
  // updating these counts.
  expect(Object.keys(c2s_proto_id)).toHaveLength(61);
  expect(Object.keys(s2c_proto_id)).toHaveLength(84);
  expect(c2s_proto_id.c2s_heartbeat).toBe(10005);
  expect('c2s_kick_player' in c2s_proto_id).toBe(false);
});

// A malformed sequence yields one replacement character as a whole: `ed a0 80` gives one, where
// the platform's `TextDecoder` gives three. A byte that doesn't continue the sequence is not
// swallowed, so `e7 41 42 43` still ends in ABC.
test.each([
  ['a lone continuation', '41 80 42', 'A\ufffdB'],
  ['an overlong slash', 'c0 af', '\ufffd'],
  ['a surrogate', 'ed a0 80 41', '\ufffdA'],
  ['a broken sequence', 'e7 41 42 43', '\ufffdABC'],
  ['an end cut short', '41 e7 81', 'A\ufffd'],
  ['four bytes', 'f0 9f 8f ae', '🏮'],
  ['beyond the last character', 'f7 bf bf bf', '\ufffd'],
])('text from bytes: %s', (_, encoded, expected) => {
  expect(readUtf8(bytes(encoded))).toBe(expected);
});
