import { EnvironmentService } from '../core/config/environment';
import { LoggerService } from '../core/logger';
import { Context } from '../core/serviceContainer';
import { ProtobufService } from './protobufService';
import type { RequestBodyOf } from './protocolTable';
import { WebSocketService } from './webSocketService';

const SECRETS: readonly string[] = ['sign', 'reconnect_token'];

/** A message body as it may stand in a log. */
export function withoutSecrets(body: object | undefined): object | undefined {
  return body && Object.fromEntries(Object.entries(body).filter(([name]) => !SECRETS.includes(name)));
}

export class NetUtil {
  /**
   * Puts a message on the socket at once, or answers false: nothing is kept for later. Ids come from
   * `c2s_proto_id`, which also says what the body must hold.
   */
  static send<I extends number>(id: I, body: RequestBodyOf<I>): boolean {
    const logger = Context.getService(LoggerService);
    let frame: Uint8Array<ArrayBuffer>;
    try {
      const codecs = Context.getService(ProtobufService);
      if (!codecs) throw new Error('ProtobufService missing');
      frame = codecs.encodeMessage(id, body);
    } catch (error) {
      logger?.error('[NetUtil] 协议编码失败:', id, error);
      return false;
    }
    const connection = Context.getService(WebSocketService);
    if (!connection?.canSendProtocol(id)) {
      const queued = connection?.handleSendBlocked(id, frame) ?? false;
      logger?.warn('[NetUtil] 当前连接不可用，协议已拦截:', id, `queued=${queued}`);
      return false;
    }
    if (!Context.getService(EnvironmentService)?.isProduction) {
      logger?.debug('[NetUtil] 发送协议:', id, withoutSecrets(body));
    }
    try {
      connection.authWsnet!.send(frame);
      return true;
    } catch (error) {
      const queued = connection.handleSendBlocked(id, frame);
      logger?.error('[NetUtil] 协议发送失败:', id, error, `queued=${queued}`);
      return false;
    }
  }
}
