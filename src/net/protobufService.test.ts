/*
 * Checks both directions of the codec service. Envelopes are encoded with PB_MESSAGE and fed to
 * handleMessage, and the resulting events are compared as plain argument lists; outgoing messages
 * go through NetUtil.send and are judged by its boolean. The tests share one array of received
 * events, so it is emptied and the subscription renewed around each test.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { EventTrigger } from '../core/events';
import { beginApplicationScope } from '../core/serviceContainer';
import { silenceConsole } from '../core/testing/silenceConsole';
import { NetUtil } from './netUtil';
import { ProtobufService } from './protobufService';
import { c2s_proto_id, s2c_proto_id } from './protocolTable';
import { PB_MESSAGE } from './schema/common';
import { WebSocketService } from './webSocketService';

const messages: unknown[][] = [];
let stop: () => void;

beforeEach(() => {
  messages.length = 0;
  stop = EventTrigger.subscribe(['OnProtoMessage'], (...message) => void messages.push(message));
  silenceConsole();
});

afterEach(() => {
  stop();
  vi.restoreAllMocks();
});

describe('a frame of the server', () => {
  // Byte 8 is the protobuf tag of field 1 as a varint (1 * 8 + 0), but the value that must follow
  // is missing, so decoding it fails.
  const unreadable = new Uint8Array([8]);
  const level = new Uint8Array([8, 3]);

  test.each<[string, PB_MESSAGE, unknown[][]]>([
    ['without a body', { cmd: 10005 }, [[10005, {}, 0, '']]],
    ['with a body and an error', { cmd: 11023, data: level, error_code: 7 }, [[11023, { lv: 3 }, 7, '']]],
    [
      'with an error alone',
      { cmd: 12042, data: unreadable, error_code: 5, err_msg: 'x' },
      [[12042, undefined, 5, 'x']],
    ],
    ['with an unreadable body', { cmd: 12042, data: unreadable }, []],
    ['that nobody knows', { cmd: 99 }, []],
    ['that nobody knows, with an error', { error_code: 1 }, [[0, undefined, 1, '']]],
  ])('%s', (_, envelope, expected) => {
    new ProtobufService().handleMessage({ data: PB_MESSAGE.encode(envelope).buffer });
    expect(messages).toEqual(expected);
  });

  test('that is empty or torn raises nothing', () => {
    const service = new ProtobufService();
    service.handleMessage({ data: new ArrayBuffer(0) });
    // 18 is the tag of field 2 with a length (2 * 8 + 2); 200 has its top bit set and so announces
    // another length byte that never comes.
    service.handleMessage({ data: new Uint8Array([18, 200]).buffer });
    expect(messages).toEqual([]);
  });
});

test('what cannot be encoded or sent now is refused, never kept', () => {
  const registry = beginApplicationScope();
  registry.register(new ProtobufService());
  const connection = registry.register(new WebSocketService());
  const lost = vi.spyOn(connection, 'notifyConnectionLost');
  // A push has no encoder, so its id is refused before the connection matters.
  expect(NetUtil.send(s2c_proto_id.s2c_kick_player as number, {})).toBe(false);
  expect(NetUtil.send(c2s_proto_id.c2s_equip_strength, { id: '5' as never })).toBe(false);
  expect(lost).not.toHaveBeenCalled();
  // This body can be encoded, so here it is the unopened connection that refuses, and that alone
  // reports the loss.
  expect(NetUtil.send(c2s_proto_id.c2s_heartbeat, {})).toBe(false);
  expect(lost).toHaveBeenCalledTimes(1);
  beginApplicationScope();
});
