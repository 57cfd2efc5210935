/*
 * Wraps each outgoing body in a PB_MESSAGE envelope and unwraps incoming ones, choosing the codec
 * of the inner body by the protocol id. The two maps behind this are filled once, in the
 * constructor, by the protocol table. Encoding errors are thrown to the caller, whereas a frame
 * that cannot be decoded is logged and dropped.
 */
import { EventTrigger } from '../core/events';
import { ProtoRegistry } from './protocolTable';
import { PB_MESSAGE } from './schema/common';
import type { MessageType } from './schema/message';

type Encode = MessageType['encode'];
type Decode = MessageType['decode'];

/** Turns bodies into frames for the game server, and its frames into the event "OnProtoMessage". */
export class ProtobufService {
  private readonly encoders = new Map<number, Encode>();
  private readonly decoders = new Map<number, Decode>();

  constructor() {
    // Calls back into registerEncode and registerDecode; the maps already exist, because field
    // initialisers run before the constructor body.
    ProtoRegistry.install(this);
  }

  registerEncode(id: number, encode: Encode): void {
    if (this.encoders.has(id)) console.warn(`[ProtobufService] 协议ID ${id} 的编码函数已存在，将被覆盖`);
    this.encoders.set(id, encode);
  }

  registerDecode(id: number, decode: Decode): void {
    if (this.decoders.has(id)) console.warn(`[ProtobufService] 协议ID ${id} 的解码函数已存在，将被覆盖`);
    this.decoders.set(id, decode);
  }

  getDecodeFunction(id: number): Decode | undefined {
    return this.decoders.get(id);
  }

  /** One complete frame; throws for an id that the client never sends. */
  encodeMessage(id: number, body: object): Uint8Array<ArrayBuffer> {
    const encode = this.encoders.get(id);
    if (!encode) throw new Error(`未找到协议ID ${id} 的编码函数`);
    return PB_MESSAGE.encode({ cmd: id, data: encode(body), error_code: 0 });
  }

  /** An error of the server is passed on even without a readable body, a success never. */
  handleMessage(frame: { readonly data: unknown }): void {
    const bytes = toBytes(frame.data);
    // Data that is not binary, such as a string, also arrives here as zero bytes.
    if (bytes.length === 0) {
      console.warn('[ProtobufService] 收到空 WebSocket 消息，缺少 PB_MESSAGE 协议号，已忽略');
      return;
    }
    let envelope: PB_MESSAGE;
    try {
      envelope = PB_MESSAGE.decode(bytes);
    } catch (error) {
      console.error('[ProtobufService] PB_MESSAGE 解码失败:', error);
      return;
    }
    // An absent body becomes zero bytes and is still decoded: { cmd: 10005 } yields the body {},
    // which is truthy and therefore dispatched below.
    const { cmd: id = 0, error_code: code = 0, err_msg: message = '', data = new Uint8Array() } = envelope;
    const body = this.decodeBody(id, data);
    if (body || code > 0) EventTrigger.dispatch('OnProtoMessage', id, body, code, message);
  }

  private decodeBody(id: number, data: Uint8Array): object | undefined {
    const decode = this.decoders.get(id);
    if (!decode) {
      console.warn(`[ProtobufService] 未找到 protoId ${id} 的解码函数`);
      return undefined;
    }
    try {
      return decode(data);
    } catch (error) {
      console.error(`[ProtobufService] protoId ${id} 业务数据解码失败:`, error);
      return undefined;
    }
  }
}

function toBytes(data: unknown): Uint8Array {
  if (data instanceof ArrayBuffer) return new Uint8Array(data);
  // A view may cover just part of its buffer, so its offset and length must be kept.
  if (ArrayBuffer.isView(data)) return new Uint8Array(data.buffer, data.byteOffset, data.byteLength);
  return new Uint8Array();
}
