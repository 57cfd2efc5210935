/**
 * The records that come by the hundred: equipment with its attributes and affixes, and a battle's monsters.
 * Members go by their tags: eight times the member's number, and two more for lists and texts.
 */
import { t_main_stage_monster } from './battle';
import { t_attr, t_equip, t_equip_affix } from './common';
import { type Codec, takeMember, useCodec } from './message';

/**
 * The building block of the codecs for equipment and monsters, which call its `put` and `read`
 * directly. A codec registered later for `t_attr` would therefore not reach the attributes inside
 * them.
 */
const attribute: Codec<t_attr> = {
  // The order of the calls is the order on the wire and must stay ascending by number to match the
  // general codec. An id of 9 with a value of 100 gives `08 09 10 64`; absent members are skipped.
  put(writer, body) {
    writer.int32Member(8, body.id);
    writer.int64Member(16, body.val);
  },
  read(reader) {
    const body: t_attr = {};
    while (reader.offset < reader.limit) {
      // The tag is consumed before the branches, and `takeMember` gets it as a value. It skips
      // unknown members and returns false for a tag with member number 0, which ends the record
      // early.
      const tag = reader.varint32();
      if (tag === 8) body.id = reader.varint32();
      else if (tag === 16) body.val = reader.varint64();
      else if (!takeMember(reader, t_attr, body, tag)) break;
    }
    return body;
  },
};

const affix: Codec<t_equip_affix> = {
  put(writer, body) {
    writer.int32Member(8, body.base_id);
    writer.int64List(18, body.args);
  },
  read(reader) {
    const body: t_equip_affix = {};
    while (reader.offset < reader.limit) {
      const tag = reader.varint32();
      // Tag 18 is the packed form. Single values under tag 16 fall through to `takeMember`, which
      // finds the packed member and appends to the same `args`; passing the list read so far lets
      // both forms mix.
      if (tag === 8) body.base_id = reader.varint32();
      else if (tag === 18) body.args = reader.int64List(body.args);
      else if (!takeMember(reader, t_equip_affix, body, tag)) break;
    }
    return body;
  },
};

const equipment: Codec<t_equip> = {
  put(writer, body) {
    writer.int64Member(8, body.id);
    writer.int32Member(16, body.base_id);
    writer.records(26, body.main_attr, attribute.put);
    writer.int64Member(32, body.fight);
    writer.int32Member(40, body.quality);
    // A false flag must still be written, as `30 00`, and so must a zero in the number members;
    // only absent ones are left out.
    writer.boolMember(48, body.is_locked);
    writer.records(58, body.affix_list, affix.put);
    writer.records(66, body.fixed_attr, attribute.put);
    writer.int32Member(72, body.strength_lv);
    writer.int32Member(80, body.extra_prob);
  },
  // Records of a list come one by one, each behind its own tag, so the list so far goes into
  // `reader.record` and its result is stored back. A new member missing here still decodes through
  // `takeMember`, but `put` would drop it.
  read(reader) {
    const body: t_equip = {};
    while (reader.offset < reader.limit) {
      const tag = reader.varint32();
      if (tag === 8) body.id = reader.varint64();
      else if (tag === 16) body.base_id = reader.varint32();
      else if (tag === 26) body.main_attr = reader.record(attribute.read, body.main_attr);
      else if (tag === 32) body.fight = reader.varint64();
      else if (tag === 40) body.quality = reader.varint32();
      else if (tag === 48) body.is_locked = reader.varint32() !== 0;
      else if (tag === 58) body.affix_list = reader.record(affix.read, body.affix_list);
      else if (tag === 66) body.fixed_attr = reader.record(attribute.read, body.fixed_attr);
      else if (tag === 72) body.strength_lv = reader.varint32();
      else if (tag === 80) body.extra_prob = reader.varint32();
      else if (!takeMember(reader, t_equip, body, tag)) break;
    }
    return body;
  },
};

const monster: Codec<t_main_stage_monster> = {
  put(writer, body) {
    writer.int64Member(8, body.id);
    writer.int32Member(16, body.base_id);
    writer.int32Member(24, body.type);
    writer.int32Member(32, body.move_type);
    writer.int32Member(40, body.enter_type);
    writer.int32Member(48, body.atk_strategy);
    writer.int32Member(56, body.lv);
    writer.records(66, body.attr_list, attribute.put);
  },
  // `reader.limit` is the end of this monster, not of the whole message, when it is read as a
  // nested record; the loop must test it anew on each turn.
  read(reader) {
    const body: t_main_stage_monster = {};
    while (reader.offset < reader.limit) {
      const tag = reader.varint32();
      if (tag === 8) body.id = reader.varint64();
      else if (tag === 16) body.base_id = reader.varint32();
      else if (tag === 24) body.type = reader.varint32();
      else if (tag === 32) body.move_type = reader.varint32();
      else if (tag === 40) body.enter_type = reader.varint32();
      else if (tag === 48) body.atk_strategy = reader.varint32();
      else if (tag === 56) body.lv = reader.varint32();
      else if (tag === 66) body.attr_list = reader.record(attribute.read, body.attr_list);
      else if (!takeMember(reader, t_main_stage_monster, body, tag)) break;
    }
    return body;
  },
};

// Replaces `put` and `read` on the plan object itself, when this module is loaded. Messages that
// nest these types hold the same plan and so switch too, even if they were built earlier; `steps`
// and `byTag` stay for `takeMember`.
useCodec(t_attr, attribute);
useCodec(t_equip_affix, affix);
useCodec(t_equip, equipment);
useCodec(t_main_stage_monster, monster);
