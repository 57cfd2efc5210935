import { disposeAccountProtocol, initializeAccountProtocol } from './accountProtocol';
import { ActivityProtoHandler } from './activityProtoHandler';
import { ItemProtoHandler } from './itemProtoHandler';
import { PlayerProtoHandler } from './playerProtoHandler';
import { type ProtoHandler, ProtoHandlerMgr } from './protoHandlerMgr';
import { bindSessionShell, type SessionShell } from './sessionShell';

/** The order of registration is the order in which the handlers hear of a lost connection. */
export function initializeProtocolRuntime(shell: SessionShell, login: ProtoHandler): void {
  bindSessionShell(shell);
  ProtoHandlerMgr.register(login);
  ProtoHandlerMgr.register(new PlayerProtoHandler());
  ProtoHandlerMgr.register(new ItemProtoHandler());
  ProtoHandlerMgr.register(new ActivityProtoHandler());
  for (const transport of shell.transports) ProtoHandlerMgr.register(transport());
  initializeAccountProtocol();
}

/** Takes what comes with "OnProtoMessage"; false when no handler knows the message. */
export function dispatchProtocolMessage(
  id: number,
  body: unknown,
  errorCode = 0,
  errorMessage = '',
): boolean {
  return ProtoHandlerMgr.dispatch(id, body as object | undefined, errorCode, errorMessage);
}

export function disposeProtocolRuntime(): void {
  disposeAccountProtocol();
  ProtoHandlerMgr.clear();
  bindSessionShell(null);
}
