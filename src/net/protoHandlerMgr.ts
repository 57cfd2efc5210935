import { ErrorService } from '../core/errorCapture';
import { createApplicationLogger } from '../core/logger';
import { Context } from '../core/serviceContainer';

const logger = createApplicationLogger('ProtoHandlerMgr');

export interface ProtoHandler {
  /** The messages it takes; a request and its reply share one id. Read once, at registration. */
  getProtoIds(): readonly number[];
  /** True when the handler has dealt with the server's error itself. There is no body when it was unreadable. */
  onMessage(protoId: number, body: object | undefined, errorCode: number, errorMessage?: string): boolean;
  destroy?(): void;
}

/** Brings every message of the server to the one handler of its id. */
export class ProtoHandlerMgr {
  private static readonly handlers = new Map<number, ProtoHandler>();

  static register(handler: ProtoHandler): void {
    for (const id of handler.getProtoIds()) {
      if (ProtoHandlerMgr.handlers.has(id)) logger.warn(`协议号 ${id} 被重复注册，将覆盖旧处理器`);
      ProtoHandlerMgr.handlers.set(id, handler);
    }
  }

  /** Whether the id has a handler. An error that none has dealt with is shown to the player. */
  static dispatch(id: number, body: object | undefined, errorCode: number, errorMessage = ''): boolean {
    const handler = ProtoHandlerMgr.handlers.get(id);
    let settled = false;
    try {
      settled = handler?.onMessage(id, body, errorCode, errorMessage) === true;
    } catch (error) {
      logger.error(`处理协议 ${id} 失败`, error);
    }
    if (errorCode > 0 && !settled) {
      Context.getService(ErrorService)?.handleServerError(id, errorCode, errorMessage);
    }
    return handler !== undefined;
  }

  static clear(): void {
    const handlers = new Set(ProtoHandlerMgr.handlers.values());
    ProtoHandlerMgr.handlers.clear();
    for (const handler of handlers) handler.destroy?.();
  }
}
