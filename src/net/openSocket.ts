/*
 * Opens a socket with the standard WebSocket where there is one, and otherwise with the
 * connectSocket function of the mini-game host. The host's listeners are translated into the
 * handlers of OtherSocket, so callers deal with one ClientSocket on either platform.
 */
import { miniGameHost } from '../core/config/runtimePlatform';
import { type ClientSocket, OtherSocket, SocketState } from './clientSocket';

/** The socket of a mini-game host, which tells of its events through functions that take a listener. */
interface SocketTask {
  onOpen(listener: () => void): void;
  onMessage(listener: (frame: { data: unknown }) => void): void;
  onError(listener: (failure: { errMsg?: string }) => void): void;
  onClose(listener: () => void): void;
  send(options: { data: ArrayBuffer }): void;
  close(options: object): void;
}

interface SocketHost {
  connectSocket?(options: { url: string }): SocketTask;
}

class MiniGameSocket extends OtherSocket {
  constructor(private readonly task: SocketTask) {
    super();
    task.onOpen(() => this.opened());
    task.onMessage((frame) => this.onmessage?.(frame as never));
    task.onError(({ errMsg }) => this.onerror?.({ message: errMsg } as never));
    task.onClose(() => this.closed());
  }

  send(frame: Uint8Array<ArrayBuffer>): void {
    // The whole underlying buffer is sent, so a frame must fill its buffer from the first byte to
    // the last.
    this.task.send({ data: frame.buffer });
  }

  close(): void {
    // Set without waiting for the host's onClose, so the socket reads as closed as soon as this
    // returns.
    this.readyState = SocketState.Closed;
    this.task.close({});
  }
}

export function openSocket(url: string): ClientSocket {
  if (typeof WebSocket !== 'undefined') return new WebSocket(url) as ClientSocket;
  const host = miniGameHost<SocketHost>();
  if (!host?.connectSocket) throw new Error('This platform has no sockets');
  return new MiniGameSocket(host.connectSocket({ url }));
}
